/** Saves the picture on a canvas as a numbered JPEG download, at most once a second. */

const MIN_INTERVAL_MS = 1000;

export type ScreenshotResult =
  | { readonly captured: true; readonly filename: string }
  | { readonly captured: false; readonly reason: "canvas-unavailable" | "clock-unavailable" | "rate-limited" };

export type ScreenshotAction = (canvas: Pick<HTMLCanvasElement, "toBlob"> | null) => ScreenshotResult;

interface ScreenshotOptions {
  readonly documentObject: Pick<Document, "createElement">;
  readonly urlObject: Pick<typeof URL, "createObjectURL" | "revokeObjectURL">;
  readonly now?: () => number;
}

export function createScreenshotAction({
  documentObject,
  urlObject,
  now = Date.now,
}: ScreenshotOptions): ScreenshotAction {
  let lastCapture = 0;
  let counter = 0;

  function download(image: Blob, filename: string): void {
    const link = documentObject.createElement("a");
    link.href = urlObject.createObjectURL(image);
    link.download = filename;
    link.click();
    setTimeout(() => urlObject.revokeObjectURL(link.href), 0);
  }

  return (canvas) => {
    if (!canvas?.toBlob) return { captured: false, reason: "canvas-unavailable" };
    const time = now();
    if (!Number.isFinite(time)) return { captured: false, reason: "clock-unavailable" };
    if (time - lastCapture < MIN_INTERVAL_MS) return { captured: false, reason: "rate-limited" };
    lastCapture = time;
    const filename = `Screenshot${String(counter++).padStart(3, "0")}.jpg`;
    canvas.toBlob((image) => image && download(image, filename), "image/jpeg", 1);
    return { captured: true, filename };
  };
}
