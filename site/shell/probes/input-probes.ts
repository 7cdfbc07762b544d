/** Where the controls of the current screen are, and who took the latest presses. */
import { currentFrontEnd } from "../front-end/front-end-screens.ts";
import type { Shell } from "../state/shell.ts";

/** Adds control points of a game's panels to those of the front end. */
type TargetSource = (shell: Shell, width: number, height: number) => Readonly<Record<string, unknown>>;
const CONTROL_TARGETS: readonly TargetSource[] = [
  (shell, width, height) => currentFrontEnd(shell)?.targets?.(shell, width, height) ?? {},
];

const LATEST = 40;

export const inputProbes = (shell: Shell) => ({
  get screen() {
    return shell.screen;
  },
  input: shell.input.commands,
  uiTargets(): Readonly<Record<string, unknown>> {
    const { width, height } = shell.page.canvas;
    return Object.assign({ screen: shell.screen }, ...CONTROL_TARGETS.map((from) => from(shell, width, height)));
  },
  get frontendPointerEvidence() {
    return { armed: shell.input.gestures.armed };
  },
  clickDispatchEvidence() {
    const { clicks } = shell.input;
    const by: Record<string, number> = {};
    for (const { spent } of clicks) {
      const owner = spent ?? "unanswered";
      by[owner] = (by[owner] ?? 0) + 1;
    }
    return { clicks: clicks.length, by, last: clicks.slice(-LATEST).map((record) => ({ ...record })) };
  },
});
