/** The sounds of items that fall to the ground and of items that are picked up. */

import { codeText, GOLD_CODE } from "../../engine/item-code.ts";
import { UNIT_TYPE } from "../../engine/values.ts";
import { isGroundItem } from "../../joined/targets/hover-boxes.ts";
import type { Xy } from "../../lib/scene.ts";
import type { SoundPlayEvent } from "../sound-requests.ts";
import type { DropSound, PlayRow } from "./trigger-tables.ts";

/** In subtiles, well beyond the screen. An item that appears or vanishes farther from the hero was there, or still is. */
const NEARBY = 40;

export interface HeardItem extends Xy {
  readonly id: number;
  readonly classId: number;
  readonly code: string | number;
  readonly mode: number;
  readonly invPage: number;
}

/** In a remote game other players take items too; this tells the hero's own pickups from theirs. */
export interface RemotePickups {
  readonly cursorId: number;
  readonly goldGained: boolean;
}

export interface ItemTick {
  readonly hero: Xy | undefined;
  readonly heroClass: number;
  /** A monster has shattered, so its items are on the ground at once. */
  readonly shattered: boolean;
  readonly remote: RemotePickups | undefined;
}

export interface ItemSoundOptions {
  readonly drops: ReadonlyMap<string, DropSound>;
  readonly play: PlayRow;
  playNamed(name: string, event: SoundPlayEvent): void;
}

const isNearby = ({ x, y }: HeardItem, { hero }: ItemTick): boolean =>
  !hero || Math.hypot(x - hero.x, y - hero.y) <= NEARBY;

function takenByHero(item: HeardItem, tick: ItemTick): boolean {
  const { remote } = tick;
  if (!remote) return isNearby(item, tick);
  return item.id === remote.cursorId || (remote.goldGained && codeText(item.code) === GOLD_CODE);
}

export function createItemSounds({ drops, play, playNamed }: ItemSoundOptions) {
  /** The last list. Null before the first: what lies on the ground then was there all along. */
  let known: ReadonlyMap<number, HeardItem> | null = null;

  function soundDrop(item: HeardItem, last: HeardItem | undefined, tick: ItemTick): void {
    const { classId, code } = item;
    if (!isGroundItem(item) || (last ? isGroundItem(last) : !isNearby(item, tick))) return;
    const event = { unitType: UNIT_TYPE.item, classId };
    if (!last) playNamed("item_flippy", { ...event, kind: "drop-flip" });
    const drop = drops.get(codeText(code));
    if (drop) play(drop.row, { ...event, kind: "drop", delay: !last && tick.shattered ? 0 : drop.delay });
  }

  function soundPickup(last: HeardItem, item: HeardItem | undefined, tick: ItemTick): void {
    // Only the hero's own items are listed when they don't lie on the ground.
    if (!isGroundItem(last) || (item ? isGroundItem(item) : !takenByHero(last, tick))) return;
    playNamed("item_pickup", { kind: "pickup", unitType: UNIT_TYPE.player, classId: tick.heroClass });
  }

  return {
    update(items: readonly HeardItem[], tick: ItemTick): void {
      const before = known;
      const now = new Map(items.map((item) => [item.id, item]));
      known = now;
      if (!before) return;
      for (const [id, item] of now) soundDrop(item, before.get(id), tick);
      for (const [id, last] of before) soundPickup(last, now.get(id), tick);
    },
    reset(): void {
      known = null;
    },
  };
}
