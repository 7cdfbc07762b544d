/** Files out of the mounted archives, each in the one buffer that the next read uses again. */
import { keptBlock } from "../memory.ts";
import type { Family } from "./exports.ts";

export const fileExports: Family = ({ memory, data }) => {
  const buffer = keptBlock(memory);
  let address = 0n;
  let length = 0;
  let error = "";

  return {
    q9_asset_read(path) {
      const name = memory.text(path);
      const bytes = data.read(name);
      error = bytes ? "" : `no mounted archive holds ${name}`;
      if (!bytes) return 0;
      address = buffer(bytes);
      length = bytes.length;
      return 1;
    },
    q9_asset_len: () => length,
    q9_asset_ptr: () => address,
    q9_asset_error: () => error,

    /** Whether the pointer lies on a cel that stands with its bottom row at y. */
    q9_win_anim_hit(pointerX, pointerY, x, y, width, height, offsetX, offsetY) {
      const left = x + offsetX;
      const bottom = y + offsetY;
      return Number(left <= pointerX && pointerX < left + width && bottom - height <= pointerY && pointerY < bottom);
    },
  };
};
