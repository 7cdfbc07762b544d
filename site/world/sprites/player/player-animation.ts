/** Loads one mode of a player from the archives, for one facing and one set of equipment. */
import { PLAYER_CLASS, PLAYER_MODE } from "../../../engine/values.ts";
import type { ReadAsset } from "../../../lib/read-asset.ts";
import { cofDirection } from "../directions.ts";
import { COMPONENT, isDeathToken, type LayeredAnimation, layeredAnimation } from "../layered-animation.ts";
import { dccLayerFacing, type Layer, layoutOf } from "../sprite-files.ts";
import { playerClassInfo } from "./player-classes.ts";
import { BODY, type PlayerComposition, START_BASE } from "./player-composite.ts";
import { playerModeToken } from "./player-state.ts";

export interface PlayerLayer {
  readonly component: string;
  readonly componentId: number;
  readonly variant: string;
  readonly path: string;
  /** The shield layer of a player without a shield, which the archives may lack. */
  readonly blank?: true;
}

export interface PlayerAnimation extends LayeredAnimation {
  readonly playerClass: number;
  readonly classToken: string;
  /** The mode's two letters. */
  readonly token: string;
  readonly weaponClass: string;
  /** In the COF's order of layers. */
  readonly drawn: readonly PlayerLayer[];
}

export interface PlayerAnimationOptions {
  /** Loads the head alone; only scripts ask for it. */
  readonly headOnly?: boolean;
  /** The facing to decode; null decodes all of them, which only scripts need. */
  readonly direction64?: number | null;
  /** Null for a player who wears nothing. */
  readonly composition?: Pick<PlayerComposition, "weaponClass" | "components" | "source"> | null;
}

const WEARS_NOTHING: NonNullable<PlayerAnimationOptions["composition"]> = {
  weaponClass: "hth",
  components: START_BASE,
  source: {},
};

const layoutFile = (classToken: string, token: string, weaponClass: string) =>
  `data\\global\\CHARS\\${classToken}\\COF\\${classToken}${token}${weaponClass}.COF`;

/** Of whatever a hero does with empty hands: the engine times his moves by them, and reads each at the first one. */
export function moveLayouts(playerClass: number | null | undefined): readonly string[] {
  const { token } = playerClassInfo(playerClass);
  return Object.values(PLAYER_MODE).map((mode) => layoutFile(token, playerModeToken(mode), "HTH"));
}

/** Throws if the layout or any layer that the composition asks for is missing or damaged. */
export function loadPlayerAnimation(
  read: ReadAsset,
  classIndex: number | null | undefined,
  mode: number,
  { headOnly = false, direction64 = null, composition }: PlayerAnimationOptions = {},
): PlayerAnimation {
  const look = composition ?? WEARS_NOTHING;
  const { playerClass, token: classToken, name } = playerClassInfo(classIndex);
  const token = playerModeToken(mode);
  const weaponClass = isDeathToken(token) ? "HTH" : look.weaponClass.toUpperCase();
  const folder = `data\\global\\CHARS\\${classToken}`;
  const cof = layoutOf(read(layoutFile(classToken, token, weaponClass)));

  const loaded = new Map<number, Layer>();
  const drawn: PlayerLayer[] = [];
  /** Thrown at the end: the layers that are on their way then come together, and not one after the other. */
  const failures: unknown[] = [];
  for (const { component: componentId, weaponClass: layerClass } of cof.layerRecords) {
    const component = COMPONENT[componentId];
    const variant = look.components[componentId];
    if (!component || !variant || (headOnly && componentId !== BODY.head)) continue;
    const path = `${folder}\\${component}\\${classToken}${component}${variant}${token}${layerClass.toUpperCase()}.DCC`;
    const isOptional = componentId === BODY.shield && !look.source[componentId];
    let bytes: Uint8Array | undefined;
    try {
      bytes = read(path);
    } catch (error) {
      if (!isOptional) failures.push(error);
    }
    if (bytes) loaded.set(componentId, dccLayerFacing(bytes, direction64));
    const layer = { component, componentId, variant: variant.toLowerCase(), path: path.toLowerCase() };
    drawn.push(bytes ? layer : { ...layer, blank: true });
  }
  if (failures.length > 0) throw failures[0];
  if (loaded.size === 0)
    throw new Error(`${name} ${token}/${weaponClass} animation loaded none of its retail components`);

  const layers = layeredAnimation(cof, cofDirection(direction64, cof.directions), loaded);
  return { ...layers, playerClass, classToken, token, weaponClass: weaponClass.toLowerCase(), drawn };
}

/** The page doesn't call it. */
export const loadAmazonAnimation = (read: ReadAsset, mode: number, options?: PlayerAnimationOptions): PlayerAnimation =>
  loadPlayerAnimation(read, PLAYER_CLASS.Amazon, mode, options);
