/** The sounds of items that fall to the ground and of items that are picked up. */

import { codeText, GOLD_CODE } from "../../engine/item-code.ts";
import { ITEM_MODE, ITEM_PAGE, UNIT_TYPE } from "../../engine/values.ts";
import { hasLanded } from "../../joined/targets/hover-boxes.ts";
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

interface ItemMemory {
  readonly item: HeardItem;
  readonly onGround: boolean;
  /** On the ground or falling to it. In a joined game an item may never leave that second mode. */
  readonly lies: boolean;
  readonly seenDropping: boolean;
  readonly dropPlayed: boolean;
}

/** An item that lay there before it came into the list. */
const FOUND = Object.freeze({ onGround: true, seenDropping: false, dropPlayed: true });

export interface ItemTick {
  readonly hero: Xy | undefined;
  readonly heroClass: number;
  /** A monster has shattered, so its items are on the ground at once. */
  readonly shattered: boolean;
  readonly remote: RemotePickups | undefined;
  /** The list before this one is old: new items have long been dropped. */
  readonly isLate: boolean;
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
  /** Null before the first list: the items that it has on the ground were there all along. */
  let known: ReadonlyMap<number, ItemMemory> | null = null;

  function soundDrop(item: HeardItem, tick: ItemTick): ItemMemory {
    const { id, classId, code, mode, invPage } = item;
    const last = known?.get(id) ?? (tick.isLate || !isNearby(item, tick) ? FOUND : undefined);
    const onGround = hasLanded(item);
    const dropping = mode === ITEM_MODE.dropping && invPage === ITEM_PAGE.none;
    const arrives = onGround && !last && known !== null;
    const putDown = onGround && last !== undefined && !last.onGround && !last.seenDropping;
    const event = { unitType: UNIT_TYPE.item, classId };
    if (!last && (dropping || arrives)) playNamed("item_flippy", { ...event, kind: "drop-flip" });
    const drop = !last?.dropPlayed && (dropping || arrives || putDown) ? drops.get(codeText(code)) : undefined;
    if (drop) play(drop.row, { ...event, kind: "drop", delay: !last && tick.shattered ? 0 : drop.delay });
    const falls = mode === ITEM_MODE.dropping;
    return {
      item,
      onGround,
      lies: onGround || dropping,
      seenDropping: falls || last?.seenDropping === true,
      dropPlayed: (onGround || falls) && (drop !== undefined || last?.dropPlayed === true),
    };
  }

  return {
    update(items: readonly HeardItem[], tick: ItemTick): void {
      const now = new Map(items.map((item) => [item.id, soundDrop(item, tick)]));
      for (const [id, { item, lies }] of known ?? []) {
        const after = now.get(id);
        // Only the hero's own items are listed when they don't lie on the ground.
        if (!lies || after?.lies || !(after || takenByHero(item, tick))) continue;
        playNamed("item_pickup", { kind: "pickup", unitType: UNIT_TYPE.player, classId: tick.heroClass });
      }
      known = now;
    },
    reset(): void {
      known = null;
    },
  };
}
