/**
 * The trademark notice and the title menu: six entries over a burning logo, the bar that names the online
 * region, its dialog, and one popup that a connection may lay over everything.
 */

import type { CanvasSource } from "../drawing/frame-canvas.ts";
import { FRONTEND } from "../drawing/frontend-files.ts";
import { TEXT_COLOUR } from "../engine/values.ts";
import type { ReadAsset } from "../lib/read-asset.ts";
import {
  type Box,
  type CanvasPoint,
  inBox,
  middleOnCanvas,
  type Point,
  SCENE,
  type TargetMap,
  toCanvas,
  toScene,
} from "../lib/scene.ts";
import type { SkarServer, SkarServerList } from "../online/skar-servers.ts";
import { versionLabel } from "./build-version.ts";
import { frontEndTicks } from "./front-end-clock.ts";
import type { ControlToken, FrontEndControl } from "./front-end-control.ts";
import { isControlHeld } from "./frontend-pointer-states.ts";
import {
  createGatewaySelector,
  DEFAULT_GATEWAY_LABEL,
  type GatewaySelector,
  type GatewaySelectorOptions,
} from "./gateway-dialog.ts";
import { createGatewayPainter } from "./gateway-painter.ts";
import {
  type ButtonArt,
  buttonArt,
  createLogo,
  createStill,
  drawButton,
  drawHand,
  drawLabel,
  finish,
  pointedAt,
  type SceneArt,
  type SceneKit,
  sceneKit,
} from "./scene-kit.ts";

export interface TitleItem {
  readonly label: string;
  action(): void;
}

/** The menu, the region dialog or a popup: the one on top has the pointer and the keys. Points are scene pixels. */
interface TitleLayer {
  controlAt(x: number, y: number): ControlToken | null;
  press(x: number, y: number): ControlToken | null;
  release(token: ControlToken, x: number, y: number): unknown;
  cancel(): void;
  hover?(x: number, y: number): unknown;
  key(code: string): boolean;
}

/** A popup over the menu. */
export interface TitleOverlay extends TitleLayer {
  draw(context: CanvasRenderingContext2D): void;
  targets(): TargetMap;
}

export interface TitleScreenOptions {
  readonly read: ReadAsset;
  readonly items: readonly TitleItem[];
  /** A text of the game's string tables, by index. */
  string(index: number): string;
  readonly documentObject: CanvasSource;
  readonly skar: Promise<SkarServerList> | SkarServerList | null;
  readonly storage: GatewaySelectorOptions["storage"];
  /** Called with the chosen server after the region dialog's OK. */
  onGateway?(server: SkarServer): void;
  onGatewayOpen?(): void;
}

type ButtonKind = "wide" | "wide02" | "short" | "narrow";

interface Entry {
  readonly kind: ButtonKind;
  readonly x: number;
  readonly y: number;
}

/** The menu on the 800 × 600 scene, in drawing order. */
const TITLE_LAYOUT: Readonly<Record<string, Entry>> = Object.freeze({
  SKARNHOLD: { kind: "wide02", x: 264, y: 332 },
  "OTHER MULTIPLAYER": { kind: "wide", x: 264, y: 399 },
  "SINGLE PLAYER": { kind: "wide", x: 264, y: 290 },
  CREDITS: { kind: "short", x: 264, y: 504 },
  CINEMATICS: { kind: "short", x: 402, y: 504 },
  "EXIT QUORVATH": { kind: "wide", x: 264, y: 534 },
});
const GATEWAY: Entry = { kind: "narrow", x: 264, y: 367 };
const VERSION = { x: 79, bottom: 569 } as const;
const TRADEMARK_LINES = [
  { index: 21882, bottom: 520 },
  { index: 5105, bottom: 544 },
] as const;

interface MenuBox extends Box {
  readonly label: string;
  readonly art: ButtonArt;
  /** Place in the caller's list; the GATEWAY bar comes after them. */
  readonly index: number;
}

/** Decodes the title's art, piece by piece. */
function* titleArt(kit: SceneKit) {
  kit.backgroundSheet(FRONTEND.background);
  yield;
  const menuBackground = kit.background(FRONTEND.background);
  yield;
  const logo = yield* createLogo(kit, "units");
  const kinds: Readonly<Record<ButtonKind, ButtonArt>> = {
    wide: buttonArt(kit.cels(FRONTEND.button), 2),
    wide02: buttonArt(kit.cels(FRONTEND.button02), 2),
    short: buttonArt(kit.cels(FRONTEND.shortButton), 1),
    narrow: buttonArt(kit.cels(FRONTEND.narrowButton), 2),
  };
  yield;
  const labelFont = kit.labelFont(FRONTEND.font, "units");
  const smallFont = kit.labelFont(FRONTEND.smallFont, "units");
  yield;
  const versionFont = kit.font(FRONTEND.versionFont, 0, "units");
  const noticeFont = kit.font(FRONTEND.trademarkFont, TEXT_COLOUR.gold);
  const hand = kit.cels(FRONTEND.cursor, "units")[0];
  yield;
  const gatewayPainter = createGatewayPainter(kit, smallFont);
  return { menuBackground, logo, kinds, labelFont, smallFont, versionFont, noticeFont, hand, gatewayPainter };
}

/** Makes the title's art ahead of its screen, one step at a time, so that no step holds up the page. */
export function* warmTitleArt(art: SceneArt, withTrademark: boolean): Generator<void> {
  const kit = sceneKit(art);
  if (withTrademark) {
    kit.backgroundSheet(FRONTEND.trademark);
    yield;
    kit.drawBackground(kit.background(FRONTEND.trademark));
    yield;
  }
  const { menuBackground } = yield* titleArt(kit);
  yield;
  // The first drawing of a background cuts its painting to the scene.
  kit.drawBackground(menuBackground);
}

export type TitleScreen = ReturnType<typeof createTitleScreen>;

/** A line of the trademark notice where it stands. */
interface NoticeLine {
  readonly index: number;
  readonly text: string;
  readonly x: number;
  readonly bottom: number;
}

export function createTitleScreen(options: TitleScreenOptions) {
  const { items, string, storage, onGateway } = options;
  const kit = sceneKit(options);
  const { context: scene } = kit;
  const art = finish(titleArt(kit));
  const { logo, kinds, labelFont, smallFont, versionFont, noticeFont, hand, gatewayPainter } = art;
  const still = createStill(kit.canvas, options.documentObject);

  const boxOf = (label: string, { kind, x, y }: Entry, index: number): MenuBox => {
    const art = kinds[kind];
    return { label, art, index, x, y, width: art.width, height: art.height };
  };
  const gatewayIndex = items.length;
  const gatewayBox = boxOf("GATEWAY", GATEWAY, gatewayIndex);
  const drawOrder = Object.entries(TITLE_LAYOUT).flatMap(([label, entry]) => {
    const index = items.findIndex((item) => item.label === label);
    return index < 0 ? [] : [boxOf(label, entry, index)];
  });
  const boxes = drawOrder.toSorted((a, b) => a.index - b.index);

  let hot = -1;
  let pressed = -1;
  let pointer: Point | null = null;
  let overlay: TitleOverlay | null = null;
  let selector: GatewaySelector | null = null;
  let servers: SkarServerList | null = null;
  let trademark: readonly NoticeLine[] | null = null;
  let trademarkError = "";
  let trademarkGlyphs = 0;

  Promise.resolve(options.skar).then(applyServers, (error: unknown) =>
    applyServers({ enabled: false, servers: [], error: String(error) }),
  );

  function applyServers(list: SkarServerList | null): void {
    servers = list;
    if (!list?.enabled) return;
    selector = createGatewaySelector({ servers: list.servers, screen: gatewayPainter, storage, onCommit: onGateway });
  }

  const dialogOpen = () => selector?.open === true;
  const gatewayText = () => selector?.gatewayBar() ?? DEFAULT_GATEWAY_LABEL;

  function entryAt(x: number, y: number): number {
    const hit = boxes.find((box) => inBox(box, x, y));
    if (hit) return hit.index;
    return selector && inBox(gatewayBox, x, y) ? gatewayIndex : -1;
  }

  const menuLayer: TitleLayer = {
    controlAt(x, y) {
      const index = entryAt(x, y);
      return index < 0 ? null : index;
    },
    press(x, y) {
      hot = pressed = entryAt(x, y);
      return pressed < 0 ? null : pressed;
    },
    release(token, x, y) {
      const index = entryAt(x, y);
      pressed = -1;
      if (index < 0 || index !== token) return -1;
      activate(index);
      return index;
    },
    cancel() {
      pressed = -1;
    },
    hover(x, y) {
      hot = entryAt(x, y);
    },
    key: () => false,
  };

  const topLayer = (): TitleLayer => overlay ?? (selector?.open ? selector : menuLayer);

  function activate(index: number): void {
    if (index !== gatewayIndex) {
      items[index]?.action();
      return;
    }
    options.onGatewayOpen?.();
    selector?.openDialog();
  }

  /** A held button's label moves with its face. */
  function drawMenuBox(box: MenuBox, text: string): void {
    const { art, index, x, y, height } = box;
    const held = isControlHeld(pressed, index, hot);
    drawButton(scene, art, held, x, y);
    const lower = height >= 35 ? 4 : height === 32 ? 3 : height > 20 ? 2 : 1;
    drawLabel(scene, height >= 35 ? labelFont : smallFont, text, held ? { ...box, x: x - 2, y: y + 2 } : box, lower);
  }

  function drawMenu(): void {
    if (selector && dialogOpen()) {
      selector.draw(scene);
      return;
    }
    drawMenuBox(gatewayBox, gatewayText());
    for (const box of drawOrder) drawMenuBox(box, box.label);
    versionFont.drawAnchored(scene, versionLabel(), VERSION.x, VERSION.bottom);
  }

  function drawTrademark(): void {
    trademarkGlyphs = 0;
    for (const { text, x, bottom } of trademarkLines()) {
      noticeFont.drawAnchored(scene, text, x, bottom, () => trademarkGlyphs++);
    }
  }

  function trademarkLines() {
    trademark ??= TRADEMARK_LINES.map(({ index, bottom }) => {
      const text = lookUp(index);
      return { index, text, x: Math.trunc((SCENE.width - noticeFont.measure(text)) / 2), bottom };
    });
    return trademark;
  }

  function lookUp(index: number): string {
    try {
      return string(index);
    } catch (error) {
      trademarkError = String(error);
      return "";
    }
  }

  const screen = {
    noticeFont,
    hitTest: (...at: CanvasPoint): number => (topLayer() === menuLayer ? entryAt(...toScene(...at)) : -1),
    page: (): unknown => topLayer(),
    controlAt: (...at: CanvasPoint): ControlToken | null => topLayer().controlAt(...toScene(...at)),
    press: (...at: CanvasPoint): ControlToken | null => topLayer().press(...toScene(...at)),
    /** Returns the index of the entry that has acted, or -1. */
    release(token: ControlToken, ...at: CanvasPoint): number {
      const acted = topLayer().release(token, ...toScene(...at));
      return typeof acted === "number" ? acted : -1;
    },
    /** A press and its release at once, for scripts. */
    click(...at: CanvasPoint): number {
      const token = screen.press(...at);
      return token === null ? -1 : screen.release(token, ...at);
    },
    cancel: (): void => topLayer().cancel(),
    hover(...at: CanvasPoint): void {
      pointer = pointedAt(...at);
      hot = -1;
      topLayer().hover?.(...toScene(...at));
    },
    key: (code: string): boolean => topLayer().key(code),
    targets: (w: number, h: number): TargetMap =>
      Object.fromEntries(
        [...boxes, ...(selector ? [gatewayBox] : [])].map((box) => [box.label, middleOnCanvas(box, w, h)]),
      ),
    labelAt: (index: number): string | null =>
      items[index]?.label ?? (index === gatewayIndex && selector ? "GATEWAY" : null),

    get overlay() {
      return overlay;
    },
    setOverlay(next: TitleOverlay | null): void {
      overlay = next;
      pressed = -1;
    },
    overlayTargets: (w: number, h: number): TargetMap =>
      Object.fromEntries(
        Object.entries(overlay?.targets() ?? {}).map(([name, [x, y]]) => [name, toCanvas(x, y, w, h)]),
      ),
    selectedGateway: (): SkarServer | null => selector?.selected ?? null,
    gatewaysOpen: dialogOpen,
    gatewayTargets: (w: number, h: number): TargetMap => selector?.targets(w, h) ?? {},

    draw(out: CanvasRenderingContext2D, w: number, h: number, tick: number, phase: "menu" | "trademark" = "menu") {
      const menu = phase === "menu";
      const background = menu ? art.menuBackground : kit.background(FRONTEND.trademark);
      const held = pressed === hot ? pressed : -1;
      const state = [phase, frontEndTicks(tick), held, gatewayText(), versionLabel()].join("|");
      still(dialogOpen() ? null : state, background.path, () => {
        kit.drawBackground(background);
        logo.draw(tick);
        if (menu) drawMenu();
        else drawTrademark();
      });
      if (menu) overlay?.draw(scene);
      kit.present(out, w, h, background.path, menu && overlay !== null);
      if (menu && pointer && hand) drawHand(out, w, h, hand, pointer);
      if (!menu) return { phase, buttons: 0, glyphs: trademarkGlyphs, hot: -1 };
      return { phase, buttons: dialogOpen() ? 0 : boxes.length, hot };
    },

    get evidence() {
      const sizeOf = ({ width, height }: { readonly width: number; readonly height: number }) => [width, height];
      return {
        background: sizeOf(art.menuBackground.tiled.canvas),
        logo: FRONTEND.logoBlack.flatMap((path) =>
          kit
            .cels(path, "units")
            .slice(0, 1)
            .map((cel) => sizeOf(cel.frame)),
        ),
        boxes: boxes.map(({ label, x, y, width, height }) => ({ label, x, y, width, height })),
        hot: screen.labelAt(hot),
        pressed: screen.labelAt(pressed),
        gateway: {
          pending: servers === null,
          ...(servers ?? { enabled: false, servers: [], error: "" }),
          bar: gatewayText(),
          dialog: selector?.evidence ?? null,
        },
        trademark: { lines: trademarkLines(), error: trademarkError },
      };
    },
  };
  return screen satisfies FrontEndControl;
}
