/** The Expansion, Hardcore and Ladder boxes under the name field. */
import type { BitmapFont } from "../../drawing/bitmap-font.ts";
import { inBox, type Point } from "../../lib/scene.ts";
import { drawCelAt, type SceneKit } from "../scene-kit.ts";
import { CREATE_ASSETS } from "./classes.ts";

const CHARACTER_CREATE_CHECKBOXES = Object.freeze({
  art: CREATE_ASSETS.checkbox,
  entries: [
    { key: "expansion", x: 319, y: 525, initial: true, labelIndex: 11077, label: "Expansion Character" },
    { key: "hardcore", x: 319, y: 545, initial: false, labelIndex: 5126, label: "Hardcore" },
    { key: "ladder", x: 319, y: 565, initial: true, labelIndex: 10927, label: "Ladder Character", realmOnly: true },
  ],
} as const);

const LABEL_OFFSET = { x: 20, y: -1 } as const;

export type CheckboxKey = (typeof CHARACTER_CREATE_CHECKBOXES.entries)[number]["key"];
/** `ladder` is present only online. */
export type CheckboxStates = Partial<Record<CheckboxKey, boolean>>;

interface CheckboxOptions {
  readonly kit: SceneKit;
  readonly smallFont: BitmapFont;
  string(index: number): string;
  readonly realm: boolean;
}

export function createCharacterCreateCheckboxes({ kit, smallFont, string, realm }: CheckboxOptions) {
  const { art } = CHARACTER_CREATE_CHECKBOXES;
  const entries = CHARACTER_CREATE_CHECKBOXES.entries.filter((entry) => realm || !("realmOnly" in entry));
  const cels = kit.cels(art, "fechar");
  const [unchecked, checked] = cels;
  if (!unchecked || !checked || cels.length !== 2) throw new Error(`${art} has ${cels.length} cels, expected 2`);
  const { width, height } = unchecked.canvas;
  const initialStates = (): CheckboxStates => Object.fromEntries(entries.map(({ key, initial }) => [key, initial]));
  let states = initialStates();

  return {
    states: (): Readonly<CheckboxStates> => ({ ...states }),
    reset(): void {
      states = initialStates();
    },
    toggle(key: CheckboxKey): void {
      if (key in states) states[key] = !states[key];
    },
    hitTest: ([px, py]: Point): CheckboxKey | null =>
      entries.find(({ x, y }) => inBox({ x, y, width, height }, px, py))?.key ?? null,
    /** A scene point inside each box. */
    targets: (): readonly (readonly [CheckboxKey, Point])[] => entries.map(({ key, x, y }) => [key, [x + 1, y + 1]]),
    draw(): void {
      for (const { key, x, y, labelIndex, label } of entries) {
        smallFont.draw(kit.context, string(labelIndex) || label, x + LABEL_OFFSET.x, y + LABEL_OFFSET.y);
        drawCelAt(kit.context, states[key] ? checked : unchecked, x, y);
      }
    },
  };
}
