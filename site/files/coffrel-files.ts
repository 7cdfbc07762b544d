/** The art and settings files of the extra stash pages, which a player can give along with the game's archives. */

declare global {
  interface Window {
    /** Those given at the front door, by lower-case name. Set when the player enters. */
    __q9CoffrelFiles?: ReadonlyMap<string, File>;
  }
}

export const isCoffrelFile = (name: string): boolean =>
  /(^|[\\/])((StashBtns|SharedGoldBtns|TradeStash)\.dc6|Coffrel\.ini)$/i.test(name);
