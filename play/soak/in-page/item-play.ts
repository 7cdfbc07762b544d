/** Random clicks and keys around the item panels. After each one, it notes what the page shows and the server holds. */
import type { Random } from "../../../engine/server/random.ts";
import { codeText } from "../../../site/engine/item-code.ts";
import { CLIENT_PACKET_BY_OPCODE } from "../../../site/engine/packets/client-packets.ts";
import { ITEM_FLAG, ITEM_MODE, ITEM_PAGE } from "../../../site/engine/values.ts";
import { tapKey } from "../../../site/input/input-common.ts";
import { LEFT_BUTTON, RIGHT_BUTTON } from "../../../site/lib/mouse-buttons.ts";
import type { Point } from "../../../site/lib/scene.ts";
import { pass, passUntil, shell } from "./clock.ts";
import {
  clickAt,
  closeEverything,
  isDead,
  type Places,
  pointsIn,
  press,
  SECOND,
  type,
  visit,
  walkTo,
  world,
} from "./visitor.ts";

const KEYS = ["KeyW", "KeyW", "Backquote", "Digit1", "Escape", "KeyI", "Space"];
const BESIDE_THE_PANELS: Point = [400, 30];
const TRANSMUTE: Point = [240, 335];

/** The packets that the server has accepted since the last look. */
const accepted: string[] = [];

export function watchPackets(): void {
  const module = window.Module!;
  const send = module._q9_local_q9gs_client!;
  const watched: typeof send = (packet, length) => {
    const name = CLIENT_PACKET_BY_OPCODE.get(module.HEAPU8[Number(packet)]!)?.name ?? "";
    const result = send(packet, length);
    if (result === 1) accepted.push(name);
    return result;
  };
  Object.assign(module, { _q9_local_q9gs_client: watched });
}

const shownItems = () =>
  world().items.map(({ id, code, mode, invPage, bodyLoc, gridX, gridY, goldAmount = 0 }) => {
    return { id, code: codeText(code), mode, page: invPage, bodyLoc, x: gridX, y: gridY, gold: goldAmount };
  });

function characterFile(): string {
  const save = shell().saveCharacter();
  if (!save || "error" in save) throw new Error("the engine composes no character file");
  return btoa(String.fromCharCode(...save.bytes));
}

/** What the server holds, and what it has accepted since the last look. */
export const lookAtServer = () => ({ accepted: accepted.splice(0), file: characterFile() });
export type ServerLook = ReturnType<typeof lookAtServer>;

export const look = () => ({
  items: shownItems(),
  gold: shell().npcPanelEvidence.gold,
  ...lookAtServer(),
});
export type Look = ReturnType<typeof look>;

const holdsItem = () => world().items.some(({ mode }) => mode === ITEM_MODE.cursor);

function clickItem(wanted: (item: Look["items"][number]) => boolean, button = LEFT_BUTTON): void {
  const { inventoryGrid, stashGrid } = shell().uiTargets();
  const item = shownItems().find((item) => item.mode === ITEM_MODE.stored && wanted(item));
  const point = item && (item.page === ITEM_PAGE.stash ? stashGrid : inventoryGrid)?.[`${item.x},${item.y}`];
  if (point) clickAt(point, { button });
}

/** For each window, whether it is open and how to open it. */
const WINDOWS = {
  stash: { isOpen: () => shell().stashEvidence.open, open: ({ stash }: Places) => visit(stash) },
  cube: {
    isOpen: () => shell().cubeEvidence.open,
    async open({ stash }: Places) {
      await visit(stash);
      clickItem(({ code }) => code === "box", RIGHT_BUTTON);
    },
  },
  shop: {
    isOpen: () => shell().npcPanelEvidence.shop,
    async open({ smith }: Places) {
      await visit(smith);
      for (const point of pointsIn(shell().uiTargets().npcMenu?.trade)) clickAt(point);
    },
  },
};
export type WindowName = keyof typeof WINDOWS;

/** A random point of a random group of controls. With an empty hand, cells that hold an item are likelier. */
function anyTarget(random: Random): Point {
  const { screen, skillSelect, ...targets } = shell().uiTargets();
  const cells = pointsIn([targets.inventoryGrid, targets.stashGrid]);
  const filled = holdsItem() ? [] : cells.filter((cell) => shell().touchItemAt(...cell));
  const cube = shell().cubeEvidence.open ? [[random.between(195, 285), random.between(195, 315)] as Point] : [];
  const transmute = cube.map(() => TRANSMUTE);
  const groups = [...Object.values(targets).map(pointsIn), cells, filled, filled, cube, cube, transmute];
  return random.pick(random.pick(groups.filter(({ length }) => length > 0)) ?? [BESIDE_THE_PANELS]);
}

function act(random: Random): void {
  const { stashGold, repairConfirm } = shell().uiTargets();
  const answers = pointsIn(repairConfirm);
  if (stashGold?.submit && random.chance(0.9)) {
    // Beside the stash the dialog moves gold, and any amount will do. Elsewhere it drops it, and some should be left.
    for (let i = 0; i < 6; i++) tapKey("Backspace", "Backspace");
    type(String(random.between(0, shell().stashEvidence.open ? 10 ** random.between(1, 6) : 50)));
    tapKey("Enter", "Enter");
  } else if (answers.length > 0 && random.chance(0.7)) clickAt(random.pick(answers));
  else if (random.chance(0.04)) tapKey(random.pick(KEYS));
  else if (holdsItem() && random.chance(0.01)) clickAt(BESIDE_THE_PANELS);
  else {
    const target = anyTarget(random);
    const button = random.chance(0.08) ? RIGHT_BUTTON : LEFT_BUTTON;
    const options = { button, shiftKey: random.chance(0.08), ctrlKey: random.chance(0.08) };
    for (let clicks = random.chance(0.2) ? 2 : 1; clicks > 0; clicks--) clickAt(target, options);
  }
}

/** Puts the item on the cursor into the inventory, so that the next click on the world doesn't drop it. */
async function freeHand(random: Random): Promise<void> {
  await closeEverything();
  await press("KeyI");
  for (let tries = 0; holdsItem() && tries < 10; tries++) {
    clickAt(random.pick(pointsIn(shell().uiTargets().inventoryGrid)));
    await pass(SECOND);
  }
  if (holdsItem()) clickAt(BESIDE_THE_PANELS);
  await pass(SECOND);
}

/** Returns a look for every burst of input. Within a burst the clicks come faster than the server answers. */
export async function playWithItems(random: Random, places: Places, name: WindowName, bursts: number) {
  const { isOpen, open } = WINDOWS[name];
  const looks = [look()];
  for (let i = 0; i < bursts; i++) {
    if (i % 5 === 0 && !(isOpen() && shell().inventoryVisible)) {
      if (holdsItem()) await freeHand(random);
      await open(places);
      await pass(SECOND);
    }
    for (let left = random.between(1, 5); left > 0 && !shell().gameMenuEvidence.open; left--) {
      act(random);
      shell().stepClock(random.between(0, 6));
    }
    if (shell().gameMenuEvidence.open) await closeEverything();
    await pass(SECOND / 2);
    looks.push(look());
  }
  return looks;
}

export async function liftAnItem(): Promise<void> {
  await closeEverything();
  await press("KeyI");
  if (!holdsItem()) clickItem(({ page }) => page === ITEM_PAGE.inventory);
  await passUntil(holdsItem);
}

/** Right-clicks a scroll of identify, which then waits for its target. */
export async function readyScroll(): Promise<void> {
  await press("KeyI");
  clickItem(({ code }) => code === "ids", RIGHT_BUTTON);
  await passUntil(() => world().items.some(({ itemFlags }) => itemFlags & ITEM_FLAG.aiming));
}

/** Stands among the monsters of the field until they have killed the hero, and gets up in the town. */
export async function die({ wilds }: Places): Promise<void> {
  for (const place of wilds[2]!) {
    await walkTo(place);
    for (let waits = 0; waits < 6 && !isDead(); waits++) await pass(10 * SECOND);
    if (!isDead()) continue;
    await closeEverything();
    return;
  }
  throw new Error("the hero survived the whole field");
}
