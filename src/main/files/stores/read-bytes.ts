// Reads files for the engines. Node.js gives buffers, whose `slice` is a view where an array's is a copy: engines
// that count on the copy would read other bytes.
import { open, readFile } from 'node:fs/promises';

/** Larger files are read by several threads at once: most of the time goes into giving them memory. */
const severalFrom = 32 * 1024 * 1024;
const threads = 4;

/** The whole file as a plain array; with `forThreads`, a large package lies in memory that threads share. */
export async function readBytes(path: string, forThreads = false): Promise<Uint8Array> {
  const large = await readLarge(path, forThreads);
  if (large) return large;
  const file = await readFile(path);
  return new Uint8Array(file.buffer, file.byteOffset, file.length);
}

/** Nothing for a smaller file, and for one that changes its length meanwhile. */
async function readLarge(path: string, forThreads: boolean): Promise<Uint8Array | undefined> {
  const file = await open(path);
  try {
    const { size } = await file.stat();
    if (size < severalFrom) return undefined;
    // What has a password is decrypted, which can't be done in shared memory.
    const isShared = forThreads && (await file.read(Buffer.alloc(2), 0, 2, 0)).buffer.toString() === 'PK';
    const bytes = new Uint8Array(isShared ? new SharedArrayBuffer(size) : new ArrayBuffer(size));
    const share = Math.ceil(size / threads);
    const readShare = async (start: number) => {
      const end = Math.min(start + share, size);
      for (let at = start; at < end; ) {
        const { bytesRead } = await file.read(bytes, at, end - at, at);
        if (bytesRead === 0) return false;
        at += bytesRead;
      }
      return true;
    };
    const shares = await Promise.all(Array.from({ length: threads }, (_, index) => readShare(index * share)));
    return shares.every(Boolean) && (await file.stat()).size === size ? bytes : undefined;
  } finally {
    await file.close();
  }
}
