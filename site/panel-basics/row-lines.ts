/** How many lines of text a row takes in a box of rows to choose from. A finger slips by half a line, and gets two. */
export const rowLines = (byFinger: boolean): number => (byFinger ? 2 : 1);
