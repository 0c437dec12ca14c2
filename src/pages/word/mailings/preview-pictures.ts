// Pictures that previewed letters show from files which their list names.
import { kestro } from '#bridge/kestro.ts';
import { namedPictures, type PickedPicture } from '#pages/shared/pictures/picked-pictures.ts';
import { IPC } from '#shared/channels.ts';

export class PreviewPictures {
  /** By their files; nothing for one that isn't there or isn't allowed. */
  readonly #known = new Map<string, PickedPicture | undefined>();
  readonly #missing = new Set<string>();
  #isReading = false;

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
   * letters name.
   */
  async read(docId: string, inAll: () => readonly string[]): Promise<boolean> {
    if (this.#isReading || this.#missing.size === 0) return false;
    this.#isReading = true;
    try {
      if (this.#known.size === 0) await this.#askFor(docId, inAll());
      const files = [...this.#missing].filter(file => !this.#known.has(file));
      this.#missing.clear();
      const found = await namedPictures(docId, files);
      for (const file of files) this.#known.set(file, found.get(file));
      return true;
    } finally {
      this.#isReading = false;
    }
  }

  async #askFor(docId: string, targets: readonly string[]): Promise<void> {
    const allowed = await kestro().request(IPC.namedPictures, { docId, targets });
    for (const [at, file] of targets.entries()) if (!allowed[at]) this.#known.set(file, undefined);
  }
}
