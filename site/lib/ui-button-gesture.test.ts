import assert from "node:assert/strict";
import { test } from "node:test";
import { createUiButtonGesture } from "./ui-button-gesture.ts";

test("only the pointer that pressed a button acts on it, over the same button", () => {
  const gesture = createUiButtonGesture();
  gesture.press(1, "menu");
  assert.equal(gesture.release(2, "menu"), null);
  assert.equal(gesture.token, "menu", "another finger's release ends nothing");
  assert.equal(gesture.release(1, "menu"), "menu");
  assert.equal(gesture.token, null);

  for (const elsewhere of ["run", null]) {
    gesture.press(1, "menu");
    assert.equal(gesture.release(1, elsewhere), null);
    assert.equal(gesture.token, null, "let go elsewhere, the button is free");
  }
});

test("a press takes over from the one before, and a press beside all buttons disarms", () => {
  const gesture = createUiButtonGesture();
  gesture.press(1, "menu");
  assert.equal(gesture.press(2, "run"), "run");
  assert.equal(gesture.release(1, "menu"), null);
  assert.equal(gesture.token, "run");
  assert.equal(gesture.press(2, null), null);
  assert.equal(gesture.token, null);
});

test("a cancel drops the press of its pointer, or any", () => {
  const gesture = createUiButtonGesture();
  assert.equal(gesture.cancel(), false);
  gesture.press(1, "menu");
  assert.equal(gesture.cancel(2), false);
  assert.equal(gesture.token, "menu");
  assert.equal(gesture.cancel(1), true);
  gesture.press(0, "menu");
  assert.equal(gesture.cancel(), true);
  assert.equal(gesture.token, null);
});
