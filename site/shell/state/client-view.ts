/**
 * The one shape through which the game screen reads its game and sends its commands. There are two views: one over the
 * engine's own session, and one over the state built from a server's packets. `clientView` picks between them.
 */
import type { HoverTarget, PointerContext } from "../../hud/hover-target.ts";
import type { Transport } from "../../online/transport.ts";
import type { Shell } from "./shell.ts";
import type { Session } from "./slices/game-state.ts";

/** Stands for a live world that has no engine session behind it. */
export const REALM_LIVE = Object.freeze({ realm: true });

export interface ClientView {
  /** Null while there is no world to show. */
  readonly live: Session | typeof REALM_LIVE | null;
  /** The same in both views. */
  readonly commands: ClientCommands;

  /** The plate for what lies under the pointer. */
  hoverTarget(): HoverTarget | null;
  pointerContext(): PointerContext | null;
  /** The id of the item on the cursor, 0 for none: as of this frame, and as of now. */
  pointerItem(): number;
  cursorItem(): number;
  /** In 1/256 points. */
  skillMana(id: number, level: number): number;
  playerStat(stat: number): number;
  playerGold(): number;
  /** `STAT.gold` or `STAT.stashGold`; 0 without a game. */
  goldStat(which: number): number;
  /** The gold on the stash page that is shown. */
  stashBalance(): number;
  /** A townsperson's menu or shop is open. */
  npcOpen(): boolean;
  /** Whether the game knows its flags; the page doesn't ask. Else `clientFlags` takes it for one of the expansion. */
  readonly hasClientFlags: boolean;
  /** `SAVE_FLAG` bits. */
  clientFlags(): number;
  /** −1 when unknown. */
  levelRain(): number;
  /** Returns an item's `BOX_STATE` bits. */
  readonly itemBoxState: ((itemId: number) => number) | null;
  weaponSet(): number;
  /** `WEAPON_HANDS` bits; −1 when unknown. */
  weaponHands(): number;
  /** −1 for an unbound key. */
  hotkeySkill(slot: number): number;
  /** 1 for the left hand. */
  hotkeyHand(slot: number): number;
}

/** A numeric result is 1 when the request went out, else 0: always in a game that is not joined, which takes none. */
export interface ClientCommands {
  available(): boolean;
  /** Resolves false when the character could not be written; the game then goes on. */
  saveAndExit(): Promise<boolean>;
  selectSkill(id: number, left: boolean): number;
  /** Travels from the waypoint whose menu is open; with 0 the menu only closes. */
  waypoint(levelId: number): number;
  respawn(): number;
  swapWeapons(): number;
  canSwapWeapons(): boolean;
  addStat(stat: number, points: number): number;
  addSkill(id: number): number;
  /** Presses a `WINDOW_BUTTON` of the stash or the cube. */
  button(button: number, amount: number): number;
  /** Sends or shows a typed chat line. */
  say(text: string): void;
  /** The connection that the hero's phrases go out on. */
  phraseSocket(): Transport | null;
}

export interface ClientViews {
  readonly spClientView: ClientView;
  readonly realmClientView: ClientView;
}

/** The only place that chooses a game's data source. */
export function clientView({ links, joined }: Shell): ClientView {
  const views = links.clientViews();
  return joined.realmSceneActive ? views.realmClientView : views.spClientView;
}

export const commandButton = (shell: Shell, button: number, amount = 0): number =>
  clientView(shell).commands.button(button, amount);
