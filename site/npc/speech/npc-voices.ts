/** Which recording speaks a line: a handle of the sound table, or a file that the table lacks. */

type Speaker = readonly [firstId: number, stem: string, intros: string[], classGossips: string[], gossips: number];

/** Each speaker's lines have consecutive string indices: introductions, gossip for one class, gossip for all. */
const TOWN_SPEAKERS: readonly Speaker[] = [
  [190, "graum_act2", [], [], 12],
  [203, "orzin_act2", ["nec"], ["nec"], 9],
  [221, "isma_act2", [], [], 8],
  [230, "dorvash_act2", ["bar"], ["bar"], 8],
  [241, "tarrik_act2", ["ama"], ["ama"], 9],
  [253, "seryth_act2", ["more"], ["1"], 7],
  [263, "nira_act2", ["pal"], ["pal"], 8],
  [274, "corvander_act2", [], [], 10],
  [285, "brennok_act2", ["sor"], ["sor"], 9],
  [453, "velisca_act3", [], [], 4],
  [458, "aldous_act3", [], [], 6],
  [465, "ketlin_act3", ["sor"], ["sor"], 10],
  [478, "tarrik_act3", ["bar"], ["bar"], 9],
  [490, "ishvana_act3", ["ama"], ["ama"], 8],
  [501, "oswin_act3", ["nec"], ["nec"], 10],
  [666, "aldous_act4", [], [], 1],
  [20002, "ancient_act5", [], [], 0],
  [20003, "aldous_act5", [], [], 10],
  [20014, "signe_act5", [], [], 10],
  [20025, "borzan_act5", ["amazon"], ["amazon1", "amazon2"], 8],
  [20037, "imara_act5", ["sor", "bar"], ["sor", "bar"], 11],
  [20053, "othrakul_act5", ["ass", "nec"], ["ass", "nec"], 7],
  [20065, "varkehn_act5", ["pal", "dru"], ["pal", "dru"], 7],
];

const NEVER_RECORDED = 507;

function linesOf([firstId, stem, intros, classGossips, gossips]: Speaker) {
  const numbers = Array.from({ length: gossips }, (_, i) => i + 1);
  const endings = [
    "intro",
    ...intros.map((suffix) => `intro_${suffix}`),
    ...[...classGossips, ...numbers].map((suffix) => `gossip_${suffix}`),
  ];
  return endings.map((ending, i) => [firstId + i, `${stem}_${ending}`] as const);
}

export const NPC_TOWN_VOICE: ReadonlyMap<number, string> = new Map(
  TOWN_SPEAKERS.flatMap(linesOf).filter(([id]) => id !== NEVER_RECORDED),
);

/** The first act's lines, which follow no rule. */
const VOICE_BY_MESSAGE: Readonly<Record<number, string>> = {
  10: "orsa_intro",
  11: "orsa_gossip_1",
  12: "orsa_gossip_2",
  13: "brand_intro",
  14: "brand_gossip_1",
  15: "brand_gossip_2",
  16: "veyra_intro",
  17: "veyra_gossip_1",
  19: "ildrin_intro",
  20: "ildrin_gossip_1",
  64: "ildrin_quest_1",
  65: "ildrin_quest_2",
  66: "ildrin_quest_3",
};

const VOICE_FILE_BY_MESSAGE: Readonly<Record<number, string>> = { 68: "Act1\\Chavet\\Cha_act1_q1_after_alt.wav" };

export function npcDialogueVoiceSource(stringId: number): { handle: string | null; file?: string } | null {
  const handle = VOICE_BY_MESSAGE[stringId] ?? NPC_TOWN_VOICE.get(stringId);
  if (handle) return { handle };
  const file = VOICE_FILE_BY_MESSAGE[stringId];
  return file ? { handle: null, file } : null;
}
