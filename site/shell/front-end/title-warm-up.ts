/** Fetches what a visitor sees after the first film, in the order in which he sees it, and makes the title's art. */
import { FRONTEND } from "../../drawing/frontend-files.ts";
import { loadWideBackgrounds } from "../../drawing/widebg.ts";
import { BOOT_MOVIES } from "../../files/boot-movies.ts";
import { warmTitleArt } from "../../front-end/title-screen.ts";
import { whenFetched, whenFilmFetched } from "../files/fetchers.ts";
import { readerOf, type Shell } from "../state/shell.ts";
import { bootMovieSpec } from "./title-phases.ts";

const FILM_CHECK_MS = 100;
/** The engine reads all of the game's texts when the title asks for its first one. */
const TEXTS = ["string", "expansionstring", "patchstring"].map((name) => `data\\local\\lng\\eng\\${name}.tbl`);
const TITLE_FILES: readonly string[] = [
  ...TEXTS,
  ...Object.values(FRONTEND).flat(),
  "data\\global\\palette\\Sky\\pal.pl2",
];

export async function warmUpTitle(shell: Shell): Promise<void> {
  const { title, page } = shell;
  await untilFilmsArrive(shell);
  await Promise.all(TITLE_FILES.map((path) => whenFetched(shell)([path])));
  void loadWideBackgrounds();
  StreamFS.warmRecorded();
  try {
    const steps = warmTitleArt({ read: readerOf(shell), documentObject: page.document });
    // The menu and a hidden tab have no film to keep smooth, and the tab's slow timers would stretch this.
    while (title.phase !== "menu" && !page.document.hidden && !steps.next().done) {
      await new Promise((next) => setTimeout(next));
    }
  } catch {
    // The build that follows keeps the error.
  }
  title.warm = true;
}

/** Fetches the films that follow the one on the screen. One that is skipped holds nothing up. */
async function untilFilmsArrive(shell: Shell): Promise<void> {
  const shown = BOOT_MOVIES.findIndex(({ phase }) => phase === shell.title.phase);
  if (shown < 0) return;
  const next = BOOT_MOVIES.slice(shown + 1).map(({ path }) => whenFilmFetched(shell)([path]));
  await Promise.race([Promise.all(next), untilFilmsEnd(shell)]);
}

async function untilFilmsEnd({ title }: Shell): Promise<void> {
  while (bootMovieSpec(title.phase)) await new Promise((next) => setTimeout(next, FILM_CHECK_MS));
}
