/**
 * A bot for anyone who tries the service alone: it wanders about the town, greets newcomers, replies to chat and
 * joins any trade.
 */

import { ACTION_RESULT, moveTo } from "../engine/client/actions.ts";
import { subtileOf } from "../engine/map/paths.ts";
import { WINDOW_BUTTON } from "../site/engine/packets/client-packets.ts";
import { CHAT_KIND, WINDOW_CODE } from "../site/engine/packets/server-packets.ts";
import { PLAYER_CLASS } from "../site/engine/values.ts";
import { joinRemoteGame, type RemotePlayer, type Traveller } from "./remote-player.ts";

export const COMPANION = "Marrec";

const STROLL_MS = 4000;
const STROLL = 12;

export async function sendCompanion(way: Pick<Traveller, "url" | "origin" | "data">): Promise<RemotePlayer> {
  const say = (text: string, name = "") =>
    player.send("chat", { kind: name === "" ? CHAT_KIND.said : CHAT_KIND.whisper, language: 0, text, name });
  const press = (button: number) => player.send("button", { button, amountHigh: 0, amountLow: 0 });

  const player = await joinRemoteGame({
    ...way,
    name: COMPANION,
    charClass: PLAYER_CLASS.Paladin,
    handlers: {
      roster({ name }) {
        if (name !== COMPANION) say(`Well met, ${name}. Click me if you want to trade.`);
      },
      chat({ kind, name }) {
        if (kind === CHAT_KIND.whisper) say("I hear you.", name);
      },
      window({ code }) {
        if (code === WINDOW_CODE.tradeAsked) press(WINDOW_BUTTON.acceptRequest);
        if (code === WINDOW_CODE.partnerAccepts) press(WINDOW_BUTTON.acceptOffer);
      },
    },
  });

  const home = subtileOf(player.joined.client.hero?.at ?? { x: 0, y: 0 });
  const aside = () => Math.round((Math.random() - 0.5) * 2 * STROLL);
  const walks = setInterval(() => {
    const goal = { x: home.x + aside(), y: home.y + aside() };
    if (moveTo(player.joined.client, goal, false) === ACTION_RESULT.started) player.send("walkTo", goal);
  }, STROLL_MS);
  return {
    ...player,
    leave() {
      clearInterval(walks);
      player.leave();
    },
  };
}
