/** The state of the front door, and what follows from it. */
import type { WideBgEntry } from "../../drawing/widebg.ts";
import { OTHER_LANGUAGE } from "../../engine/language.ts";
import type { Xy } from "../../lib/scene.ts";
import { ROLES, type Role } from "../archive-roles.ts";
import { type Collection, createCollection } from "../intake/collection.ts";
import type { DoorArt } from "./door-art.ts";
import type { DoorColour } from "./door-art-build.ts";
import type { Loading } from "./door-loading.ts";
import { createUploadModal, UPLOAD_DONE_MS, type UploadModal } from "./upload-modal.ts";

export type ControlKey = "dir" | "files" | "enter" | "discord" | "again" | "ok";

export interface StatusLine {
  readonly text: string;
  readonly colour: DoorColour;
}

/** How the 800 × 600 frame lies on the canvas, in the canvas's pixels. */
export interface DoorView {
  readonly width: number;
  readonly height: number;
  readonly s: number;
  readonly x: number;
  readonly y: number;
}

/** Times are those of `performance.now()`. */
export interface Door {
  /** A desktop host serves the archives: all count as found, and nothing is read. */
  readonly hosted: boolean;
  readonly collection: Collection;
  readonly upload: UploadModal;
  popupOpenedAt: number | null;
  art: DoorArt | null;
  backdrop: (WideBgEntry & { readonly arrivedAt: number }) | null;
  /** The address of the community's invitation; without one there is no button for it. */
  invite: string;
  /** Files of the last visit wait for a click, which the browser needs to ask for permission. */
  linkOffered: boolean;
  message: (StatusLine & { readonly until: number }) | null;
  held: ControlKey | null;
  hover: Role | "again" | null;
  /** In frame coordinates; null outside the canvas. */
  pointer: Xy | null;
  view: DoorView;
  /** 0 while the door is still black. */
  revealedAt: number;
  /** Set from the moment the player enters. */
  loading: Loading | null;
}

export function createDoor(hosted: boolean): Door {
  const upload = createUploadModal({
    onChange(view) {
      door.popupOpenedAt = view ? (door.popupOpenedAt ?? performance.now()) : null;
      if (view?.phase === "done") setTimeout(() => upload.view === view && upload.dismiss(), UPLOAD_DONE_MS);
    },
  });
  const door: Door = {
    hosted,
    collection: createCollection(),
    upload,
    popupOpenedAt: null,
    art: null,
    backdrop: null,
    invite: "",
    linkOffered: false,
    message: null,
    held: null,
    hover: null,
    pointer: null,
    view: fitView(800, 600),
    revealedAt: 0,
    loading: null,
  };
  return door;
}

/** A narrow window crops the frame's sides down to this width. */
const NARROWEST_FRAME = 460;

export function fitView(width: number, height: number): DoorView {
  const s = Math.min(width / NARROWEST_FRAME, height / 600);
  return { width, height, s, x: (width - 800 * s) / 2, y: (height - 600 * s) / 2 };
}

export const isFound = (door: Door, role: Role): boolean => door.hosted || door.collection.winner(role) !== undefined;

export const missingRoles = (door: Door): Role[] =>
  ROLES.map(({ role }) => role).filter((role) => !isFound(door, role));

export const foundCount = (door: Door): number => ROLES.length - missingRoles(door).length;

export const isReady = ({ hosted, collection: { state } }: Door): boolean =>
  hosted || (state.ready && state.busy === 0);

export function showMessage(door: Door, text: string, colour: DoorColour, durationMs: number): void {
  door.message = { text, colour, until: performance.now() + durationMs };
}

const SERIOUS_ISSUES = ["casc", "not-mpq", "truncated", "damaged"];

export function statusLine(door: Door, now: number): StatusLine {
  const { busy, isForeign } = door.collection.state;
  if (busy > 0) return { text: "Reading files…", colour: "tan" };
  if (door.message && now < door.message.until) return door.message;
  if (isForeign) return { text: OTHER_LANGUAGE, colour: "red" };
  if (isReady(door)) return { text: "All files found.", colour: "gold" };
  const issues = door.collection.state.issues.filter(({ role }) => !role || !isFound(door, role));
  const serious = issues.find(({ code }) => SERIOUS_ISSUES.includes(code));
  if (serious) return { text: serious.text, colour: "red" };
  const count = `${foundCount(door)} of ${ROLES.length} found. Drop them here, or choose:`;
  return { text: issues[0]?.text ?? count, colour: "tan" };
}

const MAX_DOTS = 20;

/** The row of dots in a busy popup grows by one each second. */
export const popupDots = ({ upload, popupOpenedAt }: Door, now: number): number =>
  upload.view?.busy ? 1 + (Math.floor(Math.max(0, now - (popupOpenedAt ?? now)) / 1000) % MAX_DOTS) : 0;
