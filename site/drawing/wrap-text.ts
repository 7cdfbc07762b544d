/** Breaks a text into lines. */

export type Measure = (text: string) => number;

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

/** For chat. Unlike `wrapSpaces`, it takes newlines for spaces, and begins a word that is too wide on the current line. */
export function wrapWords(text: string, measure: Measure, width: number): string[] {
  const lines: string[] = [];
  let line = "";
  const joined = (piece: string) => (line === "" ? piece : `${line} ${piece}`);
  const fits = (piece: string) => line === "" || measure(joined(piece)) <= width;

  for (let word of text.match(/\S+/g) ?? []) {
    while (word.length > 1 && measure(word) > width) {
      let cut = 1;
      while (cut < word.length - 1 && measure(joined(word.slice(0, cut + 1))) <= width) cut++;
      if (fits(word.slice(0, cut))) {
        line = joined(word.slice(0, cut));
        word = word.slice(cut);
      }
      lines.push(line);
      line = "";
    }
    if (fits(word)) line = joined(word);
    else {
      lines.push(line);
      line = word;
    }
  }
  return line === "" ? lines : [...lines, line];
}
