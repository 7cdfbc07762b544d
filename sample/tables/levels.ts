/** The level tables: tiles, monsters, sound environment and automap symbols. */
import { type DataTable, drawnRows, series } from "./data-table.ts";

/** `Map` lies below the tiles' folder; `X` to `Height` are its rectangle in tiles. Town and field share an edge. */
const levels = drawnRows(String.raw`
  Id | Act | Layer | LevelType | Vis0 | Vis1 | mon1 | mon2   | SoundEnv | Rain | Waypoint | LevelName | EntryFile | Map                       | X   | Y    | Width | Height
  0  | 0   | 0     | 0         |      |      |      |        | 0        | 0    | 255      | lvlNull
  1  | 0   | 1     | 1         | 2    |      |      |        | 1        | 0    | 0        | lvlTown   |           | ACT1\TOWN\townE1.ds1      | 792 | 792  | 40    | 64
  2  | 0   | 2     | 2         | 1    | 3    | husk | cinder | 2        | 1    | 1        | lvlField  | field     | ACT1\OUTDOORS\field1.ds1  | 832 | 792  | 64    | 64
  3  | 0   | 3     | 4         | 2    |      | husk | cinder | 3        | 0    | 2        | lvlCrypt  | crypt     | ACT1\CRYPT\cave1.ds1      | 800 | 1200 | 32    | 32
  40 | 1   | 4     | 12        |      |      |      |        | 4        | 0    | 3        | lvlHaven  |           | ACT2\Town\port2.ds1       | 792 | 1592 | 48    | 40
`);

const levelTypes = drawnRows(`
  Id | File 1
  0  |
  1  | ACT1/TOWN/town.dt1
  2  | ACT1/OUTDOORS/field.dt1
  3  |
  4  | ACT1/CRYPT/cave.dt1
  12 | ACT2/Town/port.dt1
`);

/** Songs, loops and events are rows of the sounds; `Event Delay` is in ticks. */
const soundEnvironments = drawnRows(`
  Index | Song | Material 1 | Day Ambience | Night Ambience | Event | Event Delay
  0     | 0    | 1          | 0            | 0              | 0     | 0
  1     | 101  | 1          | 90           | 91             | 0     | 0
  2     | 102  | 1          | 90           | 91             | 94    | 500
  3     | 103  | 4          | 92           | 92             | 0     | 0
  4     | 101  | 4          | 90           | 91             | 0     | 0
`);

/** The style of a road's floor. */
const ROAD = 1;

/**
 * Which sign a tile leaves on the automap. A floor's style is its ground: road, water, thicket, bridge. Its sequence is
 * 240 or more where that ground fills the tile, so a thicket is marked along its edge only.
 */
const signs = drawnRows(`
  TileName | Style | StartSequence | EndSequence | Cel1
  wl       | -1    | -1            | -1          | 1
  wr       | -1    | -1            | -1          | 2
  wtlr     | -1    | -1            | -1          | 3
  wtll     | -1    | -1            | -1          | 3
  wtr      | -1    | -1            | -1          | 4
  wbl      | -1    | -1            | -1          | 4
  wbr      | -1    | -1            | -1          | 4
  co       | -1    | -1            | -1          | 6
  fl       | 1     | 240           | 255         | 12
  fl       | 2     | 240           | 255         | 11
  fl       | 3     | 16            | 239         | 13
  fl       | 5     | -1            | -1          | 12
`);

export const LEVELS: DataTable = {
  name: "Levels",
  columns: [
    ...["Id", "Act", "Layer", "LevelType", ...series("Vis", 0, 7), ...series("mon", 1, 10)],
    ...["SoundEnv", "Rain", "Waypoint", "LevelName", "EntryFile", "Map", "X", "Y", "Width", "Height"],
  ],
  rows: levels,
};

export const LEVEL_TABLES: readonly DataTable[] = [
  LEVELS,
  { name: "LvlTypes", columns: ["Id", ...series("File ", 1, 32)], rows: levelTypes },
  {
    name: "SoundEnviron",
    columns: ["Index", "Song", "Material 1", "Day Ambience", "Night Ambience", "Event", "Event Delay"],
    rows: soundEnvironments,
  },
  {
    name: "automap",
    columns: ["LevelName", "TileName", "Style", "StartSequence", "EndSequence", ...series("Cel", 1, 4)],
    rows: ["1 Town", "1 Wilderness", "1 Crypt", "2 Town"].flatMap((place) =>
      // A town's square is road, and its signs would lie as specks on everybody there.
      signs
        .filter(({ Style }) => !(place.endsWith("Town") && Number(Style) === ROAD))
        .map((sign) => ({ LevelName: place, ...sign, Cel2: -1, Cel3: -1, Cel4: -1 })),
    ),
  },
  {
    name: "DifficultyLevels",
    columns: ["Name", "ResistPenalty"],
    rows: [
      { Name: "Normal", ResistPenalty: 0 },
      { Name: "Nightmare", ResistPenalty: -20 },
      { Name: "Hell", ResistPenalty: -50 },
    ],
  },
];
