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

export interface ChromeState {
  /** The palette that the colours of name plates are indices of. */
  hoverPlatePalette: DatPalette | null;
  /** Font6: the automap's labels and a monster's type line. */
  automapFont: BitmapFont | null;
  /** The label font in a text colour of the current act. */
  groundLabelFont: ((colour: number) => BitmapFont) | null;
  plateShade: PlateShade | null;
  /** A script can switch the letters off to look at the plates alone. */
  hoverGlyphPainting: boolean;

  gameCursor: GameCursor | null;
  pointerLayer: PointerLayer | null;

  characterPanel: CharacterPanelRenderer | null;
  hirelingPanel: HirelingPanelRenderer | null;
  skillPanel: SkillPanelRenderer | null;
  skillSelect: SkillSelectRenderer | null;
  questLog: QuestLogRenderer | null;
  waypointPanel: WaypointPanelRenderer | null;

  controlPanel: ControlPanelRenderer | null;
  beltRenderer: BeltRenderer | null;
  beltTooltip: ItemTooltip | null;
  hudHelp: HudHelp | null;

  playerRenderer: PlayerRenderer | null;
  /** A second player renderer, without shadows, so that the first one's last draw stays the hero's. */
  corpseRenderer: PlayerRenderer | null;
  monsterRenderer: MonsterRenderer | null;
  objectRenderer: ObjectRenderer | null;
  itemRenderer: ItemRenderer | null;
  missileRenderer: MissileRenderer | null;
  /** Draws the cels of the three kinds of effect below. */
  overlayRenderer: MissileRenderer<string> | null;
  skillFx: SkillFx | null;
  stateFx: StateFx | null;
  unitOverlayFx: UnitOverlayFx | null;
  weatherRenderer: WeatherRenderer | null;
  npcSpeechAlertRenderer: NpcSpeechAlertRenderer | null;

  automapOverlay: AutomapOverlay | null;
  areaNameRenderer: AreaNameBlockRenderer | null;
  entryBanner: EntryBanner | null;
  messageLogRenderer: MessageLogRenderer | null;
  bubbleRenderer: BubbleRenderer | null;
  helpRenderer: HelpOverlayRenderer | null;
}

export const createChromeState = (): ChromeState => ({
  hoverPlatePalette: null,
  automapFont: null,
  groundLabelFont: null,
  plateShade: null,
  hoverGlyphPainting: true,
  gameCursor: null,
  pointerLayer: null,
  characterPanel: null,
  hirelingPanel: null,
  skillPanel: null,
  skillSelect: null,
  questLog: null,
  waypointPanel: null,
  controlPanel: null,
  beltRenderer: null,
  beltTooltip: null,
  hudHelp: null,
  playerRenderer: null,
  corpseRenderer: null,
  monsterRenderer: null,
  objectRenderer: null,
  itemRenderer: null,
  missileRenderer: null,
  overlayRenderer: null,
  skillFx: null,
  stateFx: null,
  unitOverlayFx: null,
  weatherRenderer: null,
  npcSpeechAlertRenderer: null,
  automapOverlay: null,
  areaNameRenderer: null,
  entryBanner: null,
  messageLogRenderer: null,
  bubbleRenderer: null,
  helpRenderer: null,
});

/** Returns how a builder fills a slot: always with `fresh`, else only when the slot is empty. */
export const slotFiller =
  (chrome: ChromeState, fresh: boolean) =>
  <Slot extends keyof ChromeState>(slot: Slot, build: () => ChromeState[Slot]): void => {
    if (fresh || chrome[slot] === null) chrome[slot] = build();
  };
