import assert from "node:assert/strict";
import { test } from "node:test";
import { Q9_SESSION_SKILL_CHOICE } from "../../engine/records/skills.ts";
import { PLAYER_MODE } from "../../engine/values.ts";
import { COMMAND } from "../../input/command-input.ts";
import { canvasDocument } from "../../lib/testing/canvas.ts";
import { keyName } from "../../panels/controls/bindable-keys.ts";
import { createConfigureControls } from "../../panels/controls/configure-controls.ts";
import { defaultControlBindings } from "../../panels/controls/control-bindings.ts";
import { createGameMenu } from "../../panels/menu/game-menu.ts";
import { readPlainArt } from "../../panels/testing/plain-art.ts";
import { standsStill } from "../game/held-functions.ts";
import { realmInput } from "../joined/action-sender.ts";
import { realmDeath } from "../joined/after-death.ts";
import { isOpen, openPanel } from "../panels/side-panels.ts";
import { openPanelAt, queueHeldRepeats } from "../picking/pointer-owners.ts";
import { rememberSurfaces } from "../picking/recently-shown.ts";
import { takeEarlyPress } from "../picking/world-press.ts";
import { armButton, BUTTON_SLOTS, type ButtonSlot, isPressed } from "../state/buttons.ts";
import { endGame } from "../state/end-game.ts";
import type { PointerInput } from "../state/owners.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import { isHeld } from "../state/slices/input-state.ts";
import { playing, travel } from "../testing/fake-shell.ts";
import { keyDown, keyUp, pressFunction } from "./keyboard.ts";
import { listenToKeysDown } from "./listeners.ts";
import { captureLost, focusLost, pointerCancelled } from "./lost-pointer.ts";
import { pointerMoved } from "./move.ts";
import { pointerPressed } from "./press.ts";
import { releasedAnywhere, releasedOnCanvas } from "./release.ts";

/** Returns whether the browser's default was prevented. */
function key(shell: Shell, code: string, more: Partial<KeyboardEvent> = {}, handler = keyDown): boolean {
  const event = Object.assign(new Event("key", { cancelable: true }), {
    code,
    key: code,
    repeat: false,
    getModifierState: () => false,
    ...more,
  });
  handler(shell, event as KeyboardEvent);
  return event.defaultPrevented;
}

const at = (x: number, y: number, more: Partial<PointerEvent> = {}): PointerInput => ({
  x,
  y,
  event: {
    pointerId: 1,
    button: 0,
    buttons: 0,
    altKey: false,
    isTrusted: true,
    preventDefault() {},
    ...more,
  } as PointerEvent,
});

function release(shell: Shell, point: PointerInput): void {
  releasedOnCanvas(shell, point);
  releasedAnywhere(shell, point);
}

const openPanels = ({ panels }: Shell) => [...panels.open, ...(panels.helpVisible ? ["help"] : [])].sort();

test("panel keys toggle, the left panels replace each other, and Escape closes from the top", () => {
  const { shell } = playing({ q9_session_quest_record: () => 0n });
  const steps = [
    ["KeyC", ["character"]],
    ["KeyQ", ["quest"]],
    ["KeyP", ["quest"]],
    ["KeyI", ["inventory", "quest"]],
    ["KeyH", ["help", "inventory", "quest"]],
    ["Escape", ["inventory", "quest"]],
    ["Escape", ["quest"]],
    ["Escape", []],
    ["KeyT", ["skills"]],
    ["Space", []],
  ] as const;
  for (const [code, open] of steps) {
    key(shell, code);
    key(shell, code, { repeat: true });
    assert.deepEqual(openPanels(shell), open, code);
  }
});

test("Escape answers a question before it closes the panels under it", () => {
  const { shell } = playing();
  const answers: boolean[] = [];
  const trade = { box: "asked", answer: (accept: boolean) => void answers.push(accept) };
  openPanel(shell, "quest");
  shell.panels.helpVisible = true;
  shell.social.trade = trade as never;
  key(shell, "Escape");
  assert.deepEqual([openPanels(shell), answers], [["quest"], []]);
  key(shell, "Escape");
  assert.deepEqual([openPanels(shell), answers], [["quest"], [false]]);
  Object.assign(trade, { box: null });
  key(shell, "Escape");
  assert.deepEqual([openPanels(shell), answers], [[], [false]]);
});

test("under the game menu the keys of the game do nothing, and those of its settings work", () => {
  const { shell } = playing();
  const asked: string[] = [];
  const menu = {
    open: true,
    key: (code: string) => asked.push(code) > 0,
    toggleAutomapSetting: (name: string) => asked.push(name),
  };
  shell.menus.gameMenu.object = menu as never;
  const skillSelect = { open: null };
  shell.chrome.skillSelect = skillSelect as never;
  for (const code of ["KeyS", "Backquote", "KeyI", "KeyH", "NumpadEnter", "ArrowDown", "F9"]) key(shell, code);
  key(shell, "Enter", { repeat: true });
  assert.deepEqual([skillSelect.open, shell.hud.beltPopup.open, shell.messages.chat], [null, false, null]);
  assert.deepEqual([openPanels(shell), asked], [[], ["Enter", "ArrowDown", "center"]]);
});

test("keys queue commands only through a bound function, and only in a game", () => {
  const { shell } = playing();
  const prevented = ["KeyD", "ArrowUp", "KeyE", "KeyX", "F3"].map((code) => key(shell, code));
  assert.equal(key(shell, "Slash", { key: "/" }), true, "Firefox would open its search bar");
  key(shell, "Digit2", { shiftKey: true });
  shell.screen = SCREEN.SKAR_LOBBY;
  key(shell, "Digit1");
  assert.equal(key(shell, "Quote", { key: "'" }), true, "Firefox would open its search bar");
  assert.deepEqual(prevented, [true, true, true, false, true]);
  assert.deepEqual(shell.input.commands.drain(), [
    { type: COMMAND.SKILL, slot: 3 },
    { type: COMMAND.BELT, slot: 1, merc: true },
  ]);
});

test("a dead key puts its accent on the next letter of a chat line, and leaves the game's keys alone", () => {
  const { shell } = playing();
  const target = new EventTarget();
  listenToKeysDown(shell, target as Window);
  const send = (type: string, code: string, key: string) =>
    target.dispatchEvent(Object.assign(new Event(type), { code, key, getModifierState: () => false }));
  const deadThen = (code: string, letter: string, ...typed: string[]) => {
    send("keydown", "BracketLeft", "Dead");
    send("keydown", "ShiftLeft", "Shift");
    send("keydown", code, letter);
    for (const character of typed) send("keypress", code, character);
  };
  deadThen("KeyI", "i", "î");
  assert.deepEqual(openPanels(shell), ["inventory"]);
  shell.messages.chat = "";
  deadThen("KeyE", "e", "ê");
  deadThen("KeyB", "b", "^", "b");
  deadThen("BracketLeft", "Dead", "^");
  assert.equal(shell.messages.chat, "ê^b^");
});

test("the chat bar types bound keys in place of running them", () => {
  const { shell } = playing();
  key(shell, "Enter");
  key(shell, "Enter", { repeat: true });
  for (const letter of "hix") key(shell, `Key${letter.toUpperCase()}`, { key: letter });
  key(shell, "Backspace");
  assert.equal(key(shell, "KeyC", { key: "c", ctrlKey: true }), false);
  const keptFromBrowser = ["F5", "Tab", "ArrowLeft"].filter((code) => key(shell, code));
  assert.deepEqual(keptFromBrowser, ["F5", "Tab", "ArrowLeft"]);
  assert.deepEqual([shell.messages.chat, openPanels(shell)], ["hi", []]);
  key(shell, "Enter");
  assert.equal(shell.messages.chat, null);
  assert.match(shell.messages.messageLines.join(), /hi$/);
});

test("Alt opens no menus of the browser over a chat line or a game that loads", () => {
  const { shell } = playing();
  const taken = () => [keyDown, keyUp].map((handler) => key(shell, "AltLeft", {}, handler));
  shell.messages.chat = "";
  assert.deepEqual(taken(), [true, true]);
  shell.messages.chat = null;
  shell.game.stage = "entering";
  assert.deepEqual(taken(), [true, true]);
});

test("a function runs without a key, but not while keys are typed, waited for or outside a game", (t) => {
  Object.assign(globalThis, { KeyboardEvent: Event });
  t.after(() => Reflect.deleteProperty(globalThis, "KeyboardEvent"));
  const { shell } = playing();
  shell.input.controlBindings = [];
  const bound: string[] = [];
  const controls = { open: true, key: (code: string) => keyName(code) && bound.push(code) };
  const states: [Partial<{ chat: string; controls: object; screen: Shell["screen"] }>, string[]][] = [
    [{}, ["skills"]],
    [{ chat: "hi" }, []],
    [{ controls }, []],
    [{ screen: SCREEN.SKAR_LOBBY }, []],
  ];
  for (const [{ chat = null, controls = null, screen = SCREEN.GAME }, open] of states) {
    shell.panels.open.clear();
    shell.messages.chat = chat;
    shell.menus.configureControls.object = controls as never;
    shell.screen = screen;
    pressFunction(shell, "Skill Tree");
    assert.deepEqual([openPanels(shell), shell.messages.chat, bound], [open, chat, []]);
  }
  shell.screen = SCREEN.GAME;
  shell.menus.configureControls.object = null;
  pressFunction(shell, "Show Items");
  assert.ok(isHeld(shell, "Show Items"));
});

test("the hero runs until every Run key is up, then by the lock as it was left", () => {
  let run = 0;
  const { shell } = playing({
    q9_session_run_state: () => run,
    q9_session_toggle_run(on) {
      run = on;
      return 1;
    },
  });
  const down = (code: string) => () => key(shell, code);
  const up = (code: string) => () => key(shell, code, {}, keyUp);
  const steps = [
    [down("ControlLeft"), 1],
    [down("ControlRight"), 1],
    [up("ControlLeft"), 1],
    [() => focusLost(shell), 0],
    [down("ControlLeft"), 1],
    [down("KeyR"), 1],
    [up("ControlLeft"), 1],
    [down("KeyR"), 0],
    [down("ControlLeft"), 1],
    [() => endGame(shell), 1],
    [up("ControlLeft"), 0],
  ] as const;
  for (const [i, [step, expected]] of steps.entries()) {
    step();
    assert.equal(run, expected, `step ${i}`);
  }
});

test("a real press corrects a hold of Alt or Ctrl whose key event was lost", () => {
  const { shell } = playing();
  const held = () => (["Show Items", "Run"] as const).filter((name) => isHeld(shell, name));
  key(shell, "ControlLeft");
  pointerPressed(shell, at(0, 0, { altKey: true, ctrlKey: true }));
  pointerPressed(shell, at(0, 0, { isTrusted: false }));
  assert.deepEqual(held(), ["Show Items", "Run"]);
  pointerPressed(shell, at(0, 0));
  assert.deepEqual(held(), []);
});

test("the hero stands still by the key that was down at the press, and by a made-up pointer's own Shift", () => {
  const { shell } = playing();
  const stands = (more: Partial<PointerEvent>) => {
    pointerPressed(shell, at(500, 100, more));
    pointerMoved(shell, at(510, 100, { buttons: 1, ...more }));
    release(shell, at(510, 100));
    return shell.input.commands.drain().map(({ stand = false }) => stand);
  };
  assert.deepEqual(stands({ shiftKey: true, isTrusted: false }), [true, true]);
  assert.deepEqual(stands({ shiftKey: true }), [false, false]);
  assert.deepEqual(stands({ isTrusted: false }), [false, false]);
  key(shell, "ShiftLeft");
  pointerPressed(shell, at(500, 100));
  key(shell, "ShiftLeft", {}, keyUp);
  assert.deepEqual(stands({}), [true, false, false]);
});

test("a button that is up a moment after Shift leads the hero nowhere", () => {
  const { shell } = playing();
  let now = 1000;
  Object.assign(shell.page, { now: () => now });
  key(shell, "ShiftLeft");
  key(shell, "ShiftLeft", {}, keyUp);
  now += 100;
  assert.deepEqual([standsStill(shell, true), standsStill(shell, false)], [true, false]);
  now += 100;
  assert.ok(!standsStill(shell, true));
});

test("a held button steers on the world, but not over a panel and not after its release", () => {
  const { shell } = playing();
  const queued = () => shell.input.commands.drain().map(({ x, held }) => (held ? `held ${x}` : `press ${x}`));
  openPanel(shell, "quest");
  assert.deepEqual(
    [0, 399, 400].map((x) => openPanelAt(shell, x, 100)),
    ["quest", "quest", null],
  );
  pointerPressed(shell, at(100, 100));
  pointerPressed(shell, at(500.5, 100));
  queueHeldRepeats(shell, 1);
  for (const x of [100, 600]) {
    pointerMoved(shell, at(x, 100, { buttons: 1 }));
    queueHeldRepeats(shell, 1);
  }
  shell.hud.controlPanelEvidence = { hud: { levelButtons: [] } } as never;
  pointerMoved(shell, at(400, 595, { buttons: 1 }));
  release(shell, at(400, 595));
  queueHeldRepeats(shell, 1);
  assert.deepEqual(queued(), ["press 501", "held 501", "held 600", "held 600", "held 400"]);
  assert.deepEqual(
    shell.input.clicks.map(({ spent, aim }) => [spent, aim !== null]),
    [
      ["quest-log", false],
      ["world", true],
    ],
  );

  pointerPressed(shell, at(700, 100, { button: 2 }));
  queueHeldRepeats(shell, 1);
  release(shell, at(700, 100, { button: 2 }));
  assert.deepEqual(queued(), ["press 700"]);
});

test("a press on ground that nobody has seen yet counts once it has been there for a while, if the button is still down", () => {
  for (const isUp of [false, true]) {
    const { shell } = playing();
    let now = 0;
    Object.assign(shell.page, { now: () => now });
    rememberSurfaces(shell);
    now += 1000;
    travel(shell, now);
    rememberSurfaces(shell);
    pointerPressed(shell, at(500, 100, { timeStamp: now }));
    now += 100;
    if (isUp) release(shell, at(500, 100));
    takeEarlyPress(shell);
    assert.deepEqual(shell.input.commands.drain(), []);
    now += 200;
    const under = { kind: "object", unit: { id: 1 } };
    Object.assign(realmInput(shell), { pick: () => under });
    takeEarlyPress(shell);
    assert.deepEqual(shell.input.commands.drain(), [], "nobody enters the portal that he has just come out of");
    under.kind = "ground";
    takeEarlyPress(shell);
    assert.equal(shell.input.commands.drain().length, isUp ? 0 : 1);
    assert.equal(shell.input.worldPointerHeld, !isUp);
  }
});

test("an armed button acts only on its own pointer's release over it", () => {
  const cases: [ButtonSlot, (shell: Shell) => void, "acted" | "dropped" | "armed"][] = [
    ["momentary", (shell) => release(shell, at(5, 0)), "acted"],
    ["momentary", (shell) => release(shell, at(50, 0)), "dropped"],
    ["momentary", (shell) => release(shell, at(5, 0, { pointerId: 2 })), "armed"],
    ["momentary", (shell) => release(shell, at(5, 0, { button: 2 })), "dropped"],
    ["quest-close", (shell) => release(shell, at(5, 0, { button: 2 })), "acted"],
    ["mini-panel", (shell) => release(shell, at(5, 0, { button: 2 })), "armed"],
    ["character-close", (shell) => release(shell, at(5, 0)), "acted"],
    ["momentary", (shell) => captureLost(shell, at(5, 0).event), "dropped"],
    ["gold-dialog", (shell) => pointerCancelled(shell, at(5, 0).event), "dropped"],
    ...BUTTON_SLOTS.flatMap((slot): typeof cases => [
      [slot, (shell) => release(shell, at(5, 0)), "acted"],
      [slot, focusLost, "dropped"],
      [slot, (shell) => realmDeath(shell).observe(PLAYER_MODE.DT), "dropped"],
    ]),
  ];
  for (const [slot, end, expected] of cases) {
    const { shell } = playing({ q9_hero_is_down: () => 1, q9_death_closes_panel: () => 0 });
    let outcome = "armed";
    armButton(shell, at(5, 0), slot, {
      isOver: (x) => x < 10,
      end: () => (outcome = "dropped"),
      act: () => (outcome = "acted"),
    });
    end(shell);
    assert.deepEqual([outcome, isPressed(shell, slot)], [expected, expected === "armed"], `${slot}: ${end}`);
  }
});

test("a menu's buttons act on the release over them, and stay selected till then", () => {
  const { shell } = playing();
  const art = { read: readPlainArt, documentObject: canvasDocument, act: () => 1 };
  const chosen: string[] = [];
  const menu = createGameMenu({
    ...{ ...art, initialVolume: { sound: 1, music: 1 }, initialNpcSpeech: 2, initialResolution: 1 },
    ...{ onChoose: (label) => chosen.push(label), onVolume() {}, onNpcSpeech() {}, onResolution() {} },
  });
  const bindings = defaultControlBindings();
  const controls = createConfigureControls({ ...art, now: () => 0, bindings: () => bindings, onAccept() {} });
  Object.assign(shell.menus.gameMenu, { object: menu });
  Object.assign(shell.menus.configureControls, { object: controls });
  menu.toggle();
  const press = (on: PointerInput, off = on) => {
    pointerPressed(shell, on);
    pointerMoved(shell, off);
    release(shell, off);
  };
  const target = (panel: typeof menu | typeof controls, name: string) => at(...panel.targets(800, 600)[name]!);
  const exit = target(menu, "SAVE AND EXIT GAME");
  press(exit, target(menu, "RETURN TO GAME"));
  assert.deepEqual([chosen, menu.evidence.selected], [[], "SAVE AND EXIT GAME"]);
  press(exit);
  assert.deepEqual(chosen, ["SAVE AND EXIT GAME"]);

  controls.openPanel();
  press(target(controls, "Accept"), target(controls, "Cancel"));
  assert.ok(controls.open);
  press(target(controls, "Accept"));
  assert.equal(controls.open, false);
});

test("a button that a dialog has covered since its press doesn't act", () => {
  const { shell } = playing();
  openPanel(shell, "hireling");
  pointerPressed(shell, at(352, 460));
  shell.panels.helpVisible = true;
  release(shell, at(352, 460));
  shell.panels.helpVisible = false;
  assert.ok(isOpen(shell, "hireling"));
});

test("the next screen hears where the mouse went under the game menu", () => {
  const { shell } = playing();
  shell.menus.gameMenu.object = { open: true, hover() {} } as never;
  pointerMoved(shell, at(300, 200));
  const heard: number[] = [];
  shell.input.hoverSync.frame({ key: {}, hover: (...point) => heard.push(...point) });
  assert.deepEqual(heard, [300, 200]);
});

test("the second press of a double click doesn't reach what the first has opened", () => {
  const { shell } = playing();
  let now = 0;
  const press = (x: number, after: number) => {
    now += after;
    pointerPressed(shell, at(x, 200, { timeStamp: now }));
    release(shell, at(x, 200));
    return shell.input.clicks.at(-1)?.spent;
  };
  assert.equal(press(100, 0), "world");
  openPanel(shell, "stash");
  assert.equal(press(103, 250), "unseen");
  assert.equal(press(101, 250), "unseen", "a third one, as fast");
  assert.equal(press(150, 50), "panel:stash", "at another place");
  assert.equal(press(150, 50), "panel:stash", "nothing has opened in between");
  shell.panels.open.clear();
  assert.equal(press(150, 500), "world");
  shell.game.snapshot = { ...shell.game.snapshot!, level: 2 };
  assert.equal(press(150, 250), "world", "he has walked over a border");
  travel(shell, now);
  assert.equal(press(150, 250), "unseen", "on the other side of a portal");
  assert.equal(press(150, 250), "unseen");
  assert.equal(press(150, 250), "world", "he walks on by clicking on and on");
  assert.equal(press(150, 500), "world");
  shell.screen = SCREEN.SKAR_LOBBY;
  assert.equal(press(150, 250), "unseen", "on the next screen");
  assert.equal(press(150, 500), "screen-skar-lobby");
});

test("a right click on an icon of the skill popup reaches nothing beneath it", () => {
  const { shell, fake } = playing({
    q9_session_skill_choices(out) {
      fake.write(out, Q9_SESSION_SKILL_CHOICE.bytes({ id: 20, level: 1 }));
      return 1;
    },
  });
  Object.assign(shell.chrome, { skillSelect: { open: "right" } });
  for (const x of [696, 640]) pointerPressed(shell, at(x, 489, { button: 2 }));
  assert.deepEqual(
    shell.input.clicks.map(({ spent }) => spent),
    [null, "world"],
  );
});

test("a double click beside the waypoint menu closes it and learns no skill, and the buttons of the skill tree work", () => {
  const { shell } = playing({ q9_session_waypoints: () => 0, q9_session_quest_flag: () => 0 });
  const click = (x: number, y: number) => {
    const event = { timeStamp: shell.page.now() };
    pointerPressed(shell, at(x, y, event));
    release(shell, at(x, y, event));
    return [...shell.panels.open];
  };
  Object.assign(shell.chrome, { waypointPanel: {}, skillPanel: { tab: 1, shownSkills: <T>(skills: T) => skills } });
  shell.hero.classSkills = [{ id: 20, row: 1, column: 2 }] as never;
  openPanel(shell, "skills");
  openPanel(shell, "waypoint");
  assert.deepEqual(click(587, 462), ["waypoint"]);
  openPanel(shell, "skills");
  assert.deepEqual(click(508, 99), ["skills"]);
  click(508, 99);
  assert.deepEqual(
    shell.input.clicks.slice(1).map(({ spent }) => spent),
    ["waypointMenu", "unseen"],
  );
});

test("the open message log takes a press where the Help label was", () => {
  const { shell } = playing();
  shell.hud.hudHelpEvidence = { hit: { x: 700, y: 400, width: 40, height: 40 } } as never;
  shell.chrome.messageLogRenderer = { hitClose: () => true } as never;
  const press = () => {
    pointerPressed(shell, at(720, 420));
    release(shell, at(-1, -1));
  };
  press();
  openPanel(shell, "messageLog");
  Object.assign(shell.page, { now: () => 1000 });
  press();
  assert.deepEqual(
    shell.input.clicks.map(({ spent }) => spent),
    ["help-button", "message-log"],
  );
});

test("the hireling screen closes by its button, and not by a press beside it", () => {
  const { shell } = playing();
  openPanel(shell, "hireling");
  const openAfterClick = (x: number, y: number) => {
    pointerPressed(shell, at(x, y));
    release(shell, at(x, y));
    return isOpen(shell, "hireling");
  };
  assert.deepEqual([openAfterClick(351, 460), openAfterClick(352, 460)], [true, false]);
});
