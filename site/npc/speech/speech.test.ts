import assert from "node:assert/strict";
import { test } from "node:test";
import type { SoundRequest } from "../../audio/sound-requests.ts";
import { canvasDocument, contextOf, testCanvas } from "../../lib/testing/canvas.ts";
import { settled } from "../../lib/testing/until.ts";
import { readPlainArt } from "../../panels/testing/plain-art.ts";
import { createNpcSpeechScrollGate } from "./npc-speech-scroll-gate.ts";
import { NPC_TOWN_VOICE, npcDialogueVoiceSource } from "./npc-voices.ts";
import { createSpeechBox } from "./speech-box.ts";
import { createSpeechClock, parseSpeechHeader, splitSpeechLines } from "./speech-text.ts";
import { createVoiceSync } from "./voice-sync.ts";

test("a text's first line is its scroll rate", () => {
  const rates = ["12\nHail", "Hail", " -1\nHail", "abc\nHail", "é\nHail"].map(parseSpeechHeader);
  assert.deepEqual(
    rates,
    [12, 8, 65535, 0, 8].map((rate, i) => ({ rate, spoken: "Hail", hasHeader: i !== 1 })),
  );
});

test("lines break at line feeds and after 100 letters", () => {
  const full = "x".repeat(100);
  const texts = ["", "a\n\nb\n", `${full}yy`, `${full}\nb`];
  assert.deepEqual(texts.map(splitSpeechLines), [[], ["a", " ", "b"], [full, "yy"], [full, " ", "b"]]);
});

test("the scroll keeps moving on a coarse clock", () => {
  assert.deepEqual([0, 4, 8, 512].map(createSpeechClock(8)), [0, 8, 16, 1024]);
  assert.deepEqual([100, 100, 100, 110, 110, 110, 120, 120].map(createSpeechClock(8)), [0, 0, 0, 16, 56, 96, 40, 80]);
});

test("a text is over once its last line has left the box, unless it stands still or its tab was hidden", () => {
  // A pixel every four milliseconds.
  const texts = ["1024\na", "1024\na\nb\nc\nd\ne", "8\na"];
  const box = createSpeechBox({ read: readPlainArt, documentObject: canvasDocument, string: (i) => texts[i]! });
  const ctx = contextOf(testCanvas(800, 600));
  for (const [text, pixels] of [
    [0, 130],
    [1, 184],
  ] as const) {
    const line = box.show(text, 0);
    const over = [0, 4 * pixels, 4 * pixels + 4].map((now) => line.draw(ctx, now));
    assert.deepEqual([...over, line.draw(ctx, 9999, 60)], [false, false, true, false]);
  }
  const hidden = box.show(2, 0);
  assert.ok([0, 600_000].every((now) => !hidden.draw(ctx, now)));
});

test("each line finds its recording", () => {
  const handles = {
    205: "orzin_act2_gossip_nec",
    254: "seryth_act2_intro_more",
    256: "seryth_act2_gossip_1",
    262: "seryth_act2_gossip_7",
    507: undefined,
    20027: "borzan_act5_gossip_amazon1",
    20039: "imara_act5_intro_bar",
  };
  for (const [id, handle] of Object.entries(handles)) assert.equal(npcDialogueVoiceSource(Number(id))?.handle, handle);
  assert.match(npcDialogueVoiceSource(68)?.file ?? "", /\.wav$/);
  assert.equal(NPC_TOWN_VOICE.size, 238);
});

test("a voice starts once for its line, is waited for once it can be heard, and stops with it", async () => {
  const log: (string | null)[] = [];
  let voices: 0 | 1 = 0;
  const player = {
    voices: () => voices,
    async playDialogue(handle: string | null) {
      log.push(handle);
      return { started: true } as SoundRequest;
    },
    stopDialogue: () => void log.push("stop"),
    whenDialogueDone: () => new Promise<void>(() => {}),
  };
  const voice = createVoiceSync();
  for (const stringId of [10, 10, 10]) voice.sync(player, { npcId: 1, stringId });
  await settled();
  const isWaitedFor = ([0, 1, 0] as const).map((heard) => {
    voices = heard;
    voice.sync(player, { npcId: 1, stringId: 10 });
    return voice.isPlaying;
  });
  assert.deepEqual(isWaitedFor, [false, true, true]);
  for (let frames = 0; frames < 300; frames++) voice.sync(player, { npcId: 1, stringId: 10 });
  assert.ok(!voice.isPlaying, "the sound device is gone");
  voice.sync(player, { npcId: 1, stringId: 507 });
  assert.deepEqual([log, voice.isPlaying], [["stop", "orsa_intro", "stop"], false]);
});

test("only the newest line's voice opens the scroll gate, and a failed playback opens it too", async () => {
  const gate = createNpcSpeechScrollGate();
  assert.ok(gate.ready);
  const [first, second] = [gate.begin(), gate.begin()];
  await gate.waitForVoice(first, Promise.resolve());
  assert.ok(!gate.ready);
  await assert.rejects(gate.waitForVoice(second, Promise.reject(new Error("no voice"))), /no voice/);
  assert.ok(gate.ready);

  const third = gate.begin();
  gate.cancel();
  gate.begin();
  await gate.waitForVoice(third, Promise.resolve());
  assert.ok(!gate.ready);
});
