/** SKARNHOLD in the title menu: loads the online code and dials the region's chat server, under a popup. */
import { FRONTEND } from "../../drawing/frontend-files.ts";
import { fontFiles } from "../../drawing/load-font.ts";
import { drawNotice } from "../../front-end/films/film-notice.ts";
import { ONLINE_ART, ONLINE_FONTS } from "../../front-end/online/online-art.ts";
import {
  createSkarConnectFailureNotice,
  createSkarConnectingPopup,
  type SkarConnectingPopup,
} from "../../front-end/online/skar-connecting.ts";
import { dialSkar } from "../../front-end/online/skar-dial.ts";
import { VEIL } from "../../front-end/scene-kit.ts";
import type { TitleOverlay } from "../../front-end/title-screen.ts";
import { errorMessage } from "../../lib/errors.ts";
import { unlessAborted } from "../../lib/latest.ts";
import { SCENE } from "../../lib/scene.ts";
import { siteIsUpdated } from "../../lib/site-update.ts";
import { serviceTransport } from "../../online/realm-service-url.ts";
import { closeQuietly, type Transport } from "../../online/transport.ts";
import { bringAll, bringTables, haveCome } from "../files/fetchers.ts";
import type { Shell } from "../state/shell.ts";
import { IDLE_TRANSPORT, setTransportState } from "../state/slices/connection-state.ts";
import { sceneSource } from "./front-end-screen.ts";

/** What the boxes over the title are drawn with. It came with the title, but a long game may have pushed it out. */
const BOX_FILES = [
  ...[ONLINE_ART.popup, ONLINE_ART.button, FRONTEND.backgroundPalette, FRONTEND.backgroundBlends],
  ...ONLINE_FONTS.flatMap(fontFiles),
];

/** Connects to the region that is chosen in the menu. A click that comes before the list of regions waits for it. */
export function connectConfiguredRealm(shell: Shell): void {
  shell.frontEnd.characterEntryReader.cancel();
  const signal = shell.online.latestDial.begin();
  shell.connection.realmTransport = { ...IDLE_TRANSPORT, state: "connecting" };
  if (haveCome(shell, BOX_FILES)) return void connect(shell, signal);
  shell.title.screen.object?.setOverlay(loadingNotice(() => endDial(shell)));
  void bringAll(shell, BOX_FILES).then(() => signal.aborted || connect(shell, signal));
}

/** The notice is one control, as large as the canvas. */
const LOADING = "loading";

const loadingNotice = (onCancel: () => void): TitleOverlay => ({
  draw(context) {
    context.fillStyle = VEIL;
    context.fillRect(0, 0, SCENE.width, SCENE.height);
    // Above the buttons.
    drawNotice(context, SCENE.width, SCENE.height * 0.85, "loading… Click to cancel.");
  },
  controlAt: () => LOADING,
  press: () => LOADING,
  release: (token) => token === LOADING && onCancel(),
  cancel() {},
  key(code) {
    if (code === "Escape") onCancel();
    return code === "Escape";
  },
  targets: () => ({}),
});

function connect(shell: Shell, signal: AbortSignal): void {
  const { online, title, page } = shell;
  try {
    const popup = createSkarConnectingPopup({
      ...sceneSource(shell),
      now: page.now,
      onCancel: () => endDial(shell),
    });
    online.skarConnecting = popup;
    title.screen.object?.setOverlay(popup);
    void dial(shell, popup, signal);
  } catch (error) {
    title.screen.object?.setOverlay(null);
    noteFailure(shell, error);
  }
}

function endDial(shell: Shell): void {
  shell.online.latestDial.end();
  shell.online.skarConnecting = null;
  backToMenu(shell);
}

function noteFailure({ connection }: Shell, error: unknown): void {
  connection.realmTransport = { ...connection.realmTransport, state: "failed", error: errorMessage(error) };
}

function backToMenu({ title, connection }: Shell): void {
  const { state } = connection.realmTransport;
  title.screen.object?.setOverlay(null);
  if (state === "connecting" || state === "failed") connection.realmTransport = IDLE_TRANSPORT;
}

/** Says over the title menu that the server can't be reached. */
export function showFailureNotice(shell: Shell): void {
  try {
    const notice = createSkarConnectFailureNotice({ ...sceneSource(shell), onOk: () => backToMenu(shell) });
    shell.title.screen.object?.setOverlay(notice);
  } catch {
    // Without the notice's art, the popup must still go.
    backToMenu(shell);
  }
}

/** A dial that was cancelled or replaced ends without a trace. */
async function dial(shell: Shell, popup: SkarConnectingPopup, signal: AbortSignal): Promise<void> {
  const { online, title } = shell;
  let skrn: Transport | null = null;
  try {
    await unlessAborted(signal, title.servers);
    const server = title.screen.object?.selectedGateway();
    if (!server) throw new Error("this host has no online service");
    setTransportState(shell, "connecting", server);
    // The engine reads its tables for the login already.
    await unlessAborted(signal, Promise.all([bringAll(shell, Object.values(ONLINE_ART)), bringTables(shell)]));
    const flows = await unlessAborted(signal, shell.links.loadOnline());
    skrn = serviceTransport(server, "skrn");
    await unlessAborted(signal, dialSkar(skrn, { popup }));
    title.screen.object?.setOverlay(null);
    flows.showConfiguredRealmLogin(shell, server, skrn);
  } catch (error) {
    closeQuietly(skrn);
    if (signal.aborted) return;
    noteFailure(shell, error);
    // The alert over the page says it already.
    if (siteIsUpdated()) backToMenu(shell);
    else showFailureNotice(shell);
  }
  online.skarConnecting = null;
}
