/** Hands the few server packets that the page answers itself to their handlers. */
import { cutPackets, type PacketSizer } from "../../engine/packets/packet-run.ts";
import { SERVER_PACKETS } from "../../engine/packets/server-packets.ts";

type Route = "loadSuccess" | "npcInteraction" | "applyHotkey" | "applyWeaponSwitch";
export type RouteHandlers = Partial<Record<Route, (packet: Uint8Array) => unknown>>;

const ROUTES = new Map<number, Route>([
  [SERVER_PACKETS.logonAccepted.opcode, "loadSuccess"],
  [SERVER_PACKETS.quests.opcode, "npcInteraction"],
  [SERVER_PACKETS.hotkey.opcode, "applyHotkey"],
  [SERVER_PACKETS.swapWeapons.opcode, "applyWeaponSwitch"],
]);

/** Returns the opcode and the result of each handler that it called, in stream order. */
export function routeRealmPackets(bytes: Uint8Array, sizeOf: PacketSizer, handlers: RouteHandlers) {
  return cutPackets(bytes, sizeOf).packets.flatMap(({ bytes: packet }) => {
    const op = packet[0]!;
    const route = ROUTES.get(op);
    const handler = route && handlers[route];
    return handler ? [{ op, result: handler(packet) }] : [];
  });
}
