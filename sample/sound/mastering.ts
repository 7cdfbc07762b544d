/** The last hand on a sound before it is written: its level, its crests and its end. */
import { highPass } from "./filters.ts";
import { loudness, type Sound, samples } from "./signal.ts";

const crest = (sound: Sound) => sound.reduce((most, sample) => Math.max(most, Math.abs(sample)), 1e-9);

/** Brought to a peak, the tallest crests rounded off before so that the body of the sound comes forward. */
export function mastered(sound: Sound, { peak = 0.9, drive = 1 } = {}): Sound {
  const tallest = crest(sound);
  const scale = peak / Math.tanh(drive);
  return sound.map((sample) => Math.tanh((sample / tallest) * drive) * scale);
}

const MOMENT = 0.06;
const COMMON_LOUDNESS = 0.2;
/** How far a crest may stand over the full level before it is rounded off. */
const MOST_OVER = 1.4;

/** How loud each moment seems: the ear hardly counts the depths. */
function moments(sound: Sound): number[] {
  const heard = highPass(sound, 250);
  const length = Math.min(samples(MOMENT), heard.length);
  const result = [1e-6];
  for (let at = 0; at + length <= heard.length; at += length >> 1)
    result.push(loudness(heard.subarray(at, at + length)));
  return result;
}

/** Brought to one loudness with all other effects; how loud each plays is then the sound table's word. */
export function levelled(sound: Sound): Sound {
  const gain = Math.min(COMMON_LOUDNESS / Math.max(...moments(sound)), MOST_OVER / crest(sound));
  return sound.map((sample) => Math.tanh(sample * gain) * 0.95);
}

/**
 * At the sound table's full volume, speech of this loudness stands 3 dB over the music, a fire and the wind of the town
 * together.
 */
const SPEECH_LOUDNESS = 0.17;
/** Leaves room for what is heard along with it. */
const SPEECH_CREST = 0.85;

/** Speech, brought to one loudness over all that is said: a high voice has short crests and little between them. */
export function voiced(sound: Sound): Sound {
  const all = moments(sound);
  const pause = Math.max(...all) / 10;
  const said = all.filter((moment) => moment > pause);
  const mean = Math.sqrt(said.reduce((sum, moment) => sum + moment ** 2, 0) / said.length);
  const gain = SPEECH_LOUDNESS / mean / SPEECH_CREST;
  return sound.map((sample) => Math.tanh(sample * gain) * SPEECH_CREST);
}

/** Without the silence behind it, and without a click where it stops. */
export function ended(sound: Sound, fade = 0.02): Sound {
  const last = sound.findLastIndex((sample) => Math.abs(sample) > 0.001);
  const length = Math.min(sound.length, last + samples(fade));
  const falling = samples(fade);
  return sound.slice(0, length).map((sample, i) => sample * Math.min(1, (length - 1 - i) / falling));
}
