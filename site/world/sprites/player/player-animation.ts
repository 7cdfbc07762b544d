/** Loads one mode of a player from the archives, for one facing and one set of equipment. */
import { orNull } from "../../../lib/errors.ts";
import type { ReadAsset } from "../../../lib/read-asset.ts";
import { cofDirection } from "../directions.ts";
import { COMPONENT, isDeathToken, type LayeredAnimation, layeredAnimation } from "../layered-animation.ts";
import { dccLayerFacing, type Layer, layoutOf } from "../sprite-files.ts";
import { playerClassInfo } from "./player-classes.ts";
import { BODY, type PlayerComposition } from "./player-composite.ts";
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

/** Throws if the layout or any layer that the composition asks for is missing or damaged. */
export function loadPlayerAnimation(
  read: ReadAsset,
  classIndex: number | null | undefined,
  mode: number,
  { direction64, composition }: { readonly direction64: number; readonly composition: PlayerComposition },
): PlayerAnimation {
  const { playerClass, token: classToken, name } = playerClassInfo(classIndex);
  const token = playerModeToken(mode);
  const weaponClass = isDeathToken(token) ? "HTH" : composition.weaponClass.toUpperCase();
  const folder = `data\\global\\CHARS\\${classToken}`;
  const cof = layoutOf(read(`${folder}\\COF\\${classToken}${token}${weaponClass}.COF`));

  const loaded = new Map<number, Layer>();
  const drawn: PlayerLayer[] = [];
  for (const { component: componentId, weaponClass: layerClass } of cof.layerRecords) {
    const component = COMPONENT[componentId];
    const variant = composition.components[componentId];
    if (!component || !variant) continue;
    const path = `${folder}\\${component}\\${classToken}${component}${variant}${token}${layerClass.toUpperCase()}.DCC`;
    const isOptional = componentId === BODY.shield && !composition.source[componentId];
    const bytes = isOptional ? orNull(() => read(path)) : read(path);
    if (bytes) loaded.set(componentId, dccLayerFacing(bytes, direction64));
    const layer = { component, componentId, variant: variant.toLowerCase(), path: path.toLowerCase() };
    drawn.push(bytes ? layer : { ...layer, blank: true });
  }
  if (loaded.size === 0)
    throw new Error(`${name} ${token}/${weaponClass} animation loaded none of its retail components`);

  const layers = layeredAnimation(cof, cofDirection(direction64, cof.directions), loaded);
  return { ...layers, playerClass, classToken, token, weaponClass: weaponClass.toLowerCase(), drawn };
}
