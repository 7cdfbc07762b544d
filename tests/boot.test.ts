import assert from "node:assert/strict";
import { test } from "node:test";
import { bootOf, useBrowser } from "./browser.ts";

const { open } = useBrowser();

for (const query of ["", "?as=player"]) {
  test(`the engine comes up with eleven archives at "/${query}"`, async () => {
    const page = await open({ query });
    const boot = await bootOf(page);
    assert.equal(boot.error, null);
    assert.equal(boot.retail, 11);
    assert.match(boot.smoke ?? "", /^\d+:[0-9a-f]{8}$/);
  });
}
