// Tells a workbook's file that is broken or cut short, which a repair may still read, from a sound one.
import { readZipDirectory } from '#core/zip/directory.ts';

/** True when the zip's directory is missing, wrong, or names its parts in a way that no reader finds. */
export function xlsxPackageDamaged(bytes: Uint8Array): boolean {
  try {
    const names = readZipDirectory(bytes).map(({ name }) => name);
    return (
      names.length > 0 && names.every(name => !name.includes('/')) && names.some(name => name.includes('\\'))
    );
  } catch (error) {
    return /^Invalid ZIP file/.test((error as Error).message);
  }
}
