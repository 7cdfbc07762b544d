/** The browser's file chooser, for one file or more. */

/** One element for all choosers: while its chooser is open, another click on it opens none. */
let input: HTMLInputElement | undefined;
let answerLast: (files: File[] | null) => void = () => {};

/**
 * Call it while a key press or a click is handled. Resolves with null when the player cancels, at the latest when he is
 * to choose again: Firefox doesn't say that he has refused to "upload" a folder.
 */
export function chooseFiles({ accept = "", webkitdirectory = false }): Promise<File[] | null> {
  answerLast(null);
  input ??= Object.assign(document.createElement("input"), { type: "file", multiple: true });
  // Without a change there is no event, also when the player chooses the same file again.
  const chooser = Object.assign(input, { accept, webkitdirectory, value: "" });
  return new Promise((resolve) => {
    answerLast = resolve;
    chooser.onchange = () => resolve([...(chooser.files ?? [])]);
    chooser.oncancel = () => resolve(null);
    chooser.click();
  });
}
