/** The size of the game's view in a box: never below 800 × 600 where the box allows it, and never stretched. */

export interface ViewBox {
  /** The box in CSS pixels. */
  readonly cssW: number;
  readonly cssH: number;
  readonly dpr?: number;
  /** The main pointer is a finger: the view then always keeps 800 × 600, at a fractional scale. */
  readonly touch?: boolean;
}

export interface ViewSize {
  readonly w: number;
  readonly h: number;
  /** Device pixels a view pixel. */
  readonly S: number;
}

export function fitSize({ cssW, cssH, dpr = 1, touch = false }: ViewBox): ViewSize | null {
  const ratio = dpr > 0 ? dpr : 1;
  const width = Math.round(cssW * ratio);
  const height = Math.round(cssH * ratio);
  if (!(width > 0 && height > 0)) return null;
  const fit = Math.min(height / 600, width / 800);
  if (touch) {
    return { w: Math.max(800, Math.round(width / fit)), h: Math.max(600, Math.round(height / fit)), S: fit };
  }
  const S = Math.max(1, Math.floor(fit));
  return { w: Math.max(1, Math.floor(width / S)), h: Math.max(1, Math.floor(height / S)), S };
}
