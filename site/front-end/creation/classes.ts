/** The seven heroes of the creation screen: where each stands, and the files and timing of its animations. */
import { FIXED_PALETTES } from "../../drawing/act-art.ts";
import { pl2PathOf } from "../../drawing/act-palette.ts";

export const FOLDER = "data\\global\\ui\\FrontEnd\\";

export const CREATE_ASSETS = Object.freeze({
  background: `${FOLDER}charactercreationscreenEXP.dc6`,
  textBox: `${FOLDER}textbox.dc6`,
  button: `${FOLDER}MediumSelButtonBlank.dc6`,
  palette: FIXED_PALETTES.fechar,
  blends: pl2PathOf(FIXED_PALETTES.fechar),
  checkbox: `${FOLDER}clickbox.dc6`,
  popupButton: `${FOLDER}OkCancelButtonBlank.dc6`,
  confirmation: `${FOLDER}PopUpOKCancel.dc6`,
  notice: `${FOLDER}PopUpOK2.dc6`,
  campfire: `${FOLDER}fire.DC6`,
});

export interface HeroClass {
  /** Names the class in tokens and sounds; also the folder of its art. */
  readonly key: string;
  readonly label: string;
  readonly descriptionIndex: number;
  /** The engine's class index. */
  readonly playerClass: number;
  /** The prefix of its art files. */
  readonly code: string;
  readonly anchor: readonly [x: number, y: number];
  /** Front-end ticks per frame of the idle and hover loops, and of the chosen loop. */
  readonly idleEvery: number;
  readonly selectedEvery: number;
  readonly backMs: number;
  /** Used only when the walk-forward art has no frames. */
  readonly forwardMs: number;
}

// biome-ignore format: a table
const ROWS = [
  // label, description, class, code, anchor, idleEvery, selectedEvery, backMs, forwardMs
  ["Amazon",       5128, 0, "AM", [100, 337], 3, 2, 1500, 2200],
  ["Assassin",    22519, 6, "AS", [232, 364], 3, 2, 1500, 3800],
  ["Necromancer",  5129, 2, "NE", [301, 333], 3, 2, 1500, 2000],
  ["Barbarian",    5130, 4, "BA", [400, 330], 2, 1, 1000, 2500],
  ["Paladin",      5132, 3, "PA", [521, 339], 2, 2, 1300, 3400],
  ["Sorceress",    5131, 1, "SO", [626, 353], 2, 1, 1200, 2300],
  ["Druid",       22518, 5, "DZ", [720, 370], 2, 2, 1500, 4800],
] as const;

/** Where two heroes overlap, the pointer hits the one that comes first here. */
export const CLASSES: readonly HeroClass[] = ROWS.map(
  ([label, descriptionIndex, playerClass, code, anchor, idleEvery, selectedEvery, backMs, forwardMs]) => {
    const key = label.toLowerCase();
    return { key, label, descriptionIndex, playerClass, code, anchor, idleEvery, selectedEvery, backMs, forwardMs };
  },
);

/** Back to front. */
export const DRAW_ORDER = ["barbarian", "sorceress", "paladin", "necromancer", "assassin", "amazon", "druid"] as const;

/** File suffixes of the five animations that every hero has. */
export const HERO_ART = { idle: "NU1", hover: "NU2", idleSelected: "NU3", forward: "FW", back: "BW" } as const;
export type HeroArtName = keyof typeof HERO_ART;

type Overlays = Partial<Record<HeroArtName, { readonly suffix: string; readonly blend: boolean }>>;

const SPELL_GLOW: Overlays = {
  forward: { suffix: "FWS", blend: true },
  idleSelected: { suffix: "NU3s", blend: true },
  back: { suffix: "BWs", blend: true },
};
const PLAIN_WALK: Overlays = { forward: { suffix: "FWS", blend: false } };

/** Effects that are drawn over some animations of some classes. */
export const SELECT_OVERLAYS: Readonly<Record<string, Overlays>> = {
  necromancer: SPELL_GLOW,
  sorceress: SPELL_GLOW,
  barbarian: PLAIN_WALK,
  paladin: PLAIN_WALK,
};

export const heroArtPath = ({ key, code }: HeroClass, suffix: string): string =>
  `${FOLDER}${key}\\${code}${suffix}.DC6`;

/** What the screen is built from. */
export const CREATE_FILES: readonly string[] = Object.values(CREATE_ASSETS);

/** The animations, of which the screen shows those that have come. First those that are seen first. */
export const HERO_FILES: readonly string[] = [
  ...Object.values(HERO_ART).flatMap((suffix) => CLASSES.map((hero) => heroArtPath(hero, suffix))),
  ...CLASSES.flatMap((hero) =>
    Object.values(SELECT_OVERLAYS[hero.key] ?? {}).map(({ suffix }) => heroArtPath(hero, suffix)),
  ),
];
