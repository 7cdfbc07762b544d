/** What monsters, chests and barrels drop. */
import type { Xy } from "../../../site/lib/scene.ts";
import { LOOT } from "../../rules/house-rules.ts";
import type { Game, MapObject, Monster } from "../game.ts";
import { dropItem } from "./inventory.ts";
import { goldPile, makeItem, randomItem } from "./item-generation.ts";

function dropGold(game: Game, level: number, at: Xy): void {
  const amount = game.random.between(...LOOT.goldALevel) * (level + 10 * game.difficulty);
  dropItem(game, makeItem(game, goldPile(amount)), at, true);
}

const dropRandomItem = (game: Game, level: number, at: Xy) =>
  dropItem(game, makeItem(game, randomItem(level + 20 * game.difficulty, game.tables, game.random)), at, true);

export function monsterLoot(game: Game, monster: Monster): void {
  const { level, drop } = monster.row;
  if (game.random.chance(LOOT.goldChance)) dropGold(game, level, monster.at);
  if (monster.typeFlags !== 0) for (let i = 0; i < LOOT.championItems; i++) dropRandomItem(game, level + 3, monster.at);
  else if (game.random.chance(drop / 100)) dropRandomItem(game, level, monster.at);
}

/** A locked chest holds more and better loot. */
export function chestLoot(game: Game, chest: MapObject, locked: boolean): void {
  const level = locked ? 6 : 3;
  dropGold(game, level, chest.at);
  for (let i = 0; i < LOOT.chestItems + Number(locked); i++) dropRandomItem(game, level, chest.at);
}

export function barrelLoot(game: Game, barrel: MapObject): void {
  if (game.random.chance(LOOT.barrelChance)) dropGold(game, 1, barrel.at);
}
