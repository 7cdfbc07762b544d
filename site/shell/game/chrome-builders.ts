/**
 * Builds what a game is drawn and heard with. A local game gets a fresh set; a joined scene runs the same builders for
 * what is still missing. So the two kinds of game never differ in their renderers, only in the data handed to them.
 */

import { SOUND_LOOKUPS } from "../../audio/triggers/trigger-tables.ts";
import { createGameCursor } from "../../hud/game-cursor.ts";
import { createPointerLayer } from "../../hud/pointer-layer.ts";
import { orNull } from "../../lib/errors.ts";
import { isTimeFor, retryTime } from "../../lib/memo.ts";
import { buildChromeMusic } from "../audio/area-music.ts";
import { buildChromeSounds } from "../audio/game-sounds.ts";
import { buildChromeText } from "../display/label-fonts.ts";
import { onlyFromCache } from "../files/fetchers.ts";
import {
  buildChromeSkillSelect,
  buildHeroPanels,
  buildQuestLog,
  buildWaypointPanel,
} from "../hero/build-hero-panels.ts";
import { buildAreaName, buildAutomap } from "../hud/automap.ts";
import { buildChromeHud } from "../hud/build-hud.ts";
import { buildEntryBanner } from "../hud/entry-banner.ts";
import { buildHelpScreen } from "../hud/help-screen.ts";
import { buildMessages } from "../hud/messages.ts";
import { buildInventoryPanel, buildStoragePanels } from "../items/item-panels.ts";
import { buildUnitFx } from "../joined/connection/unit-effects.ts";
import { ensureSpeechBox } from "../npc/build-npc-screen.ts";
import { ensureConfigureControls } from "../panels/configure-controls.ts";
import { ensureGameMenu } from "../panels/game-menu.ts";
import { buildPartyPanel } from "../social/party-screen.ts";
import { sceneIsShown } from "../state/current-game.ts";
import { readerOf, type Shell } from "../state/shell.ts";
import { buildChromeUnits, buildItemRenderer, buildObjectRenderer } from "../world/build-world-renderers.ts";

interface ChromeBuilder {
  /** The step that its failure is reported under; several builders can share one. */
  readonly name: string;
  /** With `fresh` it replaces all of its slots; without, it fills the empty ones. */
  build(shell: Shell, fresh: boolean): void;
  /** A local game starts even when this builder fails. */
  readonly optional?: true;
}

const CHROME_BUILDERS: readonly ChromeBuilder[] = [
  { name: "text", build: buildChromeText },
  { name: "pointer", build: buildChromePointer },
  { name: "units", build: buildChromeUnits },
  { name: "objects", build: buildObjectRenderer },
  { name: "items", build: buildItemRenderer },
  { name: "panels", build: buildInventoryPanel },
  { name: "panels", build: buildHeroPanels },
  { name: "logs", build: buildQuestLog, optional: true },
  { name: "logs", build: buildMessages, optional: true },
  { name: "logs", build: buildPartyPanel, optional: true },
  { name: "storage", build: buildStoragePanels },
  { name: "npc panels", build: buildWaypointPanel },
  { name: "npc panels", build: (shell) => void ensureSpeechBox(shell) },
  // They read their pictures and fonts as they are built, and lead out of a game whose files are out of reach.
  { name: "menus", build: (shell) => void ensureGameMenu(shell) },
  { name: "menus", build: (shell) => void ensureConfigureControls(shell) },
  { name: "hud", build: buildChromeHud },
  { name: "hud", build: buildHelpScreen },
  { name: "units", build: buildEntryBanner },
  { name: "units", build: buildAreaName },
  { name: "automap", build: buildAutomap, optional: true },
  { name: "skill select", build: buildChromeSkillSelect },
  { name: "music", build: buildChromeMusic },
  // The sounds need these tables, each of which takes long to parse where it has hundreds of columns.
  ...SOUND_LOOKUPS.map((parse) => ({
    name: "sounds",
    build: (shell: Shell) => void orNull<unknown>(() => parse(readerOf(shell))),
  })),
  { name: "sounds", build: buildChromeSounds },
  { name: "unit fx", build: buildUnitFx },
];

/**
 * Builds a fresh set for a local game. The failure of a builder that is not optional ends the entry. The browser may run
 * after each, so that no task grows long.
 */
export async function buildLocalChrome(shell: Shell, yieldTurn: () => Promise<void>): Promise<void> {
  shell.frame.playerRenderError = "";
  for (const { build, optional } of CHROME_BUILDERS) {
    try {
      build(shell, true);
    } catch (error) {
      if (!optional) throw error;
      shell.game.sessionError = String(error);
    }
    await yieldTurn();
  }
}

/**
 * Fills the empty slots for a joined scene. Every builder runs; returns the failures as one text, "" for none. What lacks a
 * file is built once that has come.
 */
export function buildMissingChrome(shell: Shell): string {
  const failures: string[] = [];
  for (const { name, build } of CHROME_BUILDERS) {
    try {
      onlyFromCache(shell, () => build(shell, false));
    } catch (error) {
      failures.push(`${name}: ${error}`);
      console.warn(`chrome ${name}`, error);
    }
  }
  return failures.join("; ");
}

/** Fills, from time to time, what a file out of reach has left empty in a joined game. */
export function retryMissingChrome(shell: Shell): void {
  const { connection } = shell;
  if (!sceneIsShown(shell) || !isTimeFor(connection.chromeRetryAt)) return;
  connection.chromeRetryAt = retryTime();
  const incomplete = chromeMissing(shell).length > 0 || Object.values(shell.chrome).includes(null);
  if (incomplete) connection.realmChromeError = buildMissingChrome(shell);
}

/** The members of the set in the order that scripts know, and what they hold; null while they aren't built. */
const chromeMembers = ({ chrome, display, items, social, audio }: Shell) => ({
  hoverPlatePalette: chrome.hoverPlatePalette,
  hoverFont: display.hoverFont,
  automapFont: chrome.automapFont,
  groundLabelFont: chrome.groundLabelFont,
  gameCursor: chrome.gameCursor,
  pointerLayer: chrome.pointerLayer,
  playerRenderer: chrome.playerRenderer,
  missileRenderer: chrome.missileRenderer,
  skillFx: chrome.skillFx,
  stateFx: chrome.stateFx,
  unitOverlayFx: chrome.unitOverlayFx,
  overlayRenderer: chrome.overlayRenderer,
  weatherRenderer: chrome.weatherRenderer,
  corpseRenderer: chrome.corpseRenderer,
  monsterRenderer: chrome.monsterRenderer,
  npcSpeechAlertRenderer: chrome.npcSpeechAlertRenderer,
  areaNameRenderer: chrome.areaNameRenderer,
  entryBannerRenderer: chrome.entryBanner,
  inventoryPanelRenderer: items.inventoryPanelRenderer,
  characterPanelRenderer: chrome.characterPanel,
  hirelingPanelRenderer: chrome.hirelingPanel,
  skillPanelRenderer: chrome.skillPanel,
  questLogRenderer: chrome.questLog,
  messageLogRenderer: chrome.messageLogRenderer,
  partyRenderer: social.partyPanel.object,
  bubbleRenderer: chrome.bubbleRenderer,
  stashPanelRenderer: items.stash.object,
  cubePanelRenderer: items.cube.object,
  stashGoldRenderer: items.gold.object,
  waypointPanelRenderer: chrome.waypointPanel,
  beltRenderer: chrome.beltRenderer,
  beltTooltip: chrome.beltTooltip,
  controlPanelRenderer: chrome.controlPanel,
  hudHelp: chrome.hudHelp,
  helpRenderer: chrome.helpRenderer,
  automapOverlay: chrome.automapOverlay,
  skillSelectRenderer: chrome.skillSelect,
  actMusic: audio.music.object,
  uiClickSounds: audio.click.object,
  unitSounds: audio.unitSounds.object,
  combatSounds: audio.triggers?.combatSounds ?? null,
  eventSounds: audio.triggers?.eventSounds ?? null,
  missileSounds: audio.triggers?.missileSounds ?? null,
  ambient: audio.ambient,
});

export const chromeMissing = (shell: Shell): string[] =>
  Object.entries(chromeMembers(shell)).flatMap(([name, member]) => (member === null ? [name] : []));

function buildChromePointer(shell: Shell, fresh: boolean): void {
  const { chrome, page } = shell;
  if (!fresh && chrome.pointerLayer) return;
  chrome.gameCursor = createGameCursor({ read: readerOf(shell), documentObject: page.document, now: page.now });
  chrome.pointerLayer = createPointerLayer({
    gameCursor: chrome.gameCursor,
    cursorItem: (...drawing) => shell.items.inventoryPanelRenderer?.drawCursorItem(...drawing) ?? null,
  });
}
