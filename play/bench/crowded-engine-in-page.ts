/** The stand-in engine, and ways for a benchmark to fill its town with people and things. */
import type { Family } from "../../engine/exports/exports.ts";
import { type EngineConfig, startEngine } from "../../engine/module.ts";
import { dropItem } from "../../engine/server/items/inventory.ts";
import { enchanted, makeItem, randomItem } from "../../engine/server/items/item-generation.ts";
import { makeMonster, openSpot } from "../../engine/server/populate.ts";
import { place } from "../../engine/server/visibility.ts";

declare global {
  interface Window {
    /** Puts this many people around the hero, within the smallest view. */
    benchAddPeople(count: number): void;
    /** Drops this many enchanted items there. */
    benchDropItems(count: number): void;
  }
}

const ITEM_LEVEL = 10;

/** Subtiles between neighbours, and neighbours in a row. */
const SPACING = 2;
const ROW = 8;

const crowd: Family = ({ local }) => {
  const offset = (index: number) => SPACING * (index - ROW / 2);
  const nearHero = (at: { x: number; y: number }, i: number) => ({
    x: at.x + offset(i % ROW),
    y: at.y + offset(Math.floor(i / ROW) % ROW),
  });
  window.benchDropItems = (count) => {
    const { server, hero } = local.session!;
    const { game } = server;
    const { tables, random } = game;
    for (let i = 0; i < count; i++) {
      const bits = enchanted(randomItem(ITEM_LEVEL, tables, random), ITEM_LEVEL, tables, random);
      dropItem(game, makeItem(game, bits), nearHero(hero.at, i));
    }
  };
  window.benchAddPeople = (count) => {
    const { server, hero } = local.session!;
    const { game } = server;
    const kinds = [...game.units.values()].flatMap((unit) =>
      unit.kind === "monster" && unit.room?.level === hero.room?.level ? [unit.row] : [],
    );
    for (let i = 0; i < count; i++) {
      place(game, makeMonster(game, kinds[i % kinds.length]!, {}), openSpot(game, nearHero(hero.at, i), 0));
    }
  };
  return {};
};

startEngine((globalThis as unknown as { Module: EngineConfig }).Module, [crowd]);
