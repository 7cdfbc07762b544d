/** Exports for the items of the local game, and for the stash pages that the page stores itself. */

import { STAT } from "../../../site/engine/packets/server-packets.ts";
import { ITEM_MODE } from "../../../site/engine/values.ts";
import { itemLines, itemTitle } from "../../language/item-texts.ts";
import { writeLines } from "../../memory.ts";
import { stashGoldLimit } from "../../rules/house-rules.ts";
import { statsFor } from "../../rules/requirements.ts";
import { type Item, stat } from "../../server/game.ts";
import { gearOf, updateDerivedStats } from "../../server/heroes.ts";
import type { EngineContext, Exports } from "../exports.ts";

const NO_VENDOR = -1;
const FAILED = -1;
const LIMIT = 1;
/** An item section without items. */
const EMPTY_SECTION = Uint8Array.of(0x4a, 0x4d, 0, 0);

/** The stats that the page may set when it changes stash pages. */
const SETTABLE: ReadonlySet<number> = new Set([STAT.gold, STAT.life, STAT.lifeMax, STAT.strength]);

export const sessionItemExports = ({ memory, joined, local }: EngineContext): Exports => {
  /** Finds an item of the hero, in a shop, or on the ground. */
  function itemOf(id: number): Item | undefined {
    const { hero, server } = local.session ?? {};
    const lying = server?.game.units.get(id);
    return hero?.items.get(id) ?? hero?.talk?.goods.get(id) ?? (lying?.kind === "item" ? lying.item : undefined);
  }

  return {
    q9_session_cursor_item() {
      const items = [...(local.session?.hero.items.values() ?? [])];
      return items.find(({ bits }) => bits.mode === ITEM_MODE.cursor)?.guid ?? 0;
    },
    q9_session_item_title(id, out, capacity) {
      const item = itemOf(id);
      return writeLines(memory, out, capacity, item ? itemTitle(item.bits, joined.client.staticData) : "");
    },
    q9_session_item_lines(id, out, capacity) {
      const item = itemOf(id);
      const { hero } = local.session ?? {};
      const { staticData } = joined.client;
      const stats = hero && item ? statsFor(item.bits, hero.stats, gearOf(hero, staticData.tables)) : new Map();
      return writeLines(memory, out, capacity, item ? itemLines(item.bits, stats, staticData) : "");
    },
    q9_session_item_quality: (id) => itemOf(id)?.bits.quality ?? 0,
    q9_session_item_flags: (id) => itemOf(id)?.bits.flags ?? 0,
    // Shops open only in joined games.
    q9_session_item_sell_value: () => NO_VENDOR,

    q9_session_stash_gold(what) {
      const hero = local.session?.hero;
      if (!hero) return 0;
      return what === LIMIT ? stashGoldLimit(stat(hero, STAT.level)) : stat(hero, STAT.stashGold);
    },
    q9_session_stash_export(out, capacity) {
      const { session } = local;
      return session ? memory.put(out, session.server.readStash(session.hero), capacity) : 0;
    },
    q9_session_stash_clear() {
      const { session } = local;
      return session?.server.fillStash(session.hero, EMPTY_SECTION) ? 0 : FAILED;
    },
    /** Only into an empty stash, so that nothing in it is lost. */
    q9_session_stash_insert(section, length) {
      const { session } = local;
      if (!session || session.server.readStash(session.hero).length > EMPTY_SECTION.length) return FAILED;
      const bytes = memory.HEAPU8.slice(section, section + length);
      return session.server.fillStash(session.hero, bytes) ? 0 : FAILED;
    },
    q9_session_set_stat(id, value) {
      const { hero, server } = local.session ?? {};
      if (!hero || !server || !SETTABLE.has(id) || value < 0) return 0;
      hero.stats.set(id, value);
      updateDerivedStats(server.game, hero);
      return 1;
    },
  };
};
