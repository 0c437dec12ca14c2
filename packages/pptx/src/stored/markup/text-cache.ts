// Remembers what was read from texts, for a bounded number of characters.

/** The results of one reader by the exact text read; what was not asked for the longest goes first. */
export class TextCache<T> {
  readonly #results = new Map<string, T>();
  readonly #read: (text: string) => T;
  readonly #maxChars: number;
  #chars = 0;

  /** Texts longer than a quarter of `maxChars` are read each time. */
  constructor(maxChars: number, read: (text: string) => T) {
    this.#maxChars = maxChars;
    this.#read = read;
  }

  /** The reader's result for a text. A reader that fails is asked again the next time. */
  get(text: string): T {
    const known = this.#results.has(text);
    const result = known ? (this.#results.get(text) as T) : this.#read(text);
    if (text.length > this.#maxChars / 4) return result;
    if (known) this.#results.delete(text);
    else this.#chars += text.length;
    this.#results.set(text, result);
    for (const oldest of this.#results.keys()) {
      if (this.#chars <= this.#maxChars) break;
      this.#results.delete(oldest);
      this.#chars -= oldest.length;
    }
    return result;
  }

  clear(): void {
    this.#results.clear();
    this.#chars = 0;
  }
}
