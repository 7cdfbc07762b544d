/** Parses the page's query string. Pass it `search` of the page entry, which is empty outside automation. */
export function parseQuery(search: string) {
  // Values are names and addresses, not form input: a plus sign is not a space.
  const parameters = new URLSearchParams(search.replaceAll("+", "%2B"));
  const text = (name: string) => parameters.get(name) || undefined;
  return {
    /** Whether the query holds `name=value`; the default is the "1" that turns a switch on. */
    is: (name: string, value = "1") => parameters.getAll(name).includes(value),
    /** The decoded value; undefined when it is absent or empty. */
    text,
    /** The digits that the value begins with, as a number; undefined when there are none. */
    integer(name: string): number | undefined {
      const digits = text(name)?.match(/^\d+/);
      return digits ? Number(digits[0]) : undefined;
    },
  };
}

export type Query = ReturnType<typeof parseQuery>;
