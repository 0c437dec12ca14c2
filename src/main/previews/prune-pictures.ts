// Keeps the folder of slide pictures small: the newest version of each presentation, and only those looked at lately.
import { readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';

export interface PruneLimits {
  readonly maxDecks: number;
  readonly maxAgeMs: number;
  readonly now?: number;
}

export async function prunePictures(
  root: string,
  { maxDecks, maxAgeMs, now = Date.now() }: PruneLimits,
): Promise<void> {
  const names = await readdir(root).catch(() => []);
  const decks = (await Promise.all(names.map(name => prunedDeck(join(root, name))))).filter(
    deck => deck !== undefined,
  );
  const old = decks
    .toSorted((a, b) => b.used - a.used)
    .filter(({ used }, at) => at >= maxDecks || now - used > maxAgeMs);
  await Promise.all(old.map(({ folder }) => removeAll(folder)));
}

/** Leaves the newest version of a presentation's pictures; whatever else lies there goes whole. */
async function prunedDeck(folder: string): Promise<{ folder: string; used: number } | undefined> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => undefined);
  if (!entries?.every(entry => entry.isDirectory())) {
    await removeAll(folder);
    return undefined;
  }
  const versions = await Promise.all(
    entries.map(async ({ name }) => ({ path: join(folder, name), time: await timeOf(join(folder, name)) })),
  );
  const [newest, ...others] = versions.toSorted((a, b) => b.time - a.time);
  await Promise.all(others.map(({ path }) => removeAll(path)));
  return { folder, used: Math.max(await timeOf(folder), newest?.time ?? 0) };
}

const timeOf = (path: string): Promise<number> =>
  stat(path).then(
    ({ mtimeMs }) => mtimeMs,
    () => 0,
  );

const removeAll = (path: string) => rm(path, { recursive: true, force: true });
