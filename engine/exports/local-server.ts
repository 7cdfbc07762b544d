/** Exports that connect the page to the local game server, with the same packets as an online game. */
import { sameName } from "../../site/engine/names.ts";
import { REFUSED_PACKET } from "../../site/engine/records/connection.ts";
import { joinBytes } from "../../site/lib/record.ts";
import { keptBlock, keptRecords } from "../memory.ts";
import { RECEIVED, REFUSAL } from "../server/connections.ts";
import type { EngineContext, Exports } from "./exports.ts";

const MOST_REFUSED = 256;

export const localServerExports = ({ memory, local }: EngineContext): Exports => {
  const queue = keptBlock(memory);
  const refusedList = keptRecords(memory, REFUSED_PACKET);
  let waiting: Uint8Array = new Uint8Array();
  const refused: { opcode: number; result: number }[] = [];

  /** Moves the server's outgoing packets into the queue. */
  function collect(): void {
    const chunks = [waiting];
    const { connection } = local.session ?? {};
    for (let chunk = connection?.take(); chunk && chunk.length > 0; chunk = connection?.take()) chunks.push(chunk);
    if (chunks.length > 1) waiting = joinBytes(chunks);
  }

  function hangUp(): void {
    waiting = new Uint8Array();
    if (!local.session) return;
    local.session.connection?.close();
    local.session.connection = null;
  }

  return {
    q9_local_q9gs_open() {
      const { session } = local;
      if (!session) return 0;
      hangUp();
      refused.length = 0;
      const { hero } = session;
      session.connection = session.server.connect(({ name, charClass }) =>
        sameName(name, hero.name) && charClass === hero.playerClass ? hero : REFUSAL.unknown,
      );
      collect();
      return 1;
    },

    q9_local_q9gs_client(packet, length) {
      const bytes = memory.HEAPU8.slice(packet, packet + length);
      const result = local.session?.connection?.receive(bytes) ?? RECEIVED.refused;
      if (result !== RECEIVED.taken && bytes.length > 0) {
        refused.push({ opcode: bytes[0] as number, result });
        if (refused.length > MOST_REFUSED) refused.shift();
      }
      collect();
      return result;
    },

    q9_local_q9gs_pump() {
      collect();
      return waiting.length;
    },
    q9_local_q9gs_out: () => queue(waiting),
    q9_local_q9gs_take() {
      const { length } = waiting;
      waiting = new Uint8Array();
      return length;
    },

    q9_local_q9gs_refused(count) {
      memory.view.setInt32(count, refused.length, true);
      return refusedList(...refused);
    },
    q9_local_q9gs_dropped: () => 0,
    q9_local_q9gs_close: hangUp,
  };
};
