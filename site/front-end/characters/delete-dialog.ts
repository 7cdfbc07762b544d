/** Draws the delete confirmation, or the notice that takes its place, over character selection. */
import { FRONTEND } from "../../drawing/frontend-files.ts";
import { type Box, SCENE } from "../../lib/scene.ts";
import { buttonArt, drawButton, type SceneKit, VEIL } from "../scene-kit.ts";
import type { DeleteConfirmFlow } from "./delete-confirm-flow.ts";
import { DELETE_LAYOUT, DELETE_STRINGS, type DialogLine, layoutLines } from "./delete-dialog-layout.ts";
import { SELECT_ASSETS } from "./select-assets.ts";

export type DialogToken = "delete-no" | "delete-yes" | "notice-ok";

interface DialogButton {
  readonly token: DialogToken;
  readonly label: string;
  readonly box: Box;
}

/** One of the two popups as it is shown. */
export interface Popup {
  readonly box: Box;
  readonly buttons: readonly DialogButton[];
  readonly lines: readonly DialogLine[];
  draw(held: string | null): void;
}

export const DIALOG_FONTS = Object.freeze({ text: FRONTEND.versionFont, label: FRONTEND.smallFont });

/** From a button's lower edge up to its label's bottom row. */
const LABEL_RISE = 10;

/** Returns a function that gives the popup that is up in a state of the flow, or null. */
export function createDeleteDialog(
  kit: SceneKit,
  string: (index: number) => string,
): (flow: DeleteConfirmFlow) => Popup | null {
  const { context } = kit;
  const textFont = kit.font(DIALOG_FONTS.text, 0, "units");
  const labelFont = kit.labelFont(DIALOG_FONTS.label, "sky");
  const button = buttonArt(kit.cels(SELECT_ASSETS.okCancel, "units"), 1);
  const panelOf = (path: string) => {
    const halves = kit.cels(path, "fechar").slice(0, 2);
    return buttonArt(halves, Math.max(halves.length, 1));
  };
  const panels = { question: panelOf(SELECT_ASSETS.popup), notice: panelOf(SELECT_ASSETS.noticePopup) };

  const buttonAt = (token: DialogToken, label: string, { x, y }: Pick<Box, "x" | "y">): DialogButton => ({
    token,
    label,
    box: { x, y, width: button.width, height: button.height },
  });

  const linesOf = (text: string) => layoutLines(text, (line) => textFont.measure(line), textFont.lineHeight);

  function popup(kind: keyof typeof panels, at: Pick<Box, "x" | "y">, text: string, buttons: DialogButton[]): Popup {
    const panel = panels[kind];
    const lines = linesOf(text);
    return {
      box: { ...at, width: panel.width, height: panel.height },
      buttons,
      lines,
      draw(held) {
        context.fillStyle = VEIL;
        context.fillRect(0, 0, SCENE.width, SCENE.height);
        drawButton(context, panel, false, at.x, at.y);
        for (const { token, label, box } of buttons) {
          drawButton(context, button, token === held, box.x, box.y);
          const pen = box.x + Math.trunc((box.width - labelFont.measure(label)) / 2);
          labelFont.drawAnchored(context, label, pen, box.y + box.height - LABEL_RISE);
        }
        for (const line of lines) textFont.drawAnchored(context, line.text, line.x, line.anchor);
      },
    };
  }

  const question = string(DELETE_STRINGS.question) || "Delete this character?";
  const answers = [
    buttonAt("delete-no", string(DELETE_STRINGS.no) || "NO", DELETE_LAYOUT.no),
    buttonAt("delete-yes", string(DELETE_STRINGS.yes) || "YES", DELETE_LAYOUT.yes),
  ];

  /** The hero's name stands above the question, unless it would push the question's end out of the box. */
  function questionAbout(name: string): string {
    const named = `${name}\n${question}`;
    return linesOf(named).length > linesOf(question).length ? named : question;
  }

  function noticeOf(index: number): Popup {
    const { notice, noticeOk } = DELETE_LAYOUT;
    return popup("notice", { x: notice.x, y: notice.below - panels.notice.height }, string(index), [
      buttonAt("notice-ok", string(DELETE_STRINGS.ok) || "OK", { x: noticeOk.x, y: noticeOk.below - button.height }),
    ]);
  }

  return ({ name, notice }) => {
    if (notice) return noticeOf(notice);
    return name ? popup("question", DELETE_LAYOUT.popup, questionAbout(name), answers) : null;
  };
}
