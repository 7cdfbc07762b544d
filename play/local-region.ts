/** Runs the online service inside the page's server, and offers it to the page as its only region. */
import type { Server } from "node:http";
import { homedir } from "node:os";
import { join } from "node:path";
import { sampleGameData } from "../engine/testing/sample-game.ts";
import { REALM } from "../service/names.ts";
import { attachService } from "../service/service.ts";
import { SKAR_CONFIG_URL } from "../site/online/skar-servers.ts";
import { root } from "./source-files.ts";

export const LOOPBACK_HOSTS: readonly string[] = ["127.0.0.1", "localhost", "::1"];

/** Neither a build nor the file server touches this folder. */
const DATA_FOLDER = join(root, "service-data");
/** Apart from the data, so that a copy of the project's folder opens no account. */
const KEY_FILE = join(process.env.XDG_CONFIG_HOME || join(homedir(), ".config"), "ashloom", "service.key");

/** Puts a server list among the server's `documents` that names the service at the page's own address. */
export function listLocalRegion(documents: Map<string, string>, address: string): void {
  const region = { region: REALM.title, host: new URL(address).host, ws: `${address.replace(/^http/, "ws")}skrn` };
  documents.set(`/${SKAR_CONFIG_URL}`, JSON.stringify({ servers: [region] }));
}

/** The page works without the service, so a failure to start it is only reported. */
export async function startLocalRegion(page: { server: Server; address: string; documents: Map<string, string> }) {
  const { origin, protocol, port } = new URL(page.address);
  const origins = [origin, ...["127.0.0.1", "localhost"].map((host) => new URL(`${protocol}//${host}:${port}`).origin)];
  try {
    const data = await sampleGameData();
    const service = attachService(page.server, { data, folder: DATA_FOLDER, keyFile: KEY_FILE, origins });
    process.once("exit", service.stop);
    for (const signal of ["SIGINT", "SIGTERM"]) process.once(signal, () => process.exit());
    listLocalRegion(page.documents, page.address);
    console.log(`The region "${REALM.title}" keeps its accounts and heroes in ${DATA_FOLDER}`);
  } catch (error) {
    console.error(`Online play is off. ${(error as Error).message}`);
  }
}
