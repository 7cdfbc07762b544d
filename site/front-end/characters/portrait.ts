/** A character's figure on its card: the class's idle animation, dressed by the appearance bytes of its file. */
import { framePicture, type Picture } from "../../drawing/frame-canvas.ts";
import { componentColourTransform } from "../../drawing/mix-palette.ts";
import { type Cof, type CofLayer, decodeCof } from "../../formats/cof.ts";
import { type Dcc, decodeDcc } from "../../formats/dcc.ts";
import { frameTop } from "../../formats/dcc-direction.ts";
import { errorMessage } from "../../lib/errors.ts";
import { getOrCreate, onFirstUse } from "../../lib/memo.ts";
import { dccDirection } from "../../world/sprites/directions.ts";
import { playerClassInfo } from "../../world/sprites/player/player-classes.ts";
import { type SceneArt, sceneKit } from "../scene-kit.ts";
import type { CharacterCard } from "./character-card.ts";

/** The body layers in the order of the appearance bytes; each names a folder of the class's art. */
const COMPONENTS = "HD TR LG RA LA RH LH SH S1 S2 S3 S4 S5 S6 S7 S8".split(" ");
const [RIGHT_HAND, LEFT_HAND] = [5, 6];
const NO_ITEM = 0xff;
/** Appearance bytes that name a weight of armour and no item. */
const ARMOUR: Readonly<Record<number, string>> = { 0: "lit", 1: "lit", 2: "med", 3: "hvy", [NO_ITEM]: "lit" };
const BARE_HANDS = "HTH";
/** The frame that a portrait reports as evidence. */
const REST_FRAME = 12;

const cofPath = (token: string, weaponClass: string) =>
  `data\\global\\CHARS\\${token}\\COF\\${token}TN${weaponClass}.COF`;
const dccPath = (token: string, component: string, base: string, weaponClass: string) =>
  `data\\global\\CHARS\\${token}\\${component}\\${token}${component}${base}TN${weaponClass}.DCC`;

/** The files of the bare-handed figure: all that can be named without the engine's item tables. */
export function barePortraitFiles({ playerClass, appearance }: CharacterCard): string[] {
  const { token } = playerClassInfo(playerClass);
  const layers = COMPONENTS.flatMap((component, index) => {
    const base = ARMOUR[appearance?.[index] ?? 0];
    return base ? [dccPath(token, component, base, BARE_HANDS)] : [];
  });
  return [cofPath(token, BARE_HANDS), ...layers];
}

export interface PortraitLayer {
  readonly component: number;
  readonly path: string;
  readonly frame: number;
  readonly canvas: Picture;
  /** From the figure's anchor. */
  readonly left: number;
  readonly top: number;
}

/** How one layer record of the COF fared in the rest frame. */
export interface LayerTrace {
  readonly component: number;
  readonly appearance: number | null;
  readonly base: string;
  readonly weaponClass: string;
  /** The frame's drawing order names it. */
  readonly required: boolean;
  readonly colour: number | null;
  readonly remapped: boolean;
  readonly path: string;
  readonly resolved: boolean;
  readonly drawn: boolean;
  readonly error: string;
}

export interface CharacterPortrait {
  readonly token: string;
  readonly weaponClass: string;
  /** Null when the figure's COF can't be read; it has no layers then. */
  readonly anim: Pick<Cof, "framesPerDirection" | "speed"> | null;
  readonly restFrame: number;
  /** A frame's layers in draw order, composed once. A layer that fails is left out. */
  layers(frame: number): readonly PortraitLayer[];
  trace(): LayerTrace[];
  /** The files that failed so far, and why. */
  readonly missing: ReadonlySet<string>;
  readonly errors: ReadonlySet<string>;
}

export interface PortraitSource extends SceneArt {
  /** The item of an appearance byte as "code weaponClass", or "". */
  componentToken(byte: number): string;
}

/** Returns a function that makes a card's portrait and never throws. The portraits share their decoded files. */
export function createPortraits(source: PortraitSource): (card: CharacterCard) => CharacterPortrait {
  const { read, documentObject } = source;
  const kit = sceneKit(source);
  const animations = new Map<string, Dcc>();

  function itemOf({ appearance }: CharacterCard, component: number) {
    const byte = appearance?.[component];
    if (!byte || byte === NO_ITEM) return null;
    const [code, weaponClass] = source.componentToken(byte).split(" ");
    return code ? { code, weaponClass } : null;
  }

  const baseOf = (card: CharacterCard, component: number) =>
    itemOf(card, component)?.code ?? ARMOUR[card.appearance?.[component] ?? 0] ?? "lit";

  function layerPath(card: CharacterCard, { component, weaponClass }: CofLayer): string {
    const folder = COMPONENTS[component];
    if (!folder) throw new Error(`COF component ${component} has no DCC directory`);
    return dccPath(playerClassInfo(card.playerClass).token, folder, baseOf(card, component), weaponClass.toUpperCase());
  }

  function paintLayer(path: string, direction: number, frame: number, colourByte: number | undefined) {
    const dcc = getOrCreate(animations, path, () => decodeDcc(read(path), { directions: [direction] }));
    const picture = dcc.directionRecords[direction]?.frames[frame];
    if (!picture) throw new Error(`no direction ${direction} frame ${frame}`);
    const remap = componentColourTransform(kit.tables("sky"), colourByte, read);
    const indices = remap ? picture.indexed.map((index) => remap[index]!) : picture.indexed;
    const canvas = framePicture({ ...picture, indices }, kit.palette("units"), documentObject);
    return { canvas, left: picture.xOffset, top: frameTop(picture), remapped: Boolean(remap) };
  }

  /** Returns the painted layer, or the text of its failure. */
  function tryLayer(card: CharacterCard, { directions }: Cof, record: CofLayer, frame: number) {
    let path = "";
    try {
      path = layerPath(card, record);
      const colour = card.appearanceColours?.[record.component];
      return { path, painted: paintLayer(path, dccDirection(0, directions), frame, colour), error: "" };
    } catch (error) {
      return { path, painted: null, error: errorMessage(error) };
    }
  }

  function traceLayer(card: CharacterCard, cof: Cof, record: CofLayer, frame: number): LayerTrace {
    const { component, weaponClass } = record;
    const { path, painted, error } = tryLayer(card, cof, record, frame);
    const required = cof.priority[0]?.[frame]?.includes(component) ?? false;
    return {
      component,
      appearance: card.appearance?.[component] ?? null,
      base: baseOf(card, component),
      weaponClass,
      required,
      colour: card.appearanceColours?.[component] ?? null,
      remapped: painted?.remapped ?? false,
      path,
      resolved: painted !== null,
      drawn: required && painted !== null,
      error,
    };
  }

  return (card) => {
    const { token } = playerClassInfo(card.playerClass);
    const missing = new Set<string>();
    const errors = new Set<string>();
    const frames = new Map<number, readonly PortraitLayer[]>();
    let weaponClass = BARE_HANDS;
    let cof: Cof | null = null;
    try {
      const held = itemOf(card, RIGHT_HAND)?.weaponClass || itemOf(card, LEFT_HAND)?.weaponClass;
      weaponClass = held?.toUpperCase() || BARE_HANDS;
      cof = decodeCof(read(cofPath(token, weaponClass)));
    } catch (error) {
      errors.add(`${card.name}: ${errorMessage(error)}`);
    }

    function layerOf(figure: Cof, component: number, frame: number): PortraitLayer[] {
      const record = figure.layerRecords.find((layer) => layer.component === component);
      if (!record) return [];
      const { path, painted, error } = tryLayer(card, figure, record, frame);
      if (painted) return [{ component, path, frame, ...painted }];
      missing.add(path);
      errors.add(`${card.name}: ${path}: ${error}`);
      return [];
    }

    const figure = cof;
    const restFrame = figure ? Math.min(REST_FRAME, figure.framesPerDirection - 1) : 0;
    const compose = (frame: number) =>
      figure?.priority[0]?.[frame]?.flatMap((component) => layerOf(figure, component, frame)) ?? [];
    return {
      token,
      weaponClass,
      anim: figure && { framesPerDirection: figure.framesPerDirection, speed: figure.speed },
      restFrame,
      layers: (frame) => getOrCreate(frames, frame, () => compose(frame)),
      trace: onFirstUse(() => figure?.layerRecords.map((record) => traceLayer(card, figure, record, restFrame)) ?? []),
      missing,
      errors,
    };
  };
}
