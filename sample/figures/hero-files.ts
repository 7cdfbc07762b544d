/** The heroes' animation files: the whole figure is one layer, what he holds another. */
import type { SampleFile } from "../files.ts";
import { type Component, writeCof } from "../writers/cof.ts";
import { type Build, stand } from "./body.ts";
import { film, SIDES, turnOf } from "./film.ts";
import { type Character, HEROES, type HeroCode } from "./heroes.ts";
import { MOTIONS, type Motion, type MotionName, SCALE } from "./motions.ts";
import { arm, isBehind, WEAPONS } from "./weapons.ts";

/** The game's modes by the motion that they show. */
const MODES: Record<MotionName, readonly string[]> = {
  stand: ["TN", "NU"],
  walk: ["WL", "TW"],
  run: ["RN"],
  blow: ["A1", "A2", "KK", "S1", "S2", "S3", "S4"],
  cast: ["SC", "TH"],
  flinch: ["GH", "BL"],
  fall: ["DT"],
  dead: ["DD"],
};
const UNARMED: readonly MotionName[] = ["fall", "dead"];
const COMMON: Build = { shoulders: 9.2, hips: 4 };

export const heroPath = (code: HeroCode, rest: string): string => `data\\global\\CHARS\\${code}\\${rest}`;

const bodies = ({ frames, pose }: Motion, build: Build) =>
  Array.from({ length: frames }, (_, frame) => stand(pose(frame / frames), build));

const eachMotion = <T>(make: (name: MotionName, motion: Motion) => readonly T[]): T[] =>
  (Object.keys(MOTIONS) as MotionName[]).flatMap((name) => make(name, MOTIONS[name]));

export function heroFiles(code: HeroCode): SampleFile[] {
  const { build, dress }: Character = HEROES[code];
  return eachMotion((name, motion) => {
    const bytes = film(bodies(motion, build).map(dress), { scale: SCALE });
    return MODES[name].map((mode) => ({
      archive: "q9char",
      path: heroPath(code, `TR\\${code}TRLIT${mode}HTH.DCC`),
      bytes,
    }));
  });
}

/** Weapons and layouts, the same for all heroes. */
export function heroGear(): SampleFile[] {
  const codes = Object.keys(HEROES) as HeroCode[];
  return eachMotion((name, motion) => {
    const stances = bodies(motion, COMMON);
    const shape = { frames: motion.frames, directions: SIDES, speed: motion.speed };
    const figure = { component: "TR", weaponClass: "HTH" } as const;
    const file = (folder: string, rest: (mode: string) => string, bytes: Uint8Array) =>
      codes.flatMap((code) =>
        MODES[name].map(
          (mode): SampleFile => ({
            archive: "q9char",
            path: heroPath(code, `${folder}\\${code}${rest(mode)}`),
            bytes,
          }),
        ),
      );
    const bare = file("COF", (mode) => `${mode}HTH.COF`, writeCof({ ...shape, layers: [figure] }));
    if (UNARMED.includes(name)) return bare;
    const armed = writeCof({
      ...shape,
      layers: [figure, { component: "RH", weaponClass: "1HS" }],
      order: (side, frame): Component[] => (isBehind(stances[frame]!, turnOf(side)) ? ["RH", "TR"] : ["TR", "RH"]),
    });
    return [
      ...bare,
      ...file("COF", (mode) => `${mode}1HS.COF`, armed),
      ...WEAPONS.flatMap((weapon) => {
        const bytes = film(
          stances.map((body) => ({ solids: arm(body, weapon) })),
          { scale: SCALE },
        );
        return file("RH", (mode) => `RH${weapon}${mode}1HS.DCC`, bytes);
      }),
    ];
  });
}
