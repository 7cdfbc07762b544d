/** Builds the login screen over an open connection, and says where its buttons lead. */
import { createSkarLoginScreen, type SkarLoginScreen } from "../../front-end/online/login/skar-login.ts";
import { skrnChangeEmail, skrnChangePassword, skrnResetPassword } from "../../online/account/requests.ts";
import type { Transport } from "../../online/transport.ts";
import { openCharacterCreate } from "../front-end/character-entry.ts";
import { sceneSource } from "../front-end/front-end-screen.ts";
import { configureStashGrid } from "../saves/stash-page-files.ts";
import { clear, ensure } from "../state/lazy.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import { beginFlow, type RealmFlow, type RealmServer, setTransportState } from "../state/slices/connection-state.ts";
import { withStorage } from "../state/storage.ts";
import {
  authenticateConfiguredRealm,
  createConfiguredRealmAccount,
  fetchConfiguredRealmTerms,
  withRealmRequest,
} from "./account.ts";
import { enterRealmCharacterSelect } from "./characters.ts";
import { connectionLost } from "./connections.ts";
import { leaveRealmLogin } from "./leave.ts";

/** The account name that was last logged in with. */
const LAST_SKAR_KEY = "ashloom.lastSkar";

export function showConfiguredRealmLogin(shell: Shell, server: RealmServer, skrn: Transport): void {
  shell.frontEnd.characterEntryReader.cancel();
  // A server knows only the standard stash.
  configureStashGrid(shell, false);
  beginFlow(shell, { server, skrn, mcp: null, protocol: null });
  setTransportState(shell, "login-required", server);
  shell.screen = SCREEN.SKAR_LOGIN;
  clear(shell.online.skarLogin);
  ensure(shell.online.skarLogin, () => buildLoginScreen(shell, server));
}

/** The screen outlives a game, and with it a flow, so each request looks the flow up. */
function currentFlow({ connection }: Shell): RealmFlow {
  if (!connection.realmFlow) throw connectionLost();
  return connection.realmFlow;
}

function buildLoginScreen(shell: Shell, server: RealmServer): SkarLoginScreen {
  const flow = () => currentFlow(shell);
  return createSkarLoginScreen({
    ...sceneSource(shell),
    region: server.region,
    lastAccount: withStorage(shell, (storage) => storage.getItem(LAST_SKAR_KEY)) ?? "",
    onRemember: (account) => void withStorage(shell, (storage) => storage.setItem(LAST_SKAR_KEY, account)),
    async onAuthenticate(credentials) {
      const characters = await authenticateConfiguredRealm(shell, flow(), credentials);
      if (characters.length > 0) return enterRealmCharacterSelect(shell, characters);
      shell.online.realmCharacters = [];
      shell.saves.realmSelect = false;
      openCharacterCreate(shell, true);
    },
    onTermsOfService: () => fetchConfiguredRealmTerms(flow()),
    onCreateAccount: (credentials) => createConfiguredRealmAccount(shell, flow(), credentials),
    onChangePassword: (request) => withRealmRequest(shell, flow(), (...to) => skrnChangePassword(...to, request)),
    onResetPassword: (request) => withRealmRequest(shell, flow(), (...to) => skrnResetPassword(...to, request)),
    onChangeEmail: (request) => withRealmRequest(shell, flow(), (...to) => skrnChangeEmail(...to, request)),
    onExit: () => leaveRealmLogin(shell),
  });
}
