// Lets go of old turns: what they keep of files would grow for as long as somebody works with agents.
import { readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { TurnHistory } from '#main/projects/history/turn-history.ts';

const dayMs = 24 * 60 * 60_000;

export interface HistoryBounds {
  readonly days: number;
  readonly bytes: number;
}

const usual: HistoryBounds = { days: 60, bytes: 4 * 2 ** 30 };

/** The newest turns stay, as long as they are young and fit into the bounds. */
export async function pruneHistory(
  history: TurnHistory,
  { days, bytes }: HistoryBounds = usual,
  now = Date.now(),
): Promise<void> {
  const turns = [...(await history.turnsSince(0))].sort((one, other) => startOf(other) - startOf(one));
  const kept = new Set<string>();
  let size = 0;
  let isFull = false;
  for (const turn of turns) {
    const states = Object.values(await history.firstStates(turn));
    const files = states.flatMap(state => (typeof state === 'object' && state ? [state] : []));
    for (const file of files) if (!kept.has(file.hash)) size += file.size;
    isFull ||= size > bytes || now - startOf(turn) > days * dayMs;
    if (isFull) await history.forget(turn);
    else for (const { hash } of files) kept.add(hash);
  }
  const folder = history.kept.folder;
  for (const name of await readdir(folder).catch((): string[] => [])) {
    if (kept.has(name)) continue;
    const path = join(folder, name);
    const file = await stat(path).catch(() => undefined);
    // A turn that runs right now may not have noted it yet.
    if (file && now - file.mtimeMs > dayMs) await rm(path, { force: true });
  }
}

const startOf = (turn: string): number => Number.parseInt(turn.split('-')[0]!, 36);
