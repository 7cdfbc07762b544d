/** Asks the realm for a ladder, and turns its reply into the ranked rows that the lobby lists. */
import { beforeNul, decodeUtf8 } from "../../engine/packets/message.ts";
import {
  LADDER_BASE,
  LADDER_ENTRY,
  LADDER_FLAG,
  LADDER_HEADER,
  MCP,
  REALM_REPLIES,
  REALM_REQUESTS,
} from "../../engine/packets/realm-messages.ts";
import { viewOf } from "../../lib/record.ts";
import { CONNECT_TIMEOUT_MS } from "../reader.ts";
import type { McpFrame } from "./frames.ts";
import { assertUsable, dropQueuedFrames, type McpSession, mcpSend, sessionRead } from "./session.ts";

export const LADDER_KIND = Object.freeze({ standard: 0, hardcore: 1, expansion: 2, expansionHardcore: 3 });

const ALL_CLASSES = 0;
const MAX_NAME_WIDTH = 64;

export interface LadderEntry {
  /** From 1. */
  readonly rank: number;
  readonly name: string;
  readonly experience: number;
  readonly charClass: number;
  readonly died: boolean;
  readonly expansion: boolean;
  readonly hardcore: boolean;
  readonly progression: number;
  readonly level: number;
}

export interface LadderReply {
  readonly flag: number;
  readonly entries: readonly LadderEntry[];
  /** The frame holds only a part of the ladder. */
  readonly partial?: boolean;
}

/** `classTab` is 0 for all classes, or a class + 1. */
export const ladderMode = (kind: number, classTab = ALL_CLASSES): number => (LADDER_BASE[kind] ?? 0) + classTab;

export const ladderRequestBody = (mode: number, id = 1): Uint8Array =>
  REALM_REQUESTS.ladder.compose({ mode, requestId: id });

export async function fetchLadder(
  session: McpSession | null,
  kind: number,
  classTab = ALL_CLASSES,
  { request = mcpLadderRequest } = {},
): Promise<LadderEntry[]> {
  const { entries } = await request(session, ladderMode(kind, classTab));
  return ladderRows(entries, kind, classTab);
}

/** A realm may ignore the request, so this wait, unlike those for other replies, keeps no place after its timeout. */
async function mcpLadderRequest(
  session: McpSession | null,
  mode: number,
  { timeoutMs = CONNECT_TIMEOUT_MS } = {},
): Promise<LadderReply> {
  assertUsable(session);
  // A ladder that has come by now answers an older request.
  dropQueuedFrames(session);
  mcpSend(session, MCP.LADDERDATA, ladderRequestBody(mode));
  const reply = await sessionRead(session)(timeoutMs, null, (frame) => (beginsLadder(frame) ? "take" : "restart"));
  return parseLadderReply(reply.body);
}

/** A long ladder takes several frames. Only the first is read; the others may still come when the next ladder is asked for. */
const beginsLadder = ({ op, body }: McpFrame): boolean =>
  op === MCP.LADDERDATA && !REALM_REPLIES.ladder.read(body)?.offset;

/** Reads one frame. Of a ladder that takes several, it gives the entries that lie wholly in this one. */
export function parseLadderReply(body: Uint8Array): LadderReply {
  const { ladder } = REALM_REPLIES;
  const head = ladder.read(body);
  if (!head) throw new Error(`MCP LADDERDATA body is short (${body.length} bytes)`);
  const { flag, total, chunk, offset } = head;
  if (total === 0) return { flag, entries: [] };
  if (offset + chunk > total || ladder.headSize + chunk > body.length) {
    throw new Error("MCP LADDERDATA chunk runs past its buffer");
  }

  const data = new Uint8Array(total);
  data.set(body.subarray(ladder.headSize, ladder.headSize + chunk), offset);
  const entries = parseLadderData(data);
  const { nameWidth } = LADDER_HEADER.read(viewOf(data));
  const received = entries.filter((_, index) => entryOffset(index + 1, nameWidth) <= offset + chunk);
  return { flag, entries: received, partial: chunk < total };
}

const entryOffset = (index: number, nameWidth: number) => LADDER_HEADER.size + index * (LADDER_ENTRY.size + nameWidth);

function parseLadderData(data: Uint8Array): LadderEntry[] {
  if (data.length < LADDER_HEADER.size) throw new Error("MCP LADDERDATA data is short");
  const view = viewOf(data);
  const { count, nameWidth } = LADDER_HEADER.read(view);
  if (nameWidth > MAX_NAME_WIDTH || entryOffset(count, nameWidth) > data.length) {
    throw new Error("MCP LADDERDATA entries run past the data");
  }
  return Array.from({ length: count }, (_, index) => {
    const start = entryOffset(index, nameWidth);
    const { classAndFlags, ...entry } = LADDER_ENTRY.read(view, start);
    return {
      ...entry,
      rank: index + 1,
      name: decodeUtf8(beforeNul(data.subarray(start + LADDER_ENTRY.size, entryOffset(index + 1, nameWidth)))),
      charClass: classAndFlags & LADDER_FLAG.classMask,
      died: (classAndFlags & LADDER_FLAG.died) !== 0,
      expansion: (classAndFlags & LADDER_FLAG.expansion) !== 0,
      hardcore: (classAndFlags & LADDER_FLAG.hardcore) !== 0,
    };
  });
}

/** A realm may send every character whatever was asked for, so the entries are filtered and ranked again here. */
export function ladderRows(entries: readonly LadderEntry[], kind: number, classTab = ALL_CLASSES): LadderEntry[] {
  const expansion = kind === LADDER_KIND.expansion || kind === LADDER_KIND.expansionHardcore;
  const hardcore = kind === LADDER_KIND.hardcore || kind === LADDER_KIND.expansionHardcore;
  return entries
    .filter((entry) => entry.expansion === expansion && entry.hardcore === hardcore)
    .filter(({ charClass }) => classTab === ALL_CLASSES || charClass === classTab - 1)
    .map((entry, index) => ({ ...entry, rank: index + 1 }));
}
