import assert from "node:assert/strict";
import { test } from "node:test";
import { bsha1 } from "./password-hash.ts";

const hashOf = (text: string) => Buffer.from(bsha1(new TextEncoder().encode(text))).toString("hex");

test("passwords hash as the servers have them", () => {
  assert.equal(hashOf("abc"), "7a7af57b99e91bcce6dc75f981fe2255d6c878ab");
  assert.equal(hashOf("abc\0"), hashOf("abc"));
  assert.equal(hashOf("").slice(0, 16), "0123456789abcdef");
});
