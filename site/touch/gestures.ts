/**
 * Turns fingers into the buttons of a mouse. The first finger is the pointer and its left button, a second one the
 * right button, and one that rests on the control panel is Shift. A press waits a moment, so that two fingers that land
 * almost together make one right click and no left click.
 */
import type { PointerEventType, PointerOptions } from "../input/input-common.ts";
import { LEFT_BUTTON, RIGHT_BUTTON } from "../lib/mouse-buttons.ts";
import type { Point } from "../lib/scene.ts";
import type { FingerGround, TouchedItem } from "./under-finger.ts";

/** How long a left press waits for a second finger, and Shift for the other finger to leave too. */
const LAND_MS = 60;
/** How long a finger must stay to be no tap: on an item grid or the belt it becomes a right click. */
const HOLD_MS = 400;
/**
 * In canvas pixels: a waiting finger that moves no farther is not dragged. On items it may slip farther, as a drag takes
 * the item that a tap would show, or the potion that a second tap would drink. So may a tap on any control.
 */
const SLOP = { ground: 12, control: 25 };

interface AimFinger {
  readonly role: "aim";
  readonly id: number;
  /** Where it landed, and on what. */
  readonly from: Point;
  readonly on: "control" | "world" | "nothing";
  readonly onItemGround: boolean;
  /** On the world, where a tap means the control beside it and all else the world. */
  readonly besideControl: boolean;
  readonly item: TouchedItem | null;
  /** A touch screen has no hover, so the first tap on an item only shows its tooltip. */
  readonly hoverFirst: boolean;
  at: Point;
  /** It has been down for too long to be a tap, or to wait for a second finger. */
  waited: boolean;
  /** "pending": its press has not gone out. "left", "right": it holds that button. "released": it only points. */
  state: "pending" | "left" | "right" | "released";
}

interface SecondFinger {
  readonly role: "second";
  readonly id: number;
  /** Where the right button is down. */
  at: Point;
}

/** "swallowed" is a finger beyond a pair, a thumb that holds the phone, or the touch that brought the hero back. */
type Finger = AimFinger | SecondFinger | { readonly role: "rest" | "swallowed" };

export interface GestureOutput {
  pointer(type: PointerEventType, at: Point, options: PointerOptions): void;
  contextMenu(at: Point, shiftKey: boolean): void;
  escape(): void;
}

const distance = (a: Point, b: Point) => Math.hypot(a[0] - b[0], a[1] - b[1]);

export function createGestures(ground: FingerGround, output: GestureOutput) {
  const holds = new Map<number, Finger>();
  /** The key of the item whose tooltip the last tap showed. */
  let inspected: string | null = null;
  /** Resting fingers that have just left. */
  let leaving = 0;

  const firstOf = <Role extends Finger["role"]>(role: Role) =>
    [...holds.values()].find((finger): finger is Finger & { role: Role } => finger.role === role);
  const restDown = () => leaving > 0 || firstOf("rest") !== undefined;

  const send = (type: PointerEventType, at: Point, pointerId: number, button = LEFT_BUTTON) =>
    output.pointer(type, at, { pointerId, button, shiftKey: restDown() });

  function pressRight(at: Point, id: number): void {
    send("pointerdown", at, id, RIGHT_BUTTON);
    output.contextMenu(at, restDown());
  }

  /** The move tells the shell's held button that Shift has changed. */
  function moveShift(): void {
    const [aim, second] = [firstOf("aim"), firstOf("second")];
    if (second) send("pointermove", second.at, second.id, RIGHT_BUTTON);
    else if (aim?.state === "left") send("pointermove", ground.moveAim(aim.at), aim.id);
  }

  /** Nobody takes two fingers off at once, and without Shift the hero would walk to the one that stays. */
  function endShift(): void {
    leaving++;
    setTimeout(() => {
      leaving--;
      moveShift();
    }, LAND_MS);
  }

  /**
   * Waits in two halves. A page that stutters hears of a lift late: the first half may end during the stutter, and the
   * second one leaves time for what happened meanwhile to arrive.
   */
  function wait(finger: AimFinger): void {
    const half = (finger.onItemGround || finger.besideControl ? HOLD_MS : LAND_MS) / 2;
    const end = () => Object.assign(finger, { waited: true });
    setTimeout(() => setTimeout(end, half), half);
  }

  /** Sends the left press of a finger that is still pending. */
  function land(finger: AimFinger, aim = ground.heldAim): void {
    if (finger.state !== "pending") return;
    finger.state = "left";
    inspected = null;
    const at = aim(finger.at);
    send("pointermove", at, finger.id);
    send("pointerdown", at, finger.id);
  }

  function inspect(finger: AimFinger): void {
    finger.state = "released";
    inspected = finger.item?.key ?? null;
    const hover = { pointerId: finger.id, button: LEFT_BUTTON, buttons: 0, shiftKey: restDown() };
    output.pointer("pointermove", ground.aim(finger.at), hover);
  }

  /** Returns where the right button went down. */
  function holdRight(finger: AimFinger): Point {
    finger.state = "right";
    inspected = finger.item?.key ?? null;
    const at = ground.aim(finger.at);
    send("pointermove", at, finger.id);
    pressRight(at, finger.id);
    return at;
  }

  function useBelt(finger: AimFinger): void {
    send("pointerup", holdRight(finger), finger.id, RIGHT_BUTTON);
    inspected = null;
  }

  function firstFingerDown(id: number, at: Point): void {
    const item = ground.itemAt(at);
    const hoverFirst = item !== null && item.key !== inspected;
    if (!hoverFirst) inspected = null;
    const besideControl = ground.isBesideControl(at);
    const onItemGround = !besideControl && ground.isItemGround(at);
    const landing = { from: at, on: ground.pressedAt(at), onItemGround, besideControl, item, hoverFirst };
    const finger: AimFinger = { role: "aim", id, ...landing, at, waited: false, state: "pending" };
    holds.set(id, finger);
    wait(finger);
    // Stock is bought on the press, so not even a drag may press it.
    if (hoverFirst && item.kind === "shop") inspect(finger);
  }

  /** A right click buys an offer without a question, which no finger shall do by resting there. */
  const isOnOffer = ({ at }: AimFinger) => ground.itemAt(at)?.kind === "shop";

  /** A mouse has one pointer: its left button comes up, or never goes down, before the right one goes down. */
  function secondFingerDown(id: number, first: AimFinger): void {
    const at = ground.rightAim(first.at);
    if (first.state === "pending") send("pointermove", at, first.id);
    else if (first.state === "left") send("pointerup", at, first.id);
    first.state = "released";
    holds.set(id, { role: "second", id, at });
    pressRight(at, id);
  }

  function drag(finger: AimFinger, to: Point): void {
    // One that has waited on item ground is about to hold the right button there.
    const isStill = finger.state === "pending" && (!finger.waited || finger.hoverFirst || finger.onItemGround);
    if (isStill && distance(finger.at, to) <= (finger.item ? SLOP.control : SLOP.ground)) return;
    land(finger);
    finger.at = to;
    send("pointermove", ground.moveAim(to), finger.id);
  }

  /** While a second finger holds the right button, the first one steers it. */
  function steer(first: AimFinger, to: Point): void {
    first.at = to;
    const second = firstOf("second");
    if (!second) return;
    second.at = ground.rightAim(to);
    send("pointermove", second.at, second.id, RIGHT_BUTTON);
  }

  function liftLeft(finger: AimFinger, type: "pointerup" | "pointercancel"): void {
    const aim = finger.state === "pending" ? ground.aim : ground.heldAim;
    land(finger, aim);
    const isDrag = distance(finger.from, finger.at) > (finger.on === "control" ? SLOP.control : 0);
    send(type, isDrag ? ground.moveAim(finger.at) : aim(finger.from), finger.id);
  }

  function liftAim(finger: AimFinger, cancelled: boolean): void {
    const { state, id, item } = finger;
    if (state === "released" || (cancelled && state === "pending")) return;
    if (state === "right") send("pointerup", ground.aim(finger.at), id, RIGHT_BUTTON);
    else if (state === "pending" && finger.hoverFirst) inspect(finger);
    else if (state === "pending" && item?.kind === "belt") useBelt(finger);
    else liftLeft(finger, cancelled ? "pointercancel" : "pointerup");
  }

  function lift(id: number, cancelled: boolean): void {
    const finger = holds.get(id);
    holds.delete(id);
    if (finger?.role === "aim") liftAim(finger, cancelled);
    else if (finger?.role === "second") send("pointerup", finger.at, id, RIGHT_BUTTON);
    else if (finger?.role === "rest") endShift();
  }

  /** Whether a thumb only holds the phone: it landed beside all that can be pressed, and has not gone into the world. */
  const isAtRest = ({ on, at }: AimFinger) => on === "nothing" && ground.pressedAt(at) !== "world";

  /** Such a thumb is no pointer once the other one presses. */
  function leavePointer({ id }: AimFinger): void {
    lift(id, true);
    holds.set(id, { role: "swallowed" });
  }

  return {
    down(id: number, at: Point): void {
      const first = firstOf("aim");
      if (ground.awaitsRespawn()) {
        holds.set(id, { role: "swallowed" });
        output.escape();
      } else if (ground.isRestGround(at)) {
        holds.set(id, { role: "rest" });
        moveShift();
      } else if (firstOf("second") || first?.state === "right" || (first && isOnOffer(first))) {
        holds.set(id, { role: "swallowed" });
      } else if (first && !isAtRest(first)) secondFingerDown(id, first);
      else {
        if (first) leavePointer(first);
        firstFingerDown(id, at);
      }
    },
    move(id: number, to: Point): void {
      const finger = holds.get(id);
      if (finger?.role !== "aim") return;
      if (finger.state === "released" || finger.state === "right") steer(finger, to);
      else drag(finger, to);
    },
    lift,
    /** Lifts every finger as cancelled. */
    callOff(): void {
      for (const id of [...holds.keys()]) lift(id, true);
    },
    /** Sends the presses that have waited long enough. A first tap on an item waits for its lift or a move. */
    flush(): void {
      for (const finger of holds.values()) {
        if (finger.role !== "aim" || finger.state !== "pending" || !finger.waited) continue;
        if (finger.onItemGround) holdRight(finger);
        else if (!finger.hoverFirst || finger.besideControl) land(finger);
      }
    },
    restDown,
    isDown: (id: number): boolean => holds.has(id),
    anyDown: (): boolean => holds.size > 0,
  };
}
