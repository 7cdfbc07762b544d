/** Messages to the realm, which the engine composes. */
import type { LeadingArgumentsOf, WritingExport } from "../../engine/exports/exports.ts";
import { NO_LEVEL_DIFFERENCE } from "../../engine/packets/realm-messages.ts";
import { MCP_HEADER } from "../../engine/records/connection.ts";
import { joinBytes } from "../../lib/record.ts";
import type { ProtocolMemory } from "./memory.ts";

export interface GameToCreate {
  readonly requestId: number;
  /** The index shifted left by 12. */
  readonly difficulty: number;
  readonly maxPlayers: number;
  readonly levelDifference?: number;
  readonly name: string;
  readonly password: string;
  readonly description: string;
}

export interface GameToJoin {
  readonly requestId: number;
  readonly name: string;
  readonly password: string;
}

export function realmMembers({ engine, composer, compose, pass }: ProtocolMemory) {
  function composeOr<Name extends WritingExport>(
    refusal: string,
    name: Name,
    ...args: LeadingArgumentsOf<Name>
  ): Uint8Array {
    const body = compose(name, ...args);
    if (body.length === 0) throw new Error(refusal);
    return body;
  }
  return {
    /** Sent alone ahead of the first frame. */
    mcpSelector: (): Uint8Array => compose("q9_realm_mcp_protocol_selector"),
    mcpFrame(op: number, body: Uint8Array): Uint8Array {
      const length = engine.call("q9_realm_mcp_header", op, body.length, composer);
      if (length < MCP_HEADER.size) throw new Error("MCP frame composer rejected the body");
      return joinBytes([engine.copy(Number(composer), MCP_HEADER.size), body]);
    },
    /** Takes the chat server's whole hand-off reply. */
    mcpStartup: (realmReply: Uint8Array): Uint8Array =>
      composeOr("MCP STARTUP composer rejected the realm handoff", "q9_realm_client_mcp_startup", ...pass(realmReply)),
    /** Always asks for eight characters. */
    mcpCharlist: (): Uint8Array => compose("q9_realm_client_mcp_charlist"),
    mcpCharlogon: (name: string): Uint8Array =>
      composeOr("MCP CHARLOGON composer rejected the name", "q9_realm_client_mcp_charlogon", name),
    mcpCreateGame: (game: GameToCreate): Uint8Array =>
      composeOr(
        "MCP CREATEGAME composer failed",
        "q9_realm_client_mcp_creategame",
        game.requestId,
        game.difficulty,
        game.maxPlayers,
        game.levelDifference ?? NO_LEVEL_DIFFERENCE,
        game.name,
        game.password,
        game.description,
      ),
    mcpJoinGame: ({ requestId, name, password }: GameToJoin): Uint8Array =>
      composeOr("MCP JOINGAME composer failed", "q9_realm_client_mcp_joingame", requestId, name, password),
  };
}
