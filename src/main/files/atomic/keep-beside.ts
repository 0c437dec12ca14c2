// A copy of a replaced file that is the only way back to it.
import { rename } from 'node:fs/promises';
import { basename, dirname, extname, join } from 'node:path';
import { fittingName } from '#main/files/fitting-name.ts';
import { tr } from '#types/tr.ts';

/** Gives the copy a name beside `path` that a person can find. Answers where it lies: if need be, where it was. */
export async function keepBeside(backup: string, path: string): Promise<string> {
  const extension = extname(path);
  const stem = fittingName(basename(path, extension), 180);
  const time = new Date().toISOString().replace(/:/g, '.').slice(0, 19);
  const kept = join(dirname(path), `${stem} (${tr('before saving')} ${time})${extension}`);
  return rename(backup, kept).then(
    () => kept,
    () => backup,
  );
}
