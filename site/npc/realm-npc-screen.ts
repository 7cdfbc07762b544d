/**
 * The open conversation on screen. Each of its modes has a stage, which draws it and says what a press means. A
 * question lies over the stage and takes all input until it is answered.
 */
import type { Point } from "../lib/scene.ts";
import { isShop, type NpcMode, type RealmNpcView } from "./conversation.ts";
import { createNpcMenu, type NpcMenu } from "./menu/menu-box.ts";
import { refusalNotice } from "./shop/questions.ts";
import { shopStage } from "./shop/shop-stage.ts";
import { hireStage, menuStage, speechStage } from "./speech-menu-hire-stages.ts";
import type { NpcScreenOptions, Question, Stage, StageFactory, StageFrame } from "./stage.ts";

const STAGES: Readonly<Record<NpcMode, StageFactory>> = {
  speech: speechStage,
  menu: menuStage,
  talk: menuStage,
  trade: shopStage,
  gamble: shopStage,
  hire: hireStage,
};

/** Whether one stage can show both views. A list that has changed is a new array. */
const isSameStage = (a: RealmNpcView, b: RealmNpcView) =>
  a.mode === b.mode && a.entries === b.entries && a.speech === b.speech && (a.mode !== "hire" || a.offers === b.offers);

export type RealmNpcScreen = ReturnType<typeof createRealmNpcScreen>;

/** The input operations return whether they took the event. */
export function createRealmNpcScreen(options: NpcScreenOptions) {
  const { npc, art, string } = options;
  let shown: { readonly view: RealmNpcView; readonly stage: Stage } | null = null;
  let question: (Question & { readonly box: NpcMenu }) | null = null;

  function ask(asked: Question): boolean {
    if (question) return false;
    question = { ...asked, box: createNpcMenu(art, string, { ...asked, coversText: true }) };
    return true;
  }

  /** Catches up with the conversation, which packets change between any two calls. */
  function currentStage(): Stage | null {
    const view = npc().view();
    if (!view || !shown || !isSameStage(view, shown.view)) {
      question = null;
      shown = view && { view, stage: STAGES[view.mode](options, view, ask) };
    }
    if (view?.refusal && !question) {
      const dismiss = () => npc().dismissRefusal();
      ask({ ...refusalNotice(string, view.refusal), yes: dismiss, no: dismiss });
    }
    return shown?.stage ?? null;
  }

  function answer(choice: "yes" | "no"): boolean {
    const asked = question;
    question = null;
    asked?.[choice]?.();
    return asked !== null;
  }

  function pressQuestion(box: NpcMenu, point: Point): true {
    const action = box.entryAt(...point)?.action;
    if (action === "no" || box.outside(...point)) answer("no");
    else if (action) answer("yes");
    return true;
  }

  return {
    /** Drops the stage and its question. */
    reset(): void {
      shown = null;
      question = null;
    },
    draw(frame: StageFrame): void {
      const stage = currentStage();
      const pointer = question ? null : frame.pointer;
      // A menu opens and a list scrolls under a pointer that rests: what is lit is what a click takes.
      if (pointer && stage?.hover && stage.controlAt(pointer) !== null) stage.hover(pointer);
      stage?.draw({ ...frame, pointer });
    },
    /** Draws what lies over the inventory too: a question, or else the shop's tooltips. */
    drawOverlay(frame: StageFrame): void {
      const stage = currentStage();
      if (!question) stage?.drawOverlay?.(frame);
      else question.box.draw(frame);
    },
    pointerDown(point: Point, button: number): boolean {
      const stage = currentStage();
      return question ? pressQuestion(question.box, point) : (stage?.press(point, button) ?? false);
    },
    /** A press was released on the same control, by the name that `controlAt` gives it. */
    click: (point: Point): void => currentStage()?.click?.(point),
    hover(point: Point): void {
      const stage = currentStage();
      if (!question) stage?.hover?.(point);
    },
    scroll: (rows: number): boolean => currentStage()?.scroll?.(rows) ?? false,
    enter: (): boolean => currentStage() !== null && answer("yes"),
    escape(): boolean {
      const stage = currentStage();
      return stage !== null && (answer("no") || (stage.escape?.() ?? npc().end()));
    },
    /** Opens a question in a shop, unless one is up. */
    ask: (asked: Question): boolean => currentStage() !== null && isShop(npc().view()) && ask(asked),
    /** The stage's and the question's controls by group, as canvas points. */
    targets: () => ({ ...currentStage()?.targets?.(), ...(question && { confirm: question.box.targets() }) }),
    /** The menu or the question that takes presses now. */
    box(): NpcMenu | null {
      const stage = currentStage();
      return question?.box ?? stage?.menu ?? null;
    },
    controlAt(point: Point): string | number | null {
      const stage = currentStage();
      return question ? question.box.nameAt(...point) : (stage?.controlAt(point) ?? null);
    },
    offerAt: (point: Point): number => currentStage()?.offerAt?.(point) ?? 0,
    get confirmOpen(): boolean {
      return currentStage() !== null && question !== null;
    },
  };
}
