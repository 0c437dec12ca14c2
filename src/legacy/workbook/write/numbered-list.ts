// A list of elements that others name by their places in it; equal ones stand there once.
export class NumberedList {
  readonly #places = new Map<string, number>();

  /** The place of the element, which is added when it is new. */
  place(markup: string): number {
    const known = this.#places.get(markup);
    if (known !== undefined) return known;
    this.#places.set(markup, this.#places.size);
    return this.#places.size - 1;
  }

  /** The element that holds them all; nothing without any. */
  written(name: string): string {
    const { size } = this.#places;
    return size === 0 ? '' : `<${name} count="${size}">${[...this.#places.keys()].join('')}</${name}>`;
  }
}
