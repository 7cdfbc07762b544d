/**
 * The hero's death on the page: which panels close and which actions are blocked, what Escape does, and whose corpses
 * can be looted. The engine decides who is dead and which panels that closes.
 */
import type { Engine } from "../engine/engine.ts";
import { sameName } from "../engine/names.ts";
import { WINDOW_BUTTON, windowButtonPacket } from "../engine/packets/client-packets.ts";
import { RELATION_FLAG } from "../engine/packets/server-packets.ts";
import { SAVE_FLAG } from "../engine/records/engine-files.ts";
import type { JoinedCorpse } from "../engine/records/joined-units.ts";
import { PLAYER_MODE } from "../engine/values.ts";

export const PLAYER_DEAD = PLAYER_MODE.DD;

/** Panels by the numbers that the engine's rule knows them by. */
const DEATH_PANEL = Object.freeze({
  inventory: 0x01,
  character: 0x02,
  skillSelect: 0x03,
  skillTree: 0x04,
  chat: 0x05,
  npcMenu: 0x08,
  gameMenu: 0x09,
  automap: 0x0a,
  shop: 0x0c,
  quests: 0x0f,
  waypoint: 0x14,
  miniPanel: 0x15,
  party: 0x16,
  trade: 0x17,
  messageLog: 0x18,
  stash: 0x19,
  cube: 0x1a,
  help: 0x1f,
  hireling: 0x24,
});
export type DeathPanel = keyof typeof DEATH_PANEL;

/** The action name of the respawn packet. */
export const RESPAWN = "respawn";

/** Keys that send nothing to the server. */
const HARMLESS_ACTIONS: readonly string[] = ["Chat", "Run", "Stand Still", "Show Items"];

export type DeathRules = ReturnType<typeof bindDeathRules>;

export function bindDeathRules(engine: Engine) {
  const isCount = (value: number | null | undefined): value is number => Number.isInteger(value) && value! >= 0;

  const heroIsDown = (mode?: number | null): boolean =>
    isCount(mode) && engine.call("q9_hero_is_down", 0, mode, 0) !== 0;
  const closedOnDeath = (panel: number): boolean =>
    isCount(panel) && (panel === DEATH_PANEL.automap || engine.call("q9_death_closes_panel", panel) !== 0);

  return {
    heroIsDown,
    closedOnDeath,
    panelsClosedOnDeath: (): DeathPanel[] =>
      (Object.keys(DEATH_PANEL) as DeathPanel[]).filter((name) => closedOnDeath(DEATH_PANEL[name])),
    /** A dead hero sends nothing but the respawn, and that only once the death animation is over. */
    deathSendAllowed: (mode: number | null | undefined, what: string): boolean =>
      !heroIsDown(mode) || (what === RESPAWN && mode === PLAYER_DEAD),
    deathBlocksKey: (mode: number | null | undefined, code: string, action: string | null): boolean =>
      heroIsDown(mode) && code !== "Escape" && !HARMLESS_ACTIONS.includes(action ?? ""),
  };
}

interface ListedCharacter {
  readonly name: string;
  readonly flags: number;
}

/** Whether a hero is hardcore and of the expansion; one who isn't listed counts as an ordinary hero of the expansion. */
export function realmHeroFlags(characters?: readonly ListedCharacter[] | null, name?: string | null): number {
  const character = name ? characters?.find((listed) => sameName(listed.name, name)) : undefined;
  return character ? character.flags & (SAVE_FLAG.hardcore | SAVE_FLAG.expansion) : SAVE_FLAG.expansion;
}

/** The server's list may lag behind: hardcore characters of these lower-case names show as dead at once. */
export function markCharactersDead<T extends ListedCharacter>(
  characters: readonly T[],
  deadNames?: ReadonlySet<string> | null,
): readonly T[] {
  if (!deadNames?.size) return characters;
  const died = ({ name, flags }: T) => deadNames.has(name.toLowerCase()) && (flags & SAVE_FLAG.hardcore) !== 0;
  return characters.map((character) =>
    died(character) ? { ...character, flags: character.flags | SAVE_FLAG.dead } : character,
  );
}

export interface CorpseView {
  readonly guid: number;
  readonly owner: number;
  readonly own: boolean;
  readonly mode: number | undefined;
  readonly x: number;
  readonly y: number;
  // Only where the game's players are known.
  readonly lootable?: boolean;
  readonly name?: string;
}

/** A player as he was last drawn. */
interface DrawnPlayer {
  readonly guid: number;
  readonly x: number;
  readonly y: number;
  readonly mode?: number;
  readonly renderState?: { readonly mode: number } | null;
}

/** The players of the game, and what each allows the others. */
interface KnownPlayers {
  get(id: number): { readonly name: string } | null | undefined;
  relation(from: number, to: number): number;
}

/** The corpses in view. One whose owner has left the game is no target, and so isn't among them. */
export function realmCorpseViews(
  corpses: readonly JoinedCorpse[],
  players: readonly DrawnPlayer[],
  ownGuid?: number | null,
  roster: KnownPlayers | null = null,
): CorpseView[] {
  const me = ownGuid == null ? null : ownGuid >>> 0;
  return corpses.flatMap((pair): CorpseView[] => {
    const guid = pair.corpse >>> 0;
    const owner = pair.owner >>> 0;
    const body = players.find((player) => player.guid >>> 0 === guid);
    const ownerEntry = roster?.get(owner);
    if (!body || (roster && !ownerEntry)) return [];
    const own = owner === me;
    const view = { guid, owner, own, mode: body.renderState?.mode ?? body.mode, x: body.x, y: body.y };
    if (!roster || !ownerEntry) return [view];
    const isAllowed = me !== null && (roster.relation(owner, me) & RELATION_FLAG.loot) !== 0;
    return [{ ...view, lootable: own || isAllowed, name: ownerEntry.name }];
  });
}

export const corpseLootable = ({ lootable, own }: Pick<CorpseView, "lootable" | "own">): boolean => lootable ?? own;

export interface RealmDeathOptions {
  readonly rules: Pick<DeathRules, "heroIsDown" | "panelsClosedOnDeath">;
  readonly hardcore: () => boolean;
  /** Asks the server to respawn the hero. */
  readonly respawn: () => void;
  /** Save and Exit. Resolves false when the hero could not be written; the game then goes on. */
  readonly leave: () => Promise<boolean>;
  readonly close: (panels: readonly DeathPanel[]) => void;
  /** The trade with another player. */
  readonly trade?: () => { open: boolean } | null;
  readonly send?: (packet: Uint8Array) => void;
  /** The hardcore character is dead from here on. */
  readonly markDead?: () => void;
}

export type RealmDeath = ReturnType<typeof createRealmDeath>;

export function createRealmDeath({
  rules,
  hardcore,
  respawn,
  leave,
  close,
  trade = () => null,
  send = () => {},
  markDead = () => {},
}: RealmDeathOptions) {
  let down = false;
  let leaving = false;

  function fall(): void {
    const deal = trade();
    if (deal?.open) {
      send(windowButtonPacket(WINDOW_BUTTON.cancelTrade));
      deal.open = false;
    }
    // Already now, as his line may break before he leaves.
    if (hardcore()) markDead();
    close(rules.panelsClosedOnDeath());
  }

  async function quit(): Promise<void> {
    leaving = true;
    let hasLeft = false;
    try {
      hasLeft = await leave();
    } finally {
      // The next Escape tries again.
      if (!hasLeft) leaving = false;
    }
  }

  return {
    /** Call with the hero's mode on each update; returns true at the moment of death. */
    observe(mode?: number | null): boolean {
      const wasDown = down;
      down = rules.heroIsDown(mode);
      if (!down) leaving = false;
      if (!down || wasDown) return false;
      fall();
      return true;
    },
    /** True when Escape belonged to the death screen. */
    escape(mode?: number | null): boolean {
      if (!rules.heroIsDown(mode)) return false;
      if (mode !== PLAYER_DEAD || leaving) return true;
      respawn();
      if (hardcore()) void quit();
      return true;
    },
    /** A dead hardcore hero is on his way out of the game. */
    get leaving(): boolean {
      return leaving;
    },
  };
}
