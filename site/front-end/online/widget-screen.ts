/** Turns a function that describes a screen as widgets into the screen itself: pointer, focus, typing and drawing. */
import { FRONTEND } from "../../drawing/frontend-files.ts";
import { type Box, inBox, middleOnCanvas, type Point, toScene } from "../../lib/scene.ts";
import { createStill, drawHand, pointedAt, type SceneArt, sceneKit } from "../scene-kit.ts";
import type { OnlineScreen } from "./online-screen.ts";
import { grabThumb, rowBox, scrollbar, scrollTo } from "./scrolling.ts";
import { createWidgetPainter } from "./widget-painter.ts";
import type { FieldWidget, Layer, ListWidget, TextField, View, Widget } from "./widgets.ts";

const CARET_BLINK_MS = 500;

/** Something that can be clicked. */
interface Control {
  readonly id: string;
  /** The same control goes by another name when it does something else. */
  readonly name: string;
  readonly box: Box;
  act(): void;
}

const fieldsOf = ({ widgets }: Layer) => widgets.filter((widget) => widget.kind === "field");

function textsOf(widget: Widget): string[] {
  if (widget.kind === "text") return [widget.text];
  return widget.kind === "list" ? widget.rows.map(({ cells }) => cells.join(" ")) : [];
}

/** The same control goes by another name under a dialog. */
const nameUnder = (dialog: Layer | null, name: string): string => [dialog && headingOf(dialog), name].join();

const headingOf = ({ widgets }: Layer) => widgets.flatMap(textsOf)[0];

/** Two lists of widgets with the same key look the same. */
const lookOf = (widgets: readonly Widget[]) =>
  JSON.stringify(widgets, (key, value) => (key === "field" ? undefined : key === "act" ? value !== null : value));

export function createWidgetScreen(art: SceneArt, describe: () => View) {
  const kit = sceneKit(art);
  const painter = createWidgetPainter(art);
  const hand = kit.cels(FRONTEND.cursor, "units")[0];
  const drawUnlessSame = createStill(kit.canvas, art.documentObject);
  let pointer: Point | null = null;
  let pressed: Control | null = null;
  let wantedFocus: TextField | null = null;
  /** A box that shows a preview, and its own text. */
  let previewed: { readonly field: TextField; readonly text: string } | null = null;
  let pinnedMs: number | null = null;

  const now = () => pinnedMs ?? performance.now();
  const activeLayer = (view = describe()): Layer => view.dialog ?? view;
  const widgetAt = (layer: Layer, point: Point) => layer.widgets.findLast(({ box }) => inBox(box, ...point));

  function focused(layer = activeLayer()): FieldWidget | undefined {
    const fields = fieldsOf(layer);
    return fields.find(({ field }) => field === wantedFocus) ?? fields[0];
  }

  /** Gives a box the focus whenever it is shown. Otherwise the first box has it. */
  function focus(field: TextField | null): void {
    wantedFocus = field;
  }

  function controlsOf(widget: Widget): Control[] {
    if (widget.kind === "field") return [{ ...widget, name: widget.id, act: () => focus(widget.field) }];
    if (widget.kind === "button" || widget.kind === "checkbox") {
      const { id, label, checked, act } = widget;
      return act ? [{ ...widget, name: [id, label, checked].join(), act }] : [];
    }
    if (widget.kind !== "list" || !widget.pick) return [];
    const { id, first, rows, pick } = widget;
    return rows.map(({ cells }, row) => ({
      id: id + (first + row),
      name: `${id} ${cells[0]}`,
      box: rowBox(widget, row),
      act: () => pick(first + row),
    }));
  }

  const controls = (layer = activeLayer()) => layer.widgets.flatMap(controlsOf);
  const controlAt = (point: Point | null, layer = activeLayer()) =>
    point ? controls(layer).find(({ box }) => inBox(box, ...point)) : undefined;
  /** A list may be sorted anew under a pressed row. */
  const isHeld = (control: Control | undefined) => control !== undefined && control.name === pressed?.name;
  function heldId(layer: Layer): string | null {
    const control = controlAt(pointer, layer);
    return control && isHeld(control) ? control.id : null;
  }

  function edit(layer: Layer, key: string): boolean {
    const widget = focused(layer);
    if (!widget) return false;
    const { field } = widget;
    if (key === "Tab") {
      const fields = fieldsOf(layer);
      focus(fields[(fields.indexOf(widget) + 1) % fields.length]!.field);
    } else if (key === "Backspace") {
      field.text = [...field.text].slice(0, -1).join("");
    } else if (!field.accepts.test(key)) {
      return false;
    } else if (field.lengthOf(field.text + key) <= field.maxLength) {
      field.text += key;
    }
    return true;
  }

  function preview(text: string | null): void {
    if (previewed) previewed.field.text = previewed.text;
    const layer = activeLayer();
    const field = text === null ? undefined : focused(layer)?.field;
    previewed = field ? { field, text: field.text } : null;
    if (field) field.text = "";
    for (const key of text ?? "") edit(layer, key);
  }

  function drawScene(view: View): void {
    const layer = activeLayer(view);
    const held = heldId(layer);
    const heldBelow = view.dialog ? null : held;
    drawUnlessSame(`${view.background}|${heldBelow}|${lookOf(view.widgets)}`, view.background, () => {
      kit.drawBackground(kit.background(view.background));
      painter.widgets(view.widgets, heldBelow);
    });
    view.animate?.(kit.context, now());
    if (view.dialog) {
      painter.veil();
      painter.widgets(view.dialog.widgets, held);
    }
    const field = focused(layer);
    if (field && now() % (2 * CARET_BLINK_MS) < CARET_BLINK_MS) painter.caret(field);
    const pointed = pointer && widgetAt(layer, pointer);
    if (pointer && pointed?.kind === "zone") painter.tip(pointed.tip, pointer);
  }

  /** The list whose scrollbar is at the point. */
  function scrolledAt(point: Point): ListWidget | null {
    const widget = widgetAt(activeLayer(), point);
    const bar = widget?.kind === "list" && scrollbar(widget);
    return bar && inBox(bar.track, ...point) ? widget : null;
  }

  const screen: OnlineScreen = {
    page() {
      const { dialog, widgets } = describe();
      const shown = dialog?.widgets ?? widgets;
      return [
        dialog && headingOf(dialog),
        ...shown.flatMap((widget) => ("label" in widget ? widget.label : [])),
      ].join();
    },
    places() {
      const { dialog, widgets } = describe();
      const rows = dialog ? [] : widgets.filter(({ kind }) => kind === "list").flatMap(controlsOf);
      return rows.map(({ id, name }) => [nameUnder(null, name), id]);
    },
    controlAt(x, y, w, h) {
      const point = toScene(x, y, w, h);
      const widget = widgetAt(activeLayer(), point);
      // A finger on a disabled button doesn't mean the one beside it.
      const disabled = widget?.kind === "button" ? widget : null;
      const name = controlAt(pointedAt(x, y, w, h))?.name ?? (scrolledAt(point) ?? disabled)?.id;
      return name === undefined ? null : nameUnder(describe().dialog, name);
    },
    press(x, y, w, h) {
      pointer = pointedAt(x, y, w, h);
      pressed = controlAt(pointer) ?? null;
      return pressed?.id ?? null;
    },
    release(token, x, y, w, h) {
      const control = controlAt(pointedAt(x, y, w, h));
      const isClick = control?.id === token && isHeld(control);
      pressed = null;
      if (isClick) control.act();
      return isClick;
    },
    cancel() {
      pressed = null;
    },
    hover(x, y, w, h) {
      pointer = pointedAt(x, y, w, h);
    },
    draw(out, w, h) {
      const view = describe();
      drawScene(view);
      kit.present(out, w, h, view.background, view.dialog !== null);
      if (hand && pointer) drawHand(out, w, h, hand, pointer);
    },
    step() {},
    pinClock(ms) {
      pinnedMs = ms;
    },
    targets: (w, h) => Object.fromEntries(controls().map(({ id, box }) => [id, middleOnCanvas(box, w, h)])),
    typeKey(code, key) {
      const layer = activeLayer();
      if (key !== "Enter" && code !== "Enter" && code !== "NumpadEnter") {
        const isTaken = edit(layer, key);
        // A key of another keyboard goes on from the text that is shown.
        if (isTaken) previewed = null;
        return isTaken;
      }
      layer.submit?.();
      return true;
    },
    escape() {
      previewed = null;
      activeLayer().escape?.();
    },
    editedText: () => focused()?.field.text ?? null,
    preview,
    isSecret: () => focused()?.field.secret ?? false,
    isTextBoxAt: (x, y, w, h) => widgetAt(activeLayer(), toScene(x, y, w, h))?.kind === "field",
    grabScrollbar(x, y, w, h) {
      const point = toScene(x, y, w, h);
      const list = scrolledAt(point);
      if (!list) return null;
      const moveTo = grabThumb(list, point[1]);
      return (to) => moveTo(toScene(x, to, w, h)[1]);
    },
    scrollAt(rows, x, y, w, h) {
      const widget = widgetAt(activeLayer(), toScene(x, y, w, h));
      if (widget?.kind === "zone") return widget.scrollBy(rows);
      return widget?.kind === "list" && scrollTo(widget, widget.first + rows);
    },
  };

  /** What is on the screen. Nothing of a password is in it, not even its length. */
  function evidence() {
    const view = describe();
    const layer = activeLayer(view);
    return {
      texts: [...view.widgets, ...(view.dialog?.widgets ?? [])].flatMap(textsOf),
      fields: Object.fromEntries(fieldsOf(view).map(({ id, field }) => [id, field.secret ? null : field.text])),
      focus: focused(layer)?.id ?? null,
      controls: controls(layer).map(({ id }) => id),
      held: heldId(layer),
    };
  }

  return { screen, focus, now, evidence };
}
