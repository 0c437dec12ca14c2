// The tokens of a part's bytes, whose text is decoded as the scanner gets to it. A long text that is decoded as a whole,
// or only put together from its pieces, holds up the thread that shows the document for more than a frame.
import { inSlices, type SliceOptions } from '#core/bytes/slices.ts';
import { XmlTokens } from './tokens.ts';

const pieceBytes = 32 * 1024;

export class DecodedTokens {
  readonly tokens = new XmlTokens('');
  readonly #bytes: Uint8Array;
  readonly #decoder = new TextDecoder();
  #decodedBytes = 0;
  #decodedUnits = 0;

  constructor(bytes: Uint8Array) {
    this.#bytes = bytes;
  }

  /** Hands every token's kind to `take`, in slices that leave the event loop its turns. */
  async handAll(take: (kind: number) => void, options: SliceOptions = {}): Promise<void> {
    await inSlices(most => {
      for (let left = most; left > 0; left--) {
        const kind = this.#next();
        if (!kind) return false;
        take(kind);
      }
      return true;
    }, options);
  }

  /** Whether the text up to here is ASCII, so that its offsets are those of its bytes. */
  isAscii(): boolean {
    return this.#decodedUnits === this.#decodedBytes;
  }

  #next(): number {
    const { tokens } = this;
    for (;;) {
      const kind = tokens.next();
      // What reaches the end of the text may go on in the next piece.
      if (tokens.end < tokens.text.length || this.#decodedBytes === this.#bytes.length) return kind;
      tokens.extend(this.#nextPiece(tokens.end - tokens.start));
    }
  }

  /** Pieces are as long as the token that needs them: a very long one is looked through a few times only. */
  #nextPiece(tokenLength: number): string {
    const from = this.#decodedBytes;
    const piece = this.#bytes.subarray(from, from + Math.max(pieceBytes, tokenLength));
    this.#decodedBytes += piece.length;
    const text = this.#decoder.decode(piece, { stream: this.#decodedBytes < this.#bytes.length });
    this.#decodedUnits += text.length;
    return text;
  }
}
