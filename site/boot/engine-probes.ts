/** Single engine functions that automation compares with known results; the page itself calls none. */
import type { Engine } from "../engine/engine.ts";
import type { ArgumentsOf, NumberExport } from "../engine/exports/exports.ts";
import { INTERACT_FIELDS, PRNG_CHECK } from "../engine/records/diagnostics.ts";

type RoomFields = readonly [x: number, y: number, w: number, h: number, count: number, a: number, b: number, c: number];

export function createEngineProbes(engine: Engine) {
  const unsigned = <Name extends NumberExport>(name: Name, ...args: ArgumentsOf<Name>) =>
    engine.call(name, ...args) >>> 0;

  /** Pins a list of `count` entries, then looks up one of them. */
  const lookUp = (number: "1230" | "1300" | "1580" | "15b0") => (index: number, count: number) => {
    engine.call(`q9_client_${number}_pin`, 4096, count);
    return unsigned(`q9_client_${number}`, index);
  };
  /** Advances a random seed: the random number and the seed's new words. */
  const step = (number: "1330" | "1380") => (low: number, high: number, n: number) => [
    unsigned(`q9_client_${number}`, low, high, n),
    unsigned(`q9_client_${number}_lo`),
    unsigned(`q9_client_${number}_hi`),
  ];
  const roll = (number: "18d0" | "2dc0") => (low: number, high: number, a: number, b: number) => {
    const result = unsigned(`q9_client_${number}`, low, high, a, b);
    return [unsigned(`q9_client_${number}_seed`, 0), unsigned(`q9_client_${number}_seed`, 1), result];
  };
  const plain =
    <Name extends NumberExport>(name: Name) =>
    (...args: ArgumentsOf<Name>) =>
      unsigned(name, ...args);

  return {
    txt: (name: string) => engine.text("q9_txt_probe", name),
    prng: (low: number, high: number, nMax: number, count: number) =>
      engine.withScratch(PRNG_CHECK.size, (at) => {
        engine.call("q9_prng_check", low, high, nMax, count, BigInt(at));
        const words = PRNG_CHECK.read(engine.view(at, PRNG_CHECK.size));
        return [words.low, words.high, words.hash];
      }),
    interactCount: (fields: readonly number[], count: number) =>
      engine.withBytes(INTERACT_FIELDS.bytes({ fields }), (at) =>
        engine.call("q9_interact_count_check", BigInt(at), count),
      ),
    clientWindowHandle(value: number) {
      engine.call("q9_client_window_handle_pin", value);
      return [unsigned("q9_client_window_handle"), unsigned("q9_client_window_handle")];
    },
    clientInitFlag(globalValue: number, ignored: number) {
      engine.call("q9_client_10001_pin", globalValue);
      return unsigned("q9_client_10001", ignored);
    },
    clientByteLookup(index: number, ignored: number, tableByte: number) {
      engine.call("q9_client_10001_pin", 1);
      engine.call("q9_client_10002_pin", index, tableByte);
      return unsigned("q9_client_10002", ignored, index);
    },
    client1230: lookUp("1230"),
    client1300: lookUp("1300"),
    client1580: lookUp("1580"),
    client15b0: lookUp("15b0"),
    client1260(index: number, count: number, count2: number, field: number) {
      engine.call("q9_client_1260_pin", 4096, count, count2, field);
      return unsigned("q9_client_1260", index);
    },
    client1330: step("1330"),
    client1380: step("1380"),
    client18d0: roll("18d0"),
    client2dc0: roll("2dc0"),
    client1400(rooms: readonly RoomFields[], room: number, x: number, y: number) {
      for (const [i, fields] of rooms.entries()) engine.call("q9_client_1400_pin", i, ...fields);
      return engine.call("q9_client_1400", room, x, y);
    },
    client1630: plain("q9_client_1630"),
    client1660: plain("q9_client_1660"),
    client17b0: plain("q9_client_17b0"),
    client2d50: plain("q9_client_2d50"),
    client1a60: plain("q9_client_1a60"),
  };
}
