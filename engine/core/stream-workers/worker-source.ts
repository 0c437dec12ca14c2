// The code of a stream worker: it inflates and deflates with what the platform has natively.

/** What a worker is asked; `data` is handed over, so the caller gives a copy. */
export type StreamJob =
  /** Raw deflate data into its bytes, which come in pieces, and their CRC-32. */
  | { readonly kind: 'inflate'; readonly data: Uint8Array; readonly size: number }
  /** As `inflate`, but only the CRC-32 comes back. */
  | { readonly kind: 'crc'; readonly data: Uint8Array; readonly size: number }
  /** Bytes into raw deflate data that was shown to inflate back to them, and their CRC-32. */
  | { readonly kind: 'deflate'; readonly data: Uint8Array };

/** What comes back; nothing when the data could not be read, or not as the size that was told. */
export type StreamResult = { readonly data?: Uint8Array; readonly crc: number } | undefined;

/** A worker's message: some of the bytes, or the end of its job. */
export type StreamAnswer = { readonly piece: Uint8Array } | { readonly result: StreamResult };

/** A classic worker's script. Text, since no module can be counted on where a page starts its workers. */
export const streamWorkerSource = `'use strict';
const table = new Uint32Array(256).map((_, index) => {
  for (let bit = 0; bit < 8; bit++) index = index & 1 ? 0xedb88320 ^ (index >>> 1) : index >>> 1;
  return index;
});
const crc32 = (bytes, previous) => {
  let crc = ~previous;
  for (let at = 0; at < bytes.length; at++) crc = table[(crc ^ bytes[at]) & 255] ^ (crc >>> 8);
  return ~crc >>> 0;
};
// A blob's own stream comes by way of another process, which takes as long as the work itself.
const feed = async (bytes, writer) => {
  for (let at = 0; at < bytes.length; at += 65536) {
    await writer.ready;
    writer.write(bytes.subarray(at, at + 65536)).catch(told);
  }
  await writer.close();
};
// What fails here, whoever reads the stream is told.
const told = () => {};
const through = async (bytes, transform, each) => {
  feed(bytes, transform.writable.getWriter()).catch(told);
  const reader = transform.readable.getReader();
  for (;;) {
    const { done, value } = await reader.read();
    if (done) return;
    each(value);
  }
};
const pieceBytes = 1 << 20;
const inflate = async (data, size, give) => {
  let piece = new Uint8Array(0);
  let [at, filled, crc] = [0, 0, 0];
  await through(data, new DecompressionStream('deflate-raw'), bytes => {
    if (at + bytes.length > size) throw new Error('more bytes than declared');
    crc = crc32(bytes, crc);
    for (let taken = 0; give && taken < bytes.length; ) {
      if (filled === piece.length) piece = new Uint8Array(Math.min(pieceBytes, size - at - taken));
      const some = bytes.subarray(taken, taken + piece.length - filled);
      piece.set(some, filled);
      filled += some.length;
      taken += some.length;
      if (filled < piece.length) continue;
      give(piece);
      [piece, filled] = [new Uint8Array(0), 0];
    }
    at += bytes.length;
  });
  return at === size ? { crc } : undefined;
};
const deflate = async bytes => {
  const pieces = [];
  await through(bytes, new CompressionStream('gzip'), piece => pieces.push(piece));
  const member = new Uint8Array(await new Blob(pieces).arrayBuffer());
  const crc = new DataView(member.buffer).getUint32(member.length - 8, true);
  const data = member.slice(10, -8);
  const back = await inflate(data, bytes.length);
  return back && back.crc === crc && crc === crc32(bytes, 0) ? { data, crc } : undefined;
};
const give = piece => postMessage({ piece }, [piece.buffer]);
onmessage = async ({ data: job }) => {
  let result;
  try {
    result = await (job.kind === 'deflate' ? deflate(job.data) : inflate(job.data, job.size, job.kind === 'inflate' && give));
  } catch {}
  postMessage({ result }, result && result.data ? [result.data.buffer] : []);
};
`;
