// Texts as records of old workbooks hold them: a count, flags, then letters of 8 or 16 bits.
import { stretch, u8, u16, u32 } from '#legacy/shared/bytes.ts';
import { type BiffRecord, biffChars } from './biff-records.ts';

/** From its first letter on, a text has the font of that number. */
export interface FontRun {
  readonly at: number;
  readonly font: number;
}

export interface RichText {
  readonly text: string;
  readonly runs?: readonly FontRun[];
}

/** A text and the place behind it. */
export interface TextAt {
  readonly text: string;
  readonly end: number;
}

/** Letters with their flags in front, whose count stands elsewhere. */
export function flaggedText(data: Uint8Array, at: number, count: number): TextAt {
  const wide = (u8(data, at) & 1) === 1;
  return { text: biffChars(data, at + 1, count, wide), end: at + 1 + count * (wide ? 2 : 1) };
}

/** A text whose count has 16 bits. */
export const longText = (data: Uint8Array, at: number): TextAt => flaggedText(data, at + 2, u16(data, at));

/** A text whose count has 8 bits. */
export const shortText = (data: Uint8Array, at: number): TextAt => flaggedText(data, at + 1, u8(data, at));

/** Reads on from a record into those that continue it. */
export class ContinuedReader {
  readonly #pieces: readonly Uint8Array[];
  #piece = 0;
  #at = 0;

  constructor({ data, continues }: Pick<BiffRecord, 'data' | 'continues'>, at = 0) {
    this.#pieces = [data, ...continues];
    this.#at = at;
  }

  get isAtEnd(): boolean {
    this.#toNextPiece();
    return this.#piece >= this.#pieces.length;
  }

  bytes(length: number): Uint8Array {
    this.#toNextPiece();
    const piece = this.#pieces[this.#piece] ?? new Uint8Array();
    if (this.#at + length <= piece.length) {
      this.#at += length;
      return piece.subarray(this.#at - length, this.#at);
    }
    const joined = new Uint8Array(length);
    for (let filled = 0; filled < length; ) {
      this.#toNextPiece();
      const rest = this.#pieces[this.#piece];
      if (!rest) throw new RangeError('A record of the workbook ends too early');
      const part = rest.subarray(this.#at, this.#at + length - filled);
      joined.set(part, filled);
      filled += part.length;
      this.#at += part.length;
    }
    return joined;
  }

  skip(length: number): void {
    for (let rest = length; rest > 0 && !this.isAtEnd; ) {
      const here = Math.min(rest, this.#pieces[this.#piece]!.length - this.#at);
      this.#at += here;
      rest -= here;
    }
  }

  /** Letters that go on in another record have their size told anew there. */
  letters(count: number, isWide: boolean): string {
    let wide = isWide;
    let text = '';
    for (let rest = count; rest > 0; ) {
      const piece = this.#pieces[this.#piece];
      if (!piece) throw new RangeError('A text of the workbook ends too early');
      const size = wide ? 2 : 1;
      const here = Math.min(rest, Math.floor((piece.length - this.#at) / size));
      text += biffChars(piece, this.#at, here, wide);
      this.#at += here * size;
      rest -= here;
      if (rest === 0) break;
      this.#piece++;
      this.#at = 1;
      wide = ((this.#pieces[this.#piece]?.[0] ?? 0) & 1) === 1;
    }
    return text;
  }

  /** A text with its fonts; what is said of its pronunciation is passed over. */
  richText(): RichText {
    const head = this.bytes(3);
    const flags = u8(head, 2);
    const runCount = flags & 8 ? u16(this.bytes(2), 0) : 0;
    const extraBytes = flags & 4 ? u32(this.bytes(4), 0) : 0;
    const text = this.letters(u16(head, 0), (flags & 1) === 1);
    const runs = fontRuns(this.bytes(runCount * 4), runCount);
    this.skip(extraBytes);
    return runs.length > 0 ? { text, runs } : { text };
  }

  #toNextPiece(): void {
    while (this.#piece < this.#pieces.length && this.#at >= this.#pieces[this.#piece]!.length) {
      this.#piece++;
      this.#at = 0;
    }
  }
}

function fontRuns(data: Uint8Array, count: number): readonly FontRun[] {
  const runs = stretch(data, 0, count * 4);
  return Array.from({ length: count }, (_, index) => ({
    at: u16(runs, index * 4),
    font: u16(runs, index * 4 + 2),
  }));
}
