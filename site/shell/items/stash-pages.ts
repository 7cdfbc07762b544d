/** The page control on the stash: loads its art, draws it, turns pages and moves the shared gold. */
import { actArt } from "../../drawing/act-art.ts";
import { STAT } from "../../engine/packets/server-packets.ts";
import { givenCoffrelSource, servedCoffrelSource } from "../../files/coffrel-files.ts";
import { decodeDc6 } from "../../formats/dc6.ts";
import { parseCoffrelIni } from "../../items/coffrel-settings.ts";
import { drawPageControl, extraButtonAt, pageTarget } from "../../items/coffrel-stash-ui.ts";
import type { ItemClick } from "../../items/realm-storage-input.ts";
import { errorMessage } from "../../lib/errors.ts";
import { drawInFrame, hudOrigin } from "../../panel-basics/hud-origin.ts";
import {
  coffrelUsed,
  type GoldMove,
  liveSet,
  type StashPages,
  setOf,
  sharedGoldChange,
  turnPage,
} from "../../saves/stash-pages.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { hoverPoint } from "../picking/pointer-owners.ts";
import { SHARED_IN_USE } from "../saves/stash-page-files.ts";
import { persistCurrentCharacter } from "../saves/write-character.ts";
import { engineIsReady, engineOf, readerOf, type Shell } from "../state/shell.ts";
import { openStash, panelPoint, stashPagesArt } from "./layouts.ts";

const BOOT_POLL_MS = 250;
const SHEET_FRAMES = { stash: 12, gold: 4 } as const;

/** Runs once, at the page's start. Without the art the whole feature is off. */
export async function loadCoffrelArt(shell: Shell): Promise<void> {
  const { stashPages: state, page } = shell;
  if (!state.enabled) return;
  while (!engineIsReady(shell)) await new Promise((resolve) => setTimeout(resolve, BOOT_POLL_MS));
  const source = page.boot()?.byo ? givenCoffrelSource(window.__q9CoffrelFiles) : await servedCoffrelSource(fetch);
  state.cfg = parseCoffrelIni((await source.ini().catch(() => null)) ?? "");
  let failure = "Coffrel art missing, stash stays retail";
  try {
    const stashFile = await source.art("StashBtns");
    const goldFile = await source.art("SharedGoldBtns");
    const panel = await source.art("TradeStash");
    failure = "Coffrel art";
    const [stash, gold] = [decodeDc6(stashFile).frames, decodeDc6(goldFile).frames];
    if (stash.length < SHEET_FRAMES.stash || gold.length < SHEET_FRAMES.gold) throw new Error("too few buttons");
    // A damaged panel is to fail here, not in every frame.
    decodeDc6(panel);
    state.art = { stash, gold, panel };
  } catch (error) {
    state.enabled = false;
    state.error = `${failure}: ${errorMessage(error)}`;
  }
}

export function drawStashPages(shell: Shell, { ctx, w, h, snapshot }: GameFrame): void {
  const { stashPages: state, items, page } = shell;
  const art = stashPagesArt(shell);
  const pointer = hoverPoint(shell);
  state.drawn = null;
  if (!art || !items.stash.object || !items.stash.drawn) return;
  const control = {
    art,
    cels: actArt(readerOf(shell), page.document),
    text: items.stash.object.text,
    cfg: state.cfg,
    showShared: state.pages?.showShared ?? false,
    act: snapshot.act,
    pointer: panelPoint(shell, pointer.x, pointer.y),
  };
  state.drawn = drawInFrame(ctx, hudOrigin(w, h), () => drawPageControl(ctx, control));
}

/** Takes a point of the frame. */
export const stashPageButtonAt = (shell: Shell, x: number, y: number) =>
  (stashPagesArt(shell) && openStash(shell) && extraButtonAt(shell.stashPages.cfg, x, y)) || null;

/** Returns whether the click was on one of the buttons, even if its action was refused. */
export function clickStashPages(shell: Shell, { x, y, primary, shift }: ItemClick): boolean {
  const name = primary && stashPageButtonAt(shell, x, y);
  if (!name) return false;

  if (name === "putGold" || name === "takeGold") coffrelMoveGold(shell, name === "putGold" ? "put" : "take");
  else if (name === "shared") changePages(shell, (pages) => toggleSet(shell, pages));
  else {
    changePages(shell, (pages) => {
      const target = pageTarget(name, liveSet(pages).shown, shift, coffrelUsed(pages, pages.showShared));
      return turnTo(shell, pages, target, pages.showShared);
    });
  }
  return true;
}

/** Returns whether that page is showing afterwards. The set defaults to the one that is showing. */
export const coffrelSwap = (shell: Shell, page: number, shared?: boolean): boolean =>
  changePages(shell, (pages) => turnTo(shell, pages, page, shared ?? pages.showShared));

/** Moves as much gold as fits. Returns whether any moved. */
export const coffrelMoveGold = (shell: Shell, kind: GoldMove): boolean =>
  changePages(shell, (pages) => {
    requireSharedLock(shell);
    const engine = engineOf(shell);
    const carried = engine.call("q9_session_player_gold") >>> 0;
    const change = sharedGoldChange(kind, pages.gold, carried, engine.call("q9_session_player_stat", STAT.level, 0));
    if (change === 0 || engine.call("q9_session_set_stat", STAT.gold, carried - change) === 0) return false;
    pages.gold += change;
    pages.sharedDirty = true;
    return true;
  });

const toggleSet = (shell: Shell, pages: StashPages) =>
  turnTo(shell, pages, setOf(pages, !pages.showShared).shown, !pages.showShared);

function turnTo(shell: Shell, pages: StashPages, page: number, shared: boolean): true {
  if (shared) requireSharedLock(shell);
  if (shared !== pages.showShared || page !== liveSet(pages).shown) turnPage(pages, page, shared);
  return true;
}

function requireSharedLock({ stashPages }: Shell): void {
  if (!stashPages.holdsSharedLock) throw new Error(SHARED_IN_USE);
}

/** Saves after a change that returns true, and keeps the reason of one that throws. */
function changePages(shell: Shell, change: (pages: StashPages) => boolean): boolean {
  const { stashPages: state, game } = shell;
  if (!state.enabled || !game.session) return false;
  try {
    if (!state.pages) throw new Error("swap before load finished");
    if (!change(state.pages)) return false;
    if (game.hero.name) state.lastWrite = persistCurrentCharacter(shell).then((header) => header !== null);
    return true;
  } catch (error) {
    state.error = errorMessage(error);
    return false;
  }
}
