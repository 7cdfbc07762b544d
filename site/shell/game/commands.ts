/** Turns the queued pointer and key commands into actions of the joined game. */

import { COMMAND, type InputCommand } from "../../input/command-input.ts";
import { isSkillTarget, isWalkedTo, refOf } from "../../joined/actions/pick.ts";
import type { RealmInput } from "../../joined/actions/realm-input.ts";
import { useSkillKey } from "../hero/skill-buttons.ts";
import { useBeltSlot } from "../hud/belt.ts";
import { realmInput } from "../joined/action-sender.ts";
import { realmDeath } from "../joined/after-death.ts";
import { tickTrade } from "../social/trade.ts";
import { unresolvedWorldClick } from "../state/click-record.ts";
import { isConnected } from "../state/current-game.ts";
import type { Shell } from "../state/shell.ts";
import { protocolOf } from "../state/slices/connection-state.ts";
import { standsStill } from "./held-functions.ts";

/** Empties the command queue. Without an open game connection the commands are dropped. */
export function sendCommands(shell: Shell): void {
  const commands = shell.input.commands.drain();
  if (commands.length > 0) shell.game.worldDirty = true;
  if (!isConnected(shell)) return;
  const sender = realmInput(shell);
  // The last pointer move overtakes the others, but no repeat overtakes a press.
  const moves = commands.filter(isPointerMove);
  const latest = moves.findLast(({ held }) => !held) ?? moves.at(-1);
  for (const command of commands) {
    if (!isPointerMove(command) || command === latest) send(shell, sender, command);
  }
  sender.tick();
  noteCorpseRecovery(shell);
  tickTrade(shell);
}

const isPointerMove = ({ type, directional }: InputCommand) => type === COMMAND.MOVE && !directional;

function send(shell: Shell, sender: RealmInput, command: InputCommand): void {
  const { type, x = 0, y = 0, slot = 0, held = false, again = false } = command;
  const click = { x, y, held, again, stand: command.stand ?? standsStill(shell, held) };
  switch (type) {
    case COMMAND.MOVE:
      if (!command.directional) leftClick(shell, sender, click);
      else if (click.stand) shell.input.standStillSuppressedMoves++;
      else sender.step(x, y);
      break;
    case COMMAND.PRIMARY:
      if (command.secondary) rightClick(shell, sender, click);
      break;
    case COMMAND.INTERACT:
      sender.interactNearest();
      break;
    case COMMAND.BELT:
      useBeltSlot(shell, slot, command.merc === true);
      break;
    case COMMAND.RESPAWN:
      realmDeath(shell).escape(shell.game.snapshot.mode);
      break;
    case COMMAND.SKILL:
      useSkillKey(shell, sender, slot - 1);
      break;
  }
}

interface Click {
  readonly x: number;
  readonly y: number;
  readonly held: boolean;
  readonly again: boolean;
  readonly stand: boolean;
}

function leftClick(shell: Shell, sender: RealmInput, click: Click): void {
  const { game } = shell;
  const { x, y, held } = click;
  game.lastMoveCommand = { type: COMMAND.MOVE, x, y, directional: false, held };
  const record = unresolvedWorldClick(shell);
  // The queue holds whole pixels; the record of the press still has the exact point.
  const [px, py] = record && !held && record.at[0] === x && record.at[1] === y ? record.point : [x, y];
  const hit = sender.leftClick(px, py, click) || null;
  if (record) record.hit = hit?.kind ?? null;
  if (!hit) return;
  if (click.stand || !isWalkedTo(hit)) game.castHand = "left";
  if (hit.kind === "ground") return;

  const id = refOf(hit).guid;
  if (hit.kind === "corpse") game.pendingCorpseRecovery = id;
  if (hit.kind === "warp") game.lastWarpTaken = { id, x: hit.unit.x, y: hit.unit.y };
  if (!record) return;
  record.walkTo = [hit.unit.x, hit.unit.y];
  if (record.aim) record.aim.unitId = id;
}

function rightClick(shell: Shell, sender: RealmInput, click: Click): void {
  const { game } = shell;
  game.castHand = "right";
  const hit = sender.rightClick(click.x, click.y, click);
  if (!hit) return;
  game.lastSkillCommand = {
    skill: Math.max(0, protocolOf(shell)?.q9gsSelectedSkills()?.right ?? 0),
    targetId: isSkillTarget(hit) ? refOf(hit).guid : 0,
    result: 1,
    held: click.held,
    serial: (game.lastSkillCommand?.serial ?? 0) + 1,
  };
}

/** A clicked corpse has been recovered once the server no longer lists it. */
function noteCorpseRecovery(shell: Shell): void {
  const { game } = shell;
  const id = game.pendingCorpseRecovery;
  if (id === null) return;
  const corpses = protocolOf(shell)?.q9gsClientCorpses() ?? [];
  if (corpses.some(({ corpse }) => corpse === id)) return;
  game.lastCorpseRecovery = { id, result: 1 };
  game.pendingCorpseRecovery = null;
}
