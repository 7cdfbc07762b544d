/** Parses how map objects are drawn: their art, their animation clock, whether they can be used. */
import { OBJECT_PRESENTATION_RECORD, type ObjectPresentationRecord } from "../records/sprites.ts";
import { parseRecords } from "./parse-records.ts";

export type ObjectPresentation = Readonly<ObjectPresentationRecord>;

export const parseObjectPresentations = (bytes: ArrayBufferView, count: number): ObjectPresentation[] =>
  parseRecords(OBJECT_PRESENTATION_RECORD, bytes, count, { truncated: "truncated object presentation records" });
