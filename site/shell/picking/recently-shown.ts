/**
 * Remembers what the last frames had on the screen. A hand is on its way for a quarter of a second, so a press and a key
 * are meant for what was there then.
 */
import { isDeadPlayerMode } from "../../engine/values.ts";
import type { ControlPlaces } from "../../front-end/front-end-control.ts";
import type { Xy } from "../../lib/scene.ts";
import { currentFrontEnd } from "../front-end/front-end-screens.ts";
import { isBetweenGames } from "../game/session-lifecycle.ts";
import { isOnHud } from "../hud/hud-cover.ts";
import { type DialogName, topDialog } from "../panels/dialogs.ts";
import { isShown, SIDE_PANEL_NAMES, type SidePanelName, shownOn } from "../panels/side-panels.ts";
import { partyPlaces } from "../social/party-screen.ts";
import { acceptButton } from "../social/trade.ts";
import { sceneIsShown } from "../state/current-game.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import type { Surfaces } from "../state/slices/input-state.ts";
import { shownGameMenu } from "../state/slices/menus-state.ts";
import { npcView } from "../state/slices/npc-state.ts";

/** From the decision to press until the button is down. */
export const HAND_MS = 250;
/** The same for a key, and for a pointer that is there already: only a finger has to move. */
export const FINGER_MS = 150;
const MOST_REMEMBERED = 16;

/** What others than the player can change under his hand. Null: only he changes what the controls mean. */
type PageOf = ((shell: Shell) => unknown) | null;

const DIALOG_PAGES: Readonly<Record<DialogName, PageOf>> = {
  controls: null,
  gameMenu(shell) {
    const { page, subpage } = shownGameMenu(shell) ?? {};
    return subpage ?? page;
  },
  help: null,
  objectSpeech: ({ npc }) => npc.objectSpeech,
  goldDialog: null,
  tradeRequest: ({ social }) => social.trade?.box,
  conversation(shell) {
    const { guid, mode, entries, speech, offers, refusal } = npcView(shell) ?? {};
    // The hirelings arrive while their menu is up.
    const rows = mode === "hire" ? offers?.map(({ mercName }) => mercName) : entries?.map(({ stringId }) => stringId);
    return [guid, mode, refusal, speech?.[0], shell.npc.screen.object?.confirmOpen, rows].join();
  },
};

/** The same of a side panel: all of it, or one control while the others stay. */
const PANEL_CHANGES: Readonly<
  Record<SidePanelName, { page?(shell: Shell): unknown; places?(shell: Shell): ControlPlaces }>
> = {
  messageLog: {},
  hire: {},
  character: {},
  hireling: {},
  quest: {},
  party: { places: partyPlaces },
  waypoint: { page: ({ panels }) => panels.waypoint.id },
  shop: {
    page: (shell) => npcView(shell)?.guid,
    places: (shell) => (npcView(shell)?.stock ?? []).map(({ guid, tab, x, y }) => [guid, `${tab},${x},${y}`]),
  },
  cube: {},
  stash: {},
  trade: { places: (shell) => [[acceptButton(shell), "accept"]] },
  skills: {},
  inventory: {},
};

/** A press beside the waypoint menu closes it. */
function panelOn(shell: Shell, half: "left" | "right"): string {
  const panel = shownOn(shell, half) ?? (isShown(shell, "waypoint") ? "waypoint" : null);
  return panel ? `${panel} ${PANEL_CHANGES[panel].page?.(shell) ?? ""}` : "";
}

/** With their names as press targets. */
const placesOf = (owner: string, places: ControlPlaces = []): ControlPlaces =>
  places.map(([control, place]) => [`${owner}: ${control}`, place]);

function placesOn(shell: Shell): ControlPlaces {
  const { screen } = shell;
  if (screen !== SCREEN.GAME) return placesOf(screen, currentFrontEnd(shell)?.control(shell)?.places?.());
  const panels = SIDE_PANEL_NAMES.filter((name) => isShown(shell, name));
  return panels.flatMap((name) => placesOf(name, PANEL_CHANGES[name].places?.(shell)));
}

/** Whether a press target has taken the place of another one. */
export function hasNewOwner(target: string | null, before: Surfaces, now: Surfaces): boolean {
  const [placesBefore, placesNow] = [before, now].map(({ places }): ControlPlaces => JSON.parse(places));
  const place = placesNow?.find(([control]) => control === target)?.[1];
  const owner = placesBefore?.find((one) => one[1] === place)?.[0];
  return place !== undefined && owner !== undefined && owner !== target;
}

/** The front end's screen or the dialog that has the whole canvas, and its page. */
function topmost(shell: Shell): Pick<Surfaces, "over" | "control" | "page"> {
  const { screen } = shell;
  const control = currentFrontEnd(shell)?.control(shell) ?? null;
  if (screen !== SCREEN.GAME) return { over: screen, control, page: control?.page() };
  if (isBetweenGames(shell)) return { over: "loading", control, page: null };
  const dialog = topDialog(shell);
  return { over: dialog, control, page: dialog && DIALOG_PAGES[dialog]?.(shell) };
}

export const surfacesNow = (shell: Shell): Surfaces => ({
  ...topmost(shell),
  left: panelOn(shell, "left"),
  right: panelOn(shell, "right"),
  places: JSON.stringify(placesOn(shell)),
  journey: shell.connection.reassignFade.journey,
  box: shell.display.box,
  isChatOpen: shell.messages.chat !== null,
  // Before a game's first picture, the hero's mode reads as that of a falling one.
  isHeroDown: sceneIsShown(shell) && isDeadPlayerMode(shell.game.snapshot.mode),
  held: (shell.frame.pointerDraw?.item?.drawn && shell.frame.pointerDraw.item.engineId) || 0,
});

/**
 * What has a canvas point to itself: the screen or dialog over all, with its page, or else the panel on this half or the
 * ground. The control panel stays the same whatever is open, and takes no press while the hero is down.
 */
export function coverAt(shell: Shell, surfaces: Surfaces, { x, y }: Xy): readonly unknown[] {
  const { over, control, page, left, right, journey, box, isHeroDown } = surfaces;
  if (over !== null) return [over, control, page, box];
  if (isOnHud(shell, x, y)) return ["hud", isHeroDown, box];
  return [(x < shell.page.canvas.width / 2 ? left : right) || journey, box];
}

export const changedParts = (before: Surfaces, after: Surfaces): readonly (keyof Surfaces)[] =>
  (Object.keys(after) as (keyof Surfaces)[]).filter((part) => before[part] !== after[part]);

/** To be called after each frame. */
export function rememberSurfaces(shell: Shell): void {
  const { input, page } = shell;
  const surfaces = surfacesNow(shell);
  const last = input.surfaces.at(-1);
  if (last && changedParts(last, surfaces).length === 0) return;
  input.surfaces = [...input.surfaces, { ...surfaces, at: page.now() }].slice(-MOST_REMEMBERED);
}

/** What was on the screen when the player decided to press something, so long before it went down. */
export const surfacesBefore = ({ input }: Shell, pressedAt: number, ms = HAND_MS): Surfaces | undefined =>
  input.surfaces.findLast(({ at }) => at <= pressedAt - ms) ?? input.surfaces[0];

/**
 * Runs what the player does. What it opens or closes at once is no surprise to him: it counts as if it had always been
 * like that.
 */
export function onPurpose(shell: Shell, act: () => void): void {
  const before = surfacesNow(shell);
  act();
  const after = surfacesNow(shell);
  const changes = Object.fromEntries(changedParts(before, after).map((part) => [part, after[part]]));
  if (Object.keys(changes).length === 0) return;
  shell.input.lastTyped = null;
  shell.input.surfaces = shell.input.surfaces.map((shown) => ({ ...shown, ...changes }));
}
