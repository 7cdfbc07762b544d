/** Resolves in a later task, so that the browser can paint and take input. Unlike a timer it is never throttled. */
export const nextTask = (): Promise<void> =>
  new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });

/** No further step is begun in a task that has run this long. */
const TASK_MS = 20;

/** Runs an incremental job in tasks that hold up neither a film nor the pointer. */
export async function inShortTasks(steps: Iterator<unknown>): Promise<void> {
  let until = performance.now() + TASK_MS;
  while (!steps.next().done) {
    if (performance.now() < until) continue;
    await nextTask();
    until = performance.now() + TASK_MS;
  }
}
