import assert from "node:assert/strict";
import { test } from "node:test";
import { CLIENT_PACKETS } from "../../engine/packets/client-packets.ts";
import { RELATION_FLAG } from "../../engine/packets/server-packets.ts";
import { normalizeSnapshot } from "../../engine/parsers/session-snapshot.ts";
import { Q9_SESSION_SKILL_CHOICE } from "../../engine/records/skills.ts";
import { ITEM_MODE, ITEM_PAGE, MONSTER_MODE, PLAYER_MODE, UNIT_TYPE } from "../../engine/values.ts";
import { contextOf, testCanvas } from "../../lib/testing/canvas.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { projectStatic } from "../game/camera.ts";
import { toggleMessage } from "../panels/toggles.ts";
import { hoverTarget } from "../picking/hover.ts";
import { pickProbes } from "../probes/pick-probes.ts";
import { clientView } from "../state/client-view.ts";
import { playing } from "../testing/fake-shell.ts";
import { realmInput } from "./action-sender.ts";
import { drawRealmPlayerPlate } from "./player-plate.ts";

const HERO = 1;
const SPOT = { x: 12, y: 12 };
const LEVEL = 2;
const player = (guid: number, name: string, mode: number = PLAYER_MODE.NU) => ({ players: { guid, name, mode } });
const monster = (guid: number, kind: string, mode: number = MONSTER_MODE.NU) => ({
  monsters: { guid, classId: guid, kind, mode },
});

/** Each is named by its id; one's own body is named by the hero. */
const THINGS = {
  friend: player(2, "2"),
  foe: player(3, "3"),
  body: player(4, "", PLAYER_MODE.DD),
  hireling: monster(5, "ally"),
  monster: monster(6, "monster"),
  "dead monster": monster(7, "monster", MONSTER_MODE.DD),
  person: monster(8, "npc"),
  item: { items: { id: 9, mode: ITEM_MODE.ground, invPage: ITEM_PAGE.none } },
  torch: { objects: { id: 10, selectable: false } },
  chest: { objects: { id: 11, selectable: true, locked: true } },
  exit: { warps: { id: 12 } },
} as const;
type Thing = keyof typeof THINGS;

/** A joined game with these things on one spot, and the pointer there. */
function pointingAt(things: readonly Thing[]) {
  const { shell } = playing({
    q9_monster_name_str: (classId) => classId,
    // The chest's name is the only other text.
    q9_lang_string_by_index: (index) => String(index > 99 ? 11 : index),
    q9_lang_string: String,
    q9_level_name: () => "12",
    q9_realm_client_local_move: () => 1,
    q9_hero_is_down: () => 0,
  });
  const { joined, social, connection } = shell;
  const hero = { guid: HERO, name: "1", active: true, clientRoomActive: true, clientRoomLevel: LEVEL, x: 10, y: 10 };
  joined.realmPlayerView = hero as never;
  joined.realmSceneActive = true;
  const [x, y] = projectStatic(shell, SPOT.x, SPOT.y);

  const drawn = { anchorX: x, anchorY: y, drawn: true, selected: false, cel: null };
  const all = (list: string) =>
    things.flatMap((thing) => {
      const own = (THINGS[thing] as Record<string, object>)[list];
      return own ? [{ ...SPOT, ...drawn, ...own }] : [];
    });
  const exit = { slot: 12, destinationLevel: 12, enabled: true, originX: SPOT.x, originY: SPOT.y };
  const snapshot = {
    ...normalizeSnapshot({ level: LEVEL, mode: PLAYER_MODE.NU }),
    items: all("items"),
    objects: all("objects"),
    warps: all("warps").map((warp) => ({ ...warp, ...exit, select: { x: -40, y: -40, dx: 80, dy: 80 } })),
  };
  joined.joinedSnapshot = shell.game.snapshot = snapshot as never;
  joined.realmSceneEvidence = { players: all("players"), monsters: all("monsters") } as never;
  joined.realmWorldView = { mapLevel: LEVEL, act: 0 } as never;
  joined.realmRosterView = all("players").map((one) => ({ ...hero, ...one, initialMode: PLAYER_MODE.DD })) as never;
  for (const id of [HERO, 2, 3]) social.gameRoster.set(id, { name: String(id) });
  social.gameRoster.myId = HERO;
  social.gameRoster.setRelation(3, HERO, RELATION_FLAG.hostile);
  joined.tables = { monsters: { row: () => null }, items: { byClass: () => null } } as never;
  shell.items.realmTips = { realmItemName: () => ({ name: "9", quality: 2, flags: 0 }) } as never;

  const packets: Uint8Array[] = [];
  const asked: object[] = [];
  connection.realmFlow = {
    protocol: {
      q9gsClientCorpses: () => [{ owner: HERO, corpse: 4 }],
      q9gsClientUnitInfo: () => null,
      q9gsClientItems: () => null,
      q9gsClientGroundItems: () => null,
      q9gsClientLocalClickPlayer: (guid: number) =>
        asked.push({ op: CLIENT_PACKETS.interact.opcode, type: UNIT_TYPE.player, guid }),
      q9gsClientLocalSends: () => asked.splice(0),
    },
    q9gs: { isOpen: true, send: (packet: Uint8Array) => packets.push(packet) },
  } as never;
  shell.input.pointer = { x, y };
  return { shell, x, y, packets };
}

/** What the click's packet names; 0 for a walk. */
const namedBy = (packet: Uint8Array | undefined) =>
  packet && packet.length >= 9 ? new DataView(packet.buffer, packet.byteOffset).getUint32(5, true) : 0;

const TABLE: [together: readonly Thing[], taken: Thing | null, hand: string][] = [
  [["friend", "hireling", "monster", "person", "item", "chest", "exit"], "monster", "attack"],
  [["friend", "hireling", "person", "item", "chest", "exit"], "person", "talk"],
  [["friend", "hireling", "body", "item", "chest", "exit"], "body", "hand"],
  [["friend", "hireling", "item", "chest", "exit"], "item", "hand"],
  [["friend", "hireling", "chest", "exit"], "chest", "hand"],
  [["friend", "hireling", "torch", "exit"], "exit", "hand"],
  [["friend", "torch", "dead monster"], "friend", "hand"],
  [["friend", "foe", "chest"], "foe", "attack"],
  [["torch", "dead monster"], null, "hand"],
];

for (const [together, taken, hand] of TABLE) {
  test(`of ${together.join(", ")} the click, the light and the plate take the ${taken ?? "ground"}`, () => {
    const { shell, x, y, packets } = pointingAt(together);
    const id = taken ? Object.values(Object.values(THINGS[taken])[0]!)[0] : 0;
    const lit = hoverTarget(shell);
    const frame = { ctx: contextOf(testCanvas()) } as GameFrame;
    shell.display.hoverFont = { measure: () => 20, drawAnchored() {} } as never;
    const plate = lit ?? drawRealmPlayerPlate(shell, frame);
    const name = plate && ("text" in plate ? plate.text : plate.label);
    assert.equal(name, taken && (taken === "body" ? "1" : String(id)));
    assert.equal(clientView(shell).pointerContext()?.kind, hand);

    const probes = pickProbes(shell);
    const isOwn = taken === "friend";
    assert.equal(probes.touchPickAt(x, y), taken !== null && !isOwn);
    assert.ok(!taken || probes.clickTargets(12).some((target) => target.id === id));

    realmInput(shell).leftClick(x, y);
    assert.equal(namedBy(packets.at(-1)), id);
  });
}

test("a click on a hireling walks there, and a held button leads the hero past a friend", () => {
  for (const thing of ["hireling", "friend"] as const) {
    const { shell, x, y, packets } = pointingAt([thing]);
    assert.equal(hoverTarget(shell)?.label, thing === "hireling" ? "5" : undefined);
    realmInput(shell).leftClick(x, y, { held: thing === "friend" });
    assert.deepEqual([...packets.at(-1)!], [CLIENT_PACKETS.walkTo.opcode, SPOT.x, 0, SPOT.y, 0]);
  }
});

test("a shop's cursor goes while the message log lies over the shop", () => {
  const { shell } = pointingAt([]);
  shell.npc.realmNpc = { view: () => ({ guid: 1, mode: "trade", repairMode: true }) } as never;
  const kinds = [0, 1, 2].map(() => {
    const kind = clientView(shell).pointerContext()?.kind;
    toggleMessage(shell);
    return kind;
  });
  assert.deepEqual(kinds, ["repair", "hand", "repair"]);
});

test("a right click waits for no skill that can't be in a hand", () => {
  const known = [
    { id: 52, level: 1, flags: 1 },
    { id: 51, level: 0 },
  ];
  for (const { id } of known) {
    const { shell, x, y, packets } = pointingAt(["monster"]);
    Object.assign(shell.connection.realmFlow!.protocol!, {
      q9gsSelectedSkills: () => ({ left: 0, right: 0 }),
      q9gsSkillChoices: () => Buffer.concat(known.map((skill) => Q9_SESSION_SKILL_CHOICE.bytes(skill))),
    });
    realmInput(shell).selectSkill(id, false);
    realmInput(shell).rightClick(x, y);
    assert.equal(namedBy(packets.at(-1)), 6);
  }
});

test("one's own body is taken up wherever it is drawn", () => {
  const { shell, x, y } = pointingAt(["body"]);
  Object.assign(shell.joined.realmSceneEvidence!.players[0]!, {
    cel: { xOffset: -50, yOffset: -20, width: 100, height: 30 },
  });
  const kinds = [-45, 45, 80].map((dx) => realmInput(shell).pick(x + dx, y)?.kind);
  assert.deepEqual(kinds, ["corpse", "corpse", "ground"]);
});

test("a friend's name leaves what he says overhead readable", () => {
  const { shell } = pointingAt(["friend"]);
  shell.display.hoverFont = { measure: () => 20, drawAnchored() {} } as never;
  const [top, bottom] = [120, 160];
  shell.frame.bubbleEvidence = [{ key: "0:2", box: [300, top, 500, bottom], lines: [] }];
  const plate = drawRealmPlayerPlate(shell, { ctx: contextOf(testCanvas()) } as GameFrame);
  assert.ok(plate && plate.box.y + plate.box.height <= top, JSON.stringify(plate?.box));
});
