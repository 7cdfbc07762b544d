/** The stages of a conversation outside a shop: a spoken line, the menu, and the hire window. */

import { getOrCreate } from "../lib/memo.ts";
import { LEFT_BUTTON, RIGHT_BUTTON } from "../lib/mouse-buttons.ts";
import { createHireWindow } from "./menu/hire-window.ts";
import { createNpcMenu, type NpcMenu } from "./menu/menu-box.ts";
import type { NpcMenuEntry } from "./menu/menu-entries.ts";
import type { StageFactory } from "./stage.ts";

/** Takes every press; Escape dismisses the line and not the conversation. One that has been read and heard goes by itself. */
export const speechStage: StageFactory = ({ npc, speech, now }, view) => {
  const line = speech.show(view.speech[0]!, now());
  /** A line that was heard in place of being read doesn't show up once its voice has ended. */
  let wasHidden = false;
  function dismiss(): true {
    if (line.mayDismiss(now())) npc().dismissSpeech();
    return true;
  }
  return {
    draw({ ctx, voicePlays, hideSpeech }) {
      wasHidden ||= hideSpeech;
      const isOver = wasHidden || line.draw(ctx, now());
      if (isOver && !voicePlays) npc().dismissSpeech();
    },
    controlAt: () => `line ${view.speech[0]}`,
    press: (_point, button) => (button !== LEFT_BUTTON && button !== RIGHT_BUTTON) || dismiss(),
    escape: dismiss,
  };
};

/** By their rows, so that the Talk box keeps its selection while a line is spoken. */
const menus = new WeakMap<readonly NpcMenuEntry[], NpcMenu>();

/** A row acts when it is pressed and released; a press outside the menu ends the conversation. */
export const menuStage: StageFactory = ({ npc, art, string, nameOf }, { classId, entries }) => {
  const rows = entries ?? [];
  const menu = getOrCreate(menus, rows, () => createNpcMenu(art, string, { head: [nameOf(classId)], entries: rows }));
  return {
    menu,
    draw: menu.draw,
    hover: (point) => menu.hover(...point),
    controlAt: (point) => menu.nameAt(...point),
    press(point) {
      if (menu.outside(...point)) return npc().end();
      menu.hover(...point);
      return true;
    },
    click(point) {
      const entry = menu.entryAt(...point);
      if (entry) npc().choose(entry);
    },
    targets: () => ({ menu: menu.targets() }),
  };
};

/** Takes every press. Cancel acts at once, an offer on its release. */
export const hireStage: StageFactory = ({ npc, art, string, canvas, gold }, { offers }) => {
  const list = createHireWindow(art, string, offers);
  return {
    draw: ({ ctx, act }) => list.draw(ctx, act, gold()),
    hover: (point) => list.hover(point, canvas),
    scroll(rows) {
      list.scroll(rows);
      return true;
    },
    press(point) {
      if (list.hireAt(point, canvas) === "cancel") return npc().end();
      list.pressArrow(point, canvas);
      return true;
    },
    click(point) {
      const offer = list.hireAt(point, canvas);
      if (offer && offer !== "cancel") npc().hire(offer.mercName);
    },
    controlAt: (point) => list.controlAt(point, canvas),
    targets: () => ({ hire: list.targets(canvas) }),
  };
};
