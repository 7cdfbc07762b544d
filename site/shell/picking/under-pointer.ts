/** The units, objects, items and exits whose boxes hold a canvas point. */
import type { ItemPresentation } from "../../engine/parsers/item-presentations.ts";
import type { ObjectPresentation } from "../../engine/parsers/object-presentations.ts";
import type { SessionSnapshot, SnapshotEntity } from "../../engine/parsers/session-snapshot.ts";
import type { SessionWarp } from "../../engine/parsers/session-world.ts";
import { SESSION_UNIT_INFO } from "../../engine/records/session-world.ts";
import { UNIT_TYPE } from "../../engine/values.ts";
import { warpAtPoint } from "../../hud/area-hover-label.ts";
import {
  type CelBox,
  groundItemsUnderPointerAt,
  hostileUnitHoverHit,
  inUnitHoverBox,
  nativeObjectHoverContains,
  objectClickContains,
} from "../../joined/targets/hover-boxes.ts";
import {
  cheapest,
  hoverUnitValid,
  isPrimaryTargetEligible,
  squaredDistance,
} from "../../joined/targets/target-rules.ts";
import type { Xy } from "../../lib/scene.ts";
import type { Projection } from "../../world/terrain/projection.ts";
import { aheadOfFrame } from "../files/fetchers.ts";
import { pointerWorldExact, projection } from "../game/camera.ts";
import { clientView } from "../state/client-view.ts";
import { engineOf, type Shell } from "../state/shell.ts";

type UnitRow = SnapshotEntity & { readonly unitType: number; readonly ordinal10494_8f?: boolean };

/** Null while no world is shown. */
const liveSnapshot = (shell: Shell): SessionSnapshot | null => clientView(shell).live && shell.game.snapshot;

/** Returns the subtile under a canvas point. Every click, hover and skill rounds here, so all name the same one. */
export function pointerWorldAt(shell: Shell, x: number, y: number): Xy {
  const exact = pointerWorldExact(shell, x, y);
  return { x: Math.round(exact.x), y: Math.round(exact.y) };
}

function lastDrawnCel({ frame }: Shell, id: number): CelBox | null {
  const drawn = frame.unitDrawEvidence.find((unit) => unit.id === id);
  if (!drawn?.celWidth) return null;
  const { celXOffset, celYOffset, celWidth, celHeight } = drawn;
  return { xOffset: celXOffset ?? 0, yOffset: celYOffset ?? 0, width: celWidth, height: celHeight ?? 0 };
}

function unitBoxHit(shell: Shell, project: Projection, unit: SnapshotEntity, px: number, py: number): boolean {
  const [x, y] = project(unit.preciseX ?? unit.x + 0.5, unit.preciseY ?? unit.y + 0.5);
  const [dx, dy] = [px - Math.round(x), py - Math.round(y)];
  if (!inUnitHoverBox(dx, dy, unit.hostile)) return false;
  return !unit.hostile || hostileUnitHoverHit(dx, dy, lastDrawnCel(shell, unit.id));
}

function unitsAt(shell: Shell, px: number, py: number, accept: (unit: SnapshotEntity) => unknown): SnapshotEntity[] {
  const units = liveSnapshot(shell)?.entities.filter(accept) ?? [];
  const project = projection(shell);
  return units.filter((unit) => unitBoxHit(shell, project, unit, px, py));
}

/** Whether a monster is in the attached state; undefined when the engine doesn't tell. */
function nativeUnitState143(shell: Shell, { type, id }: SnapshotEntity): boolean | undefined {
  const engine = engineOf(shell);
  if (type !== UNIT_TYPE.monster || !engine.has("q9_session_unit_info")) return undefined;
  try {
    const address = engine.address("q9_session_unit_info", type, id);
    return address ? SESSION_UNIT_INFO.read(engine.view(address, SESSION_UNIT_INFO.size)).attached !== 0 : undefined;
  } catch {
    return undefined;
  }
}

/** Returns the townspeople and the hostiles that may be attacked, in snapshot order. */
export const unitsUnderPointer = (shell: Shell, px: number, py: number): UnitRow[] =>
  unitsAt(shell, px, py, (unit) => hoverUnitValid(unit) && (unit.npc || isPrimaryTargetEligible(unit))).map((unit) => {
    const attached = nativeUnitState143(shell, unit);
    return { ...unit, unitType: UNIT_TYPE.monster, ...(attached !== undefined && { ordinal10494_8f: attached }) };
  });

export function npcUnderPointer(shell: Shell, px: number, py: number): SnapshotEntity | null {
  const at = pointerWorldAt(shell, px, py);
  return cheapest(
    unitsAt(shell, px, py, (unit) => unit.npc),
    (npc) => squaredDistance(npc, at),
  );
}

interface ObjectTest {
  /** Use the hover box in place of the click box. */
  readonly nativeHover?: boolean;
}

export function objectsUnderPointer(shell: Shell, px: number, py: number, test: ObjectTest = {}): ObjectPresentation[] {
  const snapshot = liveSnapshot(shell);
  if (!snapshot) return [];
  const contains = test.nativeHover ? nativeObjectHoverContains : objectClickContains;
  const project = projection(shell);
  const isHit = (object: ObjectPresentation) => {
    const box = shell.chrome.objectRenderer?.measure(object);
    return contains(px, py, box, ...project(object.x, object.y));
  };
  return aheadOfFrame(shell, () => snapshot.objects.filter((object) => object.selectable && isHit(object))) ?? [];
}

/** Returns the hit object whose anchor is nearest to the point. */
export function objectUnderPointer(
  shell: Shell,
  px: number,
  py: number,
  test: ObjectTest = {},
): ObjectPresentation | null {
  const project = projection(shell);
  return cheapest(objectsUnderPointer(shell, px, py, test), (object) => {
    const [x, y] = project(object.x, object.y);
    return Math.hypot(px - x, py - y);
  });
}

export function groundItemsUnderPointer(shell: Shell, x: number, y: number): ItemPresentation[] {
  const measure = (item: ItemPresentation) => aheadOfFrame(shell, () => shell.chrome.itemRenderer?.measure(item));
  return groundItemsUnderPointerAt(shell.game.snapshot.items, x, y, projection(shell), measure);
}

/** Returns the level exit under the point. */
export function warpUnderPointer(shell: Shell, px: number, py: number): SessionWarp | null {
  const snapshot = liveSnapshot(shell);
  return snapshot && warpAtPoint(snapshot.warps, px, py, projection(shell), snapshot.level);
}
