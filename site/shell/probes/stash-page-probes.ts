/** The extra stash pages: their state, and the actions of their buttons. */
import { type GoldMove, livePage, liveSet, type PageSet } from "../../saves/stash-pages.ts";
import { coffrelMoveGold, coffrelSwap } from "../items/stash-pages.ts";
import type { Shell } from "../state/shell.ts";

/** Where the row of page buttons lies in the 800 × 600 frame. */
const PAGE_CONTROL = { x: 96, y: 445, w: 256, h: 32 } as const;

const metaOf = ({ pages }: PageSet) =>
  Array.from(pages, (page) => ({ flags: page?.flags ?? 0, name: page?.name ?? "" }));

export function stashPageProbes(shell: Shell) {
  const state = shell.stashPages;
  return {
    read: {
      coffrelStash() {
        const { pages, error, art, drawn } = state;
        const shown = {
          page: pages ? liveSet(pages).shown : 0,
          pages: pages ? liveSet(pages).pages.length : 1,
        };
        return {
          ...shown,
          ready: pages !== null,
          fail: pages?.broken ?? false,
          error,
          artReady: art !== null,
          drawn: drawn && { ...drawn, ...PAGE_CONTROL, ...shown },
          live: pages && livePage(pages),
          gold: pages?.gold ?? 0,
          meta: pages && { personal: metaOf(pages.personal), shared: metaOf(pages.shared) },
          settle: () => state.lastWrite,
          moveGold: (kind: GoldMove) => coffrelMoveGold(shell, kind),
          get enabled() {
            return state.enabled;
          },
          set enabled(enabled: boolean) {
            state.enabled = enabled;
          },
        };
      },
    },
    coffrelSwapTo: (page: number, shared?: boolean) => coffrelSwap(shell, page, shared),
  };
}
