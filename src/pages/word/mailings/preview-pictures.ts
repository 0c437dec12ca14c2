// Pictures that previewed letters show from files which their list names.
import { kestro } from '#bridge/kestro.ts';
import { namedPictures, type PickedPicture } from '#pages/shared/pictures/picked-pictures.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';

export const missingPictures = (count: number, all: number): string =>
  tr('{count} of {all} pictures are missing.', { count, all });

export class PreviewPictures {
  readonly #view: WordEditor;
  /** By their files; nothing for one that isn't there or isn't allowed. */
  readonly #known = new Map<string, PickedPicture | undefined>();
  readonly #missing = new Set<string>();
  #isReading = false;

  constructor(view: WordEditor) {
    this.#view = view;
  }

  /** What isn't known yet is there after the next `read`. */
  readonly of = (file: string): PickedPicture | undefined => {
    if (!this.#known.has(file)) this.#missing.add(file);
    return this.#known.get(file);
  };

  forget(): void {
    this.#known.clear();
  }

  /**
   * Reads those that were asked for, and answers whether there were any. The person is asked once, for the files that all
   * letters name, and told how many are missing.
   */
  async read(inAll: () => readonly string[]): Promise<boolean> {
    if (this.#isReading || this.#missing.size === 0) return false;
    this.#isReading = true;
    try {
      if (this.#known.size === 0) await this.#askFor(inAll());
      const files = [...this.#missing].filter(file => !this.#known.has(file));
      this.#missing.clear();
      const found = await namedPictures(this.#view.docId, files);
      for (const file of files) this.#known.set(file, found.get(file));
      return true;
    } finally {
      this.#isReading = false;
    }
  }

  async #askFor(targets: readonly string[]): Promise<void> {
    const { docId, host } = this.#view;
    const allowed = await kestro().request(IPC.namedPictures, { docId, targets });
    const missing = targets.filter((_, at) => !allowed[at]);
    for (const file of missing) this.#known.set(file, undefined);
    if (missing.length > 0) host.notify(missingPictures(missing.length, targets.length));
  }
}
