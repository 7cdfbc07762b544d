/** What people say. The first line is the speed at which the text scrolls. */
import type { NumberedTexts } from "../writers/tables.ts";

const SCROLL_RATE = 8;
const lines = (...text: readonly string[]) => [SCROLL_RATE, ...text].join("\n");

const orsa: NumberedTexts = {
  10: lines("Sit by the fire, traveller.", "I am Orsa. I mend what", "the Reach breaks."),
  11: lines("The smith's fire burns blue", "at night. He says it is", "nothing. He always does."),
  12: lines("Drink before you are thirsty,", "and run before you are brave."),
};

const brand: NumberedTexts = {
  13: lines("Brand. I shoe, I sharpen,", "I ask no questions."),
  14: lines("Good iron sings. Listen to", "your blade before you trust it."),
  15: lines("The old forge below was", "ours once."),
};

const captainVeyra: NumberedTexts = {
  16: lines("My people march for gold", "and come back for pride."),
  17: lines("Two blades in a dark hall", "are worth more than four", "in the sun."),
};

const wardenIldrin: NumberedTexts = {
  19: lines("You came through the ash", "alone? Then you may be of use."),
  20: lines("Close the gate behind you.", "Always."),
  64: lines("The forge under the Reach", "went cold, and what sits there", "now is not a smith.", "Go and see."),
  65: lines("Is it still dark down there?"),
  66: lines("I saw the smoke rise again.", "Kilnmoor thanks you."),
};

/** Things that speak when they are touched. */
const objects: NumberedTexts = {
  127: lines("The bark is warm, as if", "a hand had just left it."),
  396: lines("Names are cut here. The last", "one is not finished."),
  20002: lines("We watched before there", "were gates."),
  20131: lines("The ice keeps what it", "is given."),
  20169: lines("None pass who cannot", "say why."),
};

export const SPEECH: readonly NumberedTexts[] = [orsa, brand, captainVeyra, wardenIldrin, objects];
