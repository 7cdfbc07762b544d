/** Generates client packets for fuzzing: plausible, absurd, truncated and oversized ones. */
import { CLIENT_PACKETS, WINDOW_BUTTON } from "../../site/engine/packets/client-packets.ts";
import { STAT } from "../../site/engine/packets/server-packets.ts";
import { ITEM_PAGE } from "../../site/engine/values.ts";
import { type Game, type Hero, stat, type Unit } from "../server/game.ts";
import { cursorItem } from "../server/items/inventory.ts";
import { inReach } from "../server/movement.ts";
import type { Random } from "../server/random.ts";
import { unitIdFields } from "../server/unit-descriptions.ts";
import type { PacketName } from "./client-packet.ts";

const NAMES = Object.keys(CLIENT_PACKETS) as readonly PacketName[];

/** Actions that the client predicts: sent without it, they leave client and server out of step. */
const BEGUN_HERE: ReadonlySet<PacketName> = new Set([
  ...(["walkTo", "runTo", "walkToUnit", "runToUnit", "resync"] as const),
  ...(["leftSkillAt", "leftSkillOnUnit", "leftSkillHeldAt", "leftSkillHeldOnUnit"] as const),
  ...(["rightSkillAt", "rightSkillOnUnit", "rightSkillHeldAt", "rightSkillHeldOnUnit"] as const),
]);
const ABOUT_THE_LINE: ReadonlySet<PacketName> = new Set(["logon", "enterGame", "leaveGame"]);

/** A packet of the right length whose fields are filled one by one. */
export const compose = (name: PacketName, value: (field: string) => number): Uint8Array =>
  CLIENT_PACKETS[name].compose(
    new Proxy({}, { get: (_, field) => (field === "text" || field === "name" ? "x" : value(String(field))) }) as never,
  );

export const inSight = ({ client }: Hero): readonly Unit[] =>
  [...(client?.rooms ?? [])].flatMap(({ units }) => [...units]);

/** A random visible unit, mostly within reach; each kind is equally likely. */
function anyUnit(random: Random, hero: Hero): Unit {
  const near = inSight(hero).filter((unit) => inReach(hero, unit));
  const units = random.chance(0.7) ? near : inSight(hero);
  const kind = random.pick([...new Set(units.map((unit) => unit.kind))]);
  return random.pick(units.filter((unit) => unit.kind === kind));
}

/** A value that the field might have in an honest packet. */
function likely(random: Random, hero: Hero, field: string): number {
  const { talk } = hero;
  const onCursor = cursorItem(hero)?.guid;
  switch (field) {
    case "cursor":
    case "item":
      return (random.chance(0.6) && onCursor) || random.pick([...hero.items.keys(), ...(talk?.goods.keys() ?? []), 0]);
    case "target":
    case "armed":
      return (random.chance(0.3) && hero.aims) || random.pick([...hero.items.keys(), 0]);
    case "person":
      return talk?.person.guid ?? 0;
    case "page":
      return random.pick([ITEM_PAGE.inventory, ITEM_PAGE.ownOffer, ITEM_PAGE.cube, ITEM_PAGE.stash]);
    case "button":
      return random.pick(Object.values(WINDOW_BUTTON));
    case "amountHigh":
      return 0;
    case "amountLow":
    case "amount":
      return random.pick([0, 1, 100, stat(hero, STAT.gold)]);
    case "hero":
      return hero.guid;
    case "name":
      return talk?.offers[0]?.name ?? 0;
    case "action":
    case "stat":
    case "countLessOne":
      return random.between(0, 3);
    case "phrase":
      return random.between(0x19, 0x20);
    case "object":
      return hero.waypoint?.guid ?? 0;
    default:
      return random.between(0, 12);
  }
}

/** A value that it never should have. */
const absurd = (random: Random, game: Game) =>
  random.pick([() => random.word(), () => 0xffffffff, () => 0, () => random.pick([...game.units.keys()])])();

/**
 * A random packet. An honest player skips those that his client would predict. Of two candidates, the one accepted
 * less often so far is chosen.
 */
export function fuzzPacket(
  random: Random,
  game: Game,
  { hero, isHonest }: { readonly hero: Hero; readonly isHonest: boolean },
  taken: ReadonlyMap<PacketName, number>,
) {
  const isMad = random.chance(0.2);
  const names = NAMES.filter((name) => !ABOUT_THE_LINE.has(name) && !(isHonest && BEGUN_HERE.has(name)));
  const [one, other] = [random.pick(names), random.pick(names)];
  const rarer = (taken.get(one) ?? 0) < (taken.get(other) ?? 0) ? one : other;
  const name = isMad ? random.pick([...names, "logon", "enterGame"] as const) : rarer;
  const unit = unitIdFields(anyUnit(random, hero));
  const whole = compose(name, (field) => {
    if (isMad && random.chance(0.5)) return absurd(random, game);
    if (field === "type" || field === "guid") return unit[field];
    return likely(random, hero, field);
  });
  if (isMad && random.chance(0.3)) return { name, packet: whole.slice(0, random.between(0, whole.length - 1)) };
  return { name, packet: isMad && random.chance(0.1) ? Uint8Array.of(...whole, 0, 1, 2) : whole };
}
