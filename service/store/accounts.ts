/**
 * The accounts. A logon is checked against the password's hash, and whoever has that hash can log on. So it is stored
 * encrypted, with a key that is kept apart from the accounts.
 */
import { createCipheriv, createDecipheriv, randomBytes, timingSafeEqual } from "node:crypto";
import { join } from "node:path";
import { MAX_NAME_LENGTH } from "../../site/engine/names.ts";
import { LOGON_RESULT } from "../../site/engine/packets/chat-messages.ts";
import { passwordProof } from "../../site/engine/password-hash.ts";
import type { SkrnLogonBody } from "../../site/engine/records/connection.ts";
import { isReservedName } from "../names.ts";
import { readIfPresent, replaceFile } from "./files.ts";
import { openTable } from "./table.ts";

export const CREATE_RESULT = Object.freeze({ ok: 0, tooShort: 1, badCharacters: 2, taken: 4, unavailable: 5 });

const SHORTEST_NAME = 2;
const NAME = /^[\w.[\]-]+$/;

const CIPHER = "aes-256-gcm";
const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

interface Account {
  readonly name: string;
  /** Nonce, authentication tag and encrypted hash, in base64. */
  readonly secret: string;
}

export type Accounts = ReturnType<typeof openAccounts>;

export function openAccounts(folder: string, keyFile: string) {
  const table = openTable<Account>(join(folder, "accounts.json"));
  const key = loadKey(keyFile, table.all()[0]);
  const store = (name: string, hash: Uint8Array) => table.set(name, { name, secret: encrypt(key, hash) });

  return {
    /** The name as it was spelled when the account was made. */
    nameOf: (name: string) => table.get(name)?.name ?? null,

    /** Resolves to a `CREATE_RESULT`, once the account is on disk. The name must have no `nameFault`. */
    async create(name: string, hash: Uint8Array): Promise<number> {
      if (table.get(name) || isReservedName(name)) return CREATE_RESULT.taken;
      return (await store(name, hash)) ? CREATE_RESULT.ok : CREATE_RESULT.unavailable;
    },

    /** Returns a `LOGON_RESULT`. */
    check(name: string, logon: SkrnLogonBody): number {
      const account = table.get(name);
      if (!account) return LOGON_RESULT.noAccount;
      return proves(logon, decrypt(key, account.secret)) ? LOGON_RESULT.ok : LOGON_RESULT.wrongPassword;
    },

    async changePassword(name: string, hash: Uint8Array): Promise<boolean> {
      const account = table.get(name);
      return account !== undefined && store(account.name, hash);
    },

    close: table.close,
  };
}

/** Why no account can have this name, as a `CREATE_RESULT`. */
export function nameFault(name: string): number | undefined {
  if (name.length < SHORTEST_NAME) return CREATE_RESULT.tooShort;
  return NAME.test(name) && name.length <= MAX_NAME_LENGTH ? undefined : CREATE_RESULT.badCharacters;
}

export const proves = ({ clientToken, serverToken, proof }: SkrnLogonBody, hash: Uint8Array): boolean =>
  timingSafeEqual(proof, passwordProof(clientToken, serverToken, hash));

/** Any account shows whether the key is the one that all were stored with. */
function loadKey(path: string, account: Account | undefined): Buffer {
  const known = readIfPresent(path);
  if (account && !(known && opens(known, account)))
    throw new Error(`The accounts can't be read without their key, which is not in ${path}.`);
  if (known) return known;
  const key = randomBytes(KEY_BYTES);
  replaceFile(path, key);
  return key;
}

function opens(key: Buffer, { secret }: Account): boolean {
  try {
    return decrypt(key, secret).length > 0;
  } catch {
    return false;
  }
}

function encrypt(key: Buffer, hash: Uint8Array): string {
  const nonce = randomBytes(NONCE_BYTES);
  const cipher = createCipheriv(CIPHER, key, nonce);
  const encrypted = Buffer.concat([cipher.update(hash), cipher.final()]);
  return Buffer.concat([nonce, cipher.getAuthTag(), encrypted]).toString("base64");
}

function decrypt(key: Buffer, secret: string): Buffer {
  const bytes = Buffer.from(secret, "base64");
  const decipher = createDecipheriv(CIPHER, key, bytes.subarray(0, NONCE_BYTES));
  decipher.setAuthTag(bytes.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES));
  return Buffer.concat([decipher.update(bytes.subarray(NONCE_BYTES + TAG_BYTES)), decipher.final()]);
}
