import assert from "node:assert/strict";
import { test } from "node:test";
import { needsPrograms, selectTests } from "./select-tests.ts";

const TESTS = ["site/audio/wav.test.ts", "site/audio/mixer/fade.test.ts", "site/audiobook/read.test.ts"];

test("a folder selects the tests below it, each once", () => {
  assert.deepEqual(selectTests(TESTS, ["site/audio", "site/audio/wav.test.ts"]), TESTS.slice(0, 2));
  assert.deepEqual(selectTests(TESTS, []), TESTS);
});

test("a test in a browser is told from one that only speaks of it", () => {
  const sources = [
    'import { useBrowser } from "./browser.ts";\n',
    'import { test } from "node:test";\nimport {\n  servePage,\n} from "../play/browser.ts";\n',
    '/** Without ./browser.ts. */\nimport { test } from "node:test";\n',
  ];
  assert.deepEqual(sources.map(needsPrograms), [true, true, false]);
});

test("a path without tests is an error, even beside one that has some", () => {
  assert.throws(() => selectTests(TESTS, ["site/audio", "site/aud"]), /No test matches site\/aud$/);
});
