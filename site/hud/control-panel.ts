/** Draws the band at the bottom of the game screen: the orbs, and between them the console with its buttons and bars. */
import { type ActArt, actArt } from "../drawing/act-art.ts";
import type { CanvasSource } from "../drawing/frame-canvas.ts";
import {
  CELL_FLUID,
  CELL_MENU,
  CELL_OVERLAP,
  CELL_RUN,
  hudButtonsDrawList,
  orbDrawList,
  rulesBound,
} from "../engine/client-rules.ts";
import type { SessionSnapshot } from "../engine/parsers/session-snapshot.ts";
import type { EngineDrawRecord } from "../engine/records/hud.ts";
import type { HudOrbValues } from "../engine/records/session-hero.ts";
import { PLAYER_MODE } from "../engine/values.ts";
import type { ReadAsset } from "../lib/read-asset.ts";
import { drawInFrame, FRAME_HEIGHT, type HudOrigin, toFrame } from "../panel-basics/hud-origin.ts";
import { drawAddPointButtons, type UnspentPoints } from "./add-point-buttons.ts";
import {
  createStaminaBar,
  drawExperienceBar,
  type Experience,
  experiencePixels,
  type Stamina,
  type StaminaFill,
} from "./control-bars.ts";
import type { ControlPanelDraw, MiniPanelDraw } from "./control-hits.ts";
import { CONTROL_LAYOUT, HUD_LAYOUT, PANEL_ACT, PANEL_SCREEN_TOP, panelFrame } from "./control-layout.ts";
import { type Cel, type CelTable, drawCel, replayCels, replayOrbs } from "./replay-cels.ts";

type Context = CanvasRenderingContext2D;
type Hero = Pick<SessionSnapshot, "player" | "mode">;
type Progress = Experience & UnspentPoints;

export interface HudDrawState {
  /** Without them the orbs show the snapshot's values. */
  readonly orbs?: HudOrbValues | null;
  /** Without it there is no stamina bar. */
  readonly stamina?: Stamina | null;
  readonly runToggle?: boolean;
  readonly arrowOpen?: boolean;
  /** Whether the row of icons is shown, and how far it is moved aside. */
  readonly iconRow?: boolean;
  readonly offsetX?: number;
  /** The index of the held icon, and of the held add-point button. */
  readonly miniPressed?: number;
  readonly levelPressed?: number;
  /** The held button, and the pointer in canvas pixels. */
  readonly hudPressed?: "run" | "menu" | null;
  readonly hudPointer?: { readonly x: number; readonly y: number };
}

/** The panel of one frame as plain data, with everything that the engine decides. Any thread can draw it. */
export interface PanelPlan {
  readonly width: number;
  readonly height: number;
  readonly advancement: Progress | null;
  readonly state: HudDrawState;
  readonly orbs: readonly EngineDrawRecord[];
  readonly buttons: readonly EngineDrawRecord[];
  readonly stamina: StaminaFill | null;
  /** The filled width of the experience bar. */
  readonly experience: number;
}

export interface ControlPanelRenderer {
  plan(width: number, height: number, hero: Hero, advancement: Progress | null, state: HudDrawState): PanelPlan;
  /** `strips` fills the band beside the console on a wide canvas. */
  draw(ctx: Context, plan: PanelPlan, strips?: ((ctx: Context) => void) | null): ControlPanelDraw;
}

const PANEL_FILE = "data\\global\\ui\\PANEL\\800ctrlpnl7.dc6";
const FLUID_FILE = "data\\global\\ui\\PANEL\\hlthmana.DC6";
const RIM_FILE = "data\\global\\ui\\PANEL\\overlap.DC6";
const { miniPanel, miniButtons, menuButton, runButton, levelButtons } = HUD_LAYOUT;
export const CONTROL_PANEL_FILES: readonly string[] = [
  ...[PANEL_FILE, FLUID_FILE, RIM_FILE],
  ...[miniPanel, miniButtons, menuButton, runButton, levelButtons].map(({ file }) => file),
];
/** The panel's sheet: the life orb's socket, four pieces of the console, the mana orb's socket, one unused. */
const PANEL_FRAMES = 7;
const [LIFE_SOCKET, MANA_SOCKET] = [0, 5];

function loadSheets(art: ActArt) {
  const sheet = (path: string): Cel[] =>
    art.frames(path).map((dc6, frame) => ({ dc6, frame, path, image: art.image(PANEL_ACT, dc6) }));
  const [panel, fluid, rim] = [sheet(PANEL_FILE), sheet(FLUID_FILE), sheet(RIM_FILE)];
  if (panel.length !== PANEL_FRAMES || fluid.length < 2 || rim.length < 2) {
    throw new Error("unexpected retail control-panel frame set");
  }
  const small = ({ file }: { readonly file: string }, leastFrames: number) => {
    const cels = sheet(file);
    if (cels.length < leastFrames) throw new Error("unexpected retail mini-panel frame set");
    return cels;
  };
  const engineCels: CelTable = {
    [CELL_FLUID]: fluid.slice(0, 2),
    [CELL_OVERLAP]: rim.slice(0, 2),
    [CELL_RUN]: small(HUD_LAYOUT.runButton, 3),
    [CELL_MENU]: small(HUD_LAYOUT.menuButton, 3),
  };
  return {
    panel,
    engineCels,
    row: small(HUD_LAYOUT.miniPanel, 1),
    icons: small(HUD_LAYOUT.miniButtons, 15),
    level: small(HUD_LAYOUT.levelButtons, 2),
  };
}

type Sheets = ReturnType<typeof loadSheets>;

function drawPieces(ctx: Context, { panel }: Sheets, edge: number): void {
  const { healthX, centerX, manaX } = CONTROL_LAYOUT;
  drawCel(ctx, panel[LIFE_SOCKET]!, healthX - edge, PANEL_SCREEN_TOP);
  let left: number = centerX;
  // The console's last row lies just below the screen.
  for (const cel of panel.slice(LIFE_SOCKET + 1, MANA_SOCKET)) {
    left += drawCel(ctx, cel, left, FRAME_HEIGHT - cel.image.height + 1).w;
  }
  drawCel(ctx, panel[MANA_SOCKET]!, manaX + edge, PANEL_SCREEN_TOP);
}

function orbRecords({ player, mode }: Hero, { orbs }: HudDrawState): EngineDrawRecord[] {
  if (!rulesBound()) return [];
  const levels = orbs ?? { life: player.hp, lifeMax: player.hpMax, mana: player.mana, manaMax: player.manaMax };
  return orbDrawList(levels, mode !== PLAYER_MODE.DD);
}

function buttonRecords(frame: HudOrigin, state: HudDrawState): EngineDrawRecord[] {
  if (!rulesBound()) return [];
  const { hudPointer, hudPressed, runToggle = false, arrowOpen = true } = state;
  const [x, y] = hudPointer ? toFrame(frame, hudPointer.x, hudPointer.y) : [-1, -1];
  return hudButtonsDrawList({
    x: Math.round(x),
    y: Math.round(y),
    running: runToggle,
    runHot: hudPressed === "run",
    arrowOpen,
    arrowHot: hudPressed === "menu",
  });
}

function drawIconRow(ctx: Context, { row, icons }: Sheets, state: HudDrawState): MiniPanelDraw {
  const offsetX = Math.round(state.offsetX ?? 0);
  const container = drawCel(ctx, row[miniPanel.frame]!, miniPanel.x + offsetX, miniPanel.y);
  const buttons = Object.values(miniButtons.frames).map((frame, i) => {
    const cel = (state.miniPressed === i && icons[frame + 1]) || icons[frame]!;
    return drawCel(ctx, cel, miniButtons.x + miniButtons.stride * i + offsetX, miniButtons.y);
  });
  return { container, buttons, offsetX };
}

export function createControlPanelRenderer(read: ReadAsset, documentObject: CanvasSource): ControlPanelRenderer {
  const art = actArt(read, documentObject);
  const sheets = loadSheets(art);
  const staminaBar = createStaminaBar(art);

  return {
    plan: (width, height, hero, advancement, state) => ({
      width,
      height,
      advancement,
      state,
      orbs: orbRecords(hero, state),
      buttons: buttonRecords(panelFrame(width, height), state),
      stamina: state.stamina ? staminaBar.measure(state.stamina, state.orbs) : null,
      experience: advancement ? experiencePixels(advancement) : 0,
    }),

    draw(ctx, { width, height, advancement, state, orbs, buttons, stamina, experience }, strips) {
      const frame = panelFrame(width, height);
      const { scale, x, edge } = frame;
      const y = frame.y + PANEL_SCREEN_TOP * scale;
      const drawButton = (handle: number) => {
        const own = buttons.filter(({ cell }) => cell === handle);
        return replayCels(ctx, own, sheets.engineCels)[0] ?? null;
      };

      return drawInFrame(ctx, frame, () => {
        drawPieces(ctx, sheets, edge);
        replayOrbs(ctx, orbs, sheets.engineCels, edge);
        if (edge > 0) strips?.(ctx);
        const runButton = drawButton(CELL_RUN);
        if (stamina) staminaBar.draw(ctx, frame, stamina);
        const menuButton = drawButton(CELL_MENU);
        const levelButtons = drawAddPointButtons(ctx, sheets.level, advancement, state.levelPressed);
        const miniPanel = state.iconRow === false ? null : drawIconRow(ctx, sheets, state);
        drawExperienceBar(ctx, experience);
        return { x, y, scale, edge, hud: { runButton, menuButton, levelButtons, miniPanel } };
      });
    },
  };
}
