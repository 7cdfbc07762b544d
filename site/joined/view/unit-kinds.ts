/**
 * Classifies the monsters and townspeople of a joined game. The snapshot, the hover plate and the cursor all use this
 * one classification, so they never disagree about who is an enemy.
 */
import { NOBODY, PET } from "../../engine/packets/server-packets.ts";
import type { RealmUnitInfo } from "../../engine/records/joined-units.ts";
import { MONSTER_TYPE_FLAG, UNIT_TYPE } from "../../engine/values.ts";
import type { JoinedMonster } from "../../online/protocol/monsters.ts";
import { isEnemy, type JoinedPick, refOf } from "../actions/pick.ts";
import type { MonsterRow } from "../tables/creatures.ts";

export const PET_HIRELING = PET.hireling;
const UNIQUE_OR_MINION = MONSTER_TYPE_FLAG.unique | MONSTER_TYPE_FLAG.minion;

export type UnitClassKind = "npc" | "monster" | "friendly" | "hireling" | "pet";

export interface RealmUnitClass {
  readonly kind: UnitClassKind;
  /** The guid of a pet's player, else 0. */
  readonly owner: number;
  readonly hostile: boolean;
  /** "monster": the life bar at the top of the screen; "npc": the bare name over the head. */
  readonly plate: "monster" | "npc";
}

interface ClassName {
  /** −1 when the class has no name. */
  readonly stringIndex: number;
  readonly label: string;
}

export interface JoinedUnitPlate extends ClassName {
  readonly kind: "unit";
  readonly id: number;
  readonly classId: number;
  readonly unitClass: UnitClassKind;
  readonly x: number;
  readonly y: number;
  // The "npc" plate.
  readonly npc?: true;
  readonly preciseX?: number;
  readonly preciseY?: number;
  // The "monster" plate.
  readonly colour?: number;
  readonly life?: number;
  /** Replaces the class's type line under the name, also when it is empty. */
  readonly line?: string;
}

export type UnitCursor =
  | { readonly kind: "hand" }
  | { readonly kind: "attack" | "talk"; readonly target: { readonly id: number; readonly type: number } };

export interface RealmUnitsOptions {
  readonly rowOf: (classId: number) => Pick<MonsterRow, "interact" | "killable" | "named"> | null;
  readonly unitInfo: (type: number, guid: number) => RealmUnitInfo | null;
  /** Whether the hero may strike that player now, and so his pets. */
  readonly hostilePlayer: (guid: number) => boolean;
  /** The HUD's rules for the plate's life bar and name colour. */
  readonly hoverLife: (unit: PlateLife) => number;
  readonly monsterNameColour: (typeFlags: number, classId: number) => number;
}

type PlateLife = { readonly type: number; readonly mode: number } & ({ hp: number; maxHp: number } | { hpPct: number });
type Unit = Pick<JoinedMonster, "guid" | "classId">;
type MonsterView = Pick<
  JoinedMonster,
  "guid" | "mode" | "hpPct" | "hp" | "hpMax" | "typeFlags" | "preciseX" | "preciseY"
>;

export type RealmUnits = ReturnType<typeof createRealmUnits>;

const monsterOf = (hit: JoinedPick | null) =>
  hit?.kind === "monster" || hit?.kind === "npc" || hit?.kind === "ally" ? hit.unit : null;

function lifeOf(view: MonsterView | undefined, drawnMode: number): PlateLife {
  const life = view?.hpMax ? { hp: view.hp ?? 0, maxHp: view.hpMax } : { hpPct: view?.hpPct ?? 0 };
  return { type: UNIT_TYPE.monster, mode: view?.mode ?? drawnMode, ...life };
}

/** The hand's shape over what a click would act on. */
function cursorContext(hit: JoinedPick | null): UnitCursor {
  if (!hit || hit.kind === "ground") return { kind: "hand" };
  const { guid: id, type } = refOf(hit);
  if (hit.kind === "npc") return { kind: "talk", target: { id, type } };
  return isEnemy(hit) ? { kind: "attack", target: { id, type } } : { kind: "hand" };
}

export function createRealmUnits({ rowOf, unitInfo, hostilePlayer, hoverLife, monsterNameColour }: RealmUnitsOptions) {
  const infoOf = ({ guid }: Unit) => unitInfo(UNIT_TYPE.monster, guid >>> 0);

  function isHostile(info: RealmUnitInfo | null): boolean {
    if (!info) return false;
    return info.rosterGuid !== NOBODY && hostilePlayer(info.rosterGuid) ? info.enemyIfHostile : info.enemy;
  }

  function classify({ classId }: Unit, info: RealmUnitInfo | null): RealmUnitClass {
    const row = rowOf(classId);
    const plate = row?.killable && row.named && !row.interact ? "monster" : "npc";
    const hostile = isHostile(info);
    if (info?.isPet) {
      return { kind: info.petType === PET_HIRELING ? "hireling" : "pet", owner: info.petOwner, hostile, plate };
    }
    if (row?.interact) return { kind: "npc", owner: 0, hostile, plate };
    return { kind: hostile ? "monster" : "friendly", owner: 0, hostile, plate };
  }

  const classOf = (unit: Unit): RealmUnitClass => classify(unit, infoOf(unit));

  /** The plate of a picked monster or townsperson; null for any other pick and for a unit without a name. */
  function hoverTarget(
    hit: JoinedPick | null,
    views: readonly MonsterView[],
    nameOf: (classId: number) => ClassName,
  ): JoinedUnitPlate | null {
    const unit = monsterOf(hit);
    if (!unit) return null;
    const { guid: id, classId, x, y } = unit;
    const info = infoOf(unit);
    const { stringIndex, label: className } = nameOf(classId);
    const label = info?.name || className;
    if (label === "") return null;

    const view = views.find(({ guid }) => guid === id);
    const { kind: unitClass, plate } = classify(unit, info);
    const common = { kind: "unit", id, classId, stringIndex, label, unitClass, x, y } as const;
    if (plate === "npc") {
      const { preciseX, preciseY } = view ?? {};
      return { ...common, npc: true, ...(preciseX !== undefined && preciseY !== undefined && { preciseX, preciseY }) };
    }
    return {
      ...common,
      colour: monsterNameColour(info?.typeFlags || (view?.typeFlags ?? 0), classId),
      life: hoverLife(lifeOf(view, unit.mode)),
      ...(info && (info.typeFlags & UNIQUE_OR_MINION) !== 0 && { line: info.line }),
    };
  }

  return { classOf, hoverTarget, cursorContext };
}
