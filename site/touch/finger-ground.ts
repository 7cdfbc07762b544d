/** Tells the gestures what lies under a finger. Before the shell exists, every point counts as empty ground. */
import { PLAYER_MODE } from "../engine/values.ts";
import { hudBoxContains, isHudDeadZone } from "../hud/hud-touch.ts";
import { orNull } from "../lib/errors.ts";
import type { Point } from "../lib/scene.ts";
import { onGrid } from "../panel-basics/grid-cell.ts";
import { beltAim, snapAim } from "./snap-aim.ts";
import { bandPoint, hudOptions, inGame, itemGrids, type TouchView } from "./touch-view.ts";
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
  if (shell.touchControlAt(x, y) !== null) return null;
  for (const [kind, probe] of ITEM_PROBES) {
    const id = orNull(() => shell[probe](x, y));
    if (id) return { kind, key: `${kind}:${id}` };
  }
  return null;
}

const itemGround = (view: TouchView, x: number, y: number): boolean =>
  itemGrids(view).some(({ grid }) => onGrid(grid, x, y)) ||
  hudOptions(view).belt.some((box) => hudBoxContains(box, ...bandPoint(view, x, y))) ||
  view.shell.touchBeltItemAt(x, y) !== 0 ||
  beltAim(view, x, y) !== null;

const restGround = (view: TouchView, x: number, y: number): boolean =>
  isHudDeadZone(x, y, hudOptions(view)) && !snapAim(view, x, y);

export type FingerGround = ReturnType<typeof createFingerGround>;

export function createFingerGround(currentView: () => TouchView | null) {
  function ask<T>(question: (view: TouchView) => T): T | null {
    const view = currentView();
    return view && orNull(() => question(view));
  }
  const askGame = <T>(question: (view: TouchView) => T) => ask((view) => (inGame(view) ? question(view) : null));
  const searched = (at: Point, wide: boolean) =>
    ask((view) => snapAim(view, ...at) ?? worldAim(view, ...at, wide)) ?? at;
  const moveAim = (at: Point): Point => ask((view) => snapAim(view, ...at)) ?? at;

  return {
    /** Where a landing finger presses. */
    aim: (at: Point): Point => searched(at, false),
    rightAim: (at: Point): Point => searched(at, true),
    /** Where a moving finger points: the path of a walk is not bent towards what stands beside it. */
    moveAim,
    /** With an item on the cursor nothing is inspected, so that placing it never takes two taps. */
    itemAt: (at: Point) => askGame((view) => (view.shell.cursorItem ? null : inspectKeyAt(view, ...moveAim(at)))),
    /** Where a held finger becomes a right click. */
    isItemGround: (at: Point) =>
      askGame((view) => itemGround(view, ...at) && view.shell.touchControlAt(...at) === null) === true,
    /** Where a finger holds Shift. */
    isRestGround: (at: Point) => askGame((view) => restGround(view, ...at)) === true,
    awaitsRespawn: () => askGame(({ shell }) => shell.snapshot?.mode === PLAYER_MODE.DD) === true,
  };
}
