/**
 * COF layouts: which layers an animation of a unit has, and in what order each of its frames draws
 * them; and the picture that the layers' frames make together.
 */

import { getOrCreate, type Store, serialOf, weakStore } from "../lib/memo.ts";
import { record, u8, viewOf } from "../lib/record.ts";
import { frameTop, MAX_BOX_PIXELS } from "./dcc-direction.ts";

export interface CofLayer {
  readonly component: number;
  readonly shadow: number;
  readonly selectable: boolean;
  readonly transparent: boolean;
  readonly drawEffect: number;
  readonly weaponClass: string;
}

export interface Cof {
  readonly layers: number;
  readonly framesPerDirection: number;
  readonly directions: number;
  /** 1/256 frames an animation tick. */
  readonly speed: number;
  readonly layerRecords: readonly CofLayer[];
  /** One byte a frame. */
  readonly events: Uint8Array;
  /** By direction and frame: the components in drawing order. */
  readonly priority: readonly (readonly (readonly number[])[])[];
}

const HEADER = record(28, { layers: u8(0), framesPerDirection: u8(1), directions: u8(2), speed: u8(24) });
const LAYER = record(9, { component: u8(0), shadow: u8(1), selectable: u8(2), transparent: u8(3), drawEffect: u8(4) });
const WEAPON_CLASS_AT = 5;

/** Data cached for a decoded layout, released with it. */
interface Notes {
  readonly layerOf: ReadonlyMap<number, CofLayer>;
  /** By their bottom layer, for as long as somebody shows them. */
  readonly compositions: WeakMap<LayerAnimation, Store<string, CofComposition>>;
}
const notesOf = new WeakMap<Cof, Notes>();

export function decodeCof(input: Uint8Array): Cof {
  if (!(input instanceof Uint8Array)) throw new TypeError("COF input must be bytes");
  if (input.length < HEADER.size) throw new RangeError("truncated COF header");
  const view = viewOf(input);
  const header = HEADER.read(view);
  const { layers, framesPerDirection, directions } = header;
  if (layers === 0 || framesPerDirection === 0 || directions === 0) {
    throw new RangeError(`invalid COF dimensions ${layers}x${framesPerDirection}x${directions}`);
  }
  const eventsAt = HEADER.size + LAYER.size * layers;
  const priorityAt = eventsAt + framesPerDirection;
  const size = priorityAt + layers * framesPerDirection * directions;
  if (input.length !== size) {
    throw new RangeError(`COF size ${input.length} does not match layout size ${size}`);
  }

  const layerRecords = Array.from({ length: layers }, (_, i): CofLayer => {
    const at = HEADER.size + i * LAYER.size;
    const layer = LAYER.read(view, at);
    const weaponClass = String.fromCharCode(...input.subarray(at + WEAPON_CLASS_AT, at + LAYER.size)).split(
      "\0",
      1,
    )[0]!;
    if (!/^[ -~]*$/.test(weaponClass)) throw new RangeError(`invalid COF layer ${i} weapon class`);
    return { ...layer, selectable: layer.selectable !== 0, transparent: layer.transparent !== 0, weaponClass };
  });
  const layerOf = new Map([...layerRecords].reverse().map((layer) => [layer.component, layer]));

  const priority = Array.from({ length: directions }, (_, direction) =>
    Array.from({ length: framesPerDirection }, (_, frame) => {
      const at = priorityAt + (direction * framesPerDirection + frame) * layers;
      return [...input.subarray(at, at + layers)];
    }),
  );
  for (const component of input.subarray(priorityAt)) {
    if (!layerOf.has(component)) throw new RangeError(`COF priority references absent component ${component}`);
  }

  const cof = { ...header, layerRecords, events: input.slice(eventsAt, priorityAt), priority };
  notesOf.set(cof, { layerOf, compositions: new WeakMap() });
  return cof;
}

/** The component's first layer. */
export function cofLayerRecord(cof: Cof | null | undefined, component: number): CofLayer | undefined {
  const notes = cof && notesOf.get(cof);
  return notes ? notes.layerOf.get(component) : cof?.layerRecords.find((layer) => layer.component === component);
}

/** A picture of palette indices, top row first, and where it lies around the unit's anchor. */
export interface LayerFrame {
  readonly xOffset: number;
  /** The top row of a bottom-up frame, the bottom row of any other. */
  readonly yOffset: number;
  readonly width: number;
  readonly height: number;
  readonly bottomUp: boolean;
  readonly indexed: Uint8Array;
  readonly opaque: Uint8Array;
}

/** One layer's animation: a DCC, or whatever else is given this shape. */
export interface LayerAnimation {
  readonly directions: number;
  readonly framesPerDirection: number;
  readonly directionRecords: readonly ({ readonly frames: readonly LayerFrame[] } | null)[];
}

/** A value for each component: a list, a plain object or a `Map`. */
type ByComponent<T> =
  ReadonlyMap<number, T | null | undefined> | { readonly [component: number]: T | null | undefined };

const isMap = <T>(table: ByComponent<T>): table is ReadonlyMap<number, T | null | undefined> => table instanceof Map;
const entryOf = <T>(table: ByComponent<T>, component: number) =>
  isMap(table) ? table.get(component) : table[component];

/** A component without an entry is not drawn. */
export type LayerAnimations = ByComponent<LayerAnimation>;

/** One direction for all layers, or one for each component, 0 where none is given. */
export type LayerDirections = number | ByComponent<number>;

/** Shared between all who hold it. Its `yOffset` is always the top row. */
export type CofComposition = LayerFrame;

/**
 * One frame of a unit out of its layers. `directionKey` spares the making of a key for a table of layer
 * directions: "component.direction", by ascending component, with commas between.
 */
export function composeCofFrame(
  cof: Cof | null | undefined,
  direction: number,
  frame: number,
  components: LayerAnimations,
  layerDirections: LayerDirections = direction,
  directionKey?: string,
): CofComposition {
  const drawn = cof?.priority[direction]?.[frame];
  if (!drawn) throw new RangeError("COF composition frame is outside the animation grid");
  const compositions = notesOf.get(cof)?.compositions;
  if (!compositions) return compose(drawn, frame, components, layerDirections);

  let key = `${direction}:${directionKey ?? keyOf(layerDirections)}:${frame}`;
  let bottom: LayerAnimation | undefined;
  for (const component of drawn) {
    const animation = entryOf(components, component);
    if (!animation) continue;
    bottom ??= animation;
    key += `,${component}=${serialOf(animation)}`;
  }
  if (!bottom) return NOTHING;
  const shown = getOrCreate(compositions, bottom, weakStore);
  return getOrCreate(shown, key, () => compose(drawn, frame, components, layerDirections));
}

function keyOf(directions: LayerDirections): string {
  if (typeof directions === "number") return String(directions);
  // An object lists whole-number keys in ascending order by itself.
  const entries = isMap(directions) ? [...directions].sort(([a], [b]) => a - b) : Object.entries(directions);
  return entries.map(([component, direction]) => `${component}.${direction}`).join(",");
}

const NOTHING: CofComposition = {
  xOffset: 0,
  yOffset: 0,
  width: 0,
  height: 0,
  bottomUp: false,
  indexed: new Uint8Array(0),
  opaque: new Uint8Array(0),
};

function compose(
  drawn: readonly number[],
  frame: number,
  components: LayerAnimations,
  layerDirections: LayerDirections,
): CofComposition {
  const frames = drawn.flatMap((component) => {
    const animation = entryOf(components, component);
    if (!animation) return [];
    const asked = typeof layerDirections === "number" ? layerDirections : (entryOf(layerDirections, component) ?? 0);
    // A layer with fewer directions or frames than the layout holds its last one.
    const direction = Math.min(asked, animation.directions - 1);
    const picture = animation.directionRecords[direction]?.frames[Math.min(frame, animation.framesPerDirection - 1)];
    if (!picture) throw new RangeError(`direction ${direction} of COF component ${component} is not decoded`);
    return picture;
  });
  if (frames.length === 0) return NOTHING;

  const xOffset = Math.min(...frames.map((layer) => layer.xOffset));
  const yOffset = Math.min(...frames.map(frameTop));
  const width = Math.max(...frames.map((layer) => layer.xOffset + layer.width)) - xOffset;
  const height = Math.max(...frames.map((layer) => frameTop(layer) + layer.height)) - yOffset;
  if (width * height > MAX_BOX_PIXELS) throw new RangeError("COF composition dimensions are too large");

  const indexed = new Uint8Array(width * height);
  const opaque = new Uint8Array(width * height);
  for (const layer of frames) {
    let from = 0;
    for (let y = 0; y < layer.height; y++) {
      let to = (frameTop(layer) - yOffset + y) * width + layer.xOffset - xOffset;
      for (let x = 0; x < layer.width; x++, from++, to++) {
        if (layer.opaque[from] === 0) continue;
        indexed[to] = layer.indexed[from]!;
        opaque[to] = 1;
      }
    }
  }
  return { xOffset, yOffset, width, height, bottomUp: frames.every((layer) => layer.bottomUp), indexed, opaque };
}
