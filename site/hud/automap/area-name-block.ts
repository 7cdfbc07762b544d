/** The gold lines at the top right of the open automap: area, version, difficulty. The engine chooses and places them. */
import { actArt } from "../../drawing/act-art.ts";
import type { BitmapFont } from "../../drawing/bitmap-font.ts";
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import type { Engine } from "../../engine/engine.ts";
import { recordsAt } from "../../engine/engine-records.ts";
import { AREA_NAME_LINE } from "../../engine/records/hud.ts";
import { MOST_RECORDS } from "../../engine/records/limits.ts";
import { versionLabel } from "../../front-end/build-version.ts";
import { clamp } from "../../lib/numbers.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";

const AREA_NAME_BLOCK = Object.freeze({ font: "font16", colour: 4 });

const KINDS = ["", "game", "name", "version", "difficulty", "address", "expansion"];
/** What the engine writes when it is given no version. */
const ENGINE_VERSION = "v 1.13";
const MOST_LINES = MOST_RECORDS.q9_client_area_name_block;
const MOST_CHARACTERS = 100;

export interface AreaFacts {
  readonly screenWidth: number;
  readonly difficulty: number;
  readonly expansion: boolean;
}

export interface AreaLine {
  readonly kind: string;
  readonly text: string;
  readonly x: number;
  readonly y: number;
}

export type AreaNameLayout = (
  font: BitmapFont,
  facts: AreaFacts & { name: string; version: string | null },
) => AreaLine[];

export function engineAreaNameLayout(engine: Engine): AreaNameLayout {
  const withText = <T>(text: string | null, use: (address: number) => T) =>
    text === null ? use(0) : engine.withBytes(new TextEncoder().encode(`${text}\0`), use);

  return (font, { name, version, screenWidth, difficulty, expansion }) => {
    function layOut(advances: number, nameAt: number, versionAt: number, out: number): AreaLine[] {
      const facts = [screenWidth, difficulty, Number(expansion)] as const;
      const addresses = [BigInt(nameAt), 0n, BigInt(versionAt), BigInt(out)] as const;
      const count = engine.call("q9_client_area_name_block", BigInt(advances), ...facts, ...addresses, MOST_LINES);
      return recordsAt(engine, AREA_NAME_LINE, out, clamp(count, 0, MOST_LINES)).map((line) => ({
        ...line,
        kind: KINDS[line.kind] ?? "",
        text: line.text.slice(0, MOST_CHARACTERS),
      }));
    }
    return engine.withBytes(font.advanceTable(), (advances) =>
      withText(name, (nameAt) =>
        withText(version, (versionAt) =>
          engine.withScratch(MOST_LINES * AREA_NAME_LINE.size, (out) => layOut(advances, nameAt, versionAt, out)),
        ),
      ),
    );
  };
}

export type AreaNameBlockRenderer = ReturnType<typeof createAreaNameBlockRenderer>;

/** `layout` is null for an engine without the export; every draw then throws. */
export function createAreaNameBlockRenderer(
  read: ReadAsset,
  documentObject: CanvasSource,
  layout: AreaNameLayout | null,
) {
  const art = actArt(read, documentObject);
  return {
    draw(ctx: CanvasRenderingContext2D, name: string, act: number, facts: AreaFacts) {
      if (name === "") throw new Error("the area name block needs the engine's own level name");
      const font = art.font(act, AREA_NAME_BLOCK.font, AREA_NAME_BLOCK.colour);
      if (!layout) throw new Error("the area name block needs the engine layout (q9_client_area_name_block)");
      const label = versionLabel();
      const lines = layout(font, { ...facts, name, version: label === ENGINE_VERSION ? null : label });
      for (const { text, x, y } of lines) font.drawAnchored(ctx, text, x, y);
      return { lines, act, colour: AREA_NAME_BLOCK.colour };
    },
  };
}
