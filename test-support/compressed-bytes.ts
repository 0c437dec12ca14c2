// How much is compressed of what a save writes: what it knows from before isn't compressed again.
import { codecs, setCodecs } from '#core/bytes/codecs.ts';

/** Counts the bytes of chunks that this thread compresses until `stop` is called. */
export function countCompressed(): { readonly bytes: number; stop(): void } {
  const own = codecs();
  let bytes = 0;
  setCodecs({
    ...own,
    deflateChunk(content, before) {
      bytes += content.length;
      return own.deflateChunk(content, before);
    },
  });
  return {
    get bytes() {
      return bytes;
    },
    stop: () => setCodecs(own),
  };
}
