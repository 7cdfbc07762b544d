/** The lobby that the benchmark draws: in chat, with 200 users and a full log. */
import { CHAT_EVENT } from "../../site/engine/packets/chat-messages.ts";
import { createSkarLobbyScreen } from "../../site/front-end/online/lobby/skar-lobby.ts";
import { chatEvent, idleLobbyOptions, userPresent } from "../../site/front-end/online/testing/lobby-fixtures.ts";
import { MAX_LOG_LINES } from "../../site/front-end/online/text-pane.ts";
import type { SceneArt } from "../../site/front-end/scene-kit.ts";

const USERS = 200;
const CLASSES = 7;

/** Returns a function that draws frame number `n` of 60 a second. Once a second, someone says a line. */
export function crowdedLobby(art: SceneArt): (out: CanvasRenderingContext2D, n: number) => void {
  const lobby = createSkarLobbyScreen(idleLobbyOptions(art));
  const enterChat = lobby.targets(800, 600).chat!;
  lobby.release(lobby.press(...enterChat, 800, 600)!, ...enterChat, 800, 600);
  const say = (n: number) => lobby.chatEvent(chatEvent(CHAT_EVENT.talk, "Hero1", `Who comes along, ${n}? `.repeat(4)));
  for (let i = 0; i < USERS; i++) lobby.chatEvent(userPresent(`Hero${i}`, i % CLASSES, 20));
  for (let i = 0; i < MAX_LOG_LINES; i++) say(i);
  return (out, n) => {
    if (n % 60 === 0) say(n);
    lobby.pinClock((n * 1000) / 60);
    lobby.draw(out, 800, 600);
  };
}
