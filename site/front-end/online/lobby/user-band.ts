/** The users of the channel: a list of their names, and the band that shows a few of them with their figures. */
import { CHAT_EVENT } from "../../../engine/packets/chat-messages.ts";
import { TEXT_COLOUR } from "../../../engine/values.ts";
import { clamp } from "../../../lib/numbers.ts";
import type { ChatEvent } from "../../../online/chat/chat-events.ts";
import { parseStatstring, type Statstring } from "../../../online/chat/skar-statstring.ts";
import { hardcoreMark } from "../../characters/character-card.ts";
import { list, type Scroll } from "../scrolling.ts";
import { button, line, text, type Widget } from "../widgets.ts";
import { BAND, CHAT } from "./lobby-layout.ts";
import type { LobbyFigure } from "./skar-lobby-figure.ts";

interface User {
  /** The name that the chat server knows him by. */
  readonly username: string;
  readonly stats: Statstring;
}

const USER_EVENTS: readonly number[] = [CHAT_EVENT.userPresent, CHAT_EVENT.userJoined, CHAT_EVENT.userChanged];
/** Keeps neighbours from moving in step. */
const FIGURE_OFFSET_MS = 330;

const nameOf = ({ username, stats }: User) => stats.name || username;
const levelOf = ({ valid, level, className }: Statstring) => (valid ? `Level ${level} ${className}` : "");
const colourOf = ({ stats }: User) => (stats.hardcore ? TEXT_COLOUR.red : TEXT_COLOUR.gold);

function tipOf(user: User): string[] {
  const { username, stats } = user;
  const kind = [stats.expansion && "Expansion", stats.ladder && "Ladder", hardcoreMark(stats)]
    .filter(Boolean)
    .join(", ");
  const chatName = username === nameOf(user) ? "" : `In chat: ${username}`;
  return [nameOf(user), chatName, levelOf(stats), kind, stats.realm && `Realm: ${stats.realm}`].filter(Boolean);
}

const placeOf = (index: number) => ({ ...BAND.firstPlace, x: BAND.firstPlace.x + index * BAND.firstPlace.width });

export function createUserBand(figure: LobbyFigure) {
  const listScroll: Scroll = { first: 0 };
  let users: User[] = [];
  let wantedFirst = 0;

  const lastFirst = () => Math.max(0, users.length - BAND.places);
  const first = () => Math.min(wantedFirst, lastFirst());
  const shown = () => users.slice(first(), first() + BAND.places);

  function scrollTo(index: number): boolean {
    const before = first();
    wantedFirst = clamp(index, 0, lastFirst());
    return wantedFirst !== before;
  }
  const scrollBy = (places: number) => scrollTo(first() + places);

  function placeWidgets(user: User, index: number): Widget[] {
    const place = placeOf(index);
    const row = (n: number) =>
      line(place.x + BAND.textLeft, place.y + BAND.textTop + n * BAND.linePitch, place.width - BAND.textLeft);
    return [
      text(row(0), nameOf(user), { colour: colourOf(user) }),
      text(row(1.2), levelOf(user.stats), { font: "small" }),
      text(row(2), user.stats.realm, { font: "small", colour: TEXT_COLOUR.grey }),
      text(row(2.8), hardcoreMark(user.stats), { font: "small", colour: TEXT_COLOUR.red }),
      { kind: "zone", box: place, tip: tipOf(user), scrollBy },
    ];
  }

  return {
    get count(): number {
      return users.length;
    },

    clear(): void {
      users = [];
      wantedFirst = listScroll.first = 0;
    },

    /** Adds, updates or removes the user of a user event; other events change nothing. */
    apply({ event, username, raw }: ChatEvent): void {
      const index = users.findIndex((user) => user.username === username);
      if (event === CHAT_EVENT.userLeft && index >= 0) users.splice(index, 1);
      if (!USER_EVENTS.includes(event)) return;
      const stats = parseStatstring(raw);
      if (index < 0) users.push({ username, stats });
      // A change of a user's flags may come without his character.
      else if (stats.product) users[index] = { username, stats };
    },

    bandWidgets: (): Widget[] => [
      button("bandBack", "<", BAND.back, first() > 0 ? () => scrollBy(-BAND.places) : null),
      button("bandForward", ">", BAND.forward, first() < lastFirst() ? () => scrollBy(BAND.places) : null),
      ...shown().flatMap(placeWidgets),
    ],

    /** A click on a name brings that user into the band. */
    nameList: (): Widget =>
      list({ id: "users", box: CHAT.users, scroll: listScroll, pick: scrollTo }, users, (user) => ({
        cells: [nameOf(user)],
        colour: colourOf(user),
      })),

    drawFigures(context: CanvasRenderingContext2D, ms: number): void {
      shown().forEach(({ stats }, index) => {
        if (!stats.className) return;
        const { x, y } = placeOf(index);
        context.save();
        context.translate(x + BAND.feet.x, y + BAND.feet.y);
        figure.draw(context, stats, ms + index * FIGURE_OFFSET_MS);
        context.restore();
      });
    },

    evidence: () =>
      users.map((user) => {
        const { classId, level, realm, hardcore } = user.stats;
        return { name: nameOf(user), username: user.username, classId, level, realm, hardcore };
      }),
  };
}
