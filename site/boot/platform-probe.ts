/**
 * Checks whether this browser can run the engine as the page is served, and builds the message if not. Features are
 * tested, never browser names: those only pick the advice.
 */

import { type CanvasSource, createCanvas, READ_BACK } from "../drawing/frame-canvas.ts";
import type { UnsupportedText } from "../lib/failure-screen.ts";

export interface Capabilities {
  /** The engine's threads share memory, which a browser allows to isolated pages only. */
  readonly crossOriginIsolated: boolean;
  readonly memory64: boolean;
  /** The page gets back the pixels that it has drawn. */
  readonly canvasReads: boolean;
  /** Not required in itself, but explains why isolation is missing. */
  readonly secureContext: boolean;
  readonly supported: boolean;
}

export interface UnsupportedMessage extends UnsupportedText {
  /** Whose fault it is: a capable browser must not be told that it can't run the game. */
  readonly cause: "host" | "browser" | "settings";
  readonly text: string;
}

const MIN_CHROME = 133;
const MIN_FIREFOX = 134;
const MIN_SAMSUNG = 29;
export const SUPPORTED_BROWSERS =
  `Chrome or Edge ${MIN_CHROME}+, Firefox ${MIN_FIREFOX}+, Android Chrome or Samsung Internet ${MIN_SAMSUNG}+ -- ` +
  "not Safari or any iPhone/iPad browser yet (iOS is waiting on WebKit for 64-bit WebAssembly)";

/** The smallest module that declares a 64-bit memory: magic, version 1, one memory with the index bit set, one page. */
export const MEMORY64_PROBE_BYTES = Uint8Array.of(0, 0x61, 0x73, 0x6d, 1, 0, 0, 0, 5, 3, 1, 4, 1);

interface GlobalFacts {
  readonly crossOriginIsolated?: boolean;
  readonly isSecureContext?: boolean;
  readonly WebAssembly?: unknown;
  readonly document?: CanvasSource;
}

export function probeCapabilities(scope: GlobalFacts = globalThis): Capabilities {
  const crossOriginIsolated = scope.crossOriginIsolated === true;
  const memory64 = probeMemory64(scope.WebAssembly);
  // Without a page nothing is drawn.
  const canvasReads = !scope.document || probeCanvas(scope.document);
  return {
    crossOriginIsolated,
    memory64,
    canvasReads,
    secureContext: scope.isSecureContext === true,
    supported: crossOriginIsolated && memory64 && canvasReads,
  };
}

/** Validates only: a real 64-bit memory would reserve address space. */
function probeMemory64(wasm: unknown): boolean {
  try {
    return (wasm as typeof WebAssembly).validate(MEMORY64_PROBE_BYTES) === true;
  } catch {
    return false;
  }
}

const PROBE = { size: 16, colour: [42, 111, 176, 255] };
/** Some browsers change a few pixels a little, which nobody sees. */
const MOST_NOISE = 8;

/** A protection against fingerprinting may answer with random pixels, which the game would draw as coloured stripes. */
function probeCanvas(source: CanvasSource): boolean {
  const { size, colour } = PROBE;
  const { context } = createCanvas(source, size, size, READ_BACK);
  if (!context) return false;
  context.fillStyle = `rgb(${colour.slice(0, 3).join()})`;
  context.fillRect(0, 0, size, size);
  const { data } = context.getImageData(0, 0, size, size);
  return data.every((value, i) => Math.abs(value - colour[i % 4]!) <= MOST_NOISE);
}

/** In this order: every browser on iOS also looks like Safari, and most others like Chrome. */
const BROWSERS: readonly (readonly [sign: RegExp, name: string])[] = [
  [/CriOS\//, "Chrome for iOS (WebKit)"],
  [/FxiOS\//, "Firefox for iOS (WebKit)"],
  [/EdgiOS\//, "Edge for iOS (WebKit)"],
  [/OPiOS\//, "Opera for iOS (WebKit)"],
  [/iPad|iPhone|iPod/, "Safari"],
  [/Edg\/|EdgA\//, "Edge"],
  [/OPR\//, "Opera"],
  [/SamsungBrowser\//, "Samsung Internet"],
  [/Firefox\//, "Firefox"],
  [/DuckDuckGo\//, "DuckDuckGo"],
  [/Chrome\//, "Chrome"],
  [/Version\/.*Safari\//, "Safari"],
];

export const describeBrowser = (ua = ""): string => BROWSERS.find(([sign]) => sign.test(ua))?.[1] ?? "This browser";
const isIOS = (ua = ""): boolean => /iPad|iPhone|iPod/.test(ua);
const isAndroidWebView = (ua = ""): boolean =>
  ua.includes("Android") && /; wv\)|Version\/4\.0 Chrome\/|DuckDuckGo\//.test(ua);

type Reason = Pick<UnsupportedMessage, "missing" | "cause" | "summary" | "advice">;

export function unsupportedMessage(caps: Capabilities, ua: string = navigator.userAgent): UnsupportedMessage {
  const browser = describeBrowser(ua);
  const reason = reasonFor(caps, ua, browser);
  const supportedBrowsers = reason.cause === "browser" ? SUPPORTED_BROWSERS : "";
  const runsToday = supportedBrowsers && `Runs today on ${supportedBrowsers}.`;
  const text = [reason.summary, reason.advice, runsToday].filter((part) => part !== "").join(" ");
  return { browser, supportedBrowsers, ...reason, text };
}

function reasonFor(caps: Capabilities, ua: string, browser: string): Reason {
  if (caps.memory64 && !caps.crossOriginIsolated) return hostReason(caps, ua, browser);
  if (!caps.memory64 || caps.canvasReads) return browserReason(caps, ua, browser);
  return {
    missing: ["the pixels of the canvas"],
    cause: "settings",
    summary: `${browser} hides from this page what it draws, so the game cannot start.`,
    advice:
      "A protection against fingerprinting does that (in Firefox, privacy.resistFingerprinting). Allow this site to use " +
      "canvas data, with the picture icon beside the address, and reload.",
  };
}

const ISOLATION = "cross-origin isolation (COOP/COEP)";

function hostReason({ secureContext }: Capabilities, ua: string, browser: string): Reason {
  const host = { missing: [ISOLATION], cause: "host" } as const;
  if (!secureContext) {
    return {
      ...host,
      missing: ["a secure context (HTTPS or localhost)"],
      summary: "This page is not a secure context, so the game cannot start.",
      advice:
        `${browser} supports what the game needs, but the page was opened over plain HTTP from an address that is ` +
        "not a secure context. SharedArrayBuffer (the engine's threads) is available only on HTTPS or localhost, " +
        "and the COOP/COEP headers cannot change that. Open it from an HTTPS host (this repo's play/serve does with " +
        "Q9_TLS_DIR) or from localhost, and reload.",
    };
  }
  if (isAndroidWebView(ua)) {
    return {
      ...host,
      summary: `${browser} cannot start the game on this phone.`,
      advice:
        `${browser} shows pages in Android's WebView, which never makes a page cross-origin isolated, whatever the ` +
        "server sends -- and the engine needs that for SharedArrayBuffer. Open the same address in Chrome, Edge, " +
        "Firefox or Samsung Internet.",
    };
  }
  // The browsers inside other apps can call themselves Chrome.
  if (ua.includes("Android")) {
    return {
      ...host,
      summary: "This browser cannot start the game on this phone.",
      advice:
        "DuckDuckGo and the browsers built into other apps never make a page cross-origin isolated, whatever the " +
        "server sends, and the engine needs that for SharedArrayBuffer. If this is one of them, open the same " +
        "address in Chrome, Edge, Firefox or Samsung Internet. If this already is Chrome, the page was served " +
        "without the COOP/COEP headers the engine requires.",
    };
  }
  return {
    ...host,
    summary: "This page is not cross-origin isolated, so the game cannot start.",
    advice:
      `${browser} supports what the game needs -- the page was served without the COOP/COEP headers the engine ` +
      "requires for SharedArrayBuffer. Open it from a server that sends them (COOP: same-origin, COEP: " +
      "require-corp, on any HTTPS or localhost host; this repo's play/serve does) and reload.",
  };
}

function browserReason(caps: Capabilities, ua: string, browser: string): Reason {
  const missing = [
    ...(caps.crossOriginIsolated ? [] : [ISOLATION]),
    ...(caps.memory64 ? [] : ["WebAssembly Memory64"]),
  ];
  const reasons: string[] = [];
  if (!caps.memory64) {
    reasons.push("This browser has no 64-bit WebAssembly memory yet, and the game needs it.");
    if (isIOS(ua)) {
      reasons.push(
        "Every browser on iPhone and iPad is WebKit, so iOS is waiting on WebKit for 64-bit WebAssembly; " +
          "no browser there can run ashloom until WebKit ships it.",
      );
    }
  }
  if (!caps.crossOriginIsolated) {
    reasons.push("It also needs a cross-origin isolated page (COOP/COEP), which this host did not send.");
  }
  const summary = `${browser} cannot run ashloom: missing ${missing.join(" and ")}.`;
  return { missing, cause: "browser", summary, advice: reasons.join(" ") };
}
