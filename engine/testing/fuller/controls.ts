/** The engine's table of key bindings: two cells for each command. */
import type { Family } from "../../exports/exports.ts";

const NO_KEY = 0xffff;
const NONE = -1;

/** The commands of this engine have other numbers than their lines. It doesn't know what the page has added since. */
const FIRST_COMMAND = 3;
const LINES = 61;

export const controlExports: Family = () => {
  const keys = new Map<number, number>();
  const recordOf = (key: number) => [...keys].find(([, held]) => held === key)?.[0];

  return {
    q9_client_bind_row_cmd: (slot) => (slot < LINES ? slot + FIRST_COMMAND : NONE),
    q9_client_bind_reset: () => keys.clear(),
    q9_client_bind_put: (record, _command, key) => void keys.set(record, key),
    q9_client_bind_get: (record) => keys.get(record) ?? NO_KEY,
    q9_client_bind_scan(key) {
      const record = key === NO_KEY ? undefined : recordOf(key);
      return record === undefined ? NONE : record >> 1;
    },
    q9_client_bind_assign(command, cell, key) {
      const before = recordOf(key);
      if (before !== undefined) keys.set(before, NO_KEY);
      keys.set(2 * command + cell, key);
      return 1;
    },
  };
};
