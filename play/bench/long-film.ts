/** Makes the sample's film archive with a first film of any length and rate, by repeating frames. No large file is kept. */
import { FILM_RATE, writeFilm } from "../../sample/writers/film.ts";
import { FILM_SOUND_KIND, SAMPLES_A_FRAME } from "../../sample/writers/film-sound.ts";
import { BOOT_MOVIES } from "../../site/files/boot-movies.ts";
import { buildMpq } from "../../site/files/mpq-build.ts";
import { BLOCK_TABLE_KEY, decrypt, ENTRY_BYTES, ENTRY_WORDS, encrypt, MPQ_HEADER } from "../../site/files/mpq-index.ts";
import { readFilmLayout } from "../../site/formats/film/header.ts";
import { CINEMATICS } from "../../site/front-end/films/cinematics-screen.ts";
import { joinBytes, viewOf } from "../../site/lib/record.ts";
import { sampleFiles } from "./sample-files.ts";

export interface LongFilm {
  readonly seconds: number;
  /** The film's rate; its frames are filled up to it with bytes that the decoder passes over. */
  readonly megabits: number;
}

const asBlob = (bytes: Uint8Array) => new Blob([bytes as Uint8Array<ArrayBuffer>]);

/** The archive `q9video.mpq`, where the long film opens the page and is the first one of the film menu. */
export async function longFilmArchive({ seconds, megabits }: LongFilm): Promise<Blob> {
  const [first, second] = BOOT_MOVIES.map(({ path }) => path) as [string, string];
  const film = await lengthen(clockFilm(), seconds, megabits);
  const nextFilm = sampleFiles(/\\Vrelholt640x480\.bik$/i)[0]!;
  const inMenu = CINEMATICS[0]!.path;
  const archive = buildMpq([
    { name: first, data: new Uint8Array() },
    { name: inMenu, data: new Uint8Array() },
    { name: second, data: nextFilm },
    { name: "(listfile)", data: new TextEncoder().encode([first, inMenu, second, ""].join("\r\n")) },
  ]);
  // The long film lies behind all else.
  const { blockOffset, blockCount } = MPQ_HEADER.read(viewOf(archive));
  const blocks = new Uint32Array(archive.slice(blockOffset, blockOffset + blockCount * ENTRY_BYTES).buffer);
  decrypt(blocks, BLOCK_TABLE_KEY);
  for (const i of [0, 1]) blocks.set([archive.length, film.size, film.size], i * ENTRY_WORDS);
  encrypt(blocks, BLOCK_TABLE_KEY);
  archive.set(new Uint8Array(blocks.buffer), blockOffset);
  return new Blob([asBlob(archive), film]);
}

/** Repeats a film until it lasts so long. It begins with a key frame, and its sound ends with its pictures. */
async function lengthen(film: Uint8Array, seconds: number, megabits: number): Promise<Blob> {
  const layout = (await readFilmLayout(asBlob(film)))!;
  const starts = layout.starts;
  // A frame begins at an even byte.
  const frameSize = 2 * Math.round((megabits * 1e6) / 16 / FILM_RATE);
  const frames = starts.slice(1).map((end, i) => {
    const frame = film.subarray(starts[i], end);
    return joinBytes([frame, new Uint8Array(Math.max(0, frameSize - frame.length))]);
  });
  const rounds = Math.ceil((seconds * FILM_RATE) / frames.length);
  const count = rounds * frames.length;

  const tableAt = starts[0]! - 4 * starts.length;
  const head = new Uint8Array(tableAt + 4 * (count + 1));
  head.set(film.subarray(0, tableAt));
  const view = viewOf(head);
  let at = head.length;
  for (let i = 0; i <= count; i++) {
    view.setUint32(tableAt + 4 * i, at, true);
    at += frames[i % frames.length]!.length;
  }
  view.setUint32(8, count, true);
  const round = asBlob(joinBytes(frames));
  return new Blob([asBlob(head), ...new Array<Blob>(rounds).fill(round)]);
}

const [WIDTH, HEIGHT] = [640, 480];
const CLOCK_SECONDS = 8;

/** Eight fields that light up one after the other, each with a tone at its beginning: sight and sound can be compared. */
function clockFilm(): Uint8Array {
  const count = Math.floor(CLOCK_SECONDS * FILM_RATE);
  const grey = new Uint8Array((WIDTH * HEIGHT) / 4).fill(128);
  const pictures = Array.from({ length: count }, (_, frame) => {
    const time = frame / FILM_RATE;
    const lit = Math.floor(time);
    const bar = Math.floor((time - lit) * WIDTH);
    const light = Uint8Array.from({ length: WIDTH * HEIGHT }, (_, i) => {
      const [x, y] = [i % WIDTH, Math.floor(i / WIDTH)];
      if (y >= HEIGHT - 32) return x < bar ? 200 : 40;
      return Math.floor((x * CLOCK_SECONDS) / WIDTH) === lit ? 220 : 30;
    });
    return { light, blue: grey, red: grey };
  });
  const sound = Float32Array.from({ length: count * SAMPLES_A_FRAME }, (_, i) =>
    i % FILM_SOUND_KIND.rate < FILM_SOUND_KIND.rate / 8 ? 0.5 * Math.sin(i / 8) : 0,
  );
  return writeFilm({ width: WIDTH, height: HEIGHT, pictures, sound });
}
