/** The build copies this file beside the page, and the import is its address. */
declare module "libarchive-wasm/dist/libarchive.wasm" {
  const address: string;
  export default address;
}
