/** What a skill button does with its entry from its press to its release: it selects skills and works the mouse. */
import type { Point } from "../../lib/scene.ts";
import { auraChoice, INTERACT, panelFn, SHOW_ITEMS } from "./pad-skill-sheet.ts";
import {
  ATTACK,
  attackTarget,
  firstUsable,
  foeOf,
  type MouseButton,
  type PadSkill,
  type SkillHost,
  type SkillPlayIo,
  type Target,
} from "./skill-host.ts";

const SCROLL_PORTAL = 219;
const BOOK_PORTAL = 220;

const LEFT: MouseButton = { button: 0, shiftKey: false };
const RIGHT: MouseButton = { button: 2, shiftKey: false };

type Side = keyof SkillHost["selected"];

interface HeldPointer {
  readonly skill: number;
  readonly mouse: MouseButton;
  at: Point;
  /** The id of the monster that the pointer follows. */
  follows: number | undefined;
}

export function makeSkillButtons(io: SkillPlayIo) {
  /**
   * By the pad's button. A number is the skill that goes on with the next monster. "use" is an Attack that has clicked on
   * something else: it fights only once a monster is its best target, or no hero would get to what he was sent for.
   */
  const holds = new Map<number, HeldPointer | "showItems" | "use" | number>();
  /** The right hand's skill before an aura took its place. */
  let beforeAura = ATTACK;
  /** What each hand was last asked to take; the server may not have answered yet. */
  const asked: Partial<Record<Side, number>> = {};
  let hasSent = false;

  function select(id: number, side: Side): void {
    asked[side] = id;
    io.selectSkill(id, side);
  }

  function click(at: Point, mouse: MouseButton): void {
    for (const type of ["pointermove", "pointerdown", "pointerup"] as const) io.pointer(type, ...at, mouse);
  }

  function use(target: Target | undefined): void {
    if (!target) return;
    click(target.screen, LEFT);
    hasSent = true;
  }

  const interact = (host: SkillHost): void => use(firstUsable(host));

  function toggleAura({ selected, choices }: SkillHost, id: number): void {
    const current = selected.right;
    const isAura = choices.some((skill) => skill.id === current && skill.aura);
    const { next, remembered } = auraChoice(isAura ? current : 0, id, current, isAura, beforeAura);
    beforeAura = remembered;
    // The remembered skill may have been another hero's, or have gone with an item.
    if (next >= 0) select(choices.some((skill) => skill.id === next) ? next : ATTACK, "right");
  }

  /** In the town, or without a scroll, the server says why there is none. */
  function openPortal({ hero, choices }: SkillHost, id: number): void {
    select(id, "right");
    if (hero && choices.some((choice) => choice.id === id)) click(hero, RIGHT);
  }

  function startCast(host: SkillHost, button: number, { id, leftSkill }: PadSkill): void {
    const side = id === ATTACK || leftSkill ? "left" : "right";
    if (host.selected[side] !== id || (asked[side] ?? id) !== id) select(id, side);
    aimAndHold(host, button, id, side);
  }

  function aimAndHold(host: SkillHost, button: number, id: number, side: Side): void {
    const target = attackTarget(host);
    // Attack doubles as the use click, and must not click on bare ground, where the hero would walk.
    if (id === ATTACK && target?.kind !== "unit") {
      use(target);
      holds.set(button, target ? "use" : id);
      return;
    }
    const foe = foeOf(host, id);
    const at = foe?.screen ?? host.ahead;
    if (!at) return;
    // Shift makes a left click on the ground cast instead of walk.
    const mouse = side === "left" ? { ...LEFT, shiftKey: !foe } : RIGHT;
    io.pointer("pointermove", ...at, mouse);
    io.pointer("pointerdown", ...at, mouse);
    holds.set(button, { skill: id, mouse, at, follows: foe?.id });
  }

  function pressSkill(host: SkillHost, button: number, id: number): void {
    const skill = host.choices.find((choice) => choice.id === id);
    if (!skill || skill.passive) return;
    if (skill.aura) toggleAura(host, id);
    else startCast(host, button, skill);
  }

  function press(host: SkillHost, button: number, entry: number): void {
    release(button);
    const panel = panelFn(entry);
    if (panel) io.fnKey(panel);
    else if (entry === INTERACT) interact(host);
    else if (entry === SCROLL_PORTAL || entry === BOOK_PORTAL) openPortal(host, entry);
    else if (entry !== SHOW_ITEMS) pressSkill(host, button, entry);
    else {
      io.keyHold("showItems", true);
      holds.set(button, "showItems");
    }
  }

  const heldPointers = (): readonly HeldPointer[] => [...holds.values()].filter((held) => typeof held === "object");

  /** A held pointer follows its monster, or the next one, and lets go while there is none. */
  function hold(host: SkillHost, button: number): void {
    const held = holds.get(button);
    if (host.inTown) return;
    const foes = host.ranked.filter(({ kind }) => kind === "unit");
    if (held === "use" && attackTarget(host)?.kind === "unit") pressSkill(host, button, ATTACK);
    if (typeof held === "number" && foeOf(host, held)) pressSkill({ ...host, ranked: foes }, button, held);
    if (typeof held !== "object") return;
    const followed = foes.find(({ id }) => id === held.follows);
    const foe = followed ?? foeOf(host, held.skill);
    if (!foe) {
      if (held.follows === undefined) return;
      release(button);
      holds.set(button, held.skill);
      return;
    }
    held.follows = foe.id;
    if (foe.screen[0] === held.at[0] && foe.screen[1] === held.at[1]) return;
    held.at = foe.screen;
    io.pointer("pointermove", ...held.at, held.mouse);
  }

  function release(button: number): void {
    const held = holds.get(button);
    holds.delete(button);
    if (held === "showItems") io.keyHold(held, false);
    else if (typeof held === "object") releaseMouse(held);
  }

  /** Another pad button may still hold the same mouse button, and then presses it anew. */
  function releaseMouse({ at, mouse }: HeldPointer): void {
    io.pointer("pointerup", ...at, mouse);
    for (const [button, other] of holds) {
      if (typeof other === "object" && other.mouse.button === mouse.button) holds.set(button, other.skill);
    }
  }

  function releaseAll(): void {
    for (const button of holds.keys()) release(button);
  }

  /** Whether a button has sent the hero to use something since the last call. */
  function takeSent(): boolean {
    const sent = hasSent;
    hasSent = false;
    return sent;
  }

  return { interact, press, hold, release, releaseAll, heldPointers, takeSent };
}
