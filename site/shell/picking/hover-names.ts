/** The name plates of the things that the pointer can hover. A thing without a name gets none. */

import { codeText } from "../../engine/item-code.ts";
import { STAT } from "../../engine/packets/server-packets.ts";
import type { ItemPresentation } from "../../engine/parsers/item-presentations.ts";
import type { ObjectPresentation } from "../../engine/parsers/object-presentations.ts";
import type { SnapshotEntity } from "../../engine/parsers/session-snapshot.ts";
import { NO_STAT, UNIT_TYPE } from "../../engine/values.ts";
import { areaEntranceLabel } from "../../hud/area-hover-label.ts";
import { hoverLife, monsterNameColour } from "../../hud/hover-lifebar.ts";
import type { ItemHover, ObjectHover, UnitHover, WarpHover } from "../../hud/hover-target.ts";
import { objectNameFor, objectPortalLabel, objectRetailName, STR_LOCKED_CHEST } from "../../hud/object-hover-label.ts";
import { engineLevelName } from "../game/hero-reads.ts";
import { itemName } from "../items/item-tips.ts";
import { engineOf, gameText, type Shell } from "../state/shell.ts";
import { warpUnderPointer } from "./under-pointer.ts";

/** Life counts in 1/256 points. */
const LIFE_SHIFT = 8;

/** Returns a monster's life as the engine's session has it, or null. */
export function sessionHp(shell: Shell, id: number): { hp: number; maxHp: number; hpPct: number } | null {
  const stat = (which: number) => engineOf(shell).call("q9_session_unit_stat", UNIT_TYPE.monster, id, which, 0);
  const [hp, maxHp] = [stat(STAT.life), stat(STAT.lifeMax)];
  if (hp === NO_STAT || maxHp >> LIFE_SHIFT < 1) return null;
  return { hp, maxHp, hpPct: Math.trunc(((hp >> LIFE_SHIFT) * 100) / (maxHp >> LIFE_SHIFT)) };
}

function namedUnit(shell: Shell, { id, classId, x, y }: SnapshotEntity): UnitHover | null {
  const stringIndex = engineOf(shell).call("q9_monster_name_str", classId);
  const label = stringIndex >= 0 ? gameText(shell, stringIndex) : "";
  return label ? { kind: "unit", id, classId, stringIndex, label, x, y } : null;
}

export function hostileHover(shell: Shell, unit: SnapshotEntity): UnitHover | null {
  const plate = namedUnit(shell, unit);
  if (!plate) return null;
  const seen = shell.joined.realmMonsterViews.find(({ guid }) => guid === unit.id);
  const { mode, flags = 0 } = unit;
  const life = hoverLife({
    type: UNIT_TYPE.monster,
    mode,
    flags,
    hpPct: seen?.hpPct ?? 0,
    ...sessionHp(shell, unit.id),
  });
  return { ...plate, colour: monsterNameColour(seen?.typeFlags ?? 0), life };
}

export function npcHover(shell: Shell, unit: SnapshotEntity): UnitHover | null {
  const plate = namedUnit(shell, unit);
  return plate && { ...plate, npc: true, preciseX: unit.preciseX, preciseY: unit.preciseY };
}

export function groundItemHover(shell: Shell, item: ItemPresentation): ItemHover {
  const { id, classId, x, y } = item;
  const code = codeText(item.code);
  const { name, quality, flags } = itemName(shell, item);
  return { kind: "item", id, classId, code, label: name, quality, flags, x, y };
}

export function objectHoverTarget(shell: Shell, object: ObjectPresentation): ObjectHover | null {
  const { id, classId, token, locked, portalLevel, x, y } = object;
  const name = objectNameFor(object, objectRetailName(engineOf(shell), classId), gameText(shell, STR_LOCKED_CHEST));
  const label = objectPortalLabel(name, portalLevel ? engineLevelName(shell, portalLevel) : "");
  return label ? { kind: "object", id, classId, token, label, locked, x, y } : null;
}

/** Returns the plate of the level entrance under a canvas point. */
export function entranceHover(shell: Shell, x: number, y: number): WarpHover | null {
  const warp = warpUnderPointer(shell, x, y);
  return warp && areaEntranceLabel(warp, engineLevelName(shell, warp.destinationLevel));
}
