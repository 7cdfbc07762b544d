/** A shell for unit tests: on the game screen, with a session of a fake engine and a canvas that draws nothing. */

import type { EngineExports } from "../../engine/exports/exports.ts";
import { fakeEngine } from "../../engine/testing/fake-engine.ts";
import type { FileFetcher } from "../../files/file-fetcher.ts";
import { sessionAdapter } from "../game/session-adapter.ts";
import { createClientViews } from "../joined/joined-view.ts";
import { createShell, type Shell } from "../state/shell.ts";

/** Locks that nobody else can hold, in place of a real browser's. */
function ownLocks(): Pick<LockManager, "request"> {
  const held = new Set<string>();
  return {
    async request(name: string, _options: LockOptions, hold: LockGrantedCallback<unknown>) {
      if (held.has(name)) return hold(null);
      held.add(name);
      await hold({ name, mode: "exclusive" });
      held.delete(name);
    },
  } as Pick<LockManager, "request">;
}

/** A page that draws nothing. What the browser would keep for it is its own. */
export const fakePage = (parts: object) => ({
  entry: { search: "" },
  automated: true,
  playedByHand: true,
  navigator: { locks: ownLocks() },
  storage: null,
  database: null,
  document: { body: {} },
  isUpright: () => false,
  now: () => 0,
  boot: () => ({ ready: true }),
  ...parts,
});

/** Every file has come. */
export const fetcherWithAll = (): FileFetcher =>
  Object.assign(async () => true, {
    isIndexed: () => true,
    holds: () => true,
    warm: async () => {},
    namesIn: async () => [],
    byRange: async () => null,
  });

export function playing(exports: Partial<EngineExports> = {}, width = 800) {
  const fake = fakeEngine({ q9_session_create() {}, q9_session_snapshot: () => 0n, ...exports });
  const page = fakePage({
    entry: { search: "?play=1" },
    canvas: { width, height: 600, focus() {}, setPointerCapture() {} },
    engineModule: () => fake.module,
  });
  const shell: Shell = createShell(page as never, { redraw() {}, clientViews: () => views } as never);
  const views = createClientViews(shell);
  const session = sessionAdapter(shell)!;
  shell.game.session = session;
  shell.game.latestGame.begin();
  return { shell, session, fake, called: () => fake.calls.map(([name]) => name) };
}

/** The server brings the hero to another place. */
export function travel({ connection }: Shell, now: number): void {
  for (const reassignments of [0, 1]) {
    const hero = { active: true, guid: 1, reassignments, reassignValue: reassignments };
    connection.reassignFade.observe([hero], hero, now);
  }
}
