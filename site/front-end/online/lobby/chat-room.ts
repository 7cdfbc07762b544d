/** The lobby's chat: its log, the line being typed, the channel's users and the panel for changing the channel. */
import type { Measure } from "../../../drawing/wrap-text.ts";
import { MAX_CHANNEL_LENGTH, sameName } from "../../../engine/names.ts";
import { CHAT_EVENT } from "../../../engine/packets/chat-messages.ts";
import { utf8Length } from "../../../engine/packets/message.ts";
import { TEXT_COLOUR } from "../../../engine/values.ts";
import { type ChatEvent, type ChatLine, chatLine, MAX_HEARD_BYTES } from "../../../online/chat/chat-events.ts";
import { localSlash } from "../../../online/chat/skar-slash.ts";
import { cancelLabel } from "../message-box.ts";
import { list, type Scroll } from "../scrolling.ts";
import { createTextPane } from "../text-pane.ts";
import { button, fieldBox, heading, type Layer, labelledField, text, textField } from "../widgets.ts";
import { CHAT } from "./lobby-layout.ts";
import type { LobbyOptions } from "./lobby-options.ts";
import { createUserBand } from "./user-band.ts";

export function createChatRoom(options: LobbyOptions, measure: Measure) {
  const logScroll: Scroll = { first: Number.POSITIVE_INFINITY, followsEnd: true };
  const log = createTextPane("log", CHAT.log, measure, logScroll);
  const band = createUserBand(options.figure);
  const { slash } = options;
  const entry = { ...textField(MAX_HEARD_BYTES), lengthOf: utf8Length };
  const channelName = textField(MAX_CHANNEL_LENGTH);
  const channelScroll: Scroll = { first: 0 };
  const ownName = options.character.name;
  let channels: readonly string[] = [];
  let channel = "";
  let live = false;

  /** A line break in someone's text would let him forge a line of another user or of the server. */
  const addLine = ({ text, colour }: ChatLine) => log.append({ text: text.replace(/\p{Cc}/gu, " "), colour });

  function send(): void {
    const typed = entry.text;
    if (typed === "") return;
    entry.text = "";
    logScroll.first = Number.POSITIVE_INFINITY;
    const local = localSlash(typed, slash);
    if (local?.notice !== undefined) {
      addLine({ text: local.notice, colour: local.colour });
    } else if (options.onSendChat(local?.send ?? typed) && !typed.startsWith("/")) {
      addLine(chatLine({ event: CHAT_EVENT.talk, username: ownName, text: typed })!);
    }
  }

  /** The player's own talk is in the log already, whether or not the server sends it back. */
  function isHidden({ event, username }: ChatEvent): boolean {
    if (event === CHAT_EVENT.talk) return sameName(username, ownName);
    return !slash.notify && (event === CHAT_EVENT.userJoined || event === CHAT_EVENT.userLeft);
  }

  function status() {
    if (!live) return text(CHAT.status, "Not connected", { colour: TEXT_COLOUR.red, centred: true });
    const users = band.count === 1 ? "1 user" : `${band.count} users`;
    return text(CHAT.status, channel ? users : "Joining...", { colour: TEXT_COLOUR.grey, centred: true });
  }

  return {
    addLine,
    drawFigures: band.drawFigures,

    takeEvent(event: ChatEvent): boolean {
      if (event.event === CHAT_EVENT.whisper) slash.replyTo = event.username;
      if (event.event === CHAT_EVENT.channelJoined) {
        channel = event.text;
        band.clear();
      }
      band.apply(event);
      const logged = chatLine(event);
      if (logged && !isHidden(event)) addLine(logged);
      return logged !== null;
    },

    setChannels(names: readonly string[]): void {
      channels = names;
    },

    setLive(on: boolean): void {
      live = on;
    },

    chatLayer: (): Layer => ({
      widgets: [
        log.widget(),
        fieldBox("entry", entry, CHAT.entry),
        heading(CHAT.title, channel),
        status(),
        band.nameList(),
        ...band.bandWidgets(),
      ],
      submit: send,
      escape: options.onQuit,
    }),

    channelsLayer(close: () => void): Layer {
      function join(): void {
        options.onJoinChannel(channelName.text.trim());
        channelName.text = "";
        close();
      }
      function pick(index: number): void {
        channelName.text = channels[index]!;
      }
      const submit = channelName.text.trim() ? join : null;
      const widgets = [
        log.widget(),
        heading(CHAT.title, "Channels"),
        list({ id: "channels", box: CHAT.channels, scroll: channelScroll, pick }, channels, (name) => ({
          cells: [name],
          colour: TEXT_COLOUR.white,
          selected: name === channelName.text,
        })),
        ...labelledField("channelName", "Channel name", channelName, CHAT.channelName),
        button("refresh", "REFRESH", CHAT.refresh, options.onRefreshChannels),
        button("cancel", cancelLabel(options.string), CHAT.cancel, close),
        button("submit", "JOIN", CHAT.submit, submit),
        ...band.bandWidgets(),
      ];
      return { widgets, submit, escape: close };
    },

    evidence: () => ({ live, channel, channels, chat: [...log.lines], users: band.evidence(), ...slash }),
  };
}
