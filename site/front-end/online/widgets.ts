/**
 * The building blocks of the online screens. A screen describes itself as a `View`, a list of widgets made afresh from
 * its state; `widget-screen.ts` handles their input and `widget-painter.ts` draws them. Places are scene pixels.
 */
import { PRINTABLE } from "../../drawing/bitmap-font.ts";
import { TEXT_COLOUR } from "../../engine/values.ts";
import type { Box } from "../../lib/scene.ts";
import type { Scroll } from "./scrolling.ts";

export type FontName = "small" | "body" | "heading" | "title";

/** What the player types into one box. */
export interface TextField {
  text: string;
  readonly maxLength: number;
  /** What `maxLength` counts. */
  readonly lengthOf: (text: string) => number;
  /** Matches one character that the box takes. */
  readonly accepts: RegExp;
  readonly secret: boolean;
}

export interface TextWidget {
  readonly kind: "text";
  /** The text is wrapped to the box's width. A box of one line cuts it instead. */
  readonly box: Box;
  readonly text: string;
  readonly font: FontName;
  readonly colour: number;
  readonly centred: boolean;
}

export interface ButtonWidget {
  readonly kind: "button" | "checkbox";
  readonly id: string;
  readonly box: Box;
  readonly label: string;
  readonly checked?: boolean;
  /** Null while the button is disabled. */
  readonly act: (() => void) | null;
}

export interface FieldWidget {
  readonly kind: "field";
  readonly id: string;
  readonly box: Box;
  readonly field: TextField;
  /** The text as it is drawn: a password is masked. */
  readonly shown: string;
}

export interface Row {
  /** One text for each column. */
  readonly cells: readonly string[];
  readonly colour: number;
  readonly selected?: boolean;
}

export interface ListWidget {
  readonly kind: "list";
  /** With its number appended, the id of a row. */
  readonly id: string;
  readonly box: Box;
  readonly scroll: Scroll;
  /** Of all rows; `rows` holds the visible ones, starting with number `first`. */
  readonly count: number;
  readonly first: number;
  readonly rows: readonly Row[];
  /** Where each column begins, from the left of the text. */
  readonly columns?: readonly number[];
  readonly pick?: (index: number) => void;
}

/** A slab is the popup's stone frame at any size; a well is a darkened area behind text. */
export interface FrameWidget {
  readonly kind: "slab" | "well";
  readonly box: Box;
}

/** An invisible area that shows a tip under the pointer and turns with the wheel. */
export interface ZoneWidget {
  readonly kind: "zone";
  readonly box: Box;
  readonly tip: readonly string[];
  scrollBy(rows: number): boolean;
}

export type Widget = TextWidget | ButtonWidget | FieldWidget | ListWidget | FrameWidget | ZoneWidget;

/** Widgets that take input together, and what Enter and Escape do among them. */
export interface Layer {
  readonly widgets: readonly Widget[];
  readonly submit: (() => void) | null;
  readonly escape: (() => void) | null;
}

export interface View extends Layer {
  /** The archive path of the background. */
  readonly background: string;
  /** Dims the widgets and takes all input. */
  readonly dialog: Layer | null;
  /** Draws what moves, over the widgets and under the dialog. */
  animate?(context: CanvasRenderingContext2D, ms: number): void;
}

/** From one line to the next. */
export const LINE_HEIGHT: Readonly<Record<FontName, number>> = { small: 12, body: 16, heading: 22, title: 30 };
export const BUTTON = { width: 128, height: 35 } as const;
const FIELD_HEIGHT = 26;
const LABEL_HEIGHT = 18;
const CHECKBOX_HEIGHT = 22;
const ANY_CHARACTER = /^\P{Cc}$/u;

export const box = (x: number, y: number, width: number, height: number): Box => ({ x, y, width, height });

/** A box of one line of text. */
export const line = (x: number, y: number, width: number): Box => box(x, y, width, 0);

export const textField = (maxLength: number, accepts = PRINTABLE): TextField => ({
  text: "",
  maxLength,
  lengthOf: (text) => [...text].length,
  accepts,
  secret: false,
});

export const passwordField = (maxLength: number): TextField => ({
  ...textField(maxLength, ANY_CHARACTER),
  secret: true,
});

export const text = (
  place: Box,
  words: string,
  { font = "body", colour = TEXT_COLOUR.white, centred = false }: Partial<TextWidget> = {},
): TextWidget => ({ kind: "text", box: place, text: words, font, colour, centred });

export const heading = (place: Box, words: string): TextWidget =>
  text(place, words, { font: "heading", colour: TEXT_COLOUR.gold, centred: true });

export const caption = (place: Box, words: string): TextWidget => text(place, words, { colour: TEXT_COLOUR.gold });

export const button = (
  id: string,
  label: string,
  { x, y, width = BUTTON.width }: Pick<Box, "x" | "y"> & Partial<Box>,
  act: ButtonWidget["act"],
): ButtonWidget => ({ kind: "button", id, label, box: box(x, y, width, BUTTON.height), act });

export const checkbox = (id: string, label: string, place: Box, checked: boolean, act: () => void): ButtonWidget => ({
  kind: "checkbox",
  id,
  label,
  box: { ...place, height: CHECKBOX_HEIGHT },
  checked,
  act,
});

export const fieldBox = (id: string, field: TextField, place: Box): FieldWidget => ({
  kind: "field",
  id,
  box: { ...place, height: FIELD_HEIGHT },
  field,
  shown: field.secret ? "*".repeat([...field.text].length) : field.text,
});

/** A caption, and the text box below it. */
export const labelledField = (id: string, label: string, field: TextField, { x, y, width }: Box): Widget[] => [
  caption(line(x + 2, y, width), label),
  fieldBox(id, field, line(x, y + LABEL_HEIGHT, width)),
];
