// The texts that the cells of a workbook share.
import type { TextRun } from './cell.ts';

/** A text: plain, or with the parts that have fonts of their own. */
export type StoredText = string | { readonly text: string; readonly richText: readonly TextRun[] };

/**
 * Packed cells name their text by its index here. Texts are only ever added, so all versions of a workbook share one
 * list. An index below `storedCount` is that of the file's shared strings.
 */
export class Texts {
  readonly storedCount: number;
  readonly #texts: StoredText[];
  readonly #added = new Map<string, number>();

  constructor(stored: readonly StoredText[] = []) {
    this.#texts = [...stored];
    this.storedCount = stored.length;
  }

  get(index: number): StoredText {
    return this.#texts[index] ?? '';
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
