/** Keys, wheel, drags and taps on their way to an online screen. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { createSkarInput, type SkarInputOptions } from "./skar-input.ts";

/** The screen has a text box left of x = 100, and a list with its scrollbar to the right. It refuses F5. */
function setUp() {
  const calls: string[] = [];
  const box = { text: "hi" as string | null, secret: false };
  const page = { activeElement: null as object | null, body: { appendChild() {} }, createElement: () => hidden };
  const handlers = new Map<string, () => void>();
  const hidden = {
    ...{ type: "", value: "", style: {}, setAttribute() {} },
    addEventListener: (type: string, handler: () => void) => handlers.set(type, handler),
    focus: () => Object.assign(page, { activeElement: hidden }),
    blur: () => Object.assign(page, { activeElement: null }),
  };
  const screen = {
    typeKey: (_: string, key: string) => key !== "F5" && calls.push(key) > 0,
    escape: () => calls.push("escape"),
    hover() {},
    preview() {},
    editedText: () => box.text,
    isSecret: () => box.secret,
    isTextBoxAt: (x: number) => x < 100,
    grabScrollbar: (x: number) => (x < 100 ? null : (y: number) => calls.push(`thumb ${y}`)),
    scrollAt: (rows: number) => rows !== 0 && calls.push(`rows ${rows}`) > 0,
  };
  const shown = { current: { screen } as unknown as ReturnType<SkarInputOptions["current"]> };
  // It is shown at half its size.
  const canvas = {
    ...{ width: 800, height: 600, ownerDocument: page },
    getBoundingClientRect: () => ({ left: 0, top: 0, width: 400, height: 300 }),
    setPointerCapture: (id: number) => calls.push(`capture ${id}`),
  };
  const leave = () => calls.push("leave");
  const input = createSkarInput({ canvas: canvas as never, current: () => shown.current, leave, render() {} });
  const defaults = {
    getModifierState: () => false,
    clientX: 60,
    clientY: 0,
    pointerId: 1,
    pointerType: "touch",
    button: 0,
    deltaMode: 0,
  };
  const event = (fields: object) => ({ ...defaults, preventDefault: () => calls.push("prevent"), ...fields }) as never;
  const fill = (value: string) => {
    hidden.value = value;
    handlers.get("input")?.();
  };
  return { input, event, calls, box, shown, hidden, fill, keyboardIsUp: () => page.activeElement === hidden };
}

test("every key belongs to the screen, and only one that it takes is kept from the browser", () => {
  const { input, event, calls, shown } = setUp();
  input.tap(event({ clientX: 10 }));
  const cases: [object, string][] = [
    [{ key: "a" }, "a prevent"],
    [{ key: "F5" }, ""],
    [{ key: "r", ctrlKey: true }, ""],
    [{ key: "Backspace", altKey: true }, ""],
    [{ key: "@", altKey: true }, "@ prevent"],
    [{ code: "Escape" }, "escape prevent"],
    [{ code: "", key: "Escape" }, "escape prevent"],
    [{ code: "Escape", repeat: true }, "prevent"],
    [{ key: "Enter" }, "Enter prevent"],
  ];
  for (const [fields, expected] of cases) {
    assert.ok(input.key(event(fields)));
    assert.equal(calls.splice(0).join(" "), expected);
  }
  shown.current = { screen: null };
  assert.ok(input.key(event({ key: "a" })));
  assert.ok(input.key(event({ code: "Escape" })));
  assert.deepEqual(calls.splice(0), ["leave", "prevent"]);
  shown.current = null;
  assert.ok(!input.key(event({ code: "Escape" })));
  assert.deepEqual(calls, []);
});

test("a scrollbar follows the primary press of one pointer", () => {
  const { input, event, calls } = setUp();
  const taken = [
    input.down(event({ button: 2 })),
    input.down(event({ clientX: 10 })),
    input.down(event({})),
    input.move(event({ pointerId: 2, clientY: 5 })),
    input.dragEnd(event({ pointerId: 2 })),
    input.move(event({ clientY: 20 })),
    input.dragEnd(event({})),
    input.move(event({ clientY: 30 })),
  ];
  assert.deepEqual(taken, [false, false, true, false, false, true, true, false]);
  assert.deepEqual(calls, ["capture 1", "thumb 40"]);
});

test("small turns of the wheel add up to whole rows", () => {
  const { input, event, calls } = setUp();
  for (const turn of [{ deltaY: 20 }, { deltaY: 20 }, { deltaY: -3, deltaMode: 1 }]) input.wheel(event(turn));
  assert.deepEqual(calls, ["rows 1", "prevent", "rows -3", "prevent"]);
});

test("the phone's keyboard rises for a text box, follows the focus, and goes when no box takes text", () => {
  const { input, event, box, hidden, keyboardIsUp } = setUp();
  const [inBox, beside] = [{ clientX: 10 }, { clientX: 60 }];
  const taps = [{ ...inBox, pointerType: "mouse" }, beside, inBox, beside, inBox];
  assert.deepEqual(
    taps.map((tap) => [input.tap(event(tap)), keyboardIsUp()]),
    [false, false, true, false, true].map((up) => [up, up]),
  );
  Object.assign(box, { text: "", secret: true });
  input.key(event({ key: "Tab" }));
  input.sync();
  assert.deepEqual([hidden.type, hidden.value, keyboardIsUp()], ["password", "", true]);
  box.text = null;
  input.sync();
  assert.ok(!keyboardIsUp());
});

test("a password manager fills the password's box, and no other one later", () => {
  const { input, event, calls, box, fill } = setUp();
  Object.assign(box, { text: "", secret: true });
  input.tap(event({ clientX: 10 }));
  input.tap(event({ clientX: 60 }));
  fill("a");
  box.secret = false;
  fill("b");
  assert.deepEqual(calls, ["a"]);
});
