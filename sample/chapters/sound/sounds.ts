/** All effects: clicks, items, fights, monsters, the world and the choice of a hero. */
import type { SampleFile } from "../../files.ts";
import { COMBAT } from "../../sound/effects/combat.ts";
import { HERO_CHOICES } from "../../sound/effects/heroes.ts";
import { INTERFACE } from "../../sound/effects/interface.ts";
import { ITEMS } from "../../sound/effects/items.ts";
import { MONSTERS } from "../../sound/effects/monsters.ts";
import { LOOPS, WORLD } from "../../sound/effects/world.ts";
import { ended, levelled } from "../../sound/mastering.ts";
import { writeWav } from "../../writers/wav.ts";

/**
 * The keys of the merged groups become the file names. A name used in two groups yields a single
 * file, made by the later group in the spread.
 */
export default (): SampleFile[] =>
  Object.entries({ ...INTERFACE, ...ITEMS, ...COMBAT, ...MONSTERS, ...WORLD, ...HERO_CHOICES }).map(([name, make]) => {
    // Levelling comes first for all sounds; those named in LOOPS then skip ended().
    const sound = levelled(make());
    return {
      archive: "q9sfx",
      path: `data\\global\\sfx\\${name}.wav`,
      bytes: writeWav(LOOPS.has(name) ? sound : ended(sound)),
    };
  });
