import assert from "node:assert/strict";
import { test } from "node:test";
import { clientView } from "../state/client-view.ts";
import type { KeyPress } from "../state/owners.ts";
import { playing } from "../testing/fake-shell.ts";
import { chatBarKey } from "./chat-keys.ts";

test("the chat bar takes no letter that others would read as a question mark", () => {
  const { shell } = playing();
  const said: string[] = [];
  clientView(shell).commands.say = (text) => said.push(text);
  shell.messages.chat = "";
  for (const key of [..."да, né", "Enter"]) chatBarKey(shell, { code: key, typed: key } as KeyPress);
  assert.deepEqual(said, [", né"]);
});
