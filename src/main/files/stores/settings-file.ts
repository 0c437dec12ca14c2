// The person's settings of the application itself, in one small file.
import { readFileSync } from 'node:fs';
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

  constructor(dataFolder: string) {
    this.#file = join(dataFolder, 'settings.json');
    this.#settings = fromFile(readJson(this.#file));
  }

  get current(): StoredSettings {
    return this.#settings;
  }

  /** What other versions of the application keep in the file stays there. */
  async change(change: Partial<StoredSettings>): Promise<void> {
    this.#settings = { ...this.#settings, ...change };
    await writeAtomically(
      this.#file,
      `${JSON.stringify({ ...readJson(this.#file), ...this.#settings }, null, 2)}\n`,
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

function readJson(file: string): Json {
  try {
    const read: unknown = JSON.parse(readFileSync(file, 'utf8'));
    return isRecord(read) ? read : {};
  } catch {
    return {};
  }
}
