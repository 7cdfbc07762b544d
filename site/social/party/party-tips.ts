/** The tooltips of the party screen. Those of the relation boxes are the engine's when it has a routine for them. */
import type { Engine } from "../../engine/engine.ts";
import { HOSTILE_LEVEL } from "../../engine/values.ts";
import type { Point } from "../../lib/scene.ts";
import { isOn, PANEL, type PartyControl, type PartyRow, type PartyView, REL, type RelationBox } from "./party-rules.ts";

export interface PartyTip {
  /** The string indexes of one or two lines. */
  readonly lines: readonly number[];
  /** The centre, counted from the panel's left edge. */
  readonly x: number;
  readonly colour?: number;
}

const LEAVE_LINES = [4120];
const LEAVE_TIP: PartyTip = { lines: LEAVE_LINES, x: 213 };
const TOWN_ONLY_TIP: PartyTip = { lines: [4121], x: 110 };
const LEVEL_TOO_LOW_LINES = [4122];
const BUTTON_TIP_X = 218;

const BUTTON_LINES: Readonly<Record<number, readonly number[]>> = {
  [REL.NONE]: [4100, 4101],
  [REL.INVITES_ME]: [4102, 4103],
  [REL.ASKED]: [4104, 4105],
};

const BOX_LINES = {
  hostile: { off: [4106, 4107], on: [4108, 4109] },
  loot: { off: [4110, 4111], on: [4112, 4113] },
  hear: { off: [4116, 4117], on: [4114, 4115] },
  squelch: { off: [4118], on: [4119] },
} as const;

function tableBoxTip(box: RelationBox, row: PartyRow, { own }: PartyView): PartyTip {
  if (box.kind === "hostile") {
    if (Math.min(row.level, own.level) < HOSTILE_LEVEL) return { lines: LEVEL_TOO_LOW_LINES, x: box.tipX };
    if (!own.inTown) return TOWN_ONLY_TIP;
  }
  return { lines: BOX_LINES[box.kind][isOn(row, box) ? "on" : "off"], x: box.tipX };
}

/** The engine answers with a list of draw operations, each read field by field. */
const OPERATION = { place: 0, line: 1 } as const;
const FIELD = { kind: 0, string: 1, x: 3, colour: 4 } as const;
const LOOT_SHOWN = 1;

export type PartyHost = Pick<Engine, "has" | "call">;

function engineBoxTip(engine: PartyHost, { rows, own }: PartyView, [x, y]: Point): PartyTip | null {
  engine.call("q9_client_party_host_begin", PANEL.x, PANEL.y, LOOT_SHOWN, Number(own.inTown));
  for (const { level, party, flags, id } of [{ ...own, flags: 0 }, ...rows]) {
    engine.call("q9_client_party_host_add", level, party, flags, id);
  }
  engine.call("q9_client_party_host_build");
  const count = engine.call("q9_client_party_host_tip", Math.trunc(x), Math.trunc(y));
  const field = (operation: number, index: number) => engine.call("q9_client_party_host_op", operation, index);
  const ofKind = (kind: number) =>
    Array.from({ length: count }, (_, i) => i).filter((i) => field(i, FIELD.kind) === kind);
  const [lines, place] = [ofKind(OPERATION.line).slice(0, 2), ofKind(OPERATION.place).at(-1)];
  if (lines[0] === undefined) return null;
  return {
    lines: lines.map((line) => field(line, FIELD.string)),
    x: place === undefined ? 0 : field(place, FIELD.x),
    colour: field(lines[0], FIELD.colour),
  };
}

/** `point` is the pointer in the 800 × 600 frame. */
export function tooltipFor(hit: PartyControl | null, view: PartyView, point: Point, host: PartyHost): PartyTip | null {
  if (hit?.kind === "leave") return LEAVE_TIP;
  if (hit?.kind === "button") return { lines: BUTTON_LINES[hit.row.relation] ?? LEAVE_LINES, x: BUTTON_TIP_X };
  if (hit?.kind !== "box") return null;
  return host.has("q9_client_party_host_tip") ? engineBoxTip(host, view, point) : tableBoxTip(hit.box, hit.row, view);
}
