/** Pings the game server every five seconds, and waits for it to save when the player leaves. */
import type { EngineProtocol } from "./protocol/engine-protocol.ts";
import type { Transport } from "./transport.ts";

export interface KeepAliveOptions {
  readonly intervalMs?: number;
  readonly now?: () => number;
  readonly setIntervalFn?: (tick: () => void, ms: number) => number;
  readonly clearIntervalFn?: (timer: number) => void;
  readonly onSent?: (sent: number, tick: number) => void;
}

export type KeepAlive = ReturnType<typeof startQ9gsKeepAlive>;

export function startQ9gsKeepAlive(
  transport: Pick<Transport, "send" | "onClose">,
  protocol: Pick<EngineProtocol, "q9gsPing" | "q9gsPong">,
  {
    intervalMs = 5000,
    now = Date.now,
    setIntervalFn = (tick, ms) => setInterval(tick, ms) as unknown as number,
    clearIntervalFn = clearInterval,
    onSent = () => {},
  }: KeepAliveOptions = {},
) {
  const start = now();
  const tickNow = () => Math.floor(now() - start) >>> 0;
  let active = true;
  let sent = 0;
  let unanswered = 0;

  const timer = setIntervalFn(() => {
    const tick = tickNow();
    const ping = active ? protocol.q9gsPing(tick) : null;
    if (!ping) return;
    unanswered++;
    transport.send(ping);
    sent++;
    onSent(sent, tick);
  }, intervalMs);

  const stop = () => {
    if (!active) return;
    active = false;
    clearIntervalFn(timer);
  };
  transport.onClose(stop);

  return {
    stop,
    /** Takes a delivery that begins with the server's pong. */
    pong: (delivery: Uint8Array) => void protocol.q9gsPong(delivery, tickNow()),
    /** Any delivery shows that the line is alive. */
    heard(): void {
      unanswered = 0;
    },
    /** Nothing has come since the ping before the last one. */
    get isSilent() {
      return unanswered > 1;
    },
    get active() {
      return active;
    },
    get sent() {
      return sent;
    },
  };
}

export interface CloseAfterSaveOptions {
  readonly ms?: number;
  readonly setTimer?: (ring: () => void, ms: number) => number;
  readonly clearTimer?: (timer: number) => void;
}

/** The server closes the connection when it has saved the character; this side closes it only after that time. */
export function closeAfterSave(
  transport: Transport | null,
  {
    ms = 3000,
    setTimer = (ring, delay) => setTimeout(ring, delay) as unknown as number,
    clearTimer = clearTimeout,
  }: CloseAfterSaveOptions = {},
): Promise<"closed" | "timeout"> {
  if (!transport?.isOpen) return Promise.resolve("closed");
  return new Promise((resolve) => {
    let finished = false;
    const finish = (outcome: "closed" | "timeout") => {
      if (finished) return;
      finished = true;
      clearTimer(timer);
      try {
        transport.close();
      } catch {
        // The game is over either way.
      }
      resolve(outcome);
    };
    const timer = setTimer(() => finish("timeout"), ms);
    try {
      transport.onClose(() => finish("closed"));
    } catch {
      finish("timeout");
    }
  });
}
