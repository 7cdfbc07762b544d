/** The title menu's two popups on the way to the online service. */
import type { SceneArt } from "../scene-kit.ts";
import type { TitleOverlay } from "../title-screen.ts";
import type { StringTable } from "./online-screen.ts";

interface PopupOptions extends SceneArt {
  readonly string: StringTable;
}

export interface SkarConnectingPopup extends TitleOverlay {
  setStatus(code: number): void;
  clock(ms: number | null): void;
  readonly evidence: object;
}

export function createSkarConnectingPopup(_: PopupOptions & { now?(): number; onCancel(): void }): SkarConnectingPopup {
  throw new Error("TODO(lobby)");
}

export function createSkarConnectFailureNotice(_: PopupOptions & { onOk(): void }): TitleOverlay {
  throw new Error("TODO(lobby)");
}
