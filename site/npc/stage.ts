/** What the NPC screen is built from, and what it asks of the stage of each mode. Points are canvas points. */

import type { ItemLines } from "../joined/item-lines.ts";
import type { ItemTable } from "../joined/tables/items.ts";
import type { Point, TargetMap } from "../lib/scene.ts";
import type { CanvasSize } from "../panel-basics/hud-origin.ts";
import type { NpcStockEntry, RealmNpcView } from "./conversation.ts";
import type { BoxArt } from "./menu/box-art.ts";
import type { MenuContent, NpcMenu } from "./menu/menu-box.ts";
import type { RealmNpc } from "./realm-npc-state.ts";
import type { ShopWindow, VendorItem } from "./shop/shop-window.ts";
import type { SpeechBox } from "./speech/speech-box.ts";

export interface NpcScreenOptions {
  /** Asked at every use: the screen outlives a game and its conversations. */
  npc(): RealmNpc;
  readonly art: BoxArt;
  readonly speech: SpeechBox;
  readonly vendor: ShopWindow;
  readonly itemTable: Pick<ItemTable, "byCode">;
  /** Its size is read at every use. */
  readonly canvas: CanvasSize;
  string(index: number): string;
  now(): number;
  nameOf(classId: number): string;
  /** An offer's name and properties. */
  describe(offer: NpcStockEntry): ItemLines;
  gold(): number;
  stashGold(): number;
  playerItems(): readonly VendorItem[];
  sell(itemId: number): void;
  holdsItem(): boolean;
  /** Hands over the item in hand, or the one that is about to be there. */
  layOnShelf(): void;
}

export interface StageFrame {
  readonly ctx: CanvasRenderingContext2D;
  readonly act: number;
  readonly pointer: Point | null;
  /** The name of the control that is held down. */
  readonly pressed: string | null;
  /** The point under the person; null when he was not drawn. */
  readonly feet: Point | null;
  readonly byFinger: boolean;
  readonly voicePlays: boolean;
  /** The line is heard and not shown. */
  readonly hideSpeech: boolean;
}

export interface Question extends MenuContent {
  yes(): unknown;
  no?(): unknown;
}

export type TargetGroup = "menu" | "hire" | "tabs" | "buttons" | "offers";

/** The operations with a boolean result return whether they took the event. */
export interface Stage {
  draw(frame: StageFrame): void;
  drawOverlay?(frame: StageFrame): void;
  press(point: Point, button: number): boolean;
  /** The press and its release were on the same control, which lies at the point. */
  click?(point: Point): void;
  hover?(point: Point): void;
  scroll?(rows: number): boolean;
  /** Without it, Escape ends the conversation. */
  escape?(): boolean;
  /** Names the control at the point, by what a press there would do; null beside all controls. */
  controlAt(point: Point): string | number | null;
  targets?(): Partial<Record<TargetGroup, TargetMap>>;
  /** The id of the shop's item under the point; 0 for none. */
  offerAt?(point: Point): number;
  readonly menu?: NpcMenu;
}

export type StageFactory = (options: NpcScreenOptions, view: RealmNpcView, ask: (question: Question) => void) => Stage;
