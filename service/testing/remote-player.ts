/** A headless client: joins a game over its WebSocket and keeps its own client state. */
import { once } from "node:events";
import { type RawData, WebSocket } from "ws";
import { takeSends } from "../../engine/client/actions.ts";
import { createJoinedGame, type JoinedGame } from "../../engine/client/client.ts";
import { clientPacket, type PacketName, type PacketValues } from "../../engine/testing/client-packet.ts";
import { EDITION, LOGON_VERSION, WINDOW_BUTTON } from "../../site/engine/packets/client-packets.ts";
import type { PacketOf } from "../../site/engine/packets/packet.ts";
import { cutPackets } from "../../site/engine/packets/packet-run.ts";
import {
  measureServerPacket,
  SERVER_PACKET_BY_OPCODE,
  SERVER_PACKETS,
  WINDOW_CODE,
} from "../../site/engine/packets/server-packets.ts";
import { TICK_MS } from "../../site/lib/game-tick.ts";
import { joinBytes } from "../../site/lib/record.ts";
import type { TicketCode } from "../game/running-games.ts";
import { ORIGIN, type TestService } from "./test-service.ts";

type ServerPackets = typeof SERVER_PACKETS;

export type PacketHandlers = {
  readonly [Name in keyof ServerPackets]?: (packet: PacketOf<ServerPackets[Name]>) => void;
};

export interface RemotePlayer {
  readonly joined: JoinedGame;
  send<Name extends PacketName>(name: Name, values: PacketValues<Name>): void;
  leave(): void;
}

const GREETING = 2;

export interface Traveller {
  readonly service: Pick<TestService, "address"> & { readonly options: Pick<TestService["options"], "data"> };
  readonly ticket: TicketCode;
  readonly name: string;
  readonly charClass: number;
  /** Extra packet handlers, called in addition to updating the client state. */
  readonly handlers: PacketHandlers;
  /** His line has died, and the service doesn't know. */
  readonly isDead?: boolean;
}

/** Resolves once the hero is in the world; rejects when the logon is refused. */
export async function joinRemoteGame(traveller: Traveller): Promise<RemotePlayer> {
  const { service, ticket, name, charClass, handlers, isDead = false } = traveller;
  const socket = new WebSocket(`${service.address}q9gs`, { origin: ORIGIN, autoPong: !isDead });
  const joined = createJoinedGame(service.options.data);
  const clock = setInterval(tick, TICK_MS);
  const send: RemotePlayer["send"] = (packet, values) => socket.send(clientPacket(packet, values));

  function tick(): void {
    joined.tick();
    for (const packet of takeSends(joined.client)) socket.send(packet);
  }

  const arrived = new Promise<void>((resolve, reject) => {
    /** Bytes that the client state hasn't consumed; until it has a hero, it needs the stream from the start. */
    let stream: Uint8Array = new Uint8Array();
    let isGreeted = false;
    /** How many of those bytes the extra handlers have seen. */
    let received = 0;
    socket.on("message", (message: RawData) => {
      stream = joinBytes([stream, new Uint8Array(message as Buffer)]);
      if (!isGreeted) {
        if (stream.length < GREETING) return;
        stream = stream.subarray(GREETING);
        isGreeted = true;
      }
      const { packets, end } = cutPackets(stream, measureServerPacket, received);
      received = end;
      if (joined.receive(stream.subarray(0, end)) > 0) {
        stream = stream.subarray(end);
        received = 0;
        resolve();
      }
      for (const { bytes } of packets) {
        const known = SERVER_PACKET_BY_OPCODE.get(bytes[0] as number);
        if (known?.name === "logonAccepted") send("enterGame", {});
        if (known?.name === "window" && SERVER_PACKETS.window.read(bytes).code === WINDOW_CODE.tradeChanged)
          send("button", { button: WINDOW_BUTTON.offerGold, amountHigh: 0, amountLow: 0 });
        (known && (handlers[known.name] as ((packet: unknown) => void) | undefined))?.(known.packet.read(bytes));
      }
    });
    socket.on("close", () => {
      clearInterval(clock);
      reject(new Error(`${name} was turned away`));
    });
    socket.on("error", reject);
  });

  // A failed connection is reported through `arrived`.
  await Promise.race([once(socket, "open"), arrived]);
  const logon = {
    gameHash: ticket.hash,
    gameToken: ticket.token,
    charClass,
    version: LOGON_VERSION,
    edition: EDITION.expansion,
  };
  send("logon", { ...logon, language: 0, name });
  await arrived;
  return { joined, send, leave: () => socket.close() };
}
