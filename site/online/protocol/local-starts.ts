/**
 * Actions that the engine's client runs itself: it walks the hero into range and reports which packet to send. Each
 * member is absent when the engine lacks its export.
 */

import { recordsAt } from "../../engine/engine-records.ts";
import type { ExportName } from "../../engine/exports/exports.ts";
import { LOCAL_SEND, type LocalSend } from "../../engine/records/joined-units.ts";
import type { ProtocolMemory } from "./memory.ts";

export interface LocalStarts {
  /** The action (its client opcode) waits until the hero is in reach of the unit. Below 0 when the engine won't. */
  readonly q9gsClientLocalActOnUnit?: (kind: number, unitType: number, guid: number, run: boolean) => number;
  /** 1 started, 0 refused, −1 no such unit. */
  readonly q9gsClientLocalClickPlayer?: (guid: number, run: boolean) => number;
  /** Starts an action on a unit in reach. */
  readonly q9gsClientLocalFire?: (kind: number, unitType: number, guid: number) => number;
  /** What the engine's steps want sent since the last call. */
  readonly q9gsClientLocalSends?: () => LocalSend[];
}

export function localStartMembers({ engine }: ProtocolMemory): LocalStarts {
  const members: Required<LocalStarts> = {
    q9gsClientLocalActOnUnit: (kind, unitType, guid, run) =>
      engine.call("q9_realm_client_local_act_on_unit", kind, unitType, guid >>> 0, run ? 1 : 0),
    q9gsClientLocalClickPlayer: (guid, run) =>
      engine.call("q9_realm_client_local_click_player", guid >>> 0, run ? 1 : 0),
    q9gsClientLocalFire: (kind, unitType, guid) =>
      engine.call("q9_realm_client_local_fire", kind, unitType, guid >>> 0),
    q9gsClientLocalSends() {
      const count = engine.call("q9_realm_client_local_sends", 0n);
      return count > 0 ? recordsAt(engine, LOCAL_SEND, engine.address("q9_realm_client_local_send_view"), count) : [];
    },
  };
  const exported: Record<keyof LocalStarts, ExportName> = {
    q9gsClientLocalActOnUnit: "q9_realm_client_local_act_on_unit",
    q9gsClientLocalClickPlayer: "q9_realm_client_local_click_player",
    q9gsClientLocalFire: "q9_realm_client_local_fire",
    q9gsClientLocalSends: "q9_realm_client_local_sends",
  };
  const offered = Object.entries(members).filter(([member]) => engine.has(exported[member as keyof LocalStarts]));
  return Object.fromEntries(offered);
}
