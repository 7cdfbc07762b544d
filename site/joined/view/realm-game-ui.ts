/** Closes the page's panels when a joined game starts, following the panel flags of the engine's client. */
import { GAME_PANEL } from "../../engine/records/joined-game.ts";

export type JoinedPanel = keyof typeof GAME_PANEL;

/** The client's panels that the page has too, by ascending number. */
const REALM_PANELS = Object.freeze(Object.entries(GAME_PANEL) as [JoinedPanel, number][]);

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
      const names = REALM_PANELS.filter(([, number]) => ui.panels[number] === 0).map(([name]) => name);
      close(names);
      return names;
    },
  };
}
