/** The mouse and keys of a scripted visitor, and the errands that bring him to where the random input happens. */
import type { Random } from "../../../engine/server/random.ts";
import { PLAYER_MODE } from "../../../site/engine/values.ts";
import { click, type PointerOptions, tapKey } from "../../../site/input/input-common.ts";
import { nextTask } from "../../../site/lib/next-task.ts";
import type { Point, Xy } from "../../../site/lib/scene.ts";
import { pass, passUntil, shell } from "./clock.ts";

/** Where things stand in the hero's world, in subtiles. */
export interface Places {
  readonly stash: Xy;
  readonly smith: Xy;
  readonly townspeople: readonly Xy[];
  /** Monsters, chests, waypoints and stairs outside the town, by level. */
  readonly wilds: Readonly<Record<number, readonly Xy[]>>;
}

/** In updates. */
export const SECOND = 60;
const MAX_ESCAPES = 50;
/** A game loads in some more. */
const MOST_LOADING_TASKS = 100;

export const canvas = () => document.getElementById("game") as HTMLCanvasElement;
export const world = () => shell().snapshot!;
export const isDead = () => world().mode === PLAYER_MODE.DT || world().mode === PLAYER_MODE.DD;
export const clickAt = ([x, y]: Point, options?: PointerOptions) => click(canvas(), x, y, options);
export const onCanvas = ({ x, y }: Xy): Point => shell().project(x, y);
export const distanceTo = ({ x, y }: Xy) => Math.hypot(x - world().player.x, y - world().player.y);

export function type(text: string): void {
  for (const key of text) tapKey(/\d/.test(key) ? `Digit${key}` : `Key${key.toUpperCase()}`, key);
}

export async function press(code: string): Promise<void> {
  tapKey(code, code);
  await pass(4);
}

/** The page refuses what is pressed sooner than its player can have seen it. */
async function look(): Promise<void> {
  while (!shell().isSeen()) await pass(SECOND / 4 + 1);
}

async function clickOn(find: () => Point | undefined): Promise<void> {
  const point = await passUntil(find);
  await look();
  clickAt(point);
}

async function startGame(): Promise<void> {
  await clickOn(() => pointsIn(shell().uiTargets().select?.rows)[0]);
  await clickOn(() => shell().uiTargets().select?.OK);
}

/** From character selection into the game. */
export async function enterGame(): Promise<void> {
  await startGame();
  await passUntil(() => shell().screen === "game" && !shell().sessionEntering && shell().realmSceneEvidence);
  await pass(SECOND);
}

/** From character selection into a game, and back after a moment in which it loads. */
export async function leaveLoadingGame(random: Random): Promise<void> {
  await startGame();
  await passUntil(() => shell().sessionEntering);
  for (let moment = random.between(0, MOST_LOADING_TASKS); moment > 0 && shell().sessionEntering; moment--) {
    clickAt([random.between(0, canvas().width - 1), random.between(0, canvas().height - 1)]);
    await nextTask();
  }
  await look();
  if (!shell().sessionEntering) return saveAndExit();
  tapKey("Escape", "Escape");
  await passUntil(() => shell().uiTargets().select);
}

/** Escape ends one thing after the other, death included, and opens the menu when nothing is left. */
async function escapeToMenu(): Promise<void> {
  for (let presses = 0; !shell().gameMenuEvidence.open; presses++) {
    if (presses > MAX_ESCAPES) throw new Error("Escape never reaches the game menu");
    await press("Escape");
    if (isDead()) await pass(SECOND);
  }
}

export async function closeEverything(): Promise<void> {
  await escapeToMenu();
  for (let presses = 0; shell().gameMenuEvidence.open; presses++) {
    if (presses > MAX_ESCAPES) throw new Error("Escape never closes the game menu");
    await press("Escape");
  }
}

/** By the last icon of the row above the control panel. */
export async function openMenuByMouse(): Promise<void> {
  const { left, top, w, h } = await passUntil(() => shell().controlPanelEvidence?.hud.miniPanel?.buttons.at(-1));
  const { x = 0, y = 0 } = shell().beltEvidence?.origin ?? {};
  await look();
  clickAt([x + left + w / 2, y + top + h / 2]);
  await passUntil(() => shell().gameMenuEvidence.open);
}

export async function saveAndExit(): Promise<void> {
  await escapeToMenu();
  await clickOn(() => shell().uiTargets().gameMenu?.["SAVE AND EXIT GAME"]);
  await passUntil(() => shell().uiTargets().select);
}

/** Gives up after a minute, or when the hero dies. */
export async function walkTo(place: Xy): Promise<void> {
  shell().walkTo(place.x, place.y);
  for (let seconds = 0; seconds < 60 && distanceTo(place) > 7 && !isDead(); seconds += 2) await pass(2 * SECOND);
  shell().walkTo(world().player.x, world().player.y);
  await pass(SECOND);
}

/** Walks to a person, an object or stairs, and clicks on it. */
export async function visit(place: Xy): Promise<void> {
  await closeEverything();
  await walkTo(place);
  clickAt(onCanvas(place));
  await pass(2 * SECOND);
}

/** All canvas points in a part of `uiTargets()`. */
export function pointsIn(targets: unknown): Point[] {
  if (typeof targets !== "object" || targets === null) return [];
  if (Array.isArray(targets) && typeof targets[0] === "number") return [targets as unknown as Point];
  return Object.values(targets).flatMap(pointsIn);
}
