/** The settings of the extra stash pages, from Coffrel.ini, and the page names that they colour. */

type PageKind = `${"Personal" | "Shared"}${"Normal" | "Index" | "MainIndex"}`;

export interface CoffrelSettings {
  /** A page whose number is a multiple of the first is an index page; of the second, a main index page. */
  readonly nbPagesPerIndex: number;
  readonly nbPagesPerIndex2: number;
  readonly sharedGold: boolean;
  readonly sharedStash: boolean;
  /** The text colour of a page's name. */
  readonly colours: Readonly<Record<PageKind, number>>;
}

export const COFFREL_INI_DEFAULT: CoffrelSettings = Object.freeze({
  nbPagesPerIndex: 10,
  nbPagesPerIndex2: 100,
  sharedGold: true,
  sharedStash: true,
  colours: {
    PersonalNormal: 0,
    PersonalIndex: 12,
    PersonalMainIndex: 9,
    SharedNormal: 4,
    SharedIndex: 8,
    SharedMainIndex: 1,
  },
});

const isTextColour = (value: number) => value >= 1 && value <= 19 && value !== 17;

/** The values of the [STASH] section as integers, NaN where one is no number. */
function stashSection(text: string): Map<string, number> {
  const values = new Map<string, number>();
  let section = "";
  for (const line of text.split(/[\r\n]/).map((line) => line.trim())) {
    section = /^\[(.*)\]$/.exec(line)?.[1]?.toUpperCase() ?? section;
    const [, key, value = ""] = /^([^;=][^=]*)=(.*)$/.exec(line) ?? [];
    if (key && section === "STASH") values.set(key.trim(), Number.parseInt(value, 10));
  }
  return values;
}

export function parseCoffrelIni(text: string): CoffrelSettings {
  const values = stashSection(text);
  const colours = { ...COFFREL_INI_DEFAULT.colours };
  for (const kind of Object.keys(colours) as PageKind[]) {
    const colour = values.get(`${kind}PageColor`);
    if (colour !== undefined) colours[kind] = isTextColour(colour) ? colour : 0;
  }
  return {
    nbPagesPerIndex: Math.max(1, values.get("NbPagesPerIndex") || COFFREL_INI_DEFAULT.nbPagesPerIndex),
    nbPagesPerIndex2: Math.max(1, values.get("NbPagesPerIndex2") || COFFREL_INI_DEFAULT.nbPagesPerIndex2),
    sharedGold: values.get("ActiveSharedGold") !== 0,
    sharedStash: values.get("ActiveSharedStash") !== 0,
    colours,
  };
}

export function pageLabel(shared: boolean, page: number, cfg: CoffrelSettings): { text: string; colour: number } {
  const set = shared ? "Shared" : "Personal";
  const number = page + 1;
  const lesserKind = number % cfg.nbPagesPerIndex === 0 ? "Index" : "Normal";
  const kind = number % cfg.nbPagesPerIndex2 === 0 ? "MainIndex" : lesserKind;
  return { text: `${set} Page ${number}`, colour: cfg.colours[`${set}${kind}`] };
}
