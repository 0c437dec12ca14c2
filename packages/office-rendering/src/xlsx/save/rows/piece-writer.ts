// Gathers what a part is made of: ranges of stored bytes and new text, each as few pieces as possible.
import type { Piece } from '#core/bytes/spliced-bytes.ts';

const encoder = new TextEncoder();
/** Longer texts are encoded one after the other. */
const longestText = 1024 * 1024;

export class PieceWriter {
  readonly #pieces: Piece[] = [];
  #texts: string[] = [];
  #length = 0;

  /** A range of stored bytes; one that follows the last range is joined to it. */
  copy(source: Uint8Array, start: number, end: number): void {
    this.#flush();
    const last = this.#pieces.at(-1);
    if (last?.source === source && last.end === start)
      this.#pieces[this.#pieces.length - 1] = { ...last, end };
    else this.#pieces.push({ source, start, end });
  }

  text(text: string): void {
    if (text === '') return;
    this.#texts.push(text);
    this.#length += text.length;
    if (this.#length > longestText) this.#flush();
  }

  finish(): readonly Piece[] {
    this.#flush();
    return this.#pieces;
  }

  #flush(): void {
    if (this.#texts.length === 0) return;
    const source = encoder.encode(this.#texts.join(''));
    this.#pieces.push({ source, start: 0, end: source.length });
    this.#texts = [];
    this.#length = 0;
  }
}
