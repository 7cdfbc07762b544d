import assert from "node:assert/strict";
import { test } from "node:test";
import { settled } from "../lib/testing/until.ts";
import { createBackGuard, installBackGuard, isBackKey } from "./back-guard.ts";
import { armFirstTouchFullscreen, installPhoneShell } from "./phone-shell.ts";

/** A phone of which each test sets what it needs. */
function phone({ coarse = true, installed = false, fullscreen = true } = {}) {
  const asked: string[] = [];
  const answers = { refuse: false };
  const answer = <T>(what: string, value: T) => {
    asked.push(what);
    return answers.refuse ? Promise.reject(new Error("refused")) : Promise.resolve(value);
  };
  const documentObject = Object.assign(new EventTarget(), {
    body: { classList: { contains: () => false } },
    documentElement: fullscreen ? { requestFullscreen: () => answer("fullscreen", undefined) } : {},
    fullscreenElement: null as unknown,
    visibilityState: "visible",
  });
  const windowObject = Object.assign(new EventTarget(), {
    matchMedia: (query: string) => ({
      matches: query === "(pointer: coarse)" ? coarse : installed && query === "(display-mode: standalone)",
    }),
    __q9Shell: { screen: "title" },
  });
  const screenObject = { orientation: { lock: (to: string) => answer(to, undefined) } };
  const locks: (EventTarget & { release(): Promise<void> })[] = [];
  const newLock = () => {
    const lock = Object.assign(new EventTarget(), { release: () => answer("release", undefined) });
    locks.push(lock);
    return lock;
  };
  const navigatorObject = { wakeLock: { request: () => answer("wake lock", newLock()) } };
  return {
    asked,
    answers,
    documentObject,
    windowObject,
    locks,
    platform: { documentObject, windowObject, screenObject, navigatorObject, repeat: null } as unknown as Required<
      Parameters<typeof installPhoneShell>[0]
    > &
      Parameters<typeof armFirstTouchFullscreen>[0],
    async lift(pointerType: string) {
      documentObject.dispatchEvent(Object.assign(new Event("pointerup"), { pointerType }));
      await settled();
    },
  };
}

test("a finger's lift asks for fullscreen, then for landscape, and again after a refusal", async () => {
  const { asked, answers, documentObject, platform, lift } = phone();
  armFirstTouchFullscreen(platform);
  await lift("mouse");
  assert.deepEqual(asked, []);
  answers.refuse = true;
  await lift("touch");
  await lift("touch");
  assert.deepEqual(asked.splice(0), ["fullscreen", "landscape", "fullscreen", "landscape"]);
  documentObject.fullscreenElement = {};
  await lift("touch");
  assert.deepEqual(asked, []);

  const installed = phone({ installed: true });
  armFirstTouchFullscreen(installed.platform);
  await installed.lift("touch");
  assert.deepEqual(installed.asked, []);

  const ios = phone({ fullscreen: false });
  armFirstTouchFullscreen(ios.platform);
  await ios.lift("touch");
  await ios.lift("touch");
  assert.deepEqual(ios.asked, ["landscape"]);
});

test("the screen stays awake during a game, on a touch screen", async () => {
  const { asked, windowObject, documentObject, locks, platform } = phone();
  const { wake } = installPhoneShell(platform);
  const look = async (screen: string) => {
    windowObject.__q9Shell.screen = screen;
    wake.sync();
    await settled();
    return wake.held();
  };
  assert.equal(await look("title"), false);
  assert.equal(await look("game"), true);
  assert.equal(await look("game"), true);
  assert.equal(await look("title"), false);
  assert.deepEqual(asked.splice(0), ["wake lock", "release"]);

  await look("game");
  locks.at(-1)?.dispatchEvent(new Event("release"));
  assert.equal(wake.held(), false);
  documentObject.dispatchEvent(new Event("visibilitychange"));
  await settled();
  assert.equal(wake.held(), true);

  await look("title");
  windowObject.__q9Shell.screen = "game";
  wake.sync();
  windowObject.__q9Shell.screen = "title";
  await settled();
  assert.deepEqual([wake.held(), asked.at(-1)], [false, "release"], "granted after the game was left");

  const desktop = phone({ coarse: false });
  desktop.windowObject.__q9Shell.screen = "game";
  installPhoneShell(desktop.platform).wake.sync();
  assert.deepEqual(desktop.asked, []);
});

test("a refused wake lock is asked for again", async () => {
  const { answers, windowObject, platform } = phone();
  const { wake } = installPhoneShell(platform);
  windowObject.__q9Shell.screen = "game";
  answers.refuse = true;
  wake.sync();
  await settled();
  answers.refuse = false;
  wake.sync();
  await settled();
  assert.equal(wake.held(), true);
});

test("Back keys are distinguished from typing", () => {
  const unnamed = { key: "Unidentified", code: "" };
  const cases = [
    [null, false],
    [{ key: "GoBack", code: "" }, true],
    [{ key: "", code: "BrowserBack" }, true],
    [{ key: "Escape", code: "Escape" }, false],
    [unnamed, true],
    [{ ...unnamed, code: "KeyB" }, false],
    [{ ...unnamed, isComposing: true }, false],
    [{ ...unnamed, keyCode: 229 }, false],
    [{ ...unnamed, target: { tagName: "INPUT" } }, false],
    [{ ...unnamed, target: { tagName: "DIV", isContentEditable: true } }, false],
    [{ ...unnamed, target: { tagName: "CANVAS" } }, true],
  ] as const;
  for (const [event, expected] of cases) {
    assert.equal(isBackKey(event as KeyboardEvent | null), expected, JSON.stringify(event));
  }
});

/** A tab's history, as far as Back goes. */
function tab() {
  const entries: unknown[] = [{ page: 1 }];
  const windowObject = Object.assign(new EventTarget(), {
    matchMedia: () => ({ matches: false }),
    history: {
      get state() {
        return entries.at(-1);
      },
      pushState: (state: unknown) => void entries.push(state),
    },
  });
  const back = () => {
    entries.pop();
    windowObject.dispatchEvent(new Event("popstate"));
  };
  return { entries, windowObject: windowObject as unknown as Window, back };
}

test("Back pops the guard's history entry", () => {
  const { entries, windowObject, back } = tab();
  const guard = createBackGuard({ windowObject, historyObject: windowObject.history });
  guard.arm();
  guard.arm();
  assert.deepEqual(entries, [{ page: 1 }, { page: 1, "q9-back-guard": true }]);
  back();
  assert.equal(entries.length, 2);
  assert.deepEqual(guard.evidence, { armed: true, onTop: true, absorbed: 1 });

  const pressed = Object.assign(new Event("keydown", { cancelable: true }), { key: "GoBack", code: "" });
  windowObject.dispatchEvent(pressed);
  assert.equal(pressed.defaultPrevented, true);
});

test("a desktop is guarded once it has a pad", () => {
  const { entries, windowObject } = tab();
  const guard = installBackGuard({ windowObject });
  assert.equal(guard.evidence.armed, false);
  windowObject.dispatchEvent(new Event("gamepadconnected"));
  assert.equal(guard.evidence.armed, true);
  assert.equal(entries.length, 2);
});
