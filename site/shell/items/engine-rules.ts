/** Hands the engine's rules to the item panels. This runs before the engine is loaded; each rule calls it when used. */

import { TEXT_COLOUR } from "../../engine/values.ts";
import { setItemNameColourEngine } from "../../items/item-tooltip.ts";
import { installGridRules } from "../../panel-basics/grid-cell.ts";
import { engineIsReady, engineOf, type Shell } from "../state/shell.ts";

export function installItemRules(shell: Shell): void {
  installGridRules(() => engineOf(shell));
  setItemNameColourEngine((quality, flags) =>
    engineIsReady(shell) && engineOf(shell).has("q9_client_item_name_colour")
      ? engineOf(shell).call("q9_client_item_name_colour", quality, flags)
      : TEXT_COLOUR.white,
  );
}
