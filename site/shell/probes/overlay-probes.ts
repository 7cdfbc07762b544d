/** The automap, the entry banner, the messages and the Help screen. */
import { ENTRY_BANNER } from "../../hud/entry-banner.ts";
import { messageScrollMax } from "../../hud/messages/message-log.ts";
import { setMessageScroll } from "../hud/messages.ts";
import { gameTick } from "../state/current-game.ts";
import type { Shell } from "../state/shell.ts";

export function overlayProbes(shell: Shell) {
  const { chrome, frame, game, messages, page } = shell;
  return {
    get automapEvidence() {
      return chrome.automapOverlay?.evidence ?? { open: false, drawn: null, error: "not built" };
    },
    /** Five numbers for each cell. */
    automapCells: () =>
      chrome.automapOverlay?.savedCells().flatMap(({ layer, frame, x, y, wall }) => [layer, frame, x, y, wall]) ?? [],
    get areaNameEvidence() {
      const open = chrome.automapOverlay?.isOpen ?? false;
      return { level: game.snapshot?.level ?? 0, open, ...structuredClone(frame.areaNameEvidence) };
    },
    get entryBannerEvidence() {
      const arrived = game.entryBannerLevel >= 0;
      return {
        level: arrived ? game.entryBannerLevel : (game.snapshot?.level ?? 0),
        tick: gameTick(shell),
        arrivedAt: arrived ? game.entryBannerAt : null,
        window: ENTRY_BANNER.frames,
        ...structuredClone(frame.entryBannerEvidence),
      };
    },
    get messageScroll() {
      return messages.messageScroll;
    },
    set messageScroll(scroll: number) {
      setMessageScroll(shell, scroll);
    },
    get messageScrollMax() {
      return messageScrollMax(messages.messageLines.length);
    },
    scrollMessageLog: (direction: string) =>
      setMessageScroll(shell, messages.messageScroll + (direction === "down" ? 1 : -1)),
    get messageEvidence() {
      return frame.messageEvidence;
    },
    get chatEvidence() {
      return frame.chatEvidence;
    },
    get postedEvidence() {
      return frame.postedEvidence;
    },
    get bubbleEvidence() {
      return frame.bubbleEvidence;
    },
    get helpError() {
      return shell.hud.helpError || frame.helpEvidence.error;
    },
    get helpEvidence() {
      return structuredClone(frame.helpEvidence);
    },
    helpHitClose: (x: number, y: number) =>
      chrome.helpRenderer?.hitClose(x, y, page.canvas.width, page.canvas.height) ?? false,
  };
}
