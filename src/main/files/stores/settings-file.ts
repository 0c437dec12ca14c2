// The person's settings of the application itself, in one small file.
import { readFileSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import { writeAtomically } from '#main/files/atomic/write.ts';
import { readSettings, type Settings } from '#shared/settings.ts';

/** What pages know of, and what rooms of the main process keep beside it. */
export interface StoredSettings extends Settings {
  /** What the agent's rooms keep: they read it field by field. */
  readonly agent: Readonly<Record<string, unknown>> | undefined;
  readonly keepRunningInBackground: boolean;
}

export class SettingsFile {
  readonly #file: string;
  #settings: StoredSettings;
  /** Where a damaged file lies now, in whose place the usual settings are: the person has to hear of it. */
  readonly damaged: string | undefined;

  constructor(dataFolder: string) {
    this.#file = join(dataFolder, 'settings.json');
    const { json, damaged } = readOrSetAside(this.#file);
    this.damaged = damaged;
    this.#settings = fromFile(json);
  }

  get current(): StoredSettings {
    return this.#settings;
  }

  /** What other versions of the application keep in the file stays there. */
  async change(change: Partial<StoredSettings>): Promise<void> {
    this.#settings = { ...this.#settings, ...change };
    await writeAtomically(
      this.#file,
      `${JSON.stringify({ ...readOrSetAside(this.#file).json, ...this.#settings }, null, 2)}\n`,
    );
  }
}

type Json = Readonly<Record<string, unknown>>;

const isRecord = (given: unknown): given is Json =>
  typeof given === 'object' && given !== null && !Array.isArray(given);

const fromFile = (stored: Json): StoredSettings => ({
  ...readSettings(stored),
  agent: isRecord(stored.agent) ? stored.agent : undefined,
  keepRunningInBackground: stored.keepRunningInBackground !== false,
});

/** A damaged file is never written over. */
function readOrSetAside(file: string): { readonly json: Json; readonly damaged?: string } {
  let text: string;
  try {
    text = readFileSync(file, 'utf8');
  } catch {
    return { json: {} };
  }
  try {
    const read: unknown = JSON.parse(text);
    if (isRecord(read)) return { json: read };
  } catch {
    // The same as JSON of another shape.
  }
  const aside = file.replace(/\.json$/, `.invalid-${Date.now()}.json`);
  console.error(`[kestro] ${file} was not valid; it is kept as ${aside}.`);
  try {
    renameSync(file, aside);
    return { json: {}, damaged: aside };
  } catch {
    return { json: {}, damaged: file };
  }
}
