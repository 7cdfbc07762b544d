/** Sorts judged files into the game's archive roles, and says what is wrong or missing. */
import { isForeign } from "../../engine/language.ts";
import { ROLES, type Role, type RoleRow, roleNamed } from "../archive-roles.ts";
import type { FileInfo, MpqInfo } from "./byo-detect.ts";

/** The content of "assets/known-mpqs.json". */
export interface KnownMpqs {
  readonly patch_q9: readonly {
    readonly label: string;
    /** How well the engine is known to run on this version. */
    readonly compat: "verified" | "unknown";
    readonly size: number;
    readonly blockN: number;
    readonly sha256: string;
  }[];
}

export interface Slot extends Pick<RoleRow, "role" | "label" | "note" | "required"> {
  readonly have: boolean;
  readonly file: MpqInfo | undefined;
  /** Why a copy of this archive was refused. It stays when a good copy comes. */
  readonly problem: "incomplete" | "damaged" | undefined;
}

const ISSUE_TEXTS = {
  casc: () => "This looks like a newer Quorvath (1.14 or Q9R). Only the original game’s .mpq files work.",
  installer: (name: string) => `${name} is an installer without a patch inside it that this page can read.`,
  "not-mpq": (name: string) => `${name} is not an MPQ archive. Copy it again.`,
  "unknown-mpq": (name: string) => `${name} is an MPQ, but not one Quorvath uses.`,
  truncated: (name: string) => `${name} looks incomplete. Copy it again.`,
  damaged: (name: string) =>
    `${name} is damaged: parts of it read as blank, so some art would be missing. Copy it again from a good disc or install.`,
};

export interface Issue {
  readonly code: keyof typeof ISSUE_TEXTS;
  readonly file: string;
  /** The archive that this file is, or is named like. */
  readonly role: Role | undefined;
  readonly text: string;
}

export interface Classification {
  readonly slots: readonly Slot[];
  /** Any version of the patch is accepted; this only says which it is. */
  readonly patch: { readonly level: "missing" | "verified" | "unknown"; readonly label?: string };
  readonly issues: readonly Issue[];
  readonly missing: readonly Role[];
  readonly ready: boolean;
  /** The archives are all there, but in another language than English. */
  readonly isForeign: boolean;
}

/** The first good copy of a role fills its slot. */
export function classify(infos: readonly FileInfo[], known: KnownMpqs = { patch_q9: [] }): Classification {
  const archives = infos.filter((info) => info.kind === "mpq");
  const slots = ROLES.map(({ role, label, note, required }): Slot => {
    const copies = archives.filter((info) => info.role === role);
    const file = copies.find((info) => !problemOf(info));
    return {
      role,
      label,
      note,
      required,
      have: file !== undefined,
      file,
      problem: copies.map(problemOf).findLast(Boolean),
    };
  });
  const issues = infos.flatMap((info) => {
    const code = issueOf(info, archives);
    return code ? [{ code, file: info.name, role: roleOf(info), text: ISSUE_TEXTS[code](info.name) }] : [];
  });
  const missing = slots.filter((slot) => !slot.have).map((slot) => slot.role);
  const patch = patchLevel(slots.find((slot) => slot.role === "patch_q9")?.file, known);
  const ready = missing.length === 0;
  const holds = (path: string) => slots.some(({ file }) => file?.names?.(path));
  return { slots, patch, issues, missing, ready, isForeign: ready && isForeign(holds) };
}

export function problemOf({ truncated, damaged }: MpqInfo): Slot["problem"] {
  if (truncated) return "incomplete";
  return damaged ? "damaged" : undefined;
}

const roleOf = (info: FileInfo): Role | undefined => (info.kind === "mpq" && info.role) || roleNamed(info.name);

function issueOf(info: FileInfo, archives: readonly MpqInfo[]): Issue["code"] | null {
  if (info.kind === "casc") return "casc";
  if (info.kind !== "mpq") return /\.mpq$/i.test(info.name) ? "not-mpq" : null;
  const isProgram = info.base > 0;
  if (!info.role && !isProgram) return "unknown-mpq";
  if (archives.some(({ from }) => from === info.name)) return null;
  if (info.truncated) return "truncated";
  if (!info.role) return "installer";
  return info.damaged ? "damaged" : null;
}

function patchLevel(patch: MpqInfo | undefined, known: KnownMpqs): Classification["patch"] {
  if (!patch) return { level: "missing" };
  const row = known.patch_q9.find(
    ({ sha256, size, blockN }) => sha256 === patch.sha256 || (size === patch.size && blockN === patch.blockN),
  );
  return row ? { level: row.compat, label: row.label } : { level: "unknown", label: "other version" };
}
