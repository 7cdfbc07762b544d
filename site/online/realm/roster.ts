/** An account's characters on the realm, as the character list names them. */
import { sameName } from "../../engine/names.ts";
import { CHARACTER_BLOCK, REALM_REPLIES } from "../../engine/packets/realm-messages.ts";
import { CLASS_NAMES } from "../../engine/values.ts";
import { joinBytes, viewOf } from "../../lib/record.ts";

/** A statstring reaches at least to the level. */
const MIN_STATSTRING = CHARACTER_BLOCK.fields.level.offset + 1;

export interface McpCharacter {
  readonly name: string;
  readonly expiry: number;
  readonly charClass: number;
  readonly level: number;
  /** `CHARACTER_FLAG` bits. */
  readonly flags: number;
  /** Absent on a character that was just created. */
  readonly progression?: number;
}

export interface Roster {
  readonly characters: readonly McpCharacter[];
  /** How many the account has, and how many of them are listed. */
  readonly total: number;
  readonly returned: number;
}

export function findCharacter(characters: readonly McpCharacter[], name: string): McpCharacter {
  const character = characters.find((entry) => sameName(entry.name, name));
  if (!character) throw new Error(`character "${name}" is not in the MCP character list`);
  return character;
}

const malformed = (what: string) => new Error(`MCP CHARLIST2 ${what}`);

export function decodeMcpCharacters(body: Uint8Array): Roster {
  const { characterList } = REALM_REPLIES;
  const head = characterList.read(body);
  if (!head) throw malformed(`body is short (${body.length} bytes)`);
  for (let offset = 0; offset < characterList.headSize; offset += 2) {
    if (body[offset + 1] !== 0) throw malformed(`word at +${offset} is 0x100 or more`);
  }
  const { total, returned } = head;
  if (returned > total) throw malformed(`returned ${returned} entries but declares ${total} total`);

  const characters: McpCharacter[] = [];
  let rest = body.subarray(characterList.headSize);
  while (characters.length < returned) {
    const { character, size } = decodeEntry(rest, `entry ${characters.length}`);
    characters.push(character);
    rest = rest.subarray(size);
  }
  return { total, returned, characters };
}

function decodeEntry(bytes: Uint8Array, entry: string): { character: McpCharacter; size: number } {
  const { headSize } = REALM_REPLIES.character;
  if (bytes.length < headSize) throw malformed(`${entry} has no expiry field`);
  const head = REALM_REPLIES.character.read(bytes);
  if (!head) throw malformed(`${entry} name is not terminated`);

  const start = bytes.indexOf(0, headSize) + 1;
  const end = bytes.indexOf(0, start);
  if (end < 0) throw malformed(`${entry} statstring is not terminated`);
  if (end - start < MIN_STATSTRING) throw malformed(`${entry} statstring is short (${end - start} bytes)`);

  const padded = joinBytes([bytes.subarray(start, end), new Uint8Array(CHARACTER_BLOCK.size)]);
  const { classByte, level, flags, progression } = CHARACTER_BLOCK.read(viewOf(padded));
  if (classByte < 1 || classByte > CLASS_NAMES.length) {
    throw malformed(`${entry} has invalid class byte ${classByte}`);
  }
  return { character: { ...head, charClass: classByte - 1, level, flags, progression }, size: end + 1 };
}
