/** Loads the layout and layers of a map object's current mode. */
import type { ObjectPresentation } from "../../../engine/parsers/object-presentations.ts";
import { OBJECT_MODE } from "../../../engine/values.ts";
import type { Cof, CofLayer } from "../../../formats/cof.ts";
import { orNull } from "../../../lib/errors.ts";
import type { ReadAsset } from "../../../lib/read-asset.ts";
import { dccDirection } from "../directions.ts";
import { COMPONENT, type LayeredAnimation, layeredAnimation } from "../layered-animation.ts";
import { dc6AsDcc, dccLayer, type Layer, layoutOf } from "../sprite-files.ts";

/** What selects an object's files. */
export type ObjectArt = Pick<ObjectPresentation, "token" | "mode" | "componentMask">;

const MODE_TOKENS = Object.keys(OBJECT_MODE);

/** The layer files of these two waypoints are all zeros in the archives; they borrow those of similar ones. */
const STAND_IN: ReadonlyMap<string, string> = new Map([
  ["yy", "wp"],
  ["8y", "5a"],
]);

export const objectModeToken = (mode: number): string => MODE_TOKENS[mode] ?? "NU";

export const readObjectLayout = (read: ReadAsset, { token, mode }: ObjectArt): Cof =>
  layoutOf(read(`data\\global\\OBJECTS\\${token}\\COF\\${token}${objectModeToken(mode)}HTH.COF`));

export const selectedLayers = (cof: Cof, { componentMask }: ObjectArt): CofLayer[] =>
  cof.layerRecords.filter(({ component }) => component < COMPONENT.length && componentMask & (1 << component));

/** A layer's file below `data\global`, without extension. */
export function objectLayerName({ token, mode }: ObjectArt, record: CofLayer): string {
  const component = COMPONENT[record.component];
  return `OBJECTS\\${token}\\${component}\\${token}${component}LIT${objectModeToken(mode)}${record.weaponClass.toUpperCase()}`;
}

export const objectLayerFile = (object: ObjectArt, record: CofLayer, extension: "DCC" | "DC6"): string =>
  `data\\global\\${objectLayerName(object, record)}.${extension}`;

function loadLayer(read: ReadAsset, object: ObjectArt, record: CofLayer, block: number): Layer | null {
  const fromDcc = (token: string | undefined) =>
    token ? orNull(() => dccLayer(read(objectLayerFile({ ...object, token }, record, "DCC")), block)) : null;
  const fromDc6 = () => orNull(() => ({ art: dc6AsDcc(read(objectLayerFile(object, record, "DC6"))), block }));
  return fromDcc(object.token) ?? fromDcc(STAND_IN.get(object.token.toLowerCase())) ?? fromDc6();
}

/** A layer that is missing or damaged is left out; throws if there is no layout, or no layer at all. */
export function loadObjectAnimation(read: ReadAsset, object: ObjectArt, facing: number): LayeredAnimation {
  const cof = readObjectLayout(read, object);
  // Unlike a unit, an object uses one index for both the layer order and the direction block.
  const direction = dccDirection(facing, cof.directions);
  const loaded = new Map<number, Layer>();
  for (const record of selectedLayers(cof, object)) {
    const layer = loadLayer(read, object, record, direction);
    if (layer) loaded.set(record.component, layer);
  }
  if (loaded.size === 0) throw new Error("no DCC components");
  return layeredAnimation(cof, direction, loaded);
}
