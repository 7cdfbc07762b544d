import assert from "node:assert/strict";
import { test } from "node:test";
import { normalizeSnapshot } from "../../engine/parsers/session-snapshot.ts";
import { FileOnItsWay } from "../../lib/read-asset.ts";
import { contextOf, pixelAt, testCanvas } from "../../lib/testing/canvas.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { endGame } from "../state/end-game.ts";
import type { Shell } from "../state/shell.ts";
import { createChromeState } from "../state/slices/chrome-state.ts";
import { createFrameState } from "../state/slices/frame-state.ts";
import { createJoinedState } from "../state/slices/joined-state.ts";
import { playing } from "../testing/fake-shell.ts";
import { selectedPlayerSource } from "./hero-source.ts";
import { drawOtherPlayer } from "./player-sprites.ts";
import { worldSprites } from "./world-sprites.ts";

const HERO_ID = 1;

/** A game whose world positions are canvas pixels, with these renderers. */
function scene(world: object, renderers: object = {}) {
  const snapshot = normalizeSnapshot({ playerId: HERO_ID, ...world });
  const canvas = testCanvas(800, 600);
  const shell = {
    chrome: { ...createChromeState(), ...renderers },
    frame: createFrameState(),
    joined: createJoinedState(),
    game: { snapshot, motion: {}, session: null },
    connection: { realmTransport: { state: "idle" } },
  } as unknown as Shell;
  const proj = (x: number, y: number) => [x, y];
  const ctx = contextOf(canvas);
  const frame = { ctx, w: 800, h: 600, centreX: 400, snapshot, proj, projStatic: proj, hovered: null } as GameFrame;
  const sprites = () => worldSprites(shell, frame, selectedPlayerSource(shell));
  const draw = () => {
    for (const sprite of sprites()) sprite.draw(ctx);
  };
  return { shell, canvas, sprites, draw };
}

test("each thing is queued once, monsters only near the view, and the hero last", () => {
  const { sprites } = scene({
    entities: [
      { id: HERO_ID, kind: "player" },
      { id: 2, kind: "monster", y: 900 },
      { id: 3, kind: "monster", y: -130 },
      { id: 4, kind: "missile", y: 5000 },
      { id: 5, kind: "player", y: 5000 },
      { id: 6, kind: "object" },
      { id: 7, kind: "item" },
    ],
    objects: [{ id: 6 }],
    items: [
      { id: 7, mode: 3, invPage: 255 },
      { id: 8, mode: 5, invPage: 255 },
      { id: 9, mode: 3, invPage: 0 },
      { id: 10, mode: 0, invPage: 255 },
    ],
  });
  const queued = sprites().map(({ id, pass }) => `${id} ${pass}`);
  assert.deepEqual(queued, ["2 monster", "4 missile", "5 player-corpse", "6 object", "7 item", "8 item", "1 player"]);
});

test("monsters and other players are drawn between their effects, and a monster's box is kept for the pointer", () => {
  const drawn: unknown[] = [];
  const friend = {};
  const effect = (file: string, predraw: boolean) => ({ kind: "overlay", file, predraw });
  const effects = { overlay: effect("hit", false), stateOverlays: [effect("aura", true)] };
  const monster = { id: 2, kind: "monster", preciseX: 100.9, preciseY: 200.5, animation: {}, ...effects };
  const { shell, draw } = scene(
    { entities: [monster, { id: 3, kind: "player", ...effects }] },
    {
      playerRenderer: { draw: (...args: unknown[]) => drawn.push(args[3] === friend ? "friend" : "hero") },
      overlayRenderer: { draw: (...args: { classId: string }[]) => drawn.push(args[3]?.classId) },
      monsterRenderer: {
        draw: () => drawn.push("monster") && { width: 30, height: 60, xOffset: -15, yOffset: -58 },
        warm() {},
      },
    },
  );
  Object.assign(shell.game.snapshot!.entities[1]!, { playerRender: friend });
  draw();
  assert.deepEqual(drawn, ["aura", "monster", "hit", "aura", "friend", "hit", "hero"]);
  const { x, y, celXOffset, celHeight } = shell.frame.unitDrawEvidence[0]!;
  assert.deepEqual([x, y, celXOffset, celHeight], [100, 200, -15, 60]);
});

test("a renderer that throws costs its own picture; only a unit without any animation becomes a dot", () => {
  const broken = { draw: () => assert.fail("damaged") };
  const names = ["player", "corpse", "monster", "missile", "object", "item"];
  const { shell, canvas, draw } = scene(
    {
      entities: [
        { id: 2, kind: "monster", x: 50, y: 50, animation: {} },
        { id: 3, kind: "missile", missile: {} },
        { id: 4, kind: "player" },
        { id: 5, kind: "monster", x: 90, y: 50, hostile: true },
      ],
      objects: [{ id: 6 }],
      items: [{ id: 7, mode: 3, invPage: 255 }],
    },
    Object.fromEntries(names.map((name) => [`${name}Renderer`, broken])),
  );
  draw();
  assert.deepEqual(pixelAt(canvas, 50, 50), [0, 0, 0, 0]);
  assert.deepEqual(pixelAt(canvas, 90, 50), [0xb3, 0x3b, 0x2e, 255]);
  assert.match(shell.frame.playerRenderError, /damaged/);
});

test("a joined hero whose gear can't be drawn is drawn bare", () => {
  const drawn: string[] = [];
  const playerRenderer = {
    draw(_ctx: unknown, _x: number, _y: number, { weaponClass }: { weaponClass: string }) {
      if (weaponClass !== "hth") throw new Error("unknown weapon");
      drawn.push(weaponClass);
    },
  };
  const { shell, draw } = scene({}, { playerRenderer });
  shell.joined.realmSceneActive = true;
  Object.assign(shell.joined.controllers, {
    world: { lookOf: () => ({ weaponClass: "xyz", primaryWeaponId: 0, items: [] }) },
  });
  draw();
  assert.deepEqual(drawn, [], "no hero before the server has placed him");
  Object.assign(shell.joined, { realmPlayerView: { active: true, clientRoomActive: true, x: 5, y: 5 } });
  draw();
  assert.deepEqual(drawn, ["hth"]);
  assert.equal(shell.frame.playerRenderError, "Error: unknown weapon");
});

test("while his picture is on its way, nobody wears what his id showed in an earlier game", () => {
  const { shell } = playing();
  const drawn: string[] = [];
  const meet = (token: string, isHere: boolean, form?: object) => {
    // A game builds the renderers that it lacks.
    shell.chrome.playerRenderer ??= {
      draw(_ctx: unknown, _x: number, _y: number, look: { token: string; isHere: boolean }) {
        if (!look.isHere) throw new FileOnItsWay();
        drawn.push(look.token);
      },
    } as never;
    shell.chrome.monsterRenderer ??= { draw: () => null, resetSession() {} } as never;
    drawOtherPlayer(shell, {} as never, { id: 5 } as never, { token, isHere, form } as never, [0, 0]);
  };
  meet("friend", true);
  meet("friend, turning", false);
  meet("friend, turned into a wolf", false, {});
  endGame(shell);
  meet("stranger", false);
  assert.deepEqual(drawn, ["friend", "friend", "friend"]);
});
