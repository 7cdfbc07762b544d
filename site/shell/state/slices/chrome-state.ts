/**
 * The fonts and renderers that every game on screen is drawn with, local or joined. The builders in
 * `site/shell/game/chrome-builders.ts` fill the slots; an empty slot costs its own layer, never the frame.
 */

import type { BitmapFont } from "../../../drawing/bitmap-font.ts";
import type { DatPalette } from "../../../formats/palette.ts";
import type { AreaNameBlockRenderer } from "../../../hud/automap/area-name-block.ts";
import type { AutomapOverlay } from "../../../hud/automap/automap-overlay.ts";
import type { BeltRenderer } from "../../../hud/belt/belt-renderer.ts";
import type { ControlPanelRenderer } from "../../../hud/control-panel.ts";
import type { EntryBanner } from "../../../hud/entry-banner.ts";
import type { GameCursor } from "../../../hud/game-cursor.ts";
import type { HelpOverlayRenderer } from "../../../hud/help/help-overlay.ts";
import type { HudHelp } from "../../../hud/help/hud-help.ts";
import type { BubbleRenderer } from "../../../hud/messages/bubbles.ts";
import type { MessageLogRenderer } from "../../../hud/messages/message-log.ts";
import type { PlateShade } from "../../../hud/object-plate-shade.ts";
import type { PointerLayer } from "../../../hud/pointer-layer.ts";
import type { ItemTooltip } from "../../../items/item-tooltip.ts";
import type { NpcSpeechAlertRenderer } from "../../../npc/speech/npc-speech-alert.ts";
import type { CharacterPanelRenderer } from "../../../panels/character/character-panel.ts";
import type { HirelingPanelRenderer } from "../../../panels/hireling/hireling-panel.ts";
import type { QuestLogRenderer } from "../../../panels/quests/quest-log.ts";
import type { SkillPanelRenderer } from "../../../panels/skills/skill-panel.ts";
import type { SkillSelectRenderer } from "../../../panels/skills/skill-select.ts";
import type { WaypointPanelRenderer } from "../../../panels/waypoints/waypoint-panel.ts";
import type { SkillFx } from "../../../world/effects/skill-fx.ts";
import type { StateFx } from "../../../world/effects/state-fx.ts";
import type { UnitOverlayFx } from "../../../world/effects/unit-overlay-fx.ts";
import type { ItemRenderer } from "../../../world/sprites/item-renderer.ts";
import type { MissileRenderer } from "../../../world/sprites/missile-renderer.ts";
import type { MonsterRenderer } from "../../../world/sprites/monster/monster-renderer.ts";
import type { ObjectRenderer } from "../../../world/sprites/object/object-renderer.ts";
import type { PlayerRenderer } from "../../../world/sprites/player/player-renderer.ts";
import type { WeatherRenderer } from "../../../world/weather/weather-renderer.ts";
import { none } from "../lazy.ts";

/**
 * Ends with the game. These remember what the player has opened, and what each unit showed last, by ids that begin anew in
 * the next game.
 */
export const newGameChrome = () => ({
  automapOverlay: none<AutomapOverlay>(),
  skillPanel: none<SkillPanelRenderer>(),
  skillSelect: none<SkillSelectRenderer>(),

  playerRenderer: none<PlayerRenderer>(),
  /** A second player renderer, without shadows, so that the first one's last draw stays the hero's. */
  corpseRenderer: none<PlayerRenderer>(),
  monsterRenderer: none<MonsterRenderer>(),
  objectRenderer: none<ObjectRenderer>(),
  itemRenderer: none<ItemRenderer>(),
  missileRenderer: none<MissileRenderer>(),
  /** Draws the cels of the three kinds of effect below. */
  overlayRenderer: none<MissileRenderer<string>>(),
  skillFx: none<SkillFx>(),
  stateFx: none<StateFx>(),
  unitOverlayFx: none<UnitOverlayFx>(),
  weatherRenderer: none<WeatherRenderer>(),
  npcSpeechAlertRenderer: none<NpcSpeechAlertRenderer>(),
});

export const createChromeState = () => ({
  ...newGameChrome(),
  /** The palette that the colours of name plates are indices of. */
  hoverPlatePalette: none<DatPalette>(),
  /** Font6: the automap's labels and a monster's type line. */
  automapFont: none<BitmapFont>(),
  /** The label font in a text colour of the current act. */
  groundLabelFont: none<(colour: number) => BitmapFont>(),
  plateShade: none<PlateShade>(),
  /** A script can switch the letters off to look at the plates alone. */
  hoverGlyphPainting: true,

  gameCursor: none<GameCursor>(),
  pointerLayer: none<PointerLayer>(),

  characterPanel: none<CharacterPanelRenderer>(),
  hirelingPanel: none<HirelingPanelRenderer>(),
  questLog: none<QuestLogRenderer>(),
  waypointPanel: none<WaypointPanelRenderer>(),

  controlPanel: none<ControlPanelRenderer>(),
  beltRenderer: none<BeltRenderer>(),
  beltTooltip: none<ItemTooltip>(),
  hudHelp: none<HudHelp>(),

  areaNameRenderer: none<AreaNameBlockRenderer>(),
  entryBanner: none<EntryBanner>(),
  messageLogRenderer: none<MessageLogRenderer>(),
  bubbleRenderer: none<BubbleRenderer>(),
  helpRenderer: none<HelpOverlayRenderer>(),
});

export type ChromeState = ReturnType<typeof createChromeState>;

/** Returns how a builder fills a slot: always with `fresh`, else only when the slot is empty. */
export const slotFiller =
  (chrome: ChromeState, fresh: boolean) =>
  <Slot extends keyof ChromeState>(slot: Slot, build: () => ChromeState[Slot]): void => {
    if (fresh || chrome[slot] === null) chrome[slot] = build();
  };
