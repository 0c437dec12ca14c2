// Puts encoded pictures into an MP4 file: the index comes first, so that a player can begin at once.
import { joinArrays } from '#core/bytes/codecs.ts';

export interface MovieFrame {
  /** As the encoder gave it, lengths in front of its units. */
  readonly data: Uint8Array;
  readonly durationMs: number;
  /** Whether it can be shown without those before it. */
  readonly isKey: boolean;
}

export interface Movie {
  readonly width: number;
  readonly height: number;
  /** The encoder's `avcC` record, with which players decode the frames. */
  readonly decoder: Uint8Array;
  readonly frames: readonly MovieFrame[];
}

type Field = Uint8Array | string | number;

/** Numbers are 32 bits wide, texts four letters or whatever they hold. */
function fields(...values: readonly Field[]): Uint8Array {
  return joinArrays(
    values.map(value => {
      if (typeof value === 'string') return Uint8Array.from(value, letter => letter.charCodeAt(0));
      if (typeof value !== 'number') return value;
      const bytes = new Uint8Array(4);
      new DataView(bytes.buffer).setUint32(0, value);
      return bytes;
    }),
  );
}

const box = (type: string, ...content: readonly Field[]): Uint8Array => {
  const inside = fields(...content);
  return fields(8 + inside.length, type, inside);
};

/** Two numbers of 16 bits. */
const pair = (high: number, low: number) => (high * 0x10000 + low) >>> 0;
const zeros = (count: number) => new Uint8Array(count);

/** Times count in milliseconds. */
const timescale = 1000;
const upright = fields(0x10000, 0, 0, 0, 0x10000, 0, 0, 0, 0x40000000);
const undetermined = 0x55c40000;
const inches72 = 0x480000;

export function mp4File(movie: Movie): Uint8Array {
  const type = box('ftyp', 'isom', 0x200, 'isomiso2avc1mp41');
  const content = joinArrays(movie.frames.map(({ data }) => data));
  const begin = type.length + index(movie, 0).length + 8;
  return joinArrays([type, index(movie, begin), box('mdat', content)]);
}

/** `begin` is the frames' place in the file; the index is equally long for every one. */
function index({ width, height, decoder, frames }: Movie, begin: number): Uint8Array {
  const duration = frames.reduce((sum, { durationMs }) => sum + durationMs, 0);
  const movieHeader = box(
    'mvhd',
    0,
    0,
    0,
    timescale,
    duration,
    0x10000,
    pair(0x100, 0),
    zeros(8),
    upright,
    zeros(24),
    2,
  );
  const place = fields(zeros(16), upright, width * 0x10000, height * 0x10000);
  const trackHeader = box('tkhd', 7, 0, 0, 1, 0, duration, place);
  const mediaHeader = box('mdhd', 0, 0, 0, timescale, duration, undetermined);
  const handler = box('hdlr', 0, 0, 'vide', zeros(12), 'Slides\0');
  const data = box('dinf', box('dref', 0, 1, box('url ', 1)));
  const format = box(
    'avc1',
    ...[0, pair(0, 1), zeros(16), pair(width, height), inches72, inches72, 0],
    ...[Uint8Array.of(0, 1), zeros(32), pair(24, 0xffff), box('avcC', decoder)],
  );
  const table = box(
    'stbl',
    box('stsd', 0, 1, format),
    box('stts', 0, frames.length, ...frames.flatMap(({ durationMs }) => [1, durationMs])),
    keyFrames(frames),
    box('stsc', 0, 1, 1, frames.length, 1),
    box('stsz', 0, 0, frames.length, ...frames.map(frame => frame.data.length)),
    box('stco', 0, 1, begin),
  );
  const media = box('mdia', mediaHeader, handler, box('minf', box('vmhd', 1, zeros(8)), data, table));
  return box('moov', movieHeader, box('trak', trackHeader, media));
}

function keyFrames(frames: readonly MovieFrame[]): Uint8Array {
  const numbers = frames.flatMap(({ isKey }, place) => (isKey ? [place + 1] : []));
  return box('stss', 0, numbers.length, ...numbers);
}
