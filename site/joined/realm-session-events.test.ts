import assert from "node:assert/strict";
import { test } from "node:test";
import type { OverlayEffect } from "../engine/parsers/session-snapshot.ts";
import type { SessionEvent } from "../online/protocol/game.ts";
import { createRealmSessionPresenter, type OverlayPlayer } from "./realm-session-events.ts";

const event = (op: number, more: Partial<SessionEvent>) => ({ op, a: 0, b: 0, c: 0, d: 0, ...more }) as SessionEvent;

test("lines get their colour; empty lines, unknown events and events without a sink are only counted", () => {
  const lines: string[] = [];
  const presenter = createRealmSessionPresenter({ line: (text) => lines.push(text) });
  const coloured = [0, 4, 11, 12].map((b) => event(0x5a, { b, text: "hi" }));
  presenter.present([...coloured, event(0x5a, { text: "" }), event(0x77, { a: 16 }), event(0x999, {})]);
  assert.deepEqual(lines, ["hi", "ÿc4hi", "ÿc;hi", "hi"]);
  assert.deepEqual(presenter.evidence().counts, { 90: 5, 119: 1, 2457: 1 });
});

test("a mark is drawn on its own unit until it has played out", () => {
  // Like the real player, it remembers a start for as long as it is given the mark.
  let start: number | null = null;
  const fx: OverlayPlayer = {
    update(tick, marks) {
      start = marks.length > 0 ? (start ?? tick) : null;
      const running = start !== null && tick < start + 4 ? marks : [];
      return running.map((mark) => ({ ...({ overlay: mark.overlayId } as OverlayEffect), ...mark }));
    },
  };
  const presenter = createRealmSessionPresenter({});
  presenter.present([event(0x8a, { a: 1, b: 40, c: 0x48 })]);
  const entities: { type: number; id: number; overlay?: OverlayEffect }[] = [40, 41].map((id) => ({ type: 1, id }));
  assert.equal(presenter.applyOverlays(fx, 100, entities), 1);
  assert.deepEqual([entities[0]?.overlay?.overlay, entities[1]?.overlay], [0x48, undefined]);
  assert.deepEqual([presenter.applyOverlays(fx, 104, entities), presenter.evidence().overlays], [0, 0]);

  presenter.applyOverlays(fx, 105, entities);
  presenter.present([event(0x8a, { a: 1, b: 40, c: 0x48 })]);
  assert.equal(presenter.applyOverlays(fx, 106, entities), 1, "the unit's next mark plays again");
});
