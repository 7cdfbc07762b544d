/** The world position at which a unit is drawn. Hit tests use it too, so a unit is hit where it is seen. */

export interface AnchoredUnit {
  readonly x: number;
  readonly y: number;
  readonly preciseX?: number | null | undefined;
  readonly preciseY?: number | null | undefined;
}

/** A precise position is measured from the unit's centre, while the projection works on subtile corners. */
export const unitAnchor = ({ x, y, preciseX, preciseY }: AnchoredUnit): [x: number, y: number] =>
  preciseX == null || preciseY == null ? [x, y] : [preciseX - 0.5, preciseY - 0.5];
