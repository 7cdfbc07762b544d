import { being, HERO_START, mapObject } from "./placed.ts";
import { COMMON_SIGNS, STANDS, type WorldMap } from "./plan.ts";

/** Saltmere, at the end of the carter's road: a quay between the dunes and the sea. Only the ferryman lives there. */
export const HAVEN: WorldMap = {
  path: "data\\global\\tiles\\ACT2\\Town\\port2.ds1",
  library: "data\\global\\tiles\\ACT2\\Town\\port.dt1",
  act0: 1,
  plan: `
,,T,,,T,,,,T,,,,,T,,___~~~~~~~~~
T,,,T,,,T,,,,T,,,,,,___~~~~~~~~~
,,T,,,T,,,T,,,,T,,T,___~~~~~~~~~
,T,,,,,,,,,,,,,,,,,,___~~~~~~~~~
,,,T,,,,,,mhzh,,,,,,__~~~~~~~~~~
T,,,,,,,,,hhhh,,,mhz__~~~~~~~~~~
,,T,,mhz,,hhhh,,,hhh__~~~~~~~~~~
,,,,,hhh,,::::,,,hhh__~~~~~~~~~~
,T,,,hhh:k::::::k:::__~~~~~~~~~~
,,,,__::::::::f:::::__~~~~~~~~~~
T,,__::::w:::::W::::=======~~~~~
,,,__:::::::::::::::~~~~~~~~~~~~
,T___:S::::::::::D~~~~b~~~~~~~~~
,,___::::::::@::::~~~~~~~~~~~~~~
,T___::::L:f:::k::~~~~~~~~~~~~~~
,,___:~~~~~=~~~~~~~~~~~~~~~~~~~~
,___~~~~~~~=~~~~~~~~~~~~~~~~~~~~
,___~~~b~~~=~~b~~~~~~~~~~~~~~~~~
,__~~~~~~~~=~~~~~~~~~~~~~~~~~~~~
,__~~~~~~~~=~~~~~~~~~~~~~~~~~~~~
__~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~
__~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~
`,
  rim: { left: 8, top: 8, right: 8, bottom: 10 },
  signs: {
    ...COMMON_SIGNS,
    ":": { ground: "path" },
    "~": { ground: "water" },
    _: { ground: "earth", stands: STANDS.brush },
    "=": { ground: "bridge" },
    b: { ground: "water", stands: STANDS.boat },
    h: { ground: "boards" },
    z: { ground: "boards", stands: STANDS.bed },
    m: { ground: "boards", stands: STANDS.table },
    k: { ground: "path", stands: STANDS.stores },
    w: { ground: "path", stands: STANDS.well },
    L: { ground: "path", stands: STANDS.lighthouse },
    f: { ground: "path", object: mapObject("torch") },
    W: { ground: "path", object: mapObject("waypoint") },
    S: { ground: "path", object: mapObject("stash") },
    "@": { ground: "path", object: HERO_START },
    D: { ground: "path", object: being("ferryman") },
  },
  littered: 0.3,
  soft: ["water", "wild", "earth", "path"],
  wall(here, beside) {
    if ((here === "path" || here === "bridge") && beside === "water") return "around";
    return here === "boards" && beside !== "boards" ? "behind" : undefined;
  },
  roofed: "boards",
};
