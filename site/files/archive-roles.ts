/** The game's eleven archives: how each is recognised, and the order in which they are mounted. */

/** The mount order: the first archive that holds a name wins. */
export const ORDER = [
  "patch_q9",
  "q9exp",
  "q9xmusic",
  "q9xtalk",
  "q9xvideo",
  "q9data",
  "q9char",
  "q9music",
  "q9sfx",
  "q9speech",
  "q9video",
] as const;

export type Role = (typeof ORDER)[number];

/** The name under which the engine opens the archive. */
export const roleFile = (role: Role): string => `${role}.mpq`;

/** The role of an archive that has kept its name, in any case. */
export const roleNamed = (name: string): Role | undefined =>
  ORDER.find((role) => roleFile(role) === name.toLowerCase());

/** The path at which the engine has it. */
export const archivePath = (role: Role): string => enginePath({ f: roleFile(role) });
export const enginePath = ({ f }: Pick<ArchiveMount, "f">): string => `/retail/${f}`;

/** Without these there is no game, or none with heroes. The others hold sounds and films, which a host may leave out. */
export const NEEDED: readonly Role[] = ["patch_q9", "q9exp", "q9data", "q9char"];
export const NEEDED_FILES: readonly string[] = NEEDED.map(roleFile);

/** Large, and of use to films alone. */
export const FILM_ARCHIVES: readonly Role[] = ["q9xvideo", "q9video"];

/** One archive as the boot mounts it; without a blob the host serves it. */
export interface ArchiveMount {
  readonly f: string;
  readonly size: number;
  readonly blob?: Blob;
}

export interface RoleRow {
  readonly role: Role;
  readonly file: string;
  /** The entry counts of the two tables are the same in every install, whatever the file is called. */
  readonly hashN: number;
  /** Null accepts any count: the patch differs between versions. */
  readonly blockN: number | null;
  /** Further accepted block counts. */
  readonly alt: readonly number[];
  readonly required: true;
  readonly label: string;
  readonly note: string;
}

function row(role: Role, hashN: number, blockN: number | null, label: string): RoleRow {
  return { role, file: roleFile(role), hashN, blockN, alt: [], required: true, label, note: roleFile(role) };
}

export const ROLES: readonly RoleRow[] = [
  row("q9data", 65536, 10851, "Game data"),
  row("q9char", 16384, 10013, "Characters"),
  // A later disc has the same archive with locale files appended.
  { ...row("q9exp", 65536, 9888, "Expansion data"), alt: [10149] },
  row("q9sfx", 8192, 2329, "Sound effects"),
  { ...row("patch_q9", 512, null, "Patch"), note: "Patch_Q9.mpq" },
  row("q9speech", 8192, 1566, "Speech"),
  row("q9music", 8192, 45, "Music"),
  row("q9xmusic", 8192, 12, "Expansion music"),
  row("q9xtalk", 8192, 478, "Expansion speech"),
  row("q9video", 8192, 17, "Videos"),
  row("q9xvideo", 256, 6, "Expansion videos"),
];
