/**
 * Text entry on a phone. The on-screen keyboard opens only for a focused text field, so an invisible input holds a
 * copy of the text box drawn on the canvas, and each change of the copy is passed on as key presses.
 */

/** Some keyboards report one Enter twice, as a key and as a line break, this close together. */
const SAME_ENTER_MS = 100;
const LINE_BREAKS: readonly string[] = ["insertLineBreak", "insertParagraph"];
/** With a smaller font, some browsers zoom the page on focus. */
const HIDDEN_STYLE = "position:fixed;left:0;bottom:0;width:1px;height:1px;opacity:0;border:0;padding:0;font-size:16px";
/** From where a finger taps a text box to below its lower edge. */
const BELOW_BOX = 12;

export interface TouchTextEntryOptions {
  readonly documentObject: Pick<Document, "createElement" | "body" | "activeElement">;
  typeKey(code: string, key: string): void;
  /** The text of the box that is being edited; null when there is none. */
  getValue(): string | null;
  isSecret?(): boolean;
  /** The text with a word that the keyboard is still building, whose keys follow when it is done; null from then on. */
  onCompose?(text: string | null): void;
  /** The box takes only digits. */
  readonly digits?: true;
  onChange?(): void;
  onBlur?(): void;
}

export interface TouchTextEntry {
  /**
   * Raises the keyboard, which browsers allow only inside a user gesture. False when no box takes text. The browser
   * moves the input out from under the keyboard, and with it the box that was tapped at this height of the window.
   */
  open(clientY?: number): boolean;
  close(): void;
  /** A key may change the text, or move the focus to a password box, while the keyboard is up. */
  follow(): void;
  /** Null before the first `open`. */
  readonly element: HTMLInputElement | null;
}

export const isEnterKey = ({ key, code }: Pick<KeyboardEvent, "key" | "code">): boolean =>
  key === "Enter" || code === "Enter" || code === "NumpadEnter";

export function createTouchTextEntry(options: TouchTextEntryOptions): TouchTextEntry {
  const { documentObject, typeKey, getValue } = options;
  let element: HTMLInputElement | null = null;
  let last = "";
  let composing = false;
  let enterAt = Number.NEGATIVE_INFINITY;

  /** The screen decides what it takes, so the input is set back to the screen's text after each edit. */
  function showScreenText(input: HTMLInputElement): void {
    last = getValue() ?? "";
    input.value = last;
    options.onChange?.();
  }

  function sendEdit(input: HTMLInputElement): void {
    composing = false;
    options.onCompose?.(null);
    const [before, after] = [[...last], [...input.value]];
    let same = 0;
    while (same < before.length && before[same] === after[same]) same++;
    for (let i = same; i < before.length; i++) typeKey("Backspace", "Backspace");
    for (const character of after.slice(same)) typeKey("", character);
    showScreenText(input);
  }

  function sendEnter(input: HTMLInputElement, timeStamp = 0): void {
    enterAt = timeStamp;
    if (composing) sendEdit(input);
    typeKey("Enter", "Enter");
    showScreenText(input);
  }

  function createInput(): HTMLInputElement {
    const input = documentObject.createElement("input");
    Object.assign(input, { autocomplete: "off", autocapitalize: "off", spellcheck: false });
    if (options.digits) input.inputMode = "numeric";
    input.setAttribute("enterkeyhint", "send");
    input.setAttribute("aria-label", "chat");
    input.style.cssText = HIDDEN_STYLE;
    input.addEventListener("compositionstart", () => {
      composing = true;
    });
    input.addEventListener("compositionend", () => sendEdit(input));
    input.addEventListener("input", () => {
      // A password manager may fill the input long after the login, when the next box is the chat's.
      if (input.type === "password" && !options.isSecret?.()) showScreenText(input);
      else if (composing) options.onCompose?.(input.value);
      else sendEdit(input);
    });
    input.addEventListener("keydown", (event) => {
      if (!isEnterKey(event)) return;
      event.preventDefault();
      // The page would take the same key for a second Enter.
      event.stopPropagation();
      sendEnter(input, event.timeStamp);
    });
    input.addEventListener("beforeinput", (event) => {
      if (!LINE_BREAKS.includes(event.inputType)) return;
      event.preventDefault();
      if (Math.abs(event.timeStamp - enterAt) > SAME_ENTER_MS) sendEnter(input, event.timeStamp);
    });
    input.addEventListener("blur", () => {
      if (composing) sendEdit(input);
      // A password must not stay behind in the page.
      if (input.type === "password") input.value = last = "";
      options.onBlur?.();
    });
    documentObject.body.appendChild(input);
    return input;
  }

  function open(clientY?: number): boolean {
    const text = getValue();
    if (text === null) return false;
    element ??= createInput();
    if (clientY !== undefined) element.style.top = `${clientY + BELOW_BOX}px`;
    element.type = options.isSecret?.() ? "password" : "text";
    element.value = last = text;
    element.focus();
    return true;
  }

  const isUp = () => element !== null && documentObject.activeElement === element;

  return {
    open,
    close() {
      if (isUp()) element?.blur();
    },
    follow() {
      if (isUp()) open();
    },
    get element() {
      return element;
    },
  };
}
