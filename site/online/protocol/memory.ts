/**
 * The engine buffers of one protocol object. All its members share them, so each copies its result out before it
 * returns.
 */
import { callWithBuffer, type Engine } from "../../engine/engine.ts";
import type { ExportLike, LeadingArgumentsOf, WritingExport } from "../../engine/exports/exports.ts";
import { PING_STATE_BYTES } from "../../engine/records/connection.ts";

const COMPOSER_BYTES = 4096;
const MODULE_NAME_BYTES = 16;

export type ProtocolMemory = ReturnType<typeof allocateProtocolMemory>;

export function allocateProtocolMemory(engine: Engine, scratch: number) {
  const blocks = [scratch, scratch, COMPOSER_BYTES, PING_STATE_BYTES, MODULE_NAME_BYTES].map(engine.alloc);
  const [input, output, composer, pingState, moduleName] = blocks as [number, number, number, number, number];
  engine.write(pingState, new Uint8Array(PING_STATE_BYTES));
  return {
    engine,
    /** Size of the two large buffers. */
    scratch,
    // The addresses in the form that engine calls take.
    input: BigInt(input),
    output: BigInt(output),
    composer: BigInt(composer),
    pingState: BigInt(pingState),
    moduleName: BigInt(moduleName),
    /** Copies bytes into the input buffer; returns the arguments that pass them to an export. */
    pass(bytes: Uint8Array): readonly [address: bigint, length: number] {
      if (bytes.length > scratch) throw new RangeError(`${bytes.length} bytes are more than the engine takes at once`);
      engine.write(input, bytes);
      return [BigInt(input), bytes.length];
    },
    /** Calls an export whose last argument is the output buffer; returns the bytes it wrote. */
    compose<Name extends WritingExport>(name: Name, ...args: LeadingArgumentsOf<Name>): Uint8Array {
      const length = callWithBuffer(engine, name, args, BigInt(composer));
      return engine.copy(composer, Math.max(0, length));
    },
    /** Where a list that the engine keeps begins, and its length. `what` names its records in an error. */
    keptList(
      countName: ExportLike<[], number>,
      name: ExportLike<[], bigint>,
      what: string,
    ): readonly [address: number, count: number] {
      const count = engine.call(countName);
      if (count === 0) return [0, 0];
      const address = engine.address(name);
      if (count < 0 || address === 0) throw new Error(`engine returned no ${what}`);
      return [address, count];
    },
    /** The length of a list that an export has written to a buffer with room for `most`. */
    writtenCount(count: number, most: number, what: string): number {
      if (count < 0 || count > most) throw new Error(`invalid client ${what} count ${count}`);
      return count;
    },
    free: () => blocks.forEach(engine.release),
  };
}
