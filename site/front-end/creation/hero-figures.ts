/** The seven heroes around the campfire: their pictures in each stance, and the boxes that the pointer hits. */
import { type Box, inBox } from "../../lib/scene.ts";
import { frontEndTicks } from "../front-end-clock.ts";
import { type AnimationArt, animation, loopFrame } from "./animation.ts";
import { createHeroStances, durationInTicks, type HeroStance } from "./charcreate-stances.ts";
import { CLASSES, DRAW_ORDER, HERO_ART, type HeroArtName, heroArtPath, SELECT_OVERLAYS } from "./classes.ts";

/** Whether the pointer is on a picture of this size and these offsets that is anchored at (x, y). */
export type AnimHit = (
  ...numbers: [mx: number, my: number, x: number, y: number, w: number, h: number, ox: number, oy: number]
) => boolean;

const boxHit: AnimHit = (mx, my, x, y, width, height, ox, oy) =>
  inBox({ x: x + ox, y: y + oy - height, width, height }, mx, my);

const ART_OF: Readonly<Record<HeroStance, HeroArtName>> = {
  Idle: "idle",
  IdleSelected: "hover",
  Approaching: "forward",
  Selected: "idleSelected",
  Retreating: "back",
};

const BACK_TO_FRONT = DRAW_ORDER.map((key) => CLASSES.findIndex((hero) => hero.key === key));

export type Heroes = ReturnType<typeof createHeroes>;

/** Heroes are named by their index in `CLASSES`; `now` is the screen's count of updates. */
export function createHeroes(art: AnimationArt, animHit: AnimHit = boxHit) {
  const heroes = CLASSES.map((hero) => {
    const load = (suffix: string) => animation(art, heroArtPath(hero, suffix));
    const overlays = Object.entries(SELECT_OVERLAYS[hero.key] ?? {});
    return {
      ...hero,
      idle: load(HERO_ART.idle),
      hover: load(HERO_ART.hover),
      idleSelected: load(HERO_ART.idleSelected),
      forward: load(HERO_ART.forward),
      back: load(HERO_ART.back),
      overlays: new Map(overlays.map(([name, { suffix, blend }]) => [name, { art: load(suffix), blend }])),
    };
  });
  const stances = createHeroStances(heroes);
  /** A hero whose walk hasn't come yet stays where he is. */
  function artName(index: number, now: number): HeroArtName {
    const name = ART_OF[stances.stance(index, now)];
    return heroes[index]?.[name].count ? name : "idle";
  }
  const firstFrame = (index: number, now: number) => heroes[index]?.[artName(index, now)].frame0;

  function frameShown(index: number, name: HeroArtName, now: number): number {
    const hero = heroes[index]!;
    const walked = stances.elapsed(index, now);
    if (name === "forward") return walked;
    if (name === "back") return Math.floor((walked * hero.back.count) / durationInTicks(hero.backMs));
    const every = name === "idleSelected" ? hero.selectedEvery : hero.idleEvery;
    return loopFrame(hero[name], Math.floor(frontEndTicks(now) / every));
  }

  function drawHero(index: number, now: number): void {
    const hero = heroes[index]!;
    const name = artName(index, now);
    const frame = frameShown(index, name, now);
    hero[name].draw(frame, hero.anchor);
    const overlay = hero.overlays.get(name);
    overlay?.art.draw(frame, hero.anchor, overlay.blend);
  }

  function isHit(index: number, x: number, y: number, now: number): boolean {
    const frame = firstFrame(index, now);
    if (!frame) return false;
    const { width, height, offsetX, offsetY } = frame;
    return animHit(Math.trunc(x), Math.trunc(y), ...heroes[index]!.anchor, width, height, offsetX, offsetY);
  }

  return {
    stances,
    isHit,
    /** The hero under a scene point, or -1. */
    at: (x: number, y: number, now: number): number => heroes.findIndex((_, index) => isHit(index, x, y, now)),
    /** Null for a hero who can't be seen yet. */
    box(index: number, now: number): Box | null {
      const [x, y] = heroes[index]!.anchor;
      const frame = firstFrame(index, now);
      if (!frame) return null;
      return { x: x + frame.offsetX, y: y + frame.offsetY - frame.height, width: frame.width, height: frame.height };
    },
    /** A hero who has left his place is drawn over all who haven't. */
    draw(now: number): void {
      const stays = (index: number) => ["idle", "hover"].includes(artName(index, now));
      for (const index of BACK_TO_FRONT) if (stays(index)) drawHero(index, now);
      for (const index of BACK_TO_FRONT) if (!stays(index)) drawHero(index, now);
    },
  };
}
