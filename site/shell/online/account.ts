/**
 * The login screen's requests. They share the connection that the dial opened, `flow.skrn`, and a successful logon hands
 * it on to the chat. A request that finds no open connection dials again.
 */

import { dialSkar } from "../../front-end/online/skar-dial.ts";
import { errorMessage } from "../../lib/errors.ts";
import { type Credentials, type Logon, skrnLogin } from "../../online/account/logon.ts";
import { skrnCreateAccount } from "../../online/account/requests.ts";
import { fetchTermsOfService } from "../../online/account/skar-terms.ts";
import { createSlashState } from "../../online/chat/skar-slash.ts";
import { failureFields } from "../../online/failure.ts";
import type { EngineProtocol } from "../../online/protocol/engine-protocol.ts";
import { mcpListCharacters } from "../../online/realm/opening.ts";
import type { McpCharacter } from "../../online/realm/roster.ts";
import { serviceTransport } from "../../online/realm-service-url.ts";
import { closeQuietly, type Transport } from "../../online/transport.ts";
import { closeRealm, logOff } from "../joined/connection/release.ts";
import type { Shell } from "../state/shell.ts";
import { type RealmFlow, setTransportState } from "../state/slices/connection-state.ts";
import { bindProtocol, opened, withProtocol } from "./connections.ts";

/** Logs the account on, opens the realm and resolves with the account's characters. */
export async function authenticateConfiguredRealm(
  shell: Shell,
  flow: RealmFlow,
  credentials: Credentials,
): Promise<readonly McpCharacter[]> {
  setTransportState(shell, "authenticating", flow.server);
  logOff(flow);
  dropRealmSession(flow);
  try {
    await logOnToChat(shell, flow, credentials);
    const { characters } = await openRealm(shell, flow, mcpListCharacters);
    const listed = characters.map(({ name, charClass, level }) => ({ name, charClass, level }));
    setTransportState(shell, "characters", flow.server, "", { realms: flow.account?.realms ?? [], characters: listed });
    return characters;
  } catch (error) {
    if (!flow.signal.aborted) setTransportState(shell, "failed", flow.server, errorMessage(error));
    throw error;
  }
}

async function logOnToChat(shell: Shell, flow: RealmFlow, { account, password }: Credentials): Promise<void> {
  await withRealmRequest(shell, flow, async (transport, protocol) => {
    const logon = await skrnLogin(transport, protocol, { account, password, realm: flow.server.region });
    flow.signal.throwIfAborted();
    flow.skrn = null;
    const chat = { transport, reader: logon.reader };
    flow.account = { credentials: { account, password }, ...handoffOf(logon), chat, chatLink: null, unreadLines: [] };
  });
  shell.online.slash = createSlashState();
}

export const handoffOf = ({ handoff, realmList }: Logon) => ({
  realmReply: handoff.realmReply,
  realms: realmList.map(({ title }) => title),
});

/** Dials the realm and opens a session with the logon's hand-off. The flow holds all of it, or none after a failure. */
export async function openRealm(shell: Shell, flow: RealmFlow, open: typeof mcpListCharacters) {
  const { account } = flow;
  if (!account) throw new Error("no realm session to return to");
  try {
    // Held from the start, so that leaving ends the wait.
    flow.mcp = serviceTransport(flow.server, "mcp");
    const transport = await dialSkar(flow.mcp);
    flow.signal.throwIfAborted();
    flow.protocol = bindProtocol(shell);
    const realm = await open(transport, flow.protocol, { realmReply: account.realmReply });
    flow.signal.throwIfAborted();
    flow.mcpSession = realm.session;
    return realm;
  } catch (error) {
    dropRealmSession(flow);
    throw error;
  }
}

function dropRealmSession(flow: RealmFlow): void {
  closeRealm(flow);
  flow.protocol?.free();
  flow.protocol = null;
}

/** An account is made on a connection of its own, and the next request dials again. */
export async function createConfiguredRealmAccount(
  shell: Shell,
  flow: RealmFlow,
  credentials: Credentials,
): Promise<void> {
  closeQuietly(flow.skrn);
  try {
    await withRealmRequest(shell, flow, (transport, protocol) => skrnCreateAccount(transport, protocol, credentials));
  } finally {
    closeQuietly(flow.skrn);
  }
}

async function reconnect(flow: RealmFlow): Promise<Transport> {
  closeQuietly(flow.skrn);
  flow.skrn = serviceTransport(flow.server, "skrn");
  return opened(flow.skrn);
}

/** Runs one request on the login screen's connection, which stays open once the server has answered. */
export async function withRealmRequest<T>(
  shell: Shell,
  flow: RealmFlow,
  run: (transport: Transport, protocol: EngineProtocol) => Promise<T>,
): Promise<T> {
  const transport = flow.skrn?.isOpen ? flow.skrn : await reconnect(flow);
  try {
    return await withProtocol(shell, (protocol) => run(transport, protocol));
  } catch (error) {
    // After a refusal the connection is good for another try. After a timeout, the next request would get the late reply.
    if (failureFields(error).logonResult === undefined) closeQuietly(transport);
    throw error;
  }
}

/** On connections of its own. */
export const fetchConfiguredRealmTerms = ({ server, signal }: RealmFlow): Promise<string> =>
  fetchTermsOfService(() => serviceTransport(server, "skrn"), { signal });
