// Remembers what was read from texts, for a bounded number of characters.

interface Reading<T> {
  readonly text: string;
  readonly result: T;
}

/** The results of one reader by the exact text read; what was not asked for the longest goes first. */
export class TextCache<T> {
  readonly #readings = new Map<string | number, Reading<T>>();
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
    if (text.length > this.#maxChars / 4) return this.#read(text);
    const key = keyOf(text);
    const known = this.#readings.get(key);
    const reading = known?.text === text ? known : { text, result: this.#read(text) };
    this.#forget(key);
    this.#readings.set(key, reading);
    this.#chars += text.length;
    for (const oldest of this.#readings.keys()) {
      if (this.#chars <= this.#maxChars) break;
      this.#forget(oldest);
    }
    return reading.result;
  }

  #forget(key: string | number): void {
    this.#chars -= this.#readings.get(key)?.text.length ?? 0;
    this.#readings.delete(key);
  }

  clear(): void {
    this.#readings.clear();
    this.#chars = 0;
  }
}

/**
 * Engines tell long texts in a map apart by their lengths alone, and then compare them in full: the versions of a slide,
 * which are all as long and nearly equal, take it longer than reading them. So long texts get a number of their own.
 */
function keyOf(text: string): string | number {
  if (text.length < 16_000) return text;
  let key = 0;
  for (let at = 0; at < text.length; at++) key = (Math.imul(key, 31) + text.charCodeAt(at)) | 0;
  return key;
}
