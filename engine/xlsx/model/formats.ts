// The cell formats of a workbook: those of its stylesheet, followed by those that edits have made since.
import type { CellStyle, StylePatch } from './style.ts';

/** How an edit made a format: the saved file gets the stored format `base` with `patch` applied. */
export interface MadeFormat {
  readonly base: number;
  readonly patch: StylePatch;
}

/**
 * Cells name their format by its index here. Formats are only ever added, so all versions of a workbook share one
 * list. An index below `storedCount` is that of the stylesheet's `cellXfs`.
 */
export class Formats {
  readonly storedCount: number;
  readonly #styles: CellStyle[];
  readonly #made: MadeFormat[] = [];
  readonly #indexes = new Map<string, number>();

  /** `stored` holds the resolved entries of the stylesheet's `cellXfs`, at least one. */
  constructor(stored: readonly CellStyle[]) {
    this.#styles = [...stored];
    this.storedCount = stored.length;
  }

  get count(): number {
    return this.#styles.length;
  }

  /** The format at the index; the first one where a file names an index that it doesn't have. */
  style(index: number): CellStyle {
    return this.#styles[index] ?? this.#styles[0];
  }

  /** How the format was made; nothing for a stored one. */
  madeFrom(index: number): MadeFormat | undefined {
    return this.#made[index - this.storedCount];
  }

  /** The index of the stored format `base` with `patch` applied; `resolve` makes the format when it is new. */
  add(base: number, patch: StylePatch, resolve: () => CellStyle): number {
    const key = keyOf(base, patch);
    const known = this.#indexes.get(key);
    if (known !== undefined) return known;
    const index = this.#push({ base, patch }, resolve());
    this.#indexes.set(key, index);
    return index;
  }

  #push(made: MadeFormat, style: CellStyle): number {
    this.#made.push(made);
    return this.#styles.push(style) - 1;
  }

  /**
   * The same formats by the same indexes, where the stylesheet has come to say something else of its own. `change` gives
   * what edits say from then on.
   */
  resolvedAnew(
    stored: readonly CellStyle[],
    patched: (base: CellStyle, patch: StylePatch) => CellStyle,
    change: (patch: StylePatch) => StylePatch = patch => patch,
  ): Formats {
    const anew = new Formats(stored);
    for (const { base, patch: before } of this.#made) {
      const patch = change(before);
      const index = anew.#push({ base, patch }, patched(anew.style(base), patch));
      anew.#indexes.set(keyOf(base, patch), index);
    }
    return anew;
  }
}

const keyOf = (base: number, patch: StylePatch) => `${base}\0${JSON.stringify(patch)}`;
