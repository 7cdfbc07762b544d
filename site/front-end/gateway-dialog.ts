/** The dialog of the title menu in which the player picks a region of the online service. */
import { orNull } from "../lib/errors.ts";
import { clamp } from "../lib/numbers.ts";
import { type Box, inBox, middleOnCanvas, type TargetMap } from "../lib/scene.ts";
import type { SkarServer } from "../online/skar-servers.ts";
import type { GatewayPainter } from "./gateway-painter.ts";

export const DEFAULT_GATEWAY_LABEL = "GATEWAY: U.S. EAST";
const GATEWAY_BAR_PREFIX = "GATEWAY: ";
export const GATEWAY_STORAGE_KEY = "ashloom.skar.gateway";
const HOME_REGION = "U.S. EAST";

/** The dialog on the 800 × 600 scene. Texts stand on their anchor row; colours are text colours. */
export const GATEWAY_LAYOUT = Object.freeze({
  panel: {
    x: 237,
    y: 217,
    width: 340,
    tiles: [
      [0, 0],
      [256, 0],
      [0, 255],
      [256, 255],
    ] as const,
  },
  heading: { text: "SELECT GATEWAY", anchor: 250, colour: 4 },
  body: {
    x: 257,
    colour: 4,
    lines: [
      { text: "If the current gateway does not best represent", anchor: 275 },
      { text: "your location, select another Skarnhold gateway", anchor: 293 },
      { text: "connection.", anchor: 311 },
    ],
  },
  rows: { x: 253, y: 338, width: 292, height: 24, textX: 257, anchor: 360, colour: 4, selectedColour: "#404040" },
  buttons: {
    width: 96,
    height: 32,
    top: 507,
    anchor: 529,
    ok: { x: 281, label: "OK" },
    cancel: { x: 436, label: "CANCEL" },
  },
});
/** More regions than these would lie under the buttons. */
const ROWS_SHOWN = 7;

export interface GatewayRow extends Box {
  readonly index: number;
  readonly region: string;
  readonly host: string;
  readonly anchor: number;
}

/** The rows of these servers from the top of the list; the first has this index. */
function gatewayRows(servers: readonly SkarServer[], first = 0): GatewayRow[] {
  const { x, y, width, height, anchor } = GATEWAY_LAYOUT.rows;
  return servers.map(({ region, host }, i) => ({
    ...{ index: first + i, region, host },
    ...{ x, y: y + height * i, width, height, anchor: anchor + height * i },
  }));
}

type Store = Pick<Storage, "getItem" | "setItem">;

function storedRegion(storage: Store | null): string | null {
  return orNull(() => storage?.getItem(GATEWAY_STORAGE_KEY) ?? null);
}

/** The region of the last visit, else the home region, else the first; −1 without any. */
export function initialGatewayIndex(servers: readonly SkarServer[], storage: Store | null): number {
  const named = (name: string | null) =>
    servers.findIndex(({ region }) => region.toUpperCase() === name?.toUpperCase());
  return [named(storedRegion(storage)), named(HOME_REGION), servers.length > 0 ? 0 : -1].find((i) => i >= 0) ?? -1;
}

const BUTTON_KEYS = ["ok", "cancel"] as const;
export type ButtonKey = (typeof BUTTON_KEYS)[number];
type Target = number | ButtonKey;

export interface GatewaySelectorOptions {
  readonly servers: readonly SkarServer[];
  readonly screen: GatewayPainter;
  readonly storage: Store | null;
  readonly onCommit?: ((server: SkarServer) => void) | undefined;
}

export type GatewaySelector = ReturnType<typeof createGatewaySelector>;

export function createGatewaySelector({ servers, screen, storage, onCommit }: GatewaySelectorOptions) {
  const { buttons } = GATEWAY_LAYOUT;
  const buttonBox = (key: ButtonKey): Box => ({
    x: buttons[key].x,
    y: buttons.top,
    width: buttons.width,
    height: buttons.height,
  });
  let open = false;
  let committed = initialGatewayIndex(servers, storage);
  let choice = committed;
  let hot: string | null = null;
  let armed: Target | null = null;
  /** The topmost row in view. */
  let first = 0;
  /** What the last draw painted; empty while the dialog is closed. */
  let drawn: Partial<ReturnType<typeof paint>> = {};

  /** Moves the highlight and scrolls its neighbours into view, so that clicks alone reach every row. */
  function choose(index: number): void {
    choice = index;
    const withNeighbours = Math.min(Math.max(first, index + 2 - ROWS_SHOWN), index - 1);
    first = clamp(withNeighbours, 0, servers.length - ROWS_SHOWN);
  }

  const shownRows = () => gatewayRows(servers.slice(first, first + ROWS_SHOWN), first);

  function targetAt(x: number, y: number): Target | null {
    if (!open) return null;
    const button = BUTTON_KEYS.find((key) => inBox(buttonBox(key), x, y));
    return button ?? shownRows().find((row) => inBox(row, x, y))?.index ?? null;
  }

  const tokenOf = (target: Target) => (typeof target === "number" ? `gateway:row:${target}` : `gateway:${target}`);
  const copy = (index: number): SkarServer | null => {
    const server = servers[index];
    return server ? { ...server } : null;
  };

  function commit(): number {
    open = false;
    committed = choice;
    const server = copy(committed);
    if (!server) return committed;
    try {
      storage?.setItem(GATEWAY_STORAGE_KEY, server.region);
    } catch {
      // The choice still holds for this page.
    }
    onCommit?.(server);
    return committed;
  }

  function paint(context: CanvasRenderingContext2D) {
    const shown = shownRows();
    const chosen = shown.find((row) => row.index === choice);
    return {
      panel: screen.drawPanel(context),
      heading: screen.drawHeading(context),
      body: screen.drawBody(context),
      selection: chosen ? screen.drawSelection(context, chosen) : null,
      regions: shown.map((row) => screen.drawRegion(context, row, row === chosen)),
      buttons: BUTTON_KEYS.map((key) => screen.drawButton(context, key, armed === key)),
    };
  }

  function closeDialog(): void {
    open = false;
    choice = committed;
    armed = null;
  }

  return {
    get open() {
      return open;
    },
    get selected() {
      return copy(committed);
    },
    openDialog(): boolean {
      if (servers.length === 0) return false;
      open = true;
      choose(committed);
      hot = armed = null;
      return true;
    },
    closeDialog,
    /** The page doesn't call it. */
    hitTest(x: number, y: number): { row: number; button: ButtonKey | null } {
      const target = targetAt(x, y);
      return typeof target === "number" ? { row: target, button: null } : { row: -1, button: target };
    },
    hover(x: number, y: number): string | null {
      const target = targetAt(x, y);
      hot =
        target === null ? null : typeof target === "number" ? (servers[target]?.region ?? null) : buttons[target].label;
      return hot;
    },
    controlAt(x: number, y: number): string | null {
      const target = targetAt(x, y);
      return target === null ? null : tokenOf(target);
    },
    press(x: number, y: number): string | null {
      armed = targetAt(x, y);
      return armed === null ? null : tokenOf(armed);
    },
    release(token: unknown, x: number, y: number): number {
      const target = targetAt(x, y);
      const acts = target !== null && target === armed && tokenOf(target) === token;
      armed = null;
      if (!acts) return -1;
      if (typeof target === "number") {
        choose(target);
        return target;
      }
      if (target === "ok") return commit();
      closeDialog();
      return -1;
    },
    cancel(): void {
      armed = null;
    },
    key(code: string): boolean {
      if (!open) return false;
      if (code === "Enter") commit();
      else if (code === "Escape") closeDialog();
      else return false;
      return true;
    },
    targets: (w: number, h: number): TargetMap =>
      Object.fromEntries([
        ...shownRows().map((row) => [row.region, middleOnCanvas(row, w, h)]),
        ...BUTTON_KEYS.map((key) => [buttons[key].label, middleOnCanvas(buttonBox(key), w, h)]),
      ]),
    /** The text of the bar under the online entry. */
    gatewayBar: (): string => {
      const server = servers[committed];
      return server ? GATEWAY_BAR_PREFIX + server.region.toUpperCase() : DEFAULT_GATEWAY_LABEL;
    },
    draw(context: CanvasRenderingContext2D): void {
      drawn = open ? paint(context) : {};
    },
    get evidence() {
      const highlighted = servers[choice]?.region ?? null;
      return { servers, open, hot, highlighted, selected: copy(committed), rows: shownRows(), drawn };
    },
  };
}
