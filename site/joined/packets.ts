/** What the hero does, as packets to the game server. `held` is the form of a button that stays down. */
import { CLIENT_PACKETS as PACKET } from "../engine/packets/client-packets.ts";
import { LEFT_HAND, NOBODY } from "../engine/packets/server-packets.ts";
import { hotkeyBinding } from "../engine/skill-hotkeys.ts";

export const packets = Object.freeze({
  walkTo: (x: number, y: number) => PACKET.walkTo.compose({ x, y }),
  walkToUnit: (type: number, guid: number) => PACKET.walkToUnit.compose({ type, guid }),
  runTo: (x: number, y: number) => PACKET.runTo.compose({ x, y }),
  runToUnit: (type: number, guid: number) => PACKET.runToUnit.compose({ type, guid }),
  leftSkillAt: (x: number, y: number, held = false) =>
    (held ? PACKET.leftSkillHeldAt : PACKET.leftSkillAt).compose({ x, y }),
  leftSkillOnUnit: (type: number, guid: number, held = false) =>
    (held ? PACKET.leftSkillHeldOnUnit : PACKET.leftSkillOnUnit).compose({ type, guid }),
  rightSkillAt: (x: number, y: number, held = false) =>
    (held ? PACKET.rightSkillHeldAt : PACKET.rightSkillAt).compose({ x, y }),
  rightSkillOnUnit: (type: number, guid: number, held = false) =>
    (held ? PACKET.rightSkillHeldOnUnit : PACKET.rightSkillOnUnit).compose({ type, guid }),
  interact: (type: number, guid: number) => PACKET.interact.compose({ type, guid }),

  pickUp: (type: number, guid: number) => PACKET.pickUp.compose({ type, guid }),
  dropCursor: (item: number) => PACKET.dropCursor.compose({ item }),
  /** page: an `ITEM_PAGE`. */
  toGrid: (item: number, x: number, y: number, page: number) => PACKET.toGrid.compose({ item, x, y, page }),
  fromGrid: (item: number) => PACKET.fromGrid.compose({ item }),
  equip: (item: number, bodyLoc: number) => PACKET.equip.compose({ item, bodyLoc }),
  swapOneForTwoHanded: (item: number, bodyLoc: number) => PACKET.swapOneForTwoHanded.compose({ item, bodyLoc }),
  unequip: (bodyLoc: number) => PACKET.unequip.compose({ bodyLoc }),
  swapWithBody: (item: number, bodyLoc: number) => PACKET.swapWithBody.compose({ item, bodyLoc }),
  swapCursorBuffer: (cursor: number, target: number, x: number, y: number) =>
    PACKET.swapCursorBuffer.compose({ cursor, target, x, y }),
  /** The point is the hero's. */
  useItem: (item: number, x: number, y: number) => PACKET.useItem.compose({ item, x, y }),
  stackItems: (cursor: number, target: number) => PACKET.stackItems.compose({ cursor, target }),
  unstackItem: (item: number) => PACKET.unstackItem.compose({ item }),
  beltPlace: (cursor: number, slot: number) => PACKET.beltPlace.compose({ cursor, slot }),
  beltLift: (item: number) => PACKET.beltLift.compose({ item }),
  beltSwap: (cursor: number, target: number) => PACKET.beltSwap.compose({ cursor, target }),
  useBeltItem: (item: number, onHireling: boolean) =>
    PACKET.useBeltItem.compose({ item, onHireling: onHireling ? 1 : 0 }),
  useOnItem: (target: number, armed: number) => PACKET.useOnItem.compose({ target, armed }),
  socketItem: (cursor: number, target: number) => PACKET.socketItem.compose({ cursor, target }),
  scrollToBook: (cursor: number, target: number) => PACKET.scrollToBook.compose({ cursor, target }),
  itemToCube: (cursor: number, target: number) => PACKET.itemToCube.compose({ cursor, target }),
  dropGold: (hero: number, amount: number) => PACKET.dropGold.compose({ hero, amount }),
  swapWeapons: () => PACKET.swapWeapons.compose({}),

  npcChatStart: (type: number, guid: number) => PACKET.npcChatStart.compose({ type, guid }),
  npcChatEnd: (type: number, guid: number) => PACKET.npcChatEnd.compose({ type, guid }),
  npcAction: (action: number, person: number, third: number) => PACKET.request.compose({ action, person, third }),

  addStat: (stat: number, count: number) => PACKET.addStat.compose({ stat, countLessOne: count - 1 }),
  addSkill: (skill: number) => PACKET.addSkill.compose({ skill }),
  selectSkill: (skill: number, left: boolean, owner = NOBODY) =>
    PACKET.selectSkill.compose({ skill: skill + (left ? LEFT_HAND : 0), owner }),
  bindHotkey: (slot: number, skill: number, left: boolean, owner = NOBODY) =>
    PACKET.bindHotkey.compose({ binding: (slot << 16) | hotkeyBinding(skill, left), owner }),
  questLogRequest: () => PACKET.questLogRequest.compose({}),
  respawn: () => PACKET.respawn.compose({}),
  enterPortal: (portal: number, level: number) => PACKET.enterPortal.compose({ portal, level }),
  filmEnd: () => PACKET.filmEnd.compose({}),
  /** Level 0 closes the menu. */
  waypoint: (object: number, level: number) => PACKET.waypoint.compose({ object, level }),
});
