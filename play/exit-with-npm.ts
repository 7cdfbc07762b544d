/**
 * npm runs a script through a shell, which does not pass signals on. Without this, ending `npm start` from another
 * program would leave the server running on its port.
 */
import { readFileSync } from "node:fs";

const POLL_MS = 250;

/** The parent of the shell that started this process, where the system tells (Linux). */
function shellParent(): string | undefined {
  try {
    return /^\d+ \(sh\) \S (\d+)/.exec(readFileSync(`/proc/${process.ppid}/stat`, "utf8"))?.[1];
  } catch {
    return undefined;
  }
}

/** Terminates this process once npm or its shell has ended, which shows as a change of parents. */
export function exitWithNpm(): void {
  if (!process.env.npm_lifecycle_event) return;
  const parents = () => `${process.ppid} ${shellParent()}`;
  const atStart = parents();
  setInterval(() => {
    if (parents() !== atStart) process.kill(process.pid, "SIGTERM");
  }, POLL_MS).unref();
}
