/** The menu that Escape opens over a running game. Points are canvas pixels. */
import { actArt, celCorner } from "../../drawing/act-art.ts";
import { orNull } from "../../lib/errors.ts";
import {
  type Box,
  type CanvasPoint,
  drawInScene,
  inBox,
  middleOnCanvas,
  sceneTransform,
  type TargetMap,
  toScene,
} from "../../lib/scene.ts";
import { createMenuPainter, PENTAGRAM, UPDATES_PER_TURN, wordsBox } from "./menu-art.ts";
import {
  AUTOMAP_DEFAULTS,
  AUTOMAP_ROWS,
  type AutomapSettingKey,
  automapPageRows,
  cycleAutomapSetting,
  ESC_MENU_ROWS,
  type MenuRow,
  OPTIONS_MENU_ROWS,
} from "./menu-rows.ts";
import { createOptionsPages, type OptionsPagesOptions } from "./sound-and-video-pages.ts";

type Page = "main" | "options" | "automap";

/** How far below the selected row the pentagrams stand. */
const PENTAGRAM_OFFSET: Readonly<Record<Page, number>> = { main: 12, options: 12, automap: 15 };
/** Where Escape leads from each page. */
const PAGE_BEFORE = { main: null, options: "main", automap: "options" } as const;

export interface GameMenuOptions extends OptionsPagesOptions {
  /** The act whose palette the menu is drawn in, asked at each draw. */
  act(): number;
  /** Gets the rows that lead out of the menu: "SAVE AND EXIT GAME", "RETURN TO GAME" and "CONFIGURE CONTROLS". */
  onChoose(label: string): void;
}

export type GameMenu = ReturnType<typeof createGameMenu>;

export function createGameMenu(options: GameMenuOptions) {
  const art = actArt(options.read, options.documentObject);
  const painter = createMenuPainter(art);
  const subpages = createOptionsPages(options);
  let open = false;
  let page: Page = "main";
  let selected = 0;
  let settings = AUTOMAP_DEFAULTS;
  let tick = 0;

  const rowsOf = (name: Page) =>
    name === "automap" ? automapPageRows(settings) : name === "main" ? ESC_MENU_ROWS : OPTIONS_MENU_ROWS;
  const rows = () => rowsOf(page);

  /** The smallest box around the row's cels, or around its words when they are missing. */
  function boxOf({ cels, y }: MenuRow): Box {
    const edges = orNull(() =>
      cels.map((cel) => {
        const frame = painter.frameOf(cel);
        const [left, top] = celCorner(frame, cel.x, y);
        return { left, top, right: left + frame.width, bottom: top + frame.height };
      }),
    );
    if (!edges) return wordsBox(cels, y);
    const all = (side: keyof (typeof edges)[number]) => edges.map((edge) => edge[side]);
    const [left, top] = [Math.min(...all("left")), Math.min(...all("top"))];
    return { x: left, y: top, width: Math.max(...all("right")) - left, height: Math.max(...all("bottom")) - top };
  }

  const rowAt = (...point: CanvasPoint) =>
    rows().findIndex((row) => row.label && inBox(boxOf(row), ...toScene(...point)));

  function show(next: Page): void {
    page = next;
    selected = rows().length - 1;
  }

  function reset(isOpen: boolean): boolean {
    subpages.close();
    show("main");
    open = isOpen;
    return open;
  }

  function toggleAutomapSetting(key: AutomapSettingKey): boolean {
    const next = cycleAutomapSetting(settings, key);
    if (!next) return false;
    settings = next;
    const label = AUTOMAP_ROWS.find(({ setting }) => setting === key)?.label;
    if (page === "automap") selected = rows().findIndex((row) => row.label === label);
    return true;
  }

  const actions: Readonly<Record<string, () => unknown>> = {
    OPTIONS: () => show("options"),
    "SOUND OPTIONS": () => subpages.open("sound"),
    "VIDEO OPTIONS": () => subpages.open("video"),
    "AUTOMAP OPTIONS": () => show("automap"),
    "PREVIOUS MENU": () => show("main"),
    PREVIOUS: () => show("options"),
    ...Object.fromEntries(AUTOMAP_ROWS.map(({ label, setting }) => [label, () => toggleAutomapSetting(setting)])),
  };

  function choose(row: number): void {
    const label = rows()[row]?.label;
    if (!label) return;
    selected = row;
    (actions[label] ?? options.onChoose)(label);
  }

  function moveSelection(step: 1 | -1): void {
    const all = rows();
    do selected = (selected + step + all.length) % all.length;
    while (!all[selected]?.label);
  }

  // Reads the pictures, which no frame waits for.
  for (const name of ["main", "options", "automap"] as const) rowsOf(name).forEach(boxOf);
  orNull(() => art.frames(PENTAGRAM));
  show("main");

  return {
    toggleAutomapSetting,
    get open() {
      return open;
    },
    get page() {
      return page;
    },
    get subpage() {
      return subpages.page;
    },
    get settings() {
      return settings;
    },
    /** Returns whether the menu is open now. */
    toggle: () => reset(!open),
    close: () => void reset(false),
    /** What Escape does inside the menu. */
    back(): void {
      const before = subpages.page ? "main" : PAGE_BEFORE[page];
      reset(before !== null);
      if (before) show(before);
    },
    /** Returns whether the key was the menu's. The sound and video pages answer the pointer only. */
    key(code: string): boolean {
      if (!open || subpages.page) return open;
      if (code === "ArrowUp") moveSelection(-1);
      else if (code === "ArrowDown") moveSelection(1);
      else if (code === "Enter") choose(selected);
      else return false;
      return true;
    },
    hover(...point: CanvasPoint): void {
      if (subpages.page) subpages.hover(...point);
      else if (rowAt(...point) >= 0) selected = rowAt(...point);
    },
    click: (...point: CanvasPoint): void => (subpages.page ? subpages.click(...point) : choose(rowAt(...point))),
    isSlider: subpages.isSlider,
    /** Names the row at the point, also among those of the other pages. */
    controlAt(...point: CanvasPoint): string | null {
      const label = subpages.page ? subpages.keyAt(...point) : rows()[rowAt(...point)]?.label;
      return label ? `${subpages.page ?? page}: ${label}` : null;
    },
    sliders: subpages.sliders,
    targets(w: number, h: number): TargetMap {
      if (subpages.page) return subpages.targets(w, h);
      const labelled = rows().filter(({ label }) => label);
      return Object.fromEntries(labelled.map((row) => [row.label, middleOnCanvas(boxOf(row), w, h)]));
    },
    /** Returns whether the pentagrams have turned. */
    step(): boolean {
      return ++tick % UPDATES_PER_TURN === 0;
    },
    draw(ctx: CanvasRenderingContext2D, w: number, h: number): void {
      if (!open) return;
      drawInScene(ctx, sceneTransform(w, h), () => {
        if (subpages.page) return subpages.draw(ctx, tick);
        const act = options.act();
        const blend = w === 800 && h === 600;
        const shown = rows();
        for (const { cels, y, label = "", words = label, dim = false } of shown) {
          painter.drawLine(ctx, act, cels, y, words, { dim, blend });
        }
        painter.drawPentagrams(ctx, act, shown[selected]!.y + PENTAGRAM_OFFSET[page], tick);
      });
    },
    get evidence() {
      const labelled = rows().filter(({ label }) => label);
      return {
        open,
        page,
        subpage: subpages.page,
        selected: rows()[selected]?.label,
        settings,
        rows: labelled.map((row) => ({ label: row.label, dim: row.dim === true, ...boxOf(row) })),
        options: subpages.evidence,
      };
    },
  };
}
