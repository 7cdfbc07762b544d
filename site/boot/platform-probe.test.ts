import assert from "node:assert/strict";
import { test } from "node:test";
import { canvasDocument, contextOf, testCanvas } from "../lib/testing/canvas.ts";
import {
  describeBrowser,
  MEMORY64_PROBE_BYTES,
  probeCapabilities,
  SUPPORTED_BROWSERS,
  unsupportedMessage,
} from "./platform-probe.ts";

const DESKTOP = "Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/133.0.0.0 Safari/537.36";
const ANDROID = "Mozilla/5.0 (Linux; Android 15; K) AppleWebKit/537.36 Chrome/133.0.0.0 Mobile Safari/537.36";
const WEBVIEW = "Mozilla/5.0 (Linux; Android 15; K; wv) AppleWebKit/537.36 Version/4.0 Chrome/133.0.0.0 Safari/537.36";
const IPHONE = "Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605 Version/18.0 Safari/604.1";

test("browsers are named by their own tokens before those they share", () => {
  const cases = [
    [DESKTOP, "Chrome"],
    [`${DESKTOP} Edg/133.0`, "Edge"],
    [`${DESKTOP} OPR/118.0`, "Opera"],
    [`${ANDROID} SamsungBrowser/29.0`, "Samsung Internet"],
    [`${ANDROID} DuckDuckGo/5`, "DuckDuckGo"],
    [IPHONE, "Safari"],
    [IPHONE.replace("Version/18.0", "CriOS/133.0"), "Chrome for iOS (WebKit)"],
    ["Version/1.2 Safari/605", "Safari"],
    ["Safari/605 Version/1.2", "This browser"],
    ["", "This browser"],
  ] as const;
  for (const [ua, name] of cases) assert.equal(describeBrowser(ua), name, ua);
});

test("the probe asks for both features and survives a platform without them", () => {
  const asked: unknown[] = [];
  const WebAssembly = { validate: (bytes: unknown) => asked.push(bytes) === 1 };
  const scope = { crossOriginIsolated: true, isSecureContext: true, WebAssembly, document: canvasDocument };
  assert.deepEqual(probeCapabilities(scope), {
    crossOriginIsolated: true,
    memory64: true,
    canvasReads: true,
    secureContext: true,
    supported: true,
  });
  assert.deepEqual(asked, [MEMORY64_PROBE_BYTES]);

  const broken = { validate: () => assert.fail("no validator here") };
  for (const wasm of [undefined, {}, broken, { validate: () => 1 }]) {
    assert.equal(probeCapabilities({ ...scope, WebAssembly: wasm }).supported, false);
  }
  for (const [change, canvasReads] of [
    [1, true],
    [100, false],
  ] as const) {
    const createElement = () => {
      const canvas = testCanvas(16, 16);
      const context = contextOf(canvas);
      const read = context.getImageData.bind(context);
      context.getImageData = (...area: [number, number, number, number]) => {
        const image = read(...area);
        image.data[5]! += change;
        return image;
      };
      return canvas;
    };
    assert.equal(probeCapabilities({ document: { createElement } }).canvasReads, canvasReads);
  }
  assert.equal(probeCapabilities({}).secureContext, false);
  const withoutPage = { crossOriginIsolated: true, WebAssembly: { validate: () => true } };
  assert.equal(probeCapabilities(withoutPage).supported, true);
});

test("the message says whether the browser or the host is at fault", () => {
  const caps = (crossOriginIsolated: boolean, memory64: boolean, secureContext = true) => ({
    crossOriginIsolated,
    memory64,
    secureContext,
    canvasReads: false,
    supported: false,
  });
  const isolation = "cross-origin isolation (COOP/COEP)";
  const cases = [
    [
      caps(true, true),
      DESKTOP,
      "settings",
      "Chrome hides from this page what it draws, so the game cannot start.",
      "the pixels of the canvas",
    ],
    [
      caps(false, true, false),
      DESKTOP,
      "host",
      "This page is not a secure context, so the game cannot start.",
      "a secure context (HTTPS or localhost)",
    ],
    [
      caps(false, true),
      DESKTOP,
      "host",
      "This page is not cross-origin isolated, so the game cannot start.",
      isolation,
    ],
    [caps(false, true), WEBVIEW, "host", "Chrome cannot start the game on this phone.", isolation],
    [caps(false, true), ANDROID, "host", "This browser cannot start the game on this phone.", isolation],
    [
      caps(true, false),
      IPHONE,
      "browser",
      "Safari cannot run ashloom: missing WebAssembly Memory64.",
      "WebAssembly Memory64",
    ],
    [
      caps(false, false),
      DESKTOP,
      "browser",
      `Chrome cannot run ashloom: missing ${isolation} and WebAssembly Memory64.`,
      `${isolation} and WebAssembly Memory64`,
    ],
  ] as const;
  for (const [answer, ua, cause, summary, missing] of cases) {
    const message = unsupportedMessage(answer, ua);
    assert.deepEqual([message.cause, message.summary, message.missing.join(" and ")], [cause, summary, missing]);
    const list = cause === "browser" ? ` Runs today on ${SUPPORTED_BROWSERS}.` : "";
    assert.equal(message.text, `${summary} ${message.advice}${list}`);
  }
  assert.match(unsupportedMessage(caps(true, false), IPHONE).advice, /iOS is waiting on WebKit/);
  assert.match(unsupportedMessage(caps(false, false), DESKTOP).advice, /needs it\. It also needs a cross-origin/);
});
