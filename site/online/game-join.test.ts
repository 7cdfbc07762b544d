import assert from "node:assert/strict";
import { test } from "node:test";
import { cutPackets } from "../engine/packets/packet-run.ts";
import { measureServerPacket, SERVER_PACKETS } from "../engine/packets/server-packets.ts";
import { joinBytes } from "../lib/record.ts";
import { HANG_TIMEOUT_MS } from "../lib/testing/until.ts";
import { canRetryJoin, type JoinOptions, type JoinProtocol, q9gsJoin } from "./game-join.ts";
import type { JoinedPlayer } from "./protocol/players.ts";
import { type LoopbackTransport, loopbackTransport } from "./transport.ts";

const GUID = 7;
const { gameFlags, loading, logonAccepted, loadAct, revealRoom, assignPlayer, selectHero, reassignUnit, refuse } =
  SERVER_PACKETS;
const PACKET = {
  flags: gameFlags.compose({ difficulty: 0, flags: 0x100004, expansion: 1, ladder: 0 }),
  loading: loading.compose({}),
  accepted: logonAccepted.compose({}),
  act: loadAct.compose({ act: 0, mapSeed: 1, townLevel: 1, gameTick: 0 }),
  reveal: revealRoom.compose({ x: 0, y: 0, level: 1 }),
  assign: assignPlayer.compose({ guid: GUID, classId: 1, name: "Kara", x: 5, y: 6 }),
  select: selectHero.compose({ type: 0, guid: GUID }),
  stat: SERVER_PACKETS.stat.compose({ stat: 0, value: 9 }),
  fade: reassignUnit.compose({ type: 0, guid: GUID, x: 1, y: 1, value: 1 }),
} as const;
const { flags, accepted, act, reveal, assign, select, fade } = PACKET;
const opening = [flags, PACKET.loading, accepted];

const hex = (bytes: Uint8Array) => Buffer.from(bytes).toString("hex");
const opcodesOf = (bytes: Uint8Array) =>
  cutPackets(bytes, measureServerPacket)
    .packets.map(({ bytes: packet }) => hex(packet.subarray(0, 1)))
    .join(" ");

interface Scene {
  readonly accepts?: (opcodes: string) => number;
  readonly greeting?: readonly number[];
  readonly protocol?: Partial<JoinProtocol>;
}

/** A fake server that sends each part of its burst once the previous one has been read. */
function scene({ accepts = () => 1, greeting = [0xaf, 0], protocol = {} }: Scene = {}) {
  const sent: string[] = [];
  const fed: string[] = [];
  const transport: LoopbackTransport = loopbackTransport((bytes) => void sent.push(hex(bytes)));
  transport.serverSay(greeting);
  const known: JoinProtocol = {
    greetingParse: (bytes) => (bytes[0] === 0xaf ? 0x200 + bytes[1]! : -1),
    q9gsGamelogon: () => Uint8Array.of(0x68),
    q9gsPacketSize: measureServerPacket,
    q9gsFrameSize: (bytes) => (bytes.length < 2 ? 0 : bytes[1]!),
    q9gsDecompress: (frame) => frame.subarray(2),
    q9gsFindPlayerAssign(stream) {
      const found = cutPackets(stream, measureServerPacket).packets.find(({ bytes }) => bytes[0] === 0x59);
      return { status: found ? 1 : 0, offset: found?.at ?? -1 };
    },
    q9gsPlayerAssign: assignPlayer.read,
    q9gsPlayerReassign(packet) {
      const { type, ...place } = reassignUnit.read(packet);
      return { ...place, unitType: type };
    },
    q9gsClientPlayerFeed(packets) {
      fed.push(opcodesOf(packets));
      return accepts(fed.at(-1)!);
    },
    q9gsClientPlayerState: () => ({ active: true, guid: GUID }) as JoinedPlayer,
    ...protocol,
  };
  const join = (options: Partial<JoinOptions> = {}) =>
    q9gsJoin(transport, known, {
      character: "KARA",
      charClass: 1,
      gameToken: 0,
      gameHash: 0,
      timeoutMs: HANG_TIMEOUT_MS,
      ...options,
    });
  const say = async (...parts: readonly (readonly Uint8Array[])[]) => {
    for (const packets of parts) {
      transport.serverSay(joinBytes(packets));
      await new Promise(setImmediate);
    }
  };
  return { transport, sent, fed, join, say };
}

test("a join answers the accepted logon once and waits for an assignment in pieces", async () => {
  const { join, say, sent, fed } = scene();
  const joining = join();
  await say(opening, [assign.subarray(0, 13)], [assign.subarray(13)], [select]);
  const joined = await joining;
  assert.deepEqual(sent, ["68", "6b"]);
  assert.deepEqual(fed, ["01 00 02 59 0b"]);
  assert.deepEqual([joined.greeting.mode, joined.opcodes.length, joined.transitionFade], [0, 5, false]);
  assert.equal(joined.readFrameNow(), null);
});

test("a hero is let in however many packets come singly before he is selected", async () => {
  const { join, say, fed } = scene();
  const joining = join();
  await say(opening, [assign], ...Array(50).fill([PACKET.stat]), [select]);
  await joining;
  assert.equal(fed.length, 1);
});

test("act and rooms go to the client ahead of the hero, and only once", async () => {
  const needs = (opcode: string) => (opcodes: string) => (opcodes.includes(opcode) ? 1 : 0);
  const cases: readonly (readonly [string, Scene, Uint8Array[][], string[], string])[] = [
    ["act behind him", {}, [[...opening, assign, select, act, accepted]], ["01 00 02 03 59 0b"], "02"],
    ["rooms too", {}, [[...opening, assign, select, act, reveal, reveal, accepted]], ["01 00 02 03 07 07 59 0b"], "02"],
    ["rooms alone", {}, [[...opening, act, assign, select, reveal, accepted]], ["01 00 02 03 07 59 0b"], "02"],
    [
      "act and rooms later",
      { accepts: needs("07") },
      [[...opening, assign, select], [PACKET.stat], [PACKET.stat], [act], [PACKET.stat], [reveal]],
      ["01 00 02 59 0b", "01 00 02 03 59 0b", "01 00 02 03 07 59 0b"],
      "1f 1f 1f",
    ],
  ];
  for (const [what, setting, parts, feeds, rest] of cases) {
    const { join, say, fed } = scene(setting);
    const joining = join();
    await say(...parts);
    const { readFrameNow } = await joining;
    assert.deepEqual(fed, feeds, what);
    assert.equal(opcodesOf(readFrameNow() ?? new Uint8Array(0)), rest, what);
    assert.equal(readFrameNow(), null);
  }
});

test("the engine is told the difficulty of a game that was joined from a list, before it loads the act", async () => {
  const told: (number | string)[] = [];
  const { join, say } = scene({
    accepts: (opcodes) => told.push(opcodes),
    protocol: { q9gsClientSetDifficulty: (difficulty) => told.push(difficulty) },
  });
  const joining = join();
  await say([gameFlags.compose({ difficulty: 2, flags: 0, expansion: 1, ladder: 0 }), act, assign, select]);
  await joining;
  assert.deepEqual(told.slice(-2), [2, "01 03 59 0b"]);
});

test("the engine loads no act before the files of its town have come", async () => {
  const { join, say, fed } = scene();
  const towns: number[] = [];
  let come = () => {};
  const townRead = (level: number) => {
    towns.push(level);
    return new Promise<void>((resolve) => {
      come = resolve;
    });
  };
  const joining = join({ townRead });
  await say([...opening, assign, select, act, accepted]);
  assert.deepEqual([towns, fed], [[1], []]);
  come();
  await joining;
  assert.equal(fed.length, 1);
});

test("a join that was given up while its town was on the way leaves the engine alone", async () => {
  const { join, say, fed, transport } = scene();
  const joining = join({ townRead: async () => Object.assign(transport, { isOpen: false }) });
  const refused = assert.rejects(joining, { logonSent: true });
  await say([...opening, assign, select, act, accepted]);
  await refused;
  assert.deepEqual(fed, []);
});

test("a server that speaks in frames greets twice", async () => {
  const frame = (...packets: Uint8Array[]) => {
    const body = joinBytes(packets);
    return joinBytes([Uint8Array.of(0, body.length + 2), body]);
  };
  const { join, say, transport } = scene({ greeting: [0xaf, 1] });
  const joining = join();
  await say([Uint8Array.of(0xaf, 1)], [frame(...opening)], [frame(fade, assign).subarray(0, 9)]);
  await say([frame(fade, assign).subarray(9), frame(select)]);
  const joined = await joining;
  assert.equal(joined.transitionFade, true);
  const next = joined.readFrame();
  transport.serverSay(frame(act));
  assert.equal(opcodesOf(await next), "03");
});

test("a join that fails says why, and whether its ticket is spent", async () => {
  const cases: readonly (readonly [RegExp, boolean, Scene, Partial<JoinOptions>, Uint8Array[]])[] = [
    [/^Error: not a Q9GS greeting: 0100$/, false, { greeting: [1, 0] }, {}, []],
    [/timed out after 0\/1 bytes/, true, {}, { timeoutMs: 1 }, []],
    [/invalid 1.13c server packet/, true, {}, {}, [Uint8Array.of(0xfe)]],
    [/game data archives mounted/, true, { accepts: () => -5 }, {}, [assign, select]],
    [/assigned player "Kara" but MCP selected "Bob"/, true, {}, { character: "Bob" }, [assign]],
    [/assigned class 1 but MCP selected class 2/, true, {}, { charClass: 2 }, [assign]],
    [
      /did not select the assigned player/,
      true,
      { protocol: { q9gsClientPlayerState: () => null } },
      {},
      [assign, select],
    ],
  ];
  for (const [text, logonSent, setting, options, packets] of cases) {
    const { join, say } = scene(setting);
    const failure = assert.rejects(join(options), (error: Error & { logonSent: boolean }) => {
      assert.match(String(error), text);
      assert.equal(error.logonSent, logonSent, String(text));
      return true;
    });
    await say(packets);
    await failure;
  }
});

test("a refusal carries its notice, in the wording of the character's edition", async () => {
  for (const [options, noticeString] of [
    [{}, 5364],
    [{ expansion: true }, 21794],
    [{ charClass: 5 }, 21794],
  ] as const) {
    const { join, say } = scene();
    const failure = assert.rejects(join(options), { q9gsDeny: 17, noticeString, logonSent: true });
    await say([refuse.compose({ code: 17 })]);
    await failure;
  }
});

test("a join is tried again only while its ticket is good", () => {
  const cases = [
    [new Error("closed"), { attempt: 0 }, true],
    [Object.assign(new Error("closed"), { logonSent: false }), { attempt: 1 }, true],
    [Object.assign(new Error("closed"), { logonSent: true }), { attempt: 0 }, false],
    [new Error("closed"), { attempt: 2 }, false],
    [new Error("closed"), { attempt: 0, expired: true }, false],
    [new WebAssembly.RuntimeError("Aborted()"), { attempt: 0 }, false],
  ] as const;
  for (const [error, options, expected] of cases) assert.equal(canRetryJoin(error, options), expected);
});
