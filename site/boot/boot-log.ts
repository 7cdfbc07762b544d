/** Writes boot messages and the engine's output to the page's log element and to the console. */

const MOST_LINES = 200;

export function createBootLog(element: { textContent: string | null } | null) {
  const lines: string[] = [];
  let isShown = true;
  function show(): void {
    isShown = true;
    if (element) element.textContent = lines.join("\n");
  }
  return (line: string): void => {
    lines.push(line);
    lines.splice(0, lines.length - MOST_LINES);
    console.log(line);
    // An engine may print hundreds of lines in one call.
    if (isShown) queueMicrotask(show);
    isShown = false;
  };
}
