// Short sounds of older programs are packed by a quarter (ADPCM), which browsers don't play: unpacks them to plain samples.

interface Wave {
  readonly format: DataView;
  readonly data: Uint8Array;
  /** Samples of each channel, where the file tells. */
  readonly samples: number | undefined;
}

/**
 * Found by the kind in the format chunk. Both functions give the samples of two channels in turns,
 * as a plain file holds them.
 */
const packedFormats: Readonly<Record<number, (wave: Wave, channels: number) => Int16Array>> = {
  2: unpackAdaptive,
  17: unpackStepped,
};

/**
 * Each packed byte becomes two samples of two bytes, so a file of this size can grow to nearly
 * four times as much.
 */
const mostPacked = 64 * 1024 * 1024;

/** Whether the beginning of a file is that of a packed sound. */
export function isPackedSound(head: Uint8Array): boolean {
  const view = viewOf(head);
  // The length is checked first, since reading the kind at bytes 20 and 21 of a shorter head would
  // throw.
  if (head.length < 22 || textAt(view, 0) !== 'RIFF' || textAt(view, 8) !== 'WAVE') return false;
  // Its format stands first but for rare files, which then stay as they are.
  return textAt(view, 12) === 'fmt ' && Object.hasOwn(packedFormats, view.getUint16(20, true));
}

/** The same sound as a plain WAV file; nothing for one that is damaged or far too long. */
export function unpackedSound(file: Uint8Array): Uint8Array | undefined {
  if (file.length > mostPacked) return undefined;
  const wave = readWave(file);
  const unpack = wave && packedFormats[wave.format.getUint16(0, true)];
  if (!unpack) return undefined;
  const channels = wave.format.getUint16(2, true);
  const blockSize = wave.format.getUint16(12, true);
  // With a block size of 0 the loops of the unpackers would never move on, and with less than 7
  // bytes a channel the adaptive one would read beyond its block.
  if (channels < 1 || channels > 2 || blockSize < 8 * channels) return undefined;
  const samples = unpack(wave, channels);
  // The file counts the samples of each channel, so two channels take twice as many. `subarray`
  // stops at the end when the file claims more than was unpacked.
  return plainWave(samples.subarray(0, (wave.samples ?? samples.length) * channels), {
    channels,
    rate: wave.format.getUint32(4, true),
  });
}

/**
 * Without the offset, the view of a `subarray` would begin at the start of the whole file.
 */
const viewOf = ({ buffer, byteOffset, byteLength }: Uint8Array) =>
  new DataView(buffer, byteOffset, byteLength);
const textAt = (view: DataView, at: number) =>
  String.fromCharCode(...[0, 1, 2, 3].map(each => view.getUint8(at + each)));

function readWave(file: Uint8Array): Wave | undefined {
  const view = viewOf(file);
  let format: DataView | undefined;
  let samples: number | undefined;
  for (let at = 12; at + 8 <= file.length; ) {
    // A chunk that claims more than is left, as in a file cut short, ends with the file.
    const length = Math.min(view.getUint32(at + 4, true), file.length - at - 8);
    const content = file.subarray(at + 8, at + 8 + length);
    const name = textAt(view, at);
    if (name === 'fmt ' && length >= 20) format = viewOf(content);
    if (name === 'fact' && length >= 4) samples = viewOf(content).getUint32(0, true);
    if (name === 'data') return format && { format, data: content, samples };
    // Chunks begin at even places: one of 5 bytes takes 8 + 5 + 1 = 14.
    at += 8 + length + (length % 2);
  }
  return undefined;
}

const clamped = (sample: number) => Math.max(-32768, Math.min(32767, sample));
const signed = (nibble: number) => (nibble < 8 ? nibble : nibble - 16);

/**
 * Pairs of weights in 256ths, for the last sample and the one before it: 512 and -256 guess 2 *
 * last - before.
 */
const usualCoefficients = [256, 0, 512, -256, 0, 0, 192, 64, 240, 0, 460, -208, 392, -232];
/**
 * Factors in 256ths, found by the nibble before it is signed: 0 shrinks the difference to about
 * nine tenths, and 8, which stands for -8, triples it.
 */
const adaptions = [230, 230, 230, 230, 307, 409, 512, 614, 768, 614, 512, 409, 307, 230, 230, 230];

/** Each sample is guessed from the two before it, and the file tells by how much that is wrong. */
function unpackAdaptive({ format, data }: Wave, channels: number): Int16Array {
  const blockSize = format.getUint16(12, true);
  const count = format.byteLength >= 22 ? format.getUint16(20, true) : 0;
  // A format chunk too short for the pairs it announces falls back to the usual ones.
  const isWhole = count > 0 && format.byteLength >= 22 + 4 * count;
  const coefficients = isWhole
    ? Array.from({ length: 2 * count }, (_, index) => format.getInt16(22 + 2 * index, true))
    : usualCoefficients;
  const out: number[] = [];
  for (let start = 0; start + 7 * channels <= data.length; start += blockSize) {
    const block = viewOf(data.subarray(start, start + blockSize));
    const each = Array.from({ length: channels }, (_, channel) => {
      // Behind one byte for each channel, the words of the channels take turns: with two, `last`
      // of the second is at 2 + 2 * (1 * 2 + 1) = 8.
      const word = (place: number) => block.getInt16(channels + 2 * (place * channels + channel), true);
      const pair = 2 * Math.min(block.getUint8(channel), coefficients.length / 2 - 1);
      return {
        first: coefficients[pair]!,
        second: coefficients[pair + 1]!,
        delta: word(0),
        last: word(1),
        before: word(2),
      };
    });
    for (const state of each) out.push(state.before);
    for (const state of each) out.push(state.last);
    let turn = 0;
    for (let at = 7 * channels; at < block.byteLength; at++) {
      const byte = block.getUint8(at);
      for (const nibble of [byte >> 4, byte & 15]) {
        const state = each[turn++ % channels]!;
        // Both older samples go into the guess before they move on, and the nibble is scaled by
        // the old difference before that adapts.
        const guess = (state.last * state.first + state.before * state.second) >> 8;
        state.before = state.last;
        state.last = clamped(guess + signed(nibble) * state.delta);
        state.delta = Math.max(16, (adaptions[nibble]! * state.delta) >> 8);
        out.push(state.last);
      }
    }
  }
  return Int16Array.from(out);
}

const steps = [
  ...[7, 8, 9, 10, 11, 12, 13, 14, 16, 17, 19, 21, 23, 25, 28, 31, 34, 37, 41, 45, 50, 55, 60, 66, 73],
  ...[80, 88, 97, 107, 118, 130, 143, 157, 173, 190, 209, 230, 253, 279, 307, 337, 371, 408, 449, 494],
  ...[544, 598, 658, 724, 796, 876, 963, 1060, 1166, 1282, 1411, 1552, 1707, 1878, 2066, 2272, 2499, 2749],
  ...[3024, 3327, 3660, 4026, 4428, 4871, 5358, 5894, 6484, 7132, 7845, 8630, 9493, 10442, 11487, 12635],
  ...[13899, 15289, 16818, 18500, 20350, 22385, 24623, 27086, 29794, 32767],
];
const stepChanges = [-1, -1, -1, -1, 2, 4, 6, 8];

/** Each sample differs from the one before it by a share of a step, which grows and shrinks. */
function unpackStepped({ format, data }: Wave, channels: number): Int16Array {
  const blockSize = format.getUint16(12, true);
  const out: number[] = [];
  for (let start = 0; start + 4 * channels <= data.length; start += blockSize) {
    const block = viewOf(data.subarray(start, start + blockSize));
    const begin = out.length;
    // Channels are unpacked one after the other, so with two of them each writes to every second
    // place.
    for (let channel = 0; channel < channels; channel++) {
      let sample = block.getInt16(4 * channel, true);
      let step = Math.min(88, block.getUint8(4 * channel + 2));
      let place = begin + channel;
      out[place] = sample;
      // Four bytes of one channel, then four of the other.
      for (let at = 4 * (channels + channel); at + 4 <= block.byteLength; at += 4 * channels)
        for (let nibbles = 0; nibbles < 8; nibbles++) {
          // The lower half of a byte comes first here, unlike in the adaptive kind.
          const nibble = (block.getUint8(at + (nibbles >> 1)) >> (4 * (nibbles % 2))) & 15;
          const size = steps[step]!;
          // Each share is rounded down by itself: size 7 with nibble 7 gives 0 + 7 + 3 + 1 = 11.
          // The step then rises by 8, to size 16.
          const by =
            (size >> 3) + (nibble & 4 && size) + (nibble & 2 && size >> 1) + (nibble & 1 && size >> 2);
          sample = clamped(nibble & 8 ? sample - by : sample + by);
          step = Math.max(0, Math.min(88, step + stepChanges[nibble & 7]!));
          place += channels;
          out[place] = sample;
        }
    }
  }
  return Int16Array.from(out);
}

function plainWave(
  samples: Int16Array,
  { channels, rate }: { readonly channels: number; readonly rate: number },
): Uint8Array {
  const file = new Uint8Array(44 + 2 * samples.length);
  const view = viewOf(file);
  const text = (at: number, letters: string) => {
    for (let place = 0; place < 4; place++) file[at + place] = letters.charCodeAt(place);
  };
  text(0, 'RIFF');
  // This length leaves out the first 8 bytes: a file of 52 bytes says 44 here, and 8 for its data.
  view.setUint32(4, file.length - 8, true);
  text(8, 'WAVE');
  text(12, 'fmt ');
  view.setUint32(16, 16, true);
  view.setUint16(20, 1, true);
  view.setUint16(22, channels, true);
  view.setUint32(24, rate, true);
  view.setUint32(28, rate * channels * 2, true);
  view.setUint16(32, channels * 2, true);
  view.setUint16(34, 16, true);
  text(36, 'data');
  view.setUint32(40, 2 * samples.length, true);
  for (const [index, sample] of samples.entries()) view.setInt16(44 + 2 * index, sample, true);
  return file;
}
