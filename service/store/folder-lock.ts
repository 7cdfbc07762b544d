/** Keeps a second service from overwriting this one's saves. The system ends the lock with its process. */
import { createHash } from "node:crypto";
import { closeSync, constants, mkdirSync, openSync, realpathSync } from "node:fs";
import { createServer } from "node:net";
import { join } from "node:path";
import { OWNER_ONLY } from "./files.ts";

/** Where only one process at a time can listen under a name that starts so, and leaves no file behind. */
const SOCKET_PREFIX: Partial<Record<NodeJS.Platform, string>> = { linux: "\0", win32: "\\\\.\\pipe\\" };
/** The longest that Linux takes. Versions of Node.js differ in what they add to a shorter one. */
const NAME_LENGTH = 107;
/** For macOS, which can lock a file while it opens it. Node.js has no name for this flag. */
const O_EXLOCK = 0x20;

/** Returns the function that unlocks the folder. */
export function lockFolder(folder: string): () => void {
  mkdirSync(folder, { recursive: true, mode: OWNER_ONLY.folder });
  const prefix = SOCKET_PREFIX[process.platform];
  const unlock = prefix === undefined ? lockFile(join(folder, "lock")) : openSocket(prefix + nameOf(folder));
  if (!unlock) throw new Error(`${folder} is in use by another service.`);
  return unlock;
}

const nameOf = (folder: string): string =>
  createHash("sha512").update(realpathSync.native(folder)).digest("hex").slice(0, NAME_LENGTH);

function openSocket(name: string): (() => void) | null {
  const socket = createServer().on("error", () => {});
  socket.listen(name).unref();
  return socket.listening ? () => socket.close() : null;
}

function lockFile(path: string): (() => void) | null {
  try {
    const { O_RDWR, O_CREAT, O_NONBLOCK } = constants;
    const file = openSync(path, O_RDWR | O_CREAT | O_NONBLOCK | O_EXLOCK, OWNER_ONLY.file);
    return () => closeSync(file);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "EAGAIN") return null;
    throw error;
  }
}
