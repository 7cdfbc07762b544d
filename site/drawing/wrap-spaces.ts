/** Breaks a text into lines for the boxes of the front end. */

type Measure = (text: string) => number;

/** Splits at newlines and packs words into lines no wider than `width`. A word that is too wide is cut. */
export function wrapSpaces(text: string, width: number, measure: Measure): string[] {
  return text === "" ? [] : text.split("\n").flatMap((paragraph) => wrapParagraph(paragraph, width, measure));
}

function wrapParagraph(paragraph: string, width: number, measure: Measure): string[] {
  const lines: string[] = [];
  let line = "";
  for (const word of paragraph.split(" ").filter(Boolean)) {
    if (line !== "" && measure(`${line} ${word}`) <= width) {
      line += ` ${word}`;
      continue;
    }
    if (line !== "") lines.push(line);
    line = word;
    while (line.length > 1 && measure(line) > width) {
      let fits = 1;
      while (measure(line.slice(0, fits + 1)) <= width) fits++;
      lines.push(line.slice(0, fits));
      line = line.slice(fits);
    }
  }
  return [...lines, line];
}
