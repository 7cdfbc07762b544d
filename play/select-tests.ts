/** Which test files `npm test` runs: those that its command line names, and those that run on Node.js alone. */

/** Whether a test with this source starts a browser or another program: each does it through one of two modules. */
export const needsPrograms = (source: string): boolean =>
  /^(import .*|\}) from ".*\/(browser|programs)\.ts";$/m.test(source);

/**
 * Returns the test files that the paths name, or all of them for no path. A path is relative to the project's root
 * and names a test file or a folder. Throws for one that matches no test, so that a typing error is not a pass.
 */
export function selectTests(tests: readonly string[], paths: readonly string[]): string[] {
  if (paths.length === 0) return [...tests];
  const selected = paths.flatMap((path) => {
    const matches = tests.filter((file) => path === "" || file === path || file.startsWith(`${path}/`));
    if (matches.length === 0) throw new Error(`No test matches ${path}`);
    return matches;
  });
  return [...new Set(selected)];
}
