/** What every online flow needs: new connections, and the engine's composers. */
import { dialSkar } from "../../front-end/online/skar-dial.ts";
import { transportFailure } from "../../online/failure.ts";
import { bindEngineProtocol, type EngineProtocol } from "../../online/protocol/engine-protocol.ts";
import type { Transport } from "../../online/transport.ts";
import { engineOf, type Shell } from "../state/shell.ts";

export const notOpen = (): Error => new Error("the Skarnhold connection is not open");
export const connectionLost = (): Error => new Error("the Skarnhold connection was lost");

/** Waits for a new connection to open; one that doesn't in time is closed. */
export const opened = (transport: Transport): Promise<Transport> =>
  dialSkar(transport).catch(() => {
    throw transportFailure("the Skarnhold connection could not open");
  });

export const bindProtocol = (shell: Shell): EngineProtocol => bindEngineProtocol(engineOf(shell).module);

export async function withProtocol<T>(shell: Shell, use: (protocol: EngineProtocol) => Promise<T>): Promise<T> {
  const protocol = bindProtocol(shell);
  try {
    return await use(protocol);
  } finally {
    protocol.free();
  }
}
