/**
 * The page's state: one record made of slices. A flow takes the shell and touches the
 * slices that it needs; what can be computed from the state is not stored in it.
 */

import { createEngine, type Engine } from "../../engine/engine.ts";
import { createMpqAssetReader, type MpqAssetReader } from "../../files/mpq-assets.ts";
import { setDecoderEngine } from "../../formats/engine-decoders.ts";
import { createLatest } from "../../lib/latest.ts";
import { parseQuery, type Query } from "../../lib/query.ts";
import type { Links } from "./links.ts";
import type { Page } from "./page.ts";
import { SCREEN, type Screen } from "./screens.ts";
import { type AudioState, createAudioState } from "./slices/audio-state.ts";
import { type AutomapState, createAutomapState } from "./slices/automap-state.ts";
import { type AutomationState, createAutomationState } from "./slices/automation-state.ts";
import { type ChromeState, createChromeState } from "./slices/chrome-state.ts";
import { type ConnectionState, createConnectionState } from "./slices/connection-state.ts";
import { createDisplayState, type DisplayState } from "./slices/display-state.ts";
import { createFilesState, type FilesState } from "./slices/files-state.ts";
import { createFrameState, type FrameState } from "./slices/frame-state.ts";
import { createFrontEndState, type FrontEndState } from "./slices/front-end-state.ts";
import { createGameState, type GameState } from "./slices/game-state.ts";
import { createHeroState, type HeroState } from "./slices/hero-state.ts";
import { createHudState, type HudState } from "./slices/hud-state.ts";
import { createInputState, type InputState } from "./slices/input-state.ts";
import { createItemsState, type ItemsState } from "./slices/items-state.ts";
import { createJoinedState, type JoinedState } from "./slices/joined-state.ts";
import { createLoopState, type LoopState } from "./slices/loop-state.ts";
import { createMenusState, type MenusState } from "./slices/menus-state.ts";
import { createMessagesState, type MessagesState } from "./slices/messages-state.ts";
import { createNpcState, type NpcState } from "./slices/npc-state.ts";
import { createOnlineState, type OnlineState } from "./slices/online-state.ts";
import { createPanelsState, type PanelsState } from "./slices/panels-state.ts";
import { createSavesState, type SavesState } from "./slices/saves-state.ts";
import { createSocialState, type SocialState } from "./slices/social-state.ts";
import { createStashPagesState, type StashPagesState } from "./slices/stash-pages-state.ts";
import { createTerrainState, type TerrainState } from "./slices/terrain-state.ts";
import { createTitleState, type TitleState } from "./slices/title-state.ts";

export interface Shell {
  readonly page: Page;
  readonly links: Links;
  /** The switches of the address; none is set on a public visit. */
  readonly switches: Query;
  /** The screen that is up. */
  screen: Screen;
  /** Aborted when another screen comes up: what was asked for on this one is no longer wanted. */
  readonly screenVisit: AbortSignal;
  /** The page boots straight into a game; only automation asks for it. */
  readonly playMode: boolean;
  readonly loop: LoopState;
  readonly display: DisplayState;
  readonly terrain: TerrainState;
  readonly chrome: ChromeState;
  readonly frame: FrameState;
  readonly input: InputState;
  readonly audio: AudioState;
  readonly files: FilesState;
  readonly connection: ConnectionState;
  readonly online: OnlineState;
  readonly joined: JoinedState;
  readonly messages: MessagesState;
  readonly automap: AutomapState;
  readonly title: TitleState;
  readonly frontEnd: FrontEndState;
  readonly saves: SavesState;
  readonly game: GameState;
  readonly hero: HeroState;
  readonly panels: PanelsState;
  readonly hud: HudState;
  readonly menus: MenusState;
  readonly npc: NpcState;
  readonly items: ItemsState;
  readonly stashPages: StashPagesState;
  readonly social: SocialState;
  readonly automation: AutomationState;
}

export function createShell(page: Page, links: Links): Shell {
  const switches = parseQuery(page.entry.search);
  const playMode = switches.is("play");
  const loop = createLoopState(page);
  let screen: Screen = playMode ? SCREEN.GAME : SCREEN.TITLE;
  const visits = createLatest();
  visits.begin();
  return {
    page,
    links,
    switches,
    get screen() {
      return screen;
    },
    set screen(next) {
      if (next !== screen) {
        visits.begin();
        loop.hasMoved = true;
      }
      screen = next;
    },
    get screenVisit() {
      return visits.signal;
    },
    playMode,
    loop,
    display: createDisplayState(page),
    terrain: createTerrainState(switches),
    chrome: createChromeState(),
    frame: createFrameState(),
    input: createInputState(page),
    audio: createAudioState(page, playMode),
    files: createFilesState(),
    connection: createConnectionState(page, () => handle({ page }).engine),
    online: createOnlineState(),
    joined: createJoinedState(),
    messages: createMessagesState(),
    automap: createAutomapState(),
    title: createTitleState(page, links),
    frontEnd: createFrontEndState(),
    saves: createSavesState(page),
    game: createGameState(switches),
    hero: createHeroState(),
    panels: createPanelsState(switches),
    hud: createHudState(),
    menus: createMenusState(page),
    npc: createNpcState(),
    items: createItemsState(),
    stashPages: createStashPagesState(page, switches),
    social: createSocialState(),
    automation: createAutomationState(),
  };
}

/** What the hit tests of screens, panels and dialogs take after a canvas point. */
export const canvasSize = ({ page }: Shell): [width: number, height: number] => [page.canvas.width, page.canvas.height];

/** Whether the engine can be called. */
export const engineIsReady = ({ page }: Shell): boolean => page.engineModule() !== undefined;

const handles = new WeakMap<object, { engine: Engine; read: MpqAssetReader }>();

function handle({ page }: Pick<Shell, "page">) {
  const module = page.engineModule();
  if (!module) throw new Error("the engine isn't running");
  let known = handles.get(module);
  if (!known) {
    known = { engine: createEngine(module), read: createMpqAssetReader(module) };
    handles.set(module, known);
    setDecoderEngine(known.engine);
  }
  return known;
}

/** The engine's handle, once it is ready. */
export const engineOf = (shell: Shell): Engine => handle(shell).engine;

/** Reads a file of the game's archives, once the engine is ready. */
export const readerOf = (shell: Shell): MpqAssetReader => handle(shell).read;

/** A text of the game's string tables, by key or by index; "" when there is none. */
export const gameText = (shell: Shell, name: string | number): string =>
  typeof name === "number"
    ? engineOf(shell).text("q9_lang_string_by_index", name)
    : engineOf(shell).text("q9_lang_string", name);
