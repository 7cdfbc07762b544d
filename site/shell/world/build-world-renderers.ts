/** The chrome builders of everything that stands in the world. */
import { createNpcSpeechAlertRenderer } from "../../npc/speech/npc-speech-alert.ts";
import { createSkillFx } from "../../world/effects/skill-fx.ts";
import { createStateFx } from "../../world/effects/state-fx.ts";
import { createUnitOverlayFx } from "../../world/effects/unit-overlay-fx.ts";
import { createItemRenderer } from "../../world/sprites/item-renderer.ts";
import { createMissileRenderer } from "../../world/sprites/missile-renderer.ts";
import { createMonsterRenderer } from "../../world/sprites/monster/monster-renderer.ts";
import { createObjectRenderer } from "../../world/sprites/object/object-renderer.ts";
import { createPlayerRenderer } from "../../world/sprites/player/player-renderer.ts";
import { createWeatherRenderer } from "../../world/weather/weather-renderer.ts";
import { missileCelFile } from "../display/snap-or.ts";
import { mayLoadSprite } from "../display/sprite-budget.ts";
import { aheadOfFrame } from "../files/fetchers.ts";
import { engineOf, readerOf, type Shell } from "../state/shell.ts";
import { slotFiller } from "../state/slices/chrome-state.ts";

export function buildChromeUnits(shell: Shell, fresh: boolean): void {
  const fill = slotFiller(shell.chrome, fresh);
  const read = readerOf(shell);
  const { document } = shell.page;
  const mayLoad = () => mayLoadSprite(shell);
  fill("playerRenderer", () => createPlayerRenderer(read, document, { shadow: true }));
  fill("missileRenderer", () => createMissileRenderer(read, document, (id) => missileCelFile(shell, id)));
  buildEffects(shell, fresh);
  fill("weatherRenderer", () => createWeatherRenderer({ read }));
  fill("npcSpeechAlertRenderer", () => createNpcSpeechAlertRenderer(read, document));
  fill("corpseRenderer", () => createPlayerRenderer(read, document));
  const whenIdle = (work: () => void) => aheadOfFrame(shell, work);
  fill("monsterRenderer", () => createMonsterRenderer(read, document, { shadow: true, mayLoad, whenIdle }));
}

/** The four are built together, and a game can do without them. */
function buildEffects(shell: Shell, fresh: boolean): void {
  const { chrome, page } = shell;
  if (!fresh && chrome.skillFx && chrome.stateFx && chrome.unitOverlayFx && chrome.overlayRenderer) return;
  const read = readerOf(shell);
  try {
    chrome.skillFx = createSkillFx(read);
    chrome.stateFx = createStateFx(read);
    chrome.unitOverlayFx = createUnitOverlayFx(read);
    chrome.overlayRenderer = createMissileRenderer<string>(read, page.document, (file) => file, "overlays");
  } catch (error) {
    console.warn("Skill fx", error);
  }
}

export function buildObjectRenderer(shell: Shell, fresh: boolean): void {
  const options = { shadow: true, mayLoad: () => mayLoadSprite(shell), engine: engineOf(shell) };
  slotFiller(shell.chrome, fresh)("objectRenderer", () =>
    createObjectRenderer(readerOf(shell), shell.page.document, options),
  );
}

export function buildItemRenderer(shell: Shell, fresh: boolean): void {
  slotFiller(shell.chrome, fresh)("itemRenderer", () => createItemRenderer(readerOf(shell), shell.page.document));
}
