/** Lets a test hold the page's clock. It loads before the page's own scripts. */
import { holdClock, watchIntervals } from "../play/soak/in-page/clock.ts";

declare global {
  interface Window {
    holdClock?(): Promise<void>;
  }
}

watchIntervals();
// Sound goes on while time stands still, and to make it takes a fifth of the page's work.
Reflect.deleteProperty(window, "AudioContext");
window.holdClock = holdClock;
