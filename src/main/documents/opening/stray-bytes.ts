// Files that came with more than was sent: some servers write a blank line before a file, and some programs fill it up
// behind its end.

const beginning = Buffer.from('PK\x03\x04', 'latin1');
const directory = Buffer.from('PK\x01\x02', 'latin1');
const end = Buffer.from('PK\x05\x06', 'latin1');
const endLength = 22;
/** Every reader looks past so many bytes for the end. */
const usualRest = 0xffff;
/** Other files hold packages, too. */
const mostBefore = 256;

/** The package alone, where its own directory tells that all of it is there; else the file as it is. */
export function withoutStrayBytes(file: Uint8Array): Uint8Array {
  const bytes = Buffer.from(file.buffer, file.byteOffset, file.byteLength);
  const startsWith = (sign: Buffer, at: number) => bytes.subarray(at, at + sign.length).equals(sign);
  const at = bytes.lastIndexOf(end);
  if (at < 0 || at + endLength > bytes.length) return file;
  const past = at + endLength + bytes.readUInt16LE(at + 20);
  if (startsWith(beginning, 0) && bytes.length - past <= usualRest) return file;
  const place = at - bytes.readUInt32LE(at + 12);
  const start = place - bytes.readUInt32LE(at + 16);
  const isWhole =
    start >= 0 && start <= mostBefore && startsWith(beginning, start) && startsWith(directory, place);
  // A file cut short may end with a whole one that it holds.
  return isWhole && (start === 0 || !startsWith(beginning, 0)) ? file.subarray(start, past) : file;
}
