/**
 * What the hero does in the world: walk, use a skill, use a unit. Each action starts in the engine's client first,
 * because the server never echoes a player's own walk; a start that the engine refuses sends nothing.
 */

import { codeNumber } from "../../engine/item-code.ts";
import { CLIENT_PACKETS } from "../../engine/packets/client-packets.ts";
import type { ItemPresentation } from "../../engine/parsers/item-presentations.ts";
import type { ObjectPresentation } from "../../engine/parsers/object-presentations.ts";
import type { LocalSend } from "../../engine/records/joined-units.ts";
import { ACTION_RESULT, OBJECT_MODE, SKILL_PLAN, UNIT_TYPE } from "../../engine/values.ts";
import { chebyshev, clamp } from "../../lib/numbers.ts";
import type { Xy } from "../../lib/scene.ts";
import { packets } from "../packets.ts";
import type { Emit } from "../send-gate.ts";
import type { RealmInputScene } from "./input-scene.ts";
import { findUnit, refOf, type UnitPick, type UnitRef } from "./pick.ts";

export const HAND = Object.freeze({ left: 0, right: 1 } as const);
export type Hand = (typeof HAND)[keyof typeof HAND];

/** The rules of the engine's client. Where one is missing, the page's own rule applies. */
export interface EngineHooks {
  readonly move?: ((x: number, y: number, run: boolean) => number) | undefined;
  readonly approachUnit?: ((type: number, id: number, run: boolean) => number) | undefined;
  /** 1 when the unit is close enough to use, 0 when not. */
  readonly reach?: ((type: number, id: number) => number) | undefined;
  readonly actionDone?: (() => boolean) | undefined;
  /** Returns a `SKILL_PLAN`; type −1 asks about open ground. */
  readonly skillPlan?: ((hand: Hand, type: number, id: number) => number) | undefined;
  readonly skillAt?: ((hand: Hand, x: number, y: number) => number) | undefined;
  readonly skillOnUnit?: ((hand: Hand, type: number, id: number) => number) | undefined;
  /** The sound event of the last refused start, 0 for none. */
  readonly refusalSound?: (() => number) | undefined;
  /** Has the engine walk to a unit and start the action (a client opcode) once in reach. */
  readonly queueUnit?: ((kind: number, type: number, id: number, run: boolean) => number) | undefined;
  readonly clickPlayer?: ((id: number, run: boolean) => number) | undefined;
  readonly fireUnit?: ((kind: number, type: number, id: number) => number) | undefined;
  /** The packets that the engine's own steps want sent since the last call. */
  readonly takeSends?: (() => readonly LocalSend[]) | undefined;
}

export interface HeroActionOptions extends EngineHooks {
  readonly onRefused?: (soundEvent: number) => void;
  /** The hero has addressed a townsperson. */
  readonly onTalk?: (guid: number) => void;
  /** Whether the hero may take an exit or a portal to this level now. Until then he waits beside it. */
  readonly mayEnter?: (level: number) => boolean;
}

/** An action that waits for the hero to arrive: the skill of a hand, or else a use. */
export interface PendingAction extends UnitRef {
  readonly hand?: Hand;
  /** Set while the hero stands at an exit or a portal and waits until he may enter this level. */
  readonly level?: number;
}

const USE = CLIENT_PACKETS.interact.opcode;
const SKILL_OPCODE = [CLIENT_PACKETS.leftSkillOnUnit.opcode, CLIENT_PACKETS.rightSkillOnUnit.opcode] as const;
const SKILL_PACKETS = [
  { name: "left-skill", at: packets.leftSkillAt, onUnit: packets.leftSkillOnUnit },
  { name: "right-skill", at: packets.rightSkillAt, onUnit: packets.rightSkillOnUnit },
] as const;

/** The page's own reach in subtiles, by unit type. */
const REACH: Readonly<Record<number, number>> = { [UNIT_TYPE.monster]: 5, [UNIT_TYPE.tile]: 4 };
const DEFAULT_REACH = 2;

const USE_LABEL = {
  monster: "talk",
  npc: "talk",
  ally: "talk",
  player: "trade",
  corpse: "corpse",
  warp: "warp",
  object: "object",
};

const COMPELLING_ORB = 404;
const HELL_FORGE = 376;
/** Quest objects that must be struck with a certain item. */
const QUEST_OBJECTS = [
  { classId: COMPELLING_ORB, mode: OBJECT_MODE.NU, item: codeNumber("qf2 ") },
  { classId: HELL_FORGE, mode: OBJECT_MODE.ON, item: codeNumber("hfh ") },
];

/** 0 for a unit that leads nowhere. */
function levelBehind(target: UnitPick): number {
  if (target.kind === "warp") return target.unit.destinationLevel;
  return target.kind === "object" ? target.unit.portalLevel : 0;
}

/** The item that an object must be struck with now; most need none. */
const toolFor = (object: ObjectPresentation): number | undefined =>
  QUEST_OBJECTS.find(({ classId, mode }) => object.classId === classId && object.mode === mode)?.item;

function canUseObject(scene: RealmInputScene, object: ObjectPresentation): boolean {
  const tool = toolFor(object);
  return object.selectable && (tool === undefined || tool === scene.cursorCode());
}

/** Whether the object must be struck with this item now. */
export const isStruckWith = (object: ObjectPresentation, { code }: Pick<ItemPresentation, "code">): boolean =>
  object.selectable && toolFor(object) === code;

const clamp16 = (value: number) => clamp(Math.trunc(value), 0, 0xffff);
const clamped = ({ x, y }: Xy) => [clamp16(x), clamp16(y)] as const;

/** The actions return whether a packet went out. `onStart` gets the result of every local start. */
export function createHeroActions(emit: Emit, hooks: HeroActionOptions, onStart: (result: number) => void) {
  const { takeSends } = hooks;
  let pending: PendingAction | null = null;

  function started(result: number = ACTION_RESULT.unknown): boolean {
    onStart(result);
    return result !== ACTION_RESULT.refused;
  }

  function walkTo({ run }: RealmInputScene, point: Xy): boolean {
    const [x, y] = clamped(point);
    if (!started(hooks.move?.(x, y, run))) return false;
    return run ? emit(packets.runTo(x, y), "run") : emit(packets.walkTo(x, y), "walk");
  }

  const sendApproach = ({ type, guid }: UnitRef, run: boolean) =>
    emit((run ? packets.runToUnit : packets.walkToUnit)(type, guid), "approach");

  const sendSkillOnUnit = (hand: Hand, { type, guid }: UnitRef, held = false) =>
    emit(SKILL_PACKETS[hand].onUnit(type, guid, held), `${SKILL_PACKETS[hand].name}-unit`);

  /** The hero says why a skill failed, but only for a fresh right click. */
  function skillStarted(result: number | undefined, hand: Hand, held: boolean): boolean {
    if (started(result)) return true;
    const event = hand === HAND.right && !held ? hooks.refusalSound?.() : 0;
    if (event) hooks.onRefused?.(event);
    return false;
  }

  function skillAt(hand: Hand, point: Xy, held: boolean): boolean {
    const [x, y] = clamped(point);
    const { at, name } = SKILL_PACKETS[hand];
    return skillStarted(hooks.skillAt?.(hand, x, y), hand, held) && emit(at(x, y, held), `${name}-ground`);
  }

  const skillOn = (hand: Hand, unit: UnitRef, held = false): boolean =>
    skillStarted(hooks.skillOnUnit?.(hand, unit.type, unit.guid), hand, held) && sendSkillOnUnit(hand, unit, held);

  function sendUse(scene: RealmInputScene, target: UnitPick): boolean {
    const { type, guid } = refOf(target);
    if (target.kind === "item") return emit(packets.pickUp(type, guid), "pickup");
    if (target.kind === "object" && !canUseObject(scene, target.unit)) return false;
    const sent = emit(packets.interact(type, guid), USE_LABEL[target.kind]);
    if (sent && type === UNIT_TYPE.monster) hooks.onTalk?.(guid);
    return sent;
  }

  function mustWait(target: UnitPick): boolean {
    const level = levelBehind(target);
    const waits = level > 0 && hooks.mayEnter?.(level) === false;
    if (waits) pending = { ...refOf(target), level };
    return waits;
  }

  function use(scene: RealmInputScene, target: UnitPick): boolean {
    if (hooks.fireUnit && takeSends) {
      const { type, guid } = refOf(target);
      hooks.fireUnit(USE, type, guid);
      // Drops the engine's request for the packet that goes out below.
      takeSends();
    }
    return sendUse(scene, target);
  }

  function sendForEngine(scene: RealmInputScene, send: LocalSend): boolean {
    const { walkToUnit, runToUnit, leftSkillAt, rightSkillAt } = CLIENT_PACKETS;
    const { op } = send;
    if (op === walkToUnit.opcode || op === runToUnit.opcode) return sendApproach(send, op === runToUnit.opcode);
    if (op === USE) {
      const target = findUnit(scene, send);
      return target !== null && !mustWait(target) && sendUse(scene, target);
    }
    return sendSkillOnUnit(op >= leftSkillAt.opcode && op < rightSkillAt.opcode ? HAND.left : HAND.right, send);
  }

  /** Sends everything that the engine's own steps have asked for. */
  const flush = (scene: RealmInputScene): boolean =>
    (takeSends?.() ?? []).map((send) => sendForEngine(scene, send)).includes(true);

  function approach(scene: RealmInputScene, action: PendingAction, place: Xy): boolean {
    const { type, guid, hand } = action;
    const kind = hand === undefined ? USE : SKILL_OPCODE[hand];
    const queued = takeSends && hooks.queueUnit?.(kind, type, guid, scene.run);
    if (queued !== undefined && queued > ACTION_RESULT.unknown) {
      // The engine keeps the action from here on, and walks even when the send gate drops the packet.
      pending = null;
      const walks = started(queued);
      return flush(scene) || walks;
    }
    const toUnit = hooks.approachUnit?.(type, guid, scene.run) ?? ACTION_RESULT.unknown;
    // The client has no unit for a ground item, so the walk goes to its position.
    const result = toUnit === ACTION_RESULT.unknown ? hooks.move?.(...clamped(place), scene.run) : toUnit;
    return started(result) && sendApproach(action, scene.run);
  }

  const mustApproach = (hand: Hand, { type, guid }: UnitRef) =>
    hooks.skillPlan?.(hand, type, guid) === SKILL_PLAN.approach;

  function inReach(scene: RealmInputScene, action: PendingAction, place: Xy): boolean {
    if (action.hand !== undefined) return !mustApproach(action.hand, action);
    const reach = hooks.reach?.(action.type, action.guid);
    if (reach === 0 || reach === 1) return reach === 1;
    return chebyshev(place, scene.player) <= (REACH[action.type] ?? DEFAULT_REACH);
  }

  /** Runs the waiting action when it is in reach. Returns null when there was nothing to do. */
  function arrive(scene: RealmInputScene, action: PendingAction, walkAgain: boolean): boolean | null {
    const target = findUnit(scene, action);
    if (target && !inReach(scene, action, target.unit)) return walkAgain ? approach(scene, action, target.unit) : null;
    pending = null;
    if (!target || mustWait(target)) return null;
    return action.hand === undefined ? use(scene, target) : skillOn(action.hand, action);
  }

  return {
    get pending(): PendingAction | null {
      return pending;
    },
    cancel(): void {
      pending = null;
    },
    walkTo,
    skillAt,
    /** Uses the unit now, or walks there first. */
    interactWith(scene: RealmInputScene, target: UnitPick): boolean {
      pending = refOf(target);
      return arrive(scene, pending, true) !== false;
    },
    /** `standAt` is the pointer's world point while Stand Still is held: a skill out of range goes there instead. */
    attack(scene: RealmInputScene, hand: Hand, target: UnitPick, held: boolean, standAt: Xy | null): boolean {
      const unit = refOf(target);
      if (!mustApproach(hand, unit)) return skillOn(hand, unit, held);
      if (standAt) return skillAt(hand, standAt, held);
      pending = { ...unit, hand };
      return approach(scene, pending, target.unit);
    },
    /**
     * Tries a skill on an ally or a dead monster, on which few skills work. The engine refuses all others, which then
     * go to the point, as if nobody were there.
     */
    trySkillOn(hand: Hand, target: UnitPick, point: Xy, held: boolean): boolean {
      const unit = refOf(target);
      const isFor = started(hooks.skillOnUnit?.(hand, unit.type, unit.guid));
      return isFor ? sendSkillOnUnit(hand, unit, held) : skillAt(hand, point, held);
    },
    /** Another player or a corpse: only the engine knows what a click on one does. */
    clickPlayer(scene: RealmInputScene, guid: number): boolean {
      if (!hooks.clickPlayer || !takeSends) return false;
      onStart(hooks.clickPlayer(guid, scene.run));
      return flush(scene);
    },
    tick(scene: RealmInputScene): boolean | null {
      flush(scene);
      if (!pending) return null;
      if (!hooks.actionDone) return arrive(scene, pending, false);
      return hooks.actionDone() ? arrive(scene, pending, true) : null;
    },
  };
}
