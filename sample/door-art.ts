/** The folder "door-art": what the front door is drawn with before a visitor has given any file. */
import { createCanvas, ImageData } from "@napi-rs/canvas";
import { ART_ARCHIVES, buildDoorArt, type Surface } from "../site/files/door/door-art-build.ts";
import type { SampleFile } from "./files.ts";
import type { FolderFiles } from "./write-folder.ts";

export async function doorArtFiles(files: readonly SampleFile[]): Promise<FolderFiles> {
  // Files are grouped in the order of ART_ARCHIVES, not in the order they were given. When two
  // archives hold the same path, find() below takes the one from the archive listed first.
  const sources = ART_ARCHIVES.flatMap((name) => files.filter((file) => file.archive === name));
  const { meta, images } = await buildDoorArt(async (name) => {
    // Case is ignored on both sides, since paths here mix upper and lower case.
    const file = sources.find(({ path }) => path.toLowerCase() === name.toLowerCase());
    // A missing source makes the promise reject and names the path, instead of leaving a gap in
    // the art.
    if (!file) throw new Error(`the front door needs ${name}`);
    return file.bytes;
  });
  return new Map<string, string | Uint8Array>([
    ["door-art/meta.json", JSON.stringify(meta)],
    ...Object.entries(images).map(([name, image]) => [`door-art/${name}.png`, png(image)] as const),
  ]);
}

/**
 * px must hold four bytes a pixel, w * h * 4 in all, or ImageData throws.
 */
function png({ w, h, px }: Surface): Uint8Array {
  const canvas = createCanvas(w, h);
  canvas.getContext("2d").putImageData(new ImageData(px, w, h), 0, 0);
  return canvas.encodeSync("png");
}
