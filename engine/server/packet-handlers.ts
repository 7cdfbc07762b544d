/** The type of the server's handler tables: one function per client packet. `dispatch.ts` combines the tables. */
import type { CLIENT_PACKETS } from "../../site/engine/packets/client-packets.ts";
import type { PacketOf } from "../../site/engine/packets/packet.ts";
import type { Game, Hero } from "./game.ts";

type ClientPackets = typeof CLIENT_PACKETS;

/**
 * What became of a request. Whoever asks for something on purpose hears why he doesn't get it, so a refusal without a
 * word has to name its reason.
 */
export type Outcome =
  /** It happened, if only in part, or the hero is on his way to it. */
  | "done"
  /** Refused, and the player was told why. */
  | "told"
  /** Refused in silence: no page asks for this, unless it shows what has changed meanwhile. */
  | "invalid"
  /** Refused in silence: players do this all the time and see why it fails, such as a spell without mana. */
  | "obvious";

/**
 * A refused packet changes nothing. No handler trusts a price, position or owner from a packet without checking it
 * against the game's state.
 */
export type PacketHandlers = {
  readonly [Name in keyof ClientPackets]?: (game: Game, hero: Hero, packet: PacketOf<ClientPackets[Name]>) => Outcome;
};
