/** The controls that the pad's highlight moves over on each screen and panel, and what B does there. */
import type { ShellProbes } from "../../input/input-common.ts";
import type { Point } from "../../lib/scene.ts";
import type { SliderPoints } from "../../panels/menu/sound-and-video-pages.ts";

export type UiTargets = ReturnType<ShellProbes["uiTargets"]>;

/** A stop of the highlight, in canvas pixels. Its key is "group:name". */
export interface PanelPoint {
  readonly key: string;
  readonly x: number;
  readonly y: number;
  /** Left and right turn it. */
  readonly slider?: SliderPoints | undefined;
}

export const groupOf = (key: string): string => key.split(":", 1)[0] ?? "";

/** Skips what is no point, such as a nested map. */
export const pointsOf = (group: string, controls: object | undefined): PanelPoint[] =>
  Object.entries(controls ?? {}).flatMap(([name, at]) =>
    Array.isArray(at) ? [{ key: `${group}:${name}`, x: at[0], y: at[1] }] : [],
  );

type PointSource = (targets: UiTargets) => PanelPoint[];
type SidePanelName = Exclude<ReturnType<ShellProbes["openPanelAt"]>, "hud" | null>;

const wares: PointSource = ({ shop }) =>
  Object.entries(shop ?? {}).map(([id, { at }]) => ({ key: `shop:${id}`, x: at[0], y: at[1] }));

/** The controls of each panel that no other one reports. */
const PANEL_POINTS: Readonly<Record<SidePanelName, PointSource>> = {
  messageLog: ({ messageLog }) => pointsOf("messages", messageLog),
  // The destinations come first, and not the way out.
  waypoint({ waypoint }) {
    const points = pointsOf("waypoint", waypoint);
    const isRow = ({ key }: PanelPoint) => key.startsWith("waypoint:row");
    return [...points.filter(isRow), ...points.filter((point) => !isRow(point))];
  },
  // A dialog has the hirelings to choose from.
  hire: () => [],
  shop: (targets) => [
    ...wares(targets),
    ...pointsOf("shoptab", targets.shopTabs),
    ...pointsOf("shopbtn", targets.shopButtons),
  ],
  // The inventory's coin is among them.
  stash: ({ stashGrid, stashGold, stashButtons }) => [
    ...pointsOf("stash", stashGrid),
    ...pointsOf("stashgold", stashGold),
    ...pointsOf("stashbtn", stashButtons),
  ],
  trade: ({ tradeGrid, trade }) => [...pointsOf("offer", tradeGrid), ...pointsOf("trade", trade)],
  inventory: ({ inventoryGrid, inventorySlots }) => [
    ...pointsOf("invg", inventoryGrid),
    ...pointsOf("invs", inventorySlots),
  ],
  cube: ({ cubeGrid, cubeButtons }) => pointsOf("cube", { ...cubeGrid, ...cubeButtons }),
  character: ({ character, characterButtons }) => pointsOf("char", { ...character, ...characterButtons }),
  skills: ({ skills, skillTreeButtons }) => pointsOf("skill", { ...skills, ...skillTreeButtons }),
  quest: ({ quest }) => pointsOf("quest", quest),
  party: ({ party }) => pointsOf("party", party),
  hireling: ({ hireling }) => pointsOf("hireling", hireling),
};

/** The panels that lie side by side are navigated as one. */
const sidePanels: PointSource = (targets) =>
  Object.values(PANEL_POINTS).flatMap((pointsOfPanel) => pointsOfPanel(targets));

const menuPoints: PointSource = ({ gameMenu, sliders }) =>
  Object.entries(gameMenu ?? {}).map(([name, [x, y]]) => ({ key: `gamemenu:${name}`, x, y, slider: sliders?.[name] }));

const DIALOG_POINTS: Readonly<Record<NonNullable<UiTargets["dialog"]>, PointSource>> = {
  controls: menuPoints,
  gameMenu: menuPoints,
  help: ({ help }) => pointsOf("help", help),
  objectSpeech: ({ speech }) => pointsOf("speech", speech),
  // "modal" is the dialog's background.
  goldDialog: ({ stashGold }) => pointsOf("stashgold", { ...stashGold, modal: null }),
  tradeRequest: ({ tradeRequest }) => pointsOf("request", tradeRequest),
  conversation: ({ repairConfirm, speech, npcMenu, npcHire }) =>
    repairConfirm
      ? pointsOf("repair", repairConfirm)
      : pointsOf(speech ? "speech" : "npcmenu", speech ?? npcMenu ?? npcHire),
};

/** Without a dialog, the first one that has points takes the pad alone. */
const PANELS: readonly PointSource[] = [
  ({ skillSelect }) => pointsOf("skillsel", skillSelect?.skills),
  PANEL_POINTS.messageLog,
  PANEL_POINTS.waypoint,
  sidePanels,
  ({ create, titleOverlay }) => pointsOf("notice", create?.popup ?? titleOverlay),
  ({ create }) =>
    pointsOf("create", create && { ...create.classes, ...create.checkboxes, exit: create.exit, ok: create.ok }),
  ({ titleGateways }) => pointsOf("titleGateways", titleGateways),
  ({ cinematics }) => pointsOf("cinematics", cinematics),
  ({ otherMultiplayer }) => pointsOf("otherMultiplayer", otherMultiplayer),
  ({ credits }) => pointsOf("credits", credits),
  ({ title }) => pointsOf("title", title),
  // NO comes first, so that a second press of A deletes nobody.
  ({ select }) => pointsOf("question", select?.DELETE_NO && { no: select.DELETE_NO, yes: select.DELETE_YES }),
  ({ select }) => [...pointsOf("select", select), ...pointsOf("select:hero", select?.characters)],
];

export function panelPoints(targets: UiTargets): PanelPoint[] | null {
  for (const pointsOfPanel of targets.dialog ? [DIALOG_POINTS[targets.dialog]] : PANELS) {
    const points = pointsOfPanel(targets);
    if (points.length > 0) return points;
  }
  return null;
}

const MENUS: ReadonlySet<string> = new Set([
  ...["gamemenu", "npcmenu", "char", "waypoint", "quest", "select", "create"],
  ...["cinematics", "credits", "otherMultiplayer", "titleGateways", "notice"],
]);

/** Whether a held direction repeats slowly there. */
export const isMenu = (group: string): boolean => MENUS.has(group);

/** What leaves the panel of the highlighted point: its own exit, or Escape. */
export function backAction(
  { select, create }: UiTargets,
  key: string,
): { readonly key: string } | { readonly click: Point } {
  const exits: Record<string, Point | undefined> = {
    question: select?.DELETE_NO,
    select: select?.exit,
    create: create?.exit,
  };
  const click = exits[groupOf(key)];
  return click ? { click } : { key: "Escape" };
}

/** Returns the index of the point with the lowest finite cost, the first of equals; -1 without one. */
function cheapestIndex(points: readonly PanelPoint[], cost: (point: PanelPoint) => number): number {
  const costs = points.map(cost);
  const lowest = Math.min(...costs);
  return Number.isFinite(lowest) ? costs.indexOf(lowest) : -1;
}

export const nearestIndex = (points: readonly PanelPoint[], x: number, y: number): number =>
  Math.max(
    0,
    cheapestIndex(points, (point) => Math.hypot(point.x - x, point.y - y)),
  );

/** A sideways offset counts this many times, so that the highlight keeps to its row or column. */
const ACROSS_WEIGHT = 3;

/** Returns the index that the highlight moves to in a direction; it stays where nothing lies ahead. */
export function snapMove(points: readonly PanelPoint[], index: number, dx: number, dy: number): number {
  const from = points[Math.min(index, points.length - 1)];
  if (!from) return 0;
  const next = cheapestIndex(points, ({ x, y }) => {
    const [vx, vy] = [x - from.x, y - from.y];
    const along = vx * dx + vy * dy;
    return along > 0 ? along + ACROSS_WEIGHT * Math.abs(vx * dy - vy * dx) : Number.POSITIVE_INFINITY;
  });
  return next < 0 ? index : next;
}
