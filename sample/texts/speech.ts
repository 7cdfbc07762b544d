/** What people say, and in whose voice. A text's first line is the speed at which it scrolls. */
import type { Speaker } from "../sound/speech.ts";
import type { NumberedTexts } from "../writers/tables.ts";

export const SPEAKERS = {
  orsa: { pitch: 188, pace: 0.15, size: 0.86, breath: 0.16 },
  brand: { pitch: 88, pace: 0.17, size: 1.12, breath: 0.12 },
  veyra: { pitch: 166, pace: 0.135, size: 0.9, breath: 0.1 },
  ildrin: { pitch: 112, pace: 0.165, size: 1.02, breath: 0.22 },
} as const satisfies Record<string, Speaker>;

interface Line {
  readonly number: number;
  readonly speaker: keyof typeof SPEAKERS;
  /** The sound that speaks it. */
  readonly name: string;
  readonly rows: readonly string[];
}

const LINES: readonly Line[] = [
  {
    number: 10,
    speaker: "orsa",
    name: "orsa_intro",
    rows: ["Sit by the fire, traveller.", "I am Orsa. I mend what", "the Reach breaks."],
  },
  {
    number: 11,
    speaker: "orsa",
    name: "orsa_gossip_1",
    rows: ["The smith's fire burns blue", "at night. He says it is", "nothing. He always does."],
  },
  {
    number: 12,
    speaker: "orsa",
    name: "orsa_gossip_2",
    rows: ["Drink before you are thirsty,", "and run before you are brave."],
  },
  {
    number: 13,
    speaker: "brand",
    name: "brand_intro",
    rows: ["Brand. I shoe, I sharpen,", "I ask no questions."],
  },
  {
    number: 14,
    speaker: "brand",
    name: "brand_gossip_1",
    rows: ["Good iron sings. Listen to", "your blade before you trust it."],
  },
  {
    number: 15,
    speaker: "brand",
    name: "brand_gossip_2",
    rows: ["The old forge below was", "ours once."],
  },
  {
    number: 16,
    speaker: "veyra",
    name: "veyra_intro",
    rows: ["My people march for gold", "and come back for pride."],
  },
  {
    number: 17,
    speaker: "veyra",
    name: "veyra_gossip_1",
    rows: ["Two blades in a dark hall", "are worth more than four", "in the sun."],
  },
  {
    number: 19,
    speaker: "ildrin",
    name: "ildrin_intro",
    rows: ["You came through the ash", "alone? Then you may be of use."],
  },
  {
    number: 20,
    speaker: "ildrin",
    name: "ildrin_gossip_1",
    rows: ["Close the gate behind you.", "Always."],
  },
  {
    number: 64,
    speaker: "ildrin",
    name: "ildrin_quest_1",
    rows: ["The forge under the Reach", "went cold, and what sits there", "now is not a smith.", "Go and see."],
  },
  {
    number: 65,
    speaker: "ildrin",
    name: "ildrin_quest_2",
    rows: ["Is it still dark down there?"],
  },
  {
    number: 66,
    speaker: "ildrin",
    name: "ildrin_quest_3",
    rows: ["What sat in the forge is dead,", "and the road east is safe.", "Kilnmoor thanks you."],
  },
];

export const SPOKEN_LINES = LINES.map(({ name, speaker, rows }) => ({ name, speaker, text: rows.join(" ") }));

const SCROLL_RATE = 40;
const scrolling = (...rows: readonly string[]) => [SCROLL_RATE, ...rows].join("\n");

/** The gambler, the carter, the ferryman and the scholar have no recordings. */
const unvoiced: NumberedTexts = {
  21: scrolling("All I sell is wrapped.", "You pay first, and look after."),
  22: scrolling("The last one who lost here", "came back for his boots."),
  23: scrolling("Hodd. I drive the cart to", "Saltmere, when the Warden", "says that the road is safe."),
  24: scrolling("My horse smells the cold", "forge from a mile away."),
  25: scrolling("Marl, of Saltmere. The others", "went out with the tide."),
  26: scrolling("There is nothing east of here", "but water. I can take you back."),
  27: scrolling("Bring me what you cannot", "name, and I will name it."),
  28: scrolling("A red draught and a blue one", "make a third in the cube."),
};

/** Map objects that speak when they are used. */
const objects: NumberedTexts = {
  127: scrolling("The stone is warm, as if", "a hand had just left it."),
  396: scrolling("Names are cut here. The last", "one is not finished."),
  20002: scrolling("We watched before there", "were gates."),
  20131: scrolling("The ice keeps what it", "is given."),
  20169: scrolling("None pass who cannot", "say why."),
};

export const SPEECH: readonly NumberedTexts[] = [
  Object.fromEntries(LINES.map(({ number, rows }) => [number, scrolling(...rows)])),
  unvoiced,
  objects,
];
