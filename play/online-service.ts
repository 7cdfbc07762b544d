/** Runs the online service inside the page's server, and offers it to the page as its only region. */
import type { Server } from "node:http";
import { homedir } from "node:os";
import { join } from "node:path";
import { sampleGameData } from "../engine/testing/sample-game.ts";
import { REALM } from "../service/names.ts";
import { attachService } from "../service/service.ts";
import { SKAR_CONFIG_URL } from "../site/online/skar-servers.ts";
import { type Documents, LOOPBACK_HOSTS } from "./server.ts";
import { root } from "./source-files.ts";

/** Neither a build nor the file server touches this folder. */
const DATA_FOLDER = join(root, "service-data");
/** Apart from the data, so that a copy of the project's folder opens no account. */
const KEY_FILE = join(process.env.XDG_CONFIG_HOME || join(homedir(), ".config"), "ashloom", "service.key");

/** Without `--service`, the service runs only on a server that is closed to other machines and has no list of its own. */
export const wantsService = (start: { host: string; service: boolean; hasOwnList: boolean }): boolean =>
  start.service || (LOOPBACK_HOSTS.includes(start.host) && !start.hasOwnList);

/** Serves a list with the service as its region, under the visitor's name for this server: a certificate fits no other. */
export function listLocalRegion(documents: Documents, address: string): void {
  const protocol = new URL(address).protocol.replace("http", "ws");
  documents.set(`/${SKAR_CONFIG_URL}`, (host) =>
    JSON.stringify({ servers: [{ region: REALM.title, host, ws: `${protocol}//${host}/skrn` }] }),
  );
}

/** Runs `stop` to its end before the process exits, however often that is told to. */
export function stopAtExit(stop: () => void): void {
  process.once("exit", stop);
  // Without a handler, the second signal would end the process at once. A terminal that is closed sends SIGHUP.
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, () => process.exit());
}

/** Returns whether the service runs. The page works without it, so a failure is only reported. */
export async function startService(page: { server: Server; address: string }): Promise<boolean> {
  const { origin, protocol, port } = new URL(page.address);
  const origins = [origin, ...["127.0.0.1", "localhost"].map((host) => new URL(`${protocol}//${host}:${port}`).origin)];
  try {
    const data = await sampleGameData();
    const service = attachService(page.server, { data, folder: DATA_FOLDER, keyFile: KEY_FILE, origins });
    stopAtExit(service.stop);
    console.log(`The online service keeps its accounts and heroes in ${DATA_FOLDER}`);
    return true;
  } catch (error) {
    console.error(`Online play is off. ${(error as Error).message}`);
    return false;
  }
}
