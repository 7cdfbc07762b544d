/** The halves of the burning name, static and aflame. */
import type { SampleFile } from "../../files.ts";
import { logo } from "../../screens/logo.ts";
import { uiFile } from "../../ui-file.ts";

/**
 * One call of logo() yields both pairs, iron and fire; in each, index 0 becomes the left file and
 * index 1 the right.
 */
export default function titleLogo(): SampleFile[] {
  const { iron, fire } = logo();
  return [
    uiFile("FrontEnd\\Q9logoBlackLeft.DC6", iron[0]),
    uiFile("FrontEnd\\Q9logoBlackRight.DC6", iron[1]),
    uiFile("FrontEnd\\Q9logoFireLeft.DC6", fire[0]),
    uiFile("FrontEnd\\Q9logoFireRight.DC6", fire[1]),
  ];
}
