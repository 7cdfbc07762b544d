/** OTHER MULTIPLAYER and the TCP/IP options behind it. No transport lies behind them; scripts alone see them. */
import { FRONTEND } from "../drawing/frontend-files.ts";
import { TEXT_COLOUR } from "../engine/values.ts";
import {
  type Box,
  type CanvasPoint,
  inBox,
  middleOnCanvas,
  type Point,
  type TargetMap,
  toScene,
} from "../lib/scene.ts";
import type { ControlToken, FrontEndControl } from "./front-end-control.ts";
import {
  type ButtonArt,
  buttonArt,
  buttonBox,
  createLogo,
  drawButton,
  drawHand,
  drawLabel,
  finish,
  pointedAt,
  type SceneArt,
  sceneKit,
} from "./scene-kit.ts";

const TCPIP_BACKGROUND = "data\\global\\ui\\FrontEnd\\tcpipscreen.dc6";
const MEDIUM_BUTTON = "data\\global\\ui\\FrontEnd\\MediumButtonBlank.dc6";
const HEADING_FONT = "data\\local\\font\\latin\\font42.dc6";
const TEXTS = {
  heading: { text: "TCP/IP Options", x: 259, bottom: 63 },
  addressLabel: { x: 325, bottom: 126 },
  address: { x: 325, bottom: 141 },
} as const;

interface Button {
  readonly id: string;
  readonly label: string;
  readonly art: "wide" | "medium";
  readonly x: number;
  readonly bottom: number;
}
type SubScreen = "menu" | "tcpip";

const BUTTONS: Readonly<Record<SubScreen, readonly Button[]>> = {
  menu: [
    { id: "skar", label: "OPEN SKARNHOLD", art: "wide", x: 264, bottom: 310 },
    { id: "tcpip", label: "TCP/IP GAME", art: "wide", x: 264, bottom: 350 },
    { id: "cancel", label: "CANCEL", art: "wide", x: 264, bottom: 568 },
  ],
  tcpip: [
    { id: "host", label: "HOST GAME", art: "wide", x: 265, bottom: 206 },
    { id: "join", label: "JOIN GAME", art: "wide", x: 265, bottom: 264 },
    { id: "cancel", label: "CANCEL", art: "medium", x: 39, bottom: 571 },
  ],
};

export interface OtherMultiplayerOptions extends SceneArt {
  onExit(): void;
  onHost?(): void;
  onJoin?(id: string): void;
  /** The address that others would join. */
  readonly ip: string;
  string(key: string): string;
}

export type OtherMultiplayerScreen = ReturnType<typeof createOtherMultiplayerScreen>;

export function createOtherMultiplayerScreen(options: OtherMultiplayerOptions) {
  const kit = sceneKit(options);
  const backgrounds = { menu: kit.background(FRONTEND.background), tcpip: kit.background(TCPIP_BACKGROUND) };
  const arts: Readonly<Record<Button["art"], ButtonArt>> = {
    wide: buttonArt(kit.cels(FRONTEND.button), 2),
    medium: buttonArt(kit.cels(MEDIUM_BUTTON), 1),
  };
  const labelFont = kit.labelFont(FRONTEND.font, "units");
  const headingFont = kit.font(HEADING_FONT, TEXT_COLOUR.gold);
  const textFont = kit.font(FRONTEND.versionFont, TEXT_COLOUR.gold);
  const logo = finish(createLogo(kit, "sky"));
  const hand = kit.cels(FRONTEND.cursor)[0];
  let sub: SubScreen = "menu";
  let pressed: string | null = null;
  let pointer: Point | null = [799, 599];
  let tick = 0;

  const boxOf = ({ art, x, bottom }: Button): Box => buttonBox(arts[art], x, bottom);
  const idAt = (...at: CanvasPoint): string | null => {
    const [sx, sy] = toScene(...at);
    return BUTTONS[sub].find((button) => inBox(boxOf(button), sx, sy))?.id ?? null;
  };

  const show = (next: SubScreen) => () => {
    sub = next;
  };
  const actions: Readonly<Record<SubScreen, Readonly<Record<string, () => void>>>> = {
    menu: { skar: () => options.onJoin?.("skar"), tcpip: show("tcpip"), cancel: options.onExit },
    tcpip: { host: () => options.onHost?.(), join: () => options.onJoin?.("join"), cancel: show("menu") },
  };

  function drawTexts(): void {
    const { heading, addressLabel, address } = TEXTS;
    headingFont.drawAnchored(kit.context, heading.text, heading.x, heading.bottom);
    const label = options.string("strYourIpAddress") || "Your IP Address is: ";
    textFont.drawAnchored(kit.context, label, addressLabel.x, addressLabel.bottom);
    textFont.drawAnchored(kit.context, options.ip, address.x, address.bottom);
  }

  function drawControl(button: Button): void {
    const box = boxOf(button);
    drawButton(kit.context, arts[button.art], pressed === button.id, box.x, box.y);
    drawLabel(kit.context, labelFont, button.label, box);
  }

  const screen = {
    page: () => sub,
    controlAt(...at: CanvasPoint): ControlToken | null {
      const id = idAt(...at);
      return id && `${sub} ${id}`;
    },
    press(...at: CanvasPoint): ControlToken | null {
      pressed = idAt(...at);
      return pressed;
    },
    release(token: ControlToken, ...at: CanvasPoint): boolean {
      const id = idAt(...at);
      pressed = null;
      if (id === null || id !== token) return false;
      actions[sub][id]?.();
      return true;
    },
    cancel(): void {
      pressed = null;
    },
    hover(...at: CanvasPoint): void {
      pointer = pointedAt(...at);
    },
    targets: (w: number, h: number): TargetMap =>
      Object.fromEntries(BUTTONS[sub].map((button) => [button.id, middleOnCanvas(boxOf(button), w, h)])),
    escape: () => actions[sub].cancel?.(),
    step(): void {
      tick++;
    },
    draw(out: CanvasRenderingContext2D, w: number, h: number): void {
      kit.drawBackground(backgrounds[sub]);
      if (sub === "menu") logo.draw(tick);
      else drawTexts();
      BUTTONS[sub].forEach(drawControl);
      kit.present(out, w, h, backgrounds[sub].path);
      if (hand && pointer) drawHand(out, w, h, hand, pointer);
    },
    get sub(): SubScreen {
      return sub;
    },
    set sub(next: string) {
      sub = next === "tcpip" ? "tcpip" : "menu";
    },
    get evidence() {
      const labelsOf = (name: SubScreen) => BUTTONS[name].map(({ label }) => label);
      return {
        sub,
        ip: options.ip,
        pointer,
        boxes: BUTTONS[sub].map((button) => ({ id: button.id, ...boxOf(button) })),
        labels: { menu: labelsOf("menu"), tcpip: labelsOf("tcpip") },
      };
    },
  };
  return screen satisfies FrontEndControl;
}
