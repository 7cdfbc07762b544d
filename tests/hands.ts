/** People press what they have seen, which takes them a quarter of a second. */
import type { Page } from "playwright-core";

const blind = new WeakSet<Page>();

/** The presses of `act` don't wait for a look at what the ones before have done, or anybody else. */
export async function blindly(page: Page, act: () => Promise<unknown>): Promise<void> {
  blind.add(page);
  try {
    await act();
  } finally {
    blind.delete(page);
  }
}

/** Lets time pass until everything on the screen has been there for as long as a hand takes. */
export async function untilSeen(page: Page): Promise<void> {
  if (blind.has(page)) return;
  await page.evaluate(async () => {
    const clock = window.heldClock ?? window.faultyLine;
    while (window.__q9Shell?.isSeen() === false) {
      // A quarter of a second in one step, as each draws a frame.
      await (clock ? clock.pass(16) : new Promise(requestAnimationFrame));
    }
  });
}

/** From now on, the mouse and the keys of the page wait until their player has seen what he presses. */
export function lookBeforePressing(page: Page): void {
  const { mouse, keyboard } = page;
  const [down, press, type] = [mouse.down.bind(mouse), keyboard.press.bind(keyboard), keyboard.type.bind(keyboard)];
  mouse.down = async (options) => {
    await untilSeen(page);
    await down(options);
  };
  keyboard.press = async (key, options) => {
    await untilSeen(page);
    await press(key, options);
  };
  keyboard.type = async (text, options) => {
    await untilSeen(page);
    await type(text, options);
  };
}
