/** The action sender of a joined game: turns clicks, keys and the panels' requests into packets for the server. */
import { RECORD_ALONE } from "../../engine/packets/server-packets.ts";
import { QUEST_RECORD } from "../../engine/records/items-people-quests.ts";
import { SKILL_PLAN, UNIT_TYPE } from "../../engine/values.ts";
import { viewOf } from "../../lib/record.ts";
import { createBeltAndHotkeys } from "../belt-and-hotkeys.ts";
import { packets } from "../packets.ts";
import { createSendPath, type Emit, type SendEvidence, type SendPathOptions } from "../send-gate.ts";
import { createHeroActions, HAND, type Hand, type HeroActionOptions, type PendingAction } from "./hero-actions.ts";
import type { RealmInputScene } from "./input-scene.ts";
import { createPanelActions } from "./panel-actions.ts";
import {
  type ClickTarget,
  clickTargets,
  deadMonsterAt,
  findUnit,
  isEnemy,
  isSkillTarget,
  isWalkedTo,
  type JoinedPick,
  nearestInteractive,
  pickAt,
  refOf,
  type UnitPick,
  type UnitRef,
} from "./pick.ts";
import { createSkillChoices, type SkillChoiceOptions } from "./skill-choice.ts";
import { rightGroundWalks } from "./world-click-dispatch.ts";

export interface RealmInputOptions extends HeroActionOptions, SkillChoiceOptions, Omit<SendPathOptions, "playerMode"> {
  /** Null while no joined game is on screen. */
  readonly scene: () => RealmInputScene | null;
  /** Whether the player ended the conversation with this person before the server's answer came. */
  readonly hasLeft?: (guid: number) => boolean;
  /** Gets the hero's quest record whenever the server sends it. */
  readonly questFlags?: (bytes: Uint8Array) => void;
  /** Asked before every item action; false refuses it. */
  readonly leaveWait?: { itemAction(): boolean };
}

export interface ClickOptions {
  /** A repeat of a button that stays down. */
  readonly held?: boolean;
  /** The second press of a double click. */
  readonly again?: boolean;
  /** Stand Still is held. */
  readonly stand?: boolean;
}

/** What was clicked when the click acted or will act; false when nothing went out; null without a scene. */
export type ClickResult = JoinedPick | false | null;

export type RealmInput = ReturnType<typeof createRealmInput>;

const QUEST_RECORD_AT = 7;

/** Something that waits for its turn: a choice of skill or weapon, or an order, which may need the skill of a hand. */
interface Waiting {
  readonly isChoice?: boolean;
  readonly hand?: Hand | undefined;
  act(view: RealmInputScene | null): void;
}

const OPEN_GROUND = -1;
const GROUND: JoinedPick = Object.freeze({ kind: "ground" });

export function createRealmInput(options: RealmInputOptions) {
  const { scene, now } = options;
  const choices = createSkillChoices(options);

  /** What the player asks for while a click waits for its skill, in order: other skills and weapons, and a last order. */
  let waiting: readonly Waiting[] = [];

  function transmit(packet: Uint8Array): boolean {
    const isSent = options.transmit(packet) !== false;
    if (isSent) choices.noteSent(packet);
    return isSent;
  }

  function send(packet: Uint8Array): boolean {
    if (waiting.length === 0 || !choices.isChoice(packet)) return transmit(packet);
    waiting = [...waiting, { isChoice: true, act: () => void transmit(packet) }];
    return true;
  }

  const path = createSendPath({ ...options, transmit: send, playerMode: () => scene()?.playerMode });
  const emit: Emit = path.emit;
  const evidence: SendEvidence & { localMove?: number } = path.evidence;
  const hero = createHeroActions(emit, options, (result) => (evidence.localMove = result));
  const belt = createBeltAndHotkeys({ emit, now, scene });
  const mayMoveItem = () => options.leaveWait?.itemAction() ?? true;
  /** What the left button was pressed on. The camera follows the hero, so the pointer soon slides off it. */
  let lock: UnitPick | null = null;
  /**
   * Whom the right button was pressed on. While it is held, a skill for close combat goes on following him; any other
   * follows the pointer.
   */
  let rightLock: UnitRef | null = null;

  /** Forgets what the hero was to do next, but still sends the choices of skills and weapons that were waiting. */
  function cancel(): void {
    const asked = waiting;
    waiting = [];
    for (const { isChoice, act } of asked) if (isChoice) act(null);
    hero.cancel();
  }

  /**
   * Acts now, or once earlier clicks have acted and the hand has the skill that was last chosen for it. A held button's
   * repeat is dropped instead of waiting, as the button may be released by then.
   */
  function inTurn(act: (view: RealmInputScene) => boolean, view: RealmInputScene, hand?: Hand, held = false): boolean {
    const isFree = waiting.length === 0 && (hand === undefined || !choices.isOpen(hand));
    if (held && !isFree) return true;
    hero.cancel();
    if (isFree) return act(view);
    const before = waiting.filter(({ isChoice }, i) => i === 0 || isChoice);
    const order = (current: RealmInputScene | null) => {
      hero.cancel();
      if (current) act(current);
    };
    waiting = [...before, { hand, act: order }];
    return true;
  }

  function actIfChosen(view: RealmInputScene): void {
    for (;;) {
      const [first, ...rest] = waiting;
      if (!first || (first.hand !== undefined && choices.isOpen(first.hand))) return;
      waiting = rest;
      first.act(view);
    }
  }

  /**
   * Returns what a left press acts on. Null when the item, corpse, portal or exit that it was for is gone: the hero
   * doesn't walk on to where that was. The second press of a double click doesn't use what lay behind it either: it
   * only takes the next item, or strikes.
   */
  function leftTarget(view: RealmInputScene, px: number, py: number, held: boolean): JoinedPick | null {
    const locked = lock && findUnit(view, refOf(lock));
    if (held && locked) return locked;
    const hit = pickAt(view, px, py);
    const isDone = lock !== null && !locked && !isEnemy(lock);
    if (isDone && (held || !(hit.kind === "item" || isEnemy(hit)))) return null;
    // The hero may have set off at the first press of a double click, and the camera with him, so that the second one
    // misses the target. In a fight, however, each press is a blow of its own.
    if (locked && (!isEnemy(locked) || isWalkedTo(hit))) return locked;
    lock = held || isWalkedTo(hit) ? null : hit;
    // A hero who follows a held button walks past friends, people and things, and fights his enemies.
    return held && !isEnemy(hit) ? GROUND : hit;
  }

  function leftClick(px: number, py: number, click: ClickOptions = {}): ClickResult {
    const { held = false, again = false, stand = false } = click;
    if (!held && !again) lock = null;
    const view = scene();
    if (!view) return null;
    const hit = leftTarget(view, px, py, held);
    if (!hit) return false;
    // A held button repeats attacks and walks, but no pick-up, talk or use.
    if (held && !stand && !isEnemy(hit) && hit.kind !== "ground") return hit;

    const point = view.pointerWorld(px, py);
    const act = (current: RealmInputScene): boolean => {
      if (isEnemy(hit)) return hero.attack(current, HAND.left, hit, held, stand ? point : null);
      if (stand) return hero.skillAt(HAND.left, point, held);
      if (isWalkedTo(hit)) return hero.walkTo(current, point);
      if (hit.kind === "player" || hit.kind === "corpse") return hero.clickPlayer(current, hit.unit.guid);
      return hero.interactWith(current, hit);
    };
    return inTurn(act, view, stand || isEnemy(hit) ? HAND.left : undefined, held) && hit;
  }

  function rightClick(px: number, py: number, click: ClickOptions = {}): ClickResult {
    const { held = false, again = false, stand = false } = click;
    if (!held && !again) rightLock = null;
    const view = scene();
    if (!view) return null;
    const hit = pickAt(view, px, py);
    const point = view.pointerWorld(px, py);
    const target = isSkillTarget(hit) ? hit : null;
    if (target && !held) rightLock = refOf(target);
    const act = (current: RealmInputScene): boolean => {
      if (target) return hero.attack(current, HAND.right, target, held, stand ? point : null);
      const plan = options.skillPlan?.(HAND.right, OPEN_GROUND, 0) ?? SKILL_PLAN.unknown;
      if (!rightGroundWalks(plan, stand)) {
        // Without the engine nobody knows which skills need a dead monster.
        const other = hit.kind === "ally" ? hit : options.skillOnUnit && deadMonsterAt(view, px, py);
        return other ? hero.trySkillOn(HAND.right, other, point, held) : hero.skillAt(HAND.right, point, held);
      }
      const chased = rightLock && findUnit(current, rightLock);
      return chased ? hero.attack(current, HAND.right, chased, held, null) : hero.walkTo(current, point);
    };
    return inTurn(act, view, HAND.right, held) && hit;
  }

  /** The server's reply to a talk. Returns null when it carries only the quest record. */
  function npcInteraction(bytes: Uint8Array): boolean | null {
    const packet = viewOf(bytes);
    const [type, guid, third] = [packet.getUint8(1), packet.getUint32(2, true), packet.getUint8(6)];
    const view = scene();
    const end = (unitType: number) => emit(packets.npcChatEnd(unitType, guid), "npc-end");
    // A quest object that has just been used is no target any more.
    const isObject = type === UNIT_TYPE.object && view?.objects.some(({ id }) => id === guid);
    if (type !== RECORD_ALONE && !isObject && !(view && findUnit(view, { type, guid }))) {
      hero.cancel();
      return end(third);
    }
    const record = bytes.slice(QUEST_RECORD_AT, QUEST_RECORD_AT + QUEST_RECORD.size);
    if (record.length === QUEST_RECORD.size) options.questFlags?.(record);
    if (type === RECORD_ALONE) return null;
    // Otherwise the server would take the hero for busy until his next conversation.
    if (type === UNIT_TYPE.monster && options.hasLeft?.(guid)) return end(type);
    return emit(packets.npcChatStart(type, guid), "npc-start");
  }

  return {
    ...createPanelActions(emit, mayMoveItem),
    ...belt,
    evidence,
    send,
    get pending(): PendingAction | null {
      return hero.pending;
    },
    get lock(): UnitRef | null {
      return lock && refOf(lock);
    },
    cancel,
    leftClick,
    rightClick,
    npcInteraction,
    pick(px: number, py: number): JoinedPick | null {
      const view = scene();
      return view && pickAt(view, px, py);
    },
    clickTargets(range: number): readonly ClickTarget[] {
      const view = scene();
      return view ? clickTargets(view, range) : [];
    },
    /** Call once per update, after its commands: runs what waited for a skill, or for the hero to arrive. */
    tick(): boolean | null {
      const view = scene();
      if (!view) return null;
      actIfChosen(view);
      return hero.tick(view);
    },
    /** The arrow keys: moves by so many subtiles. */
    step(dx: number, dy: number): boolean | null {
      const view = scene();
      if (!view) return null;
      return inTurn((current) => hero.walkTo(current, { x: current.player.x + dx, y: current.player.y + dy }), view);
    },
    interactNearest(): boolean | null {
      const view = scene();
      if (!view) return null;
      const target = nearestInteractive(view);
      return target !== undefined && inTurn((current) => hero.interactWith(current, target), view);
    },
    useItem(item: number): boolean {
      const player = scene()?.player;
      return player && mayMoveItem() ? emit(packets.useItem(item, player.x, player.y), "use-item") : false;
    },
    /** Like a left click on that ground item. */
    pickUp(item: number): boolean {
      const view = scene();
      const target = view && findUnit(view, { type: UNIT_TYPE.item, guid: item });
      if (!target || !mayMoveItem()) return false;
      return inTurn((current) => hero.interactWith(current, target), view);
    },
    heroDied(): void {
      cancel();
      lock = null;
      rightLock = null;
    },
  };
}
