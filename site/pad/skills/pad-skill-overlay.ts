/** Shows the skill buttons' hint, the skill wheel and the panel list over the canvas. */
import { setOverlayText } from "../../drawing/overlay-text.ts";
import { addElement, addOverlay } from "../overlay-elements.ts";
import type { SkillPlay, SkillUi } from "./pad-skill-play.ts";
import { actionLabel, PANELS } from "./pad-skill-sheet.ts";
import { pageStart, WHEEL_SHOWN, wedgeCenter } from "./wheel-geometry.ts";

/** In percent of the viewport. */
const WHEEL_RADIUS = { x: 22, y: 28 };

type NameOf = (skill: number) => string;

/** The entries on the page that holds index `at`, each with the direction of its wedge. */
export function wheelEntries(ids: readonly number[], at: number, nameOf: NameOf) {
  const start = pageStart(at);
  return ids.slice(start, start + WHEEL_SHOWN).map((id, i, page) => {
    const angle = wedgeCenter(i, page.length);
    const label = id < 0 ? actionLabel(id) : nameOf(id) || `Skill ${id}`;
    return { id, label, on: start + i === at, x: Math.cos(angle), y: Math.sin(angle) };
  });
}

function drawWheel(
  wheel: HTMLElement,
  { actions, feedback, at }: SkillUi,
  ids: readonly number[],
  nameOf: NameOf,
): void {
  wheel.replaceChildren();
  const tab = actions ? "Actions" : "Skills";
  setOverlayText(addElement(wheel, "pad-wheel-title"), feedback ? `${tab} - ${feedback}` : tab);
  for (const { label, on, x, y } of wheelEntries(ids, at, nameOf)) {
    const cell = addElement(wheel, on ? "pad-cell on" : "pad-cell");
    cell.style.left = `${50 + WHEEL_RADIUS.x * x}%`;
    cell.style.top = `${50 + WHEEL_RADIUS.y * y}%`;
    setOverlayText(cell, label);
  }
}

const stripText = (at: number): string => PANELS.map(({ label }, i) => (i === at ? `[${label}]` : label)).join("  ");

export function createSkillOverlay(viewport: HTMLElement) {
  const hint = addOverlay(viewport, "pad-hint");
  const wheel = addOverlay(viewport, "pad-wheel");
  const strip = addOverlay(viewport, "pad-strip");
  /** What is shown, as text: the page is only touched when it changes. */
  let shown = "";

  return {
    render({ ui, uiMode }: SkillPlay, ids: readonly number[], nameOf: NameOf): void {
      const signature = JSON.stringify([ui, ids]);
      if (signature === shown) return;
      shown = signature;
      hint.hidden = uiMode !== "none" || ui.hint === "";
      wheel.hidden = uiMode !== "wheel";
      strip.hidden = uiMode !== "strip";
      if (!hint.hidden) setOverlayText(hint, ui.hint);
      if (!wheel.hidden) drawWheel(wheel, ui, ids, nameOf);
      if (!strip.hidden) setOverlayText(strip, stripText(ui.strip));
    },
    hide(): void {
      for (const layer of [hint, wheel, strip]) layer.hidden = true;
      shown = "";
    },
  };
}
