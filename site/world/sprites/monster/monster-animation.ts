/** Finds and loads the layout and layers of a monster's current mode. */
import type { MonsterActor } from "../../../engine/parsers/monster-animations.ts";
import { isDeadMonsterMode, MONSTER_MODE } from "../../../engine/values.ts";
import type { CofLayer } from "../../../formats/cof.ts";
import type { Extent } from "../../../formats/dcc-direction.ts";
import { orNull } from "../../../lib/errors.ts";
import type { ReadAsset } from "../../../lib/read-asset.ts";
import { cofDirection, dccDirection } from "../directions.ts";
import { COMPONENT, type LayeredAnimation, layeredAnimation } from "../layered-animation.ts";
import { dc6AsDcc, dccLayerFacing, type Layer, layoutOf } from "../sprite-files.ts";

/** A monster's animation record; without `gameFrame` a corpse has no clock of its own. */
export type DrawnMonster = Omit<MonsterActor, "gameFrame"> & { readonly gameFrame?: number };

export interface DrawnComponent {
  readonly slot: number;
  readonly requestedVariant: string;
  readonly container: "DCC" | "DC6";
  readonly direction: number;
  readonly directions: number;
}

export interface LoadedMonster extends LayeredAnimation {
  /** The mode's two letters. */
  readonly token: string;
  /** Around all frames, measured from the anchor; null if all layers are DC6 sheets. */
  readonly animBox: Extent | null;
  readonly drawnComponents: readonly DrawnComponent[];
}

const MODE_TOKENS = Object.keys(MONSTER_MODE);
const WEAPON_CLASSES = ["HTH", "1HS", "1HT", "2HS", "2HT"];

/** Knockback has no art of its own. */
const monsterModeToken = (mode: number): string =>
  Math.trunc(mode) === MONSTER_MODE.KB ? "GH" : (MODE_TOKENS[Math.trunc(mode)] ?? "NU");

/** Mode and weapon class in the name of the layout that the engine gives, such as "GH1HS"; else "". */
function engineLayoutName({ code, cofPath }: DrawnMonster): string {
  const name = cofPath?.toUpperCase().match(/\\COF\\([^\\]+)\.COF$/)?.[1];
  return name?.startsWith(code.toUpperCase()) ? name.slice(code.length) : "";
}

/** The mode's token, and the weapon classes under which its layout may be stored. */
function layoutCandidates(actor: DrawnMonster): { token: string; classes: readonly string[] } {
  const named = engineLayoutName(actor);
  if (named) return { token: named.slice(0, 2), classes: [named.slice(2)] };
  const mode = actor.mode === MONSTER_MODE.SQ && actor.hasAnimSequence ? actor.seqMode : actor.mode;
  const token = monsterModeToken(mode);
  if (isDeadMonsterMode(actor.mode)) return { token, classes: ["HTH"] };
  const attackClass = actor.baseWeaponClass ?? "";
  const attacks = mode === MONSTER_MODE.A1 || mode === MONSTER_MODE.A2;
  return { token, classes: attacks && /^[A-Z0-9]{1,4}$/.test(attackClass) ? [attackClass] : WEAPON_CLASSES };
}

function findLayout(read: ReadAsset, actor: DrawnMonster) {
  const { code } = actor;
  const { token, classes } = layoutCandidates(actor);
  for (const weaponClass of classes) {
    const cof = orNull(() => layoutOf(read(`data\\global\\MONSTERS\\${code}\\COF\\${code}${token}${weaponClass}.COF`)));
    if (cof) return { cof, token, weaponClass };
  }
  throw new Error(`no retail COF for monster ${code} ${token}`);
}

/** A layer's file below `data\global`, without extension; null if the monster doesn't have that layer. */
export function monsterLayerName({ code, components }: DrawnMonster, token: string, record: CofLayer): string | null {
  const component = COMPONENT[record.component];
  const variant = components[record.component];
  if (!component || !variant) return null;
  return `MONSTERS\\${code}\\${component}\\${code}${component}${variant}${token}${record.weaponClass.toUpperCase()}`;
}

function loadLayer(read: ReadAsset, name: string, facing: number): Layer | null {
  const dcc = orNull(() => dccLayerFacing(read(`data\\global\\${name}.DCC`), facing));
  if (dcc) return dcc;
  const art = orNull(() => dc6AsDcc(read(`data\\global\\${name}.DC6`)));
  return art && { art, block: dccDirection(facing, art.directions) };
}

function monsterAnimationBox(layers: Iterable<Layer>): Extent | null {
  const boxes = [...layers].flatMap(({ art, block }) => art.directionRecords[block]?.box ?? []);
  if (boxes.length === 0) return null;
  return {
    minX: Math.min(...boxes.map((box) => box.minX)),
    minY: Math.min(...boxes.map((box) => box.minY)),
    maxX: Math.max(...boxes.map((box) => box.maxX)),
    maxY: Math.max(...boxes.map((box) => box.maxY)),
  };
}

/** A layer that is missing or damaged is left out; throws if there is no layout, or no layer at all. */
export function loadMonsterAnimation(read: ReadAsset, actor: DrawnMonster): LoadedMonster {
  const { code, direction } = actor;
  if (!/^[!-~]{2,4}$/.test(code)) throw new Error(`invalid monster code ${code}`);
  const { cof, token, weaponClass } = findLayout(read, actor);

  const loaded = new Map<number, Layer>();
  for (const record of cof.layerRecords) {
    const name = monsterLayerName(actor, token, record);
    const layer = name && loadLayer(read, name, direction);
    if (layer) loaded.set(record.component, layer);
  }
  if (loaded.size === 0) throw new Error(`no retail DCC components for monster ${code} ${token}/${weaponClass}`);

  return {
    ...layeredAnimation(cof, cofDirection(direction, cof.directions), loaded),
    token,
    animBox: monsterAnimationBox(loaded.values()),
    drawnComponents: [...loaded].map(([slot, { art, block }]) => ({
      slot,
      requestedVariant: actor.components[slot] ?? "",
      container: art.container ?? "DCC",
      direction: block,
      directions: art.directions,
    })),
  };
}
