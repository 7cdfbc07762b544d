/** What the functions of the key bindings do on a key's first press. */

import { COMMAND } from "../../input/command-input.ts";
import type { PhraseFunction } from "../../online/chat-macros.ts";
import type { ControlFunction } from "../../panels/controls/control-slots.ts";
import { rampedCopy } from "../display/display.ts";
import { toggleRunLock } from "../game/held-functions.ts";
import { toggleSkillPopup } from "../hero/skill-buttons.ts";
import { toggleAutomap } from "../hud/automap.ts";
import { swapWeapons } from "../items/item-clicks.ts";
import { clearScreen } from "../panels/closing.ts";
import { automapSettingKey } from "../panels/game-menu.ts";
import {
  toggleCharacter,
  toggleHelp,
  toggleHireling,
  toggleInventory,
  toggleMessage,
  toggleParty,
  toggleQuest,
  toggleSkills,
} from "../panels/toggles.ts";
import type { BoundFunction } from "../state/owners.ts";
import type { HeldFunction } from "../state/slices/input-state.ts";
import { clearMessages } from "../state/slices/messages-state.ts";

/** These have key owners of their own in `keyboard.ts`. */
type RunsElsewhere = HeldFunction | PhraseFunction | "Chat";

/** These can be bound, and do nothing. */
type DoesNothing =
  `Skill ${9 | 10 | 11 | 12 | 13 | 14 | 15 | 16}` | "Select Previous Skill" | "Select Next Skill" | "Show Portraits";

/** With Shift the potion goes to the hireling. */
const beltColumn =
  (slot: number): BoundFunction =>
  ({ input }, { event }) =>
    input.commands.queue.push({ type: COMMAND.BELT, slot, merc: event.shiftKey });

const skillKey =
  (slot: number): BoundFunction =>
  ({ input }) =>
    input.commands.queue.push({ type: COMMAND.SKILL, slot });

export const BOUND_FUNCTIONS: Readonly<Partial<Record<ControlFunction, BoundFunction>>> = {
  "Character Screen": toggleCharacter,
  "Inventory Screen": toggleInventory,
  "Party Screen": toggleParty,
  "Hireling Screen": toggleHireling,
  "Message Log": toggleMessage,
  "Quest Log": toggleQuest,
  "Help Screen": toggleHelp,
  "Skill Tree": toggleSkills,
  "Skill Speed Bar": (shell) => toggleSkillPopup(shell, "right"),
  "Skill 1": skillKey(1),
  "Skill 2": skillKey(2),
  "Skill 3": skillKey(3),
  "Skill 4": skillKey(4),
  "Skill 5": skillKey(5),
  "Skill 6": skillKey(6),
  "Skill 7": skillKey(7),
  "Skill 8": skillKey(8),
  "Show Belt": ({ hud }) => hud.beltPopup.toggleKey(),
  "Use Belt 1": beltColumn(0),
  "Use Belt 2": beltColumn(1),
  "Use Belt 3": beltColumn(2),
  "Use Belt 4": beltColumn(3),
  "Swap Weapons": (shell) => void swapWeapons(shell),
  "Toggle Run/Walk": (shell) => void toggleRunLock(shell),
  Automap: toggleAutomap,
  "Center Automap": automapSettingKey("center"),
  "Fade Automap": automapSettingKey("fade"),
  "Party on Automap": automapSettingKey("party"),
  "Names on Automap": automapSettingKey("names"),
  "Toggle MiniMap": automapSettingKey("mode"),
  "Screen Shot": (shell) => shell.input.screenshot(rampedCopy(shell)),
  "Clear Screen": clearScreen,
  "Clear Messages": clearMessages,
} satisfies Record<Exclude<ControlFunction, RunsElsewhere | DoesNothing>, BoundFunction>;
