/** Decides whether a mouse button that is held down may still aim at the world. */

export interface HeldPointerContext {
  readonly screenIsGame?: boolean;
  /** The running game accepts commands. */
  readonly sessionAvailable?: boolean;
  /** The name of the dialog that takes all input, if one is open. */
  readonly modalOwner?: string | null;
  /** The name of the panel under the pointer, if there is one. */
  readonly panelOwner?: string | null;
  readonly overlayOwnsPointer?: boolean;
}

export const heldPointerWorldAllowed = ({
  screenIsGame = false,
  sessionAvailable = false,
  modalOwner = null,
  panelOwner = null,
  overlayOwnsPointer = false,
}: HeldPointerContext = {}): boolean =>
  screenIsGame && sessionAvailable && !modalOwner && !panelOwner && !overlayOwnsPointer;
