/** The animation files of people and monsters: one layer, the whole figure. */
import type { Scene } from "../art/photograph.ts";
import type { SampleFile } from "../files.ts";
import { writeCof } from "../writers/cof.ts";
import { animation, SIDES } from "./animation.ts";
import { type Pose, stand } from "./body.ts";
import { CINDER } from "./cinder.ts";
import { MOTIONS, type Motion, SCALE, walking } from "./motions.ts";
import { PEOPLE, type PersonCode } from "./people-and-husks.ts";
import type { Character } from "./skin-and-cloth.ts";

/** The mode tokens that show each motion; a block looks like a flinch. */
const MODES = {
  stand: ["NU"],
  walk: ["WL"],
  run: ["RN"],
  flinch: ["GH", "BL"],
  blow: ["A1"],
  fall: ["DT"],
  dead: ["DD"],
} as const;
type Mode = keyof typeof MODES;

const TOWNSFOLK: readonly Mode[] = ["stand", "walk"];
const FIGHTER: readonly Mode[] = ["stand", "walk", "flinch", "blow", "fall", "dead"];
const PARTS: Record<PersonCode, readonly Mode[]> = {
  ME: TOWNSFOLK,
  SM: TOWNSFOLK,
  WA: TOWNSFOLK,
  CP: TOWNSFOLK,
  GA: TOWNSFOLK,
  SC: TOWNSFOLK,
  CA: TOWNSFOLK,
  FE: TOWNSFOLK,
  GU: [...FIGHTER, "run"],
  /** Heroes who take this shape run in it. */
  HU: [...FIGHTER, "run"],
};

/** Walks at their own pace, in subtiles a second. */
const WALKS: Readonly<Record<string, Motion>> = {
  GU: walking(8, 255),
  HU: walking(4),
  CI: { ...MOTIONS.walk, speed: 255 },
};
const STROLL = walking(4);

const motionOf = (code: string, mode: Mode): Motion => (mode === "walk" ? (WALKS[code] ?? STROLL) : MOTIONS[mode]);

type Take = (mode: Mode, time: number) => Scene;

function files(code: string, modes: readonly Mode[], scenes: Take, scale: number): SampleFile[] {
  return modes.flatMap((mode): SampleFile[] => {
    const { frames, speed } = motionOf(code, mode);
    const takes = Array.from({ length: frames }, (_, frame) => scenes(mode, frame / frames));
    const path = (rest: string) => `data\\global\\MONSTERS\\${code}\\${rest}HTH`;
    const layers = [{ component: "TR", weaponClass: "HTH" }] as const;
    const bytes = animation(takes, scale);
    return MODES[mode].flatMap((token): SampleFile[] => [
      {
        archive: "q9data",
        path: `${path(`COF\\${code}${token}`)}.COF`,
        bytes: writeCof({ frames, directions: SIDES, speed, layers }),
      },
      { archive: "q9data", path: `${path(`TR\\${code}TRLIT${token}`)}.DCC`, bytes },
    ]);
  });
}

/** Husks hang in their armour. */
const stooped = (pose: Pose): Pose => ({
  ...pose,
  lean: { ...pose.lean, ahead: pose.lean.ahead + 0.16 },
  chest: { ...pose.chest, ahead: pose.chest.ahead + 0.22, over: pose.chest.over + 0.08 },
  head: { ...pose.head, ahead: pose.head.ahead - 0.22 },
});
const STOOPING: readonly Mode[] = ["stand", "walk", "run", "flinch", "blow"];

export function personFiles(code: PersonCode): SampleFile[] {
  const { build, dress }: Character = PEOPLE[code];
  const scene = (mode: Mode, time: number) => {
    const pose = motionOf(code, mode).pose(time);
    return dress(stand(code === "HU" && STOOPING.includes(mode) ? stooped(pose) : pose, build));
  };
  return files(code, PARTS[code], scene, SCALE);
}

export const cinderFiles = (): SampleFile[] =>
  files("CI", FIGHTER, (mode, time) => CINDER[mode as keyof typeof CINDER](time), 1);
