/** The lobby's ladder panel: the choice of a ladder, and then its ranks. */
import { CLASS_NAMES, TEXT_COLOUR } from "../../../engine/values.ts";
import { createLatest } from "../../../lib/latest.ts";
import type { LadderEntry } from "../../../online/realm/realm-ladder.ts";
import { list, rowBox, type Scroll } from "../scrolling.ts";
import { button, caption, type Layer, line, type Row, text, type Widget } from "../widgets.ts";
import { panelLayer } from "./game-panels.ts";
import { LADDER } from "./lobby-layout.ts";
import type { LobbyOptions } from "./lobby-options.ts";

/** In the order of the ladder kinds. */
const LADDER_NAMES = ["Standard", "Hardcore", "Expansion", "Expansion Hardcore"] as const;
const CAPTIONS = ["Rank", "Name", "Class", "Level", "Experience"] as const;

interface ShownLadder {
  readonly kind: number;
  readonly scroll: Scroll;
  /** Null until they have come. */
  readonly rows: readonly LadderEntry[] | null;
}

export function createLadderPanel(options: LobbyOptions, fail: (error: unknown) => void, close: () => void) {
  const { string } = options;
  const latestChoice = createLatest();
  let shown: ShownLadder | null = null;

  function showChoice(): void {
    latestChoice.end();
    shown = null;
  }

  async function choose(kind: number): Promise<void> {
    const signal = latestChoice.begin();
    const ladder: ShownLadder = { kind, scroll: { first: 0 }, rows: null };
    shown = ladder;
    try {
      const rows = await options.onLadder(kind);
      if (!signal.aborted) shown = { ...ladder, rows };
    } catch (error) {
      if (signal.aborted) return;
      showChoice();
      fail(error);
    }
  }

  function rowOf({
    rank,
    name,
    charClass,
    level,
    experience,
    progression,
    hardcore,
    expansion,
    died,
  }: LadderEntry): Row {
    const titled = `${options.charTitle(charClass, progression, hardcore, expansion)} ${name}`.trim();
    const living = name === options.character.name ? TEXT_COLOUR.gold : TEXT_COLOUR.white;
    return {
      cells: [`${rank}`, titled, CLASS_NAMES[charClass] ?? "", `${level}`, `${experience}`],
      colour: hardcore && died ? TEXT_COLOUR.red : living,
    };
  }

  function ranks({ rows, scroll }: ShownLadder): Widget[] {
    if (!rows?.length) {
      const message = rows ? "No characters are ranked on this ladder yet." : "Please Wait";
      return [text(LADDER.message, message, { centred: true })];
    }
    const table = list({ id: "ranks", box: LADDER.rows, scroll, columns: LADDER.columns }, rows, rowOf);
    const { x, width } = rowBox(table, 0);
    return [
      ...LADDER.columns.map((left, i) => caption(line(x + left, LADDER.captionsTop, width), CAPTIONS[i]!)),
      table,
    ];
  }

  function choiceButton(name: string, kind: number): Widget {
    const place = { ...LADDER.choice, y: LADDER.choice.y + kind * LADDER.choicePitch };
    return button(`ladder${kind}`, name.toUpperCase(), place, () => void choose(kind));
  }

  return {
    showChoice,
    layer: (): Layer =>
      shown
        ? panelLayer({ title: `${LADDER_NAMES[shown.kind]} Ladder`, string, close: showChoice }, ranks(shown))
        : panelLayer({ title: "Ladder", string, close }, LADDER_NAMES.map(choiceButton)),
    evidence: () => shown && { kind: shown.kind, rows: shown.rows },
  };
}
