/** Makes a page's connections fail on demand, lets its timeouts run out at once, and counts what it leaves open. */
import type { Page } from "playwright-core";
import type { RealmService } from "../site/online/realm-service-url.ts";

export type Fault = "cut" | "silent";

interface FaultyLine {
  /** The fault strikes when the leg has sent `sends` more messages, and loses the last one; with 0, at its next dial. */
  arm(fault: Fault, leg: RealmService, sends: number): void;
  readonly struck: boolean;
  cut(leg: RealmService): void;
  /** Moves the clock on, and runs every timeout of seconds that is due by then. */
  skip(ms: number): void;
  /** Moves the page's clock on by this many updates, and waits for a frame. */
  pass(updates: number): Promise<void>;
  /** Lets this many game ticks pass: the page's clock moves on, and the intervals of one tick run. */
  runTicks(count: number): void;
  /** The legs that are open, and the delays of the intervals and of the timeouts of seconds that are running. */
  open(): { readonly sockets: string[]; readonly timers: number[] };
}

declare global {
  interface Window {
    faultyLine: FaultyLine;
  }
}

function install(): void {
  const TICK_MS = 40;
  const STEP_MS = 1000 / 60;
  const LONG_MS = 3000;
  const sockets: FaultySocket[] = [];
  const timers = new Map<number, { ms: number; run?: () => void; repeat?: () => void }>();
  let armed: { fault: Fault; leg: string; sends: number } | null = null;
  let skipped = 0;
  let ticked = 0;

  class FaultySocket extends WebSocket {
    leg = this.url.split("/").at(-1)!;
    silent = false;
    neverOpened = false;

    constructor(url: string) {
      super(url);
      sockets.push(this);
      for (const type of ["open", "message"]) {
        this.addEventListener(type, (event) => this.silent && event.stopImmediatePropagation());
      }
      this.neverOpened = this.strikes(0);
    }

    strikes(sent: number): boolean {
      if (armed?.leg !== this.leg) return false;
      armed.sends -= sent;
      if (armed.sends !== 0) return false;
      this.silent = true;
      if (armed.fault === "cut") this.close();
      armed = null;
      return true;
    }

    override get readyState() {
      return this.neverOpened && super.readyState === WebSocket.OPEN ? WebSocket.CONNECTING : super.readyState;
    }

    override send(data: BufferSource) {
      if (!this.silent && !this.strikes(1)) super.send(data);
    }
  }

  const { setTimeout, setInterval, clearTimeout } = window;
  const { now } = Date;
  const clear = (id: number) => {
    timers.delete(id);
    clearTimeout(id);
  };
  Date.now = () => now() + skipped;
  const pageTime = performance.now.bind(performance);
  performance.now = () => pageTime() + ticked;
  const { get: eventTime } = Object.getOwnPropertyDescriptor(Event.prototype, "timeStamp")!;
  Object.defineProperty(Event.prototype, "timeStamp", {
    get() {
      return eventTime!.call(this) + ticked;
    },
  });
  Object.assign(window, {
    WebSocket: FaultySocket,
    clearTimeout: clear,
    clearInterval: clear,
    setTimeout(handler: () => void, ms = 0) {
      const run = () => {
        clear(id);
        handler();
      };
      const id = setTimeout(run, ms) as unknown as number;
      if (ms >= LONG_MS) timers.set(id, { ms, run });
      return id;
    },
    setInterval(handler: () => void, ms: number) {
      const id = setInterval(handler, ms) as unknown as number;
      timers.set(id, { ms, repeat: handler });
      return id;
    },
  });

  window.faultyLine = {
    arm(fault, leg, sends) {
      armed = { fault, leg, sends };
    },
    get struck() {
      return armed === null;
    },
    cut(leg) {
      for (const socket of sockets) if (socket.leg === leg) socket.close();
    },
    skip(ms) {
      skipped += ms;
      for (const [id, timer] of [...timers]) if (timer.ms <= ms && timers.has(id)) timer.run?.();
    },
    async pass(updates) {
      ticked += updates * STEP_MS;
      await new Promise(requestAnimationFrame);
    },
    runTicks(count) {
      for (let tick = 0; tick < count; tick++) {
        ticked += TICK_MS;
        for (const { ms, repeat } of timers.values()) if (ms === TICK_MS) repeat?.();
      }
    },
    open: () => ({
      sockets: sockets.filter(({ readyState }) => readyState <= WebSocket.OPEN).map(({ leg }) => leg),
      timers: Array.from(timers.values(), ({ ms }) => ms),
    }),
  };
}

/** For `prepare` of the browser's `open`. The TypeScript loader wraps functions in `__name`, which a page lacks. */
export const useFaultyLine = (page: Page) => page.addInitScript(`{ const __name = (f) => f; (${install})(); }`);

/** Runs the player's step with a fault armed. A silent server is then waited out. */
export async function withFault(
  page: Page,
  [fault, leg, sends]: Parameters<FaultyLine["arm"]>,
  step: () => Promise<unknown>,
): Promise<void> {
  await page.evaluate((plan) => window.faultyLine.arm(...plan), [fault, leg, sends] as const);
  await step();
  await page.waitForFunction(() => window.faultyLine.struck);
  if (fault === "silent") await page.evaluate(() => window.faultyLine.skip(62_000));
}
