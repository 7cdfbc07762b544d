/** The line of a speaking map object: it stays in the speech box until it has scrolled out, or a click or Escape. */

import { NOBODY } from "../../engine/packets/server-packets.ts";
import { OBJECT_MESSAGE } from "../../engine/records/panels.ts";
import { LEFT_BUTTON, RIGHT_BUTTON } from "../../lib/mouse-buttons.ts";
import type { ObjectLine } from "../../npc/realm-npc-state.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { clientView } from "../state/client-view.ts";
import { sceneIsShown } from "../state/current-game.ts";
import type { ControlAt, Press } from "../state/owners.ts";
import { SCREEN } from "../state/screens.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { attemptDraw } from "../state/slices/frame-state.ts";
import { ensureSpeechBox } from "./build-npc-screen.ts";
import { realmNpc } from "./conversation.ts";

/** The server waits to hear that these lines were read. */
const ACKNOWLEDGED_LINES: readonly number[] = [127, 396, 20002, 20131, 20169];

function takeLine(shell: Shell): ObjectLine | null {
  const view = clientView(shell);
  if (sceneIsShown(shell)) return realmNpc(shell).takeObjectSpeech();
  if (!view.live || !engineOf(shell).has("q9_session_take_object_message")) return null;
  const engine = engineOf(shell);
  const out = engine.bufferFor("q9_session_take_object_message", OBJECT_MESSAGE.size);
  if (engine.call("q9_session_take_object_message", BigInt(out)) === 0) return null;
  return OBJECT_MESSAGE.read(engine.view(out, OBJECT_MESSAGE.size));
}

function acknowledge(shell: Shell, { stringId }: ObjectLine): void {
  if (ACKNOWLEDGED_LINES.includes(stringId)) realmNpc(shell).objectSpeechDone(NOBODY, stringId);
}

export function pollObjectSpeech(shell: Shell): void {
  if (shell.screen !== SCREEN.GAME || shell.npc.objectSpeech) return;
  const taken = takeLine(shell);
  if (!taken) return;
  const line = ensureSpeechBox(shell)?.show(taken.stringId, shell.page.now());
  if (line) shell.npc.objectSpeech = { ...taken, line };
  // Without the box's art the line can't be shown, but its quest must go on.
  else acknowledge(shell, taken);
}

/** Returns whether a line was open. */
export function dismissObjectSpeech(shell: Shell): boolean {
  const speech = shell.npc.objectSpeech;
  if (!speech) return false;
  shell.npc.objectSpeech = null;
  acknowledge(shell, speech);
  return true;
}

/** A press anywhere ends the line. */
export const objectSpeechControlAt: ControlAt = ({ npc }) => npc.objectSpeech?.stringId ?? null;

export function drawObjectSpeech(shell: Shell, { ctx }: GameFrame): void {
  if (shell.npc.objectSpeech) shell.loop.hasMoved = true;
  const { drawn: isOver } = attemptDraw(() => shell.npc.objectSpeech?.line.draw(ctx, shell.page.now()));
  if (isOver) dismissObjectSpeech(shell);
}

export function pressObjectSpeech(shell: Shell, { event, record }: Press): boolean {
  const speech = shell.npc.objectSpeech;
  if (!speech || (event.button !== LEFT_BUTTON && event.button !== RIGHT_BUTTON)) return false;
  if (speech.line.mayDismiss(shell.page.now())) dismissObjectSpeech(shell);
  record.spent = "objectSpeech";
  shell.links.redraw();
  return true;
}
