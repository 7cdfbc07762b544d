/** The values that the HUD shows: from the frame where it has them, else from the engine's session. */

import { readHudOrbValues } from "../../engine/client-rules.ts";
import { STAT } from "../../engine/packets/server-packets.ts";
import type { HudOrbValues } from "../../engine/records/session-hero.ts";
import { SCREEN_SLOT, screenValue } from "../../engine/session/read-character.ts";
import { NO_BELT } from "../../engine/values.ts";
import { readEngineBeltBoxes } from "../../hud/belt/belt-draw-engine.ts";
import type { Stamina } from "../../hud/control-bars.ts";
import { deathScreenShown } from "../../hud/death-screen.ts";
import { type BeltReads, beltReads } from "../../joined/view/panel-reads.ts";
import { snapOr } from "../display/snap-or.ts";
import { readRunToggle } from "../game/hero-reads.ts";
import { readAdvancement, readCharacterScreen } from "../hero/readers.ts";
import { clientView } from "../state/client-view.ts";
import { sceneIsShown } from "../state/current-game.ts";
import type { FrameSnapshot } from "../state/frame-snapshot.ts";
import { engineOf, type Shell } from "../state/shell.ts";

export function readHudOrbs(shell: Shell): HudOrbValues | null {
  if (!shell.game.session || !engineOf(shell).has("q9_session_hud_orbs")) return null;
  return readHudOrbValues(engineOf(shell));
}

export const heroAdvancement = (shell: Shell) => snapOr(shell, "advancement", () => readAdvancement(shell));

export function heroStamina(shell: Shell): Stamina | null {
  const screen = snapOr(shell, "characterScreen", () => readCharacterScreen(shell));
  return (
    screen && {
      value: screenValue(screen, SCREEN_SLOT.stamina) ?? 0,
      maximum: screenValue(screen, SCREEN_SLOT.staminaMax) ?? 0,
    }
  );
}

/** The boxes are read again only when the hero wears another kind of belt. */
function readSessionBelt(shell: Shell): BeltReads | null {
  if (!shell.game.session) return null;
  const engine = engineOf(shell);
  if (!engine.has("q9_session_belt_boxes")) return null;
  const record = engine.has("q9_session_belt_index") ? engine.call("q9_session_belt_index") : NO_BELT;
  const { hud } = shell;
  if (hud.sessionBelt?.beltIndex !== record || !hud.sessionBelt.beltBoxes) {
    hud.sessionBelt = beltReads({ boxes: () => readEngineBeltBoxes(engine, record) }, record);
  }
  return hud.sessionBelt;
}

export const wornBelt = (shell: Shell): BeltReads | null =>
  sceneIsShown(shell) ? shell.joined.realmReads : readSessionBelt(shell);

/** The HUD's values in the frame's snapshot. */
export function readHud(shell: Shell): FrameSnapshot {
  const always = { runToggle: readRunToggle(shell), hudOrbs: readHudOrbs(shell) };
  if (!deathScreenShown(shell.game.snapshot.mode)) return always;
  const view = clientView(shell);
  return { ...always, clientFlags: view.clientFlags(), goldLost: view.playerStat(STAT.goldLost) };
}
