/** SKARNHOLD in the title menu: loads the online code and dials the region's chat server, under a popup. */
import { createSkarConnectFailureNotice, createSkarConnectingPopup } from "../../front-end/online/skar-connecting.ts";
import { dialSkar } from "../../front-end/online/skar-dial.ts";
import { errorMessage } from "../../lib/errors.ts";
import { serviceTransport } from "../../online/realm-service-url.ts";
import { closeQuietly } from "../../online/transport.ts";
import type { Shell } from "../state/shell.ts";
import { IDLE_TRANSPORT, type RealmServer, setTransportState } from "../state/slices/connection-state.ts";
import type { ConnectAttempt } from "../state/slices/online-state.ts";
import { indexedSceneSource } from "./front-end-screen.ts";

export function connectConfiguredRealm(shell: Shell, server: RealmServer): void {
  shell.frontEnd.characterEntryReader.cancel();
  cancelRealmConnect(shell);
  try {
    const popup = createSkarConnectingPopup({
      ...indexedSceneSource(shell),
      now: shell.page.now,
      onCancel: () => cancelRealmConnect(shell),
    });
    const attempt: ConnectAttempt = { server, popup, skrn: null };
    shell.online.skarConnecting = attempt;
    shell.title.screen.object?.setOverlay(popup);
    setTransportState(shell, "connecting", server);
    void dial(shell, attempt);
  } catch (error) {
    setTransportState(shell, "failed", server, errorMessage(error));
  }
}

function cancelRealmConnect(shell: Shell): void {
  const attempt = shell.online.skarConnecting;
  if (!attempt) return;
  shell.online.skarConnecting = null;
  closeQuietly(attempt.skrn);
  backToMenu(shell);
}

function backToMenu({ title, connection }: Shell): void {
  const { state } = connection.realmTransport;
  title.screen.object?.setOverlay(null);
  if (state === "connecting" || state === "failed") connection.realmTransport = IDLE_TRANSPORT;
}

/** Says over the title menu that the server can't be reached. */
export function showFailureNotice(shell: Shell): void {
  try {
    const notice = createSkarConnectFailureNotice({ ...indexedSceneSource(shell), onOk: () => backToMenu(shell) });
    shell.title.screen.object?.setOverlay(notice);
  } catch {
    // Without the notice's art, the popup must still go.
    backToMenu(shell);
  }
}

/** An attempt that was cancelled or replaced ends without a trace. */
async function dial(shell: Shell, attempt: ConnectAttempt): Promise<void> {
  const { online, title } = shell;
  const { server, popup } = attempt;
  const isCurrent = () => online.skarConnecting === attempt;
  try {
    const flows = await shell.links.loadOnline();
    if (!isCurrent()) return;
    attempt.skrn = serviceTransport(server, "skrn");
    await dialSkar(attempt.skrn, { popup });
    if (!isCurrent()) return;
    flows.showConfiguredRealmLogin(shell, server, attempt.skrn);
    title.screen.object?.setOverlay(null);
  } catch (error) {
    closeQuietly(attempt.skrn);
    if (!isCurrent()) return;
    setTransportState(shell, "failed", server, errorMessage(error));
    showFailureNotice(shell);
  } finally {
    if (isCurrent()) online.skarConnecting = null;
  }
}
