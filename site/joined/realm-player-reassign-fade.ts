/** The short fade from black that follows when the server places the hero somewhere else. */
import type { JoinedPlayer } from "../online/protocol/players.ts";

const REASSIGN_FADE_MS = 500;
/** The control panel's strip at the bottom stays uncovered. */
const BOTTOM_EXCLUSION = 47;

type Player = Pick<JoinedPlayer, "active" | "guid" | "reassignments" | "reassignValue">;

export interface FadeRectangle {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly color: string;
  /** 1 to 255. */
  readonly alpha: number;
}

export function createRealmPlayerReassignFade() {
  const counts = new Map<number, number>();
  let deadline: number | null = null;
  let queued = false;

  function reset(): void {
    counts.clear();
    deadline = null;
    queued = false;
  }

  /** Starts a fade when the selected player was reassigned since the last look, and the server asked for one. */
  function observe(players: readonly Player[], selected: Player | null, nowMs: number): void {
    for (const { active, guid, reassignments, reassignValue } of players) {
      if (!active) continue;
      const wasMoved = reassignments > (counts.get(guid) ?? reassignments);
      if (wasMoved && reassignValue !== 0 && selected?.active && selected.guid === guid) {
        deadline = nowMs + REASSIGN_FADE_MS;
      }
      counts.set(guid, reassignments);
    }
  }

  return {
    reset,
    observe,
    /** When the place of the selected player's last journey has come out of the dark: another value after each journey. */
    get journey(): number | null {
      return deadline;
    },
    /** Starts over with the players of a game that was just joined. */
    installRoster(players: readonly Player[]): void {
      reset();
      observe(players, null, 0);
    },
    /** Has the next drawn frame start a fade. */
    queue(): void {
      queued = true;
    },
    drawState(nowMs: number, width: number, height: number): FadeRectangle | null {
      if (width <= 0 || height <= 0 || !Number.isFinite(nowMs)) return null;
      if (queued) deadline = nowMs + REASSIGN_FADE_MS;
      queued = false;
      if (deadline === null) return null;
      const alpha = Math.min(255, Math.trunc(((deadline - nowMs) * 255) / REASSIGN_FADE_MS));
      if (alpha <= 0) return null;
      return { x: 0, y: 0, width, height: Math.max(0, height - BOTTOM_EXCLUSION), color: "#000", alpha };
    },
  };
}
