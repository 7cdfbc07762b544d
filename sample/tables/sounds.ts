/** The table of sounds and songs. The page finds footsteps, object sounds and clicks by row number. */
import { SPOKEN_LINES } from "../texts/speech.ts";
import type { TableRow } from "../writers/tables.ts";
import { type DataTable, drawnRows, numberedRows } from "./data-table.ts";

/**
 * `Group Size` n: this row and the n − 1 behind it are variants of one sound. `Defer Inst` 1: one at a time, as with
 * the monsters' voices below. After a stall of the line or the computer, all blows of a fight arrive together.
 */
const effects = drawnRows(String.raw`
  row  | Sound               | FileName             | Volume | Group Size | Defer Inst
  1    | click_tab           | cursor\tab.wav       | 160
  2    | click_box           | cursor\box.wav       | 160
  3    | trade_mark          | cursor\mark.wav      | 180
  4    | click_press         | cursor\press.wav     | 160
  5    | cursor_button_click | cursor\button.wav    | 180
  10   | item_flippy         | item\flip.wav        | 100
  11   | item_pickup         | item\pickup.wav      | 170
  12   | cursor_level_up     | cursor\levelup.wav   | 220
  13   | drop_metal          | item\drop_metal.wav  | 100
  14   | drop_wood           | item\drop_wood.wav   | 100
  15   | drop_hide           | item\drop_hide.wav   | 100
  16   | drop_glass          | item\drop_glass.wav  | 100
  17   | drop_paper          | item\drop_paper.wav  | 100
  18   | drop_gold           | item\drop_gold.wav   | 100
  19   | drink               | item\drink.wav       | 150
  60   | swing               | combat\swing1.wav    | 100    | 3
  61   | swing_2             | combat\swing2.wav    | 100
  62   | swing_3             | combat\swing3.wav    | 100
  63   | hit                 | combat\hit1.wav      | 105    | 3
  64   | hit_2               | combat\hit2.wav      | 105
  65   | hit_3               | combat\hit3.wav      | 105
  66   | hero_hurt           | combat\hurt.wav      | 180    |            | 1
  67   | hero_death          | combat\death.wav     | 220
  80   | bolt_cast           | skill\bolt_cast.wav  | 110
  81   | bolt_hit            | skill\bolt_hit.wav   | 110
  82   | shout               | skill\shout.wav      | 190
  94   | bird                | ambient\bird.wav     | 90
  221  | gold                | item\gold.wav        | 170
  385  | shatter             | combat\shatter.wav   | 210
  398  | block               | combat\block.wav     | 200
  2545 | barrel              | object\barrel.wav    | 210
  2547 | chest               | object\chest.wav     | 200
  2604 | shrine              | object\shrine.wav    | 210
  2633 | portal              | object\portal.wav    | 200
  2642 | waypoint            | object\waypoint.wav  | 210
`);

const LOOP_FADES = { "Fade In": 12, "Fade Out": 12 };

const loops: readonly TableRow[] = drawnRows(String.raw`
  row  | Sound      | FileName               | Volume
  90   | wind_day   | ambient\wind_day.wav   | 80
  91   | wind_night | ambient\wind_night.wav | 80
  92   | crypt_hum  | ambient\crypt_hum.wav  | 120
  93   | rain       | ambient\rain.wav       | 70
  2578 | torch      | object\torch.wav       | 150
`).map((row) => ({ ...row, ...LOOP_FADES, Loop: 1, ...(row.Sound === "torch" ? { Falloff: 1, Tracking: 1 } : {}) }));

const songs: readonly TableRow[] = drawnRows(`
  row | Sound      | FileName      | Volume
  100 | song_title | introedit.wav | 255
  101 | song_town  | town.wav      | 255
  102 | song_field | field.wav     | 255
  103 | song_crypt | crypt.wav     | 255
`).map((row) => ({ ...row, Loop: 1, Stream: 1, "Music Vol": 1 }));

const monsterVoices: readonly TableRow[] = ["husk", "cinder"].flatMap((monster, m) =>
  ["step", "idle", "attack", "hurt", "death"].map((event, i) => ({
    row: 70 + 5 * m + i,
    Sound: `${monster}_${event}`,
    FileName: `monster\\${monster}_${event}.wav`,
    Volume: { step: 50, idle: 80 }[event] ?? 95,
    // One of each at a time: the voices of a crowd would add up and clip.
    "Defer Inst": 1,
    Falloff: 1,
  })),
);

/** Each of these files stands in one row only: the page finds the row by the file. */
const heroChoices: readonly TableRow[] = [
  ...["amazon", "assassin", "necromancer", "barbarian", "paladin", "sorceress", "druid"],
].flatMap((hero, i) => [
  { row: 110 + i, Sound: `pick_${hero}`, FileName: `Cursor\\intro\\${hero} select.wav`, Volume: 200 },
  { row: 117 + i, Sound: `drop_${hero}`, FileName: `Cursor\\intro\\${hero} deselect.wav`, Volume: 160 },
]);

const voices: readonly TableRow[] = SPOKEN_LINES.map(({ name }, i) => ({
  row: 300 + i,
  Sound: name,
  FileName: `npc\\${name}.wav`,
  Volume: 255,
}));

const VARIANTS = 4;
const FLOOR_CLASSES = ["earth", "grass", "sand", "stone", "wood", "water"];
const HARD_FLOORS = new Set(["stone", "wood"]);
/** Three builds of heroes, each walking and running, on each floor: four variants a step. */
const footsteps: readonly TableRow[] = [
  { base: 2720, build: "light", volume: 80 },
  { base: 2768, build: "middle", volume: 95 },
  { base: 2816, build: "heavy", volume: 110 },
].flatMap(({ base, build, volume }) =>
  ["walk", "run"].flatMap((gait, g) =>
    FLOOR_CLASSES.flatMap((floor, f) =>
      Array.from({ length: VARIANTS }, (_, variant) => ({
        row: base + 24 * g + VARIANTS * f + variant,
        Sound: `step_${build}_${gait}_${floor}_${variant + 1}`,
        FileName: `step\\${HARD_FLOORS.has(floor) ? "hard" : "soft"}${variant + 1}.wav`,
        Volume: volume + 15 * g,
        "Group Size": variant === 0 ? VARIANTS : 0,
      })),
    ),
  ),
);

export const SOUNDS: DataTable = {
  name: "Sounds",
  // Readers take these by position.
  columns: [
    ...["Sound", "Index", "FileName", "Volume", "Group Size", "Loop", "Fade In", "Fade Out", "Defer Inst"],
    ...["Stop Inst", "Duration", "Compound", "Reverb", "Falloff", "Cache", "Async Only", "Priority", "Stream"],
    ...["Stereo", "Tracking", "Solo", "Music Vol", "Block 1", "Block 2", "Block 3"],
  ],
  rows: numberedRows(
    2863,
    [...effects, ...loops, ...songs, ...monsterVoices, ...heroChoices, ...voices, ...footsteps].map((row) => ({
      "Group Size": 0,
      ...row,
    })),
    { name: "Sound", number: "Index" },
  ).map((row, number) => ({ Volume: 0, ...row, ...(number === 0 && { Sound: "none" }) })),
};
