// Tells how long a sound or film is, from what its file says of itself; nothing of it is decoded.

/** In whole milliseconds; nothing for kinds of files that aren't known here, and for damaged ones. */
export function clipLengthMs(bytes: Uint8Array): number | undefined {
  if (bytes.length < 12) return undefined;
  try {
    const length = lengthOf(new Reader(bytes));
    return length !== undefined && Number.isFinite(length) && length > 0 ? Math.round(length) : undefined;
  } catch {
    // A field that lies beyond the end of the file.
    return undefined;
  }
}

const isoStarts = new Set(['ftyp', 'moov', 'free', 'mdat', 'wide', 'skip']);

class Reader {
  readonly view: DataView;
  readonly #bytes: Uint8Array;

  constructor(bytes: Uint8Array) {
    this.#bytes = bytes;
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  }

  get size(): number {
    return this.#bytes.length;
  }

  text(from: number, to = from + 4): string {
    return Array.from(this.#bytes.subarray(from, to), code => String.fromCharCode(code)).join('');
  }

  /** The boxes that follow one another in a range; one that would run past its end stops them. */
  *boxes({ start, end }: Range): Generator<Box> {
    for (let at = start; at + 8 <= end; ) {
      let [size, head] = [this.view.getUint32(at), 8];
      if (size === 1 && at + 16 > end) return;
      if (size === 1) [size, head] = [Number(this.view.getBigUint64(at + 8)), 16];
      else if (size === 0) size = end - at;
      if (size < head || at + size > end) return;
      yield { type: this.text(at + 4), start: at + head, end: at + size };
      at += size;
    }
  }

  /** The first box down a way of names. */
  box(range: Range | undefined, ...names: readonly string[]): Range | undefined {
    const [name, ...rest] = names;
    if (name === undefined || range === undefined) return range;
    return this.box(
      this.boxes(range).find(({ type }) => type === name),
      ...rest,
    );
  }
}

interface Range {
  readonly start: number;
  readonly end: number;
}

interface Box extends Range {
  readonly type: string;
}

function lengthOf(file: Reader): number | undefined {
  if (file.text(0) === 'RIFF' && file.text(8) === 'WAVE') return waveLength(file);
  return isoStarts.has(file.text(4)) ? filmLength(file) : undefined;
}

function waveLength(file: Reader): number | undefined {
  let rate = 0;
  for (let at = 12; at + 8 <= file.size; ) {
    const size = file.view.getUint32(at + 4, true);
    const name = file.text(at);
    if (name === 'fmt ' && at + 16 <= file.size) rate = file.view.getUint32(at + 16, true);
    // What was written as a stream doesn't know its size.
    if (name === 'data') return rate > 0 ? (Math.min(size, file.size - at - 8) * 1000) / rate : undefined;
    at += 8 + size + (size % 2);
  }
  return undefined;
}

/** Of MP4, M4A, MOV and their relatives. */
function filmLength(file: Reader): number | undefined {
  const movie = file.box({ start: 0, end: file.size }, 'moov');
  if (movie === undefined) return undefined;
  const samples = gaplessSamples(file, movie);
  if (samples > 0) {
    const sound = file
      .boxes(movie)
      .filter(({ type }) => type === 'trak')
      .find(track => {
        const handler = file.box(track, 'mdia', 'hdlr');
        return handler && file.text(handler.start + 8) === 'soun' && file.box(track, 'mdia', 'mdhd');
      });
    const time = timeOf(file, file.box(sound, 'mdia', 'mdhd'));
    if (time) return (samples * 1000) / time.scale;
  }
  const time = timeOf(file, file.box(movie, 'mvhd'));
  return time && (time.duration * 1000) / time.scale;
}

/** What a header says: units for each second, and how many there are. */
function timeOf({ view }: Reader, header: Range | undefined) {
  if (header === undefined) return undefined;
  const { start, end } = header;
  const isLong = view.getUint8(start) === 1;
  if (start + (isLong ? 32 : 20) > end) return undefined;
  const scale = view.getUint32(start + (isLong ? 20 : 12));
  const duration = isLong ? Number(view.getBigUint64(start + 24)) : view.getUint32(start + 16);
  return scale > 0 ? { scale, duration } : undefined;
}

/** Sounds that are played without a gap tell their samples: their tracks hold silence around them. */
function gaplessSamples(file: Reader, { start, end }: Range): number {
  const text = file.text(start, end);
  const at = text.indexOf('iTunSMPB');
  const found = at < 0 ? null : /(?: [\da-f]{8}){3} ([\da-f]{16})/i.exec(text.slice(at, at + 256));
  return found ? Number.parseInt(found[1]!, 16) : 0;
}
