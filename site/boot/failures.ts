/** A boot that can't complete says so on the screen instead of leaving a blank or frozen page. */
import { showBootFailure } from "./failure-screen.ts";
import { createFailureWatch } from "./failure-watch.ts";

const WATCH_PERIOD_MS = 500;

/** Ends the boot. The first failure stays: what fails after it is its consequence. */
export function failBoot(error: string, log: (line: string) => void): void {
  if (window.__q9?.ready) return;
  window.__q9 = { ready: true, smoke: null, error, streamfs: window.__streamfsStats };
  log(`ERROR ${error}`);
  showBootFailure(error);
}

/** Until the boot has ended, any uncaught error or unhandled rejection fails the boot. */
export function listenForFailures(log: (line: string) => void): void {
  window.addEventListener("unhandledrejection", ({ reason }) => failBoot(String(reason?.message || reason), log));
  window.addEventListener("error", ({ message, error, type }) =>
    failBoot(String(message || error?.message || type), log),
  );
}

/** The shell as the watch reads it. */
interface WatchedWindow {
  readonly __q9Shell?: { readonly screen: string; readonly cinematicsEvidence?: { readonly error?: string } };
}

export function watchFrontEnd(): void {
  const check = createFailureWatch();
  const timer = setInterval(() => {
    const shell = (window as WatchedWindow).__q9Shell;
    if (!shell || !window.__q9?.ready) return;
    const filmError = shell.cinematicsEvidence?.error ?? "";
    const verdict = check({ screen: shell.screen, filmError }, performance.now());
    if (verdict === "pending") return;
    clearInterval(timer);
    if (verdict !== "ok") showBootFailure(verdict.failure);
  }, WATCH_PERIOD_MS);
}
