/** Breaks a text into lines. */

type Measure = (text: string) => number;

/** Joins as many words to a line as fit. One that is too wide stands alone on its line. */
export function packWords(words: readonly string[], fits: (line: string) => boolean): string[] {
  const lines: string[] = [];
  for (const word of words) {
    const last = lines.at(-1);
    const longer = last ? `${last} ${word}` : word;
    if (last === "" || (last && fits(longer))) lines[lines.length - 1] = longer;
    else lines.push(word);
  }
  return lines;
}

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
