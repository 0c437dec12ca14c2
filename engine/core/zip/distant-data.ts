// Photos are many times as large as all else in a document, and hardly anybody reads their bytes. Where another process
// holds the file, they stay there until somebody does.

/** The data of an entry that lies elsewhere. */
export class DistantData {
  /** Where it can be had. */
  readonly address: string;
  readonly length: number;
  readonly #read: () => Uint8Array;
  #bytes: WeakRef<Uint8Array> | undefined;

  constructor(address: string, length: number, read: () => Uint8Array) {
    this.address = address;
    this.length = length;
    this.#read = read;
  }

  /** Brings the data here, for as long as somebody holds it. Fails when it can't be had. */
  bytes(): Uint8Array {
    const held = this.#bytes?.deref();
    if (held) return held;
    const bytes = this.#read();
    if (bytes.length !== this.length) throw new Error('A picture of the document could not be read whole.');
    this.#bytes = new WeakRef(bytes);
    return bytes;
  }
}

/** What an entry of a zip file holds, wherever it lies. */
export type EntryData = Uint8Array | DistantData;

export const dataBytes = (data: EntryData): Uint8Array => (data instanceof DistantData ? data.bytes() : data);

/** A file with zeros in place of distant data; the system gives memory only for what is written into it. */
export interface FileWithGaps<Data extends PlaceElsewhere = DistantData> {
  readonly bytes: Uint8Array;
  /** By their places, in order. */
  readonly gaps: ReadonlyMap<number, Data>;
}

type PlaceElsewhere = Pick<DistantData, 'address' | 'length'>;

/** The same as plain data, which can travel. */
export interface PartialFile {
  /** What lies between the gaps, end to end. */
  readonly rest: Uint8Array;
  /** The length of the whole. */
  readonly length: number;
  /** In order. */
  readonly gaps: readonly Gap[];
}

export interface Gap {
  readonly at: number;
  readonly length: number;
  /** Where what belongs there can be had. */
  readonly address: string;
}

/** `read` brings the data of a gap when it is needed. */
export function fileWithGaps(file: PartialFile, read: (gap: Gap) => Uint8Array): FileWithGaps {
  const gaps = file.gaps.map(
    gap => [gap.at, new DistantData(gap.address, gap.length, () => read(gap))] as const,
  );
  return { bytes: putTogether(file, () => undefined), gaps: new Map(gaps) };
}

/** A file with gaps for which no room is made before somebody asks for its bytes. */
export class CompactFile implements FileWithGaps {
  /** What lies between the gaps, end to end. */
  readonly rest: Uint8Array;
  readonly gaps: ReadonlyMap<number, DistantData>;

  constructor(rest: Uint8Array, gaps: ReadonlyMap<number, DistantData>) {
    this.rest = rest;
    this.gaps = gaps;
  }

  get bytes(): Uint8Array {
    return this.gaps.size === 0 ? this.rest : putTogether(partialFile(this), () => undefined);
  }
}

/** Copies what lies between the gaps. */
export function partialFile(file: FileWithGaps<PlaceElsewhere>): PartialFile {
  const gaps = Array.from(file.gaps, ([at, { address, length }]) => ({ at, length, address }));
  if (file instanceof CompactFile) {
    const length = gaps.reduce((sum, gap) => sum + gap.length, file.rest.length);
    return { rest: file.rest.slice(), length, gaps };
  }
  const { bytes } = file;
  const rest = new Uint8Array(gaps.reduce((length, gap) => length - gap.length, bytes.length));
  for (const { at, from, length } of between(gaps, bytes.length))
    rest.set(bytes.subarray(at, at + length), from);
  return { rest, length: bytes.length, gaps };
}

export function wholeFile({ bytes, gaps }: FileWithGaps): Uint8Array {
  if (gaps.size === 0) return bytes;
  const whole = bytes.slice();
  for (const [at, data] of gaps) whole.set(data.bytes(), at);
  return whole;
}

/** The whole file; gaps without data stay empty. Fails when the parts don't fit together. */
export function putTogether(file: PartialFile, dataOf: (gap: Gap) => Uint8Array | undefined): Uint8Array {
  const { rest, length, gaps } = file;
  const pieces = restPieces(file);
  const whole = new Uint8Array(length);
  for (const { at, from, length } of pieces) whole.set(rest.subarray(from, from + length), at);
  for (const gap of gaps) {
    const data = dataOf(gap);
    if (data && data.length !== gap.length) throw unfitting();
    if (data) whole.set(data, gap.at);
  }
  return whole;
}

/** The whole file in pieces, which nobody has to copy. Fails as `putTogether` does. */
export function filePieces(file: PartialFile, dataOf: (gap: Gap) => Uint8Array): readonly Uint8Array[] {
  const { rest, length, gaps } = file;
  const pieces = restPieces(file).flatMap(({ from, length }, index) => {
    const piece = rest.subarray(from, from + length);
    const gap = gaps[index];
    return gap ? [piece, dataOf(gap)] : [piece];
  });
  if (pieces.reduce((sum, piece) => sum + piece.length, 0) !== length) throw unfitting();
  return pieces;
}

/** What lies between the gaps, once it is shown to be just the rest. */
function restPieces({ rest, length, gaps }: PartialFile) {
  const pieces = [...between(gaps, length)];
  const last = pieces.at(-1)!;
  if (last.from + last.length !== rest.length) throw unfitting();
  return pieces;
}

/** The pieces between the gaps: their places in the whole file, and in the rest. */
function* between(gaps: readonly Gap[], length: number) {
  let [at, from] = [0, 0];
  for (const gap of [...gaps, { at: length, length: 0 }]) {
    if (gap.at < at || gap.length < 0) throw unfitting();
    yield { at, from, length: gap.at - at };
    from += gap.at - at;
    at = gap.at + gap.length;
  }
}

const unfitting = () => new Error('The parts of a file do not belong together.');
