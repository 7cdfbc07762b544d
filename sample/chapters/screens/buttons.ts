/** The stone buttons of the screens before a game. */
import type { SampleFile } from "../../files.ts";
import { buttonFrames } from "../../screens/stonework.ts";
import { uiFile } from "../../ui-file.ts";

const BUTTONS: readonly (readonly [name: string, width: number, height: number])[] = [
  ["FrontEnd\\WideButtonBlank", 272, 35],
  ["FrontEnd\\WideButtonBlank02", 272, 35],
  ["FrontEnd\\NarrowButtonBlank", 272, 25],
  ["FrontEnd\\MediumButtonBlank", 128, 35],
  ["FrontEnd\\MediumSelButtonBlank", 128, 35],
  ["FrontEnd\\CancelButtonBlank", 96, 32],
  ["FrontEnd\\OkCancelButtonBlank", 96, 32],
  ["CharSelect\\ShortButtonBlank", 135, 25],
  ["CharSelect\\TallButtonBlank", 168, 60],
];

export default function buttons(): SampleFile[] {
  return BUTTONS.map(([name, width, height], seed) => uiFile(`${name}.dc6`, buttonFrames(width, height, seed + 1)));
}
