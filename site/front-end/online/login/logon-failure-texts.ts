/** The numbered failures of the logon, and the message that each one shows. */
import { FAILURE_EVENT, failureFields } from "../../../online/failure.ts";
import type { Message } from "../message-box.ts";
import type { StringTable } from "../online-screen.ts";
import { DIAL_FAILED } from "../skar-dial.ts";

export const LOGON_EVENT = Object.freeze({
  noSuchAccount: 13,
  wrongPassword: 14,
  accountClosed: 15,
  /** Any failure without an event of its own. */
  other: 18,
  /** The first of the eight refusals of a new account. */
  accountRefused: 19,
  refusedWithReason: 27,
});

const EVENT_OF_RESULT: Readonly<Record<number, number>> = {
  1: LOGON_EVENT.noSuchAccount,
  2: LOGON_EVENT.wrongPassword,
  3: LOGON_EVENT.accountClosed,
  6: LOGON_EVENT.refusedWithReason,
};

const TITLE = { notLoggedOn: 5244, notConnected: 5247, connectionLost: 5248, noAccountMade: 5249 } as const;
const REFUSAL_STRINGS = [5231, 5232, 5233, 5239, 5234, 5235, 5236, 5237] as const;

type Strings = readonly [title: number, body: number, detail?: number];
const LINE_BROKE: Strings = [TITLE.connectionLost, 5347];

const STRINGS_OF_EVENT: Readonly<Record<number, Strings>> = {
  [FAILURE_EVENT.linkLost]: [TITLE.connectionLost, 5189, 5190],
  [DIAL_FAILED]: [TITLE.notConnected, 5189, 5190],
  [LOGON_EVENT.noSuchAccount]: [TITLE.notLoggedOn, 5208],
  [LOGON_EVENT.wrongPassword]: [TITLE.notLoggedOn, 5207],
  [LOGON_EVENT.accountClosed]: [TITLE.notLoggedOn, 5209],
  ...Object.fromEntries(
    REFUSAL_STRINGS.map((body, i): [number, Strings] => [LOGON_EVENT.accountRefused + i, [TITLE.noAccountMade, body]]),
  ),
};

export function logonFailureEvent(error: unknown): number {
  const { failureEvent, logonResult = 0 } = failureFields(error);
  return failureEvent ?? EVENT_OF_RESULT[logonResult] ?? LOGON_EVENT.other;
}

/** `reason` is the server's own text, which only one event shows. */
export function failureMessage(event: number, string: StringTable, reason = ""): Message {
  if (event === LOGON_EVENT.refusedWithReason) return { title: string(TITLE.notLoggedOn), body: reason };
  const [title, body, detail] = STRINGS_OF_EVENT[event] ?? LINE_BROKE;
  return { title: string(title), body: string(body), ...(detail && { detail: string(detail) }) };
}

/** The message for the server's refusal of a new account. */
export function createRefusalMessage(result: number, string: StringTable): Message {
  const offset = REFUSAL_STRINGS[result - 1] ? result - 1 : 0;
  return failureMessage(LOGON_EVENT.accountRefused + offset, string);
}
