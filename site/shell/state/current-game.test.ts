import assert from "node:assert/strict";
import { test } from "node:test";
import { playing } from "../testing/fake-shell.ts";
import { heroLevel } from "./current-game.ts";

test("a hero is in the level of his own room, or still in his last one, wherever the latest room lies", () => {
  const [town, field] = [1, 2];
  const { shell } = playing();
  const levelWith = (clientRoomLevel: number, last: number | null) => {
    const joinedSnapshot = last && { level: last };
    const joined = { realmPlayerView: { clientRoomLevel }, joinedSnapshot, realmWorldView: { mapLevel: field } };
    return heroLevel({ ...shell, joined: { ...shell.joined, ...joined } } as never);
  };
  assert.deepEqual([levelWith(town, town), levelWith(0, town), levelWith(0, null)], [town, town, field]);
});
