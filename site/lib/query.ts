/** Parses the page's query string. Pass it `search` of the page entry, which is empty outside automation. */

export interface Query {
  /** Whether the query holds `name=value`; the default is the "1" that turns a switch on. */
  is(name: string, value?: string): boolean;
  /** The decoded value; undefined when it is absent or empty. */
  text(name: string): string | undefined;
  /** The digits that the value begins with, as a number; undefined when there are none. */
  integer(name: string): number | undefined;
}

export function parseQuery(search: string): Query {
  // Values are names and addresses, not form input: a plus sign is not a space.
  const parameters = new URLSearchParams(search.replaceAll("+", "%2B"));
  const text = (name: string) => parameters.get(name) || undefined;
  return {
    is: (name, value = "1") => parameters.getAll(name).includes(value),
    text,
    integer(name) {
      const digits = text(name)?.match(/^\d+/);
      return digits ? Number(digits[0]) : undefined;
    },
  };
}
