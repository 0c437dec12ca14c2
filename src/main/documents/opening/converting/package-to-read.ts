// Documents of any format as packages, for whoever only reads their text.
import { basename } from 'node:path';

const isZip = (bytes: Uint8Array) => bytes[0] === 80 && bytes[1] === 75;

/** An older document is converted beside the thread that asks. */
export async function packageToRead(path: string, bytes: Uint8Array): Promise<Uint8Array> {
  if (isZip(bytes)) return bytes;
  const [{ inTodaysFormat }, { convertOldOffThread }] = await Promise.all([
    import('./convert-legacy.ts'),
    import('./office-convert.ts'),
  ]);
  return inTodaysFormat(
    convertOldOffThread('en-US', () => 'en-US'),
    bytes,
    basename(path),
  );
}
