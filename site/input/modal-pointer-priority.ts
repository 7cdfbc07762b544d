/** Which modal dialog takes all pointer input when more than one is open. */

const MODAL_POINTER_OWNER = Object.freeze({ GAME_MENU: "game-menu", STASH_GOLD_DIALOG: "stash-gold-dialog" });
export type ModalPointerOwner = (typeof MODAL_POINTER_OWNER)[keyof typeof MODAL_POINTER_OWNER];

export function modalPointerOwner({
  gameMenuOpen = false,
  stashGoldDialogOpen = false,
} = {}): ModalPointerOwner | null {
  if (gameMenuOpen) return MODAL_POINTER_OWNER.GAME_MENU;
  return stashGoldDialogOpen ? MODAL_POINTER_OWNER.STASH_GOLD_DIALOG : null;
}
