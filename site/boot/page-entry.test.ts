import assert from "node:assert/strict";
import { test } from "node:test";
import { decideEntry } from "./page-entry.ts";

test("switches act under automation alone", () => {
  const cases = [
    { automated: false, query: "?play=1&fill=0&as=player", fill: true, search: "", test: false, label: "release" },
    { automated: true, query: "", fill: false, search: "", test: true, label: "retail" },
    { automated: true, query: "?a=2&fill=1", fill: true, search: "?a=2&fill=1", test: true, label: "retail" },
    {
      automated: true,
      query: "?fill=10&xfill=1",
      fill: false,
      search: "?fill=10&xfill=1",
      test: true,
      label: "retail",
    },
    {
      automated: true,
      query: "?version=release",
      fill: false,
      search: "?version=release",
      test: true,
      label: "release",
    },
    {
      automated: true,
      query: "?as=player&seed=7",
      fill: true,
      search: "?as=player&seed=7",
      test: false,
      label: "release",
    },
  ];
  for (const { automated, query, fill, search, test, label } of cases) {
    const entry = decideEntry(automated, query);
    assert.deepEqual(
      [entry.fill, entry.parity, entry.search, entry.test, entry.versionLabel],
      [fill, !fill, search, test, label],
      query,
    );
    assert.equal("asPlayer" in entry, automated && query.includes("as=player"), query);
  }
});
