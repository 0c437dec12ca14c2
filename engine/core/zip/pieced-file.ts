// The content of a document's file, which shares its large parts with the content before it: a save holds photos once.
import {
  type FileWithGaps,
  filePieces,
  fileWithGaps,
  type Gap,
  type PartialFile,
  putTogether,
} from './distant-data.ts';

/** As it was read, or as a save put it together. Neither is ever changed. */
export type FileContent = Uint8Array | PiecedFile;

export class PiecedFile {
  readonly length: number;
  /** End to end. */
  readonly pieces: readonly Uint8Array[];
  /** What it shares with the content that it was made from, by its places in the file. */
  readonly apart: ReadonlyMap<number, Uint8Array>;
  readonly #file: PartialFile;
  /** How much lies apart before each gap, and in all. */
  readonly #before: readonly number[];

  /** Fails when the parts don't fit together. */
  constructor(file: PartialFile, dataOf: (gap: Gap) => Uint8Array) {
    const apart = new Map(file.gaps.map(gap => [gap.at, dataOf(gap)]));
    this.length = file.length;
    this.pieces = filePieces(file, gap => apart.get(gap.at)!);
    this.apart = apart;
    this.#file = file;
    let before = 0;
    this.#before = [0, ...file.gaps.map(gap => (before += gap.length))];
  }

  /** All else, end to end. */
  get rest(): Uint8Array {
    return this.#file.rest;
  }

  /** Where something lies there that has this place in the file. */
  placeInRest(at: number): number {
    const { gaps } = this.#file;
    let [low, high] = [0, gaps.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (gaps[middle]!.at < at) low = middle + 1;
      else high = middle;
    }
    return at - this.#before[low]!;
  }

  /** For who changes it: what lies apart isn't copied. */
  withGaps(): FileWithGaps {
    return fileWithGaps(this.#file, gap => this.apart.get(gap.at)!);
  }

  /** A copy. */
  whole(): Uint8Array {
    return putTogether(this.#file, gap => this.apart.get(gap.at));
  }
}

/** The content of a file of which only this was sent. */
export const fileContent = (file: PartialFile, dataOf: (gap: Gap) => Uint8Array): FileContent =>
  file.gaps.length > 0 ? new PiecedFile(file, dataOf) : file.rest;

export const piecesOf = (content: FileContent): readonly Uint8Array[] =>
  content instanceof PiecedFile ? content.pieces : [content];

/** In one piece, for who can't do with less: that takes as much memory again. */
export const wholeOf = (content: FileContent): Uint8Array =>
  content instanceof PiecedFile ? content.whole() : content;

export const gappedFile = (content: FileContent): FileWithGaps =>
  content instanceof PiecedFile ? content.withGaps() : { bytes: content, gaps: new Map() };

/** How much memory is held by this content, and not by the other one. */
export function memoryBeside(content: FileContent, other: FileContent): number {
  const held = new Set(piecesOf(other).map(({ buffer }) => buffer));
  const own = new Set(piecesOf(content).map(({ buffer }) => buffer)).difference(held);
  return Array.from(own).reduce((sum, { byteLength }) => sum + byteLength, 0);
}
