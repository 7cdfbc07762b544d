/** The browser's file chooser, for one file or more. */

/** The browser may drop an input that nothing refers to, and the player's choice with it. */
const open = new Set<HTMLInputElement>();

/** Call it while a key press or a click is handled. Resolves with null when the player cancels. */
export function chooseFiles(
  kind: Partial<Pick<HTMLInputElement, "accept" | "webkitdirectory">>,
): Promise<File[] | null> {
  const input = Object.assign(document.createElement("input"), { type: "file", multiple: true, ...kind });
  open.add(input);
  return new Promise((resolve) => {
    function answer(files: File[] | null): void {
      open.delete(input);
      resolve(files);
    }
    input.onchange = () => answer([...(input.files ?? [])]);
    input.oncancel = () => answer(null);
    input.click();
  });
}
