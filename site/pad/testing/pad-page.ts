/** Runs the whole gamepad layer on a page and a shell made of plain objects, and records the events that it sends. */
import type { TestContext } from "node:test";
import { normalizeSnapshot } from "../../engine/parsers/session-snapshot.ts";
import { memoryStorage } from "../../saves/testing/saves.ts";
import type { GamepadReport } from "../buttons.ts";
import { poll } from "../poll.ts";
import { createLayer, givePointer, POLL_MS } from "../state-and-cursor.ts";
import { padWith } from "./pads.ts";

const element = () => ({
  style: {},
  classList: { add() {}, toggle() {} },
  appendChild: <T>(child: T) => child,
  replaceChildren() {},
});

function FakeEvent(type: string, fields: object) {
  return { type, ...fields };
}

/** A game with nothing open, whose hero stands at (400, 300). */
function gameShell(send: (what: string) => void) {
  const empty = normalizeSnapshot({});
  const held = { showItems: false };
  return {
    screen: "game",
    filmOnScreen: false,
    snapshot: { ...empty, mode: 1, player: { ...empty.player, hpMax: 50 } },
    cameraCentreEvidence: { x: 0.5, y: 0.5 },
    project: (x: number, y: number) => [400 + 16 * x, 300 + 16 * y],
    uiTargets: () => ({}),
    pointer: { x: 0, y: 0 },
    openPanelAt: () => null,
    isGroundAt: () => true,
    heldControlEvidence: held,
    pressFunction(name: string) {
      held.showItems ||= name === "Show Items";
      send(name);
    },
    releaseFunction(name: string) {
      if (name !== "Show Items") return;
      held.showItems = false;
      send(`${name} up`);
    },
    clickTargets: () => [] as object[],
    selectSkill() {},
    cursorItem: 0,
    putItemAway: () => send("put away"),
    inventoryLayout: null,
    chatOpen: false,
    stashEvidence: { gold: {} },
    selectedSkills: { left: 0, right: 36 },
    padSkills: { name: "Ilka", choices: [{ id: 0, usable: true }, { id: 36 }], hotkeys: [], skillName: () => "" },
  };
}

/** The held buttons, a whole report, or null for an unplugged pad. */
export type PadState = readonly number[] | GamepadReport | null;

export function padPage(t: TestContext) {
  let sent: string[] = [];
  const shell = gameShell((name) => sent.push(name));
  let pad: GamepadReport | null = null;
  /** Lie beside the pad that is played with. */
  const otherPads: GamepadReport[] = [];
  let now = 1000;

  function dispatchEvent({ type, code, button, shiftKey, clientX, clientY }: KeyboardEvent & PointerEvent): void {
    if (type === "keydown") sent.push(code);
    if (type.startsWith("pointer")) shell.pointer = { x: clientX, y: clientY };
    if (type !== "pointerdown") return;
    sent.push(`${shiftKey ? "Shift " : ""}${button ? "right" : "left"} ${Math.floor(clientX)},${Math.floor(clientY)}`);
  }
  const size = { width: 800, height: 600 };
  const canvas = { ...element(), ...size, dispatchEvent, getBoundingClientRect: () => ({ left: 0, top: 0, ...size }) };
  Object.assign(globalThis, {
    window: { __q9Shell: shell, dispatchEvent },
    localStorage: memoryStorage(),
    document: { createElement: element },
    PointerEvent: FakeEvent,
    MouseEvent: FakeEvent,
    KeyboardEvent: FakeEvent,
  });
  Object.defineProperty(globalThis, "navigator", {
    value: { getGamepads: () => [...otherPads, pad] },
    configurable: true,
  });
  t.mock.method(performance, "now", () => now);
  t.mock.timers.enable({ apis: ["setTimeout"] });
  const layer = createLayer(canvas as unknown as HTMLCanvasElement, element() as unknown as HTMLElement);
  givePointer(layer, true);

  /** Polls once for each state of the pad and returns the key and mouse presses. */
  function play(...states: readonly PadState[]): string[] {
    sent = [];
    for (const state of states) {
      pad = state && "length" in state ? padWith(state) : state;
      now += POLL_MS;
      poll(layer);
    }
    return sent;
  }
  /** As if the page were busy for so long. */
  function stall(ms: number): void {
    now += ms;
  }
  return { shell, layer, otherPads, play, stall };
}
