/** The record of a joined game's last drawn frame. Clicks are resolved against it, so they hit what the player saw. */
import type { CelBox } from "../targets/hover-boxes.ts";

export interface DrawnUnit {
  readonly guid: number;
  readonly classId: number;
  readonly mode: number;
  /** Whole subtiles. */
  readonly x: number;
  readonly y: number;
  /** The canvas point under its feet. */
  readonly anchorX: number;
  readonly anchorY: number;
  /** The renderer drew a body, at this place. */
  readonly drawn: boolean;
  readonly cel: CelBox | null;
  /** The renderer's own report. */
  readonly evidence?: unknown;
}

export interface DrawnMonster extends DrawnUnit {
  /** An ally is a hireling, a pet or any other harmless creature. */
  readonly kind: "monster" | "npc" | "ally";
  /** The art code of its animation. */
  readonly code?: string | null;
}

export interface ScenePlayer {
  readonly guid: number;
  readonly name: string;
  readonly classId: number;
  readonly x: number;
  readonly y: number;
}

export interface DrawnPlayer extends DrawnUnit, ScenePlayer {
  readonly selected: false;
  readonly clientRoomLevel?: number;
  readonly direction?: number;
  readonly framePrecise?: number | null;
  readonly frameCountPrecise?: number | null;
  readonly motionActive?: boolean;
  readonly error?: string;
}

export interface SelectedPlayer extends ScenePlayer {
  readonly selected: true;
  readonly clientRoomLevel: number;
}

export interface JoinedSceneEvidence {
  readonly active: true;
  readonly player: ScenePlayer | null;
  readonly world: {
    /** From 0. */
    readonly act: number;
    readonly difficulty: number;
    readonly level: number;
    readonly revealCount: number;
  } | null;
  /** Why the hero is not drawn; "" when he is. */
  readonly playerGate: string;
  /** The hero first; the draw pass adds the other players and the monsters in draw order. */
  readonly players: (SelectedPlayer | DrawnPlayer)[];
  readonly monsters: DrawnMonster[];
  tileCount: number;
  terrainDrawn: number;
  terrainIdentity: unknown;
  camera: { readonly x: number; readonly y: number; readonly screenX: number; readonly screenY: number } | null;
  playerDrawn: boolean;
  playerRenderError: string;
  /** Why the terrain pass failed. */
  error?: string;
  bubbleError?: string;
}
