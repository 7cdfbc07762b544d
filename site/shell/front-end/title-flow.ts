/** The title menu: when it is built, what its entries do, and the ways back to it and out of it. */

import { createExitSequence } from "../../front-end/exit-sequence.ts";
import { createTitleScreen, type TitleItem } from "../../front-end/title-screen.ts";
import { loadSkarServers } from "../../online/skar-servers.ts";
import { ensureClassSounds, ensureClickSound, playTitleMusic } from "../audio/title-sounds.ts";
import { clear, ensure } from "../state/lazy.ts";
import { SCREEN, type Screen } from "../state/screens.ts";
import { engineIsReady, type Shell } from "../state/shell.ts";
import type { TitlePhase } from "../state/slices/title-state.ts";
import { enterSinglePlayer } from "./character-entry.ts";
import { connectConfiguredRealm } from "./connect.ts";
import { sceneSource } from "./front-end-screen.ts";
import { isFilmOnItsWay, setTitlePhase } from "./title-phases.ts";
import { warmUpTitle } from "./title-warm-up.ts";
import { warmCharacterScreens } from "./warm-character-screens.ts";

/** Builds the title once the engine is up. A return from another screen names the phase to enter. */
export function ensureTitleScreen(shell: Shell, entryPhase?: TitlePhase): void {
  const { title, page } = shell;
  if (shell.screen !== SCREEN.TITLE || title.screen.object || title.screen.error || !engineIsReady(shell)) return;
  if (!page.automated && !entryPhase) {
    // The first picture comes first: nothing else is fetched until it is there or was skipped.
    if (isFilmOnItsWay(shell)) return;
    if (title.warmUpPhase === null) {
      title.warmUpPhase = title.phase;
      void warmUpTitle(shell);
    }
    if (!title.warm) return;
  }
  ensureClickSound(shell);
  ensureClassSounds(shell);
  title.servers ??= loadSkarServers();
  ensure(title.screen, () =>
    createTitleScreen({
      ...sceneSource(shell),
      items: menuItems(shell),
      skar: title.servers,
      storage: {
        getItem: (key) => title.region ?? page.storage?.getItem(key) ?? null,
        setItem(key, region) {
          title.region = region;
          page.storage?.setItem(key, region);
        },
      },
      onGatewayOpen: shell.frontEnd.characterEntryReader.cancel,
    }),
  );
  if (!title.screen.object) return;
  void warmCharacterScreens(shell);
  if (entryPhase) setTitlePhase(shell, entryPhase);
  // The menu was entered during the warm-up. One that was entered before the engine was ready waits for a gesture.
  else if (title.phase === "menu" && title.warm && title.warmUpPhase !== "menu") playTitleMusic(shell);
}

/** The menu, in its order. */
function menuItems(shell: Shell): readonly TitleItem[] {
  return [
    { label: "SINGLE PLAYER", action: () => void enterSinglePlayer(shell) },
    { label: "SKARNHOLD", action: () => connectConfiguredRealm(shell) },
    {
      label: "OTHER MULTIPLAYER",
      action() {
        // No game can be joined this way, so only a script sees these screens.
        if (shell.page.automated) openScreen(shell, SCREEN.OTHER_MULTIPLAYER);
      },
    },
    {
      label: "CREDITS",
      action() {
        shell.frontEnd.creditsTick = 0;
        openScreen(shell, SCREEN.CREDITS);
      },
    },
    { label: "CINEMATICS", action: () => openScreen(shell, SCREEN.CINEMATICS) },
    { label: "EXIT QUORVATH", action: () => beginExit(shell) },
  ];
}

function openScreen(shell: Shell, screen: Screen): void {
  shell.frontEnd.characterEntryReader.cancel();
  shell.screen = screen;
  shell.links.buildScreen();
}

function countExit({ title, screen }: Shell): void {
  title.exitEvidence = { count: title.exitEvidence.count + 1, screen };
}

/** Back to the menu, without the films and the notice. */
export function exitToTitle(shell: Shell): void {
  shell.screen = SCREEN.TITLE;
  clear(shell.title.screen);
  shell.title.tick = 0;
  countExit(shell);
  ensureTitleScreen(shell, "menu");
}

/** Fades out and tries to close the page; once begun it lasts for the rest of the page's life. */
function beginExit(shell: Shell): void {
  const { title } = shell;
  shell.frontEnd.characterEntryReader.cancel();
  if (title.exit?.active) return;
  title.exit = createExitSequence({ font: title.screen.object?.noticeFont ?? null });
  title.exit.start();
  countExit(shell);
}
