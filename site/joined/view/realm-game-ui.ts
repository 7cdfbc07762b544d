/** Closes the page's panels when a joined game starts, following the panel flags of the engine's client. */
import { GAME_PANEL } from "../../engine/records/joined-game.ts";

const { chatLine: chat, ...otherPanels } = GAME_PANEL;
const PANEL_NUMBERS = { chat, ...otherPanels };

export type JoinedPanel = keyof typeof PANEL_NUMBERS;

/** The client's panels that the page has too, by ascending number. */
const REALM_PANELS = Object.freeze(
  Object.entries(PANEL_NUMBERS)
    .map(([name, number]) => ({ name: name as JoinedPanel, number }))
    .sort((a, b) => a.number - b.number),
);

interface GameUi {
  /** How many times a game has started. */
  readonly starts: number;
  /** Non-zero for an open panel. */
  readonly panels: readonly number[];
}

export type RealmGameUi = ReturnType<typeof createRealmGameUi>;

export function createRealmGameUi() {
  let handledStarts = 0;
  return {
    /** Call on each frame; returns the panels that it closed. */
    observe(ui: GameUi | null, close: (names: readonly JoinedPanel[]) => void): readonly JoinedPanel[] {
      if (!ui || ui.starts === handledStarts) return [];
      handledStarts = ui.starts;
      const names = REALM_PANELS.filter(({ number }) => ui.panels[number] === 0).map(({ name }) => name);
      close(names);
      return names;
    },
  };
}
