/** Presents what the server's packets ask of the page besides the world: message lines, sounds, panels and marks. */
import type { OverlayEffect } from "../engine/parsers/session-snapshot.ts";
import { SESSION_EVENT } from "../engine/records/joined-game.ts";
import { unitKey } from "../engine/values.ts";
import type { SessionEvent } from "../online/protocol/game.ts";

interface Unit {
  readonly type: number;
  readonly id: number;
}

/** An event whose sink is missing is only counted. */
export interface SessionSinks {
  line?(text: string, event: SessionEvent): void;
  unitSound?(sound: Unit & { readonly sound: number }): void;
  clearOverhead?(type: number, id: number): void;
  uiSound?(row: number): void;
  gameFlags?(game: { difficulty: number; flags: number; expansion: boolean; ladder: boolean }): void;
  uiUpdate?(code: number): void;
  openInventory?(): void;
  recheckItems?(type: number, id: number): void;
}

type OverlayMark = Unit & { readonly overlayId: number };

/** Plays each unit's overlay once, and returns those that are still running. */
export interface OverlayPlayer {
  update(tick: number, marks: readonly OverlayMark[]): readonly (OverlayEffect & Unit)[];
}

const COLOUR_CHARACTERS = "0123456789:;";

/** The in-text escape that selects a text colour; nothing for the default colour and for an unknown one. */
export const eventColourCode = (colour: number): string =>
  colour >= 1 && colour < COLOUR_CHARACTERS.length ? `\u00ffc${COLOUR_CHARACTERS[colour]}` : "";

export type SessionPresenter = ReturnType<typeof createRealmSessionPresenter>;

export function createRealmSessionPresenter(sinks: SessionSinks) {
  const marks = new Map<string, OverlayMark>();
  const counts: Record<number, number> = {};

  const handlers: Readonly<Record<number, (event: SessionEvent) => unknown>> = {
    [SESSION_EVENT.unitSound]: ({ a, b, c }) => sinks.unitSound?.({ type: a, id: b, sound: c }),
    [SESSION_EVENT.messageLine]: (event) => event.text && sinks.line?.(eventColourCode(event.b) + event.text, event),
    [SESSION_EVENT.overheadTextEnds]: ({ a, b }) => sinks.clearOverhead?.(a, b),
    [SESSION_EVENT.speechMark]: ({ a, b, c }) => marks.set(unitKey(a, b), { type: a, id: b, overlayId: c }),
    [SESSION_EVENT.interfaceSound]: ({ a }) => sinks.uiSound?.(a),
    [SESSION_EVENT.gameFlags]: ({ a, b, c, d }) =>
      sinks.gameFlags?.({ difficulty: a, flags: b, expansion: c !== 0, ladder: d !== 0 }),
    [SESSION_EVENT.panel]: ({ a }) => sinks.uiUpdate?.(a),
    [SESSION_EVENT.itemTakenUp]: ({ d }) => d !== 0 && sinks.openInventory?.(),
    [SESSION_EVENT.wornItems]: ({ a, b }) => sinks.recheckItems?.(a, b),
    [SESSION_EVENT.wornItemsToo]: ({ a, b }) => sinks.recheckItems?.(a, b),
  };

  return {
    /** Returns the number of events. */
    present(events: readonly SessionEvent[]): number {
      for (const event of events) {
        counts[event.op] = (counts[event.op] ?? 0) + 1;
        handlers[event.op]?.(event);
      }
      return events.length;
    },
    /** Puts the running marks on their entities, and returns how many there are. */
    applyOverlays(
      fx: OverlayPlayer | null,
      tick: number,
      entities: readonly (Unit & { overlay?: OverlayEffect })[],
    ): number {
      if (!fx) return 0;
      // Also without marks: that is how `fx` forgets a finished one, so that the unit's next mark plays again.
      const live = new Map(fx.update(tick, [...marks.values()]).map((one) => [unitKey(one.type, one.id), one]));
      for (const key of marks.keys()) {
        if (!live.has(key)) marks.delete(key);
      }
      for (const entity of entities) {
        const effect = live.get(unitKey(entity.type, entity.id));
        if (effect) entity.overlay = effect;
      }
      return live.size;
    },
    evidence: () => ({ overlays: marks.size, counts: { ...counts } }),
  };
}
