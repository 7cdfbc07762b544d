/** Draws the creation screen, and knows the boxes of its fixed controls. */
import { collectDraws, DRAW_MODE, type DrawRecord, NO_BLITS } from "../../drawing/drawlist.ts";
import { FRONTEND } from "../../drawing/frontend-files.ts";
import { wrapSpaces } from "../../drawing/wrap-text.ts";
import { TEXT_COLOUR } from "../../engine/values.ts";
import type { Box, Point } from "../../lib/scene.ts";
import { frontEndTicks } from "../front-end-clock.ts";
import { q9winHeldFrame } from "../q9win-button-frame.ts";
import { type Cel, drawCelAt, drawHand, drawLabel, type SceneArt, sceneKit } from "../scene-kit.ts";
import { animation, loopFrame } from "./animation.ts";
import { createCharacterCreateCheckboxes } from "./charcreate-checkboxes.ts";
import { createCharacterNameRenderer } from "./charcreate-name.ts";
import { CLASSES, CREATE_ASSETS, type HeroClass } from "./classes.ts";
import type { Heroes } from "./hero-figures.ts";
import { drawPopup, type Popup } from "./popups.ts";

const LAYOUT = {
  heading: { x: 399, top: 20 },
  className: { x: 399, top: 70 },
  classDescription: { x: 400, tops: [105, 119, 133] },
  nameLabel: { x: 321, y: 475 },
  nameBox: { x: 319, y: 494 },
  exitButton: { x: 33, y: 538 },
  okButton: { x: 627, y: 538 },
} as const;
export const EXIT_BUTTON = LAYOUT.exitButton;
const CAMPFIRE = [379, 338] as const;
/** Tells an online player when an unused character expires. */
const REALM_EXPIRY = {
  x: 210,
  width: 430,
  firstBottom: 504,
  step: 12,
  lastBottom: 570,
  strings: [11143, 11144],
} as const;

const STR_SELECT_HERO_CLASS = 5127;
const STR_CHARACTER_NAME = 5125;
/** In characters, not pixels. */
const DESCRIPTION_LINE_WIDTH = 37;

/** The description in three lines; a word is never cut, and what needs a fourth line is dropped. */
export function descriptionLines(text: string): readonly string[] {
  const lines: string[] = [];
  for (const word of text.split(" ").filter(Boolean)) {
    const last = lines.at(-1);
    if (last !== undefined && last.length + 1 + word.length <= DESCRIPTION_LINE_WIDTH)
      lines[lines.length - 1] += ` ${word}`;
    else lines.push(word);
  }
  return LAYOUT.classDescription.tops.map((_, i) => lines[i] ?? "");
}

/** What one frame shows. */
export interface CreationView {
  readonly chosen: HeroClass | undefined;
  readonly hovered: HeroClass | undefined;
  readonly name: string;
  readonly canCreate: boolean;
  /** The control that is pressed with the pointer still over it. */
  readonly held: string | null;
  readonly popup: Popup | null;
  readonly pointer: Point | null;
  readonly tick: number;
}

export interface PainterOptions extends SceneArt {
  string(index: number): string;
  /** The character is made on the online realm. */
  readonly realm: boolean;
}

export function createCreationPainter(options: PainterOptions, heroes: Heroes) {
  const { string, realm } = options;
  const kit = sceneKit(options);
  const { context } = kit;
  const firstCel = (path: string): Cel => {
    const [cel] = kit.cels(path, "fechar");
    if (!cel) throw new RangeError(`${path} has no frames`);
    return cel;
  };
  const background = kit.background(CREATE_ASSETS.background, "fechar");
  const headingFont = kit.font(FRONTEND.headingFont, 0, "units");
  const textFont = kit.font(FRONTEND.versionFont, 0, "units");
  const goldFont = kit.font(FRONTEND.versionFont, TEXT_COLOUR.gold, "fechar");
  const expiryFont = realm ? kit.font(FRONTEND.gatewayBodyFont, TEXT_COLOUR.red, "fechar") : null;
  const labelFont = kit.labelFont(FRONTEND.font, "fechar");
  const checkboxes = createCharacterCreateCheckboxes({ kit, smallFont: goldFont, string, realm });
  const [hand, nameBox, button] = [
    firstCel(FRONTEND.cursor),
    firstCel(CREATE_ASSETS.textBox),
    firstCel(CREATE_ASSETS.button),
  ];
  const buttonCels = kit.cels(CREATE_ASSETS.button, "fechar");
  const campfire = animation(options, CREATE_ASSETS.campfire);
  const heading = string(STR_SELECT_HERO_CLASS) || "Select Hero Class";
  const nameLabel = string(STR_CHARACTER_NAME) || "Character Name";
  const descriptions = new Map(CLASSES.map((hero) => [hero, descriptionLines(string(hero.descriptionIndex))]));

  const boxOf = ({ frame }: Cel, corner: { x: number; y: number }): Box => ({
    ...corner,
    width: frame.width,
    height: frame.height,
  });
  const boxes = {
    ok: boxOf(button, LAYOUT.okButton),
    exit: boxOf(button, LAYOUT.exitButton),
    name: boxOf(nameBox, LAYOUT.nameBox),
  };
  const drawName = createCharacterNameRenderer(kit, boxes.name);

  function drawHeading(text: string, { x, top }: { x: number; top: number }): void {
    headingFont.draw(context, text, x - headingFont.measure(text) / 2, top);
  }

  function drawExpiryRules(): void {
    if (!expiryFont) return;
    const { x, width, firstBottom, step, lastBottom, strings } = REALM_EXPIRY;
    wrapSpaces(string(strings[0]), width, (line) => expiryFont.measure(line)).forEach((line, i) => {
      expiryFont.drawAnchored(context, line, x, firstBottom + step * i);
    });
    expiryFont.drawAnchored(context, string(strings[1]), x, lastBottom);
  }

  function drawDescription(hero: HeroClass): void {
    drawHeading(hero.label, LAYOUT.className);
    const { x, tops } = LAYOUT.classDescription;
    descriptions.get(hero)?.forEach((line, i) => {
      textFont.draw(context, line, Math.trunc(x - textFont.measure(line) / 2), tops[i]!);
    });
  }

  const buttonLook = (held: boolean, enabled: boolean) =>
    enabled
      ? { mode: DRAW_MODE.opaque, frame: q9winHeldFrame(buttonCels, 0, held) }
      : { mode: DRAW_MODE.half, frame: 0 };

  function drawButton(label: string, box: Box, held: boolean, enabled = true): void {
    if (enabled) drawCelAt(context, buttonCels[buttonLook(held, enabled).frame]!, box.x, box.y);
    else kit.blendCelAt(button, box.x, box.y, DRAW_MODE.half, "fechar");
    drawLabel(context, labelFont, label, box);
  }

  function drawNameBox({ name, tick }: CreationView): void {
    drawCelAt(context, nameBox, LAYOUT.nameBox.x, LAYOUT.nameBox.y);
    goldFont.draw(context, nameLabel, LAYOUT.nameLabel.x, LAYOUT.nameLabel.y);
    drawName(name, frontEndTicks(tick));
  }

  function drawScene(view: CreationView): void {
    const { chosen, hovered, name, canCreate, held, popup, tick } = view;
    kit.drawBackground(background);
    drawHeading(heading, LAYOUT.heading);
    const described = chosen ?? hovered;
    if (described) drawDescription(described);
    drawButton("EXIT", boxes.exit, held === "exit");
    // They share a place. Who types a name before he chooses a hero sees it too.
    if (chosen || name) drawNameBox(view);
    else drawExpiryRules();
    if (chosen) {
      checkboxes.draw();
      drawButton("OK", boxes.ok, held === "ok", canCreate);
    }
    heroes.draw(tick);
    if (campfire.count > 1) campfire.draw(loopFrame(campfire, frontEndTicks(tick)), CAMPFIRE, true);
    if (popup) drawPopup(kit, popup, held, string);
  }

  let drawn = { ...NO_BLITS, pointerCel: null as DrawRecord | null };

  return {
    boxes,
    checkboxes,
    /** How the two buttons look in this state, and what the last frame drew. */
    evidence: ({ held, canCreate }: Pick<CreationView, "held" | "canCreate">) => ({
      buttons: { exit: buttonLook(held === "exit", true), ok: buttonLook(held === "ok", canCreate) },
      drawn,
    }),
    draw(out: CanvasRenderingContext2D, w: number, h: number, view: CreationView): void {
      const { popup, pointer } = view;
      const { cels, glyphs } = collectDraws(() => drawScene(view));
      kit.present(out, w, h, background.path, popup !== null);
      const [pointerCel = null] = pointer ? collectDraws(() => drawHand(out, w, h, hand, pointer)).cels : [];
      drawn = { cels, glyphs, pointerCel };
    },
  };
}
