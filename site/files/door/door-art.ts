/** Loads what the front door is drawn with: its art, from the host or from the player's archives, and its backdrop. */

import { createCanvas } from "../../drawing/frame-canvas.ts";
import { brighten } from "../../drawing/gamma-ramp.ts";
import type { WideBgEntry } from "../../drawing/widebg.ts";
import { untilAnswered } from "../../lib/memo.ts";
import type { Collection } from "../intake/collection.ts";
import { readMpqFile } from "../mpq-read.ts";
import { ART_ARCHIVES, buildDoorArt, DOOR_IMAGES, type DoorMeta, type Surface } from "./door-art-build.ts";

export interface DoorArt {
  readonly meta: DoorMeta;
  readonly img: Readonly<Record<string, CanvasImageSource>>;
}

/** The host's answer, which may be that it has no such file. */
export const fetchFile = (url: string): Promise<Response> => untilAnswered(() => fetch(url));

/** The game brightens its finished frames; the door's are made of pictures that are bright already. */
function brightened(width: number, height: number, draw: (context: CanvasRenderingContext2D) => void) {
  const { canvas, context } = createCanvas(document, width, height);
  draw(context);
  brighten(context);
  return canvas;
}

async function fetchImage(url: string, what: string): Promise<HTMLCanvasElement> {
  const response = await fetchFile(url);
  if (!response.ok) throw new Error(`door art ${what}`);
  const image = await createImageBitmap(await response.blob());
  return brightened(image.width, image.height, (context) => context.drawImage(image, 0, 0));
}

export async function loadStagedArt(): Promise<DoorArt> {
  const meta: DoorMeta = await (await fetchFile("door-art/meta.json")).json();
  const images = DOOR_IMAGES.map(async (name) => [name, await fetchImage(`door-art/${name}.png`, name)]);
  return { meta, img: Object.fromEntries(await Promise.all(images)) };
}

export async function loadArchiveArt(collection: Collection): Promise<DoorArt> {
  const archives = ART_ARCHIVES.flatMap((role) => collection.winner(role) ?? []);
  const { meta, images } = await buildDoorArt(async (name) => {
    for (const { file, info } of archives) {
      if (info.kind !== "mpq") continue;
      const entry = info.names?.(name);
      const content = entry && (await readMpqFile(file, info.base, info.shift, entry, name));
      const bytes = await content?.arrayBuffer().catch(() => null);
      if (bytes) return new Uint8Array(bytes);
    }
    throw new Error(`missing ${name}`);
  });
  return { meta, img: Object.fromEntries(Object.entries(images).map(([name, image]) => [name, canvasOf(image)])) };
}

const canvasOf = ({ w, h, px }: Surface) =>
  brightened(w, h, (context) => context.putImageData(new ImageData(px, w, h), 0, 0));

/** The wide painting behind the title menu. */
export async function loadBackdrop(): Promise<WideBgEntry> {
  const { file, ...place } = (await (await fetchFile("widebg/manifest.json")).json()).gameselectscreenexp;
  return { ...place, img: await fetchImage(`widebg/${file}`, file) };
}
