import assert from "node:assert/strict";
import { test } from "node:test";
import { writeDc6 } from "../../../sample/writers/dc6.ts";
import { canvasDocument } from "../../lib/testing/canvas.ts";
import { createItemRenderer, type GroundItem } from "./item-renderer.ts";
import { GROUND, ground, spriteArchive, squares } from "./testing/sprite-files.ts";

const { read } = spriteArchive({
  "items/flp.dc6": writeDc6(squares(10, 4)),
  "items/cut.dc6": "6",
  "items/palette/grey.dat": Uint8Array.from({ length: 21 * 256 }, (_, at) => at + 10),
});
const ITEM = { id: 1, classId: 2, flippyFile: " flp ", framePrecise: 256 };
/** The first colour of the item palette "grey". */
const DYED = 33;

test("an item shows the frame of its fall, its pile's size and its colour, inside the measured box", () => {
  const renderer = createItemRenderer(read, canvasDocument);
  const cases: [Partial<GroundItem>, boolean, number][] = [
    [{}, false, 11],
    [{ landed: true, goldAmount: -1 }, false, 25],
    [{ goldAmount: 99 }, false, 11],
    [{ goldAmount: 100 }, false, 15],
    [{ goldAmount: 4999, framePrecise: 0xff00 }, false, 21],
    [{ goldAmount: 5000 }, false, 23],
    [{ framePrecise: 0 }, true, 17],
    [{ framePrecise: 0, colourByte: DYED }, false, 20],
    [{ framePrecise: 0, colourByte: DYED }, true, 34],
  ];
  for (const [fields, highlight, index] of cases) {
    const { ctx, at } = ground();
    renderer.draw(ctx, 10, 20, { ...ITEM, ...fields }, highlight);
    assert.deepEqual([at(10, 16), at(13, 19), at(10, 20)], [index, index, GROUND], JSON.stringify(fields));
  }
  assert.deepEqual(renderer.measure(ITEM), {
    flippyFile: "flp",
    frame: 1,
    xOffset: 0,
    yOffset: -4,
    width: 4,
    height: 4,
  });
});

test("a missing or damaged sheet costs only its own item", () => {
  const renderer = createItemRenderer(read, canvasDocument);
  const drawn = ["cut", "absent", "", "flp"].map((flippyFile) =>
    renderer.draw(ground().ctx, 0, 0, { ...ITEM, flippyFile }),
  );
  assert.deepEqual(drawn.map(Boolean), [false, false, false, true]);
  assert.deepEqual([renderer.failures, renderer.decoded], [2, 1]);
});
