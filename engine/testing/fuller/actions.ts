/** The hero's waiting action as the engine's own: it walks him to the unit, follows it, and acts once he is in reach. */
import { CLIENT_PACKETS } from "../../../site/engine/packets/client-packets.ts";
import { ACTION_RESULT, SKILL_PLAN } from "../../../site/engine/values.ts";
import { chebyshev } from "../../../site/lib/numbers.ts";
import { goalOf, isIdle, moveToUnit, planOf, skillOnUnit, startUse } from "../../client/actions.ts";
import type { Export, Exports, Family } from "../../exports/exports.ts";
import { joinedActionExports } from "../../exports/joined/joined-actions.ts";
import { subtileOf } from "../../map/pathfinding.ts";
import { REACH } from "../../rules/reach.ts";

const { interact, leftSkillOnUnit, walkToUnit, runToUnit } = CLIENT_PACKETS;

interface Waiting {
  /** The opcode of the packet that it ends in. */
  readonly op: number;
  readonly type: number;
  readonly guid: number;
  readonly runs: boolean;
}

export const actionExports: Family = (engine) => {
  const { joined } = engine;
  let waiting: Waiting | null = null;

  const isInReach = ({ type, guid }: Pick<Waiting, "type" | "guid">): number => {
    const goal = goalOf(joined.client, { type, guid });
    const { hero } = joined.client;
    if (!goal || !hero) return ACTION_RESULT.unknown;
    return Number(chebyshev(subtileOf(hero.at), subtileOf(goal.at)) <= REACH[goal.reach]);
  };

  const isReady = (action: Waiting): boolean =>
    action.op === interact.opcode
      ? isInReach(action) === 1
      : planOf(joined.client, action.op === leftSkillOnUnit.opcode, action) !== SKILL_PLAN.approach;

  function act(action: Waiting): number {
    waiting = null;
    const { op, type, guid } = action;
    const result =
      op === interact.opcode
        ? startUse(joined.client)
        : skillOnUnit(joined.client, op === leftSkillOnUnit.opcode, action);
    if (result === ACTION_RESULT.started) joined.client.news.sends.push({ op, type, guid });
    return result;
  }

  function walkTo(action: Waiting): number {
    const { type, guid, runs } = action;
    const result = moveToUnit(joined.client, { type, guid }, runs);
    waiting = result === ACTION_RESULT.started ? action : null;
    if (waiting) joined.client.news.sends.push({ op: (runs ? runToUnit : walkToUnit).opcode, type, guid });
    return result;
  }

  /** Every other command of the player ends what waits. */
  const ending = (exports: Exports): Exports =>
    Object.fromEntries(
      Object.entries(exports).map(([name, run]) => {
        const isCommand = /_local_(move|skill|fire|click)/.test(name);
        const command: Export = (...args) => {
          waiting = null;
          return (run as Export)(...args);
        };
        return [name, isCommand ? command : run];
      }),
    );

  return {
    ...ending(joinedActionExports(engine)),

    q9_realm_client_can_interact: (type, guid) => isInReach({ type, guid: guid >>> 0 }),

    q9_realm_client_local_act_on_unit(op, type, guid, runs) {
      const action = { op, type, guid: guid >>> 0, runs: runs === 1 };
      if (!goalOf(joined.client, action)) return ACTION_RESULT.unknown;
      return isReady(action) ? act(action) : walkTo(action);
    },

    q9_realm_client_motion_tick() {
      joined.tick();
      if (waiting && !goalOf(joined.client, waiting)) waiting = null;
      else if (waiting && isReady(waiting)) act(waiting);
      else if (waiting && isIdle(joined.client)) walkTo(waiting);
      return joined.client.tick;
    },
  };
};
