// The cells of a range by what they equal, for criteria that ask for one text or one number.
import type { Scalar } from '#xlsx/formula/values/arr.ts';

/** The cells that meet a criterion: their places in ascending order, and a test for one place. */
export interface Hits {
  readonly places: ArrayLike<number>;
  has(place: number): boolean;
}

/** What a criterion of equality wants: a text in small letters, or a number. */
export type EqualKey = string | number;

export class EqualCells {
  readonly #numbers = new Map<EqualKey, number>();
  /** Of each cell the number of its group; -1 for values that no such criterion finds. */
  readonly #groupOf: Int32Array;
  /** Where the places of each group begin in `#order`. */
  readonly #starts: Uint32Array;
  readonly #order: Uint32Array;

  constructor(data: readonly Scalar[], keyOf: (value: Scalar) => EqualKey | undefined) {
    this.#groupOf = new Int32Array(data.length).fill(-1);
    const sizes: number[] = [];
    data.forEach((value, at) => {
      const key = keyOf(value);
      if (key === undefined) return;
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

  hits(key: EqualKey): Hits {
    const group = this.#numbers.get(key);
    if (group === undefined) return { places: [], has: () => false };
    const places = this.#order.subarray(this.#starts[group], this.#starts[group + 1]);
    return { places, has: place => this.#groupOf[place] === group };
  }
}
