/** People and monsters. */
import { type DataTable, drawnRows, numberedRows } from "./data-table.ts";

/** `drop` is the chance of an item in percent, `speed` the walk in subtiles a second. */
const monsters = drawnRows(`
  row | Id     | Code | name   | type   | pixheight | level | life | mindam | maxdam | speed | experience | drop
  5   | husk   | HU   | Husk   | Undead | 70        | 2     | 14   | 2      | 4      | 4     | 40         | 35
  8   | cinder | CI   | Cinder | Spirit | 42        | 1     | 7    | 1      | 3      | 8     | 25         | 20
`);

const townspeople = drawnRows(`
  row | Id       | Code | name          | pixheight
  146 | warden   | WA   | Warden Ildrin | 78
  147 | gambler  | GA   | Tessen        | 78
  148 | mender   | ME   | Orsa          | 72
  154 | smith    | SM   | Brand         | 74
  155 | carter   | CA   | Hodd          | 78
  175 | ferryman | FE   | Marl          | 78
  198 | captain  | CP   | Captain Veyra | 78
  244 | scholar  | SC   | Ivar          | 72
`);

const HIRELING = {
  row: 271,
  Id: "hireling",
  Code: "GU",
  killable: 1,
  align: 1,
  namestr: "nameHireling",
  pixheight: 78,
  level: 3,
  life: 55,
  mindam: 3,
  maxdam: 7,
  speed: 8,
  attack: "swing",
  hurt: "hero_hurt",
  death: "hero_death",
};

const VOICE = ["step", "idle", "attack", "hurt", "death"];
const nameKey = (id = "") => `name${id.charAt(0).toUpperCase()}${id.slice(1)}`;

export const PEOPLE: DataTable = {
  name: "monstats",
  columns: [
    ...["Id", "Code", "npc", "interact", "killable", "align", "namestr", "typestr", "pixheight", "level", "life"],
    ...["mindam", "maxdam", "speed", "experience", "drop", ...VOICE],
  ],
  rows: numberedRows(
    271,
    [
      ...monsters.map(({ name: _, type, ...row }) => ({
        ...row,
        killable: 1,
        namestr: nameKey(row.Id),
        typestr: `type${type}`,
        ...Object.fromEntries(VOICE.map((event) => [event, `${row.Id}_${event}`])),
      })),
      ...townspeople.map(({ name: _, ...row }) => ({ ...row, npc: 1, interact: 1, namestr: nameKey(row.Id) })),
      HIRELING,
    ],
    { name: "Id" },
  ),
};

export const PEOPLE_NAMES: Readonly<Record<string, string>> = {
  ...Object.fromEntries([...monsters, ...townspeople].map(({ Id, name = "" }) => [nameKey(Id), name])),
  ...Object.fromEntries(monsters.map(({ type = "" }) => [`type${type}`, type])),
  nameHireling: "Hireling",
};
