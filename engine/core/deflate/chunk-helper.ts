// The chunks of large parts may be compressed by a helper on another thread; a host that has one names it.

/** A chunk, and the bytes before it that its data may refer back to. Both own their buffers, which are handed over. */
export interface ChunkJob {
  readonly content: Uint8Array<ArrayBuffer>;
  readonly before: Uint8Array<ArrayBuffer>;
}

/** Raw deflate data that was shown to inflate back to the chunk, and the chunk's CRC-32. */
export interface CompressedChunk {
  readonly data: Uint8Array;
  readonly crc: number;
}

export interface ChunkHelper {
  /** How many chunks it takes at once. */
  readonly lanes: number;
  compress(job: ChunkJob): Promise<CompressedChunk>;
}

let helper: ChunkHelper | undefined;

/** From now on this thread leaves chunks to the helper; without one it compresses them itself, in slices. */
export function setChunkHelper(other: ChunkHelper | undefined): void {
  helper = other;
}

export const chunkHelper = (): ChunkHelper | undefined => helper;
