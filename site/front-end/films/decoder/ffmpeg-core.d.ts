/** The parts of the package that the film decoder uses; it brings no types of its own. */
declare module "@ffmpeg/core" {
  export interface DeviceOperations {
    open(stream: { seekable: boolean }): void;
    write(stream: unknown, memory: Int8Array, offset: number, length: number): number;
  }

  export interface FfmpegCore {
    /** Runs the converter to its end; 0 is success. */
    exec(...args: readonly string[]): number;
    /** The return value is of no use: the result is in the file that it was told to write. */
    ffprobe(...args: readonly string[]): number;
    setLogger(log: (line: { readonly message: string }) => void): void;
    readonly FS: {
      readonly filesystems: { readonly WORKERFS: unknown };
      mkdir(path: string): void;
      mount(type: unknown, options: { readonly blobs: readonly { name: string; data: Blob }[] }, path: string): void;
      makedev(major: number, minor: number): number;
      registerDevice(device: number, operations: DeviceOperations): void;
      mkdev(path: string, device: number): void;
      readFile(path: string, options: { readonly encoding: "utf8" }): string;
      readFile(path: string): Uint8Array;
    };
  }

  export default function createCore(options: {
    instantiateWasm(imports: WebAssembly.Imports, done: (instance: WebAssembly.Instance) => void): WebAssembly.Exports;
  }): Promise<FfmpegCore>;
}

declare module "@ffmpeg/core/wasm" {
  /** Where the build has put the file, seen from the importing module. */
  const address: string;
  export default address;
}
