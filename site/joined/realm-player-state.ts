/** Which player the game screen draws at its centre, in which animation, and which other players it shows. */
import type { MonsterActor, MonsterAnimation } from "../engine/parsers/monster-animations.ts";
import type { SessionMotion } from "../engine/parsers/session-side-records.ts";
import type { RenderIdentity, SessionSnapshot } from "../engine/parsers/session-snapshot.ts";
import type { JoinedPlayer } from "../online/protocol/players.ts";

type Items = SessionSnapshot["items"];

/** The hero's motion as the engine's session reports it; empty in a joined game. */
export type HeroMotion = Partial<SessionMotion> & { readonly presentationMode?: number | null };

/** What the player renderer needs to pick a hero's frame. */
export interface PlayerRenderState {
  readonly playerClass: number;
  readonly mode: number;
  readonly direction?: number | undefined;
  readonly framePrecise?: number | undefined;
  readonly frameCountPrecise?: number | undefined;
  readonly animSpeed?: number | undefined;
  readonly seqMode?: number | undefined;
  readonly seqFrame?: number | undefined;
  readonly moving?: boolean;
  readonly tick: number;
  readonly act: number;
  readonly weaponClass?: string | undefined;
  readonly items: Items;
  readonly form?: MonsterAnimation | MonsterActor | undefined;
  readonly renderIdentity?: RenderIdentity | undefined;
  readonly primaryWeaponId?: number | undefined;
}

export interface PlayerRenderSource {
  /** "realm": the packet-built client; "local": the engine's session. */
  readonly source: "realm" | "local" | "none";
  readonly x: number;
  readonly y: number;
  readonly preciseX?: number | undefined;
  readonly preciseY?: number | undefined;
  readonly guid?: number;
  readonly classId?: number;
  readonly reassignments?: number;
  readonly renderState?: PlayerRenderState;
}

/** What a player of a joined game wears, and how he fights with it. */
export interface WornItems {
  readonly weaponClass: string;
  /** The weapon in the leading hand; 0 for none. */
  readonly primaryWeaponId: number;
  readonly items: Items;
}

const NO_SOURCE: PlayerRenderSource = Object.freeze({ source: "none", x: 0, y: 0 });
const NOTHING_WORN: WornItems = Object.freeze({ weaponClass: "hth", primaryWeaponId: 0, items: [] });

/** Why a player can't be drawn; "" when he can. */
export function realmPlayerGate(player: JoinedPlayer | null | undefined): string {
  if (!player) return "no-player-state";
  if (!player.active) return "inactive";
  if (!player.clientRoomActive) return "client-room-inactive";
  return player.x === 0 && player.y === 0 ? "no-position" : "";
}

const isDrawable = (player: JoinedPlayer | null | undefined): player is JoinedPlayer => realmPlayerGate(player) === "";

/** The render state of any player of a joined game. */
export function joinedRenderState(
  player: JoinedPlayer,
  tick: number,
  act: number,
  worn: WornItems = NOTHING_WORN,
): PlayerRenderState {
  const motion = player.motion?.active ? player.motion : null;
  return {
    playerClass: player.classId,
    mode: motion?.mode ?? player.initialMode,
    direction: motion?.direction ?? player.initialDirection,
    framePrecise: motion?.framePrecise,
    frameCountPrecise: motion?.frameCountPrecise,
    animSpeed: motion?.animSpeed,
    seqMode: motion?.seqMode,
    seqFrame: motion?.seqFrame,
    tick,
    act,
    ...worn,
    form: player.form ?? undefined,
  };
}

function localSource(snapshot: SessionSnapshot, motion: HeroMotion | null): PlayerRenderSource {
  const { playerClass, tick, act, items } = snapshot;
  const { x, y, weaponClass, renderIdentity, form, primaryWeaponId } = snapshot.player;
  const mode = motion?.presentationMode ?? snapshot.mode;
  const look = { weaponClass, renderIdentity, form, primaryWeaponId, items };
  return {
    source: "local",
    x,
    y,
    classId: playerClass,
    renderState: { ...motion, ...look, playerClass, mode, tick, act },
  };
}

/** The hero of a joined game, in the act that the scene shows. */
export interface JoinedHero {
  readonly player: JoinedPlayer | null;
  readonly act: number;
  readonly worn?: WornItems | undefined;
}

/** While a game is joined only its client counts, even when the engine's session has a hero too. */
export function selectPlayerRenderSource(
  snapshot: SessionSnapshot | null,
  motion: HeroMotion | null,
  joined: JoinedHero | null,
): PlayerRenderSource {
  if (!joined) return snapshot ? localSource(snapshot, motion) : NO_SOURCE;
  const { player, act, worn } = joined;
  if (!isDrawable(player)) return NO_SOURCE;
  const { guid, x, y, preciseX, preciseY, classId, reassignments } = player;
  const renderState = joinedRenderState(player, snapshot?.tick ?? 0, act, worn);
  return { source: "realm", guid, x, y, preciseX, preciseY, classId, reassignments, renderState };
}

/** In fractional subtiles. A unit at rest stands in the middle of its subtile. */
export function realmCameraCentre(source: Pick<PlayerRenderSource, "x" | "y" | "preciseX" | "preciseY">) {
  const { x, y, preciseX, preciseY } = source;
  return preciseX !== undefined && preciseY !== undefined ? { x: preciseX, y: preciseY } : { x: x + 0.5, y: y + 0.5 };
}

/** The players in the hero's level. During a level change the client also holds rooms of the other level. */
function visibleRealmPlayers(players: readonly JoinedPlayer[], selected: JoinedPlayer | null): JoinedPlayer[] {
  const level = selected?.active && selected.clientRoomActive ? selected.clientRoomLevel : 0;
  if (level === 0) return [];
  return players.filter((player) => isDrawable(player) && player.clientRoomLevel === level);
}

/** The same, and the hero whenever he can be drawn: the camera follows him. */
export function realmScenePlayers(roster: readonly JoinedPlayer[], selected: JoinedPlayer | null): JoinedPlayer[] {
  const visible = visibleRealmPlayers(roster, selected);
  const isMissing = isDrawable(selected) && !visible.some(({ guid }) => guid === selected.guid);
  return isMissing ? [...visible, selected] : visible;
}
