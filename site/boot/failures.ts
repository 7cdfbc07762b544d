/** A boot that can't complete says so on the screen instead of leaving a blank or frozen page. */
import { hideWait, showBootFailure, showWait } from "../lib/failure-screen.ts";
import type { Downloads } from "./downloads.ts";
import { createFailureWatch } from "./stuck-film-watch.ts";

const WATCH_PERIOD_MS = 500;
/** Without an arrival. */
const START_LIMIT_S = 120;

/** Ends the boot. The first failure stays: what fails after it is its consequence. */
export function failBoot(error: string, log: (line: string) => void): void {
  if (window.__q9?.ready) return;
  window.__q9 = { ready: true, smoke: null, error, streamfs: window.__streamfsStats };
  log(`ERROR ${error}`);
  showBootFailure(error);
}

/**
 * Browser extensions run scripts in the page, too, and the game starts without them. The notice of a size observer that
 * is a frame late comes as an error, but nobody threw it.
 */
function isHarmless(thrown: unknown, message = ""): boolean {
  const stack = String((thrown as Error | null | undefined)?.stack);
  const isExtensions = stack.includes("-extension:") && !stack.includes(location.origin);
  return isExtensions || message.startsWith("ResizeObserver loop");
}

/** Until the boot has ended, any uncaught error or unhandled rejection of the page's own scripts fails the boot. */
export function listenForFailures(log: (line: string) => void): void {
  window.addEventListener("unhandledrejection", ({ reason }) => {
    if (!isHarmless(reason)) failBoot(String(reason?.message || reason), log);
  });
  window.addEventListener("error", ({ message, error, type, filename }) => {
    if (isHarmless(error, message)) return;
    // A host that answers with a web page in place of a script: the message alone names nothing.
    const place = error instanceof SyntaxError ? ` in ${filename}` : "";
    failBoot(String(message || error?.message || type) + place, log);
  });
}

/**
 * Fails the boot when a script that it needs can't be loaded, which raises no uncaught error, or when it can't even
 * begin. Of the modules only the shell is needed.
 */
export function listenForMissingScripts(log: (line: string) => void): void {
  const onError = ({ target, message, filename, error: thrown }: ErrorEvent) => {
    if (target === window && !window.__q9 && !isHarmless(thrown, message)) failBoot(`${message} in ${filename}`, log);
    if (!(target instanceof HTMLScriptElement) || (target.type === "module" && target.id !== "shell")) return;
    // Extensions and translators add scripts of other sites, which the browser often refuses to an isolated page.
    if (!target.src.startsWith(location.origin)) return;
    const error = `Error: ${target.getAttribute("src")} could not be loaded`;
    failBoot(error, log);
    // The engine may be up already, but there is no game without any of these scripts.
    showBootFailure(error);
  };
  // A script's own event doesn't bubble.
  window.addEventListener("error", onError, { capture: true });
}

function missingPart(): string | null {
  if (!("Module" in window)) return "the host";
  if (!window.__q9?.ready) return "the engine to start";
  return "__q9Shell" in window ? null : "gameplay-shell.js";
}

/**
 * Nothing reports a download that stands still, or an engine that never starts: after a while the page says so, and goes
 * on when the rest comes after all.
 */
export function limitStart(downloads: Downloads, log: (line: string) => void): void {
  // Counted in checks and not by the clock: a read of the engine may block the page's thread.
  let waited = 0;
  let arrived = 0;
  const timer = setInterval(() => {
    const missing = missingPart();
    if (!missing) {
      clearInterval(timer);
      downloads.end();
      return hideWait();
    }
    const before = arrived;
    arrived = downloads.arrived();
    // At the front door the player takes his time.
    waited = arrived > before || document.body.classList.contains("door") ? 0 : waited + 1;
    if (waited !== START_LIMIT_S) return;
    const wait = `Nothing has come for ${START_LIMIT_S} seconds. Still waiting for ${missing}.`;
    log(wait);
    showWait(wait);
  }, 1000);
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
