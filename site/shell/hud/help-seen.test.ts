import assert from "node:assert/strict";
import { test } from "node:test";
import { playing } from "../testing/fake-shell.ts";
import { helpMenuSeen, markHelpMenuSeen, resetHelpMenu } from "./help-seen.ts";

test("the Help screen counts as seen from its opening until a reset", () => {
  const { shell } = playing();
  const stored = new Map<string, string>();
  const [getItem, setItem, removeItem] = [stored.get, stored.set, stored.delete].map((method) => method.bind(stored));
  Object.assign(shell.page, { storage: { getItem, setItem, removeItem } });
  markHelpMenuSeen(shell);
  assert.equal(helpMenuSeen(shell), true);
  resetHelpMenu(shell);
  assert.equal(helpMenuSeen(shell), false);
});
