/** The roster as the server's packets build it, and the party screen and the event lines that read it. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { otherName, RELATION_FLAG, SERVER_PACKETS } from "../engine/packets/server-packets.ts";
import { eventLineText, rosterEventLine } from "./event-lines.ts";
import { clickResult, hitTest, ownState, partyBars, partyRows } from "./party/party-rules.ts";
import { relationRequest } from "./party/skar-party.ts";
import { parseGameChat } from "./realm-social-packets.ts";
import { PARTY_NONE, Roster } from "./skar-roster.ts";

const joins = (guid: number, party = PARTY_NONE, level = 20) =>
  SERVER_PACKETS.roster.compose({ guid, classId: 0, name: `P${guid}`, level, party, partyState: 0, title: "" });
const relates = (guid: number, other: number, flags: number) => SERVER_PACKETS.relation.compose({ guid, other, flags });

function rosterOf(...packets: Uint8Array[]): Roster {
  const roster = Object.assign(new Roster(), { myId: 1 });
  for (const packet of packets) roster.feed(packet);
  return roster;
}
const viewOf = (roster: Roster) => ({ rows: partyRows(roster, "p1"), own: ownState(roster, "p1", true) });

test("relations survive a second join but not a leave, and cut packets change nothing", () => {
  const roster = rosterOf(joins(1), joins(2), relates(1, 2, RELATION_FLAG.loot), joins(1), joins(3).subarray(0, 32));
  assert.deepEqual([[...roster.players.keys()], roster.relation(1, 2)], [[2, 1], RELATION_FLAG.loot]);
  roster.feed(SERVER_PACKETS.playerLeft.compose({ guid: 2 }));
  assert.deepEqual([roster.size, roster.relation(1, 2)], [1, 0]);
});

test("a player is found by name, whatever its case", () => {
  const roster = rosterOf(joins(1), joins(2));
  for (const find of ["find", "byName"] as const) {
    assert.deepEqual([roster[find]("p2")?.id, roster[find]("nobody")], [2, null]);
  }
});

test("a bar is drawn where a party ends", () => {
  const roster = rosterOf(...[4, 4, 4, 9, 9, PARTY_NONE].map((party, i) => joins(i + 1, party)));
  assert.deepEqual(partyBars(viewOf(roster)), [2, 4]);
});

test("a low-level player can be made an enemy only when he began it", () => {
  const roster = rosterOf(joins(1), joins(2, PARTY_NONE, 5));
  const click = (view = viewOf(roster)) => clickResult(hitTest(96, 151, view)!, view.own)?.packet;
  assert.equal(click(), undefined);
  roster.feed(relates(2, 1, RELATION_FLAG.hostile));
  assert.deepEqual(click(), Uint8Array.of(0x5d, 4, 1, 2, 0, 0, 0));
});

test("events are worded, except the own arrival and a squelched player's notices", () => {
  const roster = rosterOf(joins(1), joins(2), joins(3), relates(1, 3, RELATION_FLAG.squelch));
  for (const [kind, detail, number, name, other, text] of [
    [2, 0, 0, "Me", "", undefined],
    [3, 0, 0, "Ann", "acct", "Ann(acct) left our world. Quorvath's minions weaken."],
    [6, 2, 11, "Ann", "", "Ann was slain by an Exploding Barrel"],
    [6, 1, 3, "Ann", "", "Ann was slain."],
    [7, 8, 2, "", "", "You are now allied with P2"],
    [7, 8, 3, "", "", undefined],
    [8, 0, 0, "Ann", "", "Ann is busy"],
  ] as const) {
    const packet = SERVER_PACKETS.eventLine.compose({ kind, detail, number, name, colour: 0, other: otherName(other) });
    assert.equal(rosterEventLine(packet, undefined, roster, "Me")?.text, text);
  }
  assert.equal(eventLineText({ text: "Ann is busy", colour: 2 }), "ÿc2Ann is busy");
});

test("a chat packet with too long a name or message is unreadable", () => {
  const reads = (name: number, text: number) => {
    const head = { kind: 1, unitType: 2, guid: 1, colour: 0 };
    return (
      parseGameChat(SERVER_PACKETS.chat.compose({ ...head, name: "n".repeat(name), text: "t".repeat(text) })) !== null
    );
  };
  assert.deepEqual([reads(15, 255), reads(16, 1), reads(1, 256)], [true, false, false]);
});

test("a name is green in the own party, orange in another, and red when either side is hostile", () => {
  const roster = rosterOf(joins(1, 7), joins(2, 7), joins(3, 8), joins(4), joins(5, 7), joins(6));
  roster.feed(relates(5, 1, RELATION_FLAG.hostile));
  roster.feed(relates(1, 6, RELATION_FLAG.hostile));
  assert.deepEqual(
    [2, 3, 4, 5, 6, 99].map((id) => roster.colour(id)),
    ["ÿc2", "ÿc8", "ÿc0", "ÿc1", "ÿc1", "ÿc0"],
  );
});

test("a relation request flips the flag; a refused one changes nothing", () => {
  const roster = rosterOf(joins(1), joins(2, PARTY_NONE, 9), joins(3, PARTY_NONE, 8), joins(4));
  for (const id of [1, 2, 3]) roster.get(id)!.inTown = true;
  const declare = (id: number) => relationRequest(roster, null, "hostile", id);
  // Oneself, too low a level, out of town, unknown.
  for (const id of [1, 3, 4, 99]) assert.deepEqual([declare(id), roster.has(id, RELATION_FLAG.hostile)], [null, false]);
  assert.deepEqual(declare(2), Uint8Array.of(0x5d, 4, 1, 2, 0, 0, 0));
  assert.deepEqual(declare(2), Uint8Array.of(0x5d, 4, 0, 2, 0, 0, 0));
});
