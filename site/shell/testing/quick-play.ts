/**
 * Plays with quick hands in a game whose server answers at once, and again in one where it answers late: whatever the
 * line, the same presses move the same items.
 */
import assert from "node:assert/strict";
import {
  cursorItem,
  fitsBelt,
  inBelt,
  moveItem,
  whyNotWorn,
  wornAt,
  wornItem,
} from "../../../engine/server/items/inventory.ts";
import { openSpot } from "../../../engine/server/populate.ts";
import type { Random } from "../../../engine/server/random.ts";
import { travel } from "../../../engine/server/travel.ts";
import { engineWithSampleGame } from "../../../engine/testing/engine.ts";
import { findUnit, give, monsterNamed, person } from "../../../engine/testing/player.ts";
import { sampleGameData, sampleServer } from "../../../engine/testing/sample-game.ts";
import { CLIENT_PACKETS } from "../../engine/packets/client-packets.ts";
import { STAT } from "../../engine/packets/server-packets.ts";
import { BODY_LOC, ITEM_MODE, ITEM_PAGE, PLAYER_CLASS } from "../../engine/values.ts";
import { CUBE_CLOSE } from "../../items/storage-layout.ts";
import { LEFT_BUTTON, RIGHT_BUTTON } from "../../lib/mouse-buttons.ts";
import type { Point } from "../../lib/scene.ts";
import { INVENTORY_CLOSE } from "../../panel-basics/close-buttons.ts";
import { beltTargets } from "../hud/belt.ts";
import { heldItem } from "../items/held-item.ts";
import { realmInput } from "../joined/action-sender.ts";
import { realmNpc } from "../npc/conversation.ts";
import { layOnShelf } from "../npc/selling-and-repair.ts";
import { openPanelAt } from "../picking/pointer-owners.ts";
import { itemTargets } from "../probes/item-probes.ts";
import { sendToGame } from "../state/slices/connection-state.ts";
import { npcView, realmShopView } from "../state/slices/npc-state.ts";
import { playLate } from "./late-game.ts";

/** For the game whose answers come at once, and for the late one. */
const engines = [await engineWithSampleGame(), await engineWithSampleGame()] as const;
const data = await sampleGameData();

const PACK = ["box", "gax", "shd", "cap", "hp1", "hp1", "mp1", "mp1"];
const BELT = new Map([
  [0, "hp1"],
  [4, "mp1"],
  [8, "rvs"],
  [1, "ids"],
  [5, "mp1"],
  [2, "tps"],
]);

export interface PlayOptions {
  /** Null for a game on this machine. */
  readonly answerMs: number | null;
  readonly beside?: "stash" | "shop" | undefined;
  readonly expansion?: boolean;
}

/** A hero beside the stash or in a shop, with things that can be moved, worn, drunk, read, transmuted and sold. */
export async function play({ answerMs, beside = "stash", expansion = true }: PlayOptions) {
  const server = sampleServer(data);
  const hero = server.createHero({ name: "Tova", playerClass: PLAYER_CLASS.Barbarian, hardcore: false, expansion });
  const smith = person(server, "smith");
  const stash = findUnit(server, "object", ({ row }) => row.operate === "stash");
  const at = openSpot(server.game, beside === "shop" ? smith.at : stash.at, 1);
  travel(server.game, hero, server.game.ground.levels.get(1)!, at);
  hero.stats.set(STAT.strength, 200);
  for (const item of [...hero.items.values()]) if (item.bits.mode !== ITEM_MODE.worn) hero.items.delete(item.guid);
  moveItem(server.game, hero, give(server, { hero }, "lbl"), wornAt(BODY_LOC.belt));
  for (const [slot, code] of BELT) moveItem(server.game, hero, give(server, { hero }, code), inBelt(slot));
  for (const code of PACK) give(server, { hero }, code);
  give(server, { hero }, "rng", { flags: 0 });
  const { module } = engines[answerMs === null ? 0 : 1];
  const game = await playLate({ module, server, hero, answerMs });
  const { shell } = game;

  async function openShop(): Promise<void> {
    const drawn = { ...monsterNamed(smith), kind: "npc", classId: smith.row.classId, ...smith.at };
    Object.assign(shell.joined, { realmSceneEvidence: { players: [], monsters: [drawn] } });
    sendToGame(shell, CLIENT_PACKETS.interact.compose(monsterNamed(smith)));
    while (!npcView(shell)) await game.pass(100);
    while (realmNpc(shell).dismissSpeech());
    const trade = npcView(shell)?.entries?.find(({ action }) => action === "trade");
    if (trade) realmNpc(shell).choose(trade);
    await game.pass(2000);
  }
  if (beside === "shop") await openShop();

  return {
    ...game,
    ...(beside === "shop" && { openShop }),
    /** Each item of the hero with its place, and his gold, as the server has them. */
    belongings: () => [
      ...Array.from(hero.items.values(), ({ bits: { code, mode, page, x, y, bodyLoc, flags } }) => {
        const place = [`page ${page} ${x},${y}`, `slot ${bodyLoc}`, `belt ${x}`, "ground", "in hand"][mode];
        return `${code} ${place}${code === "rng" ? ` ${flags}` : ""}`;
      }).sort(),
      `gold ${hero.stats.get(STAT.gold)}`,
    ],
    /** Whether a body slot or the belt takes what he holds. */
    takes(group: string, at: number): boolean {
      const held = cursorItem(hero);
      if (!held || (group !== "slot" && group !== "belt")) return true;
      if (group === "belt") return fitsBelt(server.game, held);
      return whyNotWorn(server.game, hero, held, at, wornItem(hero, at)) === "";
    },
    position: () => hero.at,
    /** The panels that are open. */
    panels: () => [...shell.panels.open].sort().join(),
  };
}
export type QuickGame = Awaited<ReturnType<typeof play>>;

const middle = ({ left, top, width, height }: typeof CUBE_CLOSE): Point => [left + width / 2, top + height / 2];
export const WEAPON_TAB: Point = [440, 96];
const STEPS: readonly Point[] = [
  [400, 120],
  [400, 470],
  [250, 300],
  [560, 300],
];

/** The points of all that can be clicked. */
function controls({ shell }: QuickGame): Readonly<Record<string, Point>> {
  const { inventoryGrid, inventorySlots, stashGrid, cubeGrid, cubeButtons } = itemTargets(shell, 800, 600);
  const groups = { pack: inventoryGrid, slot: inventorySlots, stash: stashGrid, cube: cubeGrid, button: cubeButtons };
  const named = Object.entries(groups).flatMap(([group, points]) =>
    Object.entries(points ?? {}).map(([name, at]) => [`${group} ${name}`, at as Point] as const),
  );
  const input = realmInput(shell);
  const chest = input.clickTargets(12).find(({ kind }) => kind === "object");
  const steps = STEPS.filter((at) => !openPanelAt(shell, ...at) && input.pick(...at)?.kind === "ground");
  return {
    ...Object.fromEntries(named),
    ...Object.fromEntries(beltTargets(shell).map((at, slot) => [`belt ${slot}`, at])),
    ...(inventoryGrid && { tab: WEAPON_TAB, "close pack": middle(INVENTORY_CLOSE) }),
    ...(cubeGrid && { "close cube": middle(CUBE_CLOSE) }),
    ...Object.fromEntries(steps.map((at) => [`step ${at}`, at])),
    ...(chest && !openPanelAt(shell, ...chest.screen) && { chest: chest.screen }),
  };
}

/** A key, a control of `controls`, one with "use" (the right button) or "sell" (with Ctrl) before it, or a name of `SHOP`. */
interface QuickPress {
  readonly name: string;
  readonly after: number;
  /** It opens something, and the player goes on when he sees that. */
  readonly opens?: boolean;
}

/** A shop has no picture here, so its buttons are pressed by name. */
const SHOP: Readonly<Record<string, (game: QuickGame) => unknown>> = {
  "sell button": ({ shell }) => realmNpc(shell).setSellMode(!npcView(shell)?.sellMode),
  shelf: ({ shell }) => layOnShelf(shell),
  talk: (game) => game.openShop?.(),
};

const pointOf = (game: QuickGame, name: string): Point | undefined =>
  controls(game)[name.replace(/^(use|sell) (?!button)/, "")];

/** What isn't on the screen yet is clicked at `otherwise`. */
export async function press(game: QuickGame, { name, after }: QuickPress, otherwise?: Point): Promise<void> {
  await game.pass(after);
  if (SHOP[name]) return void (await SHOP[name](game));
  const at = pointOf(game, name) ?? otherwise;
  if (!at) assert.match(name, /^(Key[A-Z]|Digit\d|Escape|Backquote)$/, "a key, or a control that can be clicked now");
  if (!at) return game.key(name);
  await game.click(at, name.startsWith("use ") ? RIGHT_BUTTON : LEFT_BUTTON, { ctrlKey: name.startsWith("sell ") });
}

/** Makes the presses that `next` chooses in a game whose answers come at once, and then in one where they are late. */
export async function compare(
  options: PlayOptions,
  count: number,
  next: (game: QuickGame, i: number) => QuickPress,
): Promise<{ atOnce: QuickGame; late: QuickGame; presses: string }> {
  const atOnce = await play({ ...options, answerMs: null });
  const late = await play(options);
  const presses: string[] = [];
  try {
    for (let i = 0; i < count; i++) {
      const { name, after, opens } = next(atOnce, i);
      presses.push(`${name} after ${after} ms`);
      const at = pointOf(atOnce, name);
      for (const game of [atOnce, late]) await press(game, { name, after }, at);
      if (!opens) continue;
      // He may have to walk there first.
      await atOnce.pass(3000);
      for (let waits = 0; waits < 100 && late.panels() !== atOnce.panels(); waits++) await late.pass(100);
      await late.pass(1000);
    }
    for (const game of [atOnce, late]) await game.pass(5000);
  } finally {
    for (const game of [atOnce, late]) game.end();
  }
  return { atOnce, late, presses: presses.join(", ") };
}

/** What a player who sees the answers at once may do next. */
export function chooser(random: Random) {
  return function choose(game: QuickGame): QuickPress {
    const { shell } = game;
    const names = Object.keys(controls(game));
    const isHolding = heldItem(shell) !== null;
    const belongings = game.belongings();
    const shop = realmShopView(shell);
    if (game.openShop && !shop && !isHolding) return { name: "talk", after: 1000, opens: true };
    /** With an empty hand he goes for the items; he drops nothing on the ground, and wears what can be worn. */
    const isWorthIt = (name: string) => {
      const [group, cell] = name.split(" ");
      if (group === "chest" || group === "step") return !isHolding && !shop;
      if (!game.takes(group ?? "", Number(cell))) return false;
      const page = { pack: ITEM_PAGE.inventory, cube: ITEM_PAGE.cube, stash: ITEM_PAGE.stash }[group ?? ""];
      return isHolding || page === undefined || belongings.some((item) => item.includes(`page ${page} ${cell}`));
    };
    const groups = ["pack", "pack", "stash", "cube", "slot", "belt", "tab", "button", "close", "chest", "step", "step"];
    const of = (group: string) => names.filter((name) => name.startsWith(group) && isWorthIt(name));
    const keys = names.includes("tab") ? ["KeyI", "KeyC", "KeyW", "Digit1", "Digit3", "Digit4", "Backquote"] : ["KeyI"];
    const buttons = shop ? ["sell button", isHolding ? "shelf" : "sell button", "Escape"] : [];
    const name = random.pick(random.pick([keys, buttons, ...groups.map(of)].filter(({ length }) => length > 0)));
    const after = random.between(210, 420);
    if (isHolding || !name.startsWith("pack")) return { name, after, opens: name === "chest" };
    const at = name.replace("pack", "page 0");
    const verb = random.pick(shop && !shop.sellMode ? ["", "sell "] : ["", "", "use "]);
    // The cube opens, and a scroll waits for its target.
    const opens = !shop && [`box ${at}`, `ids ${at}`].some((item) => belongings.includes(item));
    return { name: `${opens ? "use " : verb}${name}`, after, opens };
  };
}
