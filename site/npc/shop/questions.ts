/** The boxes that ask before a purchase or a repair, and the one that reports a refusal. */
import type { MenuContent } from "../menu/menu-box.ts";
import { row } from "../menu/menu-entries.ts";
import { GOLD_STRING } from "./vendor-panel.ts";

const TITLES = { Buy: 3348, Repair: 3351 } as const;
const YES_OR_NO = [row(5166, "yes"), row(5167, "no")];
const CONTINUE = [row(3403, "continue")];

type Strings = (index: number) => string;

/** Of a name of several lines the last one is shown. */
export function priceQuestion(
  string: Strings,
  title: keyof typeof TITLES,
  name: string,
  price: number | null,
): MenuContent {
  const lastLine = name.split("\n").findLast((line) => line !== "") ?? "";
  const head = [string(TITLES[title]) || title, lastLine, string(GOLD_STRING) || "Gold:", String(price ?? "?")];
  return { head, entries: YES_OR_NO };
}

export const refusalNotice = (string: Strings, refusal: number): MenuContent => ({
  head: [string(refusal) || String(refusal)],
  headInk: "red",
  entries: CONTINUE,
});
