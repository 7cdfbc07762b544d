/** The realm's list of open games, which arrives a frame for each game, and the details of the game picked in it. */
import { MAX_DESCRIPTION_LENGTH, MAX_NAME_LENGTH } from "../../engine/names.ts";
import type { MessageOf } from "../../engine/packets/message.ts";
import {
  GAME_STATUS,
  GAMELIST_HARDCORE,
  MCP,
  REALM_REPLIES,
  REALM_REQUESTS,
} from "../../engine/packets/realm-messages.ts";
import type { McpFrame } from "./frames.ts";
import { gameInfoRows, parseMcpGameInfoReply } from "./game-info.ts";

/** At most one request for game info goes out in this time. */
const GAME_INFO_TICK_MS = 1000;

export interface McpGameListReply extends MessageOf<typeof REALM_REPLIES.game> {
  /** The frame ends the list and is no game. */
  readonly end: boolean;
}

export interface McpGameRow {
  readonly name: string;
  readonly description: string;
  readonly players: number;
  readonly index: number;
}

export interface GameListOptions {
  readonly send: (op: number, body: Uint8Array) => void;
  readonly nextId: () => number;
  readonly hardcore?: boolean;
  readonly onGames?: (rows: McpGameRow[]) => void;
  /** An empty list, without colours, empties the info box. */
  readonly onInfo?: (lines: string[], colours?: number[]) => void;
  readonly onRefused?: () => void;
  readonly now?: () => number;
}

const mcpGameListBody = (requestId: number, { hardcore = false, search = "" } = {}): Uint8Array =>
  REALM_REQUESTS.gameList.compose({ requestId, flags: hardcore ? GAMELIST_HARDCORE : 0, search });

const mcpGameInfoBody = (requestId: number, name: string): Uint8Array =>
  REALM_REQUESTS.gameInfo.compose({ requestId, name });

export const mcpCancelBody = (): Uint8Array => new Uint8Array(0);

/** Null when the body ends before the description does. */
export function parseMcpGameListReply(body: Uint8Array): McpGameListReply | null {
  const { game } = REALM_REPLIES;
  const reply = game.read(body);
  if (!reply) return null;
  const descriptionEnd = body.indexOf(0, body.indexOf(0, game.headSize) + 1);
  return { ...reply, end: body.length > descriptionEnd + 1 };
}

export type McpGameList = ReturnType<typeof createMcpGameList>;

export function createMcpGameList(options: GameListOptions) {
  const { send, nextId, hardcore = false, onGames, onInfo, onRefused, now = () => performance.now() } = options;
  /** The rows of the list that is arriving, by index. */
  const staged = new Map<number, McpGameRow>();
  let shown: readonly McpGameRow[] = [];
  /** The ids of the requests whose replies count. */
  let listId: number | null = null;
  let infoId: number | null = null;
  /** The pick whose request has not gone out yet. */
  let pick: { readonly id: number; readonly name: string } | null = null;
  let lastTick = -Infinity;

  const copyRows = () => shown.map((row) => ({ ...row }));

  function takeListReply(body: Uint8Array): void {
    const reply = parseMcpGameListReply(body);
    if (reply?.requestId !== listId) return;
    if (reply.status === GAME_STATUS.refused) {
      staged.clear();
      shown = [];
      onRefused?.();
    } else if (reply.status === GAME_STATUS.listComplete || reply.end) {
      shown = [...staged.values()];
      onGames?.(copyRows());
    } else {
      const row = rowOf(reply);
      if (!staged.has(row.index)) staged.set(row.index, row);
    }
  }

  function takeInfoReply(body: Uint8Array): void {
    const reply = parseMcpGameInfoReply(body);
    // After a refusal the box stays as the pick left it: empty.
    if (reply?.requestId !== infoId || reply.status >= GAME_STATUS.listComplete) return;
    const rows = gameInfoRows(reply);
    onInfo?.(
      rows.map(({ text }) => text),
      rows.map(({ colour }) => colour),
    );
  }

  return {
    /** Asks for a new list and returns the request's id. The old rows stay until the new list is complete. */
    request(): number {
      const id = nextId();
      listId = id;
      staged.clear();
      send(MCP.GAMELIST, mcpGameListBody(id, { hardcore }));
      return id;
    },
    /** Picks a game, whose details a later `tick` asks for. */
    select(name: string): void {
      pick = { id: nextId(), name };
      infoId = null;
      onInfo?.([]);
    },
    /** To be called on every drawn frame of the lobby. */
    tick(): void {
      if (now() - lastTick < GAME_INFO_TICK_MS) return;
      lastTick = now();
      if (!pick) return;
      const { id, name } = pick;
      pick = null;
      infoId = id;
      send(MCP.GAMEINFO, mcpGameInfoBody(id, name));
    },
    /** The session's listener: takes every list and info frame, also those it has no use for. */
    frame({ op, body }: McpFrame): boolean {
      if (op === MCP.GAMELIST) takeListReply(body);
      if (op === MCP.GAMEINFO) takeInfoReply(body);
      return op === MCP.GAMELIST || op === MCP.GAMEINFO;
    },
    get rows() {
      return copyRows();
    },
  };
}

const rowOf = ({ name, description, players, index }: McpGameListReply): McpGameRow => ({
  name: name.slice(0, MAX_NAME_LENGTH),
  description: description.slice(0, MAX_DESCRIPTION_LENGTH),
  players,
  index: index & 0xffff,
});
