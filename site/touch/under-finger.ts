/** Tells the gestures what lies under a finger. Before the shell exists, every point counts as empty ground. */
import { PLAYER_MODE } from "../engine/values.ts";
import { orNull } from "../lib/errors.ts";
import type { Point } from "../lib/scene.ts";
import { controlAim, snapAim } from "./snap-aim.ts";
import { isOnItemGrid, type TouchView } from "./touch-view.ts";
import { worldAim } from "./world-aim.ts";

/** What shows a tooltip, and the probe that finds it; the first to answer wins. */
const ITEM_PROBES = [
  ["shop", "touchShopItemAt"],
  ["skill", "touchSkillAt"],
  ["item", "touchItemAt"],
  ["belt", "touchBeltItemAt"],
] as const;

export interface TouchedItem {
  readonly kind: (typeof ITEM_PROBES)[number][0];
  /** The kind and the id, such as "belt:12". */
  readonly key: string;
}

function inspectKeyAt({ shell }: TouchView, x: number, y: number): TouchedItem | null {
  if (shell.coverAt(x, y) === "modal") return null;
  for (const [kind, probe] of ITEM_PROBES) {
    const id = orNull(() => shell[probe](x, y));
    if (id) return { kind, key: `${kind}:${id}` };
  }
  return null;
}

const itemGround = (view: TouchView, x: number, y: number): boolean =>
  view.shell.coverAt(x, y) !== "modal" && (isOnItemGrid(view, x, y) || view.shell.touchBeltItemAt(x, y) !== 0);

const restGround = (view: TouchView, x: number, y: number): boolean =>
  view.shell.coverAt(x, y) === "hud" && controlAim(view, x, y) === null;

export type FingerGround = ReturnType<typeof createFingerGround>;

export function createFingerGround(currentView: () => TouchView | null) {
  function ask<T>(question: (view: TouchView) => T): T | null {
    const view = currentView();
    return view && orNull(() => question(view));
  }
  const onControl = (at: Point): Point => ask((view) => snapAim(view, ...at)) ?? at;
  const isOnWorld = (at: Point) => ask(({ shell }) => shell.coverAt(...at) === null) === true;
  const held = (at: Point, wide: boolean): Point =>
    isOnWorld(at) ? (ask((view) => worldAim(view, ...at, wide)) ?? at) : onControl(at);

  return {
    /** Where a tap presses. */
    aim: (at: Point): Point => ask((view) => snapAim(view, ...at) ?? worldAim(view, ...at)) ?? at,
    /** Where a finger presses that stays or moves on. On the world it means no control. */
    heldAim: (at: Point): Point => held(at, false),
    rightAim: (at: Point): Point => held(at, true),
    /** What a finger presses that stays there: nothing beside the picture of a screen, and on the bare parts of a panel. */
    pressedAt(at: Point): "control" | "world" | "nothing" {
      if (ask(({ shell }) => shell.isOnPressTarget(...held(at, false)))) return "control";
      return isOnWorld(at) ? "world" : "nothing";
    },
    /** Whether a finger on the world means a control beside it if it only taps. */
    isBesideControl: (at: Point) => isOnWorld(at) && ask((view) => snapAim(view, ...at)) !== null,
    /** Where a moving finger points: the path of a walk is not bent towards what lies beside it. */
    moveAim: (at: Point): Point => (isOnWorld(at) ? at : onControl(at)),
    /** With an item in hand nothing is inspected, so that placing it never takes two taps. */
    itemAt: (at: Point) => ask((view) => (view.shell.expectedHand ? null : inspectKeyAt(view, ...onControl(at)))),
    /** Where a held finger becomes a right click, which would do nothing with an item in hand. */
    isItemGround: (at: Point) => ask((view) => !view.shell.expectedHand && itemGround(view, ...onControl(at))) === true,
    /** Where a finger holds Shift. */
    isRestGround: (at: Point) => ask((view) => restGround(view, ...at)) === true,
    awaitsRespawn: () =>
      ask(({ shell }) => shell.screen === "game" && shell.snapshot?.mode === PLAYER_MODE.DD) === true,
  };
}
