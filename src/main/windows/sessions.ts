// What each window showed, kept for the next launch in one file for each slot.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { Turns } from '#shared/turns.ts';

const maxSnapshotLength = 8_388_608;

/** The snapshot's commit stamp; 0 from pages that wrote none, `null` for text that is no snapshot. */
export function sessionStamp(text: unknown): number | null {
  if (typeof text !== 'string') return null;
  try {
    const snapshot: unknown = JSON.parse(text);
    if (!isRecord(snapshot) || snapshot.version !== 1 || !isRecord(snapshot.scopes)) return null;
    const { persistedAt = 0 } = snapshot;
    if (!('persistedAt' in snapshot)) return 0;
    return Number.isSafeInteger(persistedAt) && Number(persistedAt) > 0 ? Number(persistedAt) : null;
  } catch {
    return null;
  }
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export class WindowSessionStore {
  readonly #directory: () => string;
  readonly #turns = new Turns();

  constructor(directory: () => string) {
    this.#directory = directory;
  }

  path(slot: number): string {
    if (!Number.isSafeInteger(slot) || slot < 1) throw new Error('Invalid window session slot');
    return join(this.#directory(), `workbench-session-${slot}.json`);
  }

  /** `null` where there is no valid snapshot. */
  async read(slot: number): Promise<string | null> {
    try {
      const path = this.path(slot);
      await this.#turns.idle(path);
      const text = await readFile(path, 'utf8');
      return sessionStamp(text) === null ? null : text;
    } catch {
      return null;
    }
  }

  /** Settles with this very write; writes of one slot run one after the other. */
  save(slot: number, text: string): Promise<void> {
    const path = this.path(slot);
    if (typeof text !== 'string' || text.length > maxSnapshotLength || !sessionStamp(text))
      return Promise.reject(new Error('Invalid window session snapshot'));
    return this.#turns.run(path, () => writeAtomically(path, text));
  }

  /** Also waits for writes that begin meanwhile. */
  drain(): Promise<void> {
    return this.#turns.allIdle();
  }
}
