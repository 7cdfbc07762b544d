/** What a scene's rain is drawn from: whether it rains where the hero is, and the engine's drops. */
import { readEngineRainDrops } from "../../world/weather/weather-engine.ts";
import { snapOr } from "../display/snap-or.ts";
import { clientView } from "../state/client-view.ts";
import { gameTick } from "../state/current-game.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import type { RainSource } from "./terrain-and-rain.ts";

export const joinedRain = (shell: Shell): RainSource => ({
  rain: clientView(shell).levelRain(),
  ticks: gameTick(shell),
  drops: () => null,
});

export const sessionRain = (shell: Shell): RainSource => ({
  rain: snapOr(shell, "rain", () => clientView(shell).levelRain()),
  ticks: gameTick(shell),
  drops: (w, h) => readEngineRainDrops(engineOf(shell), w, h),
});
