/** The account requests that need no logon: create an account, change or reset its password, change its e-mail. */
import { CHAT_REQUESTS, SID } from "../../engine/packets/chat-messages.ts";
import { stringBytes } from "../../engine/packets/message.ts";
import { passwordHash } from "../../engine/password-hash.ts";
import { SKRN_LOGON_BODY } from "../../engine/records/connection.ts";
import { joinBytes } from "../../lib/record.ts";
import { failure } from "../failure.ts";
import { readSkrnFrame, SKRN_REPLY_MS, skrnReader } from "./frames.ts";
import type { Credentials } from "./logon.ts";
import {
  type RequestOptions,
  resultOf,
  type SkrnProtocol,
  type SkrnTransport,
  serverTokenOf,
  skrnPrelude,
} from "./prelude.ts";

const MAX_ACCOUNT_BYTES = 255;

/** A refusal is an error with `createResult`. */
export async function skrnCreateAccount(
  transport: SkrnTransport,
  protocol: SkrnProtocol,
  options: Credentials & RequestOptions,
): Promise<{ result: number }> {
  const body = joinBytes([passwordHash(options.password), stringBytes(options.account, MAX_ACCOUNT_BYTES)]);
  const result = await ask(transport, protocol, options, "CREATEACCOUNT", () => body);
  if (result !== 0)
    throw failure(`This account name could not be created (result ${result})`, { createResult: result });
  return { result };
}

/** Resolves with the server's code, which is `PASSWORD_CHANGED` or a refusal. */
export function skrnChangePassword(
  transport: SkrnTransport,
  protocol: SkrnProtocol,
  options: Credentials & RequestOptions & { readonly newPassword: string },
): Promise<number> {
  const { account, password, newPassword } = options;
  return ask(transport, protocol, options, "CHANGEPASSWORD", (serverToken) => {
    const logon = protocol.skrnLogon({ clientToken: protocol.tickCount(), serverToken, account, password });
    const { size } = SKRN_LOGON_BODY;
    return joinBytes([logon.subarray(0, size), passwordHash(newPassword), logon.subarray(size)]);
  });
}

/** Resolves once it is sent: the server does not reply. */
export async function skrnResetPassword(
  transport: SkrnTransport,
  protocol: SkrnProtocol,
  { account, email, ...options }: RequestOptions & Readonly<Record<"account" | "email", string>>,
): Promise<void> {
  const body = CHAT_REQUESTS.resetPassword.compose(required({ account, email }));
  await tell(transport, protocol, options, SID.RESETPASSWORD, body);
}

/** Resolves once it is sent: the server does not reply. */
export async function skrnChangeEmail(
  transport: SkrnTransport,
  protocol: SkrnProtocol,
  {
    account,
    oldEmail,
    newEmail,
    ...options
  }: RequestOptions & Readonly<Record<"account" | "oldEmail" | "newEmail", string>>,
): Promise<void> {
  const body = CHAT_REQUESTS.changeEmail.compose(required({ account, oldEmail, newEmail }));
  await tell(transport, protocol, options, SID.CHANGEEMAIL, body);
}

function required<T extends Record<string, string>>(fields: T): T {
  const missing = Object.keys(fields).filter((name) => !fields[name]);
  if (missing.length > 0) throw new Error(`the account request lacks ${missing.join(" and ")}`);
  return fields;
}

/** Sends a request after the prelude, and resolves with the result code of its reply. */
async function ask(
  transport: SkrnTransport,
  protocol: SkrnProtocol,
  options: RequestOptions,
  name: keyof typeof SID,
  compose: (serverToken: number) => Uint8Array,
): Promise<number> {
  const reader = skrnReader(transport);
  try {
    const serverToken = serverTokenOf(await skrnPrelude(transport, protocol, reader, options));
    transport.send(protocol.skrnFrame(SID[name], compose(serverToken)));
    return resultOf(await readSkrnFrame(reader, options.timeoutMs ?? SKRN_REPLY_MS, false, SID[name]), name);
  } finally {
    reader.release();
  }
}

/** Sends a request that has no reply, after the prelude. */
async function tell(
  transport: SkrnTransport,
  protocol: SkrnProtocol,
  options: RequestOptions,
  id: number,
  body: Uint8Array,
) {
  const reader = skrnReader(transport);
  try {
    await skrnPrelude(transport, protocol, reader, options);
  } finally {
    reader.release();
  }
  const sent = transport.send(protocol.skrnFrame(id, body));
  if (!sent) throw failure("the account request could not be sent", { transport: true });
}
