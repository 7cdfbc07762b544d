/** The automap, the entry banner, the messages and the Help screen. */
import { ENTRY_BANNER } from "../../hud/entry-banner.ts";
import { messageScrollMax } from "../../hud/messages/message-log.ts";
import { setMessageScroll } from "../hud/messages.ts";
import { gameTick } from "../state/current-game.ts";
import { canvasSize, type Shell } from "../state/shell.ts";

export function overlayProbes(shell: Shell) {
  const { chrome, frame, game, messages } = shell;
  return {
    read: {
      automapEvidence: () => chrome.automapOverlay?.evidence ?? { open: false, drawn: null, error: "not built" },
      areaNameEvidence() {
        const open = chrome.automapOverlay?.isOpen ?? false;
        return { level: game.snapshot.level, open, ...structuredClone(frame.areaNameEvidence) };
      },
      entryBannerEvidence() {
        const arrived = game.entryBannerLevel >= 0;
        return {
          level: arrived ? game.entryBannerLevel : game.snapshot.level,
          tick: gameTick(shell),
          arrivedAt: arrived ? game.entryBannerAt : null,
          window: ENTRY_BANNER.frames,
          ...structuredClone(frame.entryBannerEvidence),
        };
      },
      messageScrollMax: () => messageScrollMax(messages.messageLines.length),
      messageEvidence: () => frame.messageEvidence,
      chatEvidence: () => frame.chatEvidence,
      postedEvidence: () => frame.postedEvidence,
      bubbleEvidence: () => frame.bubbleEvidence,
      helpError: () => shell.hud.helpError || frame.helpEvidence.error,
      helpEvidence: () => structuredClone(frame.helpEvidence.drawn),
      messageScroll: () => messages.messageScroll,
    },
    write: {
      messageScroll: (scroll: number) => setMessageScroll(shell, scroll),
    },
    /** Five numbers for each cell. */
    automapCells: () =>
      chrome.automapOverlay?.savedCells().flatMap(({ layer, frame, x, y, wall }) => [layer, frame, x, y, wall]) ?? [],
    scrollMessageLog: (direction: string) =>
      setMessageScroll(shell, messages.messageScroll + (direction === "down" ? 1 : -1)),
    helpHitClose: (x: number, y: number) => chrome.helpRenderer?.hitClose(x, y, ...canvasSize(shell)) ?? false,
  };
}
