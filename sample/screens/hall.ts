/** The walls of the hall that screens are written on: the cards of the characters, the credits, the online lobby. */
import { within } from "../art/carving.ts";
import { smooth } from "../art/easing.ts";
import type { Ground } from "../art/moonlight.ts";
import type { Painting } from "../art/painting.ts";
import { board, type Carving, paintWall, withinArch } from "./wall.ts";

/** The cards: their first corner, their size and their pitch. */
const CARDS = { left: 37, top: 86, width: 272, height: 93, across: 272, down: 95 };

/** Eight slabs, each with a niche for the hero and a polished face for what is written. */
function card(u: number, v: number): Carving | undefined {
  const column = Math.floor((u - CARDS.left) / CARDS.across);
  const row = Math.floor((v - CARDS.top) / CARDS.down);
  if (column < 0 || column > 1 || row < 0 || row > 3) return undefined;
  const x = u - CARDS.left - column * CARDS.across;
  const y = v - CARDS.top - row * CARDS.down;
  const niche = withinArch(x, y, 31, 24, 9, 84);
  if (niche > 0) return { high: -3 - 15 * smooth(0, 3, niche), polish: 0 };
  if (niche > -4) return { high: 8.5, polish: 0 };
  const face = within(x, y, 66, 10, CARDS.width - 12, 83);
  if (face > 0) return { high: 1 - 3 * smooth(0, 2, face), polish: smooth(0, 6, face) };
  return { high: 5 * smooth(0, 3, Math.max(0, within(x, y, 1, 1, CARDS.width - 2, CARDS.height - 2))), polish: 0 };
}

/** The tablet for the chosen name. */
function tablet(u: number, v: number): Carving | undefined {
  const inner = within(u, v, 60, 24, 576, 74);
  if (inner < 0) return undefined;
  return { high: 6 * smooth(0, 3, inner) - 5 * smooth(6, 9, inner), polish: 0.8 * smooth(6, 12, inner) };
}

/** Where characters are chosen. */
export const paintCards = (ground: Ground): Painting =>
  paintWall(ground, {
    seed: 51,
    light: { u: 728, v: 268, high: 58, reach: 300, strength: 1.7 },
    brazier: true,
    pillars: [-1, 609, 847],
    alcoves: [-120, 728, 966],
    carve: (u, v) => card(u, v) ?? tablet(u, v),
  });

/** A tall slab between two pillars; embers glow below it. */
export const paintCredits = (ground: Ground): Painting =>
  paintWall(ground, {
    seed: 111,
    light: { u: 400, v: 690, high: 70, reach: 240, strength: 1.2 },
    brazier: false,
    pillars: [-28, 84, 716, 828],
    alcoves: [-130, 930],
    carve: (u, v) => board(u, v, 140, -40, 660, 640),
  });

type Board = readonly [left: number, top: number, right: number, bottom: number];

/** The lobby's rooms share their wall outside the frame, where one painting serves both. */
const paintLobby = (ground: Ground, boards: readonly Board[]): Painting =>
  paintWall(ground, {
    seed: 121,
    light: { u: 872, v: 268, high: 64, reach: 330, strength: 1.9 },
    brazier: true,
    pillars: [-18, 818, 926],
    alcoves: [-118, 872],
    carve(u, v) {
      for (const edges of boards) {
        const carving = board(u, v, ...edges);
        if (carving) return carving;
      }
      return undefined;
    },
  });

/** Talk on the left, a list on the right, below them a shelf for the people of the channel. */
export const paintChat = (ground: Ground): Painting =>
  paintLobby(ground, [
    [28, 30, 528, 392],
    [556, 30, 772, 392],
    [28, 418, 772, 518],
  ]);

/** One wide board for news, a smaller one for the hero. */
export const paintWaitingRoom = (ground: Ground): Painting =>
  paintLobby(ground, [
    [28, 30, 264, 518],
    [292, 30, 772, 518],
  ]);

export const paintAddress = (ground: Ground): Painting => paintLobby(ground, [[236, 22, 564, 300]]);
