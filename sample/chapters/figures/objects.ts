/** Animations of the map objects. */
import type { Picture } from "../../art/picture.ts";
import {
  barrelAt,
  chestAt,
  portalLightAt,
  portalStonesAt,
  shrineAt,
  stash,
  torchAt,
  waypointAt,
} from "../../figures/objects.ts";
import type { SampleFile } from "../../files.ts";
import { OBJECT_MOTIONS } from "../../tables/objects.ts";
import { type LayoutLayer, writeCof } from "../../writers/cof.ts";
import { writeDcc } from "../../writers/dcc.ts";

const MODES = ["NU", "OP", "ON"] as const;
const BODY: LayoutLayer = { component: "TR", weaponClass: "HTH" };
const ADDITIVE = 3;
const LIGHT: LayoutLayer = { component: "HD", weaponClass: "HTH", effect: ADDITIVE };

/** Draws one frame of a mode: `end` reaches 1 in the last frame, `turn` wraps around after it. */
type Shot = (mode: (typeof MODES)[number], end: number, turn: number) => Picture;

function objectFiles(name: string, token: string, layers: readonly (readonly [LayoutLayer, Shot])[]): SampleFile[] {
  return Object.entries(OBJECT_MOTIONS[name] ?? {}).flatMap(([number, { frames, speed }]): SampleFile[] => {
    const mode = MODES[Number(number)]!;
    const path = (rest: string) => `data\\global\\OBJECTS\\${token}\\${rest}`;
    const layout = writeCof({ frames, directions: 1, speed, layers: layers.map(([layer]) => layer) });
    return [
      { archive: "q9data", path: path(`COF\\${token}${mode}HTH.COF`), bytes: layout },
      ...layers.map(([{ component }, shot]): SampleFile => {
        const pictures = Array.from({ length: frames }, (_, i) => shot(mode, i / Math.max(1, frames - 1), i / frames));
        const film = path(`${component}\\${token}${component}LIT${mode}HTH.DCC`);
        return { archive: "q9data", path: film, bytes: writeDcc([pictures]) };
      }),
    ];
  });
}

/** How far something that happens once has come. */
const done: (mode: string, end: number) => number = (mode, end) => (mode === "NU" ? 0 : mode === "OP" ? end : 1);

export default (): SampleFile[] => [
  ...objectFiles("barrel", "ba", [[BODY, (mode, end) => barrelAt(done(mode, end))]]),
  ...objectFiles("chest", "L1", [[BODY, (mode, end) => chestAt(done(mode, end))]]),
  ...objectFiles("stash", "b6", [[BODY, stash]]),
  ...objectFiles("shrine", "sr", [[BODY, (mode) => shrineAt(mode === "NU")]]),
  ...objectFiles("idol", "cp", [[BODY, () => shrineAt(false)]]),
  ...objectFiles("torch", "to", [[BODY, (_mode, _end, turn) => torchAt(turn)]]),
  ...objectFiles("waypoint", "wp", [[BODY, (mode, end, turn) => waypointAt(done(mode, end), turn)]]),
  ...objectFiles("portal", "pp", [
    [BODY, (mode, end, turn) => portalStonesAt(done(mode, end), turn)],
    [LIGHT, (mode, end, turn) => portalLightAt(done(mode, end), turn)],
  ]),
];
