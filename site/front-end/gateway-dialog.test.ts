import assert from "node:assert/strict";
import { test } from "node:test";
import { createGatewaySelector, GATEWAY_STORAGE_KEY, initialGatewayIndex } from "./gateway-dialog.ts";
import type { GatewayPainter } from "./gateway-painter.ts";

const servers = ["Asia", "U.S. East", "Europe"].map((region) => ({ region, host: region, ws: "" }));
const store = (text: string | null = null) => {
  const values = new Map(text === null ? [] : [[GATEWAY_STORAGE_KEY, text]]);
  return { getItem: (key: string) => values.get(key) ?? null, setItem: (key: string, v: string) => values.set(key, v) };
};
const broken = {
  getItem(): string {
    throw new Error("locked");
  },
  setItem() {
    throw new Error("locked");
  },
};
const screen = {} as GatewayPainter;
const ROW = (n: number) => [300, 338 + 24 * n + 5] as const;
const [OK, CANCEL] = [
  [300, 510],
  [450, 510],
] as const;

test("the first region: the stored one, the home region, the first", () => {
  assert.equal(initialGatewayIndex(servers, store("EUROPE")), 2);
  assert.equal(initialGatewayIndex(servers, store("Atlantis")), 1);
  assert.equal(initialGatewayIndex(servers, broken), 1);
  assert.equal(initialGatewayIndex(servers.slice(0, 1), null), 0);
  assert.equal(initialGatewayIndex([], null), -1);
});

test("a row moves the highlight, OK keeps it and CANCEL takes it back", () => {
  for (const [button, storage, region] of [
    [OK, store(), "Asia"],
    [CANCEL, store("Europe"), "Europe"],
    [OK, broken, "Asia"],
  ] as const) {
    const dialog = createGatewaySelector({ servers, screen, storage });
    const click = ([x, y]: readonly [number, number]) => dialog.release(dialog.press(x, y), x, y);
    assert.equal(click(ROW(0)), -1, "a closed dialog takes nothing");
    dialog.openDialog();
    assert.equal(click(ROW(2)), 2);
    assert.equal(click(ROW(0)), 0);
    assert.equal(dialog.open, true);
    assert.notEqual(dialog.selected?.region, "Asia", "nothing is chosen before OK");
    click(button);
    assert.deepEqual([dialog.open, dialog.selected?.region], [false, region]);
    assert.equal(dialog.gatewayBar(), `GATEWAY: ${region.toUpperCase()}`);
  }
});

test("a release elsewhere, and one after a cancel, change nothing", () => {
  const dialog = createGatewaySelector({ servers, screen, storage: null });
  dialog.openDialog();
  const token = dialog.press(...ROW(0));
  assert.equal(dialog.release(token, ...ROW(1)), -1);
  dialog.press(...ROW(0));
  dialog.cancel();
  assert.equal(dialog.release(token, ...ROW(0)), -1);
  assert.equal(dialog.key("KeyA"), false);
  assert.equal(dialog.key("Enter"), true);
  assert.equal(dialog.selected?.region, "U.S. East");
});

test("clicks alone reach every region of a long list, downward and upward, and the buttons stay free", () => {
  const many = Array.from({ length: 12 }, (_, i) => ({ region: `R${i}`, host: "h", ws: "" }));
  const dialog = createGatewaySelector({ servers: many, screen, storage: store("R11") });
  dialog.openDialog();
  assert.deepEqual(Object.keys(dialog.targets(800, 600)), ["R5", "R6", "R7", "R8", "R9", "R10", "R11", "OK", "CANCEL"]);
  assert.deepEqual(dialog.hitTest(...ROW(0)), { row: 5, button: null });
  assert.deepEqual(dialog.hitTest(...OK), { row: -1, button: "ok" });
  const clicks = (count: number, [x, y]: readonly [number, number]) =>
    Array.from({ length: count }, () => dialog.release(dialog.press(x, y), x, y));
  assert.deepEqual(clicks(7, ROW(0)), [5, 4, 3, 2, 1, 0, 0]);
  assert.deepEqual(clicks(7, ROW(6)), [6, 7, 8, 9, 10, 11, 11]);
});
