/** One frame of the lobby with 200 users and a full log, against one full read-back and write of its canvas. */
import { engineWithSampleGame } from "../../engine/testing/engine.ts";
import { createMpqAssetReader } from "../../site/files/mpq-assets.ts";
import { canvasDocument, contextOf, testCanvas } from "../../site/lib/testing/canvas.ts";
import type { Benchmark } from "./benchmark.ts";
import { crowdedLobby } from "./crowded-lobby.ts";
import { openModule } from "./page.ts";

/** Draws one frame here, to learn which files the lobby reads. */
async function lobbyFiles(): Promise<Record<string, string>> {
  const readArchive = createMpqAssetReader((await engineWithSampleGame()).module);
  const files: Record<string, string> = {};
  function read(path: string) {
    const bytes = readArchive(path);
    files[path] = Buffer.from(bytes).toString("base64");
    return bytes;
  }
  crowdedLobby({ read, documentObject: canvasDocument })(contextOf(testCanvas(800, 600)), 0);
  return files;
}

export const lobbyFrame: Benchmark = {
  name: "lobby frame",
  unit: "read-backs and writes",
  aim: 3,
  async measure() {
    const files = await lobbyFiles();
    const page = await openModule("play/bench/lobby-frame-in-page.ts");
    return page.evaluate((files) => window.benchLobbyFrame(files), files);
  },
};
