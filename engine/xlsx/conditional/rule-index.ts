// Which rules cover a cell: a sheet may have one for each of its rows.
import { RectangleIndex } from '#xlsx/calculation/readers/rectangle-index.ts';
import type { Rule } from './read-rules.ts';

export class RuleIndex {
  readonly #rules: readonly Rule[];
  /** The rules by their place in the list. */
  readonly #places = new RectangleIndex<number>();

  constructor(rules: readonly Rule[]) {
    this.#rules = rules;
    rules.forEach(({ ranges }, place) => {
      for (const range of ranges) this.#places.add({ ...range, item: place });
    });
  }

  /** In the order of the list. */
  at(row: number, column: number): readonly Rule[] {
    const found = new Set<number>();
    this.#places.search(row, column, row, column, ({ item }) => found.add(item));
    return [...found].sort((one, other) => one - other).map(place => this.#rules[place]);
  }
}
