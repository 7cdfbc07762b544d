import assert from "node:assert/strict";
import { test } from "node:test";
import { createScreenshotAction } from "./screenshot.ts";

test("screenshots are numbered downloads, at most one a second", (t) => {
  t.mock.timers.enable({ apis: ["setTimeout", "Date"], now: 5000 });
  const log: string[] = [];
  const link = { href: "", download: "", click: () => log.push(link.download) };
  const capture = createScreenshotAction({
    documentObject: { createElement: () => link } as never,
    urlObject: { createObjectURL: () => "blob:", revokeObjectURL: () => log.push("revoked") },
  });
  const taken = [400, 600, 0].map((wait) => {
    const { captured } = capture({ toBlob: (done) => done(new Blob()) });
    t.mock.timers.tick(wait);
    return captured;
  });
  assert.deepEqual(taken, [true, false, true]);
  assert.deepEqual(log, ["Screenshot000.jpg", "revoked", "Screenshot001.jpg", "revoked"]);
});
