/** The halves of the burning name, static and aflame. */
import type { SampleFile } from "../files.ts";
import { logo } from "../screens/logo.ts";
import { sheet } from "../writers/dc6.ts";

export default function titleLogo(): SampleFile[] {
  const { iron, fire } = logo();
  // The halves share archive, folder and prefix, so callers pass just the part of the name that
  // differs, with bytes that sheet() has already encoded.
  const file = (name: string, bytes: Uint8Array): SampleFile => ({
    archive: "q9data",
    path: `data\\global\\ui\\FrontEnd\\Q9logo${name}.DC6`,
    bytes,
  });
  return [
    file("BlackLeft", sheet(iron[0])),
    file("BlackRight", sheet(iron[1])),
    file("FireLeft", sheet(fire[0])),
    file("FireRight", sheet(fire[1])),
  ];
}
