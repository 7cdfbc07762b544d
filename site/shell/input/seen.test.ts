import assert from "node:assert/strict";
import { test } from "node:test";
import { ITEM_PAGE, PLAYER_MODE } from "../../engine/values.ts";
import type { Point } from "../../lib/scene.ts";
import { buttonPlace, frameBox, REL } from "../../social/party/party-rules.ts";
import { beginLateHolds, releaseConfiguredHold } from "../game/held-functions.ts";
import { realmInput } from "../joined/action-sender.ts";
import type { DialogName } from "../panels/dialogs.ts";
import { panelOf, SIDE_PANEL_NAMES, type SidePanelName } from "../panels/side-panels.ts";
import { rememberSurfaces } from "../picking/recently-shown.ts";
import { endGame } from "../state/end-game.ts";
import { SCREEN, type Screen } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import { isHeld } from "../state/slices/input-state.ts";
import { playing, travel } from "../testing/fake-shell.ts";
import { keyDown } from "./keyboard.ts";
import { rememberPoint } from "./move.ts";
import { swallowUnseenPress } from "./seen.ts";

const talking = (mode: string) => (shell: Shell) => {
  shell.npc.realmNpc = { view: () => ({ guid: 1, mode, speech: [], offers: [] }), end: () => true } as never;
};
const openMenu = () => ({
  open: true,
  close() {
    this.open = false;
  },
  key: () => false,
  hitAt: () => null,
  controlAt: () => null,
});

const LINE = { stringId: 1 };

const DIALOGS: Readonly<Record<DialogName, (shell: Shell) => unknown>> = {
  controls: ({ menus }) => Object.assign(menus.configureControls, { object: openMenu() }),
  gameMenu: ({ menus }) => Object.assign(menus.gameMenu, { object: openMenu() }),
  help: ({ panels }) => Object.assign(panels, { helpVisible: true }),
  objectSpeech: ({ npc }) => Object.assign(npc, { objectSpeech: LINE }),
  goldDialog: ({ items }) => Object.assign(items, { stashGoldDialog: { mode: "drop" } }),
  tradeRequest: ({ social }) => Object.assign(social, { trade: { box: "asked", boxAnswerAt: () => null } }),
  conversation: talking("menu"),
};

/** These panels are open for as long as something else lasts. */
const LASTING: Partial<Record<SidePanelName, (shell: Shell) => unknown>> = {
  shop: talking("trade"),
  trade: ({ social }) => Object.assign(social, { trade: { open: true, state: {} } }),
};

/** Where the presses go: the two halves of the screen, and the control panel, which only dialogs and screens cover. */
const PLACES = { left: [100, 200], right: [700, 200], hud: [400, 580] } as const;
type Place = keyof typeof PLACES;

interface Surface {
  readonly name: string;
  readonly covers: readonly Place[];
  show(shell: Shell): unknown;
}

const ALL = ["left", "right", "hud"] as const;
const SURFACES: readonly Surface[] = [
  { name: "world", covers: [], show() {} },
  // The hirelings to choose from come as a dialog.
  ...SIDE_PANEL_NAMES.filter((name) => name !== "hire").map((name): Surface => {
    const { half } = panelOf(name);
    return {
      name,
      // A press beside the waypoint menu is for the menu too.
      covers: half === "both" || name === "waypoint" ? ["left", "right"] : [half],
      show: LASTING[name] ?? (({ panels }) => panels.open.add(name)),
    };
  }),
  ...Object.entries(DIALOGS).map(([name, show]): Surface => ({ name, covers: ALL, show })),
  ...Object.values<Screen>(SCREEN)
    .filter((name) => name !== SCREEN.GAME)
    .map((name): Surface => ({ name, covers: ALL, show: (shell) => Object.assign(shell, { screen: name }) })),
];

function page() {
  const { shell } = playing({ q9_hero_is_down: () => 0 });
  const game = { ...shell.game };
  let now = 0;
  Object.assign(shell.page, { now: () => now });
  return {
    shell,
    /** Draws frames for so many milliseconds. */
    pass(ms: number) {
      for (const end = now + ms; now < end; now += 50) rememberSurfaces(shell);
    },
    /** Somebody else brings this up in place of all that there was. */
    show(surface: Surface) {
      endGame(shell);
      Object.assign(shell.game, game);
      shell.screen = SCREEN.GAME;
      shell.hud.controlPanelEvidence = { hud: { levelButtons: [] } } as never;
      surface.show(shell);
    },
    /** Whether a press here does nothing. */
    isSwallowed(place: Place | Point, dx = 0): boolean {
      const event = { button: 0, timeStamp: now } as PointerEvent;
      const [x, y] = typeof place === "string" ? PLACES[place] : place;
      return swallowUnseenPress(shell, { x: x + dx, y, event, record: {} as never });
    },
    key(code: string, key = code, repeat = false) {
      const event = { code, key, timeStamp: now, repeat, preventDefault() {}, getModifierState: () => false };
      keyDown(shell, event as unknown as KeyboardEvent);
    },
  };
}

test("whatever appears or goes takes no press that was meant for what was there", () => {
  for (const before of SURFACES) {
    for (const after of SURFACES.filter((surface) => surface !== before)) {
      for (const place of ALL) {
        const name = `${place}: ${before.name}, then ${after.name}`;
        const isOther = before.covers.includes(place) || after.covers.includes(place);
        const { pass, isSwallowed, show } = page();
        show(before);
        pass(1000);
        show(after);
        assert.equal(isSwallowed(place), isOther, `${name}, not yet drawn`);
        pass(200);
        assert.equal(isSwallowed(place, 40), isOther, `${name}, still new`);
        pass(500);
        assert.ok(!isSwallowed(place), `${name}, seen`);
      }
    }
  }
});

test("who has just asked for a menu presses its rows as fast as his hand gets there", () => {
  const usual = { unit: 1, mode: "menu", comesAfter: 300, pressedAfter: 150, row: "trade" as string | null, dx: 40 };
  const cases: readonly (readonly [what: string, isSwallowed: boolean, unlikeUsual?: Partial<typeof usual>])[] = [
    ["as he knows where they lie", false],
    ["but not while he hammers on a foe", true, { comesAfter: 50, pressedAfter: 100 }],
    ["nor after a walk, when he may have thought better of it", true, { comesAfter: 2000 }],
    ["nor beside them, where the ground was", true, { row: null }],
    ["nor where he asked, when he has only lost patience", true, { dx: 0 }],
    ["nor in the menu of somebody else", true, { unit: 2 }],
    ["nor where he is told something first", true, { mode: "speech" }],
  ];
  for (const [what, isExpected, unlikeUsual] of cases) {
    const { unit, mode, comesAfter, pressedAfter, row, dx } = { ...usual, ...unlikeUsual };
    const { shell, pass, isSwallowed } = page();
    pass(1000);
    isSwallowed("left");
    shell.input.asked = unit;
    pass(comesAfter);
    talking(mode)(shell);
    shell.npc.screen.object = { controlAt: () => row } as never;
    pass(pressedAfter);
    assert.equal(isSwallowed("left", dx), isExpected, what);
  }
});

test("whose pointer has waited for what he asked for acts as soon as he sees it, and not before", () => {
  const [x, y] = PLACES.left;
  const usual = {
    pressedAfter: 200,
    asked: 1 as number | null,
    from: x as number,
    comes: (shell: Shell): unknown => travel(shell, shell.page.now()),
  };
  const arriveAtExit = (shell: Shell) => {
    travel(shell, shell.page.now());
    Object.assign(realmInput(shell), { pick: () => ({ kind: "warp" }) });
  };
  const cases: readonly (readonly [what: string, isSwallowed: boolean, unlikeUsual?: Partial<typeof usual>])[] = [
    ["he sees it", false],
    ["he was about to press what lay there", true, { pressedAfter: 100 }],
    ["he has only just got there", true, { from: x + 40 }],
    ["he has fought on, and asked for no journey", true, { asked: null }],
    ["he clicks the exit again, and would go back", true, { comes: arriveAtExit, pressedAfter: 450 }],
    ["he wants to go back", false, { comes: arriveAtExit, pressedAfter: 500 }],
    ["another player asks for a trade", true, { comes: (shell) => DIALOGS.tradeRequest(shell) }],
    ["another player ends one", true, { comes: ({ social }) => Object.assign(social, { trade: null }) }],
  ];
  for (const [what, isExpected, unlikeUsual] of cases) {
    const { pressedAfter, asked, from, comes } = { ...usual, ...unlikeUsual };
    const { shell, pass, isSwallowed } = page();
    const moveTo = (to: number) =>
      rememberPoint(shell, { event: { timeStamp: shell.page.now() } as PointerEvent, x: to, y });
    if (what.endsWith("ends one")) LASTING.trade?.(shell);
    pass(1000);
    isSwallowed("right");
    shell.input.asked = asked;
    moveTo(from);
    pass(1000);
    comes(shell);
    pass(pressedAfter);
    moveTo(x);
    assert.equal(isSwallowed("left"), isExpected, what);
  }
});

test("a key counts a moment after a panel has come up", () => {
  const { shell, pass, key } = page();
  pass(1000);
  shell.panels.open.add("inventory");
  pass(100);
  key("Escape");
  assert.equal(shell.panels.open.size, 1);
  pass(100);
  key("Escape");
  assert.equal(shell.panels.open.size, 0);
});

test("a script that has waited for a state presses at once", () => {
  const { shell, pass, isSwallowed, show } = page();
  Object.assign(shell.page, { playedByHand: false });
  pass(1000);
  show(SURFACES.at(-1)!);
  assert.ok(!isSwallowed("left"));
});

test("a press that was on its way to the ground which the hero has left does nothing", () => {
  const { shell, pass, isSwallowed, show } = page();
  show(SURFACES[0]!);
  pass(1000);
  assert.ok(!isSwallowed("left"));
  pass(700);
  travel(shell, shell.page.now());
  pass(100);
  assert.deepEqual([isSwallowed("left"), isSwallowed("hud")], [true, false]);
  pass(500);
  for (const asked of [1, null]) {
    pass(1000);
    assert.ok(!isSwallowed("left"));
    shell.input.asked = asked;
    pass(200);
    travel(shell, shell.page.now());
    pass(100);
    assert.equal(isSwallowed("right"), asked === null, "whoever has clicked a portal goes on there");
  }
});

test("nobody accepts an offer that has come since the last frame", () => {
  const { shell, pass, isSwallowed } = page();
  const items: unknown[] = [];
  shell.joined.controllers.world = { itemViews: () => items } as never;
  Object.assign(shell.social, { trade: { open: true, state: {} } });
  pass(1000);
  items.push({ id: 7, invPage: ITEM_PAGE.partnerOffer });
  assert.equal(isSwallowed([319, 460]), true);
  pass(1000);
  assert.equal(isSwallowed([319, 460]), false);
});

test("where others change one row or offer, the rest of the panel takes presses", () => {
  const { shell, pass, isSwallowed } = page();
  const { gameRoster, partyPanel } = shell.social;
  const inviteButton = (row: number): Point => {
    const { x, y } = frameBox(buttonPlace(row));
    return [x + 5, y + 5];
  };
  for (const [id, name] of ["Gro", "Egil", "Asa"].entries()) gameRoster.set(id, { name });
  shell.panels.open.add("party");
  Object.assign(partyPanel, { drawn: {} });
  pass(1000);
  gameRoster.set(1, { partyState: REL.INVITES_ME });
  assert.deepEqual(
    [0, 1, 2].map((row) => isSwallowed(inviteButton(row))),
    [false, true, false],
    "Egil invites",
  );
  pass(1000);
  gameRoster.remove(1);
  assert.deepEqual(
    [0, 1].map((row) => isSwallowed(inviteButton(row))),
    [false, true],
    "Asa has moved up",
  );

  const state = { theirGold: 500, latch: false };
  shell.panels.open.clear();
  Object.assign(shell.social, { trade: { open: true, state } });
  pass(1000);
  state.theirGold = 5;
  const [accept, cancel] = [
    [319, 460],
    [371, 460],
  ] as const;
  assert.deepEqual(
    [accept, cancel].map((at) => isSwallowed(at)),
    [true, false],
    "he offers less",
  );
});

test("the hirelings that arrive behind a menu take no press from it, but one that was meant for another in their list", () => {
  for (const mode of ["menu", "hire"]) {
    const { shell, pass, isSwallowed } = page();
    const view = { guid: 1, mode, speech: [], offers: [{ mercName: 1 }] };
    shell.npc.realmNpc = { view: () => view } as never;
    pass(1000);
    view.offers = [{ mercName: 2 }];
    assert.equal(isSwallowed("left"), mode === "hire", mode);
  }
});

test("a quick press on the neighbour of what the last one has changed counts", () => {
  const { shell, pass, isSwallowed } = page();
  const names = ["first", "second"];
  const control = { page: () => null, controlAt: (x: number) => names[x < 400 ? 0 : 1] };
  Object.assign(shell.frontEnd.charSelect, { object: control });
  shell.screen = SCREEN.SELECT;
  pass(1000);
  assert.ok(!isSwallowed([395, 200]));
  names[0] = "what came in its place";
  assert.ok(isSwallowed([395, 200]));
  assert.ok(!isSwallowed([405, 200]));
});

test("what the player opens or closes by a key on purpose takes a press at once", () => {
  const { shell, pass, key, isSwallowed } = page();
  pass(1000);
  key("KeyI");
  assert.deepEqual([...shell.panels.open], ["inventory"]);
  assert.ok(!isSwallowed("right"));
  shell.panels.open.add("quest");
  assert.deepEqual([isSwallowed("right", 40), isSwallowed("left")], [false, true], "only his own panel");
  pass(1000);
  key("Escape");
  assert.ok(!isSwallowed("right"));
});

test("keys that are typed into what closes under them do nothing until their player pauses", () => {
  const { shell, pass, key } = page();
  const queued = () => shell.input.commands.drain().length;
  shell.items.stashGoldDialog = { mode: "trade", available: 5000, amount: 0 };
  pass(1000);
  key("Digit1", "1");
  assert.equal(shell.items.stashGoldDialog.amount, 1);
  shell.items.stashGoldDialog = null;
  for (const digit of "2341234") {
    pass(300);
    key(`Digit${digit}`, digit);
  }
  key("Enter");
  assert.deepEqual([queued(), shell.messages.chat], [0, null]);
  pass(700);
  key("Digit1", "1");
  assert.equal(queued(), 1);
});

test("a double press of Enter ends a dialog and opens no chat line, and one after a line opens the next", () => {
  const { shell, pass, key } = page();
  const enterTwice = (gap: number) => {
    pass(1000);
    key("Enter");
    pass(gap);
    key("Enter");
    return shell.messages.chat;
  };
  const withDialog = (gap: number) => {
    shell.messages.chat = null;
    shell.items.stashGoldDialog = { mode: "trade", available: 5000, amount: 0 };
    return enterTwice(gap);
  };
  assert.deepEqual([withDialog(150), withDialog(350), withDialog(600)], [null, null, ""]);
  assert.equal(enterTwice(150), "", "the next line");
});

test("a double press of Enter that leads to another screen closes no notice there unread", () => {
  const { shell, pass, key } = page();
  const heard: number[] = [];
  const chooseHero = () => Object.assign(shell, { screen: SCREEN.SKAR_LOGIN });
  Object.assign(shell.frontEnd.charSelect, { object: { page: () => null, key: chooseHero } });
  Object.assign(shell.online, { skarInput: { key: () => heard.push(shell.page.now()) } });
  shell.screen = SCREEN.SELECT;
  for (const ms of [1000, 150, 600]) {
    pass(ms);
    key("Enter");
  }
  assert.deepEqual([shell.screen, heard], [SCREEN.SKAR_LOGIN, [1750]]);
});

test("an Enter that is doubled or held answers no question that it has brought up", () => {
  const { shell, pass, key } = page();
  const heard: number[] = [];
  const control = { page: () => heard.length, typeKey: () => heard.push(shell.page.now()) };
  Object.assign(shell.frontEnd.charCreate, { object: control });
  shell.screen = SCREEN.CREATE;
  for (const [ms, isHeld] of [[1000], [150], [350, true], [600]] as const) {
    pass(ms);
    key("Enter", "Enter", isHeld);
  }
  assert.deepEqual(heard, [1000, 2100]);
});

test("who typed a line and then presses Escape again and again, or a button, is heard", () => {
  for (const goOn of ["Escape", "press"]) {
    const { shell, pass, key, isSwallowed } = page();
    shell.messages.chat = "";
    pass(1000);
    key("KeyA", "a");
    shell.messages.chat = null;
    shell.panels.open.add("inventory");
    pass(300);
    if (goOn === "press") isSwallowed("right");
    for (let presses = 0; presses < 3; presses++) {
      key("Escape");
      pass(200);
    }
    assert.deepEqual([...shell.panels.open], [], goOn);
  }
});

test("a key whose panel somebody else has just opened or closed does nothing, and the others work", () => {
  const { shell, pass, key } = page();
  const open = () => [...shell.panels.open].sort();
  shell.panels.open.add("inventory");
  pass(1000);
  shell.panels.open.clear();
  key("KeyI");
  key("Escape");
  assert.deepEqual([open(), shell.menus.gameMenu.object], [[], null]);
  key("Digit1");
  key("KeyT");
  assert.deepEqual([open(), shell.input.commands.drain().length], [["skills"], 1]);
  pass(500);
  key("KeyI");
  assert.deepEqual(open(), ["inventory"]);
});

test("an Escape or a tap that was meant for the death screen opens nothing in town", () => {
  const { shell, pass, key, isSwallowed } = page();
  const { gameMenu } = shell.menus;
  shell.joined.realmSceneActive = true;
  const heroIs = (mode: number) => Object.assign(shell.game, { snapshot: { ...shell.game.snapshot, mode } });
  shell.hud.controlPanelEvidence = { hud: { levelButtons: [] } } as never;
  heroIs(PLAYER_MODE.DD);
  pass(1000);
  heroIs(PLAYER_MODE.TN);
  key("Escape");
  assert.deepEqual([gameMenu.object, isSwallowed("hud")], [null, true]);
  pass(400);
  key("Escape");
  assert.equal(gameMenu.object, null, "pressed until he sees the town");
  pass(100);
  assert.ok(!isSwallowed("hud"));
  key("Escape");
  assert.ok(gameMenu.object);
});

test("a key that holds something counts for as long as it is down, whatever had the keys when it was pressed", () => {
  const loading: Surface = {
    name: "loading",
    covers: ALL,
    show: ({ game }) => Object.assign(game, { stage: "entering" }),
  };
  const chat: Surface = { name: "chat", covers: [], show: ({ messages }) => Object.assign(messages, { chat: "" }) };
  for (const before of [loading, chat, ...SURFACES]) {
    for (const isTooLate of [false, true]) {
      const { shell, pass, key, show } = page();
      show(before);
      pass(1000);
      if (isTooLate) show(SURFACES[0]!);
      for (const code of ["ShiftLeft", "ControlRight", "KeyI"]) key(code);
      if (!isTooLate) show(SURFACES[0]!);
      releaseConfiguredHold(shell, "ControlRight");
      beginLateHolds(shell);
      assert.deepEqual([isHeld(shell, "Stand Still"), isHeld(shell, "Run")], [true, false], before.name);
    }
  }
});
