/** The panel that takes the game's place: "Can't run here" for a browser, "Can't start here" for a failed boot. */
import { lookForUpdate, SITE_UPDATED, siteIsUpdated } from "./site-update.ts";

/** What a browser lacks, in the panel's words. */
export interface UnsupportedText {
  readonly browser: string;
  readonly missing: readonly string[];
  readonly supportedBrowsers: string;
  readonly summary: string;
  readonly advice: string;
}

const field = (name: string) => document.querySelector<HTMLElement>(`#unsupported [data-field="${name}"]`);

function write(name: string, text: string): void {
  const element = field(name);
  if (element) element.textContent = text;
}

/** This body class tells the rest of the page not to run the front end. */
function switchToPanel(): void {
  document.documentElement.classList.remove("playing");
  document.body.classList.add("unsupported");
}

export function showUnsupported(info: UnsupportedText): void {
  write("summary", info.summary);
  write("advice", info.advice);
  write("browser", info.browser);
  write("missing", info.missing.join(" and "));
  write("supported", info.supportedBrowsers);
  // When the host is at fault, a list of browsers would wrongly suggest that the player's is unsupported.
  const runsToday = field("runs-today");
  if (runsToday) runsToday.hidden = info.supportedBrowsers === "";
  switchToPanel();
}

/** The panel only says that nothing comes. The game may still come, and so may a failure. */
let isWait = false;

function showInstead(heading: string, summary: string, advice: string): void {
  write("heading", heading);
  write("summary", summary);
  write("advice", advice);
  for (const line of document.querySelectorAll<HTMLElement>("#unsupported .detail")) line.hidden = true;
  switchToPanel();
}

export function showWait(why: string): void {
  if (document.body.classList.contains("unsupported")) return;
  isWait = true;
  showInstead("Still loading", why, "The game begins by itself as soon as the rest has come.");
}

export function hideWait(): void {
  if (!isWait) return;
  isWait = false;
  document.body.classList.remove("unsupported");
  document.documentElement.classList.add("playing");
}

/** The first failure's screen stays, whatever fails after it. */
export function showBootFailure(why: string): void {
  if (document.body.classList.contains("unsupported") && !isWait) return;
  isWait = false;
  showInstead("Can't start here", "The game did not start.", why);
  offerRetry();
  void explainByUpdate();
}

/** An old page may come from the browser's cache, while not all that belongs to it does. */
async function explainByUpdate(): Promise<void> {
  await lookForUpdate();
  if (siteIsUpdated()) write("advice", SITE_UPDATED);
}

/** The host or the line may only have failed for a moment. */
function offerRetry(): void {
  const retry = Object.assign(document.createElement("button"), { textContent: "Try again" });
  retry.addEventListener("click", () => location.reload());
  document.getElementById("unsupported")?.append(retry);
}
