/** Hands the few server packets that the page answers itself to their handlers. */
import { cutPackets, type PacketSizer } from "../../engine/packets/packet-run.ts";
import { SERVER_PACKETS } from "../../engine/packets/server-packets.ts";

/** The page's handlers are in `site/shell/joined/connection/pipeline.ts`, which needs one for each route. */
const ROUTES = {
  loadSuccess: SERVER_PACKETS.logonAccepted.opcode,
  npcInteraction: SERVER_PACKETS.quests.opcode,
  applyHotkey: SERVER_PACKETS.hotkey.opcode,
  applyWeaponSwitch: SERVER_PACKETS.swapWeapons.opcode,
  reassignUnit: SERVER_PACKETS.reassignUnit.opcode,
} as const;

type Route = keyof typeof ROUTES;
export type RouteHandlers = Readonly<Record<Route, (packet: Uint8Array) => unknown>>;

const ROUTE_OF = new Map((Object.keys(ROUTES) as Route[]).map((route) => [ROUTES[route] as number, route]));

/** Returns the opcode and the result of each handler that it called, in stream order. */
export function routeRealmPackets(bytes: Uint8Array, sizeOf: PacketSizer, handlers: Partial<RouteHandlers>) {
  return cutPackets(bytes, sizeOf).packets.flatMap(({ bytes: packet }) => {
    const op = packet[0]!;
    const route = ROUTE_OF.get(op);
    const handler = route && handlers[route];
    return handler ? [{ op, result: handler(packet) }] : [];
  });
}
