/*
 * Feeds composed server packets to the realm's item model and reads back what it knows: where
 * items lie, what each player wears, what is on the cursor and how much gold the hero has. `world`
 * builds a fresh model for each use, so no state passes between tests, but within a test the feeds
 * build on one another and their order matters. Later tests replace the packets' knowledge with
 * lists from the engine, or the packet sizer with one that takes all the bytes.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { type ItemBits, PLAIN_ITEM, writeItem } from "../engine/item-bits.ts";
import { codeNumber } from "../engine/item-code.ts";
import { measureServerPacket, SERVER_PACKETS, STAT } from "../engine/packets/server-packets.ts";
import { BODY_LOC, ITEM_FLAG, ITEM_MODE, ITEM_PAGE } from "../engine/values.ts";
import { joinBytes } from "../lib/record.ts";
import { createRealmWorld, decodeItemHeader, type EngineItem, type RealmWorldOptions } from "./realm-items.ts";
import { createItemTable } from "./tables/items.ts";
import { tableFiles } from "./testing/table-files.ts";

const OWN = 0x01020304;
const header = ["code", "invwidth", "invheight", "wclass", "2handedwclass", "2handed", "belt", "flippyfile", "invfile"];
/**
 * A row's place in its table counts: "wsd" is second and has class id 1. The great axe has two
 * weapon classes, and the belt's record is 0, which must be told apart from having no belt.
 */
const items = createItemTable(
  tableFiles({
    weapons: [
      header,
      ["hax", 1, 3, "1hs", "", "", "", "flpax", "invhax"],
      ["wsd", 1, 3, "1hs"],
      ["gax", 2, 4, "2hs", "2ht", 1],
      ["dgr", 1, 2, "1ht"],
    ],
    armor: [header, ["cap", 2, 2], ["lbl", 2, 1, "", "", "", 0]],
    misc: [header, ["gld", 1, 1], ["hp1", 1, 1, "", "", "", "", "flphp1", "invhp1"]],
  }),
);

const NO_STAT = { saveBits: 9, saveAdd: 0, paramBits: 0, valShift: 0 };
/**
 * Each code is treated as a plain misc item, so the writer needs no weapon or armour fields. That
 * is enough here, as the model takes class, size and pictures from `items`.
 */
const BITS = {
  kinds: { get: () => ({ table: "misc" as const, stackable: false, types: new Set<string>() }) },
  stats: Array(200).fill(NO_STAT),
};
const bitsOf = (item: Partial<ItemBits>) => writeItem({ ...PLAIN_ITEM, ...item }, "wire", BITS);

/**
 * This packet names no owner, so the model has to credit the item to the hero or to the ground by
 * its contents.
 */
const own = (guid: number, action: number, item: Partial<ItemBits>) =>
  SERVER_PACKETS.item.compose({ action, guid, bits: bitsOf(item) });
/**
 * Owner type 0 is a player. The owner may be the hero or somebody else, which is how the tests
 * dress a second player.
 */
const owned = (guid: number, owner: number, action: number, item: Partial<ItemBits>) =>
  SERVER_PACKETS.ownedItem.compose({ action, guid, ownerType: 0, owner, bits: bitsOf(item) });

const AXE = { code: "hax", mode: ITEM_MODE.cursor };
const CAP = { code: "cap", mode: ITEM_MODE.worn, bodyLoc: BODY_LOC.head };
const SWORD = { code: "wsd", mode: ITEM_MODE.stored, page: ITEM_PAGE.inventory, x: 2, y: 1 };
const GREAT_AXE = { code: "gax", mode: ITEM_MODE.worn, bodyLoc: BODY_LOC.rightArm };

/**
 * The owner is set before anything is fed, so that packets carrying `OWN` count as the hero's.
 * `feed` joins its packets into one run of bytes, and `measureServerPacket` must find where each
 * one ends.
 */
function world(options: Partial<RealmWorldOptions> = {}) {
  const model = createRealmWorld({ items, ...options });
  model.setOwner(OWN);
  return { model, feed: (...packets: Uint8Array[]) => model.feed(joinBytes(packets), measureServerPacket) };
}

test("an item's head says where it is and what it is", () => {
  const ground = decodeItemHeader(bitsOf({ code: "hax", mode: ITEM_MODE.ground, x: 5010, y: 5020 }));
  assert.deepEqual([ground?.x, ground?.y, ground?.page, ground?.quality], [5010, 5020, ITEM_PAGE.none, 2]);
  const gold = decodeItemHeader(bitsOf({ code: "gld", flags: ITEM_FLAG.compact, gold: 321 }));
  // The code is "gld" padded with a blank, its first letter in the lowest byte.
  assert.deepEqual([gold?.goldAmount, gold?.code], [321, 0x20646c67]);
  const ear = bitsOf(AXE);
  // The ear flag lies in the third byte of the little-endian flags, hence the shift by 16. The
  // head of an ear isn't read as an item's.
  ear[2]! |= ITEM_FLAG.ear >> 16;
  assert.equal(decodeItemHeader(ear), null);
  assert.equal(decodeItemHeader(Uint8Array.of(1, 2)), null);
});

test("packets place items on the hero, in his bags and on the ground", () => {
  const { model, feed } = world();
  feed(
    own(1, 1, SWORD),
    own(2, 4, CAP),
    own(3, 1, { code: "hp1", mode: ITEM_MODE.belt, x: 1 }),
    own(4, 1, AXE),
    own(5, 3, { code: "hax", mode: ITEM_MODE.ground, x: 100, y: 200 }),
  );
  // Views come in the order in which the items were told. The gap skips item 4, which is on the
  // cursor but still has a view.
  const [sword, cap, potion, , axe] = model.itemViews();
  assert.deepEqual([sword?.invPage, sword?.gridX, sword?.gridY, sword?.classId], [0, 2, 1, 1]);
  // An item worn or in the belt is on no page, which shows as 255; a belt item's `gridX` is its
  // place in the belt.
  assert.deepEqual([cap?.mode, cap?.bodyLoc, potion?.invPage, potion?.gridX], [1, 1, 255, 1]);
  assert.deepEqual([axe?.landed, axe?.x, axe?.invPage, axe?.flippyFile], [true, 100, 255, "flpax"]);
  assert.equal(model.cursorId, 4);

  // The cursor holds one item, so the sword pushes out axe 4. Once the sword goes to the stash,
  // the cursor is empty and doesn't return to the axe.
  feed(owned(1, OWN, 5, { ...SWORD, mode: ITEM_MODE.cursor }));
  assert.equal(model.cursorId, 1);
  feed(own(1, 1, { ...SWORD, page: ITEM_PAGE.stash, x: 4 }));
  assert.deepEqual([model.cursorId, model.itemViews()[0]?.invPage], [0, ITEM_PAGE.stash]);
  feed(owned(1, OWN, 5, SWORD));
  // The four are the sword, the cap, the potion and the axe on the ground.
  assert.equal(model.ownItemCount, 4);
  assert.ok((model.rawItem(2)?.length ?? 0) > 8);
  // Type 4 is an item. Action 11 offers item 9 in a shop, so it mustn't raise the hero's count,
  // although it names the same place as his sword.
  feed(SERVER_PACKETS.removeUnit.compose({ type: 4, guid: 5 }), own(9, 11, SWORD));
  assert.equal(model.ownItemCount, 3, "the axe is gone, and what a shop has is not his");
  model.reset();
  assert.deepEqual(model.itemViews(), []);
});

test("one item fits a place, and each player wears his own", () => {
  const { model, feed } = world();
  // With nothing in hand the class is "hth" and the weapon's id is 0.
  assert.deepEqual([model.weaponClassOf(), model.weaponId], ["hth", 0]);
  feed(own(1, 4, { ...GREAT_AXE, code: "hax" }));
  assert.equal(model.weaponClassOf(), "1hs");
  // The new great axe replaces item 1, as both claim the hero's right arm, while player 777 keeps
  // his own weapon in the same place. A two-handed weapon uses its second class, "2ht", rather
  // than "2hs".
  feed(own(2, 4, GREAT_AXE), owned(3, 777, 9, { ...GREAT_AXE, code: "wsd" }));
  assert.deepEqual([model.weaponClassOf(), model.weaponClassOf(777), model.ownItemCount], ["2ht", "1hs", 1]);
  assert.equal(model.weaponId, 2);
  // Without a belt the record is 2; the worn "lbl" below brings it to the 0 from its table row.
  assert.equal(model.beltRecord(), 2);
  const belt = own(4, 4, { code: "lbl", mode: ITEM_MODE.worn, bodyLoc: BODY_LOC.belt });
  // The belt is sent again after the sword, to show that a repeated item is updated where it
  // stands and not moved to the end.
  feed(belt, own(5, 1, SWORD), belt);
  assert.equal(model.beltRecord(), 0);
  assert.deepEqual(
    model.itemViews().map(({ id }) => id),
    [2, 4, 5],
    "an item that is told again keeps its place",
  );

  const dies = (owner: number) => SERVER_PACKETS.corpseTakesItems.compose({ on: 1, owner, corpse: 1 });
  // The corpse takes what the hero wears, weapon and belt, but leaves the sword in his bags and
  // the other player's gear.
  feed(dies(OWN));
  assert.deepEqual([model.itemViews().map(({ id }) => id), model.wornBy(777).length], [[5], 1]);
  feed(dies(777));
  assert.deepEqual(model.wornBy(777), []);
});

test("two one-handed weapons are drawn as a pair, led by the right one", () => {
  const { model, feed } = world();
  const arm = (code: string, bodyLoc: number) => ({ code, mode: ITEM_MODE.worn, bodyLoc });
  feed(own(1, 4, arm("hax", BODY_LOC.leftArm)));
  assert.deepEqual([model.lookOf().weaponClass, model.lookOf().primaryWeaponId], ["1hs", 1]);
  // The left weapon came first, yet the right one leads. Two of class "1hs" make "1ss"; below,
  // "1ht" on the right with "1hs" on the left makes "1st".
  feed(own(2, 4, arm("wsd", BODY_LOC.rightArm)));
  const { weaponClass, primaryWeaponId, items } = model.lookOf();
  assert.deepEqual([weaponClass, primaryWeaponId, items.length], ["1ss", 2, 2]);
  feed(owned(3, 777, 9, arm("dgr", BODY_LOC.rightArm)), owned(4, 777, 9, arm("wsd", BODY_LOC.leftArm)));
  assert.deepEqual([model.lookOf(777).weaponClass, model.lookOf(777).primaryWeaponId], ["1st", 3]);
});

test("an item that aims is in use until the cursor lets go or loses it", () => {
  const { model, feed } = world();
  const aim = (kind: number) => SERVER_PACKETS.aimItem.compose({ kind, guid: 4, word: 0xffff });
  // Aiming with an item that isn't known yet changes nothing and asks for no inventory.
  feed(aim(0));
  assert.deepEqual([model.useItem, model.takeInventoryAsks()], [null, 0]);
  feed(own(4, 1, AXE), aim(0));
  // Taking the asks also resets them, so the second call returns 0. The array is evaluated from
  // left to right, and the expected 1 and 0 depend on that.
  assert.deepEqual([model.useItem, model.takeInventoryAsks(), model.takeInventoryAsks()], [{ id: 4, kind: 0 }, 1, 0]);
  assert.equal((model.itemViews()[0]?.itemFlags ?? 0) & ITEM_FLAG.aiming, ITEM_FLAG.aiming);
  // Kind 0xff ends the aiming.
  feed(aim(0xff));
  assert.equal(model.useItem, null);
  // The packet names a player, not an item: guid 5 isn't the hero and leaves his cursor alone.
  // With `OWN` the item is removed altogether, so his count falls to 0 too.
  feed(SERVER_PACKETS.clearCursor.compose({ type: 0, guid: 5 }));
  assert.equal(model.cursorId, 4);
  feed(SERVER_PACKETS.clearCursor.compose({ type: 0, guid: OWN }));
  assert.deepEqual([model.cursorId, model.ownItemCount], [0, 0]);
});

test("the engine's item list takes precedence over the packets", () => {
  const item = (guid: number, code: string, place: Partial<EngineItem> = {}): EngineItem => ({
    guid,
    code: codeNumber(code),
    mode: 0,
    x: 0,
    y: 0,
    page: 255,
    bodyLoc: 0,
    quality: 2,
    flags: 0x10,
    ...place,
  });
  // Owner 0 stands for the hero, and 85 is the 0x55 asked for below. Item 13 has a code that is in
  // no table, so it gets no view.
  const holds: Record<number, EngineItem[]> = {
    0: [
      item(10, "cap", { mode: ITEM_MODE.cursor }),
      item(11, "hp1", { page: 0, x: 3, y: 1 }),
      item(12, "gax", { mode: ITEM_MODE.worn, bodyLoc: 4, flags: 0x4010 }),
      item(13, "zzz"),
    ],
    85: [item(14, "wsd", { mode: ITEM_MODE.worn, bodyLoc: 4 })],
  };
  const asked: number[] = [];
  const heldItems = (owner: number) => {
    asked.push(owner);
    return holds[owner] ?? [];
  };
  const held = world({ heldItems });
  // The gold on the ground comes from packets and stays, as the engine only lists held items here.
  // Axe 6 is the hero's by packet alone and gives way to the engine's list.
  held.feed(own(5, 3, { code: "gld", flags: ITEM_FLAG.compact, gold: 55, mode: ITEM_MODE.ground }), own(6, 1, AXE));
  assert.deepEqual(
    held.model.itemViews().map(({ id, goldAmount, itemFlags }) => [id, goldAmount, itemFlags & 0x4000]),
    [
      [5, 55, 0],
      [10, -1, 0],
      [11, -1, 0],
      [12, -1, 0x4000],
    ],
  );
  assert.deepEqual(
    [held.model.cursorId, held.model.weaponClassOf(), held.model.weaponClassOf(0x55)],
    [10, "2ht", "1hs"],
  );
  // Views, cursor and weapon class all need the hero's items, yet the engine is asked for them
  // once; the answer is kept until then.
  assert.deepEqual(asked, [0, 0x55]);

  const ground = [item(77, "gld", { mode: ITEM_MODE.ground, x: 5, gold: 321 })];
  // A ground list alone is enough to set the packets' items aside: axe 6 has neither a view nor
  // raw bits. The item in use comes from the engine as well.
  const all = world({ groundItems: () => ground, useItemState: () => ({ id: 10, kind: 0 }) });
  all.feed(own(6, 1, AXE));
  assert.deepEqual(
    all.model.itemViews().map(({ id, goldAmount }) => [id, goldAmount]),
    [[77, 321]],
  );
  assert.deepEqual([all.model.useItem, all.model.rawItem(6)], [{ id: 10, kind: 0 }, null]);
});

test("gold is the hero's own stat", () => {
  const { model } = world({ heroStat: (stat) => (stat === STAT.gold ? -1 : 123456) });
  // Gold is read as unsigned, so a stat of -1 becomes 0xffffffff rather than a debt.
  assert.deepEqual([model.gold, model.stashGold], [0xffffffff, 123456]);
});

test("the sizer alone decides how long a packet is", () => {
  const { model } = world();
  // This sizer claims all the bytes it is given, so each packet is fed by itself.
  const feedWhole = (packet: Uint8Array) => model.feed(packet, ({ length }) => length);
  const ids = () => model.itemViews().map(({ id }) => id);
  // The third byte is where the packet states its own length. Neither 0 nor 255 there may keep the
  // item from being read, and the packet cut to 12 bytes must leave item 2 as it was.
  feedWhole(own(1, 3, { code: "hax", mode: ITEM_MODE.ground }).fill(0, 2, 3));
  feedWhole(owned(2, OWN, 6, CAP).fill(255, 2, 3));
  feedWhole(owned(2, OWN, 8, CAP).subarray(0, 12));
  assert.deepEqual(ids(), [1, 2]);
  // Loading an act clears the ground, so item 1 goes, while the worn cap stays with the hero.
  feedWhole(Uint8Array.of(SERVER_PACKETS.loadAct.opcode));
  assert.deepEqual(ids(), [2]);
});
