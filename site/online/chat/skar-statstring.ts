/** Parses a statstring, the bytes that describe a chat user's character: product, realm, name, looks and rank. */
import { PRODUCT_TAG } from "../../engine/packets/chat-messages.ts";
import { CHARACTER_BLOCK, characterKind } from "../../engine/packets/realm-messages.ts";
import { CLASS_NAMES } from "../../engine/values.ts";
import { joinBytes, viewOf } from "../../lib/record.ts";
import { fromLatin1, latin1 } from "../../lib/tables.ts";

const PRODUCTS: readonly string[] = Object.values(PRODUCT_TAG);
const PRODUCT_LENGTH = 4;
const REALM_AND_NAME = /^([^,]*),([^,]*),/;
const NONE = 0xff;

export interface Statstring {
  /** It reached at least to the level. Otherwise the fields that were there are set, and the rest are defaults. */
  readonly valid: boolean;
  readonly product: string;
  readonly realm: string;
  readonly name: string;
  /** −1 when unknown. */
  readonly classId: number;
  readonly className: string;
  readonly level: number;
  readonly hardcore: boolean;
  /** Set for any character that has died, hardcore or not. */
  readonly dead: boolean;
  readonly expansion: boolean;
  readonly ladder: boolean;
  readonly flags: number;
  readonly equipment: readonly number[];
  readonly colors: readonly number[];
  readonly progress: number;
  readonly extra: readonly number[];
}

const DEFAULTS: Statstring = Object.freeze({
  valid: false,
  product: "",
  realm: "",
  name: "",
  classId: -1,
  className: "",
  level: 0,
  flags: 0,
  ...characterKind(0),
  equipment: [],
  colors: [],
  progress: 0,
  extra: [0, 0, 0],
});

/** Takes bytes, or a string of one byte a character. Never throws. */
export function parseStatstring(input?: unknown): Statstring {
  const bytes = bytesOf(input);
  if (bytes.length < PRODUCT_LENGTH) return DEFAULTS;
  const product = latin1(bytes.subarray(0, PRODUCT_LENGTH));
  const names = PRODUCTS.includes(product) ? REALM_AND_NAME.exec(latin1(bytes.subarray(PRODUCT_LENGTH))) : null;
  if (!names) return { ...DEFAULTS, product };
  const [head, realm = "", name = ""] = names;
  return { ...DEFAULTS, product, realm, name, ...characterFields(bytes.subarray(PRODUCT_LENGTH + head.length)) };
}

function bytesOf(input: unknown): Uint8Array {
  if (typeof input === "string") return fromLatin1(input);
  if (input instanceof Uint8Array) return input;
  return input instanceof ArrayBuffer ? new Uint8Array(input) : new Uint8Array(0);
}

/** The fields that lie wholly within the block. */
function characterFields(bytes: Uint8Array): Partial<Statstring> {
  const { fields, size } = CHARACTER_BLOCK;
  const has = (name: keyof typeof fields) => bytes.length >= fields[name].offset + fields[name].size;
  const block = CHARACTER_BLOCK.read(viewOf(joinBytes([bytes, new Uint8Array(size)])));
  if (!has("classByte") || block.equipment[0] === 0) return {};

  const classId = block.classByte - 1;
  const figure = { equipment: block.equipment, classId, className: CLASS_NAMES[classId] ?? "" };
  if (!has("level")) return figure;
  // Here the flags are a word, whose high byte is the progression.
  const flags = has("progression") ? block.flags | (block.progression << 8) : 0;
  return {
    ...figure,
    flags,
    ...characterKind(flags),
    valid: true,
    colors: block.colors,
    level: block.level,
    progress: has("progress") ? block.progress : 0,
    extra: block.extra.map((byte) => (byte === NONE ? 0 : byte)),
  };
}
