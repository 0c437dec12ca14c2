// The texts that the cells of a workbook share.
import type { TextRun } from './cell.ts';

/** A text: plain, or with the parts that have fonts of their own. */
export type StoredText = string | { readonly text: string; readonly richText: readonly TextRun[] };

export type Refont = (runs: readonly TextRun[]) => readonly TextRun[];

/**
 * Packed cells name their text by its index here. Texts are only ever added, so all versions of a workbook share one
 * list. An index below `storedCount` is that of the file's shared strings.
 */
export class Texts {
  readonly storedCount: number;
  readonly #texts: StoredText[];
  readonly #added: Map<string, number>;
  readonly #refont: Refont | undefined;
  readonly #refonted = new Map<number, StoredText>();

  constructor(stored: readonly StoredText[] = [], shown?: { readonly of: Texts; readonly refont: Refont }) {
    this.#texts = shown ? shown.of.#texts : [...stored];
    this.#added = shown ? shown.of.#added : new Map();
    this.storedCount = shown ? shown.of.storedCount : stored.length;
    this.#refont = shown?.refont;
  }

  /** The same texts, also those that are still to come, with other fonts where parts have their own. */
  refonted(refont: Refont): Texts {
    return new Texts([], { of: this, refont });
  }

  get(index: number): StoredText {
    const stored = this.#texts[index] ?? '';
    if (typeof stored === 'string' || !this.#refont) return stored;
    let shown = this.#refonted.get(index);
    if (!shown) this.#refonted.set(index, (shown = { ...stored, richText: this.#refont(stored.richText) }));
    return shown;
  }

  plain(index: number): string {
    const stored = this.#texts[index];
    if (stored === undefined) return '';
    return typeof stored === 'string' ? stored : stored.text;
  }

  /** The index of a plain text that isn't among the stored ones. */
  add(text: string): number {
    const known = this.#added.get(text);
    if (known !== undefined) return known;
    const index = this.#texts.push(text) - 1;
    this.#added.set(text, index);
    return index;
  }
}
