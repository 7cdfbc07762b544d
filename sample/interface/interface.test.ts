import assert from "node:assert/strict";
import { test } from "node:test";
import { decodeDc6 } from "../../site/formats/dc6.ts";
import { townPictureCells } from "../../site/hud/automap/landmarks.ts";
import { makeChapters } from "../make.ts";
import { HAVEN } from "../world/haven.ts";
import { readPlan } from "../world/plan.ts";

const sheets = new Map(
  (await makeChapters())
    .flatMap(({ files }) => files)
    .filter(({ path }) => /\.dc6$/i.test(path))
    .map(({ path, bytes }) => [path.replace("data\\global\\ui\\", "").toLowerCase(), bytes]),
);

function sizes(path: string): string[] {
  const bytes = sheets.get(path.toLowerCase());
  assert.ok(bytes, path);
  return decodeDc6(bytes).frames.map(({ width, height }) => `${width}x${height}`);
}

const QUARTERS = ["256x256", "64x256", "256x176", "64x176"];
const times = (count: number, ...of: readonly string[]) => Array.from({ length: count }, () => of).flat();

/** A game that starts builds all its panels at once, so one sheet that doesn't fit keeps a panel away. */
const INTERFACE: readonly (readonly [path: string, sizes: readonly string[]])[] = [
  ["PANEL\\800ctrlpnl7.dc6", ["117x104", "128x48", "128x48", "128x48", "86x48", "117x104", "1x1"]],
  ["PANEL\\hlthmana.dc6", times(2, "80x80")],
  ["PANEL\\menubutton.dc6", times(4, "14x24")],
  ["PANEL\\runbutton.dc6", times(4, "16x20")],
  ["PANEL\\level.dc6", times(3, "30x30")],
  ["PANEL\\levelsocket.dc6", ["36x36"]],
  ["PANEL\\minipanelbtn.dc6", times(16, "20x20")],
  ["PANEL\\invchar6.dc6", times(2, ...QUARTERS)],
  ["PANEL\\buysellbtn.dc6", times(18, "32x32")],
  ...["PANEL\\TradeStash", "PANEL\\supertransmogrifier", "PANEL\\trade", "PANEL\\NPCInv"].map(
    (name) => [`${name}.dc6`, QUARTERS] as const,
  ),
  ...["questbackground", "waygatebackground", "party"].map((name) => [`MENU\\${name}.dc6`, QUARTERS] as const),
  ...[..."asnpbdi"].map((letter) => [`SPELLS\\skltree_${letter}_back.dc6`, times(4, ...QUARTERS)] as const),
  ["MENU\\questdone.dc6", times(27, "72x86")],
  ["MENU\\a4q3.dc6", times(27, "72x86")],
  ["widemantle/Q9MRStoneBack.dc6", times(4, "256x256")],
  ["widemantle/Q9MRFancyVerticalBar.dc6", ["60x256", "60x256", "60x35"]],
  ["widemantle/Q9MRFancyHorizontalBar.dc6", ["256x60", "256x60", "35x60"]],
  ["widemantle/Q9MRFancyPanelInvertLeft.dc6", ["238x47"]],
  ["widemantle/Q9MRFancyPanelInvertRight.dc6", ["238x47"]],
  ["widemantle/Q9MRFancyPanelInvertHorizontalBar.dc6", ["254x47"]],
  ["widemantle/NeoQ9MRFancyBorderInterfaceLeft.dc6", ["80x256", "80x256", "80x42"]],
  ["widemantle/NeoQ9MRFancyBorderInterfaceRight.dc6", ["80x256", "80x256", "80x42"]],
  ["widemantle/NeoQ9MRFancyBorderTopLeft.dc6", ["256x60", "28x60"]],
  ["widemantle/NeoQ9MRFancyBorderTopRight.dc6", ["256x60", "29x60"]],
  ["widemantle/NeoQ9MRFancyBorderBottomLeft.dc6", ["256x62", "28x62"]],
  ["widemantle/NeoQ9MRFancyBorderBottomRight.dc6", ["256x62", "28x62"]],
  ["widemantle/NeoQ9MRFancyBorderCornerTopLeft.dc6", ["58x60"]],
  ["widemantle/NeoQ9MRFancyBorderCornerTopRight.dc6", ["59x60"]],
  ["widemantle/NeoQ9MRFancyBorderCornerBottomLeft.dc6", ["59x62"]],
  ["widemantle/NeoQ9MRFancyBorderCornerBottomRight.dc6", ["59x62"]],
];

test("the sheets of the interface have the frames that the game lays", () => {
  for (const [path, expected] of INTERFACE) assert.deepEqual(sizes(path), expected, path);
});

test("the frame around the panels leaves them free", () => {
  const { frames } = decodeDc6(sheets.get("panel\\800borderframe.dc6")!);
  const places = [
    [0, 253],
    [256, 63],
    [0, 484],
    [0, 553],
    [256, 553],
    [400, 63],
    [544, 253],
    [713, 484],
    [544, 553],
    [400, 553],
  ] as const;
  const covered = new Set<string>();
  frames.forEach(({ width, height, opaque }, n) => {
    const [left, bottom] = places[n]!;
    opaque.forEach((solid, i) => {
      if (solid) covered.add(`${left + (i % width)},${bottom - height + 1 + Math.floor(i / width)}`);
    });
  });
  for (let y = 0; y < 553; y++) {
    for (let x = 0; x < 800; x++) {
      const onPanel = x >= 80 && x < 720 && y >= 61 && y <= 492;
      assert.equal(covered.has(`${x},${y}`), !onPanel, `${x}, ${y}`);
    }
  }
});

test("what the automap shows of the harbour lies in the bay, and not in the open sea", () => {
  const { width, height, groundAt } = readPlan(HAVEN);
  const { cells } = townPictureCells(40, { x: 0, y: 0, w: width * 5, h: height * 5 }, 1)!;
  const { frames } = decodeDc6(sheets.get("automap\\act2map.dc6")!);
  const grounds = cells.flatMap(({ frame, x: left, y: bottom }) => {
    const picture = frames[frame]!;
    return [...picture.opaque.keys()].flatMap((i) => {
      const across = (left + (i % picture.width)) / 8;
      const down = (bottom - picture.height + 1 + Math.floor(i / picture.width)) / 4;
      const [x, y] = [(down + across) / 2, (down - across) / 2].map(Math.floor) as [number, number];
      return picture.opaque[i] ? [x < width - HAVEN.rim!.right! ? groundAt(x, y) : "open sea"] : [];
    });
  });
  assert.deepEqual([...new Set(grounds)], ["water"]);
});
