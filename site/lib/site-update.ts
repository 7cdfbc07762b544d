/**
 * The host may be updated while the page is open. The scripts that the page hasn't loaded yet are gone then, as each
 * version has a folder of its own.
 */

export const SITE_UPDATED = "This site has been updated. Reload the page.";

let isUpdated = false;

/** Whether a script was missing for that reason. */
export const siteIsUpdated = (): boolean => isUpdated;

/** Finds out why a script could not be loaded: the host's page names other scripts by now, or the network is away. */
export async function lookForUpdate(): Promise<void> {
  try {
    const response = await fetch(location.href, { cache: "no-cache" });
    const page = await response.text();
    const scripts = document.querySelectorAll("body > script[src]");
    isUpdated = response.ok && Array.from(scripts).some((script) => !page.includes(script.getAttribute("src")!));
  } catch {
    // No network.
  }
}
