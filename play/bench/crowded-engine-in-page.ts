/** The stand-in engine, and a way for a benchmark to fill its town with people. */
import type { Family } from "../../engine/exports/exports.ts";
import { type EngineConfig, startEngine } from "../../engine/module.ts";
import { makeMonster, openSpot } from "../../engine/server/populate.ts";
import { place } from "../../engine/server/visibility.ts";

declare global {
  interface Window {
    /** Puts this many people around the hero, within the smallest view. */
    benchAddPeople(count: number): void;
  }
}

/** Subtiles between neighbours, and neighbours in a row. */
const SPACING = 2;
const ROW = 8;

const crowd: Family = ({ local }) => {
  window.benchAddPeople = (count) => {
    const { server, hero } = local.session!;
    const { game } = server;
    const kinds = [...game.units.values()].flatMap((unit) =>
      unit.kind === "monster" && unit.room?.level === hero.room?.level ? [unit.row] : [],
    );
    const offset = (index: number) => SPACING * (index - ROW / 2);
    for (let i = 0; i < count; i++) {
      const near = { x: hero.at.x + offset(i % ROW), y: hero.at.y + offset(Math.floor(i / ROW)) };
      place(game, makeMonster(game, kinds[i % kinds.length]!, {}), openSpot(game, near, 0));
    }
  };
  return {};
};

startEngine((globalThis as unknown as { Module: EngineConfig }).Module, [crowd]);
