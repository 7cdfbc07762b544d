/**
 * A phone shows its keyboard only for a text field, so an invisible one lies over the name box of character creation.
 * Its changes are passed on as key presses, because the key events of a phone's keyboard are unreliable.
 */
import { MAX_NAME_LENGTH } from "../engine/names.ts";
import { type ShellProbes, tapKey } from "../input/input-common.ts";

const POLL_MS = 200;
const STYLE_ID = "q9-touch-style";
/** The overlay's class from the first touch on. */
export const REVEALED_CLASS = "q9-touch-on";

// With a smaller font a phone's browser would zoom in on the focused field.
const STYLE = `
#touch-overlay { position: absolute; inset: 0; pointer-events: none; }
#touch-overlay .q9-touch-hit { pointer-events: none; }
#touch-overlay.${REVEALED_CLASS} .q9-touch-hit { pointer-events: auto; }
#q9-touch-name {
  position: absolute; left: 39.75%; top: 82.2%; width: 27.5%; height: 5.2%; box-sizing: border-box;
  margin: 0; padding: 0; border: 0; outline: 0; font-size: 16px;
  background: transparent; color: transparent; caret-color: transparent; touch-action: none;
}`;

export function injectStyle(documentObject: Document): void {
  if (documentObject.getElementById(STYLE_ID)) return;
  documentObject.head.append(
    Object.assign(documentObject.createElement("style"), { id: STYLE_ID, textContent: STYLE }),
  );
}

/** Presses the keys that turn one value into the other. A word that was corrected is typed again from its start. */
export function forwardNameDiff(oldValue: string, newValue: string): void {
  const kept = [oldValue, newValue].find((start) => oldValue.startsWith(start) && newValue.startsWith(start)) ?? "";
  for (let length = oldValue.length; length > kept.length; length--) tapKey("Backspace", "Backspace");
  for (const character of newValue.slice(kept.length)) tapKey("", character);
}

export function createNameBox(canvas: HTMLCanvasElement, overlay: HTMLElement, windowObject: Window): HTMLInputElement {
  const field = Object.assign(overlay.ownerDocument.createElement("input"), {
    type: "text",
    id: "q9-touch-name",
    className: "q9-touch-hit",
    autocomplete: "off",
    autocapitalize: "off",
    spellcheck: false,
    maxLength: MAX_NAME_LENGTH,
    hidden: true,
  });
  let prevValue = "";
  let composing = false;

  /** Drops what the screen refused, or the next Backspace would delete a real letter. */
  function showTakenName(): void {
    // A new value would cancel the word that the keyboard is building.
    if (composing) return;
    const name = windowObject.__q9Shell?.charCreateEvidence.name;
    if (name !== undefined && name !== field.value) field.value = name;
    prevValue = field.value;
  }

  function placeNameBox(shell: ShellProbes): void {
    const box = shell.uiTargets().create?.name;
    if (!box || !(canvas.width > 0 && canvas.height > 0)) return;
    const [x, y, width, height] = box;
    const percent = (length: number, whole: number) => `${((100 * length) / whole).toFixed(3)}%`;
    Object.assign(field.style, {
      left: percent(x, canvas.width),
      top: percent(y, canvas.height),
      width: percent(width, canvas.width),
      height: percent(height, canvas.height),
    });
  }

  function poll(): void {
    const shell = windowObject.__q9Shell;
    if (overlay.classList.contains(REVEALED_CLASS) && shell?.screen === "create" && shell.charCreateEvidence.chosen) {
      placeNameBox(shell);
      if (field.hidden) Object.assign(field, { hidden: false, value: "" });
      showTakenName();
    } else if (!field.hidden) {
      field.hidden = true;
      field.blur();
    }
  }

  field.addEventListener("compositionstart", () => (composing = true));
  field.addEventListener("compositionend", () => {
    composing = false;
    showTakenName();
  });
  field.addEventListener("input", () => {
    const oldValue = prevValue;
    prevValue = field.value;
    forwardNameDiff(oldValue, prevValue);
    showTakenName();
  });
  field.addEventListener("keyup", showTakenName);
  field.addEventListener("keydown", (event) => {
    if (event.key !== "Enter") return;
    // The forwarded Enter starts the game; the real one would then open the chat bar.
    tapKey("Enter", "Enter");
    event.preventDefault();
    event.stopPropagation();
    field.blur();
  });
  field.addEventListener("pointerdown", () => field.focus());
  // The screen's caret is always behind the name, but a tap has put the field's where the finger was.
  field.addEventListener("click", () => field.setSelectionRange(MAX_NAME_LENGTH, MAX_NAME_LENGTH));

  overlay.append(field);
  windowObject.setInterval(poll, POLL_MS);
  return field;
}
