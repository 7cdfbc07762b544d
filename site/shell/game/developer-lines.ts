/** The four status lines of the developer's page. */
import { normalizeSnapshot, type SessionSnapshot } from "../../engine/parsers/session-snapshot.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { setText } from "../state/page.ts";
import type { Shell } from "../state/shell.ts";

const MAX_ENTITIES = 2048;

export function hudLines(snapshot: Partial<SessionSnapshot>, connected: boolean, fps = 0): string[] {
  const entities = Math.min(MAX_ENTITIES, snapshot.entities?.length ?? 0);
  // Without its lists, which would be rebuilt for nothing on every frame.
  const none = { entities: [], rooms: [], objects: [], items: [], warps: [] };
  const { act, area, tick, player } = normalizeSnapshot({ ...snapshot, ...none });
  return [
    connected ? "SESSION CONNECTED" : "WAITING FOR q9_session_*",
    `Act ${act} · ${area}`,
    `tick ${tick} · ${Math.round(fps)} fps · entities ${entities}`,
    `life ${player.hp}/${player.hpMax} · mana ${player.mana}/${player.manaMax}`,
  ];
}

export function writeStatusText({ page, loop }: Shell, { snapshot, live }: GameFrame): void {
  setText(page.hud, hudLines(snapshot, live, loop.fps).join("\n"));
}
