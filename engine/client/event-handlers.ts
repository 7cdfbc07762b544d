/** Handlers of the packets that the page presents: text lines, sounds, windows and films. */
import { AIM_KIND, STAT, WINDOW_CODE } from "../../site/engine/packets/server-packets.ts";
import { SESSION_EVENT } from "../../site/engine/records/joined-game.ts";
import { UNIT_FX_KIND } from "../../site/engine/records/joined-units.ts";
import { SOUND_EVENT } from "../../site/engine/records/sounds.ts";
import { UNIT_TYPE } from "../../site/engine/values.ts";
import { eventText } from "./event-wording.ts";
import type { PacketHandlers } from "./packet-handlers.ts";
import { showEffect } from "./skill-effects.ts";
import { announce, type ClientState, type SessionEvent } from "./state.ts";
import { moverOf } from "./unit-handlers.ts";

const MOST_EVENTS = 256;
const MOST_FILMS = 8;
const NO_EVENT: SessionEvent = { op: 0, a: 0, b: 0, c: 0, d: 0, text: "" };

const tell = (client: ClientState, event: Partial<SessionEvent>) =>
  announce(client.news.events, { ...NO_EVENT, ...event }, MOST_EVENTS);

const WINDOWS: ReadonlySet<number> = new Set([WINDOW_CODE.stash, WINDOW_CODE.cube, WINDOW_CODE.close]);

export const EVENT_HANDLERS = {
  gameFlags(client, flags) {
    client.flags = flags;
    // Whoever joins a game from the realm's list knows no difficulty before.
    client.difficulty = flags.difficulty;
    client.starts++;
    const { difficulty: a, flags: b, expansion: c, ladder: d } = flags;
    tell(client, { op: SESSION_EVENT.gameFlags, a, b, c, d });
  },

  /** The hero's own sounds become events; other units' sounds play at their position. */
  unitSound(client, { type, guid, event }) {
    const isOwn = type === UNIT_TYPE.player && guid === client.hero?.guid;
    const unit = moverOf(client, { type, guid });
    // The page detects a level-up itself and must know that this sound belongs to it.
    if (isOwn && event !== SOUND_EVENT.levelUp)
      tell(client, { op: SESSION_EVENT.unitSound, a: type, b: guid, c: event });
    else if (unit) showEffect(client, unit, { kind: UNIT_FX_KIND.soundEvent, row: event, skill: unit.classId });
  },
  overheadTextEnds: (client, { type, guid }) => tell(client, { op: SESSION_EVENT.overheadTextEnds, a: type, b: guid }),

  aimItem(client, { kind, guid }) {
    client.aim = kind === AIM_KIND.armed ? { guid, kind } : null;
    tell(client, { op: SESSION_EVENT.itemTakenUp, d: Number(kind === AIM_KIND.armed) });
  },
  eventLine(client, line) {
    const text = eventText(client, line);
    if (text !== "") tell(client, { op: SESSION_EVENT.messageLine, b: line.colour, text });
  },
  window(client, { code }) {
    if (WINDOWS.has(code)) tell(client, { op: SESSION_EVENT.panel, a: code });
  },
  /** Coins are heard when they change hands. A smith with nothing to mend takes none. */
  deal(client, { gold }) {
    const coins = client.staticData.table("Sounds").find("Sound", "gold");
    if (gold !== client.stats.get(STAT.gold)) tell(client, { op: SESSION_EVENT.interfaceSound, a: coins });
  },
  film: ({ news }, { film }) => announce(news.films, film, MOST_FILMS),
} satisfies PacketHandlers;
