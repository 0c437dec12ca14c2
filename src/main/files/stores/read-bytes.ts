// Reads files for the engines. Node.js gives buffers, whose `slice` is a view where an array's is a copy: engines
// that count on the copy would read other bytes.
import { readFile } from 'node:fs/promises';

/** The whole file as a plain array. */
export async function readBytes(path: string): Promise<Uint8Array> {
  const file = await readFile(path);
  return new Uint8Array(file.buffer, file.byteOffset, file.length);
}
