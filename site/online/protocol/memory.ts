/**
 * The engine buffers of one protocol object. All its members share them, so each copies its result out before it
 * returns.
 */
import { callWithBuffer, type Engine } from "../../engine/engine.ts";
import type { LeadingArgumentsOf, WritingExport } from "../../engine/exports/exports.ts";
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
    free: () => blocks.forEach(engine.release),
  };
}
