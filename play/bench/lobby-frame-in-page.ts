/** The half of the benchmark `lobby-frame.ts` that runs in the browser. */
import { crowdedLobby } from "./crowded-lobby.ts";

declare global {
  interface Window {
    /** Takes the archive files by their paths, in base64. */
    benchLobbyFrame(files: Readonly<Record<string, string>>): number;
  }
}

const FRAMES = 300;

/** The mean, so that the frames that repaint the log count. A first run fills the caches. */
function meanMs(frame: (n: number) => void): number {
  for (let n = 0; n < FRAMES; n++) frame(n);
  const start = performance.now();
  for (let n = 0; n < FRAMES; n++) frame(n);
  return (performance.now() - start) / FRAMES;
}

function benchLobbyFrame(files: Readonly<Record<string, string>>): number {
  const read = (path: string) => Uint8Array.from(atob(files[path]!), (character) => character.charCodeAt(0));
  const draw = crowdedLobby({ read, documentObject: document });
  const canvas = Object.assign(document.createElement("canvas"), { width: 800, height: 600 });
  const out = canvas.getContext("2d", { willReadFrequently: true })!;
  // Reading a pixel makes the browser carry out the drawing that it has queued.
  const flushed = (frame: (n: number) => void) => (n: number) => {
    frame(n);
    out.getImageData(0, 0, 1, 1);
  };
  const readAndWrite = () => out.putImageData(out.getImageData(0, 0, 800, 600), 0, 0);
  return meanMs(flushed((n) => draw(out, n))) / meanMs(flushed(readAndWrite));
}

Object.assign(globalThis, { benchLobbyFrame });
