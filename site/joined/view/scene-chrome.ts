/** Decides which pieces of the game screen are drawn. A joined game gets the same ones as the engine's own session. */

export interface ChromeConditions {
  readonly engineLive: boolean;
  readonly realmSceneActive: boolean;
  readonly hasControlPanel: boolean;
  readonly hasPointerLayer: boolean;
  readonly hasBelt: boolean;
  readonly hasSkillSelect: boolean;
  /** The player has hidden the HUD and the panels. */
  readonly clearScreen: boolean;
  readonly screenIsGame: boolean;
}

export function chromeGates(given: ChromeConditions) {
  const shown = given.engineLive || given.realmSceneActive;
  const hudShown = shown && !given.clearScreen;
  return {
    hud: hudShown && given.hasControlPanel,
    pointerLayer: shown && given.hasPointerLayer && given.screenIsGame,
    belt: hudShown && given.hasBelt,
    skillSelect: hudShown && given.hasSkillSelect,
    engineReads: given.engineLive && !given.realmSceneActive,
  };
}
