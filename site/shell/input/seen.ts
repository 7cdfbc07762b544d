/**
 * Ignores presses and keys that were meant for something else. A hand is on its way for a quarter of a second: what
 * appears, goes or changes its meaning meanwhile takes no press that was meant for what was there before. A script's
 * presses always count.
 */
import type { Xy } from "../../lib/scene.ts";
import type { ControlFunction } from "../../panels/controls/control-slots.ts";
import { realmInput } from "../joined/action-sender.ts";
import { isDialog, topDialog } from "../panels/dialogs.ts";
import { isShown, SIDE_PANEL_NAMES, type SidePanelName } from "../panels/side-panels.ts";
import { heldPointerCanRetargetWorld } from "../picking/pointer-owners.ts";
import {
  changedParts,
  coverAt,
  FINGER_MS,
  HAND_MS,
  hasNewOwner,
  surfacesBefore,
  surfacesNow,
} from "../picking/recently-shown.ts";
import { isByFinger, isPrimary, type KeyPress, type KeyResult, type Press } from "../state/owners.ts";
import type { Shell } from "../state/shell.ts";
import type { FoundByPress, LastPress, Surfaces } from "../state/slices/input-state.ts";
import { npcView } from "../state/slices/npc-state.ts";
import { DIALOG_KEYS, pressTargetAt } from "./press-owners.ts";

/** Two presses within this time are a double click: one click on what lay under the pointer at the first. */
const DOUBLE_CLICK_MS = 400;
/** How far apart its two presses are at most, in canvas pixels. */
const DOUBLE_CLICK_REACH = { mouse: 12, finger: 30 };
/** How long after a press its player is certain still to want what he asked for. */
const SAME_MIND_MS = 750;
/** A player who types an amount or a line looks at the screen only after a pause this long. */
const TYPING_PAUSE_MS = 600;
/** How long the town fades in after a fallen hero has risen. An Escape in this time was still meant to let him rise. */
const RISING_MS = 500;

const isOther = (before: readonly unknown[], now: readonly unknown[]) => now.some((part, i) => part !== before[i]);

const whatLiesAt = (shell: Shell, at: Xy): FoundByPress => ({
  cover: coverAt(shell, surfacesNow(shell), at),
  target: pressTargetAt(shell, at.x, at.y),
});

/** Whether what lies here now has taken the place of what the last press found. */
function isReplaced(shell: Shell, last: LastPress, here: FoundByPress): boolean {
  const { found } = last;
  if (isOther(found.cover, here.cover)) return true;
  const { target } = whatLiesAt(shell, last);
  // The new press may be for a neighbour, which has been there all the time.
  return target !== found.target && target === here.target;
}

/** Whether the press is where the last one was. */
function isSamePlace(press: Press, last: LastPress): boolean {
  const reach = isByFinger(press) ? DOUBLE_CLICK_REACH.finger : DOUBLE_CLICK_REACH.mouse;
  return Math.hypot(press.x - last.x, press.y - last.y) <= reach;
}

/**
 * Whether the press is the second of a double click whose first has changed what lies there. Remembers the press for the
 * next one, so it must see each of them.
 */
function isSpentDoubleClick(shell: Shell, press: Press, here: FoundByPress): boolean {
  const { input } = shell;
  const { x, y, event } = press;
  const { lastPress: last } = input;
  // The time of the event itself, as a busy page gets it late.
  const at = event.timeStamp;
  const followsLast = last?.button === event.button && at - last.at <= DOUBLE_CLICK_MS && isSamePlace(press, last);
  const isSecond = followsLast && !last.isSecond;
  const isSpent = followsLast && isReplaced(shell, last, here);
  // A third press that follows as fast is ignored like the second. A player who goes on clicking means what he sees.
  const found = isSpent && !last.isSpent ? last.found : here;
  input.lastPress = { x, y, button: event.button, at, isSecond, isSpent, found };
  return isSpent;
}

/**
 * The person or the waypoint whose menu is up: only a press on them opens it. Null for a person who speaks first, which
 * no player expects.
 */
function menuOwner(shell: Shell): number | null {
  const dialog = topDialog(shell);
  const talk = npcView(shell);
  if (dialog) return dialog === "conversation" && talk?.mode === "menu" ? talk.guid : null;
  return isShown(shell, "waypoint") ? shell.panels.waypoint.id : null;
}

/**
 * Whether the last press asked for what lies here now: a row of the menu that it opened, or the ground where its
 * journey led. A press beside all rows may be for the ground behind the menu.
 */
function isAskedFor(shell: Shell, last: LastPress, target: string | null, isJourney: boolean): boolean {
  const { asked } = shell.input;
  if (isJourney) return asked !== null || last.found.target !== null;
  return asked !== null && target !== null && menuOwner(shell) === asked;
}

/**
 * Whether the press would take the hero back while the new level still fades in. Its exit often lies where the player
 * clicked the one that he came by, and he may click again until he sees that he has arrived.
 */
function isWayBack(shell: Shell, press: Press, { cover, target }: FoundByPress): boolean {
  const { journey } = shell.connection.reassignFade;
  const isInDark = journey !== null && press.event.timeStamp < journey;
  if (!isInDark || target !== null || cover[0] !== journey) return false;
  const hit = realmInput(shell).pick(press.x, press.y);
  return hit?.kind === "warp" || (hit?.kind === "object" && hit.unit.portalLevel !== 0);
}

/**
 * Whether something else lay here when the player decided to press. If it is what his last press asked for, he expected
 * it and may press before he sees it. After `SAME_MIND_MS` he may have changed his mind, unless his pointer has waited
 * here. A press in the same place as the last one is only a repeat of it.
 */
function hasChangedAt(shell: Shell, press: Press, { cover, target }: FoundByPress): boolean {
  const { lastPress, rest } = shell.input;
  const at = press.event.timeStamp;
  const now = surfacesNow(shell);
  let before = surfacesBefore(shell, at);
  if (!before) return false;
  const isJourney = now.over === null && before.journey !== now.journey;
  if (lastPress && !isSamePlace(press, lastPress) && isAskedFor(shell, lastPress, target, isJourney)) {
    const sinceAsked = at - lastPress.at;
    if (sinceAsked >= HAND_MS && sinceAsked <= SAME_MIND_MS) return false;
    if (rest && at - rest.since >= HAND_MS) before = surfacesBefore(shell, at, FINGER_MS) ?? before;
  }
  return isOther(coverAt(shell, before, press), cover) || hasNewOwner(target, before, now);
}

/** Takes a press that was meant for something else, and does nothing with it. */
export function swallowUnseenPress(shell: Shell, press: Press): boolean {
  const { input, page } = shell;
  if (!page.playedByHand) return false;
  // A player who points at something has looked up from his keys.
  input.lastTyped = null;
  const here = whatLiesAt(shell, press);
  const isNew = isWayBack(shell, press, here) || hasChangedAt(shell, press, here);
  input.asked = null;
  if (!isSpentDoubleClick(shell, press, here) && !isNew) return false;
  press.record.spent = "unseen";
  if (isPrimary(press) && here.target === null && heldPointerCanRetargetWorld(shell, press.x, press.y)) {
    input.earlyPress = press;
  }
  return true;
}

const hasJustRisen = (shell: Shell, at: number): boolean =>
  !surfacesNow(shell).isHeroDown && surfacesBefore(shell, at, RISING_MS)?.isHeroDown === true;

/** Whether a person has seen all that is on the screen. Scripts that play as people do wait for it before they press. */
export function isSeen(shell: Shell): boolean {
  const now = shell.page.now();
  if (now < (shell.connection.reassignFade.journey ?? 0) || hasJustRisen(shell, now)) return false;
  const before = surfacesBefore(shell, now);
  if (before && changedParts(before, surfacesNow(shell)).length > 0) return false;
  const { lastPress: last } = shell.input;
  return !last || now - last.at > DOUBLE_CLICK_MS || !isReplaced(shell, last, whatLiesAt(shell, last));
}

/** The key that closes a panel when it is open and opens it when it is closed. */
const PANEL_KEYS: Readonly<Record<SidePanelName, ControlFunction | null>> = {
  messageLog: "Message Log",
  hire: null,
  character: "Character Screen",
  hireling: "Hireling Screen",
  quest: "Quest Log",
  party: "Party Screen",
  waypoint: null,
  shop: null,
  cube: null,
  stash: null,
  trade: null,
  skills: "Skill Tree",
  inventory: "Inventory Screen",
};

/** The names of the open panels, whatever their pages. */
const panelsOf = ({ left, right }: Surfaces) => [left, right].map((shown) => shown.split(" ")[0] ?? "");

/** The dialog, screen or chat line that gets all keys; null where the game gets them. */
function keyboardOf({ over, isChatOpen }: Surfaces): string | null {
  if (isChatOpen) return "chat";
  return over !== null && (!isDialog(over) || DIALOG_KEYS[over]) ? over : null;
}

/** Whether the key would do something else than before the change. */
function hasOtherMeaning({ code, action }: KeyPress, before: Surfaces, now: Surfaces): boolean {
  if (keyboardOf(before) !== keyboardOf(now)) return true;
  if (now.isChatOpen) return false;
  const hasNewPage = before.over !== now.over || before.page !== now.page;
  const [panelsBefore, panelsNow] = [panelsOf(before), panelsOf(now)];
  if (code === "Enter") return hasNewPage;
  if (code === "Escape") return hasNewPage || before.isHeroDown !== now.isHeroDown || isOther(panelsBefore, panelsNow);
  const panel = action && SIDE_PANEL_NAMES.find((name) => PANEL_KEYS[name] === action);
  return !!panel && panelsBefore.includes(panel) !== panelsNow.includes(panel);
}

/**
 * Whether the key is an Enter that is still held, or the second of two whose first has closed a screen, a dialog or one
 * of their pages. It would open the game's chat line, or answer a question unread. After a chat line it counts, and
 * begins the next. Remembers the Enter for the next one.
 */
function isSpentEnter({ input, page }: Shell, { code, event, repeat }: KeyPress, now: Surfaces): boolean {
  if (code !== "Enter") return false;
  if (repeat) return true;
  const keyboard = keyboardOf(now);
  const place = [keyboard, now.page];
  const { lastEnter: last } = input;
  if (last && isOther(last.place, place) && event.timeStamp - last.at <= DOUBLE_CLICK_MS) return true;
  input.lastEnter = keyboard === null || keyboard === "chat" ? null : { place, at: page.now() };
  return false;
}

/** Takes a key that was meant for something else. Digits typed for an amount of gold drink no potions. */
export function swallowUnseenKey(shell: Shell, press: KeyPress): KeyResult {
  const { input, page } = shell;
  if (!page.playedByHand) return "free";
  const at = press.event.timeStamp;
  const now = surfacesNow(shell);
  const keyboard = keyboardOf(now);
  if (isSpentEnter(shell, press, now)) return "used";
  const { lastTyped: last } = input;
  if (last && last.keyboard !== keyboard && at - last.at < TYPING_PAUSE_MS) {
    if (press.typed) input.lastTyped = { ...last, at };
    return "used";
  }
  input.lastTyped = press.typed && keyboard !== null ? { keyboard, at } : null;
  if (press.code === "Escape" && hasJustRisen(shell, at)) return "used";
  const before = surfacesBefore(shell, at, FINGER_MS);
  return before && hasOtherMeaning(press, before, now) ? "used" : "free";
}
