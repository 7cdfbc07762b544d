/** A list of records that an export fills, and another one gives the address of. */
import type { Fields, RecordLayout } from "../../../site/lib/record.ts";
import { type EngineMemory, keptBlock, writeRecords } from "../../memory.ts";

export function keptRecords<F extends Fields>(memory: EngineMemory, layout: RecordLayout<F>) {
  const keep = keptBlock(memory);
  let address = 0n;
  return {
    /** Returns their number. */
    fill(records: readonly Parameters<RecordLayout<F>["write"]>[2][]): number {
      address = keep(new Uint8Array(records.length * layout.size));
      return writeRecords(memory, Number(address), layout, records);
    },
    address: () => address,
  };
}
