import { being, champion, mapObject, wayTo } from "./placed.ts";
import { COMMON_SIGNS, STANDS, type WorldMap } from "./plan.ts";

/** The Ashen Reach: a road over a stream, a ruin with the waypoint, and the stair into the cold forge. */
export const FIELD: WorldMap = {
  path: "data\\global\\tiles\\ACT1\\OUTDOORS\\field1.ds1",
  library: "data\\global\\tiles\\ACT1\\OUTDOORS\\field.dt1",
  plan: `
T,T,,,TT,TT,,,,T~~,TT,T,T,,T,,,T,T,T,TT,,,T,,T,T
,,,TT,T,TT,T,,TT,~~,TT,TTT,,,,,TTTT,,,TTTTTT,T,,
,T,,,TTT,,T,,,,TT~~,,TTTT,TTT,,,TT,,TT,T,TT,T,,T
TT,,,TTT,,TT,TT,T,~~,TT,T,T,TT,,,,,TT,T,TTT,T,,,
T,TT,T,TTTT,,,,TTT~~,,,,,TT,,,,,,,,,,TT,,,TTT,,T
T,,,,,T,,,TT,,,,,,~~..,,,,,,.o.....t,,,TT,T,,,,,
T,T,,T,T,,,,,,,,...~~..t.,.....t........,,,T,T,T
T,,,,,,,,,,,,,.t...~~.............t.t...,,,,TTTT
T,,,TT..,,,,.......~~.......b............,,,,,TT
TT,,...............~~.....t....k.k.......,,,TT,T
,,............o....~~...........i........o,TT,TT
,,............t....~~.oo.............o...,TTTTTT
,,....t.......o....~~...t..::::::::::::...,T,,TT
,o......o..........~~.....::::::::::::::.o.,,T,T
:::..............o~~....::::::........:::....,,T
::::::.....:::::::==:::::.............::t....,TT
,o.:::::::::::::::==::................::.....,TT
,.....:::::::::...~~o.................::.....,TT
,,.....t...i.....~~................o..::.....,,T
,,....t...i.i....~~......rrrrr....t...::......,T
,................~~......rrrrr........::.......T
T,,..............~~......rrWrr..i.....::.......T
T,,,,,..t........~~..o.t.rrrrr.i.i....::......,T
TT,,......o......~~......rrrrr........::......,T
T,,,,..t.........~~......b............::.....,,T
TT,,,.tt.........~~...................::.....,TT
,,TT,....k.......~~..t.................::....,,T
,T,TT...k.k.......~~......o.t....k.....::...,TTT
,TTT,......t......~~............kKk..o..::..,TTT
T,T,.......t......~~....................::...,TT
T,T,........o......~~.......t.......tt..::...,,T
,,T,..b....o........~~..t...............::...,,T
,T,..L..............~~.o...........o....::t..,,T
TTT,..b..t.ot.t......~~...............t.::...,TT
,,,T,....to..........~~................t::..t.,T
,T,,.......i..........~~.............o..::...,,T
T,,,......i.i.........~~................::...,oT
TTTT,.................~~........t......::....,,T
T,TTT,................~~......o....kk..::to..,,T
T,TT,,................~~..k.......o....::....,TT
TT,,,,..........tt.....~~..k...H.......::...,,TT
,,T,,,,t..o..s.,,,..,,,~~,,......,..t..oX...,TTT
,TTTT,,,,,.,,,,,,T,,,T,~~,,,,,,,,,t....oo..,,,TT
T,TT,T,,,T,T,T,TT,T,TTT~~TT,T,,TT,,,,,.....,TTTT
,,T,,,T,,T,T,,TTT,T,T,,~~T,TTT,TTT,,,,,,,,,TTTTT
TT,,,T,T,,,,T,T,,,TT,T~~,,,T,,,TTT,TTT,TT,TT,T,T
,,T,T,,,,,TT,TTTTT,T,T~~,TTT,TT,T,,TTTTTTTTT,,TT
TTT,,,,,,,T,TTT,,,,,,T~~,T,,,,,T,,TTT,T,TT,T,TTT
`,
  rim: { top: 8, right: 16, bottom: 8 },
  signs: {
    ...COMMON_SIGNS,
    ":": { ground: "path" },
    "~": { ground: "water" },
    "=": { ground: "bridge" },
    r: { ground: "boards" },
    W: { ground: "boards", object: mapObject("waypoint") },
    s: { ground: "earth", object: mapObject("shrine") },
    L: { ground: "earth", object: mapObject("chest") },
    H: { ground: "earth", object: mapObject("shrine") },
    k: { ground: "earth", object: being("husk") },
    K: { ground: "earth", object: champion("husk") },
    i: { ground: "earth", object: being("cinder") },
    X: { ground: "path", stands: STANDS.stair, object: wayTo("lvlCrypt") },
  },
  littered: 0.5,
  soft: ["water", "path", "wild"],
  wall: (here, beside) => (here === "boards" && beside !== "boards" ? "behind" : undefined),
};
