// Puts encoded pictures and sound into an MP4 or MOV file, which are built alike: the index comes first, so that a
// player can begin at once.
import { joinArrays } from '#core/bytes/join-arrays.ts';
import { bytesPerSample, channels, type MovieSound, packetSamples, sampleRate } from './movie-sound.ts';

export interface MovieFrame {
  /** As the encoder gave it, lengths in front of its units. */
  readonly data: Uint8Array;
  readonly durationMs: number;
  /** Whether it can be shown without those before it. */
  readonly isKey: boolean;
}

/** Players of MOV files know plain samples, those of MP4 files only packets. */
export type MovieFormat = 'mp4' | 'mov';

export interface Movie {
  readonly format: MovieFormat;
  readonly width: number;
  readonly height: number;
  /** The encoder's `avcC` record, with which players decode the frames. */
  readonly decoder: Uint8Array;
  readonly frames: readonly MovieFrame[];
  readonly sound?: MovieSound | undefined;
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

/** As many numbers as there are, which may be more than a call takes. */
function list(values: readonly number[]): Uint8Array {
  const view = new DataView(new ArrayBuffer(4 * values.length));
  for (const [place, value] of values.entries()) view.setUint32(4 * place, value);
  return new Uint8Array(view.buffer);
}

/** Two numbers of 16 bits. */
const pair = (high: number, low: number) => (high * 0x10000 + low) >>> 0;
const zeros = (count: number) => new Uint8Array(count);

/** Times count in milliseconds. */
const timescale = 1000;
const upright = fields(0x10000, 0, 0, 0, 0x10000, 0, 0, 0, 0x40000000);
const undetermined = 0x55c40000;
const inches72 = 0x480000;

/** The file's bytes end to end, in pieces: together they may be more than an array holds. */
export function movieFile(movie: Movie): readonly Uint8Array[] {
  const [brand, fitting] = movie.format === 'mov' ? ['qt  ', 'qt  '] : ['isom', 'isomiso2avc1mp41'];
  const type = box('ftyp', brand, 0x200, fitting);
  const content = [...movie.frames.map(({ data }) => data), ...(movie.sound?.packets ?? [])];
  const begin = type.length + index(movie, 0).length + 8;
  const length = content.reduce((sum, { length }) => sum + length, 8);
  return [type, index(movie, begin), fields(length, 'mdat'), ...content];
}

/** `begin` is the frames' place in the file, and the sound follows them; the index is equally long for every one. */
function index(movie: Movie, begin: number): Uint8Array {
  const { format, frames, sound } = movie;
  const duration = frames.reduce((sum, { durationMs }) => sum + durationMs, 0);
  const tracks = [pictureTrack(movie, duration, begin)];
  const soundBegin = frames.reduce((sum, { data }) => sum + data.length, begin);
  if (sound) tracks.push(soundTrack(sound, format, duration, soundBegin));
  const rates = fields(0x10000, pair(0x100, 0), zeros(8));
  const header = box('mvhd', 0, 0, 0, timescale, duration, rates, upright, zeros(24), tracks.length + 1);
  return box('moov', header, ...tracks);
}

function pictureTrack(
  { format: kind, width, height, decoder, frames }: Movie,
  duration: number,
  begin: number,
): Uint8Array {
  const place = fields(zeros(16), upright, width * 0x10000, height * 0x10000);
  const format = box(
    'avc1',
    ...[0, pair(0, 1), zeros(16), pair(width, height), inches72, inches72, 0],
    ...[Uint8Array.of(0, 1), zeros(32), pair(24, 0xffff), box('avcC', decoder)],
  );
  const table = box(
    'stbl',
    box('stsd', 0, 1, format),
    box('stts', 0, frames.length, list(frames.flatMap(({ durationMs }) => [1, durationMs]))),
    keyFrames(frames),
    places(
      frames.map(({ data }) => data),
      begin,
    ),
  );
  return box(
    'trak',
    box('tkhd', 7, 0, 0, 1, 0, duration, place),
    box(
      'mdia',
      box('mdhd', 0, 0, 0, timescale, duration, undetermined),
      handler(kind, 'vide', 'Slides'),
      box('minf', box('vmhd', 1, zeros(8)), ownData(kind), table),
    ),
  );
}

function soundTrack(sound: MovieSound, kind: MovieFormat, duration: number, begin: number): Uint8Array {
  const { samples, format, table } =
    sound.coding === 'plain' ? plainSound(sound, begin) : packedSound(sound, sound.coding, begin);
  const place = fields(zeros(12), pair(0x100, 0), upright, 0, 0);
  return box(
    'trak',
    box('tkhd', 7, 0, 0, 2, 0, duration, place),
    box(
      'mdia',
      box('mdhd', 0, 0, 0, sampleRate, samples, undetermined),
      handler(kind, 'soun', 'Sound'),
      box('minf', box('smhd', 0, 0), ownData(kind), box('stbl', box('stsd', 0, 1, format), table)),
    ),
  );
}

interface CodedSound {
  /** For each channel. */
  readonly samples: number;
  readonly format: Uint8Array;
  readonly table: Uint8Array;
}

const soundFormat = (name: string, ...decoder: readonly Uint8Array[]) =>
  box(name, 0, pair(0, 1), zeros(8), pair(channels, 16), 0, pair(sampleRate, 0), ...decoder);

function packedSound(
  { packets, decoder = zeros(0) }: MovieSound,
  coding: keyof typeof packetSamples,
  begin: number,
): CodedSound {
  const samples = packetSamples[coding];
  return {
    samples: packets.length * samples,
    format:
      coding === 'aac'
        ? soundFormat('mp4a', box('esds', 0, aacDescriptor(decoder)))
        : soundFormat('Opus', box('dOps', Uint8Array.of(0, channels, 0, 0), sampleRate, zeros(3))),
    table: fields(box('stts', 0, 1, packets.length, samples), places(packets, begin)),
  };
}

/** What the stream is, how it is coded, and what its decoder has to know: one within the other. */
function aacDescriptor(decoder: Uint8Array): Uint8Array {
  const descriptor = (tag: number, ...content: readonly Field[]) => {
    const inside = fields(...content);
    return fields(Uint8Array.of(tag, inside.length), inside);
  };
  const [aac, sound] = [0x40, 0x15];
  const coding = descriptor(4, Uint8Array.of(aac, sound), zeros(11), descriptor(5, decoder));
  return descriptor(3, zeros(3), coding, descriptor(6, Uint8Array.of(2)));
}

function plainSound({ packets }: MovieSound, begin: number): CodedSound {
  const samples = packets.reduce((sum, { length }) => sum + length, 0) / bytesPerSample;
  const table = fields(
    box('stts', 0, 1, samples, 1),
    box('stsc', 0, 1, 1, samples, 1),
    box('stsz', 0, bytesPerSample, samples),
    box('stco', 0, 1, begin),
  );
  return { samples, format: soundFormat('sowt'), table };
}

/** What is shown and heard lies in the file itself. */
function ownData(format: MovieFormat): Uint8Array {
  const data = box('dinf', box('dref', 0, 1, box('url ', 1)));
  return format === 'mov' ? fields(box('hdlr', 0, 'dhlr', 'url ', zeros(12), '\x04Data'), data) : data;
}

/** MOV files say how long a name is, MP4 files where it ends. */
const handler = (format: MovieFormat, kind: 'vide' | 'soun', name: string) =>
  format === 'mov'
    ? box('hdlr', 0, 'mhlr', kind, zeros(12), `${String.fromCharCode(name.length)}${name}`)
    : box('hdlr', 0, 0, kind, zeros(12), `${name}\0`);

/** Where a track's samples lie: one behind the other. */
const places = (samples: readonly Uint8Array[], begin: number): Uint8Array =>
  fields(
    box('stsc', 0, 1, 1, samples.length, 1),
    box('stsz', 0, 0, samples.length, list(samples.map(({ length }) => length))),
    box('stco', 0, 1, begin),
  );

function keyFrames(frames: readonly MovieFrame[]): Uint8Array {
  const numbers = frames.flatMap(({ isKey }, place) => (isKey ? [place + 1] : []));
  return box('stss', 0, numbers.length, list(numbers));
}
