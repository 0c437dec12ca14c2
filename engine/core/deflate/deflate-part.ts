// Compresses large parts in chunks that a later save takes again where the part has stayed as it was.
import { codecs, crc32, joinArrays } from '#core/bytes/codecs.ts';
import { forEachRange, type PartBytes, rangeView } from '#core/bytes/spliced-bytes.ts';

/** From this size on a part is compressed in chunks. */
export const chunkedFrom = 1024 * 1024;
const chunkBytes = 256 * 1024;
/** How far back deflate data may refer. */
const windowBytes = 32 * 1024;
/** An empty last block: it ends a stream whose chunks all leave it open. */
const streamEnd = Uint8Array.of(3, 0);

/** Chunks by the array that they hold a range of, and by where in it they begin. They are as lasting as the array. */
const known = new WeakMap<Uint8Array, Map<number, Uint8Array>>();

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
    const held = chunk.source && known.get(chunk.source)?.get(chunk.from!);
    pieces.push(held ?? compressed(bytes, chunk));
    if (held === undefined) yield;
  }
  return joinArrays([...pieces, streamEnd]);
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

/** Compresses one chunk and shows that it can be read back; a whole chunk is kept for later saves. */
function compressed(bytes: PartBytes, { start, end, source, from }: Chunk): Uint8Array {
  const { inflate, deflateChunk } = codecs();
  const content = rangeView(bytes, start, end);
  const before = rangeView(bytes, from === 0 ? start : Math.max(start - windowBytes, 0), start);
  const data = deflateChunk(content, before);
  const back = inflate(joinArrays([data, streamEnd]), content.length, before.length > 0 ? before : undefined);
  if (crc32(back) !== crc32(content)) throw new Error('A chunk of a part could not be compressed');
  if (source !== undefined) {
    let chunks = known.get(source);
    if (chunks === undefined) known.set(source, (chunks = new Map()));
    chunks.set(from!, data);
  }
  return data;
}
