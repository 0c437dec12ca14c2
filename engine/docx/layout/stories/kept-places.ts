// Paragraphs of a long story that stand where they stood before: a letter in a cell or a text box seldom moves them.
import type { PlacedItem } from '#docx/layout/page.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { LineGrid } from '#docx/model/section.ts';
import type { StackPiece } from './story-pieces.ts';

/** All that decides where the lines of a paragraph without drawings stand. */
export interface PlaceAround {
  readonly y: number;
  readonly width: number;
  readonly block: number;
  readonly previous: WordBlock | undefined;
  readonly next: WordBlock | undefined;
  readonly grid: LineGrid | undefined;
}

export interface StoodParagraph {
  readonly pieces: readonly StackPiece[];
  readonly items: readonly PlacedItem[];
  /** Where the next block begins. */
  readonly bottom: number;
}

export class KeptPlaces {
  readonly #known = new WeakMap<
    WordParagraph,
    { readonly around: PlaceAround; readonly stood: StoodParagraph }
  >();

  find(paragraph: WordParagraph, around: PlaceAround): StoodParagraph | undefined {
    const known = this.#known.get(paragraph);
    return known && isSame(known.around, around) ? known.stood : undefined;
  }

  keep(paragraph: WordParagraph, around: PlaceAround, stood: StoodParagraph): void {
    const { y, width, block, previous, next, grid } = around;
    this.#known.set(paragraph, { around: { y, width, block, previous, next, grid }, stood });
  }
}

const isSame = (one: PlaceAround, other: PlaceAround): boolean =>
  one.y === other.y &&
  one.width === other.width &&
  one.block === other.block &&
  one.previous === other.previous &&
  one.next === other.next &&
  one.grid === other.grid;
