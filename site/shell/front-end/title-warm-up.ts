/** Fetches what a visitor sees after the first film, in the order in which he sees it, and makes the title's art. */
import { FRONTEND } from "../../drawing/frontend-files.ts";
import { loadWideBackgrounds } from "../../drawing/widebg.ts";
import { TEXT_FILES } from "../../engine/language.ts";
import { ONLINE_ART } from "../../front-end/online/online-art.ts";
import { warmTitleArt } from "../../front-end/title-screen.ts";
import { inShortTasks } from "../../lib/next-task.ts";
import { loadSkarServers } from "../../online/skar-servers.ts";
import { bringAll, fileFetcher, untilNobodyWaits } from "../files/fetchers.ts";
import { readerOf, type Shell } from "../state/shell.ts";
import { bootMovieSpec } from "./title-phases.ts";

const FILM_CHECK_MS = 100;
export const TITLE_FILES: readonly string[] = [
  ...TEXT_FILES,
  ...Object.values(FRONTEND).flat(),
  // For a box that opens over the title.
  ONLINE_ART.popup,
  ONLINE_ART.button,
];

export async function warmUpTitle(shell: Shell): Promise<void> {
  const { title, page } = shell;
  // Else the menu would name a region that isn't in the list until the host has answered.
  title.servers ??= loadSkarServers();
  await Promise.race([fetchBehindFilm(shell), untilFilmsEnd(shell)]);
  await bringAll(shell, TITLE_FILES);
  void loadWideBackgrounds(title.phase === "menu" ? FRONTEND.background : "", () => untilNobodyWaits(shell));
  StreamFS.warmRecorded();
  try {
    const art = { read: readerOf(shell), documentObject: page.document };
    await inShortTasks(warmTitleArt(art, title.phase !== "menu"));
  } catch {
    // The build that follows keeps the error.
  }
  title.warm = true;
}

/** Leaves the line to the film for as long as it needs it. */
async function fetchBehindFilm(shell: Shell): Promise<void> {
  const fetcher = fileFetcher(shell);
  // Its indexes come first.
  await fetcher?.([]);
  await Promise.all(TITLE_FILES.map((path) => fetcher?.warm(path)));
}

async function untilFilmsEnd({ title }: Shell): Promise<void> {
  while (bootMovieSpec(title.phase)) await new Promise((next) => setTimeout(next, FILM_CHECK_MS));
}
