/** The heroes' animation files: the whole figure is one layer, what he wears and holds are others. */
import { picture } from "../art/picture.ts";
import type { SampleFile } from "../files.ts";
import { writeCof } from "../writers/cof.ts";
import { writeDcc } from "../writers/dcc.ts";
import { animation, SIDES, turnOf } from "./animation.ts";
import { type Build, stand } from "./body.ts";
import { ARMED, ARMED_TWICE, GEAR, inOrder, SHOOTING, WORN } from "./gear.ts";
import { HEROES, type HeroCode } from "./heroes.ts";
import { MOTIONS, type Motion, type MotionName, SCALE } from "./motions.ts";
import type { Character } from "./skin-and-cloth.ts";

/** The game's modes by the motion that they show. */
const MODES: Record<MotionName, readonly string[]> = {
  stand: ["TN", "NU"],
  walk: ["WL", "TW"],
  run: ["RN"],
  blow: ["A1", "A2", "TH", "S1", "S2", "S3", "S4"],
  // With a bow in hand, for which this motion has files of its own.
  shot: ["A1"],
  kick: ["KK"],
  cast: ["SC"],
  flinch: ["GH", "BL"],
  fall: ["DT"],
  dead: ["DD"],
};
/** Death animations are drawn without gear. */
const BARE: readonly MotionName[] = ["fall", "dead"];
/**
 * Both `blow` and `shot` have mode A1; the class in the file name is what keeps their files apart.
 */
const classOf = (name: MotionName): string => (name === "shot" ? "BOW" : "HTH");
/**
 * Gear is drawn once on this build and shared by the heroes, so it ignores their own shoulders and
 * hips.
 */
const COMMON: Build = { shoulders: 9.2, hips: 4 };

const heroPath = (code: HeroCode, rest: string): string => `data\\global\\CHARS\\${code}\\${rest}`;

/**
 * The phase stops short of 1: eight frames give 0, 0.125 and so on up to 0.875, so a looping
 * motion does not show its first pose twice.
 */
const bodies = ({ frames, pose }: Motion, build: Build) =>
  Array.from({ length: frames }, (_, frame) => stand(pose(frame / frames), build));

const eachMotion = <T>(make: (name: MotionName, motion: Motion) => readonly T[]): T[] =>
  (Object.keys(MOTIONS) as MotionName[]).flatMap((name) => make(name, MOTIONS[name]));

export function heroFiles(code: HeroCode, { build, dress }: Character): SampleFile[] {
  return eachMotion((name, motion) => {
    // Drawn once per motion, then the same bytes go out under each of its modes: `blow` makes
    // seven files from one animation.
    const bytes = animation(bodies(motion, build).map(dress), SCALE);
    return MODES[name].map((mode) => ({
      archive: "q9char",
      path: heroPath(code, `TR\\${code}TRLIT${mode}${classOf(name)}.DCC`),
      bytes,
    }));
  });
}

const NOTHING = picture(4, 4);

/** Layouts and what heroes wear and hold, the same for all of them. */
export function heroGear(): SampleFile[] {
  const codes = Object.keys(HEROES) as HeroCode[];
  return eachMotion((name, motion) => {
    const stances = bodies(motion, COMMON);
    // Writes the same bytes for each pairing of hero and mode: seven heroes and the two modes of
    // `stand` give fourteen files.
    const file = (folder: string, rest: (mode: string) => string, bytes: Uint8Array, modes = MODES[name]) =>
      codes.flatMap((code) =>
        modes.map(
          (mode): SampleFile => ({
            archive: "q9char",
            path: heroPath(code, `${folder}\\${code}${rest(mode)}`),
            bytes,
          }),
        ),
      );
    // The body comes first in the layer list and the gear after it; the drawing order is worked
    // out separately for each side and frame.
    const layout = (weaponClass: string, gear: typeof ARMED, modes = MODES[name]) =>
      file(
        "COF",
        (mode) => `${mode}${weaponClass}.COF`,
        writeCof({
          frames: motion.frames,
          directions: SIDES,
          speed: motion.speed,
          layers: [{ component: "TR", weaponClass: classOf(name) }, ...gear],
          // Stances are made from the same motion, so there is one for each frame index below
          // `motion.frames`.
          order: (side, frame) => inOrder(gear, stances[frame]!, turnOf(side)),
        }),
        modes,
      );
    // These motions get a layout with the body alone, and no gear pictures are made for them.
    if (BARE.includes(name)) return layout("HTH", []);

    const layer = (component: string, variant: string, weaponClass: string, bytes: Uint8Array) =>
      file(component, (mode) => `${component}${variant}${mode}${weaponClass}.DCC`, bytes);
    // Has as many sides and frames as the real gear animations, so a layer with nothing worn still
    // fits the layout.
    const empty = writeDcc(Array.from({ length: SIDES }, () => stances.map(() => NOTHING)));
    const unworn = (gear: typeof ARMED) =>
      gear.flatMap(({ component, weaponClass }) => layer(component, "LIT", weaponClass, empty));
    const shown = (gear: typeof ARMED) =>
      gear.flatMap(({ component, weaponClass, shapes }) =>
        Object.entries(shapes).flatMap(([variant, shape]) => {
          // Uses the very stances that the layouts sort by, so picture and drawing order agree
          // frame by frame.
          const takes = stances.map((body) => ({ solids: shape(body) }));
          return layer(component, variant, weaponClass, animation(takes, SCALE));
        }),
      );
    // Covers just A1 with a bow, with a body, cap and bow drawn from this motion.
    if (name === "shot") return [...layout("BOW", SHOOTING), ...unworn(SHOOTING), ...shown(SHOOTING)];
    // Several layouts may name one layer, but `GEAR` holds each layer once, so its pictures are
    // not written twice. The bow layout leaves out A1, since `shot` writes that same path; `blow`
    // therefore adds A2, TH and S1 to S4 there.
    return [
      ...layout("HTH", WORN),
      ...layout("1HS", ARMED),
      ...layout("1SS", ARMED_TWICE),
      ...layout(
        "BOW",
        ARMED,
        MODES[name].filter((mode) => !MODES.shot.includes(mode)),
      ),
      ...unworn(WORN),
      ...shown(GEAR),
    ];
  });
}
