/** A fake audio context that plays nothing and records everything; the test sets its clock. */

interface FakeNode {
  readonly outputs: { readonly node: FakeNode; readonly input: number }[];
  readonly gain?: FakeGain;
  connect(node: FakeNode, output?: number, input?: number): void;
  disconnect(): void;
}

interface FakeGain {
  value: number;
  /** The scheduled changes, as time and value. */
  steps: (readonly [time: number, value: number])[];
  setValueAtTime(value: number, time: number): void;
  linearRampToValueAtTime(value: number, time: number): void;
  cancelScheduledValues(from: number): void;
}

export interface FakeSource extends FakeNode {
  readonly context: FakeAudio["context"];
  buffer: unknown;
  loop: boolean;
  loopStart: number;
  onended: (() => void) | null;
  /** When it began and from where in the buffer; null before. */
  started: readonly [time: number, offset: number] | null;
  stopAt: number | null;
  start(time?: number, offset?: number): void;
  stop(time?: number): void;
}

export interface FakeAudio {
  readonly AudioContextClass: typeof AudioContext;
  readonly context: { state: AudioContextState; currentTime: number };
  readonly sources: readonly FakeSource[];
  /** Every kind of node made, in order. */
  readonly made: readonly string[];
  /** Simulates a user gesture: whatever waits for the context continues. */
  unlock(): void;
  /** The gains between a source and the speakers, nearest first. */
  gainsOf(source: FakeSource): readonly FakeGain[];
  /** A source's total gain at the speakers, ignoring scheduled changes. */
  loudness(source: FakeSource): number;
}

export function fakeAudio(state: AudioContextState = "running"): FakeAudio {
  const sources: FakeSource[] = [];
  const made: string[] = [];
  let unlock = () => {};
  /** Suspended by the page itself, which needs no gesture to go on. */
  let isPaused = false;
  const unlocked = new Promise<void>((resolve) => {
    unlock = resolve;
  });

  function node<Extra extends object>(kind: string, extra: Extra): FakeNode & Extra {
    made.push(kind);
    const outputs: FakeNode["outputs"] = [];
    return Object.assign(
      {
        outputs,
        connect: (next: FakeNode, _output = 0, input = 0) => void outputs.push({ node: next, input }),
        disconnect: () => void outputs.splice(0),
      },
      extra,
    );
  }

  function gain(): FakeGain {
    const schedule = (value: number, time: number) => void param.steps.push([time, value]);
    const param: FakeGain = {
      value: 1,
      steps: [],
      setValueAtTime: schedule,
      linearRampToValueAtTime: schedule,
      cancelScheduledValues(from) {
        param.steps = param.steps.filter(([time]) => time < from);
      },
    };
    return param;
  }

  const context = {
    state,
    currentTime: 0,
    destination: node("speakers", {}),
    addEventListener() {},
    async suspend() {
      context.state = "suspended";
      isPaused = true;
    },
    async resume() {
      if (isPaused) context.state = "running";
      isPaused = false;
      if (context.state === "suspended") await unlocked;
    },
    async close() {
      context.state = "closed";
    },
    decodeAudioData: async (bytes: ArrayBuffer) => ({
      ...{ duration: 1, length: 22050, numberOfChannels: 1 },
      byteLength: bytes.byteLength,
    }),
    createGain: () => node("gain", { gain: gain() }),
    createBuffer(channels: number, length: number, sampleRate: number) {
      const samples = Array.from({ length: channels }, () => new Float32Array(length));
      return { length, duration: length / sampleRate, getChannelData: (channel: number) => samples[channel] };
    },
    createChannelMerger: () => node("merger", {}),
    createBufferSource() {
      const source = node<Omit<FakeSource, keyof FakeNode>>("source", {
        context,
        buffer: null,
        loop: false,
        loopStart: 0,
        onended: null,
        started: null,
        stopAt: null,
        start(time = 0, offset = 0) {
          source.started = [Math.max(time, context.currentTime), offset];
        },
        stop(time = context.currentTime) {
          source.stopAt = time;
        },
      });
      sources.push(source);
      return source;
    },
  };

  const gainsOf = (from: FakeNode): FakeGain[] =>
    from.outputs.slice(0, 1).flatMap(({ node }) => [...(node.gain ? [node.gain] : []), ...gainsOf(node)]);

  function FakeAudioContext() {
    return context;
  }

  return {
    AudioContextClass: FakeAudioContext as unknown as typeof AudioContext,
    context,
    sources,
    made,
    unlock() {
      context.state = "running";
      unlock();
    },
    gainsOf,
    loudness: (source) => gainsOf(source).reduce((product, { value }) => product * value, 1),
  };
}

/** A fake archive reader over these files that records the paths read. */
export function fakeFiles(files: Readonly<Record<string, Uint8Array | undefined>>) {
  const asked: string[] = [];
  const read = (path: string): Uint8Array => {
    asked.push(path);
    const bytes = files[path];
    if (!bytes) throw new Error(`no file ${path}`);
    return bytes.slice();
  };
  return { read: Object.assign(read, { sliced: async (path: string) => read(path) }), asked };
}
