/** The engine's configuration record, and what the page does before and after the engine's start. */
import { createEngine, type EngineModule } from "../engine/engine.ts";
import { type ArchiveMount, enginePath } from "../files/archive-roles.ts";
import { BOOT_ARCHIVE, hostUrl, openInEngine } from "./archives.ts";
import { createEngineProbes } from "./engine-probes.ts";
import { failBoot } from "./failures.ts";

/** What the engine's loader adds to the record before it runs the page's step. */
interface StartingModule extends EngineModule {
  readonly FS: EngineModule["FS"] & { mkdir(path: string): void };
  addRunDependency?(id: string): void;
  removeRunDependency?(id: string): void;
}

export interface EngineStart {
  /** The engine's folder, with its last slash; empty when it lies beside the page. */
  readonly folder: string;
  readonly bootArchive: { readonly url: string; readonly size: number };
  /** In mount order. */
  readonly archives: readonly ArchiveMount[];
  readonly byo: boolean;
  /** Settles once the engine's first reads are cached; none under automation. */
  readonly prefetch: Promise<void> | null;
  log(line: string): void;
}

const PREFETCH_HOLD = "q9-tables";
const PREFETCH_TIMEOUT_MS = 5000;

export function configureEngine(start: EngineStart) {
  return {
    locateFile: (name: string) => start.folder + name,
    print: start.log,
    printErr: start.log,
    preRun: [() => mountFiles(start)],
    onRuntimeInitialized: () => publishEngine(start),
  };
}

function mountFiles({ bootArchive, archives, prefetch, log }: EngineStart): void {
  const module = window.Module as StartingModule;
  StreamFS.mount(BOOT_ARCHIVE, bootArchive.url, bootArchive.size);
  log(`streamfs: mounted ${BOOT_ARCHIVE} (${bootArchive.size} bytes)`);
  if (archives.length > 0) {
    module.FS.mkdir("/retail");
    for (const archive of archives) {
      if (archive.blob) StreamFS.mountBlob(enginePath(archive), archive.blob, archive.size);
      else StreamFS.mount(enginePath(archive), hostUrl(archive), archive.size);
    }
    log(`streamfs: mounted ${archives.length} retail MPQs`);
  }
  if (prefetch && module.addRunDependency) {
    module.addRunDependency(PREFETCH_HOLD);
    const timeout = new Promise((resolve) => setTimeout(resolve, PREFETCH_TIMEOUT_MS));
    void Promise.race([prefetch, timeout]).then(() => module.removeRunDependency?.(PREFETCH_HOLD));
  }
}

function publishEngine({ archives, byo, log }: EngineStart): void {
  // A boot that has failed meanwhile stays failed, even though the engine came up.
  if (window.__q9?.ready) return;
  const engine = createEngine(window.Module as EngineModule);
  const smoke = engine.text("q9_smoke_mpq", BOOT_ARCHIVE, "smoke.txt");
  const i32 = engine.call("q9_smoke_i32");
  const { opened, refusal } = openInEngine(engine, archives);
  if (refusal) {
    failBoot(refusal, log);
    return;
  }
  window.__q9 = {
    ready: true,
    smoke,
    i32,
    streamfs: StreamFS.stats(),
    retail: opened,
    byo,
    error: null,
    ...createEngineProbes(engine),
  };
  log(`smoke: ${smoke}  i32: ${i32}`);
}
