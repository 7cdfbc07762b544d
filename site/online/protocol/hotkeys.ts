/**
 * The skill hotkeys and the weapon set. The server owns both and the engine stores neither, so they are tracked here
 * from the server's packets.
 */
import { NOBODY, SERVER_PACKETS } from "../../engine/packets/server-packets.ts";
import { readHotkey, SKILL_HOTKEYS } from "../../engine/skill-hotkeys.ts";
import { isWholeWithin } from "../../lib/numbers.ts";
import type { ProtocolMemory } from "./memory.ts";
import type { ProtocolHost } from "./protocol-host.ts";

export interface HotkeySlot {
  /** −1: unbound. */
  readonly skill: number;
  readonly left: boolean;
  /** The item that gives the skill, or `NOBODY`. */
  readonly owner: number;
}

/** For an engine that doesn't say how many skills there are. */
const MOST_SKILLS = 0xfff;
const SELECT_SKILL_BYTES = 9;
const UNBOUND: HotkeySlot = Object.freeze({ skill: -1, left: false, owner: NOBODY });

const begins = (packet: Uint8Array, { opcode, measure }: { opcode: number; measure(bytes: Uint8Array): number }) =>
  packet instanceof Uint8Array && packet[0] === opcode && measure(packet) > 0;

export function hotkeyMembers({ engine, compose }: ProtocolMemory, host: ProtocolHost) {
  let slots: HotkeySlot[] = Array(SKILL_HOTKEYS).fill(UNBOUND);
  let weaponSet = 0;

  const skillCount = () => (engine.has("q9_realm_skill_count") ? engine.call("q9_realm_skill_count") : MOST_SKILLS);

  function q9gsSelectSkill(skill: number, left: boolean, owner = NOBODY): Uint8Array {
    if (!isWholeWithin(skill, 0, 0xffff) || typeof left !== "boolean" || !isWholeWithin(owner, -1, NOBODY)) {
      throw new RangeError("invalid Q9GS skill selection");
    }
    const packet = compose("q9_realm_q9gs_select_skill", skill, left ? 1 : 0, owner >>> 0);
    if (packet.length !== SELECT_SKILL_BYTES) {
      throw new Error(`Q9GS skill selection composer returned ${packet.length} bytes`);
    }
    return packet;
  }

  return {
    /** Applies the server's binding for one slot; false for a slot that doesn't exist. */
    q9gsApplyHotkey(packet: Uint8Array, maxSkill = host.maxSkill ?? skillCount()): boolean {
      if (!begins(packet, SERVER_PACKETS.hotkey)) throw new RangeError("not a Q9GS hotkey packet");
      const { slot, binding, owner } = SERVER_PACKETS.hotkey.read(packet);
      if (slot >= SKILL_HOTKEYS) return false;
      const { skill, left } = readHotkey(binding);
      slots[slot] = { skill: skill > maxSkill ? -1 : skill, left, owner };
      return true;
    },
    /** The page's own binding, made beside the packet that asks the server for it. */
    q9gsSetHotkey(
      slot: number,
      skill: number,
      left: boolean,
      owner = NOBODY,
      maxSkill = host.maxSkill ?? MOST_SKILLS,
    ): true {
      if (!isWholeWithin(slot, 0, SKILL_HOTKEYS - 1)) throw new RangeError("hotkey slot out of range");
      if (!isWholeWithin(skill, -1, MOST_SKILLS)) throw new RangeError("invalid hotkey skill");
      if (typeof left !== "boolean") throw new RangeError("hotkey hand must be a boolean");
      const bound = { skill: skill > maxSkill ? -1 : skill, left, owner: owner >>> 0 };
      const isSame = (other: HotkeySlot) => other.skill === bound.skill && other.owner === bound.owner;
      if (bound.skill >= 0) slots = slots.map((other) => (isSame(other) ? UNBOUND : other));
      slots[slot] = bound;
      return true;
    },
    q9gsHotkeys: (): HotkeySlot[] => slots.map((slot) => ({ ...slot })),
    /** What a press of the slot's key sends, or null when it is unbound. */
    q9gsHotkeySelect(slot: number): Uint8Array | null {
      const bound = slots[slot];
      return bound && bound.skill >= 0 ? q9gsSelectSkill(bound.skill, bound.left, bound.owner) : null;
    },
    q9gsSelectSkill,
    /** The server flipped the weapon sets; there is only one in a classic game. */
    q9gsApplyWeaponSwitch(packet: Uint8Array, expansion: boolean): boolean {
      if (!begins(packet, SERVER_PACKETS.swapWeapons)) throw new RangeError("not a Q9GS weapon-set packet");
      if (expansion) weaponSet = 1 - weaponSet;
      return expansion;
    },
    q9gsWeaponSet: (): number => weaponSet,
    /** Empties the engine's client, and what is remembered here of its hero. */
    q9gsClientPlayerReset(): void {
      slots = Array(SKILL_HOTKEYS).fill(UNBOUND);
      weaponSet = 0;
      if (engine.has("q9_realm_client_player_reset")) engine.call("q9_realm_client_player_reset");
    },
  };
}
