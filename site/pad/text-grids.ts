/** The grids of characters that stand in for a keyboard while a name, an amount of gold or a chat line is typed. */
import { setOverlayText } from "../drawing/overlay-text.ts";
import { EXIT_BUTTON } from "../front-end/creation/creation-painter.ts";
import { CHAT_BAR } from "../hud/messages/message-log.ts";
import { type ShellProbes, tapKey } from "../input/input-common.ts";
import { clamp } from "../lib/numbers.ts";
import { type Box, toCanvas } from "../lib/scene.ts";
import { type CanvasSize, canvasCentre } from "../panel-basics/hud-origin.ts";
import { BUTTON } from "./buttons.ts";
import { addElement, addOverlay } from "./overlay-elements.ts";
import { hintLine, type PadLayout } from "./pad-button-names.ts";
import type { PadInput } from "./pad-input.ts";

/** A row of a text grid: a string of one-character cells, or a list of cells. */
type GridRow = string | readonly string[];
type KeyStroke = readonly [code: string, keyName: string];

const CHAT_ROWS: readonly GridRow[] = [
  "abcdefghij",
  "klmnopqrst",
  "uvwxyz0123",
  "456789.,'!",
  "?-:;()/ @#",
  ["DEL", "OK"],
];

const PUNCTUATION_CODES: Readonly<Record<string, string>> = {
  " ": "Space",
  ".": "Period",
  ",": "Comma",
  "'": "Quote",
  "-": "Minus",
  _: "Minus",
  ";": "Semicolon",
  "/": "Slash",
};

/** The key that a cell of any text grid stands for. */
export function cellCode(label: string): KeyStroke {
  if (label === "DEL") return ["Backspace", "Backspace"];
  if (label === "OK") return ["Enter", "Enter"];
  if (/[a-z]/i.test(label)) return [`Key${label.toUpperCase()}`, label];
  if (/\d/.test(label)) return [`Digit${label}`, label];
  return [PUNCTUATION_CODES[label] ?? "Unidentified", label];
}

interface Field {
  readonly rows: readonly GridRow[];
  /** In shares of the canvas. */
  readonly width: number;
  readonly height: number;
  /** The canvas row above which the grid ends, so that the typed text and the buttons beside it can be seen. */
  endsAbove(canvas: CanvasSize): number;
  isUp(shell: ShellProbes): boolean;
}

export const goldDialogOf = (shell?: ShellProbes) => shell?.stashEvidence.gold.drawn?.modal ?? null;

/** Of two that are up, the first takes the buttons. */
export const FIELDS = {
  gold: {
    rows: ["123", "456", "789", ["DEL", "0", "OK"]],
    width: 0.26,
    height: 0.3,
    endsAbove: ({ height }) => height,
    isUp: (shell) => shell.screen === "game" && goldDialogOf(shell) !== null,
  },
  chat: {
    rows: CHAT_ROWS,
    width: 0.45,
    height: 0.38,
    endsAbove: ({ width, height }) => canvasCentre({ x: 0, y: CHAT_BAR.box[1], width: 0, height: 0 }, width, height)[1],
    // The line stays open under an act's film. Configure Controls would bind the letters.
    isUp: (shell) => shell.screen === "game" && shell.chatOpen && !shell.configureControls?.open,
  },
  name: {
    rows: ["ABCDEFG", "HIJKLMN", "OPQRSTU", "VWXYZ-_", ["DEL", "OK"]],
    width: 0.36,
    height: 0.36,
    endsAbove: ({ width, height }) => toCanvas(0, EXIT_BUTTON.y, width, height)[1],
    isUp({ screen, charCreateEvidence: hero }) {
      return screen === "create" && Boolean(hero.chosen) && !hero.popup;
    },
  },
} as const satisfies Record<string, Field>;

const MARGIN = 0.005;

/** Where the grid lies, in shares of the canvas: at the left, above what must be seen. */
export function gridBox({ width, height, endsAbove }: Field, canvas: CanvasSize): Box {
  return { x: MARGIN, y: endsAbove(canvas) / canvas.height - MARGIN - height, width, height };
}

const HINTS = [
  [BUTTON.A, "Select"],
  [BUTTON.B, "Delete"],
  [BUTTON.Y, "Hide"],
] as const;
const MIN_FONT_PX = 9;
const FONT_SHARE_OF_ROW = 0.3;

export interface GridPlace {
  readonly row: number;
  readonly col: number;
}

/** Stops at the edges; a step into a shorter row lands on its last cell. */
export function movePlace(rows: readonly GridRow[], from: GridPlace, dx: number, dy: number): GridPlace {
  const within = (index: number, { length }: ArrayLike<unknown>) => clamp(index, 0, length - 1);
  const row = within(from.row + dy, rows);
  return { row, col: within(from.col + dx, rows[row]!) };
}

export type TextGrid = ReturnType<typeof createTextGrid>;

export function createTextGrid(viewport: HTMLElement, name: keyof typeof FIELDS) {
  const field: Field = FIELDS[name];
  const { rows, isUp } = field;
  const container = Object.assign(addOverlay(viewport, "pad-keys"), { id: `controller-${name}-keys` });
  const cells = rows.flatMap((labels, row) => {
    const line = addElement(container, "pad-keys-row");
    line.style.gridTemplateColumns = `repeat(${rows[0]!.length}, minmax(0, 1fr))`;
    return [...labels].map((label, col) => ({ label, row, col, element: addElement(line, "pad-cell") }));
  });
  const hint = addElement(container, "pad-keys-hint");
  let current = cells[0]!;
  let up = false;
  /** The player has put the grid away to reach what lies under it. */
  let hidden = false;
  const isShown = () => up && !hidden;

  return {
    isShown,
    /** Returns whether the field is up. A grid that was put away comes back the next time its field opens. */
    follow(shell: ShellProbes | undefined): boolean {
      up = shell !== undefined && isUp(shell);
      hidden &&= up;
      return up;
    },
    toggle(): void {
      hidden = !hidden;
    },
    move(dx: number, dy: number): void {
      const { row, col } = movePlace(rows, current, dx, dy);
      current = cells.find((cell) => cell.row === row && cell.col === col) ?? current;
    },
    type(input: PadInput): void {
      if (input.edge(BUTTON.A)) tapKey(...cellCode(current.label));
      if (input.edge(BUTTON.B)) tapKey(...cellCode("DEL"));
    },
    hide(): void {
      up = false;
      container.hidden = true;
    },
    render(canvas: HTMLCanvasElement, layout: PadLayout): void {
      container.hidden = !isShown();
      if (container.hidden) return;
      const box = gridBox(field, canvas);
      const { offsetLeft, offsetTop, offsetWidth, offsetHeight } = canvas;
      const px = (length: number) => `${Math.round(length)}px`;
      Object.assign(container.style, {
        left: px(offsetLeft + box.x * offsetWidth),
        top: px(offsetTop + box.y * offsetHeight),
        width: px(box.width * offsetWidth),
        height: px(box.height * offsetHeight),
        fontSize: px(Math.max(MIN_FONT_PX, (FONT_SHARE_OF_ROW * box.height * offsetHeight) / rows.length)),
      });
      // Lettered only now, so that a page without a pad never pays for it.
      for (const cell of cells) {
        setOverlayText(cell.element, cell.label);
        cell.element.classList.toggle("on", cell === current);
      }
      setOverlayText(hint, hintLine(layout, HINTS));
    },
    get evidence() {
      const { row, col, label } = current;
      return { visible: isShown(), index: cells.indexOf(current), row, col, label, rows: rows.map((row) => [...row]) };
    },
  };
}
