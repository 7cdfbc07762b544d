/**
 * Fetches the files of the first frames while the loading screen is up. The paths come from the renderers' own loaders:
 * they run against a reader that notes every file not yet fetched, again and again until they need nothing new.
 */
import { orNull } from "../../lib/errors.ts";
import { getOrCreate } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { type DrawnMonster, loadMonsterAnimation } from "./monster/monster-animation.ts";
import { type ObjectArt, objectLayerFile, readObjectLayout, selectedLayers } from "./object/object-animation.ts";
import { loadPlayerAnimation } from "./player/player-animation.ts";
import { createPlayerCompositeResolver, START_BASE } from "./player/player-composite.ts";
import { drawnPlayerState, type PlayerFigure } from "./player/player-state.ts";

export interface EntryWarmUp {
  readonly read: ReadAsset;
  /** Settles once the file's bytes can be read without waiting for the network. */
  readonly fetched: (path: string) => unknown;
  readonly hero?: PlayerFigure | null;
  readonly monsters?: readonly DrawnMonster[];
  readonly objects?: readonly ObjectArt[];
  readonly signal: AbortSignal;
  /** The most rounds of fetching; only scripts set it. */
  readonly rounds?: number;
}

type Job = (probe: ReadAsset) => unknown;

const MAX_ROUNDS = 24;

function heroJob(read: ReadAsset, hero: PlayerFigure): Job {
  const { resolve } = createPlayerCompositeResolver(read);
  const { playerClass, mode, direction, items, weaponClass, primaryWeaponId } = drawnPlayerState(hero);
  return (probe) => {
    const composition = resolve(items, START_BASE, weaponClass, primaryWeaponId);
    loadPlayerAnimation(probe, playerClass, mode, { direction64: direction ?? 0, composition });
  };
}

function probeObject(probe: ReadAsset, object: ObjectArt): void {
  for (const record of selectedLayers(readObjectLayout(probe, object), object)) {
    orNull(() => probe(objectLayerFile(object, record, "DCC")));
  }
}

/** Returns the number of files that it asked for. Missing or damaged art doesn't fail it. */
export async function warmEntryFiles({
  read,
  fetched,
  hero,
  monsters = [],
  objects = [],
  signal,
  rounds = MAX_ROUNDS,
}: EntryWarmUp): Promise<number> {
  const ready = new Set<string>();
  const pending = new Set<string>();
  // Handing out the same bytes in every round spares the loaders from decoding them again.
  const files = new Map<string, Uint8Array>();

  function isBlocked(job: Job): boolean {
    let blocked = false;
    const probe: ReadAsset = (path) => {
      if (ready.has(path)) return getOrCreate(files, path, () => read(path));
      pending.add(path);
      blocked = true;
      throw new Error(`not fetched yet: ${path}`);
    };
    orNull(() => job(probe));
    return blocked;
  }

  let jobs: Job[] = [
    ...(hero ? [heroJob(read, hero)] : []),
    ...monsters.map((monster) => (probe: ReadAsset) => loadMonsterAnimation(probe, monster)),
    ...objects.filter(({ token }) => token).map((object) => (probe: ReadAsset) => probeObject(probe, object)),
  ];
  for (let round = 0; round < rounds; round++) {
    jobs = jobs.filter(isBlocked);
    if (jobs.length === 0) break;
    await Promise.allSettled([...pending].map((path) => fetched(path)));
    signal.throwIfAborted();
    for (const path of pending) ready.add(path);
    pending.clear();
  }
  return ready.size;
}
