// A name beside others that doesn't take theirs.
import { join } from 'node:path';
import { exists } from './recent/same-file.ts';

/** "Notes.md", "Notes 2.md", "Notes 3.md" … */
export async function freePath(folder: string, stem: string, extension = ''): Promise<string> {
  for (let count = 1; ; count++) {
    const path = join(folder, `${stem}${count === 1 ? '' : ` ${count}`}${extension}`);
    if (!(await exists(path))) return path;
  }
}
