/** What a press on the two skill sockets or on their popup does. */

export type Hand = "left" | "right";

/** An icon of the open popup, or a socket. */
export type SkillSelectHit =
  { readonly side: Hand; readonly skill: { readonly id: number } } | { readonly button: Hand };

export interface SkillPopup<Choices> {
  /** The hand whose popup is open. */
  open: Hand | null;
  hitTest(x: number, y: number, width: number, height: number, choices: Choices): SkillSelectHit | null;
}

/** Returns whether the press was consumed. `live`: a game is up. */
export function dispatchSkillSelectHit<Choices>(
  renderer: SkillPopup<Choices> | null,
  live: boolean,
  x: number,
  y: number,
  width: number,
  height: number,
  choices: Choices,
  select: (id: number, side: Hand) => void,
): boolean {
  const hit = live ? renderer?.hitTest(x, y, width, height, choices) : null;
  if (!renderer || !hit) return false;
  if ("button" in hit) {
    renderer.open = renderer.open === hit.button ? null : hit.button;
    return true;
  }
  select(hit.skill.id, hit.side);
  renderer.open = null;
  return true;
}
