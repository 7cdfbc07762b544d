import assert from "node:assert/strict";
import { test } from "node:test";
import { OTHER_LANGUAGE } from "../../engine/language.ts";
import { ORDER, roleFile } from "../archive-roles.ts";
import { joinPicked, NOTHING_PICKED } from "../intake/picked-files.ts";
import { fileOf, mpqOf, patchOf, withHeader } from "../intake/testing/archives.ts";
import { addToDoor, doorActions } from "./door-actions.ts";
import type { DoorArt } from "./door-art.ts";
import { pressCommands } from "./door-finger.ts";
import { controlAt } from "./door-input.ts";
import { type BootSigns, startLoading, stepLoading } from "./door-loading.ts";
import { createDoor, statusLine } from "./door-state.ts";
import { createUploadModal, type PickUpload, runUpload } from "./upload-modal.ts";
import { wrapWords } from "./upload-modal-draw.ts";

/** A door whose every character is 8 pixels wide. */
function doorWithFont(hosted = false) {
  const glyphs = Array.from({ length: 256 }, () => [0, 8]);
  return Object.assign(createDoor(hosted), { art: { meta: { fonts: { font16: { glyphs } } } } as unknown as DoorArt });
}

test("the status line follows the files, and ENTER opens only when all are in", async (t) => {
  const door = doorWithFont();
  const entered = t.mock.fn();
  const { enter } = doorActions(door, entered);
  const give = (...files: File[]) => addToDoor(door, joinPicked({ files }));
  const [now, later] = [() => statusLine(door, 0).text, () => statusLine(door, Infinity).text];
  const all = ORDER.map((role) => fileOf(roleFile(role), role === "patch_q9" ? patchOf() : mpqOf()));

  await give(...all.slice(3));
  assert.deepEqual([now(), later()], ["Found 8 files", "8 of 11 found. Drop them here, or choose:"]);
  enter();
  assert.equal(now(), "Still missing 3 files");
  await give(fileOf("other.mpq", mpqOf()), fileOf("Q9EXP.mpq", withHeader(mpqOf(), { archiveSize: 9999 })));
  assert.equal(later(), "Q9EXP.mpq looks incomplete. Copy it again.");
  await give(...all.slice(1, 3));
  enter();
  assert.deepEqual([now(), later()], ["Still missing patch_q9.mpq", "other.mpq is an MPQ, but not one Quorvath uses."]);

  const reading = give(all[0]!);
  enter();
  assert.deepEqual([now(), entered.mock.callCount()], ["Reading files…", 0]);
  await reading;
  assert.equal(later(), "All files found.");
  const german = { "data\\local\\lng\\deu\\string.tbl": Uint8Array.of(1) };
  await give(fileOf("q9data.mpq", mpqOf(german)));
  assert.equal(later(), OTHER_LANGUAGE);
  const english = ["lng\\eng\\string.tbl", "ui\\eng\\exit.dc6"].map((name) => [
    `data\\local\\${name}`,
    new Uint8Array(1),
  ]);
  await give(fileOf("q9data.mpq", mpqOf({ ...german, ...Object.fromEntries(english) })));
  enter();
  assert.deepEqual([later(), entered.mock.callCount()], ["All files found.", 1]);
});

test("a double click on a picker opens one dialog, and the next click another", async (t) => {
  const showDirectoryPicker = t.mock.fn(() => Promise.reject(new DOMException("", "AbortError")));
  Object.assign(globalThis, { window: { showDirectoryPicker } });
  t.after(() => Reflect.deleteProperty(globalThis, "window"));
  const { dir } = doorActions(doorWithFont(), () => {});
  await Promise.all([dir(), dir()]);
  assert.equal(showDirectoryPicker.mock.callCount(), 1);
  await dir();
  assert.equal(showDirectoryPicker.mock.callCount(), 2);
});

test("what a press hits", () => {
  const door = doorWithFont();
  const at = (x: number, y: number, reach = 0) => controlAt(door, { x, y }, reach);
  assert.deepEqual([at(546, 477), at(546, 477, 16), at(553, 477, 16)], [null, "files", null]);
  assert.deepEqual([at(400, 455, 16), at(400, 458, 16)], ["dir", "files"]);

  assert.deepEqual([at(400, 560), at(400, 405)], [null, null]);
  Object.assign(door, { invite: "https://example.org/", linkOffered: true });
  assert.deepEqual([at(400, 560), at(400, 405)], ["discord", "again"]);
  door.message = { text: "too long for one line ".repeat(4), colour: "red", until: Infinity };
  assert.equal(at(400, 405), null);

  door.upload.step({ kind: "reading" });
  assert.deepEqual([at(400, 477), at(400, 400), door.upload.dismiss()], [null, null, false]);
  door.upload.step({ kind: "error" });
  assert.deepEqual([at(400, 400), at(470, 400, 16), door.upload.dismiss()], ["ok", null, true]);
  assert.equal(controlAt(doorWithFont(true), { x: 400, y: 430 }), "enter");
});

test("how an upload ends", async () => {
  const cases: [PickUpload, string[]][] = [
    [async () => NOTHING_PICKED, []],
    [async () => joinPicked(), ["No Quorvath files were found in what you chose."]],
    [async (step) => step({ kind: "error", text: "a.zip is split" }) ?? joinPicked(), ["a.zip is split"]],
    [
      async (step) => {
        step({ kind: "unzip", name: "a.zip", n: 1, m: 2, entry: "b.mpq" });
        step({ kind: "error", text: "a.zip is cut" });
        step({ kind: "unzip", name: "c.zip", n: 2, m: 2 });
        return joinPicked({ files: [fileOf("a.mpq")] });
      },
      ["Unzipping a.zip (1 of 2): b.mpq", "Unzipping c.zip (2 of 2)", "a.zip is cut"],
    ],
    [async () => joinPicked({ files: [fileOf("a.mpq")] }), ["7 of 11 files found."]],
    [() => Promise.reject(new DOMException("", "NotFoundError")), ["A file could not be read. Choose it again."]],
    [() => Promise.reject(null), ["These files could not be read."]],
  ];
  for (const [pick, texts] of cases) {
    const popup = createUploadModal({ onChange() {} });
    await runUpload(popup, pick, async () => ({ found: 7, total: 11 }));
    assert.deepEqual(
      popup.log.map(({ text }) => text),
      texts,
    );
  }
});

test("a long file name is shortened to its line", () => {
  const lines = wrapWords("The_Whole_Game_In_One.zip has a password", ({ length }) => length <= 12);
  assert.deepEqual(lines, ["The_Wh…e.zip", "has a", "password"]);
});

test("the loading screen always lifts", () => {
  const __q9 = { ready: true, smoke: null, error: null };
  const cases: [BootSigns, number][] = [
    [{ __q9, __q9Shown: true }, 800],
    [{ __q9: { ...__q9, error: "failed" } }, 0],
    [{ __q9 }, 60_100],
    [{}, 240_100],
  ];
  for (const [boot, closesAt] of cases) {
    const loading = startLoading(0);
    let now = 0;
    while (!stepLoading(loading, boot, now) && now < 1e6) now += 100;
    assert.equal(now, closesAt);
  }
});

test("a control acts when it is released where it was pressed", () => {
  const down = (key: string | null) => ({ type: "down", key }) as const;
  const up = (key: string | null) => ({ type: "up", key }) as const;
  const events = [
    down("dir"),
    up("dir"),
    up("dir"),
    down("dir"),
    up("files"),
    down(null),
    up(null),
    down("a"),
    up("a"),
  ];
  assert.deepEqual(pressCommands(events), ["act:dir", "act:a"]);
});
