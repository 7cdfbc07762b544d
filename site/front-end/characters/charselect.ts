/** Character selection: up to eight cards and five buttons. It decides which callback runs, not what that does. */
import { collectDraws, NO_BLITS } from "../../drawing/drawlist.ts";
import { FRONTEND } from "../../drawing/frontend-files.ts";
import { MAX_CHARACTERS } from "../../engine/values.ts";
import { onFirstUse } from "../../lib/memo.ts";
import { type CanvasPoint, inBox, middleOnCanvas, type Point, toScene } from "../../lib/scene.ts";
import { startsTick } from "../front-end-clock.ts";
import type { ControlPlaces, ControlToken, FrontEndControl } from "../front-end-control.ts";
import { isButtonHeldOverTarget } from "../frontend-pointer-states.ts";
import { createStill, drawHand, pointedAt, sceneKit } from "../scene-kit.ts";
import type { CharacterCard } from "./character-card.ts";
import { drawsSince, tnFrame } from "./charselect-anim.ts";
import { characterCardHitBox, createCharacterSelectCardInput } from "./charselect-card-input.ts";
import { createDeleteConfirmFlow, type OnDelete } from "./delete-confirm-flow.ts";
import { createDeleteDialog, DIALOG_FONTS } from "./delete-dialog.ts";
import { type CharacterPortrait, createPortraits, type PortraitSource } from "./portrait.ts";
import { type ButtonId, type CardLine, cardLines, createSelectPainter, ORDER } from "./select-painter.ts";

const DEAD_HARDCORE_STRING = 0x14b8;
const CARD_TOKEN = "card-";

export interface CharacterSelectOptions extends PortraitSource {
  readonly characters: readonly CharacterCard[];
  onPlay(name: string): void;
  /** `stringId` is the string index of the reason. */
  onPlayRefused(refusal: { readonly name: string; readonly stringId: number }): void;
  onCreate(): void;
  onCancel(): void;
  onDelete: OnDelete;
  onConvert(name: string): void;
  /** Whether the realm's connection still stands; absent offline. */
  connected?(): boolean;
  /** Whether the cards are the realm's list. */
  realm(): boolean;
  /** A text of the string tables; "" when there is none. */
  string(index: number): string;
  /** The card under a scene pixel; negative for none. */
  cardAt(x: number, y: number): number;
  /** When the current press was made: a busy page hears of it late. */
  pressedAt(): number;
}

/** What a release or a key did. */
export type SelectAction =
  "play" | "create" | "exit" | "convert" | "delete-arm" | "delete-cancel" | "delete-confirm" | "delete-notice-ok";

interface Card {
  readonly character: CharacterCard;
  readonly lines: readonly CardLine[];
  /** Made on first use, and again a few seconds after its files were out of reach. */
  readonly portrait: () => CharacterPortrait;
  /** The portrait's loop begins anew when the card is selected. */
  selectedAt: number;
}

export type CharacterSelectScreen = ReturnType<typeof createCharacterSelect>;

/** Throws when the screen's own art can't be read; a portrait that fails costs only itself. */
export function createCharacterSelect(options: CharacterSelectOptions) {
  const kit = sceneKit(options);
  const painter = createSelectPainter(kit);
  const popupOf = createDeleteDialog(kit, options.string);
  const portraitOf = createPortraits(options);
  const hand = kit.cels(FRONTEND.cursor)[0];
  const drawUnlessSame = createStill(kit.canvas, options.documentObject);
  const deletion = createDeleteConfirmFlow(options.onDelete, options.connected);
  const cardInput = createCharacterSelectCardInput(options.pressedAt);
  let cards: readonly Card[] = [];
  /** Counts the listings, so that a new one is drawn. */
  let listing = 0;
  let selected = -1;
  let tick = 0;
  let pointer: Point | null = null;
  let pressed: string | null = null;
  let hot: string | null = null;
  let popupBlits = NO_BLITS;

  const selectedCharacter = () => cards[selected]?.character;
  const placeOf = (name = "") => cards.findIndex(({ character }) => character.name === name);

  /** The selection stays on its hero wherever the new listing has him; one who is gone leaves his place to the next. */
  function setCharacters(characters: readonly CharacterCard[]): void {
    const chosen = selectedCharacter()?.name;
    cards = characters.slice(0, MAX_CHARACTERS).map((character) => ({
      character,
      lines: cardLines(character, options.string),
      portrait: onFirstUse(() => portraitOf(character)),
      selectedAt: 0,
    }));
    listing++;
    const place = placeOf(chosen);
    selected = place >= 0 ? place : Math.min(Math.max(selected, 0), cards.length - 1);
    if (placeOf(deletion.name) < 0) deletion.cancel();
  }

  function select(index: number): void {
    const card = cards[index];
    if (!card || index === selected) return;
    selected = index;
    card.selectedAt = tick;
  }

  function isDimmed(id: ButtonId): boolean {
    const character = selectedCharacter();
    if (id === "convert") return !character || character.expansion || options.realm();
    return !character && (id === "ok" || id === "delete");
  }

  function play(): boolean {
    const character = selectedCharacter();
    if (deletion.blocked || !character) return false;
    const { name, hardcore, dead } = character;
    const refused = hardcore && dead && !options.realm();
    if (refused) options.onPlayRefused({ name, stringId: DEAD_HARDCORE_STRING });
    else options.onPlay(name);
    return !refused;
  }

  /** What each control reports, and what it does; one that returns false did nothing. */
  const controls: Readonly<Record<string, readonly [SelectAction, () => unknown]>> = {
    "button-ok": ["play", () => void play()],
    "button-create": ["create", options.onCreate],
    "button-exit": ["exit", options.onCancel],
    "button-convert": ["convert", () => !isDimmed("convert") && options.onConvert(selectedCharacter()!.name)],
    "button-delete": ["delete-arm", () => !isDimmed("delete") && deletion.arm(selectedCharacter()!.name)],
    "delete-no": ["delete-cancel", deletion.cancel],
    "delete-yes": ["delete-confirm", () => deletion.state !== "pending" && deletion.confirm()],
    "notice-ok": ["delete-notice-ok", deletion.dismissNotice],
  };

  function run(token: ControlToken | null): SelectAction | null {
    const [action, act] = controls[token ?? ""] ?? [];
    return action && act?.() !== false ? action : null;
  }

  /** A popup is modal: nothing under it is hit. */
  function tokenAt(...at: CanvasPoint): string | null {
    const [sx, sy] = toScene(...at);
    const popup = popupOf(deletion);
    if (popup) return popup.buttons.find(({ box }) => inBox(box, sx, sy))?.token ?? null;
    const button = ORDER.find((id) => inBox(painter.buttonBox(id), sx, sy));
    if (button) return `button-${button}`;
    const card = options.cardAt(Math.floor(sx), Math.floor(sy));
    return cards[card] ? CARD_TOKEN + card : null;
  }

  /** The buttons go by the hero whom they are for, and the cards by theirs: the list may be sorted anew. */
  function nameOf(token: string): string {
    const isCard = token.startsWith(CARD_TOKEN);
    const character = isCard ? cards[Number(token.slice(CARD_TOKEN.length))]?.character : selectedCharacter();
    return `${isCard ? "card" : token} ${character?.name}`;
  }

  function tokenOfKey(code: string): string | null {
    const enter = code === "Enter";
    if (!enter && code !== "Escape") return null;
    if (deletion.state === "notice") return "notice-ok";
    if (deletion.blocked) return enter ? null : "delete-no";
    return enter ? "button-ok" : "button-exit";
  }

  function frameOf({ portrait, selectedAt }: Card): number {
    const { anim } = portrait();
    return anim ? tnFrame(drawsSince(tick, selectedAt), anim.speed, anim.framesPerDirection) : 0;
  }

  function drawScene(held: string | null): void {
    kit.drawBackground(painter.background);
    for (const id of ORDER) painter.button(id, held === `button-${id}`, isDimmed(id));
    const character = selectedCharacter();
    if (character) painter.title(character.name);
    cards.forEach((card, index) => {
      painter.card(index, card.lines, index === selected, card.portrait().layers(frameOf(card)));
    });
    const { cels, glyphs } = collectDraws(() => popupOf(deletion)?.draw(held));
    popupBlits = { cels, glyphs };
  }

  setCharacters(options.characters);

  const screen = {
    page: () => deletion.state,
    places: (): ControlPlaces => [
      ...ORDER.map((id) => [nameOf(`button-${id}`), id] as const),
      ...cards.map((_, index) => [nameOf(CARD_TOKEN + index), CARD_TOKEN + index] as const),
    ],
    controlAt(...at: CanvasPoint): ControlToken | null {
      const token = tokenAt(...at);
      return token && nameOf(token);
    },
    /** A card acts on the press, a button on the release. */
    press(...at: CanvasPoint): ControlToken | null {
      const token = tokenAt(...at);
      pressed = token;
      hot = token;
      if (token?.startsWith(CARD_TOKEN)) {
        const index = Number(token.slice(CARD_TOKEN.length));
        const doubleClick = cardInput.press(index === selected);
        select(index);
        if (doubleClick) play();
      } else cardInput.leave();
      return token;
    },
    release(token: ControlToken, ...at: CanvasPoint): SelectAction | null {
      pressed = null;
      hot = tokenAt(...at);
      return hot === token ? run(token) : null;
    },
    cancel(): void {
      pressed = null;
    },
    hover(...at: CanvasPoint): void {
      pointer = pointedAt(...at);
      hot = pointer && tokenAt(...at);
    },
    key: (code: string): SelectAction | null => run(tokenOfKey(code)),
    play,
    setCharacters,
    /** Returns the index of the card, or -1. */
    selectByName(name: string): number {
      const index = placeOf(name);
      select(index);
      return index;
    },
    /** Returns whether the portraits may have moved. */
    step(): boolean {
      return startsTick(++tick);
    },
    /** Updates spent on the screen; the portraits move by them. */
    get tick(): number {
      return tick;
    },
    set tick(value: number) {
      tick = value;
    },
    draw(out: CanvasRenderingContext2D, w: number, h: number) {
      const { path } = painter.background;
      const held = isButtonHeldOverTarget(pressed, hot) ? pressed : null;
      const state = [listing, selected, held, deletion.state, ...cards.map(frameOf)].join();
      drawUnlessSame(state, path, () => drawScene(held));
      kit.present(out, w, h, path, deletion.blocked);
      if (hand && pointer) drawHand(out, w, h, hand, pointer);
      return { characters: cards.length, selected, cursor: hand && pointer ? 1 : 0 };
    },
    targets(w: number, h: number) {
      const button = (id: ButtonId) => middleOnCanvas(painter.buttonBox(id), w, h);
      const characters = Object.fromEntries(
        cards.map(({ character }, index) => [character.name, middleOnCanvas(characterCardHitBox(index), w, h)]),
      );
      const [no, yes] = popupOf(deletion)?.buttons ?? [];
      return {
        characters,
        rows: characters,
        play: button("ok"),
        create: button("create"),
        exit: button("exit"),
        OK: button("ok"),
        "CREATE NEW CHARACTER": button("create"),
        EXIT: button("exit"),
        "DELETE CHARACTER": button("delete"),
        "CONVERT TO EXPANSION": button("convert"),
        ...(no && yes && { DELETE_YES: middleOnCanvas(yes.box, w, h), DELETE_NO: middleOnCanvas(no.box, w, h) }),
      };
    },
    get evidence() {
      const popup = popupOf(deletion);
      const { state, name } = deletion;
      return {
        background: { width: painter.background.tiled.width, height: painter.background.tiled.height },
        characters: cards.map(({ character, lines }) => ({ ...character, lines })),
        selected,
        pressed,
        buttons: ORDER.map((id) => ({ id, ...painter.buttonBox(id), dimmed: isDimmed(id) })),
        portraits: cards.map(({ portrait }) => portraitEvidence(portrait())),
        portraitErrors: cards.flatMap(({ portrait }) => [...portrait().errors]),
        confirm: popup && {
          state,
          name,
          box: popup.box,
          lines: popup.lines,
          buttons: popup.buttons,
          fonts: DIALOG_FONTS,
          blits: popupBlits,
        },
      };
    },
  };
  return screen satisfies FrontEndControl;
}

function portraitEvidence({ token, weaponClass, anim, restFrame, layers, trace, missing }: CharacterPortrait) {
  const drawn = layers(restFrame).map(({ canvas, ...layer }) => ({
    ...layer,
    width: canvas.width,
    height: canvas.height,
  }));
  return { token, weaponClass, anim, layers: drawn, trace: trace(), missing: [...missing] };
}
