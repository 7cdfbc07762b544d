/** The online screens on the sample game's art, with a mouse and a keyboard for tests. */
import assert from "node:assert/strict";
import { engineWithSampleGame } from "../../../../engine/testing/engine.ts";
import { createMpqAssetReader } from "../../../files/mpq-assets.ts";
import { nextTask } from "../../../lib/next-task.ts";
import { canvasDocument, contextOf, testCanvas } from "../../../lib/testing/canvas.ts";
import type { OnlineScreen } from "../online-screen.ts";

const { module } = await engineWithSampleGame();

/** Each string is its own index, so that a test sees which one was picked. */
export const SAMPLE_ART = {
  read: createMpqAssetReader(module),
  documentObject: canvasDocument,
  string: (index: number) => `#${index}`,
};

/** Not the scene's size, so that a missing transform shows. */
export const SIZE = [1000, 660] as const;

/** Each action resolves once the promises that it settled have run. */
export function userOf(screen: OnlineScreen) {
  const canvas = testCanvas(...SIZE);
  return {
    async click(...ids: string[]): Promise<void> {
      for (const id of ids) {
        const point = screen.targets(...SIZE)[id];
        assert.ok(point, `no control ${id}`);
        screen.release(screen.press(...point, ...SIZE)!, ...point, ...SIZE);
        await nextTask();
      }
    },
    /** A tab is Tab, and a line break is Enter. */
    async type(text: string): Promise<void> {
      for (const key of text) screen.typeKey("", { "\t": "Tab", "\n": "Enter" }[key] ?? key);
      await nextTask();
    },
    look(): HTMLCanvasElement {
      screen.draw(contextOf(canvas), ...SIZE);
      return canvas;
    },
  };
}

/** A server's answer that the test gives when it chooses. */
export function lateAnswer() {
  let settle!: { resolve(value: unknown): void; reject(error: unknown): void };
  const promise = new Promise((resolve, reject) => {
    settle = { resolve, reject };
  });
  return { promise, ...settle };
}
