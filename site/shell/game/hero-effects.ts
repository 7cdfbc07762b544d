/** The overlays of the hero's skills and states, in a game that isn't joined. */
import type { SessionSnapshot } from "../../engine/parsers/session-snapshot.ts";
import { UNIT_TYPE } from "../../engine/values.ts";
import { HERO_KEY } from "../../world/effects/state-fx.ts";
import { engineOf, type Shell } from "../state/shell.ts";

export function updateHeroEffects(shell: Shell, snapshot: SessionSnapshot, castSkillId: number): void {
  const { skillFx, stateFx } = shell.chrome;
  const { engineTicks } = shell.loop;
  const engine = engineOf(shell);
  const hero = snapshot.entities.find(({ type, id }) => type === UNIT_TYPE.player && id === snapshot.playerId);
  shell.frame.heroFx = [];
  if (!hero) return;
  const skills = skillFx?.update({ ...hero, hp: snapshot.player.hp }, castSkillId, engineTicks) ?? [];
  if (hero.hitPacketClass !== undefined) stateFx?.hit(HERO_KEY, engineTicks, hero.hitPacketClass);
  const holds = (state: number) => engine.call("q9_session_player_has_state", state) === 1;
  const timesSet = (state: number) => engine.call("q9_session_state_set_seq", UNIT_TYPE.player, hero.id, state);
  shell.frame.heroFx = [...skills, ...(stateFx?.update(holds, { t: engineTicks, seq: timesSet }) ?? [])];
}
