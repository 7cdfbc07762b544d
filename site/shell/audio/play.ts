/** Plays single sounds of the current game. Without a sound player nothing happens. */
import type { SoundPlayEvent } from "../../audio/sound-requests.ts";
import { UNIT_TYPE } from "../../engine/values.ts";
import type { JoinedMonster } from "../../online/protocol/monsters.ts";
import type { JoinedPlayer } from "../../online/protocol/players.ts";
import type { Shell } from "../state/shell.ts";

const WEAPON_TAB_SOUND_ROW = 1;

/** Returns a handler that logs a failed sound; the game goes on without it. */
export const warnOf = (subject: string) => (error: unknown) => console.warn(subject, error);

/** A unit of the engine's client, as the sounds look for it. */
const placed =
  (type: number) =>
  ({ guid: id, x, y, preciseX, preciseY }: JoinedMonster | JoinedPlayer) => ({ type, id, x, y, preciseX, preciseY });

/**
 * Tells the sounds where everything stands. A monster that has just come is heard before a frame shows it, and a friend
 * also beyond the border of the hero's level, where no frame shows him: without their place they would be as loud as one
 * beside the hero, and their loops would end.
 */
export function placeSounds({ audio, game: { session, snapshot }, joined }: Shell): void {
  const hero = joined.realmPlayerView;
  const heroPlace = hero && { x: hero.preciseX ?? hero.x, y: hero.preciseY ?? hero.y };
  const monsters = joined.realmMonsterViews.map(placed(UNIT_TYPE.monster));
  const friends = joined.realmRosterView.filter(({ guid }) => guid !== hero?.guid).map(placed(UNIT_TYPE.player));
  const scene = { entities: [...monsters, ...friends, ...snapshot.entities], objects: snapshot.objects };
  audio.unitSounds.object?.updateSpatialGain(scene, session ? session.playerCoords() : heroPlace);
}

/** Plays a row of the sound table: at the unit that the event names, else at the hero. */
export function playSoundRow({ audio }: Shell, row: number, event?: SoundPlayEvent, subject = "Sound"): void {
  audio.unitSounds.object?.playRow(row, event).catch(warnOf(subject));
}

export const playWeaponTabSound = (shell: Shell): void => playSoundRow(shell, WEAPON_TAB_SOUND_ROW, { source: "ui" });
