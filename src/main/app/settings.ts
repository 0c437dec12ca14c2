// The person's settings of the application itself, in one small file.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import * as v from 'valibot';
import { writeAtomically } from '#main/files/atomic/write.ts';

/** A field that is missing or wrong has its usual value, and the others stand. */
const settings = v.object({
  appearance: v.fallback(v.optional(v.picklist(['system', 'light', 'dark']), 'system'), 'system'),
  /** The language of the interface; without it, the desktop's. */
  uiLocale: v.fallback(v.optional(v.string()), undefined),
  /** Stands beside the person's changes in documents; without it, the name by which the system knows them. */
  userName: v.fallback(v.optional(v.string()), undefined),
  /** Numbers and dates are written as in this region, a BCP 47 tag; without it, as in the system's. */
  region: v.fallback(v.optional(v.string()), undefined),
  /** The language of functions in workbooks; English without it. */
  formulaLanguage: v.fallback(v.optional(v.string()), undefined),
  /** Lengths are shown and typed in this unit; without it, in the region's. */
  lengthUnit: v.fallback(v.optional(v.picklist(['cm', 'in'])), undefined),
  /** Misspelt words have a line while the person writes. */
  marksMistakes: v.fallback(v.optional(v.boolean(), true), true),
  /** Fonts that documents name and the machine lacks are asked for at a service, which then knows their names. */
  fetchFonts: v.fallback(v.optional(v.boolean(), true), true),
  /** Documents with a file are saved some seconds after each change. */
  autoSave: v.fallback(v.optional(v.boolean(), false), false),
  /** What the agent's rooms keep: they read it field by field. */
  agent: v.fallback(v.optional(v.record(v.string(), v.unknown())), undefined),
  keepRunningInBackground: v.fallback(v.optional(v.boolean(), true), true),
});

export type Settings = v.InferOutput<typeof settings>;

export class SettingsFile {
  readonly #file: string;
  #settings: Settings;

  constructor(dataFolder: string) {
    this.#file = join(dataFolder, 'settings.json');
    this.#settings = v.parse(settings, readJson(this.#file));
  }

  get current(): Settings {
    return this.#settings;
  }

  /** What other versions of the application keep in the file stays there. */
  async change(change: Partial<Settings>): Promise<void> {
    this.#settings = { ...this.#settings, ...change };
    await writeAtomically(
      this.#file,
      `${JSON.stringify({ ...readJson(this.#file), ...this.#settings }, null, 2)}\n`,
    );
  }
}

function readJson(file: string): object {
  try {
    const read: unknown = JSON.parse(readFileSync(file, 'utf8'));
    return typeof read === 'object' && read !== null ? read : {};
  } catch {
    return {};
  }
}
