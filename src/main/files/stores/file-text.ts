// The text of a file that people and older programs wrote: not each is UTF-8.
import { stat } from 'node:fs/promises';
import { type DecodedText, decodeText } from '#xlsx/text-files/encoding.ts';
import { readBytes } from './read-bytes.ts';

const looksAt = 8192;
const mostBytes = 50 * 1024 ** 2;

/** Texts of two bytes for each letter begin with a mark; in all others, no byte is zero. */
const isText = (bytes: Uint8Array) =>
  /^(?:255,254|254,255)$/.test(bytes.subarray(0, 2).join()) || !bytes.subarray(0, looksAt).includes(0);

/** Nothing for a file that holds no text, such as a picture. */
export const textInFile = (bytes: Uint8Array): DecodedText | undefined =>
  isText(bytes) ? decodeText(bytes) : undefined;

/** The same of a file on the disk; nothing for one that would take all memory, either. */
export async function readText(path: string): Promise<DecodedText | undefined> {
  const { size } = await stat(path);
  return size > mostBytes ? undefined : textInFile(await readBytes(path));
}
