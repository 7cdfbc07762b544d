/** What the panels ask of the server: item moves, stat and skill points, travel. Each returns whether it was sent. */
import { ITEM_PAGE, UNIT_TYPE } from "../../engine/values.ts";
import { isWholeWithin } from "../../lib/numbers.ts";
import { packets } from "../packets.ts";
import type { Emit } from "../send-gate.ts";

const LAST_STAT = 15;
const MOST_POINTS = 100;
const LAST_SKILL = 0xffff;

/** What the cursor's item can do to the item that it is put on. */
const COMBINATIONS = new Map([
  ["stack", packets.stackItems],
  ["socket", packets.socketItem],
  ["scroll", packets.scrollToBook],
  ["cube", packets.itemToCube],
]);

/** `mayMoveItem` is asked once for each item move, because asking has effects of its own. */
export function createPanelActions(emit: Emit, mayMoveItem: () => boolean) {
  const move = (packet: Uint8Array, what: string): boolean => mayMoveItem() && emit(packet, what);
  return {
    lift: (item: number) => move(packets.fromGrid(item), "lift"),
    unequip: (bodyLoc: number) => move(packets.unequip(bodyLoc), "unequip"),
    putInGrid: (item: number, x: number, y: number, page: number = ITEM_PAGE.inventory) =>
      move(packets.toGrid(item, x, y, page), "to-grid"),
    equip: (item: number, bodyLoc: number) => move(packets.equip(item, bodyLoc), "equip"),
    swapGrid: (cursor: number, item: number, x: number, y: number) =>
      move(packets.swapCursorBuffer(cursor, item, x, y), "swap-grid"),
    combine(action: string, cursor: number, item: number): boolean {
      const packet = COMBINATIONS.get(action);
      return packet !== undefined && move(packet(cursor, item), `combine-${action}`);
    },
    unstack: (item: number) => move(packets.unstackItem(item), "unstack"),
    /** `armed` is the scroll or tome in use; the same id twice cancels. */
    useOnItem: (target: number, armed: number) => move(packets.useOnItem(target, armed), "use-on-item"),
    swapBody: (item: number, bodyLoc: number) => move(packets.swapWithBody(item, bodyLoc), "swap-body"),
    dropCursor: (item: number) => move(packets.dropCursor(item), "drop"),

    swapWeapons: () => emit(packets.swapWeapons(), "swap-weapons"),
    dropGold: (hero: number, amount: number) => amount > 0 && emit(packets.dropGold(hero, amount), "drop-gold"),
    addStat: (stat: number, count = 1) =>
      isWholeWithin(stat, 0, LAST_STAT) &&
      isWholeWithin(count, 1, MOST_POINTS) &&
      emit(packets.addStat(stat, count), "add-stat"),
    addSkill: (skill: number) => isWholeWithin(skill, 0, LAST_SKILL) && emit(packets.addSkill(skill), "add-skill"),
    respawn: () => emit(packets.respawn(), "respawn"),
    filmEnd: () => emit(packets.filmEnd(), "film-end"),
    questLogOpened: () => emit(packets.questLogRequest(), "quest-log"),
    waypoint: (object: number, level: number) => emit(packets.waypoint(object, level), "waypoint"),
    enterPortal: (portal: number, level: number) => emit(packets.enterPortal(portal, level), "portal"),
    npcChatEnd: (guid: number) => emit(packets.npcChatEnd(UNIT_TYPE.monster, guid), "npc-end"),
  };
}
