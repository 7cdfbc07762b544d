import assert from "node:assert/strict";
import { test } from "node:test";
import type { EngineExports } from "../../engine/exports/exports.ts";
import { normalizeSnapshot } from "../../engine/parsers/session-snapshot.ts";
import { SESSION_UNIT_INFO } from "../../engine/records/session-world.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { projectStatic } from "../game/camera.ts";
import { beginConfiguredHold } from "../game/held-functions.ts";
import { drawGroundLabels } from "../hud/ground-labels.ts";
import { rememberPoint } from "../input/move.ts";
import { pickProbes } from "../probes/pick-probes.ts";
import { playing } from "../testing/fake-shell.ts";
import { gameCursorContext, hoverTarget } from "./hover.ts";
import { resolvePointerCandidates, resolvePointerTarget } from "./pointer-target.ts";

const hostile = (id: number, x: number, y: number) => ({ id, x, y, type: 1, mode: 1, hp: 1, hostile: true });
const lying = (id: number, x: number, y: number) => ({ id, x, y, mode: 3, invPage: 255 });

/** The pointer rests on subtile (10, 10). */
function scene(entities: object[], items: object[] = [], exports: Partial<EngineExports> = {}) {
  const { shell, fake } = playing({
    q9_monster_name_str: () => 7,
    q9_lang_string_by_index: () => "Husk",
    q9_session_unit_stat: (_type, _id, stat) => (stat === 6 ? 5 : 20) * 256,
    ...exports,
  });
  shell.game.snapshot = normalizeSnapshot({ player: { x: 5, y: 5 }, entities, items });
  const [x, y] = projectStatic(shell, 10, 10);
  shell.input.pointer = { x, y };
  const clicked = () => {
    const { unitId, item } = resolvePointerTarget(shell, x, y);
    return unitId || item?.id;
  };
  return { shell, fake, clicked };
}

test("a hostile takes the click from an item, unless only the item is on the pointer's cell or its label is hit", () => {
  assert.equal(scene([hostile(1, 11, 11)], [lying(2, 10, 11)]).clicked(), 1);
  assert.equal(scene([hostile(1, 11, 11)], [lying(2, 10, 10)]).clicked(), 2);
  const { shell, clicked } = scene([hostile(1, 10, 10)], [lying(2, 10, 10)]);
  shell.input.shownItems = [{ id: 2, box: { x: 0, y: 0, width: 800, height: 600 } }];
  assert.equal(clicked(), 1);
  beginConfiguredHold(shell, "AltLeft", "Show Items");
  assert.equal(clicked(), 2);
});

test("the hover shows a hostile's life, and stays on it when a nearer one comes", () => {
  const { shell, clicked } = scene([hostile(1, 11, 11)]);
  const husk = { kind: "unit", id: 1, classId: 0, stringIndex: 7, label: "Husk", x: 11, y: 11, colour: 0, life: 32 };
  assert.deepEqual(hoverTarget(shell), husk);
  shell.game.snapshot = normalizeSnapshot({
    ...shell.game.snapshot,
    entities: [hostile(3, 10, 10), hostile(1, 11, 11)],
  });
  assert.deepEqual([hoverTarget(shell)?.id, clicked()], [1, 1]);
  const { x, y } = shell.input.pointer;
  assert.equal(pickProbes(shell).pointerTargetAt(x, y).unitId, 1, "for scripts too");
  assert.deepEqual(gameCursorContext(shell), { kind: "attack", target: { id: 1, type: 1 } });
  shell.input.hoverPrior = null;
  assert.equal(clicked(), 3);
});

test("a nearer monster that the engine reports as attached is passed over, and its gate notes say so", () => {
  const { shell, fake, clicked } = scene([hostile(3, 11, 11), hostile(1, 10, 10)], [], {
    q9_session_unit_info: (_type, id): bigint => fake.place(SESSION_UNIT_INFO.bytes({ attached: Number(id === 1) })),
  });
  assert.equal(clicked(), 3);
  const { x, y } = shell.input.pointer;
  const notes = resolvePointerCandidates(shell, x, y).units.map(({ nativeHoverGate }) => nativeHoverGate?.at(-1));
  assert.deepEqual(notes, [
    { gate: "attached", status: "pass" },
    { gate: "attached", status: "skip" },
  ]);
});

test("nothing under a dialog is lit: neither a hostile nor an item's label", () => {
  const lit: number[] = [];
  const { shell } = scene([hostile(1, 10, 10)], [], {
    q9_showitems_begin(_w, _h, _covered, x) {
      lit.push(x);
      return 0;
    },
  });
  Object.assign(shell.chrome, { groundLabelFont: {}, hoverPlatePalette: {} });
  beginConfiguredHold(shell, "AltLeft", "Show Items");
  for (const helpVisible of [false, true]) {
    shell.panels.helpVisible = helpVisible;
    drawGroundLabels(shell, { w: 800, h: 600, snapshot: shell.game.snapshot } as GameFrame);
    assert.equal(hoverTarget(shell)?.id, helpVisible ? undefined : 1);
  }
  assert.deepEqual(lit, [shell.input.pointer.x | 0, -1]);
});

test("what a closed dialog uncovers is lit under a mouse, and under a finger that has left only after its next tap", () => {
  const { shell } = scene([hostile(1, 10, 10)]);
  const point = (pointerType: string) =>
    rememberPoint(shell, { event: { pointerType } as PointerEvent, ...shell.input.pointer });
  for (const [pointerType, lit] of [
    ["mouse", 1],
    ["touch", undefined],
  ] as const) {
    shell.panels.helpVisible = true;
    point(pointerType);
    shell.panels.helpVisible = false;
    assert.equal(hoverTarget(shell)?.id, lit);
  }
  point("touch");
  assert.equal(hoverTarget(shell)?.id, 1);
});
