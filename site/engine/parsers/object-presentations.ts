/** Parses how map objects are drawn: their art, their animation clock, whether they can be used. */
import { OBJECT_PRESENTATION_RECORD, type ObjectPresentationRecord } from "../records/sprites.ts";
import { parseRecords } from "./parse-records.ts";

export interface ObjectPresentation extends Omit<ObjectPresentationRecord, "selectable" | "locked" | "inClientRoom"> {
  readonly selectable: boolean;
  readonly locked: boolean;
  readonly inClientRoom: boolean;
}

export const objectPresentation = (object: ObjectPresentationRecord): ObjectPresentation => ({
  ...object,
  selectable: object.selectable !== 0,
  locked: object.locked !== 0,
  inClientRoom: object.inClientRoom !== 0,
});

export const parseObjectPresentations = (bytes: ArrayBufferView, count: number): ObjectPresentation[] =>
  parseRecords(OBJECT_PRESENTATION_RECORD, bytes, count, {
    truncated: "truncated object presentation records",
  }).map(objectPresentation);
