/** Writes boot messages and the engine's output to the page's log element and to the console. */

const MOST_LINES = 200;

export function createBootLog(element: { textContent: string | null } | null) {
  const lines: string[] = [];
  return (line: string): void => {
    lines.push(line);
    lines.splice(0, lines.length - MOST_LINES);
    if (element) element.textContent = lines.join("\n");
    console.log(line);
  };
}
