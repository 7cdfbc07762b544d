/** Exports that start the hero's actions on the client, before the server has received them. */
import { CLIENT_PACKETS } from "../../../site/engine/packets/client-packets.ts";
import { LOCAL_SEND } from "../../../site/engine/records/joined-units.ts";
import {
  clickPlayer,
  isIdle,
  moveTo,
  moveToUnit,
  planOf,
  skillAt,
  skillOnUnit,
  startUse,
  takeResync,
} from "../../client/actions.ts";
import { keptRecords } from "../../memory.ts";
import type { EngineContext, Exports } from "../exports.ts";

const LEFT = 0;
const ON_THE_GROUND = -1;

export const joinedActionExports = ({ memory, joined }: EngineContext): Exports => {
  const sendList = keptRecords(memory, LOCAL_SEND);
  let sends = 0n;

  return {
    q9_realm_client_local_move: (x, y, runs) => moveTo(joined.client, { x, y }, runs === 1),
    q9_realm_client_local_move_to_unit: (type, guid, runs) =>
      moveToUnit(joined.client, { type, guid: guid >>> 0 }, runs === 1),
    q9_realm_client_local_action_done: () => Number(isIdle(joined.client)),

    q9_realm_client_skill_plan: (hand, type, guid) =>
      planOf(joined.client, hand === LEFT, type === ON_THE_GROUND ? null : { type, guid: guid >>> 0 }),
    q9_realm_client_local_skill_at: (hand, x, y) => skillAt(joined.client, hand === LEFT, { x, y }),
    q9_realm_client_local_skill_on_unit: (hand, type, guid) =>
      skillOnUnit(joined.client, hand === LEFT, { type, guid: guid >>> 0 }),
    q9_realm_client_local_fire: () => startUse(joined.client),
    q9_realm_client_last_refusal_sound: () => joined.client.refusalSound,

    q9_realm_client_local_click_player: (guid, runs) => clickPlayer(joined.client, guid >>> 0, runs === 1),
    q9_realm_client_local_sends() {
      const queued = joined.client.news.sends.splice(0);
      sends = sendList(...queued);
      return queued.length;
    },
    q9_realm_client_local_send_view: () => sends,

    q9_realm_client_take_resync(out) {
      const resync = takeResync(joined.client);
      return resync ? memory.put(out, CLIENT_PACKETS.resync.compose(resync)) : 0;
    },
  };
};
