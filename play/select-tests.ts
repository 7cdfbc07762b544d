/** Turns the paths on the command line of `npm test` into test files. */

/** Unit tests stand beside their module; `tests/` holds those of the whole system, most of them in a browser. */
export const isUnitTest = (file: string): boolean => !file.startsWith("tests/");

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
