/** Keeps the background loop, the area's random sounds and the rain in step with the hero's level. */
import { ambientCycleOf } from "../../audio/ambient-sound.ts";
import type { UnitSoundPlayer } from "../../audio/unit-sound-player.ts";
import { AMBIENT_KIND } from "../../engine/records/sounds.ts";
import { takeAmbientSounds } from "../../engine/session/sound-queues.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { playSoundRow, warnOf } from "./play.ts";

/** The engine needs the level for its random sounds and its weather. */
export function tellAmbientLevel(shell: Shell, level: number): void {
  const { audio } = shell;
  const engine = engineOf(shell);
  if (!audio.ambient || level === audio.engineAmbientLevel) return;
  audio.engineAmbientLevel = level;
  if (engine.has("q9_ambient_level")) engine.call("q9_ambient_level", level);
}

/** Runs on every update or client frame of a game; the player knows what it was last asked for. */
export function followAmbience(shell: Shell, level: number): void {
  const { ambient } = shell.audio;
  if (!ambient) return;
  tellAmbientLevel(shell, level);
  const engine = engineOf(shell);
  if (!engine.has("q9_client_ambient_select")) return;
  ambient.sync(level, ambientCycleOf(engine)).catch(warnOf("Ambient sound"));
}

export function drainAmbientSounds(shell: Shell, player: UnitSoundPlayer): void {
  const { audio } = shell;
  const engine = engineOf(shell);
  // Until it is told this game's level, the engine would answer for the last game's.
  if (audio.engineAmbientLevel < 0) return;
  for (const { row, kind } of takeAmbientSounds(engine)) {
    const note = { row, kind: "table-row", source: "ambient" };
    if (kind === AMBIENT_KIND.oneShot) playSoundRow(shell, row, { source: "ambient" });
    else if (kind === AMBIENT_KIND.weather) audio.weatherRow = row;
    else if (kind === AMBIENT_KIND.refused) player.events.add({ ...note, rejected: true });
    else player.events.add({ ...note, held: true });
  }
  if (audio.weatherRow === 0 || !engine.has("q9_ambient_weather_level")) return;
  const level = engine.call("q9_ambient_weather_level");
  player.setWeatherLevel(audio.weatherRow, level);
  if (level === 0) audio.weatherRow = 0;
}
