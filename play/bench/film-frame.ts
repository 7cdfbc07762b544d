/** Decoding the frames of a film, with their sound, against copying as many pictures. */
import { readFrames } from "../../site/formats/film/film.ts";
import { readFilmLayout } from "../../site/formats/film/header.ts";
import type { Benchmark } from "./benchmark.ts";
import { sampleFiles } from "./sample-files.ts";
import { millisecondsOf, ratio } from "./stopwatch.ts";

export const filmFrame: Benchmark = {
  name: "film frames",
  unit: "copies",
  aim: 150,
  async measure() {
    const film = new Blob([sampleFiles(/\\Vrelholt640x480\.bik$/i)[0] as Uint8Array<ArrayBuffer>]);
    const layout = (await readFilmLayout(film))!;
    const frames = layout.starts.length - 1;
    let picture = new Uint8Array();
    const decode = async () => {
      for await (const frame of readFrames(film, layout)) picture = frame.picture.yuv as Uint8Array<ArrayBuffer>;
    };
    const copy = () => {
      for (let i = 0; i < frames; i++) picture.slice();
    };
    const value = await ratio(decode, copy);
    return { value, remark: `${((await millisecondsOf(decode, 1)) / frames).toFixed(1)} ms a frame` };
  },
};
