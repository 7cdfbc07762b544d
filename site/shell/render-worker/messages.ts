/** The messages between the page and the render worker. */
import type { DrawRecord } from "../../drawing/drawlist.ts";
import type { ItemPresentation } from "../../engine/parsers/item-presentations.ts";
import type { PanelPlan } from "../../hud/control-panel.ts";
import type { HoverTarget } from "../../hud/hover-target.ts";
import type { PlayerRenderSource } from "../../joined/realm-player-state.ts";
import type { Xy } from "../../lib/scene.ts";
import type { UnitEffect } from "../../world/effects/skill-fx.ts";
import type { RainLine } from "../../world/weather/weather-drops.ts";
import type { BeltPlan } from "../hud/belt-plan.ts";
import type { WorkerEvidence } from "../state/render-wire.ts";
import type { Scene } from "../world/terrain-and-rain.ts";
import type { FramePack, TerrainPack } from "./frame-pack.ts";

/** The rest of a frame. The worker has no engine, so this includes every answer that a draw needs from it. */
export interface FrameMeta {
  readonly playerId: number;
  readonly act: number;
  readonly tick: number;
  readonly width: number;
  readonly height: number;
  /** The camera's world point, and its canvas column. */
  readonly player: Xy;
  readonly viewCX: number;
  readonly palettePath: string;
  readonly localPlayer: PlayerRenderSource;
  readonly heroFx: readonly UnitEffect[];
  /** The cel file of each missile class in the frame. */
  readonly missileCels: ReadonlyMap<number, string>;
  /** The items on the ground. */
  readonly items: readonly ItemPresentation[];
  readonly hover: HoverTarget | null;
  /** The townspeople who have something to say. */
  readonly speechIds: readonly number[];
  /** The engine's draw order for each sprite, in the order of `worldSprites`. */
  readonly order: readonly { readonly rank: number; readonly floor: boolean }[];
  /** The result of `floorSubmitFlags`; null when the engine has no floor test. */
  readonly floorVisible: Uint8Array | null;
  readonly weather: Pick<Scene, "rain" | "ticks" | "nearFeed"> & { readonly drops: readonly RainLine[] | null };
  readonly hud: { readonly panel: PanelPlan | null; readonly belt: BeltPlan | null };
}

export interface PackedFrame extends FramePack {
  readonly meta: FrameMeta;
}

export interface InitMessage {
  readonly type: "init";
  readonly width: number;
  readonly height: number;
  /** The memory of the file channel. */
  readonly sync?: SharedArrayBuffer | undefined;
  /** The page's world layer. Without it the worker draws into a canvas that nobody sees. */
  readonly canvas?: OffscreenCanvas | undefined;
}

export interface FrameMessage {
  readonly type: "frame";
  readonly seq: number;
  readonly packed: PackedFrame | (TerrainPack & Pick<PackedFrame, "meta">);
  /** The reply is to carry the frame's draw log. */
  readonly wantList: boolean;
}

export type ToWorker =
  | InitMessage
  | FrameMessage
  | { readonly type: "resize"; readonly width: number; readonly height: number }
  /** Null for a file that the archives lack. */
  | { readonly type: "files"; readonly files: readonly (readonly [path: string, bytes: Uint8Array | null])[] }
  | { readonly type: "close" };

export interface DrawListMessage {
  readonly type: "drawlist";
  readonly seq: number;
  readonly list: readonly DrawRecord[] | null;
  readonly evidence: WorkerEvidence | null;
  /** The frame read a file that had not arrived. */
  readonly incomplete: boolean;
}

export type FromWorker =
  | DrawListMessage
  /** With `sync`, the number of a request on the file channel: the worker is blocked until its one path is served. */
  | { readonly type: "need"; readonly paths: readonly string[]; readonly sync?: number }
  | { readonly type: "error"; readonly seq: number | undefined; readonly message: string };
