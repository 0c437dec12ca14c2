// Tells a zip that is broken or cut short, which a repair may still read, from one that is sound.
import { readZipDirectory } from '#core/zip/directory.ts';

/** True when the directory is missing or doesn't lead to the entries. */
export function isDamagedZip(bytes: Uint8Array): boolean {
  try {
    readZipDirectory(bytes);
    return false;
  } catch (error) {
    return /^Invalid ZIP file/.test((error as Error).message);
  }
}
