/** Strings of the screens before and after a game: heroes, refusals, the gateway and the lobby. */
import type { NumberedTexts } from "../writers/tables.ts";

const boxes: NumberedTexts = {
  5102: "OK",
  5103: "CANCEL",
  5105: "All pictures, words and sounds are this project's own.",
  5166: "YES",
  5167: "NO",
  21882: "A tale of ash and iron.",
};

const heroes: NumberedTexts = {
  5125: "Name",
  5126: "Hardcore",
  5127: "Choose a hero",
  5163: "Delete this hero for good?",
  5211: "The connection was lost.",
  5303: "A hardcore hero dies only once. Go on?",
  5304: "This hero is dead and cannot play.",
  10927: "Ladder",
  11077: "Expansion",
  11143: "This service keeps your heroes until you delete them.",
  11144: "An account has room for eight.",
  // At most three lines of 37 letters each.
  5128: "A hunter of the high woods, deadly at a distance.",
  5129: "He speaks with the dead, and they listen.",
  5130: "Born in the snow, loud in battle, hard to fell.",
  5131: "Fire, frost and storm answer to her hands.",
  5132: "A sworn shield who carries his light into the dark.",
  22518: "Half of the wild walks with him, the other half obeys.",
  22519: "Seen too late, heard never.",
};

const TURNED_AWAY = [
  5359, 5360, 5361, 5362, 5368, 5369, 5371, 5372, 5373, 5374, 5375, 5376, 5377, 5378, 5379, 5380, 5381,
];

const leaving: NumberedTexts = {
  5357: "The connection to the game was lost.",
  5358: "The host has left the game.",
  5363: "This game is for classic heroes.",
  5364: "This game is for expansion heroes.",
  5365: "This game does not know you.",
  5366: "The game is gone.",
  5367: "The game is full.",
  5370: "The game did not answer in time.",
  10101: "You have not earned Nightmare yet.",
  10102: "You have not earned Hell yet.",
  21793: "This game is for classic heroes.",
  21794: "This game is for expansion heroes.",
  ...Object.fromEntries(TURNED_AWAY.map((number) => [number, `The game turned you away (${number}).`])),
};

const connecting: NumberedTexts = {
  5171: "Connecting to Skarnhold",
  5172: "Looking for the gateway",
  5173: "Calling the gateway",
  5174: "Greeting the gateway",
  5175: "Checking the version",
  5176: "Opening the doors",
  5177: "Signing in",
};

const login: NumberedTexts = {
  5189: "Skarnhold cannot be reached.",
  5190: "Please try again later.",
  5207: "The password is wrong.",
  5208: "There is no such account.",
  5209: "This account is closed.",
  5231: "The name is too short.",
  5232: "The name has letters that cannot be used.",
  5233: "That word cannot be in a name.",
  5234: "No account can be made now.",
  5235: "No account can be made now.",
  5236: "No account can be made now.",
  5237: "No account can be made now.",
  5239: "The name is taken.",
  5244: "Could not log in",
  5247: "Unable to connect",
  5248: "Connection lost",
  5249: "No account was made",
  5347: "The line to Skarnhold broke.",
  11104: "This realm sends no e-mail, so it cannot give you a new password.",
  11107: "The password is still wrong.",
};

const lobby: NumberedTexts = {
  5133: "This hero cannot enter the realm.",
  5137: "That name cannot be used.",
  5138: "A game of that name exists.",
  5139: "No server is free.",
  5140: "The game could not be made.",
  5141: "The game could not be joined. Your hero may still be in another.",
  5158: "Dead heroes cannot join.",
  5159: "There is no such game.",
  5160: "The password is wrong.",
  5161: "The game is full.",
  5162: "Your level does not fit this game.",
  5214: "Name ",
  5215: " was turned down",
  10929: "Ladder heroes and others do not mix.",
  10930: "Ladder heroes and others do not mix.",
  11020: "The list of games cannot be read now.",
  11059: "The realm already knows a hero named '%s'.",
  11145: "%s cannot enter the realm.",
};

export const FRONT_END_TEXTS: readonly NumberedTexts[] = [boxes, heroes, leaving, connecting, login, lobby];
