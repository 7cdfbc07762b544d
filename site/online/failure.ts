/** Errors of the online connections. Callers tell them apart by these fields, never by their text. */

export interface FailureFields {
  readonly timedOut?: boolean;
  /** The connection failed; the server refused nothing. */
  readonly transport?: boolean;
  /** The realm session is gone, and the login screen has said so already. */
  readonly sessionLost?: boolean;
  /** A `FAILURE_EVENT` of the chat server's connection. */
  readonly failureEvent?: number;
  /** The chat server's code for a refused logon, and its own text if it sent one. */
  readonly logonResult?: number;
  readonly logonReason?: string;
  /** The chat server's code for a refused account. */
  readonly createResult?: number;
  /** The realm's code for a refused creation or deletion of a character. */
  readonly result?: number;
  /** The realm request that failed while the session stays usable, and the realm's code or `NO_RESULT`. */
  readonly mcpStage?: "charlogon" | "create" | "join";
  readonly mcpResult?: number;
  /** The string that tells the player what has happened. */
  readonly noticeString?: number;
}

export const FAILURE_EVENT = Object.freeze({ linkLost: 0x0b, replyTimeout: 0x11 });
/** The realm's reply did not come, or held no code. */
export const NO_RESULT = -1;

export const failure = (text: string, fields: FailureFields): Error & FailureFields =>
  Object.assign(new Error(text), fields);

export const transportFailure = (text: string): Error => failure(text, { transport: true });

/** The fields of whatever was thrown. */
export const failureFields = (error: unknown): FailureFields =>
  error instanceof Error ? (error as FailureFields) : {};

/** Adds the fields to a timeout, and leaves any other error as it is. */
export const markTimeout = (error: unknown, fields: FailureFields): unknown =>
  failureFields(error).timedOut ? Object.assign(error as Error, fields) : error;
