/** Waits for the connection to the chat server while the connecting popup is shown. */
import { closeQuietly, type Transport } from "../../online/transport.ts";

const SKAR_DIAL_TIMEOUT_MS = 62_000;
/** The failure event of a dial that did not get through. */
export const DIAL_FAILED = 12;
const DIALLING_STATUS = 2;

interface DialOptions {
  readonly popup?: { setStatus(code: number): void };
  readonly timeoutMs?: number;
}

/** On failure the transport is closed, and the error has `event` set to `DIAL_FAILED`. */
export async function dialSkar<T extends Pick<Transport, "ready" | "close">>(
  transport: T,
  { popup, timeoutMs = SKAR_DIAL_TIMEOUT_MS }: DialOptions = {},
): Promise<T> {
  popup?.setStatus(DIALLING_STATUS);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error("Skarnhold did not answer")), timeoutMs);
  });
  try {
    await Promise.race([transport.ready(), timeout]);
    return transport;
  } catch (error) {
    closeQuietly(transport);
    throw Object.assign(error instanceof Error ? error : new Error(String(error)), { event: DIAL_FAILED });
  } finally {
    clearTimeout(timer);
  }
}
