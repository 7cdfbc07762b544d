/** The party screen without its drawing: its rows, where its controls are, and what a click on one asks for. */
import { PARTY_ACTION } from "../../engine/packets/client-packets.ts";
import { RELATION_FLAG } from "../../engine/packets/server-packets.ts";
import { HOSTILE_LEVEL } from "../../engine/values.ts";
import type { Box } from "../../lib/scene.ts";
import { PARTY_NONE, type Roster, type RosterPlayer } from "../skar-roster.ts";
import { FLAG_OF_KIND, partyRequestPacket, relationPacket } from "./skar-party.ts";

/** The panel's corner in the 800 × 600 frame. The positions below count from it. */
export const PANEL = Object.freeze({ x: 80, y: 60 });
const MOST_ROWS = 8;
const ROW = { first: 90, pitch: 38 } as const;
export const rowBottom = (index: number): number => ROW.first + ROW.pitch * index;

/** A control by its left column and bottom row. */
export interface Place {
  readonly x: number;
  readonly bottom: number;
  readonly width: number;
  readonly height: number;
}

export const CLOSE: Place = { x: 278, bottom: 421, width: 32, height: 32 };
export const LEAVE: Place = { x: 227, bottom: 35, width: 53, height: 11 };
export const buttonPlace = (index: number): Place => ({ x: 190, bottom: rowBottom(index), width: 53, height: 20 });

/** The relation boxes of a row. `off` and `on` are their frames. */
export const BOXES = [
  { kind: "hostile", x: 14, dy: 7, off: 4, on: 6, tipX: 160 },
  { kind: "loot", x: 245, dy: 0, off: 12, on: 14, tipX: 255 },
  { kind: "hear", x: 266, dy: 0, off: 0, on: 2, tipX: 276 },
  { kind: "squelch", x: 287, dy: 0, off: 8, on: 10, tipX: 296 },
] as const;
export type RelationBox = (typeof BOXES)[number];
const BOX_SIZE = 20;

export function boxPlace({ x, dy }: RelationBox, index: number): Place {
  return { x, bottom: rowBottom(index) + dy, width: BOX_SIZE, height: BOX_SIZE };
}

/** How another player stands to the local player's party. */
export const REL = Object.freeze({ NONE: 0, MEMBER: 1, INVITES_ME: 2, LEAVE: 3, ASKED: 4 });

export interface PartyRow extends Readonly<Pick<RosterPlayer, "id" | "name" | "cls" | "level" | "party" | "flags">> {
  /** A `REL`. */
  readonly relation: number;
  readonly hostile: boolean;
  readonly hostileToMe: boolean;
}

export interface OwnState extends Readonly<Pick<RosterPlayer, "id" | "name" | "level" | "party">> {
  readonly inTown: boolean;
}

export interface PartyView {
  readonly rows: readonly PartyRow[];
  readonly own: OwnState;
}

const ALL_FLAGS = 0xf;

/** The other players, oldest first. */
export function partyRows(roster: Roster, selfName: string): PartyRow[] {
  const me = roster.find(selfName);
  const others = [...roster.players.values()].filter((player) => player !== me);
  return others.slice(0, MOST_ROWS).map(({ id, name, cls, level, party, partyState, flags }) => ({
    id,
    name,
    cls,
    level,
    party,
    relation: partyState,
    flags: flags & ALL_FLAGS,
    hostile: (flags & RELATION_FLAG.hostile) !== 0,
    hostileToMe: (roster.relation(id, me?.id ?? null) & RELATION_FLAG.hostile) !== 0,
  }));
}

export function ownState(roster: Roster, selfName: string, inTown: boolean): OwnState {
  const { id = 0, level = 0, party = PARTY_NONE } = roster.find(selfName) ?? {};
  return { id, name: selfName, level, party, inTown };
}

/** The own party, then that of each row. A party of one counts as none. */
function partyIds({ rows, own }: PartyView): number[] {
  const ids = [own, ...rows].map(({ party }) => party);
  return ids.map((id) => (ids.indexOf(id) === ids.lastIndexOf(id) ? PARTY_NONE : id));
}

export const inParty = (view: PartyView): boolean => partyIds(view)[0] !== PARTY_NONE;

/** The rows above which a party ends. */
export function partyBars(view: PartyView): number[] {
  const ids = partyIds(view);
  return [...view.rows.keys()].filter((index) => ids[index] !== PARTY_NONE && ids[index] !== ids[index + 1]);
}

export const hostileBlocked = (row: PartyRow, own: OwnState): boolean =>
  own.level < HOSTILE_LEVEL || !own.inTown || (row.level < HOSTILE_LEVEL && !row.hostileToMe);

export const isOn = (row: PartyRow, box: RelationBox): boolean => (row.flags & FLAG_OF_KIND[box.kind]) !== 0;

export type PartyControl = { readonly place: Place } & (
  | { readonly kind: "close" | "leave" }
  | { readonly kind: "button"; readonly row: PartyRow }
  | { readonly kind: "box"; readonly row: PartyRow; readonly box: RelationBox }
);

/** All controls that are shown, in the order in which they are hit. */
export function partyControls(view: PartyView): PartyControl[] {
  const controls: PartyControl[] = [{ kind: "close", place: CLOSE }];
  if (inParty(view)) controls.push({ kind: "leave", place: LEAVE });
  for (const [index, row] of view.rows.entries()) {
    if (row.relation !== REL.MEMBER) controls.push({ kind: "button", row, place: buttonPlace(index) });
    for (const box of BOXES) controls.push({ kind: "box", row, box, place: boxPlace(box, index) });
  }
  return controls;
}

/** Returns a place as a box of the 800 × 600 frame. */
export function frameBox({ x, bottom, width, height }: Place): Box {
  return { x: PANEL.x + x, y: PANEL.y + bottom - height, width, height };
}

/** Takes a point of the frame. All four edges belong to a control. */
export function hitTest(x: number, y: number, view: PartyView): PartyControl | null {
  const holds = (box: Box) => x >= box.x && x <= box.x + box.width && y >= box.y && y <= box.y + box.height;
  return partyControls(view).find(({ place }) => holds(frameBox(place))) ?? null;
}

const BUTTON_ACTION: Readonly<Record<number, number>> = {
  [REL.NONE]: PARTY_ACTION.invite,
  [REL.ASKED]: PARTY_ACTION.cancel,
  [REL.INVITES_ME]: PARTY_ACTION.accept,
};

export interface PartyRequest {
  readonly packet: Uint8Array;
  /** A relation box shows its new state before the server has confirmed it. */
  readonly patch?: { readonly id: number; readonly flags: number };
}

export function clickResult(hit: PartyControl, own: OwnState): PartyRequest | null {
  if (hit.kind === "leave") return { packet: partyRequestPacket(PARTY_ACTION.leave, own.id) };
  if (hit.kind === "button") {
    return { packet: partyRequestPacket(BUTTON_ACTION[hit.row.relation] ?? PARTY_ACTION.leave, hit.row.id) };
  }
  if (hit.kind !== "box") return null;
  const { row, box } = hit;
  if (box.kind === "hostile" && hostileBlocked(row, own)) return null;
  const patch = { id: row.id, flags: row.flags ^ FLAG_OF_KIND[box.kind] };
  return { packet: relationPacket(box.kind, !isOn(row, box), row.id), patch };
}
