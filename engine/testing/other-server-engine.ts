/** The stand-in, whose game server has other habits. Tests of the page choose it with the option `engine`. */
import { type EngineConfig, startEngine } from "../module.ts";
import { createOtherHabits } from "./other-habits.ts";

const module = startEngine((globalThis as unknown as { Module: EngineConfig }).Module);
const open = module._q9_local_q9gs_open!;
const out = module._q9_local_q9gs_out!;
const take = module._q9_local_q9gs_take!;

let habits = createOtherHabits();
let address = 0n;
let length = 0;

Object.assign(module, {
  _q9_local_q9gs_open() {
    habits = createOtherHabits();
    return open();
  },
  _q9_local_q9gs_out() {
    const sent = Number(out());
    habits.take(module.HEAPU8.slice(sent, sent + take()));
    const delivery = habits.next();
    module._free(address);
    length = delivery.length;
    address = BigInt(module._malloc(length));
    module.HEAPU8.set(delivery, Number(address));
    return address;
  },
  _q9_local_q9gs_take: () => length,
});
