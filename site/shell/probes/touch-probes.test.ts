import assert from "node:assert/strict";
import { test } from "node:test";
import { openPanel } from "../panels/side-panels.ts";
import type { Shell } from "../state/shell.ts";
import { playing } from "../testing/fake-shell.ts";
import { touchProbes } from "./touch-probes.ts";

test("a finger finds the buttons of the panels for company", () => {
  const cases: [name: string, open: (shell: Shell) => void, button: readonly [number, number]][] = [
    ["hireling", (shell) => openPanel(shell, "hireling"), [367, 475]],
    [
      "party",
      (shell) => {
        openPanel(shell, "party");
        Object.assign(shell.social.partyPanel, { drawn: {} });
      },
      [374, 465],
    ],
    ["trade", ({ social }) => void Object.assign(social, { trade: { open: true, state: {} } }), [319, 460]],
  ];
  for (const [name, open, [x, y]] of cases) {
    const { shell } = playing();
    const isOnControl = () => [x, x - 60].map((at) => touchProbes(shell).isOnPressTarget(at, y));
    assert.deepEqual(isOnControl(), [false, false], name);
    open(shell);
    assert.deepEqual(isOnControl(), [true, false], name);
  }
});

test("a script hears whether a point is on a control of the log that is up, unless a dialog lies over it", () => {
  const { shell } = playing();
  const onCloseAndBeside = () => [373, 300].map((x) => touchProbes(shell).touchControlAt(x, 468));
  assert.deepEqual(onCloseAndBeside(), [null, null]);
  openPanel(shell, "quest");
  Object.assign(shell.hero, { questEvidence: { tabs: [], act: 1 } });
  assert.deepEqual(onCloseAndBeside(), [true, false]);
  shell.panels.helpVisible = true;
  assert.deepEqual(onCloseAndBeside(), [false, false]);
});
