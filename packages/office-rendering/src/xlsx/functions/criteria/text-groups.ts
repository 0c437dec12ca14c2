// The cells of a range by their texts, for criteria that ask for one text.
import type { Scalar } from '#xlsx/formula/values/arr.ts';

/** The cells that meet a criterion: their places in ascending order, and a test for one place. */
export interface Hits {
  readonly places: ArrayLike<number>;
  has(place: number): boolean;
}

export class TextGroups {
  readonly #numbers = new Map<string, number>();
  /** Of each cell the number of its text; -1 for other values. */
  readonly #groupOf: Int32Array;
  /** Where the places of each group begin in `#order`. */
  readonly #starts: Uint32Array;
  readonly #order: Uint32Array;

  constructor(data: readonly Scalar[]) {
    this.#groupOf = new Int32Array(data.length).fill(-1);
    const sizes: number[] = [];
    data.forEach((value, at) => {
      if (typeof value !== 'string') return;
      const key = value.toLowerCase();
      let group = this.#numbers.get(key);
      if (group === undefined) {
        group = sizes.length;
        this.#numbers.set(key, group);
        sizes.push(0);
      }
      sizes[group]++;
      this.#groupOf[at] = group;
    });
    this.#starts = new Uint32Array(sizes.length + 1);
    sizes.forEach((size, group) => {
      this.#starts[group + 1] = this.#starts[group] + size;
    });
    const next = this.#starts.slice();
    this.#order = new Uint32Array(this.#starts[sizes.length]);
    this.#groupOf.forEach((group, at) => {
      if (group >= 0) this.#order[next[group]++] = at;
    });
  }

  /** The cells that hold the text, given in small letters. */
  hits(text: string): Hits {
    const group = this.#numbers.get(text);
    if (group === undefined) return { places: [], has: () => false };
    const places = this.#order.subarray(this.#starts[group], this.#starts[group + 1]);
    return { places, has: place => this.#groupOf[place] === group };
  }
}
