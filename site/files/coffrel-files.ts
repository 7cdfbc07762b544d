/** The art and settings files of the extra stash pages, which a player can give along with the game's archives. */

declare global {
  interface Window {
    /** Those given at the front door, by lower-case name. Set when the player enters. */
    __q9CoffrelFiles?: ReadonlyMap<string, File>;
  }
}

export const isCoffrelFile = (name: string): boolean =>
  /(^|[\\/])((StashBtns|SharedGoldBtns|TradeStash)\.dc6|Coffrel\.ini)$/i.test(name);

export interface CoffrelSource {
  /** Resolves with the settings file's text, or with null when there is none. */
  ini(): Promise<string | null>;
  /** Resolves with a cel file, named without its extension. Rejects when there is none. */
  art(name: string): Promise<Uint8Array>;
}

const DC6_HEADER_BYTES = 24;
const DC6_START = [6, 0, 0, 0, 1];

/** Some hosts answer a missing file with a page, so each file is recognised by its content. */
const isDc6 = (bytes: Uint8Array) => bytes.length > DC6_HEADER_BYTES && DC6_START.every((byte, i) => bytes[i] === byte);
const isSettings = (text: string) => /\[STASH\]/i.test(text);

/** The files that the player gave at the front door. */
export const givenCoffrelSource = (given: ReadonlyMap<string, Blob> = new Map()): CoffrelSource => ({
  async ini() {
    const text = await given.get("coffrel.ini")?.text();
    return text && isSettings(text) ? text : null;
  },
  async art(name) {
    const bytes = new Uint8Array((await given.get(`${name.toLowerCase()}.dc6`)?.arrayBuffer()) ?? new ArrayBuffer(0));
    if (isDc6(bytes)) return bytes;
    throw new Error(`${name}.dc6 not given (choose the game folder that holds the mod launcher's Coffrel folder)`);
  },
});

/** The host's files: first in the folder of retail/ that `coffrelFolder` in site-config.json names, then in retail/. */
export async function servedCoffrelSource(fetchFile: (url: string) => Promise<Response>): Promise<CoffrelSource> {
  const config = await fetchFile("site-config.json")
    .then((response) => response.json())
    .catch(() => null);
  const roots = config?.coffrelFolder ? [`retail/${config.coffrelFolder}/`, "retail/"] : ["retail/"];
  return {
    async ini() {
      for (const root of roots) {
        const response = await fetchFile(`${root}Coffrel.ini`).catch(() => null);
        const text = response?.ok ? await response.text() : "";
        if (isSettings(text)) return text;
      }
      return null;
    },
    async art(name) {
      for (const root of roots) {
        const response = await fetchFile(`${root}Coffrel/${name}.dc6`);
        const bytes = new Uint8Array(await response.arrayBuffer());
        if (response.ok && isDc6(bytes)) return bytes;
      }
      throw new Error(`${name}.dc6 not served`);
    },
  };
}
