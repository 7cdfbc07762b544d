/** Draws the open conversation and handles its input. */
import { drawNotice } from "../../front-end/films/film-notice.ts";
import { chebyshev } from "../../lib/numbers.ts";
import { npcSpeechHasAudio, npcSpeechHasText } from "../../npc/npc-speech-setting.ts";
import type { RealmNpcScreen } from "../../npc/realm-npc-screen.ts";
import type { StageFrame } from "../../npc/stage.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { drawnHero } from "../joined/players.ts";
import { topDialog } from "../panels/dialogs.ts";
import { isOpen, isTalkCovered } from "../panels/side-panels.ts";
import { hoverPoint } from "../picking/pointer-owners.ts";
import { armButton, pressedToken } from "../state/buttons.ts";
import type { ControlAt, KeyPress, KeyResult, PointerInput, Press } from "../state/owners.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import { npcView, realmShopView } from "../state/slices/npc-state.ts";
import { realmNpcScreen } from "./build-npc-screen.ts";
import { drawnNpc, realmNpc } from "./conversation.ts";

/** The screen while a conversation is seen in a game, else null. Only a frame builds it: no press waits for its art. */
export const openNpcScreen = (shell: Shell): RealmNpcScreen | null =>
  shell.screen === SCREEN.GAME && npcView(shell) && !isTalkCovered(shell) ? shell.npc.screen.object : null;

/** In subtiles. The server ignores what the player asks of a person who is further away. */
const EARSHOT = 7;

function isInEarshot(shell: Shell, guid: number): boolean {
  const [person, hero] = [drawnNpc(shell, guid), drawnHero(shell)];
  return person !== undefined && hero !== null && chebyshev(person, hero) <= EARSHOT;
}

/** False when the screen can't be built. Its art may still be on its way. */
const hasScreen = ({ npc }: Shell): boolean => npc.screen.failed?.lacksFile !== false;

/**
 * Ends the conversation when the hero has walked away, or when its screen can't be built, as the player could never end
 * it. Also when a trade with another player has opened, who may have asked while the hero was on his way here.
 */
export function leaveLostPerson(shell: Shell): void {
  const view = npcView(shell);
  const mayStay = view && isInEarshot(shell, view.guid) && hasScreen(shell) && !isOpen(shell, "trade");
  if (view && !mayStay) realmNpc(shell).end();
}

function syncNpcDialogueVoice(shell: Shell): void {
  const player = shell.audio.unitSounds.object;
  if (!player) return;
  const view = npcView(shell);
  const stringId = npcSpeechHasAudio(shell.menus.npcSpeechSetting.mode) ? view?.speech[0] : undefined;
  shell.npc.voice.sync(player, view && stringId !== undefined ? { npcId: view.guid, stringId } : null);
}

function stageFrame(shell: Shell, { ctx, snapshot }: GameFrame): StageFrame {
  const person = drawnNpc(shell, npcView(shell)?.guid ?? -1);
  const { x, y } = topDialog(shell) === "conversation" ? shell.input.pointer : hoverPoint(shell);
  const voicePlays = shell.npc.voice.isPlaying;
  return {
    ctx,
    act: snapshot.act || 1,
    pointer: [x, y],
    pressed: pressedToken(shell, "npc"),
    feet: person ? [person.anchorX, person.anchorY] : null,
    byFinger: shell.input.byFinger,
    voicePlays,
    hideSpeech: voicePlays && !npcSpeechHasText(shell.menus.npcSpeechSetting.mode),
  };
}

/** A shop is a panel among the others. */
export function drawShop(shell: Shell, frame: GameFrame): void {
  if (realmShopView(shell)) openNpcScreen(shell)?.draw(stageFrame(shell, frame));
}

/** The rest of a conversation lies over the panels, as do a shop's questions and tooltips. */
export function drawConversation(shell: Shell, frame: GameFrame): void {
  syncNpcDialogueVoice(shell);
  if (!npcView(shell)) return void shell.npc.screen.object?.reset();
  if (isTalkCovered(shell)) return;
  const screen = realmNpcScreen(shell);
  if (!screen) return void drawNotice(frame.ctx, frame.w, frame.h, "loading…");
  if (npcView(shell)?.mode === "speech") shell.loop.hasMoved = true;
  if (!realmShopView(shell)) screen.draw(stageFrame(shell, frame));
  screen.drawOverlay(stageFrame(shell, frame));
}

export const npcControlAt: ControlAt = (shell, x, y) => openNpcScreen(shell)?.controlAt([x, y]) ?? null;

export function pressNpcScreen(shell: Shell, press: Press): boolean {
  const { event, x, y, record } = press;
  const screen = openNpcScreen(shell);
  const control = npcControlAt(shell, x, y);
  if (!screen?.pointerDown([x, y], event.button)) return false;
  record.spent = "realmNpc";
  if (control !== null) {
    armButton(shell, press, "npc", {
      token: `${control}`,
      isOver: (x, y) => npcControlAt(shell, x, y) === control,
      act: (release) => screen.click([release.x, release.y]),
    });
  }
  shell.links.redraw();
  return true;
}

/** The open conversation, unless another dialog lies over it. */
const uncoveredScreen = (shell: Shell): RealmNpcScreen | null =>
  [null, "conversation"].includes(topDialog(shell)) ? openNpcScreen(shell) : null;

export const hoverNpcScreen = (shell: Shell, { x, y }: PointerInput): void => uncoveredScreen(shell)?.hover([x, y]);

export const scrollNpcScreen = (shell: Shell, { deltaY }: WheelEvent): boolean =>
  uncoveredScreen(shell)?.scroll(Math.sign(deltaY)) ?? false;

export const escapeNpcScreen = (shell: Shell): boolean => openNpcScreen(shell)?.escape() ?? realmNpc(shell).end();

/** Enter answers a question with Yes. */
export const npcEnterKey = (shell: Shell, { code, repeat }: KeyPress): KeyResult =>
  code === "Enter" && !repeat && uncoveredScreen(shell)?.enter() ? "used" : "free";
