/** Random input of every kind, with an errand now and then that takes the hero through the town and the wilds. */
import type { Random } from "../../../engine/server/random.ts";
import { key, pointer, tapKey } from "../../../site/input/input-common.ts";
import { LEFT_BUTTON, RIGHT_BUTTON } from "../../../site/lib/mouse-buttons.ts";
import type { Point } from "../../../site/lib/scene.ts";
import { pass, passUntil, shell } from "./clock.ts";
import { lookAtServer } from "./item-play.ts";
import {
  canvas,
  clickAt,
  closeEverything,
  distanceTo,
  isDead,
  onCanvas,
  type Places,
  pointsIn,
  SECOND,
  type,
  visit,
  world,
} from "./visitor.ts";

const KEYS = [
  ...[..."AIIPOMQHTSWRZVN"].map((letter) => `Key${letter}`),
  ...["Digit1", "Digit2", "Digit3", "Digit4", "Backquote", "F1", "F2", "F9", "F10", "F11", "F12", "Numpad0"],
  ...["Tab", "Space", "Space", "Escape", "Escape", "Enter", "ArrowUp", "ArrowLeft", "Backspace"],
];
const HELD_KEYS = ["ShiftLeft", "ControlLeft", "AltLeft"];
const ACTIONS_PER_ERRAND = 60;
/** In subtiles. */
const IN_SIGHT = 20;

const anywhere = (random: Random): Point => [
  random.between(0, canvas().width - 1),
  random.between(0, canvas().height - 1),
];
const anyButton = (random: Random) => ({ button: random.chance(0.3) ? RIGHT_BUTTON : LEFT_BUTTON });

/** A monster, a person, an object or an item in sight. */
function anything(random: Random): Point {
  const { entities, objects, items } = world();
  const living = entities.filter(({ hp }) => hp > 0);
  const near = [...living, ...living, ...objects, ...items].filter((thing) => distanceTo(thing) < IN_SIGHT);
  return near.length > 0 ? onCanvas(random.pick(near)) : anywhere(random);
}

function clickControl(random: Random): void {
  const groups = Object.values(shell().uiTargets()).map(pointsIn);
  clickAt(random.pick(random.pick(groups.filter(({ length }) => length > 0))), anyButton(random));
}

async function holdButton(random: Random): Promise<void> {
  const button = anyButton(random);
  const [from, to] = [anything(random), anywhere(random)];
  pointer(canvas(), "pointermove", ...from, { buttons: 0 });
  pointer(canvas(), "pointerdown", ...from, button);
  await pass(random.between(1, 3 * SECOND));
  pointer(canvas(), "pointermove", ...to, button);
  await pass(random.between(1, SECOND));
  pointer(canvas(), random.chance(0.1) ? "pointercancel" : "pointerup", ...to, button);
}

async function clickWithKey(random: Random): Promise<void> {
  const code = random.pick(HELD_KEYS);
  key(code);
  clickAt(anything(random), { shiftKey: code === "ShiftLeft", ctrlKey: code === "ControlLeft" });
  await pass(random.between(1, SECOND));
  if (random.chance(0.1)) window.dispatchEvent(new Event("blur"));
  key(code, "", false);
}

function chat(random: Random): void {
  tapKey("Enter", "Enter");
  type(random.word().toString(36));
  tapKey("Enter", "Enter");
}

const ACTIONS: readonly (readonly [weight: number, act: (random: Random) => unknown])[] = [
  [4, (random) => clickAt(anywhere(random), anyButton(random))],
  [5, (random) => clickAt(anything(random), anyButton(random))],
  [4, clickControl],
  [4, holdButton],
  [2, clickWithKey],
  [6, (random) => tapKey(random.pick(KEYS))],
  [1, (random) => pointer(canvas(), "pointermove", ...anything(random), { buttons: 0 })],
  [1, (random) => canvas().dispatchEvent(new WheelEvent("wheel", { deltaY: random.between(-200, 200) }))],
  [1, chat],
];
const WEIGHTED_ACTIONS = ACTIONS.flatMap(([weight, act]) => Array<typeof act>(weight).fill(act));

function errand(random: Random, { townspeople, stash, wilds }: Places): Promise<void> {
  const { level } = world();
  const isOverground = level <= 2;
  if (isOverground && random.chance(0.3)) return visit(random.pick([stash, ...townspeople]));
  return visit(random.pick(wilds[isOverground ? 2 : level] ?? world().objects));
}

export function createRandomPlay(random: Random, places: Places) {
  const levels = new Set<number>();
  let actions = 0;
  let deaths = 0;
  /** Plays for at least this many ticks. Returns what has happened since the start, and a look after each action. */
  return async (ticks: number) => {
    const looks = [lookAtServer()];
    for (const end = shell().engineTicks + ticks; shell().engineTicks < end; actions++) {
      if (actions % ACTIONS_PER_ERRAND === ACTIONS_PER_ERRAND - 1) await errand(random, places);
      await random.pick(WEIGHTED_ACTIONS)(random);
      await pass(random.between(1, SECOND));
      await passUntil(() => shell().screen === "game");
      levels.add(world().level);
      looks.push(lookAtServer());
      if (isDead()) deaths++;
      // The menu stops the game, and a click on it could end the game.
      if (isDead() || shell().gameMenuEvidence.open) await closeEverything();
    }
    return { ticks: shell().engineTicks, actions, deaths, levels: [...levels].sort(), looks };
  };
}
