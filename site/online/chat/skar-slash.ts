/** The chat commands that the page handles itself: /r, /reply and /q9notify. All others are the server's. */
import { TEXT_COLOUR } from "../../engine/values.ts";

export const NOBODY_TO_REPLY = "Nobody to reply to!";
export const NOTIFY_ON = "Player entering/leaving notifications are enabled.";
export const NOTIFY_OFF = "Player entering/leaving notifications are disabled.";

const LOCAL_COMMAND = /^(\/r|\/reply|\/q9notify)(?: +(.*))?$/is;
/** The name comes from a server. With a space or a control character in it, a reply would go to someone else. */
const SAFE_NAME = /^[^\s\p{Cc}]+$/u;

/** The lobby and the games of an account share it. */
export interface SlashState {
  /** The account that last whispered to the player; empty when none has. */
  replyTo: string;
  /** Whether the chat shows who enters and leaves. */
  notify: boolean;
}

export const createSlashState = (): SlashState => ({ replyTo: "", notify: false });

/** Either a notice to show, or a line to send in place of the typed one. */
export type SlashResult =
  | { readonly handled: true; readonly notice: string; readonly colour: number; readonly send?: undefined }
  | { readonly handled: true; readonly send: string; readonly notice?: undefined };

const notice = (text: string, colour: number): SlashResult => ({ handled: true, notice: text, colour });

/** Null for a line that goes to the server as it is. */
export function localSlash(line: string, state: SlashState): SlashResult | null {
  const [, typedCommand, text] = LOCAL_COMMAND.exec(line) ?? [];
  const command = typedCommand?.toLowerCase();
  if (!command) return null;
  if (command === "/q9notify") {
    state.notify = !state.notify;
    return notice(state.notify ? NOTIFY_ON : NOTIFY_OFF, TEXT_COLOUR.blue);
  }
  if (!SAFE_NAME.test(state.replyTo)) return notice(NOBODY_TO_REPLY, TEXT_COLOUR.red);
  if (!text) return notice(`Correct usage is: ${command} (message)`, TEXT_COLOUR.red);
  return { handled: true, send: `/w *${state.replyTo} ${text}` };
}
