/**
 * The protocol object: all that a connection wants from the engine. It composes what goes to the three servers, cuts
 * and applies what comes from them, and reads back the client of the joined game. One is made for each connection and
 * freed with it.
 */
import { createEngine, type EngineModule } from "../../engine/engine.ts";
import { chatServerMembers } from "./chat-server.ts";
import { gameMembers } from "./game.ts";
import { gameServerMembers } from "./game-server.ts";
import { PAGE_HOST, type ProtocolHost } from "./host.ts";
import { hotkeyMembers } from "./hotkeys.ts";
import { itemMembers } from "./items.ts";
import { localStartMembers } from "./local-starts.ts";
import { allocateProtocolMemory } from "./memory.ts";
import { monsterMembers } from "./monsters.ts";
import { peopleMembers } from "./people.ts";
import { playerMembers } from "./players.ts";
import { realmMembers } from "./realm.ts";
import { sceneMembers } from "./scene.ts";
import { skillMembers } from "./skills.ts";

export type EngineProtocol = ReturnType<typeof bindEngineProtocol>;

/** `scratch` is the size of the two large buffers; what `host` names replaces the page's own answers. */
export function bindEngineProtocol(module: EngineModule, scratch = 65536, host: Partial<ProtocolHost> = {}) {
  const memory = allocateProtocolMemory(createEngine(module), scratch);
  const answers: ProtocolHost = { ...PAGE_HOST, ...host };
  return {
    ...chatServerMembers(memory, answers),
    ...realmMembers(memory),
    ...gameServerMembers(memory, answers),
    ...playerMembers(memory),
    ...monsterMembers(memory),
    ...sceneMembers(memory),
    ...gameMembers(memory),
    ...itemMembers(memory),
    ...peopleMembers(memory),
    ...skillMembers(memory),
    ...hotkeyMembers(memory, answers),
    ...localStartMembers(memory),
    /** Gives the buffers back; nothing may be called afterwards. */
    free: memory.free,
  };
}
