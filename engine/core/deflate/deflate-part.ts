// Compresses large parts in chunks that a later save takes again where the part has stayed as it was.
import { codecs, crc32 } from '#core/bytes/codecs.ts';
import { joinedCrc32 } from '#core/bytes/crc32.ts';
import { joinArrays } from '#core/bytes/join-arrays.ts';
import { forEachRange, type PartBytes, rangeCopy, rangeView } from '#core/bytes/spliced-bytes.ts';
import { type ChunkHelper, type ChunkJob, type CompressedChunk, chunkHelper } from './chunk-helper.ts';

/** From this size on a part is compressed in chunks. */
export const chunkedFrom = 1024 * 1024;
const chunkBytes = 256 * 1024;
/** How far back deflate data may refer. */
const windowBytes = 32 * 1024;
/** An empty last block: it ends a stream whose chunks all leave it open. */
const streamEnd = Uint8Array.of(3, 0);

/** Chunks by the array that they hold a range of, and by where in it they begin. They are as lasting as the array. */
const heldChunks = new WeakMap<Uint8Array, Map<number, CompressedChunk>>();
/** Whole chunks that a helper is at, so that two saves of one sheet don't have them compressed twice. */
const coming = new WeakMap<Uint8Array, Map<number, Promise<CompressedChunk>>>();

/** A range of the part that is compressed by itself; where it is a whole chunk of one array, that place. */
interface Chunk {
  readonly start: number;
  readonly end: number;
  readonly source?: Uint8Array;
  readonly from?: number;
}

/** A part's bytes as one raw deflate stream. */
export function deflatePart(bytes: PartBytes): Uint8Array {
  const steps = deflateSteps(bytes);
  for (;;) {
    const { done, value } = steps.next();
    if (done) return value;
  }
}

/** As `deflatePart`, one chunk for each step; the last gives the stream. */
export function* deflateSteps(bytes: PartBytes): Generator<undefined, Uint8Array> {
  if (bytes.length < chunkedFrom) return codecs().deflate(rangeView(bytes, 0, bytes.length));
  const pieces: Uint8Array[] = [];
  for (const chunk of chunksOf(bytes)) {
    const held = heldChunk(chunk);
    pieces.push((held ?? compressed(bytes, chunk)).data);
    if (held === undefined) yield;
  }
  return joinArrays([...pieces, streamEnd]);
}

/**
 * As `deflatePart`, with all chunks that aren't heldChunks compressed by the helper. The part's CRC-32 is put together from
 * theirs, so that this thread never goes through the bytes.
 */
export async function deflateByHelper(
  bytes: PartBytes,
  helper: ChunkHelper,
  signal?: AbortSignal,
): Promise<CompressedChunk> {
  const chunks = chunksOf(bytes);
  const done: CompressedChunk[] = [];
  const rest = chunks.entries();
  const lane = async () => {
    for (const [index, chunk] of rest) {
      signal?.throwIfAborted();
      done[index] = heldChunk(chunk) ?? (await fromHelper(bytes, chunk, helper));
    }
  };
  await Promise.all(Array.from({ length: helper.lanes }, lane));
  const crc = done.reduce(
    (before, { crc }, index) => joinedCrc32(before, crc, chunks[index]!.end - chunks[index]!.start),
    0,
  );
  return { data: joinArrays([...done.map(({ data }) => data), streamEnd]), crc };
}

async function fromHelper(bytes: PartBytes, chunk: Chunk, helper: ChunkHelper): Promise<CompressedChunk> {
  const { start, end, source, from } = chunk;
  const begun = source && coming.get(source)?.get(from!);
  if (begun) return begun;
  const work = helper.compress({
    content: rangeCopy(bytes, start, end) as Uint8Array<ArrayBuffer>,
    before: rangeCopy(bytes, windowStart(chunk), start) as Uint8Array<ArrayBuffer>,
  });
  if (source === undefined) return work;
  const others = coming.get(source) ?? new Map<number, Promise<CompressedChunk>>();
  coming.set(source, others.set(from!, work));
  try {
    const result = await work;
    keepChunk(source, from!, result);
    return result;
  } finally {
    others.delete(from!);
  }
}

/** Has the helper compress an array while it is still being written. */
export class ArrayAhead {
  readonly #begun: Promise<CompressedChunk>[] = [];

  /** `written` is what there is so far. */
  follow(written: PartBytes): void {
    const helper = chunkHelper();
    if (!helper) return;
    for (;;) {
      const start = this.#begun.length * chunkBytes;
      const end = start + chunkBytes;
      if (end > written.length) return;
      const work = helper.compress({
        content: rangeCopy(written, start, end) as Uint8Array<ArrayBuffer>,
        before: rangeCopy(written, Math.max(start - windowBytes, 0), start) as Uint8Array<ArrayBuffer>,
      });
      // Whoever needs the chunk hears of it.
      work.catch(() => {});
      this.#begun.push(work);
    }
  }

  /** Tells which array it became: saves find its chunks. */
  finish(array: Uint8Array): void {
    const others = new Map(this.#begun.map((work, index) => [index * chunkBytes, work]));
    coming.set(array, others);
    for (const [from, work] of others) {
      const done = () => others.delete(from);
      work.then(result => keepChunk(array, from, result)).then(done, done);
    }
  }
}

/**
 * Cuts the part where the arrays that it is made of are cut, so that their whole chunks can be taken again whatever
 * stands around them. What lies between whole chunks is compressed together.
 */
function chunksOf(bytes: PartBytes): Chunk[] {
  const chunks: Chunk[] = [];
  let looseStart = 0;
  let offset = 0;
  const add = (chunk: Chunk) => {
    if (looseStart < chunk.start) chunks.push({ start: looseStart, end: chunk.start });
    if (chunk.end > chunk.start) chunks.push(chunk);
    looseStart = chunk.end;
  };
  forEachRange(bytes, 0, bytes.length, (source, start, end) => {
    const partOf = (at: number) => offset + at - start;
    // Small arrays are what an edit has written: they are compressed with what stands around them.
    if (source.length < chunkBytes) {
      offset += end - start;
      return;
    }
    for (let from = Math.ceil(start / chunkBytes) * chunkBytes; from < end; from += chunkBytes) {
      const to = Math.min(from + chunkBytes, source.length);
      // What the chunk refers back to must stand before it in this part too.
      if (to <= end && from - windowBytes >= (from === 0 ? -windowBytes : start)) {
        add({ start: partOf(from), end: partOf(to), source, from });
      }
    }
    offset += end - start;
  });
  add({ start: bytes.length, end: bytes.length });
  return chunks;
}

const heldChunk = ({ source, from }: Chunk): CompressedChunk | undefined =>
  source && heldChunks.get(source)?.get(from!);

/** A whole chunk is kept for later saves. */
function keepChunk(source: Uint8Array, from: number, result: CompressedChunk): void {
  const chunks = heldChunks.get(source) ?? new Map<number, CompressedChunk>();
  heldChunks.set(source, chunks.set(from, result));
}

/** Where the bytes begin that the chunk's data may refer back to. */
const windowStart = ({ start, from }: Chunk) => (from === 0 ? start : Math.max(start - windowBytes, 0));

function compressed(bytes: PartBytes, chunk: Chunk): CompressedChunk {
  const { start, end, source, from } = chunk;
  const result = compressedChunk({
    content: rangeView(bytes, start, end),
    before: rangeView(bytes, windowStart(chunk), start),
  });
  if (source) keepChunk(source, from!, result);
  return result;
}

/** Compresses one chunk and shows that it can be read back. */
export function compressedChunk({
  content,
  before,
}: Readonly<Record<keyof ChunkJob, Uint8Array>>): CompressedChunk {
  const { inflate, deflateChunk } = codecs();
  const data = deflateChunk(content, before);
  const back = inflate(joinArrays([data, streamEnd]), content.length, before.length > 0 ? before : undefined);
  const crc = crc32(content);
  if (crc32(back) !== crc) throw new Error('A chunk of a part could not be compressed');
  return { data, crc };
}
