/**
 * The lobby. It has two rooms: the chat, and the waiting room, which shows the character beside the news or one of
 * the panels. This module decides what is shown, and runs a create or a join to its end.
 */
import { deriveWideBg } from "../../../drawing/widebg.ts";
import { TEXT_COLOUR } from "../../../engine/values.ts";
import { createLatest } from "../../../lib/latest.ts";
import type { ChatLine } from "../../../online/chat/chat-events.ts";
import { failureFields } from "../../../online/failure.ts";
import { sceneKit } from "../../scene-kit.ts";
import { messageBoxes } from "../message-box.ts";
import { ONLINE_ART, onlineFont } from "../online-art.ts";
import type { OnlineScreen } from "../online-screen.ts";
import { createTextPane } from "../text-pane.ts";
import { createWidgetScreen } from "../widget-screen.ts";
import { button, caption, heading, type Layer, type View, type Widget } from "../widgets.ts";
import { createChatRoom } from "./chat-room.ts";
import { gameErrorText } from "./game-error-text.ts";
import { createCreatePanel, createJoinPanel, panelLayer } from "./game-panels.ts";
import { HELP_LINES } from "./help-text.ts";
import { drawHero, heroWidgets } from "./hero-board.ts";
import { createLadderPanel } from "./ladder-panel.ts";
import { HERO, MENU, PANEL } from "./lobby-layout.ts";
import type { LobbyOptions } from "./lobby-options.ts";

type Panel = "create" | "join" | "ladder" | "help" | "channels";

const LIST_REFUSED_STRING = 11020;
const BUSY_TEXTS = { create: "Creating the game.", join: "Joining the game.", entering: "Entering the game." } as const;

export type SkarLobbyScreen = ReturnType<typeof createSkarLobbyScreen>;

/** Throws when the screen's art can't be read. */
export function createSkarLobbyScreen(options: LobbyOptions) {
  const { string } = options;
  const kit = sceneKit(options);
  kit.background(ONLINE_ART.chatRoom);
  const { tiled } = kit.background(ONLINE_ART.waitingRoom);
  deriveWideBg(ONLINE_ART.waitingRoom, ONLINE_ART.chatRoom, tiled.canvas, options);
  const { measure } = onlineFont(kit, "body");
  const messageBox = messageBoxes(string, measure);
  const ui = createWidgetScreen(options, describe);

  const hero = heroWidgets(options);
  const news = createTextPane("news", PANEL.whole, measure);
  const motd = createTextPane("motd", HERO.server, measure);
  const help = createTextPane("helpText", PANEL.body, measure);
  help.set(HELP_LINES);
  const chat = createChatRoom(options, measure);
  const create = createCreatePanel(
    string,
    (game) => play("create", (cancel) => options.onCreateGame(game, cancel)),
    closePanel,
  );
  const join = createJoinPanel(
    options,
    measure,
    (game) => play("join", (cancel) => options.onJoinGame(game, cancel)),
    closePanel,
  );
  const ladder = createLadderPanel(options, showError, closePanel);

  const latestPlay = createLatest();
  let inChat = false;
  let panel: Panel | null = null;
  /** After a success it is "entering", until the game takes the screen. */
  let busy: keyof typeof BUSY_TEXTS | null = null;
  /** The place in line of a pending create. */
  let queue: number | null = null;
  let notice: string | null = null;

  function openPanel(next: Panel | null): void {
    if (next === panel) return;
    panel = next;
    ui.focus(null);
    ladder.showChoice();
    if (next === "join") join.opened(ui.now());
  }

  function closePanel(): void {
    openPanel(null);
  }

  function closeNotice(): void {
    notice = null;
  }

  function showError(error: unknown): void {
    notice = gameErrorText(error, string, options.character);
  }

  function endBusy(): void {
    busy = queue = null;
  }

  async function play(kind: "create" | "join", start: (cancel: AbortSignal) => Promise<unknown>): Promise<void> {
    const cancel = latestPlay.begin();
    busy = kind;
    try {
      await start(cancel);
      if (busy === kind) busy = "entering";
      queue = null;
    } catch (error) {
      endBusy();
      if (cancel.aborted) closePanel();
      else if (!failureFields(error).sessionLost) showError(error);
    }
  }

  function enterChat(): void {
    closePanel();
    inChat = true;
    options.onEnterChat();
  }

  const isChatShown = () => inChat && (panel === null || panel === "channels");

  function menu(): Widget[] {
    const opener = (id: Exclude<Panel, "channels">) => button(id, id.toUpperCase(), MENU[id], () => openPanel(id));
    const chatButton = isChatShown()
      ? button("channel", "CHANNEL", MENU.chat, () => openPanel("channels"))
      : button("chat", "ENTER CHAT", MENU.chat, inChat ? closePanel : enterChat);
    return [
      ...[opener("create"), opener("join"), chatButton, opener("ladder"), opener("help")],
      button("quit", "QUIT", MENU.quit, options.onQuit),
    ];
  }

  const PANEL_LAYERS: Readonly<Record<Panel, () => Layer>> = {
    create: create.layer,
    join: join.layer,
    ladder: ladder.layer,
    help: () => panelLayer({ title: "Help", string, close: closePanel }, [help.widget()]),
    channels: () => chat.channelsLayer(closePanel),
  };

  function mainLayer(): Layer {
    if (panel) return PANEL_LAYERS[panel]();
    if (inChat) return chat.chatLayer();
    return { widgets: [heading(PANEL.title, "Skarnhold News"), news.widget()], submit: null, escape: options.onQuit };
  }

  function dialog(): Layer | null {
    const title = "Please Wait";
    if (options.isReturning())
      return messageBox({ title, body: "Going back to the lobby." }, { cancel: options.onQuit });
    if (notice !== null) return messageBox({ title: "Skarnhold", body: notice }, { ok: closeNotice });
    if (!busy) return null;
    const detail = queue === null ? "" : `Your place in line: ${queue}`;
    const choices = busy === "entering" ? {} : { cancel: latestPlay.end };
    return messageBox({ title, body: BUSY_TEXTS[busy], detail }, choices);
  }

  function describe(): View {
    const layer = mainLayer();
    const widgets = [...layer.widgets, ...menu()];
    if (isChatShown()) {
      return { ...layer, widgets, dialog: dialog(), background: ONLINE_ART.chatRoom, animate: chat.drawFigures };
    }
    return {
      ...layer,
      widgets: [...hero, caption(HERO.serverCaption, "From the realm"), motd.widget(), ...widgets],
      dialog: dialog(),
      background: ONLINE_ART.waitingRoom,
      animate: (context, ms) => drawHero(options, context, ms),
    };
  }

  const screen = {
    ...ui.screen,
    draw(out: CanvasRenderingContext2D, w: number, h: number): void {
      if (panel === "join" && !busy) join.refreshIfDue(ui.now());
      ui.screen.draw(out, w, h);
    },

    setGames: join.setGames,
    setGameInfo: join.setGameInfo,
    /** The realm has refused the list of games. */
    listRefused(): void {
      closePanel();
      endBusy();
      notice = string(LIST_REFUSED_STRING);
    },
    setQueue(place: number): void {
      if (busy === "create") queue = place;
    },
    setNews: (lines: readonly ChatLine[]) => news.set(lines),
    setMotd: (text: string) => motd.set([{ text, colour: TEXT_COLOUR.white }]),
    setChannels: chat.setChannels,
    /** Returns true when the event's line is dealt with: in the log, or left out on purpose. */
    chatEvent: chat.takeEvent,
    chatLine: chat.addLine,
    chatLive: chat.setLive,
    fail(error: unknown): void {
      endBusy();
      showError(error);
    },

    get evidence() {
      return {
        view: isChatShown() ? "chat" : "waiting",
        ...{ character: options.character, panel, busy: busy !== null || options.isReturning(), queue, notice },
        ...{ news: news.lines, motd: motd.lines[0]?.text ?? "", ladder: ladder.evidence() },
        ...chat.evidence(),
        ...join.evidence(),
        ...ui.evidence(),
      };
    },
  };
  return screen satisfies OnlineScreen;
}
