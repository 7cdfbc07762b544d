/** Acts on the skill buttons: plays the character's sheet in the world, and runs the skill wheel and the panel list. */
import type { PadStorage } from "../storage.ts";
import type { PadSkillActs, SkillUiMode } from "./pad-skill-mapper.ts";
import {
  ACTIONS,
  actionLabel,
  EMPTY,
  initialSheet,
  makeSheetStore,
  PANELS,
  type SkillSheet,
  SLOT_LABEL,
  SLOTS,
  setSlot,
  slotOf,
  triggerOf,
  UNSET,
} from "./pad-skill-sheet.ts";
import { makeSkillButtons } from "./skill-buttons.ts";
import { ATTACK, attackTarget, firstUsable, type SkillHost, type SkillPlayIo, type Target } from "./skill-host.ts";
import { nextPage, pageStart, stableWedge, WHEEL_SHOWN } from "./wheel-geometry.ts";

const STORAGE_PREFIX = "q9.padskills";
/** RT, numbered after the slots. */
const MAIN = SLOTS;

const KICK = 1;
const SCROLL_IDENTIFY = 217;
const BOOK_IDENTIFY = 218;
const NOT_OFFERED: ReadonlySet<number> = new Set([KICK, SCROLL_IDENTIFY, BOOK_IDENTIFY]);

const offeredSkills = ({ choices }: Pick<SkillHost, "choices">): number[] =>
  choices.filter(({ id, passive }) => !passive && !NOT_OFFERED.has(id)).map(({ id }) => id);

/** Returns null until the engine has reported the character's skills. */
function seedSheet(host: SkillHost): SkillSheet | null {
  if (host.choices.length === 0) return null;
  const offered = offeredSkills(host);
  const ifOffered = (id: number) => (offered.includes(id) ? id : EMPTY);
  const hotkeys = host.hotkeys.map(({ skill }) => ifOffered(skill));
  return initialSheet(ifOffered(host.selected.left), ifOffered(host.selected.right), hotkeys);
}

const PICK_LABELS: Readonly<Record<Target["kind"], string>> = {
  unit: "Attack",
  item: "Pick up",
  npc: "Talk",
  object: "Use",
  warp: "Use",
  corpse: "Pick up corpse",
  player: "Attack / Use",
};

const pickLabel = (pick?: Target): string => (pick ? PICK_LABELS[pick.kind] : "Attack / Use");

const buttonLabel = (button: number, alternate: boolean): string =>
  `${alternate ? "LT+" : ""}${SLOT_LABEL[button] ?? "RT"}`;

/** Names the button that attacks or uses, and what it would do now. What lies behind the hero is left to R3. */
function hintFor(host: SkillHost, sheet: SkillSheet, alternate: boolean): string {
  const slots = SLOT_LABEL.map((_, slot) => slotOf(sheet, alternate, slot));
  const button = triggerOf(sheet, alternate) === ATTACK ? MAIN : slots.indexOf(ATTACK);
  const [target, usable] = [attackTarget(host), firstUsable(host)];
  if (button < 0 || (!target && usable)) return `R3 . ${pickLabel(usable)}`;
  return `${buttonLabel(button, alternate)} . ${pickLabel(target)}`;
}

export interface SkillUi {
  wheel: boolean;
  /** The wheel shows its Actions tab, not the Skills tab. */
  actions: boolean;
  /** The wheel's highlighted entry. */
  at: number;
  /** The wheel was opened over the skill tree, which comes back when it closes. */
  fromTree: boolean;
  /** Describes the last assignment. */
  feedback: string;
  /** The panel list's highlighted entry; -1 while the list is closed. */
  strip: number;
  hint: string;
}

export type SkillPlay = ReturnType<typeof makeSkillPlay>;

export interface SkillPlayOptions {
  readonly io: SkillPlayIo;
  readonly storage: PadStorage | null;
  /** Of the storage keys; only scripts set it. */
  readonly prefix?: string;
}

export function makeSkillPlay({ io, storage, prefix = STORAGE_PREFIX }: SkillPlayOptions) {
  const store = makeSheetStore(storage, prefix);
  const buttons = makeSkillButtons(io);
  const ui: SkillUi = { wheel: false, actions: false, at: 0, fromTree: false, feedback: "", strip: -1, hint: "" };

  const sheetOf = (host: SkillHost) => store.ensure(host.name, () => seedSheet(host));
  const wheelIds = (host: Pick<SkillHost, "choices">) => (ui.actions ? ACTIONS : offeredSkills(host));

  function openAssignment(host: SkillHost, id: number, fromTree: boolean): void {
    Object.assign(ui, { wheel: true, actions: id < 0, fromTree, feedback: "" });
    ui.at = Math.max(0, wheelIds(host).indexOf(id));
    if (fromTree) io.fnKey("skillTree");
  }

  function assign(host: SkillHost, sheet: SkillSheet, { slot, main, modifierHeld }: PadSkillActs, id: number): void {
    if (slot >= 0) setSlot(sheet, modifierHeld, slot, id);
    if (main) sheet[modifierHeld ? "altMain" : "main"] = id;
    if (sheet.main === UNSET) sheet.main = host.selected.right;
    ui.feedback = `${buttonLabel(main ? MAIN : slot, modifierHeld)} . ${id < 0 ? actionLabel(id) : `skill ${id}`}`;
    store.save(host.name, sheet);
  }

  function driveWheel(host: SkillHost, act: PadSkillActs): void {
    const sheet = sheetOf(host);
    if (act.wheelTab) Object.assign(ui, { actions: !ui.actions, at: 0 });
    const ids = wheelIds(host);
    if (!sheet || ids.length === 0 || act.cancel) {
      ui.wheel = false;
      if (act.cancel && ui.fromTree) io.fnKey("skillTree");
      return;
    }
    if (ui.at >= ids.length) ui.at = 0;
    const start = pageStart(ui.at);
    if (act.wheelStep) ui.at = nextPage(ui.at, ids.length, act.wheelStep);
    else if (act.aim) ui.at = start + stableWedge(...act.aim, Math.min(WHEEL_SHOWN, ids.length - start), ui.at - start);
    if (act.slot >= 0 || act.main) assign(host, sheet, act, ids[ui.at]!);
  }

  function driveStrip({ stripStep, confirm, cancel }: PadSkillActs): void {
    const at = (ui.strip + stripStep + PANELS.length) % PANELS.length;
    ui.strip = confirm || cancel ? -1 : at;
    if (confirm && !cancel) io.fnKey(PANELS[at]!.fn);
  }

  /** A button's entry is looked up at its press only, so it keeps its set whatever LT does while it is held. */
  function playSheet(host: SkillHost, sheet: SkillSheet, act: PadSkillActs): void {
    const trigger = triggerOf(sheet, act.modifierHeld);
    if (act.main) buttons.press(host, MAIN, trigger === UNSET ? host.selected.right : trigger);
    if (act.slot >= 0) buttons.press(host, act.slot, slotOf(sheet, act.modifierHeld, act.slot));
    [...act.slotDown, act.mainDown].forEach((down, button) => {
      if (down) buttons.hold(host, button);
      else buttons.release(button);
    });
    ui.hint = hintFor(host, sheet, act.modifierHeld);
  }

  function playWorld(host: SkillHost, act: PadSkillActs): void {
    const sheet = sheetOf(host);
    if (act.openWheel || act.openStrip) {
      buttons.releaseAll();
      if (act.openWheel) openAssignment(host, sheet ? slotOf(sheet, false, 0) : ATTACK, false);
      else ui.strip = 0;
      return;
    }
    if (act.swapTap && host.expansion !== false) io.fnKey("swap");
    if (act.interact) buttons.interact(host);
    if (sheet) playSheet(host, sheet, act);
  }

  /** One poll. `field`: the world is shown with nothing over it. */
  function step(host: SkillHost, act: PadSkillActs, { field }: { readonly field: boolean }): void {
    if (!ui.wheel && ui.strip < 0 && field && !host.dead) {
      playWorld(host, act);
      return;
    }
    buttons.releaseAll();
    if (ui.wheel) driveWheel(host, act);
    else if (ui.strip >= 0) driveStrip(act);
    else ui.hint = "";
  }

  return {
    ui,
    store,
    get uiMode(): SkillUiMode {
      if (ui.wheel) return "wheel";
      return ui.strip >= 0 ? "strip" : "none";
    },
    sheet: sheetOf,
    wheelIds,
    openAssignment,
    closeUi: () => void Object.assign(ui, { wheel: false, strip: -1 }),
    releaseAll: buttons.releaseAll,
    heldPointers: buttons.heldPointers,
    takeSent: buttons.takeSent,
    step,
  };
}
