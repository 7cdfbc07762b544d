/** Draws nets of points into planes of samples, the nearest face on top. */
import { type Point, type Solid, times } from "./solids.ts";

/** Samples of a projection: how near each is, and what was hit. */
export interface Plane {
  readonly width: number;
  readonly height: number;
  readonly left: number;
  readonly top: number;
  readonly near: Float32Array;
  readonly normals?: Float32Array;
  readonly surfaces?: Uint16Array;
  readonly places?: Float32Array;
}

export interface Projected {
  readonly solid: Solid;
  /** Across, down and near, three numbers a point. */
  readonly points: Float32Array;
}

/** The points as three axes see them: how far along each they lie. */
export function project(points: Float32Array, scale: number, across: Point, down: Point, near: Point): Float32Array {
  const [ax, ay, az] = times(across, scale);
  const [dx, dy, dz] = times(down, scale);
  const [nx, ny, nz] = times(near, scale);
  const result = new Float32Array(points.length);
  for (let i = 0; i < points.length; i += 3) {
    const x = points[i]!;
    const y = points[i + 1]!;
    const z = points[i + 2]!;
    result[i] = x * ax + y * ay + z * az;
    result[i + 1] = x * dx + y * dy + z * dz;
    result[i + 2] = x * nx + y * ny + z * nz;
  }
  return result;
}

/** A plane that encloses all projected solids, its corner on a whole pixel. */
export function planeAround(models: readonly Projected[], samples: number, withSurfaces: boolean): Plane {
  let [left, top, right, bottom] = [0, 0, 1, 1];
  for (const { points } of models) {
    for (let i = 0; i < points.length; i += 3) {
      left = Math.min(left, points[i]!);
      right = Math.max(right, points[i]!);
      top = Math.min(top, points[i + 1]!);
      bottom = Math.max(bottom, points[i + 1]!);
    }
  }
  left = (Math.floor(left / samples) - 1) * samples;
  top = (Math.floor(top / samples) - 1) * samples;
  const width = (Math.ceil((right - left) / samples) + 1) * samples;
  const height = (Math.ceil((bottom - top) / samples) + 1) * samples;
  const near = new Float32Array(width * height).fill(-1e9);
  return withSurfaces
    ? {
        width,
        height,
        left,
        top,
        near,
        normals: new Float32Array(near.length * 3),
        surfaces: new Uint16Array(near.length),
        places: new Float32Array(near.length * 2),
      }
    : { width, height, left, top, near };
}

export function normalsOf({ columns, round }: Solid, points: Float32Array): Float32Array {
  const result = new Float32Array(points.length);
  const rows = points.length / 3 / columns;
  for (let row = 0, to = 0; row < rows; row++) {
    const above = Math.max(0, row - 1) * columns;
    const below = Math.min(rows - 1, row + 1) * columns;
    for (let column = 0; column < columns; column++, to += 3) {
      const before = column > 0 ? column - 1 : round ? columns - 2 : 0;
      const after = column < columns - 1 ? column + 1 : round ? 1 : column;
      const a = (row * columns + before) * 3;
      const b = (row * columns + after) * 3;
      const c = (above + column) * 3;
      const d = (below + column) * 3;
      const ux = points[b]! - points[a]!;
      const uy = points[b + 1]! - points[a + 1]!;
      const uz = points[b + 2]! - points[a + 2]!;
      const vx = points[d]! - points[c]!;
      const vy = points[d + 1]! - points[c + 1]!;
      const vz = points[d + 2]! - points[c + 2]!;
      const x = uy * vz - uz * vy;
      const y = uz * vx - ux * vz;
      const z = ux * vy - uy * vx;
      const length = Math.sqrt(x * x + y * y + z * z) || 1;
      result[to] = x / length;
      result[to + 1] = y / length;
      result[to + 2] = z / length;
    }
  }
  return result;
}

export function fill(plane: Plane, { solid, points }: Projected, surface: number, normals?: Float32Array): void {
  const { columns, places } = solid;
  const rows = points.length / 3 / columns;
  for (let row = 0; row < rows - 1; row++) {
    for (let column = 0; column < columns - 1; column++) {
      const a = row * columns + column;
      const b = a + 1;
      const c = a + columns;
      triangle(plane, points, a, b, c, surface, places, normals);
      triangle(plane, points, b, c + 1, c, surface, places, normals);
    }
  }
}

/** Samples this little outside still belong to a face, so that two neighbours leave no gap. */
const MARGIN = 1e-5;

function triangle(
  { width, height, left, top, near, normals: hit, surfaces, places: spots }: Plane,
  points: Float32Array,
  a: number,
  b: number,
  c: number,
  surface: number,
  places: Float32Array,
  normals?: Float32Array,
): void {
  const ax = points[a * 3]! - left;
  const ay = points[a * 3 + 1]! - top;
  const bx = points[b * 3]! - left;
  const by = points[b * 3 + 1]! - top;
  const cx = points[c * 3]! - left;
  const cy = points[c * 3 + 1]! - top;
  const area = (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);
  if (Math.abs(area) < 1e-6) return;
  const x0 = Math.max(0, Math.ceil(Math.min(ax, bx, cx) - 0.5));
  const x1 = Math.min(width - 1, Math.floor(Math.max(ax, bx, cx) - 0.5));
  const y0 = Math.max(0, Math.ceil(Math.min(ay, by, cy) - 0.5));
  const y1 = Math.min(height - 1, Math.floor(Math.max(ay, by, cy) - 0.5));
  if (x0 > x1 || y0 > y1) return;
  const na = points[a * 3 + 2]!;
  const nb = points[b * 3 + 2]!;
  const nc = points[c * 3 + 2]!;
  const stepB = (cy - ay) / area;
  const stepC = (ay - by) / area;
  // A face seen from behind shows its other side.
  const side = area > 0 ? 1 : -1;
  for (let y = y0; y <= y1; y++) {
    const py = y + 0.5;
    let wb = ((x0 + 0.5 - ax) * (cy - ay) - (py - ay) * (cx - ax)) / area;
    let wc = ((bx - ax) * (py - ay) - (by - ay) * (x0 + 0.5 - ax)) / area;
    let at = y * width + x0;
    const end = at + x1 - x0;
    while (at <= end && (wb < -MARGIN || wc < -MARGIN || wb + wc > 1 + MARGIN)) {
      at++;
      wb += stepB;
      wc += stepC;
    }
    for (; at <= end; at++, wb += stepB, wc += stepC) {
      const wa = 1 - wb - wc;
      if (wa < -MARGIN || wb < -MARGIN || wc < -MARGIN) break;
      const depth = wa * na + wb * nb + wc * nc;
      if (depth <= near[at]!) continue;
      near[at] = depth;
      if (!normals || !hit || !surfaces || !spots) continue;
      surfaces[at] = surface;
      spots[at * 2] = wa * places[a * 2]! + wb * places[b * 2]! + wc * places[c * 2]!;
      spots[at * 2 + 1] = wa * places[a * 2 + 1]! + wb * places[b * 2 + 1]! + wc * places[c * 2 + 1]!;
      const to = at * 3;
      hit[to] = side * (wa * normals[a * 3]! + wb * normals[b * 3]! + wc * normals[c * 3]!);
      hit[to + 1] = side * (wa * normals[a * 3 + 1]! + wb * normals[b * 3 + 1]! + wc * normals[c * 3 + 1]!);
      hit[to + 2] = side * (wa * normals[a * 3 + 2]! + wb * normals[b * 3 + 2]! + wc * normals[c * 3 + 2]!);
    }
  }
}
