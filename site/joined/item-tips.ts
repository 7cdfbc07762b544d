/** An item's tooltip in a joined game: the engine's text, else text built from the item's bits, else just its name. */

import type { Engine } from "../engine/engine.ts";
import { codeText } from "../engine/item-code.ts";
import { beforeNul, decodeUtf8 } from "../engine/packets/message.ts";
import type { ItemPresentation } from "../engine/parsers/item-presentations.ts";
import { MOST_BYTES } from "../engine/records/limits.ts";
import { type LineColour, parseItemLines } from "./item-lines.ts";
import type { Language } from "./item-properties.ts";
import type { ItemDescription, ItemText } from "./realm-item-text.ts";
import type { ItemTable } from "./tables/items.ts";

export interface ItemTipOptions {
  readonly engine: Engine;
  readonly lang: Language;
  readonly items: Pick<ItemTable, "byClass">;
  /** An item's bits, if the server's packets brought them. */
  readonly rawItem: (id: number) => Uint8Array | null;
  readonly describe: ItemText["describe"];
}

export interface ClientItemText {
  readonly name: string;
  readonly baseName?: string;
  readonly props: readonly string[];
  readonly propColours: readonly LineColour[];
}

export type ItemTip = Omit<ItemDescription, "baseName"> & Pick<ClientItemText, "baseName">;
export type ItemName = Pick<ItemTip, "name" | "baseName" | "quality" | "flags">;

const LINES_BYTES = MOST_BYTES.q9_realm_client_item_lines;

export function createItemTips({ engine, lang, items, rawItem, describe }: ItemTipOptions) {
  function textOf(name: `q9_realm_client_item_${"title" | "lines"}`, guid: number, bytes: number): string {
    // Tooltips are asked for on every frame that shows one.
    const buffer = engine.bufferFor("q9_realm_client_item_lines", LINES_BYTES);
    if (engine.call(name, guid, BigInt(buffer), bytes) === 0) return "";
    return decodeUtf8(beforeNul(engine.copy(buffer, bytes)));
  }

  const titleOf = (guid: number) => textOf("q9_realm_client_item_title", guid, MOST_BYTES.q9_realm_client_item_title);

  function namesIn(title: string, code: number | string): Pick<ClientItemText, "name" | "baseName"> {
    const [name = "", baseName] = title.split("\n");
    const key = typeof code === "number" ? codeText(code) : code;
    return { name: name || lang.key(key) || key, ...(baseName !== undefined && { baseName }) };
  }

  /** The engine's text for an item that its client holds; null when it has none. */
  function realmClientItemText(guid: number, code: number | string): ClientItemText | null {
    if (!engine.has("q9_realm_client_item_lines")) return null;
    const title = titleOf(guid);
    const text = textOf("q9_realm_client_item_lines", guid, LINES_BYTES);
    if (title === "" && text === "") return null;
    const { lines, colours } = parseItemLines(text.split("\n").filter((line) => line !== ""));
    return { ...namesIn(title, code), props: lines, propColours: colours };
  }

  function realmItemTip({ id, classId, code, quality, itemFlags: flags }: ItemPresentation): ItemTip {
    const fromEngine = realmClientItemText(id, code);
    if (fromEngine) return { ...fromEngine, quality, flags };
    const bits = rawItem(id);
    const fromBits = bits && describe(bits);
    if (fromBits) return { ...fromBits, flags };
    return { name: items.byClass(classId)?.name ?? "", quality, flags, props: [], propColours: [] };
  }

  /** The tooltip's first lines alone: the labels of all items on the ground need no more in every frame. */
  function realmItemName(item: ItemPresentation): ItemName {
    const title = engine.has("q9_realm_client_item_lines") ? titleOf(item.id) : "";
    if (title === "") return realmItemTip(item);
    return { ...namesIn(title, item.code), quality: item.quality, flags: item.itemFlags };
  }

  return { realmItemTip, realmItemName, realmClientItemText };
}
