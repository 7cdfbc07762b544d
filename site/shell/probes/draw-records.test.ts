/** The fields that scripts read in what the panels report of their last draw. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { actArt } from "../../drawing/act-art.ts";
import { bindClientRules } from "../../engine/client-rules.ts";
import { createEngine } from "../../engine/engine.ts";
import type { TreeSkill } from "../../engine/parsers/class-skills.ts";
import { fakeEngine } from "../../engine/testing/fake-engine.ts";
import { decodeDc6 } from "../../formats/dc6.ts";
import { createEntryBanner } from "../../hud/entry-banner.ts";
import { createHelpOverlayRenderer } from "../../hud/help/help-overlay.ts";
import { createMessageLogRenderer } from "../../hud/messages/message-log.ts";
import { COFFREL_INI_DEFAULT } from "../../items/coffrel-settings.ts";
import { drawPageControl } from "../../items/coffrel-stash-ui.ts";
import { createStashGoldRenderer } from "../../items/gold-dialog-renderer.ts";
import { canvasDocument, contextOf, testCanvas } from "../../lib/testing/canvas.ts";
import { createCharacterPanelRenderer } from "../../panels/character/character-panel.ts";
import { createHirelingPanelRenderer } from "../../panels/hireling/hireling-panel.ts";
import { createSkillPanelRenderer } from "../../panels/skills/skill-panel.ts";
import { createSkillSelectRenderer } from "../../panels/skills/skill-select.ts";
import { readPlainArt } from "../../panels/testing/plain-art.ts";
import { createWaypointPanelRenderer } from "../../panels/waypoints/waypoint-panel.ts";
import { createPartyPanelRenderer } from "../../social/party/party-panel.ts";

const engine = createEngine(fakeEngine({ q9_client_cell_colour: () => 0 }).module);
bindClientRules(engine);

const ctx = contextOf(testCanvas(800, 600));
const CANVAS = [ctx, 800, 600] as const;
const TARGET = { ctx, w: 800, h: 600 };
const ART = [readPlainArt, canvasDocument] as const;
const texts = { string: (key: string) => key, line: (index: number) => `${index}` };
const look = { act: 1, closePressed: false };

const skill: TreeSkill = {
  ...{ id: 7, page: 1, row: 1, column: 1, requiredLevel: 6, baseLevel: 1, level: 1, bonus: 0, iconCel: 0 },
  ...{ nameStr: 3, descStr: 4, manaStr: 5, manaCost: 512, manaLine: true, canLearn: false },
};
const manaCost = { type: 1, a: 5, b: 0, calcA: 0, calcB: 0 };
const lookups = { ...texts, skillDesc: () => [manaCost], skillMana: () => 512, skillStrings: () => null };

const attributes = { strength: 30, energy: 30, dexterity: 30, vitality: 30 };
const sheet = {
  ...{ ...attributes, ...texts, ...look, level: 1, experience: 1234, nextExperience: 0, prevExperience: 0 },
  ...{ statPoints: 1, skillPoints: 0, statPressed: null, name: "Ulf", className: "" },
  ...{ totals: null, resMax: null, screen: null, life: 1, lifeMax: 2, mana: 3, manaMax: 4 },
};

const slot = { left: 100, top: 100, bottom: 200, width: 60, height: 60 };
const helm = { bodyLoc: 1, invFile: "cap", invWidth: 2, invHeight: 2, twoHanded: false };
const merc = {
  ...{ name: "Veyra", stat: () => null, life: { current: 1, max: 1 }, resistPenalty: 0 },
  ...{ slots: new Map([[1, slot]]), items: [helm] },
};

const choice = {
  ...{ id: 7, listRow: 0, charClass: -1, iconCel: 0, level: 1, bonus: 0 },
  ...{ passive: false, leftSkill: true, usable: true, townBlocked: false, aura: false },
};
const { frames } = decodeDc6(readPlainArt("sheet.dc6"));
const log = createMessageLogRenderer(...ART);
const tree = createSkillPanelRenderer(...ART);

/** Each draw with the paths of its fields; "0" is a list's first entry. */
const RECORDS: Readonly<Record<string, readonly [draw: () => unknown, fields: string]>> = {
  "message log": [
    () =>
      log.draw(
        ...CANVAS,
        { lines: Array(30).fill("hi"), scroll: 0, title: "t", close: "c", arrows: { up: 9, down: 8 } },
        1,
      ),
    "title lines scroll maxScroll rows.0.index rows.0.y rows.0.text arrows.up thumb.y thumb.cels blits.0.path dim",
  ],
  "chat bar": [() => log.drawChatBar(...CANVAS, "hi", 1), "box text dim"],
  "posted line": [() => log.drawPosted(...CANVAS, "hi", 1), "box text width dim"],
  "entry banner": [
    () => createEntryBanner(...ART).draw(...CANVAS, { levelId: 1, entryFile: "A1L1", act: 1 }),
    "level entryFile path totalWidth y mode colour palette left blits.0.frame error",
  ],
  "character screen": [
    () => createCharacterPanelRenderer(...ART).draw(...CANVAS, sheet),
    "x y scale buttons.0.stat buttons.0.slot buttons.0.rect buttons.0.socket.path buttons.0.plus.path statPoints skillPoints texts.0.x texts.0.y texts.0.colour values.0.key values.0.value",
  ],
  "hireling screen": [
    () => createHirelingPanelRenderer(...ART).draw(...CANVAS, { ...texts, ...look, merc }),
    "open records.0.path records.0.frame records.0.x records.0.y bounds",
  ],
  "skill tree": [
    () =>
      tree.draw(...CANVAS, { ...texts, ...look, playerClass: 0, skillPoints: 0, skills: [skill], pressedSkill: null }),
    "tab icons.0.id icons.0.cell icons.0.sheet icons.0.frame icons.0.grey icons.0.held icons.0.missing icons.0.digits.x labels.0.x labels.0.y close.path",
  ],
  "skill plate": [() => tree.drawPlate(TARGET, 1, skill, lookups), "box lines.0.kind lines.0.text lines.0.index"],
  "skill buttons": [
    () =>
      createSkillSelectRenderer(...ART).draw(...CANVAS, {
        ...{ ...lookups, act: 1, choices: [choice], selected: { left: 7, right: -1 }, record: () => skill },
        hotkeys: [{ skill: 7, left: true }],
        hovered: null,
      }),
    "open plate selected.left rows icons.0.id icons.0.labels.0.text icons.0.labels.0.x icons.0.labels.0.y",
  ],
  "waypoint menu": [
    () =>
      createWaypointPanelRenderer(...ART).draw(...CANVAS, {
        ...{
          ...texts,
          hereLevelId: 1,
          shownAct: 1,
          paletteAct: 1,
          tabActs: [1],
          closePressed: false,
          pressedLevelId: null,
        },
        rows: [{ waypointNo: 0, levelId: 1, active: true, name: "A" }],
      }),
    "tabs.0.act tabs.0.shown tabs.0.frame tabs.0.drawn rows.0.levelId rows.0.name rows.0.active rows.0.band.x rows.0.band.y",
  ],
  "Help screen": [
    () => createHelpOverlayRenderer(readPlainArt, texts.string, canvasDocument).draw(...CANVAS, look),
    "border.6.frame close.frame bullets.0.x dots.0.x lines.0.top labels.0.key labels.0.text labels.0.font labels.0.x labels.0.y labels.0.width",
  ],
  "party screen": [
    () =>
      createPartyPanelRenderer(...ART).draw(...CANVAS, {
        ...{ act: 1, string: texts.line, host: engine, pointer: { x: 0, y: 0 }, rows: [] },
        own: { id: 1, name: "Ulf", level: 1, party: 0xffff, inTown: true },
      }),
    "rows texts.0 blits.0.path tooltip",
  ],
  "gold dialog": [
    () =>
      createStashGoldRenderer(...ART, texts.string).draw(TARGET, { mode: "drop", available: 9, amount: 1 }, "close", 0),
    "mode amount available promptKey prompt pressedControl controls.close.left controls.close.frame controls.increase.frame",
  ],
  "stash pages": [
    () =>
      drawPageControl(ctx, {
        art: { stash: frames, gold: frames, panel: new Uint8Array() },
        cels: actArt(...ART),
        text: { measure: () => 10, draw() {} },
        ...{ cfg: COFFREL_INI_DEFAULT, showShared: true, act: 1, pointer: [210, 450] },
      }),
    "hover.name hover.text hover.box hover.x hover.y showShared buttons.0.name buttons.0.file buttons.0.frame buttons.0.x buttons.0.w buttons.0.live",
  ],
};

const fieldAt = (record: unknown, path: string) =>
  path.split(".").reduce<unknown>((value, name) => Object(value)[name], record);

for (const [name, [draw, fields]] of Object.entries(RECORDS)) {
  test(`the record of the ${name}`, () => {
    const record = structuredClone(draw());
    const absent = fields.split(" ").filter((path) => fieldAt(record, path) === undefined);
    assert.deepEqual(absent, []);
  });
}
