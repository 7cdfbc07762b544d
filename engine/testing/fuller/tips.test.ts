import assert from "node:assert/strict";
import { test } from "node:test";
import { hudBarTooltip } from "../../../site/hud/hud-tips.ts";
import { frameBox, hitTest, type PartyView, partyControls, REL } from "../../../site/social/party/party-rules.ts";
import { tooltipFor } from "../../../site/social/party/party-tips.ts";
import { PARTY_NONE } from "../../../site/social/skar-roster.ts";
import { engineWithSampleGame } from "../engine.ts";
import { FULLER_FAMILIES } from "./families.ts";

const { engine } = await engineWithSampleGame(FULLER_FAMILIES);
const NO_EXPORTS = { has: () => false, call: () => 0 };

test("the page shows the same tips whether it or the engine words them", () => {
  const other = { name: "Bert", cls: 0, party: PARTY_NONE, relation: REL.NONE, hostile: false, hostileToMe: false };
  const rows = [
    { ...other, id: 2, level: 5, flags: 0 },
    { ...other, id: 0xffff_fff3, level: 20, flags: 0xf },
  ];
  for (const inTown of [true, false]) {
    const view: PartyView = { own: { id: 1, name: "Anna", level: 12, party: PARTY_NONE, inTown }, rows };
    for (const { place } of partyControls(view)) {
      const { x, y } = frameBox(place);
      const hit = hitTest(x, y, view);
      const [own, asked] = [NO_EXPORTS, engine].map((host) => tooltipFor(hit, view, [x, y], host));
      assert.deepEqual([asked?.lines, asked?.x], [own?.lines, own?.x]);
    }
  }

  const at = [800, 600, 300, 562] as const;
  const lang = (index: number) => engine.text("q9_lang_string_by_index", index);
  const points = { experience: 3_000_000_000, prevExperience: 0, nextExperience: 4_000_000_000 };
  const stamina = { value: 80, maximum: 92 };
  const tips = [engine, null].map((asked) => {
    return hudBarTooltip({ engine: asked, lang, at }, points, stamina);
  });
  assert.match(tips[0]!.text, /3000000000.*4000000000/);
  assert.deepEqual(tips[0], tips[1]);
});
