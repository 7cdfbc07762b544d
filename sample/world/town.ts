import { being, HERO_START, mapObject } from "./placed.ts";
import { COMMON_SIGNS, STANDS, type WorldMap } from "./plan.ts";

/** Kilnmoor: huts around a paved square behind a palisade, with its gate in the east. */
export const TOWN: WorldMap = {
  path: "data\\global\\tiles\\ACT1\\TOWN\\townE1.ds1",
  library: "data\\global\\tiles\\ACT1\\TOWN\\town.dt1",
  plan: `
,,,T,,T,,,TTTT,TTT,,T,T,TT,TT,,T
T,T,T,,,,TTTTTT,T,TT,TTT,T,T,,T,
T,TTT,T,,,TTT,T,,,T,TT,,T,TTTTTT
,,TT,TTT,,TTT,TT,T,,,,TTT,TT,,,T
T,TTT,T,,,,,,,,,,,,,,T,T,T,,T,,T
TTT,T,,,................T,,,,,TT
T,,T,,,,..t.......t.....,T,,,,TT
T,T,,.......mhzh........,TTTTT,T
,,T,,.......hhhhk.zhh...,TTT,T,T
TT,,,..t....hhhh..hmh...,,,TT,,,
,,T,,.......:::...hhh...,T,T,,TT
TT,T,..hmhk.:BaF.....k..,,T,TT,,
TTTT,..zhh..:::f.CR...t.,,,,,,,,
,TTT,..hhh..::*:::....Ig,,,,,,,,
TTTT,..hhh.O:f::::::...---------
,TT,,......S::@::::::..---------
TT,T,.......::::W:.....g,,,,,,,,
TTT,,..t....w:::::.k....,,,,,,,,
,,T,,...mhzhk.......Do..,,T,TT,T
TT,T,...hhhh.......t....,,T,,TTT
,T,T,...hhhh...P..b.b...,T,,T,T,
TTTT,.......G....V...,,TT,T,TT,T
T,TT,....t.......t...,,,T,TT,TT,
,,,T,T,,,,,,,,,,,,,,,TTT,T,TT,,T
TTTTTT,TTTT,,,,,,,,,,,T,T,,TTTTT
T,TTTT,,TT,,,T,TT,TTT,TTTT,T,TTT
TTTTTTT,TTTTTTTT,,,TTTT,T,,,TT,T
TTT,,TTTTTT,TT,TTTTTTT,,,,,,T,,,
,,T,TTTTT,TT,,TTTT,,,TTTTT,,,TTT
,T,,TT,TTT,,T,,T,TT,T,TTTT,T,T,T
TT,,,,TT,TTTT,,T,T,,,,TTT,TT,TTT
T,T,,,,,T,T,,TTTTT,,,T,T,T,,,,,,
`,
  // To the east lies the field, which goes on further to the south.
  rim: { left: 8, top: 8, bottom: 24 },
  signs: {
    ...COMMON_SIGNS,
    ":": { ground: "paving" },
    "-": { ground: "path" },
    h: { ground: "boards" },
    z: { ground: "boards", stands: STANDS.bed },
    m: { ground: "boards", stands: STANDS.table },
    k: { ground: "earth", stands: STANDS.stores },
    a: { ground: "paving", stands: STANDS.anvil },
    F: { ground: "paving", stands: STANDS.forge },
    R: { ground: "earth", stands: STANDS.rack },
    w: { ground: "paving", stands: STANDS.well },
    "*": { ground: "paving", stands: STANDS.hearth },
    f: { ground: "paving", object: mapObject("torch") },
    g: { ground: "path", object: mapObject("torch") },
    W: { ground: "paving", object: mapObject("waypoint") },
    P: { ground: "earth", object: mapObject("idol") },
    S: { ground: "earth", object: mapObject("stash") },
    "@": { ground: "paving", object: HERO_START },
    O: { ground: "earth", object: being("mender") },
    B: { ground: "paving", object: being("smith") },
    C: { ground: "earth", object: being("captain") },
    I: { ground: "earth", object: being("warden") },
    G: { ground: "earth", object: being("gambler") },
    D: { ground: "earth", object: being("carter") },
    V: { ground: "earth", object: being("scholar") },
  },
  littered: 0.16,
  soft: ["paving", "path", "wild"],
  wall(here, beside) {
    if (here === "earth" && beside === "wild") return "around";
    return here === "boards" && beside !== "boards" ? "behind" : undefined;
  },
  roofed: "boards",
};
