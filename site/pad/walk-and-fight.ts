/** The pad in the world: walking, the target, the skill buttons and the automatic pickup of gold. */
import { PLAYER_MODE } from "../engine/values.ts";
import { AIMED_BY_PAD, click, pixelFor, playerOnCanvas, type ShellProbes, stickTarget } from "../input/input-common.ts";
import { LEFT_BUTTON } from "../lib/mouse-buttons.ts";
import type { Point } from "../lib/scene.ts";
import type { PadInput } from "./pad-input.ts";
import { goldInReach, pickTarget, rankTargets, TARGET_RADIUS } from "./pad-targeting.ts";
import { ANSWER_MS } from "./panels/item-moves.ts";
import type { Situation } from "./situation.ts";
import type { PadSkillActs } from "./skills/pad-skill-mapper.ts";
import { type Layer, placeCursor } from "./state-and-cursor.ts";

/** The least time between two clicks of the left stick. */
const STICK_WALK_MS = 250;
const GOLD_REPEAT_MS = 600;
const WALKING: ReadonlySet<number> = new Set([PLAYER_MODE.WL, PLAYER_MODE.RN, PLAYER_MODE.TW]);
const STRAIGHT_DOWN: Point = [0, 1];
/** A and B, which the free pointer needs for its clicks. */
const POINTER_SLOTS = 2;

/** A click beside one of these closes it, so the stick only moves their highlight. */
const POPUP_GROUPS: ReadonlySet<string> = new Set(["skillsel", "waypoint"]);

/** How far ahead of the hero he may be sent, in canvas pixels. A portal may cover all but the last. */
const STRIDES = [160, 120, 200, 80] as const;

/** How many subtiles ahead of him the hero stops. Somebody or something may stand at the first. */
const STOPS = [1, 2, 0, 3, 4, 5] as const;

/** The stick is past its dead zone already. */
const aheadOfHero = (shell: ShellProbes, direction: Point, radius: number = STRIDES[0]) =>
  stickTarget(playerOnCanvas(shell), ...direction, { deadzone: 0, radius });

/** Half a pixel beside the point that was found free may lie a person, or a waypoint, whose menu would open. */
const clickGround = ({ canvas }: Layer, at: Point) => click(canvas, ...pixelFor(at), { pointerType: AIMED_BY_PAD });

/** Stops a hero whom the stick has led, unless something else has been clicked since. */
function stopWalk(layer: Layer, { inGame, modal }: Situation, shell: ShellProbes): void {
  const { stride } = layer;
  layer.stride = null;
  if (!stride || !inGame || modal || !WALKING.has(shell.snapshot?.mode ?? 0)) return;
  if (Math.hypot(shell.pointer.x - stride.at[0], shell.pointer.y - stride.at[1]) >= 1) return;
  const [right, down] = stride.direction;
  const [dx, dy] = [down + right, down - right];
  const subtile = 1 / Math.max(Math.abs(dx), Math.abs(dy));
  const { x, y } = shell.cameraCentreEvidence;
  const ahead = (steps: number) =>
    shell.project(Math.floor(x + steps * subtile * dx), Math.floor(y + steps * subtile * dy));
  const target = STOPS.map(ahead).find((at) => shell.isGroundAt(...at));
  if (!target || shell.openPanelAt(...target)) return;
  clickGround(layer, target);
  // A stick that was only on its way to the other side leads him on at once.
  layer.lastStickWalk = 0;
}

export function walk(layer: Layer, { left, now }: PadInput, situation: Situation, shell: ShellProbes): void {
  const { inGame, modal, panel } = situation;
  const { sentWith } = layer;
  if (!left) stopWalk(layer, situation, shell);
  const held = layer.skillPlay.heldPointers();
  // He gets to what he was sent for, unless the stick is let go or turned, or he fights. What opens there stays open.
  if (!left || !sentWith || held.length > 0 || left[0] * sentWith[0] + left[1] * sentWith[1] <= 0)
    layer.sentWith = null;
  else if (panel || WALKING.has(shell.snapshot?.mode ?? 0)) layer.lastStickWalk = now;
  if (!left || !inGame || modal || now - layer.lastStickWalk < STICK_WALK_MS) return;
  if (panel && (panel.targets.shop || POPUP_GROUPS.has(panel.group))) return;
  // The click would let go of the foe whom a skill button holds.
  if (held.some(({ mouse }) => mouse.button === LEFT_BUTTON)) return;
  // A click on somebody or something would act on it.
  const target = STRIDES.map((stride) => aheadOfHero(shell, left, stride)).find((at) => at && shell.isGroundAt(...at));
  // The click would act in the panel.
  if (!target || shell.openPanelAt(...target)) return;
  layer.lastStickWalk = now;
  layer.sentWith = null;
  layer.stride = { at: target, direction: left };
  clickGround(layer, target);
}

/** Once the pack is closed, the item on the cursor goes back there. A mouse may still drop it. */
function putItemAway(layer: Layer, now: number, shell: ShellProbes): void {
  if (!shell.cursorItem || !layer.hasPointer || now - layer.lastPutAway < ANSWER_MS) return;
  if (shell.putItemAway()) layer.lastPutAway = now;
}

const withoutPointerSlots = (acts: PadSkillActs): PadSkillActs => ({
  ...acts,
  slot: acts.slot < POINTER_SLOTS ? -1 : acts.slot,
  slotDown: acts.slotDown.map((down, slot) => down && slot >= POINTER_SLOTS),
});

export function runSkills(
  layer: Layer,
  input: PadInput,
  { world, dead }: Situation,
  shell: ShellProbes,
  acts: PadSkillActs,
): void {
  const { skillPlay, skillOverlay } = layer;
  const { snapshot, padSkills, selectedSkills } = shell;
  const field = world && skillPlay.uiMode === "none";
  if (field && input.left) layer.aim = input.left;
  const hero = playerOnCanvas(shell);
  const ranked =
    field && snapshot && hero
      ? rankTargets(shell.clickTargets(TARGET_RADIUS), {
          hero: snapshot.player,
          origin: hero,
          inTown: padSkills.inTown,
          aim: layer.aim,
        })
      : [];
  layer.worldTarget = layer.free ? null : pickTarget(ranked);

  const ahead = aheadOfHero(shell, layer.aim ?? STRAIGHT_DOWN);
  const host = { ...padSkills, selected: selectedSkills, dead, ranked, hero, steered: input.left !== null, ahead };
  const held = skillPlay.heldPointers();
  skillPlay.step(host, layer.free ? withoutPointerSlots(acts) : acts, { field });
  // The hero may first have to reach his foe, or to end another blow, and the stick's click would take this one's place.
  // A spell without mana halts nobody.
  const pressed = skillPlay.heldPointers().filter((one) => !held.includes(one));
  const strikes = pressed.some(({ skill }) => padSkills.choices.some(({ id, usable }) => id === skill && usable));
  if (strikes && !padSkills.inTown) layer.lastStickWalk = input.now + STICK_WALK_MS;
  if (skillPlay.takeSent()) Object.assign(layer, { sentWith: input.left, lastStickWalk: input.now });
  // Whoever fights faces his foe, and turns to no other until the stick tells him.
  const foe = ranked.find(
    ({ kind, id }) => kind === "unit" && skillPlay.heldPointers().some(({ follows }) => follows === id),
  );
  if (foe && hero && !input.left) layer.aim = [foe.screen[0] - hero[0], foe.screen[1] - hero[1]];
  skillOverlay.render(skillPlay, skillPlay.wheelIds(host), padSkills.skillName);
}

function pickUpGold(layer: Layer, now: number, shell: ShellProbes): void {
  // The click would move the pointer, where a held skill aims.
  if (layer.skillPlay.heldPointers().length > 0) return;
  const pile = shell.snapshot && !shell.cursorItem ? goldInReach(shell.snapshot) : null;
  if (!pile || (pile.id === layer.gold.id && now - layer.gold.at <= GOLD_REPEAT_MS)) return;
  // With a monster before it, the click would be a blow.
  const target = shell.clickTargets(TARGET_RADIUS).find(({ kind, id }) => kind === "item" && id === pile.id);
  if (!target) return;
  layer.gold = { id: pile.id, at: now };
  click(layer.canvas, ...target.screen);
}

export function stepWorld(layer: Layer, { now }: PadInput, shell: ShellProbes): void {
  putItemAway(layer, now, shell);
  if (layer.settings.get().autoGold) pickUpGold(layer, now, shell);
  if (layer.worldTarget) placeCursor(layer, ...layer.worldTarget.screen);
}
