// Compresses chunks of large sheets beside the worker that paints them.
import type { ChunkJob } from '#core/deflate/chunk-helper.ts';
import { compressedChunk } from '#core/deflate/deflate-part.ts';

const scope = globalThis as unknown as {
  postMessage(message: unknown, moved: Transferable[]): void;
  onmessage: (event: MessageEvent<ChunkJob>) => void;
};
scope.onmessage = ({ data: job }) => {
  const result = compressedChunk(job);
  scope.postMessage(result, [result.data.buffer as ArrayBuffer]);
};
