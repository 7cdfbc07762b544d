/** The hero's skills, and the packets for moving and attacking. */
import { recordAt } from "../../engine/engine-records.ts";
import type { LeadingArgumentsOf, WritingExport } from "../../engine/exports/exports.ts";
import { CLIENT_PACKETS } from "../../engine/packets/client-packets.ts";
import { MOST_RECORDS } from "../../engine/records/limits.ts";
import {
  JOINED_SELECTED_SKILLS,
  type JoinedSelectedSkills,
  Q9_SESSION_SKILL_CHOICE,
} from "../../engine/records/skills.ts";
import { UNIT_TYPE } from "../../engine/values.ts";
import type { ProtocolMemory } from "./memory.ts";

/**
 * Serves as both the default and the ceiling of the `cap` that a caller may pass.
 */
const MOST_CHOICES = MOST_RECORDS.q9_realm_client_skill_choices;
/**
 * One opcode byte and two 16-bit coordinates: 1 + 2 + 2.
 */
const AT_SPOT_BYTES = 5;
/**
 * One opcode byte, then the unit type and the GUID at four bytes each: 1 + 4 + 4.
 */
const ON_UNIT_BYTES = 9;

/**
 * NaN, infinities, fractions and negative numbers fail; both ends, 0 and `most`, pass.
 */
const isWholeUpTo = (most: number, ...values: number[]) =>
  values.every((value) => Number.isInteger(value) && value >= 0 && value <= most);

export function skillMembers({ engine, composer, compose }: ProtocolMemory) {
  // The export must take the opcode as its first argument, since the error names `args[0]`. A
  // packet of any other length, an empty one included, counts as a refusal by the engine.
  function composeExactly<Name extends WritingExport>(
    length: number,
    refusal: string,
    name: Name,
    ...args: LeadingArgumentsOf<Name>
  ) {
    const packet = compose(name, ...args);
    if (packet.length !== length) throw new Error(`${refusal} rejected opcode ${args[0]}`);
    return packet;
  }
  // Runs before the engine is called: 65535 passes, while 65536, −1 and 10.5 throw.
  const checkSpot = (what: string, x: number, y: number) => {
    if (!isWholeUpTo(0xffff, x, y)) throw new RangeError(`Q9GS ${what} must fit unsigned 16-bit subtiles`);
  };

  return {
    /** What the hero has in his two hands, as the server confirmed it; null while it hasn't sent his skills. */
    q9gsSelectedSkills: (): JoinedSelectedSkills | null =>
      recordAt(engine, JOINED_SELECTED_SKILLS, engine.address("q9_realm_client_selected_skills")),
    /** Records of `Q9_SESSION_SKILL_CHOICE`. */
    q9gsSkillChoices(guid: number, cap: number = MOST_CHOICES): Uint8Array {
      if (!isWholeUpTo(0xffffffff, guid)) throw new RangeError("invalid Q9GS player GUID");
      if (!isWholeUpTo(MOST_CHOICES, cap)) throw new RangeError("invalid Q9GS skill choice capacity");
      // An engine that doesn't know his skills yet may refuse.
      const count = Math.max(0, engine.call("q9_realm_client_skill_choices", guid, composer, cap));
      // The count sizes the copy below, so one above `cap` would read past the records asked for.
      // A negative answer has already become 0 and gives an empty array.
      if (!isWholeUpTo(cap, count)) throw new Error(`engine returned invalid Q9GS skill choice count ${count}`);
      return engine.copy(Number(composer), count * Q9_SESSION_SKILL_CHOICE.size);
    },
    /** Which silhouettes and ghosts the weapon boxes show (`WEAPON_HANDS`), or −1. */
    q9gsClientWeaponHands: (): number => engine.call("q9_realm_client_weapon_hands"),
    q9gsMoveTo(opcode: number, x: number, y: number): Uint8Array {
      checkSpot("walk destination", x, y);
      return composeExactly(AT_SPOT_BYTES, "Q9GS movement composer", "q9_realm_q9gs_move_to", opcode, x, y);
    },
    q9gsRightSkillAt(held: boolean, x: number, y: number): Uint8Array {
      checkSpot("skill destination", x, y);
      // `held` changes only the opcode; the export and the expected length stay the same.
      const { opcode } = held ? CLIENT_PACKETS.rightSkillHeldAt : CLIENT_PACKETS.rightSkillAt;
      return composeExactly(AT_SPOT_BYTES, "Q9GS skill composer", "q9_realm_q9gs_right_skill_at", opcode, x, y);
    },
    q9gsRightSkillOnEntity(held: boolean, unitType: number, guid: number): Uint8Array {
      // Other unit types are refused before the engine is asked, yet the type is still passed on
      // because the export takes it.
      if (unitType !== UNIT_TYPE.monster || !isWholeUpTo(0xffffffff, guid)) {
        throw new RangeError("Q9GS unit-target skill requires a monster GUID");
      }
      const { opcode } = held ? CLIENT_PACKETS.rightSkillHeldOnUnit : CLIENT_PACKETS.rightSkillOnUnit;
      const refusal = "Q9GS unit-target skill composer";
      const name = "q9_realm_q9gs_right_skill_on_entity";
      return composeExactly(ON_UNIT_BYTES, refusal, name, opcode, unitType, guid);
    },
  };
}
