import assert from "node:assert/strict";
import { test } from "node:test";
import type { BitmapFont } from "../drawing/bitmap-font.ts";
import type { SessionWarp } from "../engine/parsers/session-world.ts";
import { OBJECTS_TABLE_ROW } from "../engine/records/engine-files.ts";
import { fakeEngine } from "../engine/testing/fake-engine.ts";
import { PL2_ALPHA_75, PL2_BYTES } from "../formats/pl2.ts";
import { contextOf, pixelAt, testCanvas } from "../lib/testing/canvas.ts";
import { warpAtPoint } from "./area-hover-label.ts";
import { hoverLife, monsterNameColour } from "./hover-lifebar.ts";
import { drawHoverPlate, type PlateKit } from "./hover-plate.ts";
import type { ObjectHover, UnitHover } from "./hover-target.ts";
import { objectDoorFields, objectRetailName } from "./object-hover-label.ts";
import { createPlateShade } from "./object-plate-shade.ts";

/** An engine with one object class, a door, and one monster class with a height and a type. */
function engineWithTables(answer = (base: bigint) => `${base}:1`) {
  const row = new Uint8Array(OBJECTS_TABLE_ROW.size);
  OBJECTS_TABLE_ROW.write(new DataView(row.buffer), 0, { name: " Gate ", isDoor: 9, orientation: 2, nameOffset: -50 });
  const fake = fakeEngine({
    q9_datatbl: () => answer(base),
    q9_monstats2_pixheight: (classId) => (classId === 0 ? 80 : -1),
    q9_monster_type_str: () => 12,
    q9_lang_string_by_index: () => "Undead",
    q9_client_item_name_colour: (quality) => (quality === 4 ? 3 : 0),
  });
  const base: bigint = fake.place(row);
  return fake.engine;
}

/** A grey ramp whose blend with black is a quarter of the index. */
function readGreyAct(path: string): Uint8Array {
  if (path.endsWith("pal.dat")) return Uint8Array.from({ length: 768 }, (_, i) => Math.floor(i / 3));
  const pl2 = new Uint8Array(PL2_BYTES);
  for (let index = 0; index < 256; index++) pl2[PL2_ALPHA_75 + index * 256] = index >> 2;
  return pl2;
}

/** World positions are canvas pixels, and every letter is 10 pixels wide. */
function plateKit(background = "rgb(200,200,200)") {
  const canvas = testCanvas(800, 600);
  const ctx = contextOf(canvas);
  ctx.fillStyle = background;
  ctx.fillRect(0, 0, 800, 600);
  const texts: unknown[][] = [];
  const font = (name: number | string) =>
    ({
      measure: (text: string) => text.length * 10,
      drawAnchored: (_ctx, text, x, y) => texts.push([name, text, x, y]),
    }) as BitmapFont;
  const kit: PlateKit = {
    ctx,
    engine: engineWithTables(),
    act: 1,
    font,
    typeFont: font("small"),
    palette: null,
    shade: createPlateShade(readGreyAct),
    paintGlyphs: true,
    centreX: 400,
    projectUnit: (x, y) => [x, y],
    projectStatic: (x, y) => [x, y],
  };
  return { kit, canvas, texts };
}

const unit: UnitHover = { kind: "unit", id: 1, classId: 0, label: "Ghoul", x: 300, y: 200 };
const gate: ObjectHover = {
  kind: "object",
  id: 1,
  classId: 0,
  token: "d1",
  locked: false,
  label: "Gate",
  x: 300,
  y: 200,
};

test("a monster's plate is a life bar at the top, with its type below unless it has a line of its own", () => {
  const { kit, texts } = plateKit();
  const { boxes } = drawHoverPlate(kit, { ...unit, life: 64, colour: 3 });
  assert.deepEqual(boxes, [
    [355, 18, 404, 34, 5, 1],
    [404, 18, 453, 34, 0, 2],
  ]);
  drawHoverPlate(kit, { ...unit, line: "" });
  assert.deepEqual(texts, [
    [3, "  Ghoul  ", 359, 31],
    ["small", "Undead ", 369, 49],
    [0, "  Ghoul  ", 359, 31],
  ]);
});

test("a person's plate stands over the head and stays in the view; a ground item's may leave it", () => {
  const { kit, texts } = plateKit();
  const person = (x: number, y: number, classId = 0) => drawHoverPlate(kit, { ...unit, npc: true, classId, x, y }).box;
  assert.deepEqual(person(300, 200), { x: 271, y: 106, width: 58, height: 16 });
  assert.deepEqual(person(799, 0), { x: 742, y: -5, width: 58, height: 16 });
  assert.deepEqual(person(0, 900), { x: 0, y: 579, width: 58, height: 16 });
  assert.equal(person(300, 200, 1), null);
  const { box } = drawHoverPlate(kit, { ...unit, kind: "item", code: "cap", quality: 4, flags: 0, x: 0, y: 314 });
  assert.deepEqual(box, { x: -29, y: 284, width: 58, height: 16 });
  assert.deepEqual(texts.at(-1), [3, "Ghoul", -25, 297]);
});

test("an object's plate is blended through the palette, and half black where a pixel is not in it", () => {
  const inPalette = plateKit();
  assert.deepEqual(drawHoverPlate(inPalette.kit, gate).box, { x: 276, y: 136, width: 48, height: 16 });
  assert.deepEqual(pixelAt(inPalette.canvas, 280, 140), [50, 50, 50, 255]);
  const foreign = plateKit("rgb(200,0,0)");
  drawHoverPlate(foreign.kit, gate);
  assert.ok(Math.abs(pixelAt(foreign.canvas, 280, 140)[0]! - 100) <= 1);
  assert.equal(drawHoverPlate(foreign.kit, { ...gate, classId: 1 }).placement, "missing-native-name-offset");
});

test("object names and doors come from the engine's table, and a malformed answer gives none", () => {
  assert.equal(objectRetailName(engineWithTables(), 0), "Gate");
  assert.deepEqual(objectDoorFields(engineWithTables(), 0), { isDoor: 1, orient: 2 });
  for (const answer of ["", " 16:1", "16:1:4", "16:0", "99999999:1"]) {
    const engine = engineWithTables(() => answer);
    assert.equal(objectRetailName(engine, 0), "", answer);
    assert.deepEqual(objectDoorFields(engine, 0), { isDoor: 0, orient: 0 });
  }
});

test("the life fill and the name colour of a monster", () => {
  const fills = [
    [{ hpPct: 50 }, 64],
    [{ hpPct: 1 }, 2],
    [{ hpPct: 150 }, 128],
    [{ hp: 0x5500, maxHp: 0x8000 }, 85],
    [{}, 128],
    [{ mode: 12 }, 0],
    [{ flags: 0x10000 }, 0],
    [{ type: 0 }, 0],
  ] as const;
  for (const [fields, fill] of fills) assert.equal(hoverLife({ type: 1, mode: 1, ...fields }), fill);
  assert.deepEqual(
    [monsterNameColour(0x0c), monsterNameColour(8), monsterNameColour(2), monsterNameColour(4, 243)],
    [3, 4, 0, 4],
  );
});

test("the smallest entrance under the pointer wins, edges included", () => {
  const warp = (slot: number, size: number, fields = {}) =>
    ({
      slot,
      enabled: true,
      destinationLevel: 2,
      originX: 100,
      originY: 100,
      select: { x: 0, y: 0, dx: size, dy: size },
      ...fields,
    }) as SessionWarp;
  const closed = [
    { enabled: false },
    { located: false },
    { unitTile: false },
    { destinationLevel: 1 },
    { select: null },
  ];
  const warps = [...closed.map((fields) => warp(9, 1, fields)), warp(0, 40), warp(1, 10), warp(2, 10)];
  const slotAt = (x: number) => warpAtPoint(warps, x, 100, (wx, wy) => [wx, wy], 1)?.slot;
  assert.deepEqual([99, 100, 110.9, 111, 141].map(slotAt), [undefined, 1, 1, 0, undefined]);
});
