/** The film menu, and the screen on which its films and those of a game play. */
import { DRAW_MODE } from "../../drawing/drawlist.ts";
import { createCanvas, READ_BACK } from "../../drawing/frame-canvas.ts";
import { FRONTEND } from "../../drawing/frontend-files.ts";
import {
  type Box,
  type CanvasPoint,
  inBox,
  middleOnCanvas,
  type Point,
  SCENE,
  sceneTransform,
  type TargetMap,
} from "../../lib/scene.ts";
import type { ControlToken, FrontEndControl } from "../front-end-control.ts";
import {
  type ButtonArt,
  buttonArt,
  buttonBox,
  type Cel,
  centredPen,
  createStill,
  drawCelAt,
  drawHand,
  pointedAt,
  type SceneArt,
  sceneKit,
  stateShown,
} from "../scene-kit.ts";
import { createCinematicPlayback } from "./current-film.ts";
import type { FilmSource } from "./film-download.ts";
import { drawFilmNotice } from "./film-notice.ts";
import { type MovieOptions, openMovie } from "./film-playback.ts";

/** The films between the acts. Only one with a label can be chosen here; a game asks for any of them. */
export const CINEMATICS: readonly { readonly label?: string; readonly path: string }[] = Object.freeze([
  { label: "THE WARDEN'S LAMENT", path: "data\\local\\video\\Eng\\q9intro640x292.bik" },
  { path: "data\\local\\video\\Eng\\Act02start640x292.bik" },
  { path: "data\\local\\video\\Eng\\Act03start640x292.bik" },
  { path: "data\\local\\video\\Eng\\Act04start640x292.bik" },
  { path: "data\\local\\video\\Eng\\Act04end640x292.bik" },
  { path: "data\\local\\video\\ENG\\Q9x_Intro_640x292.bik" },
  { path: "data\\local\\video\\ENG\\Q9x_Out_640x292.bik" },
]);

const CINEMATICS_ASSETS = {
  dialog: "data\\global\\ui\\FrontEnd\\CinematicsSelectionEXP.dc6",
  row: "data\\global\\ui\\FrontEnd\\WideButtonBlank.dc6",
  cancel: "data\\global\\ui\\FrontEnd\\MediumButtonBlank.dc6",
  heading: "data\\local\\font\\latin\\font24.dc6",
} as const;

/** The files that the title hasn't loaded yet. */
export const CINEMATICS_FILES: readonly string[] = [CINEMATICS_ASSETS.dialog, CINEMATICS_ASSETS.cancel];

/** Cels and texts stand on these rows. */
const CINEMATICS_LAYOUT = {
  dialogAt: [
    [237, 335],
    [493, 335],
    [237, 505],
    [493, 505],
  ],
  heading: { text: "SELECT CINEMATICS", bottom: 133, colour: 4 },
  rowX: 262,
  rowY: [181, 224, 268, 310, 353, 396, 439],
  cancel: { x: 334, bottom: 488 },
  labelRise: 8,
} as const;

/** Films are as wide as the scene, and stand in its middle. */
const STRIP = { width: 640, height: 292, top: 117.5, shownHeight: 365 } as const;

/** The press target during a film: its release skips the film. */
const FILM: ControlToken = "movie";

const cinematicsHeldBase = ({ states }: ButtonArt, held: boolean): readonly Cel[] => stateShown(states, held);

interface Control {
  readonly id: string;
  readonly box: Box;
  readonly art: ButtonArt;
  /** A control without a label is dim and can't be pressed. */
  readonly label: string | undefined;
  act(): void;
}

interface FilmMenuOptions extends SceneArt {
  onExit(): void;
  /** A text of the game's string tables, by key; "" when there is none. */
  string(key: string): string;
  play(index: number, path: string): void;
}

function createFilmMenu({ onExit, string, play, ...source }: FilmMenuOptions) {
  const kit = sceneKit(source);
  const background = kit.background(FRONTEND.background);
  const dialog = kit.cels(CINEMATICS_ASSETS.dialog);
  const labelFont = kit.labelFont(FRONTEND.font, "sky");
  const { heading } = CINEMATICS_LAYOUT;
  const headingFont = kit.font(CINEMATICS_ASSETS.heading, heading.colour);
  const hand = kit.cels(FRONTEND.cursor)[0];
  const drawStill = createStill(kit.canvas, source.documentObject);

  const rowArt = buttonArt(kit.cels(CINEMATICS_ASSETS.row), 2);
  const cancelArt = buttonArt(kit.cels(CINEMATICS_ASSETS.cancel), 1);
  const { rowX, rowY, cancel } = CINEMATICS_LAYOUT;
  const controls: readonly Control[] = [
    ...CINEMATICS.map(({ label, path }, i) => ({
      id: `row${i}`,
      box: buttonBox(rowArt, rowX, rowY[i]!),
      art: rowArt,
      label,
      act: () => play(i, path),
    })),
    {
      id: "cancel",
      box: buttonBox(cancelArt, cancel.x, cancel.bottom),
      art: cancelArt,
      label: string("strCancel") || "CANCEL",
      act: onExit,
    },
  ];

  /** On this screen a cel's x offset counts and its y offset does not. */
  function drawMenuCel(cel: Cel, x: number, bottom: number, dimmed: boolean): void {
    const [left, top] = [x + cel.frame.offsetX, bottom - cel.frame.height + 1];
    if (dimmed) kit.blendCelAt(cel, left, top, DRAW_MODE.half);
    else drawCelAt(kit.context, cel, left, top);
  }

  function drawControl({ art, box, label }: Control, held: boolean): void {
    const bottom = box.y + box.height - 1;
    let x = box.x;
    for (const cel of cinematicsHeldBase(art, held)) {
      drawMenuCel(cel, x, bottom, !label);
      x += cel.frame.width;
    }
    if (!label) return;
    const pen = centredPen(labelFont, label, box.x, box.width);
    labelFont.drawAnchored(kit.context, label, pen, bottom - CINEMATICS_LAYOUT.labelRise);
  }

  function drawMenu(held: Control | null): void {
    kit.drawBackground(background);
    CINEMATICS_LAYOUT.dialogAt.forEach(([x, bottom], i) => {
      const cel = dialog[i];
      if (cel) drawMenuCel(cel, x, bottom, false);
    });
    const { x, width } = controls[0]!.box;
    const pen = centredPen(headingFont, heading.text, x, width);
    headingFont.drawAnchored(kit.context, heading.text, pen, heading.bottom);
    for (const control of controls) drawControl(control, control === held);
  }

  return {
    controls,
    draw(out: CanvasRenderingContext2D, w: number, h: number, held: Control | null, pointer: Point | null): void {
      drawStill(held?.id ?? "", background.path, () => drawMenu(held));
      kit.present(out, w, h, background.path);
      if (hand && pointer) drawHand(out, w, h, hand, pointer);
    },
  };
}

export interface CinematicsScreenOptions extends Omit<FilmMenuOptions, "play">, FilmSource {
  readonly read: FilmSource["read"];
  readonly volume: MovieOptions["volume"];
  /** False for a game's film: the art of a menu would hold the game up. */
  readonly hasMenu?: boolean;
}

export type CinematicsScreen = ReturnType<typeof createCinematicsScreen>;

export function createCinematicsScreen({ hasMenu = true, ...options }: CinematicsScreenOptions) {
  const { canvas: strip, context: stripContext } = createCanvas(
    options.documentObject,
    STRIP.width,
    STRIP.height,
    READ_BACK,
  );
  const playback = createCinematicPlayback((request) => openMovie({ ...request, ...options }));
  const menu = hasMenu ? createFilmMenu({ ...options, play: playback.play }) : null;
  const controls = menu?.controls ?? [];
  let pressed: Control | null = null;
  let pointer: Point | null = null;
  /** The film is a game's: its end leaves the screen. */
  let requested = false;

  const controlAt = (point: Point | null) =>
    (point && controls.find(({ box, label }) => label && inBox(box, ...point))) ?? null;

  function endFilm(): void {
    playback.stop();
    if (!requested) return;
    requested = false;
    options.onExit();
  }

  const screen = {
    page: () => screen.playing,
    controlAt: (...at: CanvasPoint): ControlToken | null =>
      screen.playing ? FILM : (controlAt(pointedAt(...at))?.id ?? null),
    press(...at: CanvasPoint): ControlToken | null {
      if (screen.playing) return FILM;
      pointer = pointedAt(...at);
      pressed = controlAt(pointer);
      return pressed?.id ?? null;
    },
    release(token: ControlToken, ...at: CanvasPoint): boolean {
      if (token === FILM) {
        endFilm();
        return true;
      }
      const control = controlAt(pointedAt(...at));
      pressed = null;
      if (!control || control.id !== token) return false;
      control.act();
      return true;
    },
    cancel(): void {
      pressed = null;
    },
    hover(...at: CanvasPoint): void {
      pointer = pointedAt(...at);
    },
    escape(): void {
      if (screen.playing) endFilm();
      else options.onExit();
    },
    targets: (w: number, h: number): TargetMap =>
      Object.fromEntries(controls.filter(({ label }) => label).map(({ id, box }) => [id, middleOnCanvas(box, w, h)])),

    /** Plays a film that a game asks for; false when there is none under this number. */
    playIndex(index: number): boolean {
      const film = CINEMATICS[index];
      if (!film) return false;
      playback.play(index, film.path);
      requested = true;
      return true;
    },
    /** Stops the film without calling `onExit`. */
    stop: playback.stop,
    /** A film is opening or on the screen. */
    get playing(): boolean {
      return playback.playing !== null;
    },
    /** Ends a film that is over, and a game's film that could not be opened. */
    step(): void {
      const couldNotOpen = requested && !screen.playing;
      if (playback.step() || couldNotOpen) endFilm();
    },
    draw(out: CanvasRenderingContext2D, w: number, h: number): void {
      if (screen.playing) {
        if (playback.opening) drawFilmNotice(out, w, h, performance.now() - playback.openingAt);
        if (!playback.movie?.draw(stripContext, strip.width, strip.height)) return;
        const { scale, left, top } = sceneTransform(w, h);
        out.imageSmoothingEnabled = scale < 1;
        out.drawImage(strip, left, top + Math.round(STRIP.top * scale), SCENE.width * scale, STRIP.shownHeight * scale);
        return;
      }
      menu?.draw(out, w, h, pressed && controlAt(pointer) === pressed ? pressed : null, pointer);
    },
    /** The page doesn't read it. */
    get pressedId() {
      return pressed?.id ?? null;
    },
    get evidence() {
      return {
        boxes: controls.map(({ id, box }) => ({ id, ...box })),
        films: CINEMATICS,
        playing: playback.playing,
        film: playback.movie?.evidence() ?? null,
        error: playback.error,
      };
    },
  };
  return screen satisfies FrontEndControl;
}
