/** Which hero is on screen, and the record that he is drawn from. */
import { type PlayerRenderSource, selectPlayerRenderSource } from "../../joined/realm-player-state.ts";
import { sceneIsShown } from "../state/current-game.ts";
import { engineOf, type Shell } from "../state/shell.ts";

/** The client's unit while a joined game's scene is shown, else the hero of the engine's session. */
export const selectedPlayerSource = (shell: Shell): PlayerRenderSource =>
  sceneIsShown(shell) ? joinedHero(shell) : sessionHero(shell);

function joinedHero({ game, joined }: Shell): PlayerRenderSource {
  const { world } = joined.controllers;
  const act = (joined.realmWorldView?.act ?? 0) + 1;
  return selectPlayerRenderSource(game.snapshot, game.motion, {
    player: joined.realmPlayerView,
    act,
    worn: world?.lookOf(),
  });
}

/** The weapon is read anew, because the engine may have selected another since the snapshot. */
function sessionHero(shell: Shell): PlayerRenderSource {
  const { snapshot, motion, session } = shell.game;
  const hero = selectPlayerRenderSource(snapshot, motion, null);
  if (!session || !hero.renderState || !engineOf(shell).has("q9_session_left_hand_weapon")) return hero;
  const primaryWeaponId = engineOf(shell).call("q9_session_left_hand_weapon", 0n) >>> 0;
  return { ...hero, renderState: { ...hero.renderState, primaryWeaponId } };
}
