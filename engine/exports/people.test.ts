import assert from "node:assert/strict";
import { test } from "node:test";
import type { ArgumentsOf } from "../../site/engine/exports/exports.ts";
import { NPC_HANDLER } from "../../site/engine/values.ts";
import { engineWithSampleGame } from "../testing/engine.ts";

const { engine } = await engineWithSampleGame();

test("gossip comes in turn, and who has nothing to say is silent", () => {
  const gossip = (classId: number) => engine.call("q9_client_npc_gossip_id", classId, 0);
  assert.deepEqual([gossip(148), gossip(148), gossip(154), gossip(148)], [11, 12, 14, 11]);
  assert.equal(gossip(5), -1);
});

test("a hireling is revived from the row before the one that hires, or before the last", () => {
  const { talk, trade, hire, resurrect } = NPC_HANDLER;
  const place = (...args: ArgumentsOf<"q9_client_npc_menu_resurrect_at">) =>
    engine.call("q9_client_npc_menu_resurrect_at", ...args);
  assert.equal(place(4, talk, trade, hire, 0, 0), 2);
  assert.equal(place(3, talk, trade, 0, 0, 0), 2);
  assert.equal(place(4, talk, resurrect, hire, 0, 0), -1);
});
