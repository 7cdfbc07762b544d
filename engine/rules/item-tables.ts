/** The item tables: one row for every code, with the types that it descends from. */
import type { ItemKind, StatWidth } from "../../site/engine/item-bits.ts";
import type { Table } from "../../site/lib/tables.ts";

export interface ItemRow extends ItemKind {
  readonly code: string;
  /** Counts the rows with a code through weapons, armor and misc, in this order. */
  readonly classId: number;
  readonly type: string;
  readonly width: number;
  readonly height: number;
  readonly twoHanded: boolean;
  readonly damage: readonly [number, number];
  readonly throwDamage: readonly [number, number];
  readonly defence: readonly [number, number];
  readonly strengthNeeded: number;
  readonly dexterityNeeded: number;
  readonly levelNeeded: number;
  /** 0 for what never wears out. */
  readonly durability: number;
  /** Record of the belts table. */
  readonly belt: number;
  readonly isQuestItem: boolean;
  readonly cost: number;
  readonly sockets: number;
  /** Art code of the item when held. */
  readonly art: string;
  /** What using it does: "heal", "mana", "both", "identify", "portal", "cube" or "". */
  readonly use: string;
  readonly amount: number;
}

type Ancestry = ReadonlyMap<string, ReadonlySet<string>>;

/** Every item type with itself and all its ancestors. */
export function readItemTypes(table: Table): Ancestry {
  const parents = new Map(
    table.lines.map((_, row) => [table.text(row, "code"), [table.text(row, "equiv1"), table.text(row, "equiv2")]]),
  );
  const ancestors = (type: string, known: Set<string>): Set<string> => {
    if (type === "" || known.has(type)) return known;
    known.add(type);
    for (const parent of parents.get(type) ?? []) ancestors(parent, known);
    return known;
  };
  return new Map([...parents.keys()].map((type) => [type, ancestors(type, new Set())]));
}

export function readItemRows(
  tables: Readonly<Record<ItemKind["table"], Table>>,
  types: Ancestry,
): ReadonlyMap<string, ItemRow> {
  const rows = new Map<string, ItemRow>();
  for (const name of ["weapons", "armor", "misc"] as const) {
    const table = tables[name];
    table.lines.forEach((_, row) => {
      const code = table.text(row, "code");
      if (code !== "") rows.set(code, readItemRow(name, table, row, rows.size, types));
    });
  }
  return rows;
}

function readItemRow(name: ItemKind["table"], table: Table, row: number, classId: number, types: Ancestry): ItemRow {
  const number = (column: string) => table.number(row, column);
  const type = table.text(row, "type");
  const twoHanded = number("2handed") === 1;
  return {
    table: name,
    code: table.text(row, "code"),
    classId,
    type,
    types: types.get(type) ?? new Set([type]),
    width: number("invwidth") || 1,
    height: number("invheight") || 1,
    stackable: number("stackable") === 1,
    twoHanded,
    damage: twoHanded ? [number("2handmindam"), number("2handmaxdam")] : [number("mindam"), number("maxdam")],
    throwDamage: [number("minmisdam"), number("maxmisdam")],
    defence: [number("minac"), number("maxac")],
    strengthNeeded: number("reqstr"),
    dexterityNeeded: number("reqdex"),
    levelNeeded: number("levelreq"),
    durability: number("nodurability") === 1 ? 0 : number("durability"),
    belt: number("belt"),
    isQuestItem: number("quest") === 1,
    cost: number("cost"),
    sockets: number("sockets"),
    art: table.text(row, "alternategfx"),
    use: table.text(row, "use"),
    amount: number("amount"),
  };
}

export const readStatWidths = (table: Table): readonly StatWidth[] =>
  table.lines.map((_, row) => ({
    saveBits: table.number(row, "Save Bits"),
    saveAdd: table.number(row, "Save Add"),
    paramBits: table.number(row, "Save Param Bits"),
    valShift: table.number(row, "ValShift"),
  }));
