/**
 * The protocol object: everything a connection needs from the engine. It builds messages for the three servers, splits
 * and applies what they send, and reads the joined game's client state. Each connection creates and frees its own.
 */
import { createEngine, type EngineModule } from "../../engine/engine.ts";
import { chatServerMembers } from "./chat-server.ts";
import { gameMembers } from "./game.ts";
import { gameServerMembers } from "./game-server.ts";
import { hotkeyMembers } from "./hotkeys.ts";
import { itemMembers } from "./items.ts";
import { localStartMembers } from "./local-starts.ts";
import { allocateProtocolMemory } from "./memory.ts";
import { monsterMembers } from "./monsters.ts";
import { peopleMembers } from "./people.ts";
import { playerMembers } from "./players.ts";
import { PAGE_HOST, type ProtocolHost } from "./protocol-host.ts";
import { realmMembers } from "./realm.ts";
import { sceneMembers } from "./scene.ts";
import { skillMembers } from "./skills.ts";

export type EngineProtocol = ReturnType<typeof bindEngineProtocol>;

/** `scratch` is the size of the two large buffers; members of `host` override the page's defaults. */
export function bindEngineProtocol(module: EngineModule, scratch = 65536, host: Partial<ProtocolHost> = {}) {
  const memory = allocateProtocolMemory(createEngine(module), scratch);
  const fullHost: ProtocolHost = { ...PAGE_HOST, ...host };
  return {
    ...chatServerMembers(memory, fullHost),
    ...realmMembers(memory),
    ...gameServerMembers(memory, fullHost),
    ...playerMembers(memory),
    ...monsterMembers(memory),
    ...sceneMembers(memory),
    ...gameMembers(memory),
    ...itemMembers(memory),
    ...peopleMembers(memory),
    ...skillMembers(memory),
    ...hotkeyMembers(memory, fullHost),
    ...localStartMembers(memory),
    /** Frees the buffers; nothing may be called afterwards. */
    free: memory.free,
  };
}
