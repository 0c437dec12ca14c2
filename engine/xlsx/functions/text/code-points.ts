// A text by its characters. One character may take two places in a string, as emoji do; by the rules of older workbooks
// it then counts as two.

export class CpText {
  readonly text: string;
  readonly length: number;
  /** Where each character begins, and the end; nothing when each takes one place. */
  readonly #offsets: readonly number[] | undefined;

  constructor(text: string, { wholeCharacters }: { readonly wholeCharacters: boolean }) {
    this.text = text;
    this.#offsets = wholeCharacters && /[\ud800-\udbff]/.test(text) ? offsetsOf(text) : undefined;
    this.length = this.#offsets ? this.#offsets.length - 1 : text.length;
  }

  /** The characters from `start` up to but not including `end`. */
  slice(start: number, end = this.length): string {
    return this.text.slice(this.offset(start), this.offset(end));
  }

  /** The place in the string where that character begins; its end for later ones. */
  offset(character: number): number {
    if (character >= this.length) return this.text.length;
    return this.#offsets ? this.#offsets[character] : character;
  }

  /** The number of the character that begins at that place of the string. */
  characterAt(offset: number): number {
    return this.#offsets ? this.#offsets.indexOf(offset) : offset;
  }
}

function offsetsOf(text: string): number[] {
  const offsets = [0];
  for (const character of text) offsets.push(offsets[offsets.length - 1] + character.length);
  return offsets;
}
