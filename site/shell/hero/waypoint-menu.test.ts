import assert from "node:assert/strict";
import { test } from "node:test";
import { openWaypointMenu } from "../panels/server-windows.ts";
import { clientView } from "../state/client-view.ts";
import { fetcherWithAll, playing } from "../testing/fake-shell.ts";
import { travel } from "./waypoint-menu.ts";

test("a player who chooses another waypoint while the first one's level is read comes to the second", async () => {
  const { shell } = playing();
  Object.assign(shell.page, { automated: false });
  const journeys: number[] = [];
  clientView(shell).commands.waypoint = (level) => journeys.push(level);
  const arrivals = new Map<number, () => void>();
  shell.files.fetcher.object = fetcherWithAll();
  shell.files.areaPrefetch.object = {
    fetchLevel: (level: number) => new Promise<void>((resolve) => void arrivals.set(level, resolve)),
    area() {},
  } as never;
  openWaypointMenu(shell, 1, 1);
  const choices = [travel(shell, 2), travel(shell, 3)];
  for (const arrive of arrivals.values()) arrive();
  await Promise.all(choices);
  assert.deepEqual(journeys, [3]);
});

test("a click that is still queued when the menu opens leads the hero nowhere", () => {
  const { shell } = playing();
  shell.input.commands.pointer(400, 300);
  openWaypointMenu(shell, 1, 1);
  assert.deepEqual(shell.input.commands.queue, []);
});
