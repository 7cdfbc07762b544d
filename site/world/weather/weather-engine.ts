/** Reads the rain streaks that the engine has worked out for this frame. */
import type { Engine } from "../../engine/engine.ts";
import { WEATHER_LINE, type WeatherLine } from "../../engine/records/terrain.ts";

/** Lines in canvas pixels for a view of this size; null when the engine makes no rain. */
export function readEngineRainDrops(engine: Engine, width: number, height: number): WeatherLine[] | null {
  if (!engine.has("q9_client_weather_lines")) return null;
  const count = Math.max(0, engine.call("q9_client_weather_lines", width, height, 0));
  const view = engine.view(engine.address("q9_client_weather_lines_ptr"), count * WEATHER_LINE.size);
  return Array.from({ length: count }, (_, i) => {
    const line = WEATHER_LINE.read(view, i * WEATHER_LINE.size);
    line.colour &= 255;
    line.alpha &= 255;
    return line;
  });
}
