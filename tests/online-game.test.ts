/**
 * Two heroes play one game of the service, each in his own engine. Their connections break at many points, and no
 * item is ever duplicated or lost.
 */
import assert from "node:assert/strict";
import { after, test } from "node:test";
import { engineWithSampleGame } from "../engine/testing/engine.ts";
import { startTestService } from "../service/testing/test-service.ts";
import { WINDOW_BUTTON } from "../site/engine/packets/client-packets.ts";
import { WINDOW_CODE } from "../site/engine/packets/server-packets.ts";
import { ITEM_PAGE, PLAYER_CLASS } from "../site/engine/values.ts";
import { packets } from "../site/joined/packets.ts";
import { until } from "../site/lib/testing/until.ts";
import { canRetryJoin } from "../site/online/game-join.ts";
import { type OnlineHero, type OnlinePlayer, playOnline, playOnlineAgain } from "./play-online.ts";

const service = await startTestService();
after(service.stop);

const heroOf = async (character: string, charClass: number): Promise<OnlineHero> => ({
  service,
  character,
  charClass,
  module: (await engineWithSampleGame()).module,
});
const tova = await heroOf("Tova", PLAYER_CLASS.Barbarian);
const ilse = await heroOf("Ilse", PLAYER_CLASS.Sorceress);

const GIFT = "tps";

test("an interrupted join leaves the hero unchanged, and can be retried until the server has named him", async () => {
  /** Length of the WebSocket handshake response, in bytes. */
  const HANDSHAKE = 129;
  const breaks = [
    ["in the handshake", HANDSHAKE - 9, true],
    ["in the greeting", HANDSHAKE + 3, true],
    ["behind the greeting", HANDSHAKE + 4, false],
    ["in the answer to the logon", HANDSHAKE + 9, false],
    ["behind that answer", HANDSHAKE + 16, false],
    ["in the middle of the world", HANDSHAKE + 500, false],
  ] as const;
  const first = await playOnline(tova);
  const items = await first.items();
  assert.ok(items.includes(GIFT));
  await first.leave();
  for (const [where, most, canRetry] of breaks) {
    await assert.rejects(playOnline(tova, most), (error) => {
      assert.equal(canRetryJoin(error, {}), canRetry, `${where}: ${error}`);
      return true;
    });
    const back = await playOnlineAgain(tova);
    assert.deepEqual(await back.items(), items, where);
    await back.loseLine();
  }
});

interface Step {
  readonly what: string;
  act(giver: OnlinePlayer, friend: OnlinePlayer): unknown;
  isDone(giver: OnlinePlayer, friend: OnlinePlayer): boolean;
}

const giftOf = ({ world }: OnlinePlayer) => world.itemViews().find(({ itemCode }) => itemCode === GIFT)?.id ?? 0;

/** The steps of a trade, up to the final acceptance. */
const TRADE: readonly Step[] = [
  {
    what: "a trade is asked for",
    act: ({ protocol }, friend) => protocol.q9gsClientLocalClickPlayer?.(friend.hero().guid, true),
    isDone: (_, friend) => friend.windows.has(WINDOW_CODE.tradeAsked),
  },
  {
    what: "it is open",
    act: (_, friend) => friend.press(WINDOW_BUTTON.acceptRequest),
    isDone: (giver) => giver.windows.has(WINDOW_CODE.tradeChanged),
  },
  {
    what: "the gift is on the cursor",
    act: (giver) => giver.emit(packets.fromGrid(giftOf(giver)), "lift"),
    isDone: ({ world }) => world.cursorId !== 0,
  },
  {
    what: "the gift lies on the table",
    act: ({ emit, world }) => emit(packets.toGrid(world.cursorId, 0, 0, ITEM_PAGE.ownOffer), "lay"),
    isDone: (_, { world }) => world.itemViews().some(({ invPage }) => invPage === ITEM_PAGE.partnerOffer),
  },
  {
    what: "the giver has accepted",
    act: (giver) => giver.press(WINDOW_BUTTON.acceptOffer),
    isDone: (_, friend) => friend.windows.has(WINDOW_CODE.partnerAccepts),
  },
];

test("a trade interrupted at any step changes nothing, and a completed one stays completed", async () => {
  const friend = await playOnlineAgain(ilse);
  const theirs = await friend.items();
  let giver = await playOnlineAgain(tova);
  const own = await giver.items();

  async function tradeUpTo(steps: number): Promise<void> {
    await until("they see each other", () =>
      [giver, friend].every(({ protocol }) => protocol.q9gsClientPlayers().length === 2),
    );
    friend.windows.clear();
    for (const { what, act, isDone } of TRADE.slice(0, steps)) {
      act(giver, friend);
      await until(what, () => isDone(giver, friend));
    }
  }
  async function breakAndReturn(): Promise<void> {
    await giver.loseLine();
    await until("his friend sees him go", () => friend.protocol.q9gsClientPlayers().length === 1);
    giver = await playOnlineAgain(tova);
  }

  for (let steps = 1; steps <= TRADE.length; steps++) {
    await tradeUpTo(steps);
    await breakAndReturn();
    const where = `broken when ${TRADE[steps - 1]?.what}`;
    assert.deepEqual(await giver.items(), own, where);
    assert.deepEqual(await friend.items(), theirs, where);
  }

  await tradeUpTo(TRADE.length);
  giver.deafen();
  friend.press(WINDOW_BUTTON.acceptOffer);
  await until("the trade is done", () => friend.windows.has(WINDOW_CODE.tradeDone));
  await breakAndReturn();
  assert.deepEqual([...(await giver.items()), GIFT].sort(), own);
  assert.deepEqual(await friend.items(), [...theirs, GIFT].sort());
  await Promise.all([giver.leave(), friend.leave()]);
});
