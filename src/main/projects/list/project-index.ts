// The list of projects with their chats, in memory and in one file.
import { mkdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { readKeptState } from '#main/files/stores/json-state.ts';
import { Turns } from '#shared/turns.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type ChatRecord, SAFE_ID, type WorkspaceRecord } from './records.ts';
import { upgraded } from './upgraded.ts';

const isList = (value: unknown): value is WorkspaceRecord[] => Array.isArray(value);

export class ProjectIndex {
  readonly dataFolder: string;
  readonly #file: string;
  readonly #saves = new Turns();
  readonly #listeners = new Set<() => void>();
  #records: readonly WorkspaceRecord[] = [];
  #loading: Promise<void> | undefined;
  #unsaved = false;

  constructor(dataFolder: string) {
    this.dataFolder = dataFolder;
    this.#file = join(dataFolder, 'projects.json');
  }

  /** Reads the file once. A failure to read it reaches every caller, so that nothing is ever written over it. */
  load(): Promise<void> {
    this.#loading ??= this.#read().catch(error => {
      this.#loading = undefined;
      throw error;
    });
    return this.#loading;
  }

  async #read(): Promise<void> {
    const stored = (await readKeptState(this.#file, isList)) ?? [];
    const { records, changed } = upgraded(stored);
    this.#records = records;
    if (changed) await this.persist().catch(error => console.warn('[workspaces]', error));
  }

  get records(): readonly WorkspaceRecord[] {
    return this.#records;
  }

  find(id: string): WorkspaceRecord | undefined {
    return this.#records.find(record => record.id === id);
  }

  record(id: string): WorkspaceRecord {
    const found = this.find(id);
    if (!found) throw new UserFacingError(tr('This project is no longer in the list.'));
    return found;
  }

  chat(workspaceId: string, chatId: string): ChatRecord {
    const found = this.record(workspaceId).chats.find(({ id }) => id === chatId);
    if (!found) throw new UserFacingError(tr('This chat was deleted.'));
    return found;
  }

  /** In memory; `persist` keeps it. */
  add(record: WorkspaceRecord): void {
    this.#records = [record, ...this.#records];
  }

  remove(id: string): void {
    this.#records = this.#records.filter(record => record.id !== id);
  }

  /** Does nothing for a project that is gone. */
  change(id: string, change: (record: WorkspaceRecord) => WorkspaceRecord): void {
    this.#records = this.#records.map(record => (record.id === id ? change(record) : record));
  }

  /** The application's own folder for the project. */
  storeDir(id: string): string {
    if (!SAFE_ID.test(id)) throw new Error('Invalid project id.');
    return join(this.dataFolder, 'workspaces', id);
  }

  /** Each save writes the list as it is when its turn comes, so that an older one never lands last. */
  persist(): Promise<void> {
    return this.#saves.run('index', async () => {
      try {
        await mkdir(dirname(this.#file), { recursive: true });
        await writeAtomically(this.#file, JSON.stringify(this.#records, null, 2), { mode: 0o600 });
        this.#unsaved = false;
      } catch (error) {
        this.#unsaved = true;
        throw error;
      }
    });
  }

  /** Tries a failed save once more. */
  async persistIfUnsaved(): Promise<void> {
    if (this.#unsaved) await this.persist();
  }

  /** Hears of each broadcast. */
  onChange(listener: () => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  emit(): void {
    for (const listener of this.#listeners) listener();
  }
}
