// Fonts that office programs on macOS fetched for themselves lie in a folder of their own, which the system may ask the
// person about. They are copied from there once, so that no document waits for that answer.
import { copyFile, mkdir, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, join } from 'node:path';
import { startThread } from '#main/threads/thread-file.ts';
import { listFontFiles } from './scan.ts';

const container = 'Library/Group Containers/UBF8T346G9.Office/FontCache/4/CloudFonts';

/** Answers how many fonts are new in `to`. */
export async function copyFonts(from: string, to: string): Promise<number> {
  const files = await listFontFiles(from, {});
  if (files.length > 0) await mkdir(to, { recursive: true });
  let copied = 0;
  for (const file of files) {
    const target = join(to, basename(file));
    const [own, known] = await Promise.all([stat(file), stat(target).catch(() => undefined)]);
    if (known?.size === own.size) continue;
    await copyFile(file, target);
    copied++;
  }
  return copied;
}

/** Beside the main thread, which a reading that waits for the person must not hold. Never fails. */
export function copyOfficeFonts(to: string): Promise<number> {
  const thread = startThread(new URL('./font-scan.thread.ts', import.meta.url), {
    workerData: { from: join(homedir(), container), to },
  });
  thread.unref();
  return new Promise(done => {
    thread.once('message', ({ copied = 0, error }: { readonly copied?: number; readonly error?: string }) => {
      if (error) console.warn('[fonts] Office cloud fonts not copied:', error);
      done(copied);
    });
    thread.once('error', error => {
      console.warn('[fonts] Office cloud fonts not copied:', error);
      done(0);
    });
    thread.once('exit', () => done(0));
  });
}
