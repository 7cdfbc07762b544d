/** The name and the tooltip of an item, from the engine. */

import { codeText, GOLD_CODE } from "../../engine/item-code.ts";
import { STAT } from "../../engine/packets/server-packets.ts";
import { type ItemPresentation, itemStringKey } from "../../engine/parsers/item-presentations.ts";
import { MOST_BYTES } from "../../engine/records/limits.ts";
import { NO_STAT, UNIT_TYPE } from "../../engine/values.ts";
import type { ItemProps } from "../../items/item-property-cache.ts";
import type { ItemTipFields } from "../../items/item-tooltip.ts";
import { parseItemLines } from "../../joined/item-lines.ts";
import { createItemTips, type ItemName } from "../../joined/item-tips.ts";
import { itemRequirementsChanged } from "../game/hero-reads.ts";
import { realmItemTextFor, realmTables, realmWorldData } from "../joined/game-models.ts";
import { sceneIsShown } from "../state/current-game.ts";
import { engineOf, gameText, type Shell } from "../state/shell.ts";
import { protocolOf } from "../state/slices/connection-state.ts";
import { realmShopView } from "../state/slices/npc-state.ts";

const COST_LABEL = 3329;
const SELL_LABEL = 3331;

export const itemCode = (item: Pick<ItemPresentation, "code">): string => codeText(item.code);

/** The tooltip of an item of the game on screen, local or joined. */
export function itemTip(shell: Shell, item: ItemPresentation): ItemTipFields {
  if (!sceneIsShown(shell)) return tipFields(shell, item.id, itemCode(item));
  return { ...withAmount(shell, item, realmTips(shell).realmItemTip(item)), ...sellOffer(shell, item.id) };
}

/** What the tooltip says first: for whoever names many items, or one, without their properties. */
export function itemName(shell: Shell, item: ItemPresentation): ItemName {
  if (!sceneIsShown(shell)) return tipFields(shell, item.id, itemCode(item));
  return withAmount(shell, item, realmTips(shell).realmItemName(item));
}

/** A pile of gold is named by what it holds. */
function withAmount<Named extends ItemName>(shell: Shell, item: ItemPresentation, named: Named): Named {
  const isGold = itemStringKey(itemCode(item)) === GOLD_CODE;
  const { goldAmount = -1 } = item;
  return isGold && goldAmount >= 0 ? { ...named, name: goldLabel(shell, itemCode(item), goldAmount, named) } : named;
}

/** What the open shop would pay. */
function sellOffer(shell: Shell, id: number): Pick<ItemTipFields, "sell" | "sellLabel"> {
  const shop = realmShopView(shell);
  if (!shop) return {};
  return {
    sellLabel: gameText(shell, SELL_LABEL),
    sell: protocolOf(shell)?.q9gsClientSellValue(id, shop.classId) ?? -1,
  };
}

function realmTips(shell: Shell) {
  shell.items.realmTips ??= createItemTips({
    engine: engineOf(shell),
    lang: { key: (key) => gameText(shell, key), index: (index) => gameText(shell, index) },
    items: realmTables(shell).items,
    rawItem: (id) => realmWorldData(shell).rawItem(id),
    describe: (bits) => realmItemTextFor(shell).describe(bits),
  });
  return shell.items.realmTips;
}

/** The tooltip of an item of the engine's own session. */
export function tipFields(shell: Shell, id: number, code: string): ItemTipFields {
  const engine = engineOf(shell);
  const props = itemProps(shell, id);
  const [title, baseName] = props.title.split("\n");
  const key = itemStringKey(code);
  const gold = key === GOLD_CODE ? engine.call("q9_session_unit_stat", UNIT_TYPE.item, id, STAT.gold, 0) : NO_STAT;
  return {
    name: gold === NO_STAT ? title || gameText(shell, key) || key : goldLabel(shell, code, gold, props),
    ...(baseName !== undefined && { baseName }),
    quality: props.quality,
    flags: props.flags,
    props: props.lines,
    propColours: props.colours,
    costLabel: gameText(shell, COST_LABEL),
    sellLabel: gameText(shell, SELL_LABEL),
    sell: engine.call("q9_session_item_sell_value", id),
  };
}

function goldLabel(
  shell: Shell,
  code: string,
  amount: number,
  { quality, flags }: Pick<ItemProps, "quality" | "flags">,
) {
  const engine = engineOf(shell);
  const classId = engine.call("q9_client_item_class_by_code", code);
  return engine.text("q9_client_gold_label", classId, amount, quality, flags, 0);
}

function itemProps(shell: Shell, id: number): ItemProps {
  const engine = engineOf(shell);
  const { propertyCache } = shell.items;
  // An unmet requirement is red, so the lines change with the hero's level and attributes.
  if (itemRequirementsChanged(shell)) propertyCache.clear();
  const text = (name: `q9_session_item_${"title" | "lines"}`) =>
    engine.withScratch(MOST_BYTES[name], (out) =>
      engine.call(name, id, BigInt(out), MOST_BYTES[name]) === 0 ? "" : engine.module.UTF8ToString(out),
    );
  return propertyCache.getOrRead(id, () => ({
    ...parseItemLines(text("q9_session_item_lines").split("\n").filter(Boolean)),
    title: text("q9_session_item_title"),
    quality: engine.call("q9_session_item_quality", id),
    flags: engine.call("q9_session_item_flags", id) >>> 0,
  }));
}
