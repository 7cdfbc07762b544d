/** Where SINGLE PLAYER leads, and the read of the saved characters that decides it. */
import { createLatest } from "../../lib/latest.ts";
import type { SaveProfile } from "../../saves/save-store.ts";

export function singlePlayerDestination({ hasSaveFiles, error = "" }: { hasSaveFiles: boolean; error?: string }) {
  if (error) return "error";
  return hasSaveFiles ? "select" : "create";
}

export interface ProfileRequest {
  load(): Promise<SaveProfile>;
  /** Of the screen that asks. */
  readonly screenVisit: AbortSignal;
  /** After a failed load the profile is empty and `error` says why. */
  apply(profile: SaveProfile, error: string): void;
  describeError(cause: unknown): string;
}

/** Applies only the newest request, so that a slow read never takes the player from a screen he chose since. */
export interface CharacterEntryReader {
  /** Resolves whether the profile was applied. */
  read(request: ProfileRequest): Promise<boolean>;
  cancel(): void;
}

export function createCharacterEntryReader(): CharacterEntryReader {
  const latest = createLatest();
  return {
    async read({ load, screenVisit, apply, describeError }) {
      const signal = latest.begin();
      let profile: SaveProfile = { characters: [], hasSaveFiles: false };
      let error = "";
      try {
        profile = await load();
      } catch (cause) {
        error = describeError(cause);
      }
      if (signal.aborted || screenVisit.aborted) return false;
      apply(profile, error);
      return true;
    },
    cancel: latest.end,
  };
}
