// What a story in a column without end consists of, for those who cut it.
import type { PlacedItem } from '#docx/layout/page.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { TextPlace } from '#lines/fill-line.ts';

/** `from` is where the first paragraph's text goes on that another place has begun. */
export type Stack = (blocks: readonly WordBlock[], width: number, from?: TextPlace) => StoryStack;

/** What stays together when the story is cut: a line, or a row of a table inside it. */
export interface StackPiece {
  readonly top: number;
  readonly bottom: number;
  readonly items: readonly PlacedItem[];
  /** A page may end above it. */
  readonly cutsBefore: boolean;
  /** The index of the block that it belongs to. */
  readonly block: number;
}

/** Where a piece begins that goes on with a paragraph. */
export const placeIn = ({ items: [first] }: StackPiece): TextPlace | undefined =>
  first?.kind === 'line' && !first.first ? first.line.from : undefined;

export interface StoryStack {
  readonly pieces: readonly StackPiece[];
  readonly items: readonly PlacedItem[];
  readonly height: number;
  /** How far down objects stand that the text keeps clear of. */
  readonly reach: number;
}
