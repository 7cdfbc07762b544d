import assert from "node:assert/strict";
import { test } from "node:test";
import { deflateSync } from "node:zlib";
import { joinBytes } from "../lib/record.ts";
import { assertWithstands } from "../lib/testing/mutate.ts";
import { buildMpq } from "./mpq-build.ts";
import { encrypt, hashString, MPQ_HEADER, MPQ_MAGIC, type MpqEntry, openMpq, openMpqIndex } from "./mpq-index.ts";
import { explode, openMpqFile, readMpqFile, unpackMpqFile } from "./mpq-read.ts";

const toBytes = (text: string) => new TextEncoder().encode(text);
const sourceOf = (archive: Uint8Array) => (pos: number, len: number) => archive.subarray(pos, pos + len);

test("hashes and keys are the format's own", () => {
  // The two keys that every archive's tables are encrypted with.
  assert.equal(hashString("(hash table)", 3), 0xc3af3770);
  assert.equal(hashString("(block table)", 3), 0xec83b3a3);
  assert.equal(hashString("data/Global\\a.TXT", 1), hashString("DATA\\GLOBAL\\A.txt", 1));
});

test("every file of a built archive is found and read back", async () => {
  const files = Array.from({ length: 9 }, (_, i) => ({ name: `data\\file${i}.txt`, data: toBytes(`text ${i}`) }));
  const archive = buildMpq(files);
  assert.equal(archive.length, 32 + 9 * 6 + 32 * 16 + 9 * 16);
  const find = openMpqIndex(sourceOf(archive))!;
  for (const { name, data } of files) {
    const { pos, size } = find(name.toUpperCase())!;
    assert.deepEqual(archive.subarray(pos, pos + size), data);
  }
  assert.equal(find("data\\file9.txt"), null);
  assert.equal(buildMpq([]).length, 288);
});

/** Tables written out by hand: what each hash slot holds for a name, as [name, block index]. */
function lookupOver(slots: readonly (readonly [string, number])[], blockFlags: readonly number[]) {
  const hash = new Uint32Array(slots.flatMap(([name, index]) => [hashString(name, 1), hashString(name, 2), 0, index]));
  const block = new Uint32Array(blockFlags.flatMap((flags, i) => [i, 1, 1, flags]));
  encrypt(hash, 0xc3af3770);
  encrypt(block, 0xec83b3a3);
  const [hashCount, blockCount] = [slots.length, blockFlags.length];
  const places = { hashOffset: 32, hashCount, blockOffset: 32 + hash.byteLength, blockCount };
  const header = MPQ_HEADER.bytes({ magic: MPQ_MAGIC, ...places });
  return openMpq(sourceOf(joinBytes([header, new Uint8Array(hash.buffer), new Uint8Array(block.buffer)])))!.find;
}

test("a search passes over dead entries, ends at a free one, and never runs in circles", () => {
  const [FREE, DELETED, EXISTS] = [0xffffffff, 0xfffffffe, 0x80000000];
  // Four slots, in the order in which the name's search visits them.
  const inOrder = (...indices: number[]) => {
    const first = hashString("a", 0) & 3;
    const slots = indices.map((_, slot) => ["a", indices[(slot - first + 4) & 3]!] as const);
    return lookupOver(slots, [0, EXISTS, EXISTS])("a");
  };
  assert.equal(inOrder(DELETED, 3, 0, 1)?.pos, 1);
  assert.equal(inOrder(2, 1, FREE, FREE)?.pos, 2);
  assert.equal(inOrder(DELETED, FREE, 1, 1), null);
  assert.equal(inOrder(DELETED, DELETED, 0, 7), null);
});

const content = Uint8Array.from({ length: 1300 }, (_, i) => (i < 512 ? 65 + (i % 7) : (i * i * 31) >> 3));
const [IMPLODED, COMPRESSED, ENCRYPTED, KEY_ADJUSTED, SINGLE_UNIT] = [0x100, 0x200, 0x10000, 0x20000, 0x1000000];

/** Thirteen bytes "AIAIAIAIAIAIA" and the zeros that an early end leaves. */
const IMPLODE_STREAM = Uint8Array.of(0x00, 0x04, 0x82, 0x24, 0x25, 0x8f, 0x80, 0x7f);

function encrypted(bytes: Uint8Array, key: number): Uint8Array {
  const copy = new Uint8Array(bytes);
  encrypt(new Uint32Array(copy.buffer, 0, copy.length >> 2), key);
  return copy;
}

/** A file in sectors of 512 bytes behind some foreign bytes. */
function inSectors(sectors: readonly Uint8Array[], size: number, flags: number, name = "") {
  const pos = 100;
  const table = new Uint32Array(sectors.length + 1);
  table[0] = table.byteLength;
  sectors.forEach((sector, i) => {
    table[i + 1] = table[i]! + sector.length;
  });
  const key = flags & KEY_ADJUSTED ? (hashString(name, 3) + pos) ^ size : hashString(name, 3);
  const parts = [new Uint8Array(table.buffer), ...sectors];
  const stored = flags & ENCRYPTED ? parts.map((part, i) => encrypted(part, key + i - 1)) : parts;
  const entry: MpqEntry = { pos, csize: table.at(-1)!, size, flags };
  return { blob: new Blob([new Uint8Array(pos), ...stored] as Uint8Array<ArrayBuffer>[]), entry };
}

const zlibSector = (data: Uint8Array) => Uint8Array.of(2, ...deflateSync(data));
const thirds = [content.subarray(0, 512), content.subarray(512, 1024), content.subarray(1024)] as const;
/** The second sector would not get shorter and is stored as it is. */
const packedContent = [zlibSector(thirds[0]), thirds[1], thirds[2]];

test("packed and encrypted files come out whole", async () => {
  const read = async ({ blob, entry }: ReturnType<typeof inSectors>, name?: string) => {
    const file = await readMpqFile(blob, 0, 0, entry, name);
    return file && new Uint8Array(await file.arrayBuffer());
  };
  assert.deepEqual(await read(inSectors(packedContent, 1300, COMPRESSED)), content);
  const locked = inSectors(packedContent, 1300, COMPRESSED | ENCRYPTED | KEY_ADJUSTED, "b.txt");
  assert.deepEqual(await read(locked, "data\\b.txt"), content);
  assert.equal(await read(locked), null);
  assert.equal(await read(inSectors([Uint8Array.of(0x10, 1, 2)], 500, COMPRESSED)), null);
  // An empty file takes up no bytes at all, not even those of a sector table.
  const nothing = { pos: 3, csize: 0, size: 0, flags: COMPRESSED };
  assert.equal((await readMpqFile(new Blob(["abc"]), 0, 0, nothing))?.size, 0);

  const imploded = await read(inSectors([IMPLODE_STREAM, thirds[2]], 512 + 276, IMPLODED));
  assert.equal(new TextDecoder().decode(imploded!.subarray(0, 14)), "AIAIAIAIAIAIA\0");
  assert.deepEqual(imploded!.subarray(512), thirds[2]);

  const unit = zlibSector(content);
  const entry = { pos: 3, csize: unit.length, size: 1300, flags: COMPRESSED | SINGLE_UNIT };
  const alone = await readMpqFile(new Blob([Uint8Array.of(1, 2, 3, 4, ...unit)]), 1, 3, entry);
  assert.deepEqual(new Uint8Array(await alone!.arrayBuffer()), content);
});

test("any range of a file is read without the sectors outside it", async () => {
  const packed = inSectors(packedContent, 1300, COMPRESSED | ENCRYPTED, "b.txt");
  const unit = zlibSector(content);
  const locked = joinBytes(thirds.map((sector, i) => encrypted(sector, hashString("b.txt", 3) + i)));
  const files: readonly [stored: Uint8Array, flags: number][] = [
    [content, 0],
    [locked, ENCRYPTED],
    [unit, COMPRESSED | SINGLE_UNIT],
    [new Uint8Array(await packed.blob.slice(packed.entry.pos).arrayBuffer()), packed.entry.flags],
  ];
  const places = [0, 1, 511, 512, 700, 1024, 1300, 2000];
  for (const [stored, flags] of files) {
    const entry = { pos: 0, csize: stored.length, size: 1300, flags };
    const read = openMpqFile(sourceOf(stored), 0, entry, "b.txt");
    for (const from of places) {
      for (const to of places.filter((place) => place >= from)) {
        assert.deepEqual([...read(from, to)], [...content.subarray(from, to)], `flags ${flags}, ${from} to ${to}`);
      }
    }
    if (flags & SINGLE_UNIT) continue;
    const cut = openMpqFile(sourceOf(stored.subarray(0, -1)), 0, entry, "b.txt");
    assert.deepEqual(cut(0, 1024), content.subarray(0, 1024));
    assert.throws(() => cut(0, 1300), /truncated MPQ file/);
  }
});

test("a file that ends behind the archive or in impossible sectors is unreadable", async () => {
  const { blob, entry } = inSectors(packedContent, 1300, COMPRESSED);
  assert.equal(await readMpqFile(blob.slice(0, -1), 0, 0, entry), null);
  assert.equal(await readMpqFile(blob, 0, 16, entry), null);
  assert.equal(await readMpqFile(new Blob(["abc"]), 0, 0, { pos: 0, csize: 4, size: 4, flags: 0 }), null);
});

test("a zlib sector that inflates beyond its room makes the file unreadable", async () => {
  const sizeOf = async (inflated: number) => {
    const { blob, entry } = inSectors([zlibSector(new Uint8Array(inflated))], 100, COMPRESSED);
    return (await readMpqFile(blob, 0, 0, entry))?.size;
  };
  assert.deepEqual([await sizeOf(512), await sizeOf(513)], [512, undefined]);

  const unit = zlibSector(new Uint8Array(1 << 20));
  const entry = { pos: 0, csize: unit.length, size: 5000, flags: COMPRESSED | SINGLE_UNIT };
  assert.throws(() => unpackMpqFile(unit, 15, entry, ""), /more bytes than allowed/);
});

test("explode takes copies that overlap and says what is wrong", () => {
  assert.equal(new TextDecoder().decode(explode(IMPLODE_STREAM, 13)), "AIAIAIAIAIAIA");
  const cases: readonly (readonly [string, readonly number[]])[] = [
    ["implode: short", [0, 4]],
    ["implode: bad header", [0, 7, 0]],
    ["implode: eof", [0, 4, 0x82, 0x24]],
    ["implode: distance", [0, 4, 0xff, 0xff, 0xff]],
    ["implode: coded literals unsupported", [1, 4, 0]],
  ];
  for (const [message, bytes] of cases) assert.throws(() => explode(Uint8Array.from(bytes), 40), new Error(message));
});

test("damaged archives are read or rejected", async () => {
  const { blob, entry } = inSectors(packedContent, 1300, COMPRESSED);
  const stored = new Uint8Array(await blob.slice(entry.pos).arrayBuffer());
  assertWithstands((bytes) => unpackMpqFile(bytes, 0, entry, ""), stored, /MPQ|inflate/);
  assertWithstands((bytes) => explode(bytes, 4096), IMPLODE_STREAM, /implode/);

  const archive = buildMpq([{ name: "a", data: content }]);
  // Only the header, where all the counts and offsets are.
  const header = archive.subarray(0, MPQ_HEADER.size);
  assertWithstands(
    (bytes) => openMpqIndex(sourceOf(Uint8Array.of(...bytes, ...archive.subarray(32))))?.("a"),
    header,
    /MPQ/,
  );
});
