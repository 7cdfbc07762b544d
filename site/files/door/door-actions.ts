/** What the front door's controls do. */
import { OTHER_LANGUAGE } from "../../engine/language.ts";
import { ROLES, roleFile } from "../archive-roles.ts";
import { pickFiles, pickFolder } from "../intake/byo-source.ts";
import { joinPicked, type PickedFiles, type ReportStep } from "../intake/picked-files.ts";
import { joinPages } from "../intake/private-folder.ts";
import { restore } from "../intake/remembered.ts";
import { loadArchiveArt } from "./door-art.ts";
import { ART_ARCHIVES } from "./door-art-build.ts";
import { type ControlKey, type Door, foundCount, isFound, missingRoles, showMessage } from "./door-state.ts";
import { type PickUpload, runUpload, type UploadCount } from "./upload-modal.ts";

const MESSAGE_MS = { found: 1600, refusal: 2600, progress: 4000 };

export async function addToDoor(door: Door, picked: PickedFiles, step?: ReportStep): Promise<UploadCount> {
  const { collection } = door;
  const archives = () => ROLES.map(({ role }) => collection.winner(role));
  const before = archives();
  const { isForeign } = await collection.add(picked, step);
  if (isForeign) step?.({ kind: "error", text: OTHER_LANGUAGE });
  const gained = archives().filter((archive, i) => archive && archive !== before[i]).length;
  if (gained > 0) showMessage(door, `Found ${gained} ${gained === 1 ? "file" : "files"}`, "white", MESSAGE_MS.found);
  // The last word on the progress would hide for seconds what is wrong with the files.
  else door.message = null;
  await tryArchiveArt(door);
  return { found: foundCount(door), total: ROLES.length };
}

/** For a host that serves no art. */
async function tryArchiveArt(door: Door): Promise<void> {
  if (door.art || !ART_ARCHIVES.every((role) => isFound(door, role))) return;
  try {
    const art = await loadArchiveArt(door.collection);
    door.art ??= art;
  } catch (error) {
    console.warn(`front door art: ${(error as Error).message}`);
  }
}

export const upload = (door: Door, pick: PickUpload): Promise<UploadCount | null> =>
  runUpload(door.upload, pick, (picked, step) => addToDoor(door, picked, step));

/** Adds the files of the last visit that need no permission, and offers a link for the others. */
export async function restoreQuietly(door: Door): Promise<void> {
  await joinPages();
  const { count, handles } = await restore(false);
  if (handles.length > 0) await upload(door, async () => joinPicked({ handles }));
  door.linkOffered = count > handles.length && !door.collection.state.ready;
}

/** Returns whether the player may enter; when not, the status line says why. */
function admit(door: Door): boolean {
  const missing = missingRoles(door);
  if (door.collection.state.busy > 0) {
    showMessage(door, "Still reading your files…", "tan", MESSAGE_MS.refusal);
    return false;
  }
  if (missing.length === 0) return true;
  const what = missing.length === 1 ? roleFile(missing[0]!) : `${missing.length} files`;
  showMessage(door, `Still missing ${what}`, "red", MESSAGE_MS.refusal);
  return false;
}

export type DoorActions = Readonly<Record<ControlKey, () => unknown>>;

export function doorActions(door: Door, enter: () => void): DoorActions {
  const progress = (text: string) => showMessage(door, text, "tan", MESSAGE_MS.progress);
  const pick = (from: typeof pickFiles) => upload(door, (step) => from({ progress, step }));

  return {
    dir: () => pick(pickFolder),
    files: () => pick(pickFiles),
    again() {
      door.linkOffered = false;
      return upload(door, async () => {
        const { handles } = await restore(true);
        if (handles.length === 0) throw new DOMException("", "NotAllowedError");
        return joinPicked({ handles });
      });
    },
    enter() {
      if (!door.loading && admit(door)) enter();
    },
    discord: () => window.open(door.invite, "_blank", "noopener"),
    ok: () => door.upload.dismiss(),
  };
}
