// The text of a file that people and older programs wrote: not each is UTF-8.
import { type DecodedText, decodeText } from '#xlsx/text-files/encoding.ts';

const looksAt = 8192;

/** Nothing for a file that holds no text, such as a picture. */
export function textInFile(bytes: Uint8Array): DecodedText | undefined {
  const decoded = decodeText(bytes);
  return decoded.text.slice(0, looksAt).includes('\0') ? undefined : decoded;
}
