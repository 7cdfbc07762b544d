/** What the automap adds to an autosave late in a game, when the hero has seen one more tile since the last one. */
import { engineWithArchives } from "../../engine/testing/engine.ts";
import { createLayer, createSaveList, RANK, tileKey, tileMapPoint } from "../../site/hud/automap/layers.ts";
import { composeMa0 } from "../../site/hud/automap/saved-file.ts";
import type { Benchmark } from "./benchmark.ts";
import { millisecondsOf, ROUNDS } from "./stopwatch.ts";

const LAYERS = 20;
/** Tiles along a layer's side. */
const SIDE = 60;

function exploredLayer() {
  const layer = createLayer();
  const see = (tileX: number, tileY: number) => {
    const point = tileMapPoint(tileX, tileY);
    layer.set(tileKey(point, RANK.floor), { ...point, frame: 1, rank: RANK.floor });
  };
  for (let tile = 0; tile < SIDE * SIDE; tile++) see(tile % SIDE, Math.floor(tile / SIDE));
  return { layer, see };
}

export const automapSave: Benchmark = {
  name: "autosave of 72,000 map cells",
  unit: "ms",
  aim: 100,
  async measure() {
    const { engine } = engineWithArchives();
    const explored = Array.from({ length: LAYERS }, exploredLayer);
    const layers = new Map(explored.map(({ layer }, number) => [number, layer]));
    const saveList = createSaveList();
    let best = Number.POSITIVE_INFINITY;
    for (let round = 0; round < ROUNDS; round++) {
      explored[0]!.see(SIDE, round);
      best = Math.min(best, await millisecondsOf(() => composeMa0(engine, saveList(layers, new Map())), 1));
    }
    return best;
  },
};
