/**
 * A double click is one click on what lay under the pointer at first: its second press doesn't reach what has opened or
 * closed there in between, such as a townsperson's menu, which it would end at once, or the front end's next screen. Nor
 * does it reach whoever stands there behind the portal that the first has taken, or take back an invitation or an accepted
 * trade.
 */
import { isOnHud } from "../hud/hud-cover.ts";
import { topDialog } from "../panels/dialogs.ts";
import { shownOn } from "../panels/side-panels.ts";
import { partyControlAt } from "../social/party-screen.ts";
import { isByFinger, type Press } from "../state/owners.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";

const DOUBLE_CLICK_MS = 400;
/** How far apart its two presses are at most, in canvas pixels. */
const DOUBLE_CLICK_REACH = { mouse: 12, finger: 30 };

/** What a button of the party screen or a trade would do now, where its next press takes back the one before. */
function buttonState(shell: Shell, { x, y }: Press): string {
  const control = partyControlAt(shell, x, y);
  return [control?.kind === "button" && control.row.relation, shell.social.trade?.state.latch].join();
}

/** A film lies over its menu, and after a cancelled create another lobby takes the place of the first. */
const frontEndView = ({ frontEnd, online, screenVisit }: Shell): unknown =>
  frontEnd.cinematics.object?.playing || online.skarLobby.object || screenVisit;

/** The buttons of the control panel are the same whatever is open. */
function whatIsThere(shell: Shell, press: Press): unknown {
  if (shell.screen !== SCREEN.GAME) return frontEndView(shell);
  const dialog = topDialog(shell);
  if (!dialog && isOnHud(shell, press.x, press.y)) return "control panel";
  const panels = [shownOn(shell, "left"), shownOn(shell, "right")];
  return [shell.game.snapshot?.level, dialog, ...panels, buttonState(shell, press)].join();
}

export function swallowDoubleClick(shell: Shell, press: Press): boolean {
  const { input } = shell;
  const { x, y, event, record } = press;
  const { lastPress: last } = input;
  // A busy page hears of a press late.
  const at = event.timeStamp;
  const reach = isByFinger(press) ? DOUBLE_CLICK_REACH.finger : DOUBLE_CLICK_REACH.mouse;
  const found = whatIsThere(shell, press);
  const followsLast =
    last?.button === event.button && at - last.at <= DOUBLE_CLICK_MS && Math.hypot(x - last.x, y - last.y) <= reach;
  const isSecond = followsLast && !last.isSecond;
  // A third press that follows as fast is no better than the second. Whoever goes on clicking means what he sees.
  input.lastPress = { x, y, button: event.button, at, isSecond, found: isSecond ? last.found : found };
  if (!followsLast || last.found === found) return false;
  record.spent = "swallowed";
  return true;
}
