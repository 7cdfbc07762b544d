/** The lobby's panels for creating a game and for joining one. */
import type { Measure } from "../../../drawing/wrap-text.ts";
import { MAX_DESCRIPTION_LENGTH, MAX_NAME_LENGTH, sameName } from "../../../engine/names.ts";
import { NO_LEVEL_DIFFERENCE } from "../../../engine/packets/realm-messages.ts";
import { MAX_PLAYERS, TEXT_COLOUR } from "../../../engine/values.ts";
import { GAME_REFRESH_MS } from "../../../online/chat/skar-gamelist.ts";
import { cancelLabel } from "../message-box.ts";
import type { StringTable } from "../online-screen.ts";
import { list, type Scroll } from "../scrolling.ts";
import { createTextPane } from "../text-pane.ts";
import {
  button,
  caption,
  checkbox,
  fieldBox,
  heading,
  type Layer,
  labelledField,
  passwordField,
  textField,
  type Widget,
} from "../widgets.ts";
import { CREATE, JOIN, PANEL } from "./lobby-layout.ts";
import type { CreateGameRequest, JoinGameRequest, LobbyGame, LobbyOptions } from "./lobby-options.ts";

const MAX_LENGTH = { password: 15, levelDifference: 2 } as const;
const DIFFICULTIES = ["Normal", "Nightmare", "Hell"] as const;
/** The list is asked for when the panel opens, unless that was just done, and then regularly while it stays open. */
const REFRESH_MS = { onOpening: 5000, whileOpen: GAME_REFRESH_MS } as const;

/** A panel of the waiting room: its title, its body, CANCEL and perhaps the button that Enter presses. */
export function panelLayer(
  { title, string, close }: { readonly title: string; readonly string: StringTable; close(): void },
  body: readonly Widget[],
  [label, submit]: readonly [label?: string, submit?: Layer["submit"]] = [],
): Layer {
  const widgets = [heading(PANEL.title, title), ...body, button("cancel", cancelLabel(string), PANEL.cancel, close)];
  if (label) widgets.push(button("submit", label, PANEL.submit, submit ?? null));
  return { widgets, submit: submit ?? null, escape: close };
}

export function createCreatePanel(string: StringTable, create: (game: CreateGameRequest) => void, close: () => void) {
  const name = textField(MAX_NAME_LENGTH);
  const password = passwordField(MAX_LENGTH.password);
  const description = textField(MAX_DESCRIPTION_LENGTH);
  const levelDifference = textField(MAX_LENGTH.levelDifference, /^\d$/);
  let difficulty = 0;

  const submit = () =>
    create({
      gameName: name.text.trim(),
      gamePassword: password.text,
      difficulty,
      maxPlayers: MAX_PLAYERS,
      levelDifference: levelDifference.text === "" ? NO_LEVEL_DIFFERENCE : Number(levelDifference.text),
      description: description.text,
    });

  function difficultyBox(label: string, index: number): Widget {
    const place = { ...CREATE.difficulty, y: CREATE.difficulty.y + index * CREATE.difficultyPitch };
    return checkbox(`difficulty${index}`, label, place, index === difficulty, () => {
      difficulty = index;
    });
  }

  return {
    layer: (): Layer =>
      panelLayer(
        { title: "Create Game", string, close },
        [
          ...labelledField("gameName", "Game name", name, CREATE.name),
          ...labelledField("gamePassword", "Password (optional)", password, CREATE.password),
          ...labelledField("description", "Description (optional)", description, CREATE.description),
          caption(CREATE.levelCaption, "Greatest level difference (optional)"),
          fieldBox("levelDifference", levelDifference, CREATE.level),
          caption(CREATE.difficultyCaption, "Difficulty"),
          ...DIFFICULTIES.map(difficultyBox),
        ],
        ["CREATE", name.text.trim() ? submit : null],
      ),
  };
}

export function createJoinPanel(
  options: Pick<LobbyOptions, "string" | "onRefreshGames" | "onSelectGame">,
  measure: Measure,
  join: (game: JoinGameRequest) => void,
  close: () => void,
) {
  const name = textField(MAX_NAME_LENGTH);
  const password = passwordField(MAX_LENGTH.password);
  const info = createTextPane("info", JOIN.info, measure);
  const scroll: Scroll = { first: 0 };
  let games: readonly LobbyGame[] = [];
  let picked = -1;
  let askedOnOpeningAt = Number.NEGATIVE_INFINITY;
  let nextRefreshAt = 0;

  function pick(index: number): void {
    const game = games[index]!;
    picked = index;
    // A password that was typed before any name is meant for this game.
    if (name.text !== "" && !sameName(name.text, game.name)) password.text = "";
    name.text = game.name;
    const description = options.onSelectGame ? undefined : game.description;
    info.set(description ? [{ text: description, colour: TEXT_COLOUR.white }] : []);
    options.onSelectGame?.(game.name);
  }

  function submit(): void {
    const gameName = name.text.trim();
    const difficulty = games.find((game) => game.name === gameName)?.difficulty ?? 0;
    join({ gameName, gamePassword: password.text, difficulty });
  }

  const gameList = () =>
    list({ id: "games", box: JOIN.games, scroll, columns: JOIN.columns, pick }, games, (game, index) => ({
      cells: [game.name, `${game.players ?? ""}`],
      colour: TEXT_COLOUR.white,
      selected: index === picked,
    }));

  return {
    opened(now: number): void {
      nextRefreshAt = now + REFRESH_MS.whileOpen;
      if (now - askedOnOpeningAt < REFRESH_MS.onOpening) return;
      askedOnOpeningAt = now;
      options.onRefreshGames();
    },

    refreshIfDue(now: number): void {
      if (now < nextRefreshAt) return;
      nextRefreshAt = now + REFRESH_MS.whileOpen;
      options.onRefreshGames();
    },

    /** The selection and its details follow the picked game by name; when that is gone, the selection keeps its row. */
    setGames(rows: readonly LobbyGame[]): void {
      const pickedName = games[picked]?.name;
      const moved = rows.findIndex((game) => game.name === pickedName);
      if (picked < 0) scroll.first = 0;
      if (moved >= 0) picked = moved;
      else info.set([]);
      games = rows;
    },

    setGameInfo(lines: readonly string[], colours: readonly number[] = []): void {
      info.set(lines.map((text, i) => ({ text, colour: colours[i] ?? TEXT_COLOUR.gold })));
    },

    layer: (): Layer =>
      panelLayer(
        { title: "Join Game", string: options.string, close },
        [
          ...labelledField("gameName", "Game name", name, JOIN.name),
          ...labelledField("gamePassword", "Password", password, JOIN.password),
          caption(JOIN.gamesCaption, "Games"),
          caption(JOIN.playersCaption, "Players"),
          gameList(),
          caption(JOIN.infoCaption, "Details"),
          info.widget(),
        ],
        ["JOIN", name.text.trim() ? submit : null],
      ),

    evidence: () => ({ games: games.map((game) => game.name), picked, gameInfo: info.lines }),
  };
}
