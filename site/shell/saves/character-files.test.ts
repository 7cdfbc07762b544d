import assert from "node:assert/strict";
import { test } from "node:test";
import { SCREEN } from "../state/screens.ts";
import { playing } from "../testing/fake-shell.ts";
import { listenToDroppedFiles } from "./character-files.ts";

test("the browser doesn't open a file that is dropped on the game", () => {
  const page = new EventTarget();
  Object.assign(globalThis, { window: page });
  const { shell } = playing({});
  listenToDroppedFiles(shell);
  shell.screen = SCREEN.GAME;
  for (const type of ["dragover", "drop"]) {
    const event = Object.assign(new Event(type, { cancelable: true }), { dataTransfer: { types: ["Files"] } });
    page.dispatchEvent(event);
    assert.ok(event.defaultPrevented, type);
  }
});
