/** Reads the realm's frames, and waits for one reply among them. */
import { MCP, MCP_RECV_BUFFER } from "../../engine/packets/realm-messages.ts";
import { MCP_HEADER } from "../../engine/records/connection.ts";
import { viewOf } from "../../lib/record.ts";
import type { Reader } from "../reader.ts";

export interface McpFrame {
  readonly op: number;
  readonly body: Uint8Array;
}

export type MotdListener = (key: number, textBytes: Uint8Array) => void;

export interface McpReader extends Reader {
  /** Receives each part of the message of the day. */
  onMotd?: MotdListener;
  /** How many character lists are still due that only answer a keep-alive. */
  keepAliveLists?: number;
}

/** What a wait does with a frame: ends with it, passes it over, or passes it over and restarts its timeout. */
export type FrameFilter = (frame: McpFrame) => "take" | "pass" | "restart";

/** Waits for the first frame that the filter takes, by default the next. `ms` null is no timeout. */
export type McpRead = (ms?: number | null, signal?: AbortSignal | null, filter?: FrameFilter) => Promise<McpFrame>;

/** The next frame, other than oversized ones, the message of the day and replies to a keep-alive. */
export async function readMcpFrame(reader: McpReader, timeoutMs: number | null): Promise<McpFrame> {
  for (;;) {
    const { length, op } = MCP_HEADER.read(viewOf(await reader.want(MCP_HEADER.size, timeoutMs)));
    if (length < MCP_HEADER.size) throw new Error(`MCP frame length ${length} is shorter than its header`);
    const body = (await reader.want(length, timeoutMs)).slice(MCP_HEADER.size);
    reader.skip(length);

    if (1 + body.length > MCP_RECV_BUFFER) continue;
    if (op === MCP.MOTD) deliverMotd(reader, body);
    else if (op === MCP.CHARLIST2 && reader.keepAliveLists) reader.keepAliveLists--;
    else return { op, body };
  }
}

function deliverMotd({ onMotd }: McpReader, body: Uint8Array): void {
  try {
    if (body.length > 0) onMotd?.(body[0]!, body.subarray(1));
  } catch {
    // A fault of the listener must not end the session.
  }
}

/** Reads straight from the connection while there is no session yet, so with one wait at a time and no cancelling. */
export const openingRead =
  (reader: McpReader): McpRead =>
  async (ms = null, _signal = null, filter = () => "take") => {
    let start = Date.now();
    for (;;) {
      const frame = await readMcpFrame(reader, ms === null ? null : Math.max(1, start + ms - Date.now()));
      const verdict = filter(frame);
      if (verdict === "take") return frame;
      if (verdict === "restart") start = Date.now();
    }
  };

/** The first frame with this opcode, within one timeout. The opcode of every frame seen is added to `received`. */
export const mcpReply = (read: McpRead, op: number, ms: number | null, received?: number[]): Promise<McpFrame> =>
  read(ms, null, (frame) => {
    received?.push(frame.op);
    return frame.op === op ? "take" : "pass";
  });
