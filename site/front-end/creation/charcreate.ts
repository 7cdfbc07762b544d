/** The character creation screen: choose one of seven heroes, name it, and press OK. This module holds its state and input. */
import { MAX_NAME_LENGTH } from "../../engine/names.ts";
import {
  type CanvasPoint,
  inBox,
  middleOnCanvas,
  type Point,
  sceneTransform,
  toCanvas,
  toScene,
} from "../../lib/scene.ts";
import { frontEndTicks, startsTick } from "../front-end-clock.ts";
import type { ControlToken, FrontEndControl } from "../front-end-control.ts";
import { pointedAt, type SceneArt } from "../scene-kit.ts";
import type { AnimationArt } from "./animation.ts";
import type { CheckboxStates } from "./charcreate-checkboxes.ts";
import { isRetailEditBoxCharacter } from "./charcreate-name.ts";
import { CLASSES } from "./classes.ts";
import { createCreationPainter, type PainterOptions } from "./creation-painter.ts";
import { type AnimHit, createHeroes } from "./hero-figures.ts";
import { type Popup, popupButtonAt, popupTargets } from "./popups.ts";

export interface NewCharacter {
  readonly playerClass: number;
  readonly name: string;
  /** The class key. */
  readonly key: string;
  readonly checkboxes: Readonly<CheckboxStates>;
}

/** The page gives every option. Without `string` all texts are the built-in ones, and without `realm` it is offline. */
export interface CharacterCreateOptions extends AnimationArt, Partial<Omit<PainterOptions, keyof SceneArt>> {
  onCreate(character: NewCharacter): void;
  onCancel(): void;
  onSound(sound: { readonly key: string; readonly trigger: "select" | "deselect" }): void;
  /** By default, any name of two characters. */
  nameOk?(name: string): boolean;
  readonly animHit?: AnimHit;
}

const NONE = -1;
const classToken = (index: number) => `class-${CLASSES[index]?.key}`;

export type CharacterCreate = ReturnType<typeof createCharacterCreate>;

export function createCharacterCreate(options: CharacterCreateOptions) {
  const { onCreate, onCancel, onSound, nameOk = (name) => name.length >= 2 } = options;
  const heroes = createHeroes(options, options.animHit);
  const painter = createCreationPainter({ string: () => "", realm: false, ...options }, heroes);
  const { stances } = heroes;
  const { boxes, checkboxes } = painter;
  let chosen = NONE;
  let hovered = NONE;
  let name = "";
  let pressed: string | null = null;
  let pointer: Point | null = null;
  let popup: Popup | null = null;
  let tick = 0;

  const classKeys = () => ({ chosen: CLASSES[chosen]?.key ?? null, hovered: CLASSES[hovered]?.key ?? null });
  const canCreate = () => chosen !== NONE && nameOk(name.trim());
  /** Whether a name can begin with this text; what couldn't become one isn't typed. */
  const mayBegin = (text: string) => text.length <= MAX_NAME_LENGTH && (nameOk(text) || nameOk(`${text}a`));
  const checkboxAt = (point: Point) => (popup || chosen === NONE ? null : checkboxes.hitTest(point));

  function hitControl(point: Point): string | null {
    if (popup) return popupButtonAt(popup, point);
    if (inBox(boxes.ok, ...point)) return "ok";
    const checkbox = checkboxAt(point);
    if (checkbox) return `checkbox-${checkbox}`;
    if (inBox(boxes.exit, ...point)) return "exit";
    const hero = heroes.at(...point, tick);
    return hero === NONE ? null : classToken(hero);
  }

  function choose(index: number): void {
    const [before, hero] = [CLASSES[chosen], CLASSES[index]];
    if (!hero || !stances.choose(index, tick)) return;
    if (before && before !== hero) onSound({ key: before.key, trigger: "deselect" });
    chosen = index;
    onSound({ key: hero.key, trigger: "select" });
  }

  function handOver(): void {
    const hero = CLASSES[chosen];
    if (hero)
      onCreate({ playerClass: hero.playerClass, name: name.trim(), key: hero.key, checkboxes: checkboxes.states() });
  }

  function submit(): void {
    if (popup || !canCreate()) return;
    if (checkboxes.states().hardcore) popup = { kind: "confirm" };
    else handOver();
  }

  /** Only the confirmation's OK goes on; every other button starts the screen over. */
  function closePopup(confirmed: boolean): void {
    popup = null;
    pressed = null;
    if (confirmed) {
      handOver();
      return;
    }
    chosen = NONE;
    hovered = NONE;
    name = "";
    checkboxes.reset();
    stances.reset();
  }

  /** Acts on the control at a scene point and returns what it was. */
  function clickAt(point: Point): string | null {
    const token = hitControl(point);
    const checkbox = checkboxAt(point);
    if (token === null) return null;
    if (popup) closePopup(token === "popup-go");
    else if (token === "ok") submit();
    else if (token === "exit") onCancel();
    else if (checkbox) checkboxes.toggle(checkbox);
    else choose(heroes.at(...point, tick));
    return token.replace(/^(class|checkbox)-/, "");
  }

  const held = () => (pressed !== null && pointer && hitControl(pointer) === pressed ? pressed : null);

  const screen = {
    page: () => popup,
    controlAt: (...at: CanvasPoint) => hitControl(toScene(...at)),
    submit,
    /** A press and its release at once. The page doesn't call it. */
    click: (...at: CanvasPoint) => clickAt(toScene(...at)),
    press(...at: CanvasPoint): ControlToken | null {
      const point = toScene(...at);
      pressed = hitControl(point);
      // A checkbox acts on the press.
      const checkbox = checkboxAt(point);
      if (checkbox) checkboxes.toggle(checkbox);
      return pressed;
    },
    /** OK and EXIT act wherever they are released; heroes and popup buttons only under the pointer. */
    release(token: ControlToken, ...at: CanvasPoint): string | null {
      const point = toScene(...at);
      pressed = null;
      if (token === "ok" || token === "exit") {
        (token === "ok" ? submit : onCancel)();
        return token;
      }
      const hero = CLASSES.findIndex((_, index) => classToken(index) === token);
      const stillOver = popup ? popupButtonAt(popup, point) === token : heroes.isHit(hero, ...point, tick);
      return stillOver ? clickAt(point) : null;
    },
    cancel(): void {
      pressed = null;
    },
    hover(...at: CanvasPoint): number {
      pointer = pointedAt(...at);
      if (popup) return NONE;
      const hero = pointer ? heroes.at(...pointer, tick) : NONE;
      if (hero !== hovered) stances.unhover(hovered, tick);
      stances.hover(hero, tick);
      hovered = hero;
      return hero;
    },
    /** Returns whether the key was consumed. */
    typeKey(code: string, key: string): boolean {
      if (popup) {
        if (code === "Enter" || code === "Escape") closePopup(code === "Enter" && popup.kind === "confirm");
      } else if (code === "Backspace") name = name.slice(0, -1);
      else if (code === "Enter") submit();
      else if (code === "Escape") onCancel();
      else if (isRetailEditBoxCharacter(key) && mayBegin(name + key)) name += key;
      else return false;
      return true;
    },
    showNotice(text: string): void {
      pressed = null;
      popup = { kind: "notice", text };
    },
    get popup(): Popup | null {
      return popup;
    },
    /** Returns the index of the class, or -1. */
    chooseByKey(key: string): number {
      const index = CLASSES.findIndex((hero) => hero.key === key);
      choose(index);
      return index;
    },
    /** Returns the name as the screen keeps it. */
    setName(value: string): string {
      name = value.slice(0, MAX_NAME_LENGTH);
      return name;
    },
    /** Returns whether anything has moved. A walk keeps its own time. */
    step(): boolean {
      tick++;
      return startsTick(tick) || !stances.canSelect(tick);
    },
    get tick(): number {
      return tick;
    },
    set tick(value: number) {
      tick = value;
    },
    /** Returns the keys of the chosen and the hovered class. */
    draw(out: CanvasRenderingContext2D, w: number, h: number) {
      // A hover is refused while a hero walks; this one takes effect once the walks are over.
      stances.hover(hovered, tick);
      const heroesShown = { chosen: CLASSES[chosen], hovered: CLASSES[hovered] };
      painter.draw(out, w, h, { ...heroesShown, name, canCreate: canCreate(), held: held(), popup, pointer, tick });
      return classKeys();
    },
    targets(w: number, h: number) {
      const onCanvas = (points: readonly (readonly [string, Point])[]) =>
        Object.fromEntries(points.map(([key, point]) => [key, toCanvas(...point, w, h)]));
      const { scale } = sceneTransform(w, h);
      const { x, y, width, height } = boxes.name;
      const classes = CLASSES.flatMap(({ key }, index) => {
        const box = heroes.box(index, tick);
        return box ? [[key, middleOnCanvas(box, w, h)] as const] : [];
      });
      return {
        classes: Object.fromEntries(classes),
        ok: middleOnCanvas(boxes.ok, w, h),
        exit: middleOnCanvas(boxes.exit, w, h),
        checkboxes: onCanvas(checkboxes.targets()),
        name: [...toCanvas(x, y, w, h), Math.round(width * scale), Math.round(height * scale)] as const,
        ...(popup && { popup: onCanvas(popupTargets(popup)) }),
      };
    },
    get evidence() {
      stances.hover(hovered, tick);
      return {
        ...classKeys(),
        name,
        canCreate: canCreate(),
        stances: stances.evidence(tick),
        clock: frontEndTicks(tick),
        checkboxes: checkboxes.states(),
        pressed,
        pointer,
        popup,
        ...painter.evidence({ held: held(), canCreate: canCreate() }),
      };
    },
  };
  return screen satisfies FrontEndControl;
}
