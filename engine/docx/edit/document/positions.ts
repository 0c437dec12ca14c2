// Carets and selections in the open story.
import type { LosslessNode } from '#core/lossless/node.ts';

/** A place between two characters: a paragraph by its index in the story, and an offset into its text. */
export interface WordPosition {
  readonly paragraph: number;
  readonly offset: number;
}

/** From where a selection was begun to where it was drawn; both are one place for a caret. */
export interface WordSelection {
  readonly anchor: WordPosition;
  readonly focus: WordPosition;
  /** The whole story, with the end of its last paragraph and what hangs on it. */
  readonly whole?: true;
}

export interface OrderedSelection {
  readonly start: WordPosition;
  readonly end: WordPosition;
}

export const isBefore = (a: WordPosition, b: WordPosition): boolean =>
  a.paragraph < b.paragraph || (a.paragraph === b.paragraph && a.offset < b.offset);

export const samePosition = (a: WordPosition, b: WordPosition): boolean =>
  a.paragraph === b.paragraph && a.offset === b.offset;

export const isCaret = ({ anchor, focus }: WordSelection): boolean => samePosition(anchor, focus);

export const caretAt = (paragraph: number, offset: number): WordSelection => {
  const place = { paragraph, offset };
  return { anchor: place, focus: place };
};

/** The selection's two ends in document order. */
export function ordered({ anchor, focus }: WordSelection): OrderedSelection {
  return isBefore(focus, anchor) ? { start: focus, end: anchor } : { start: anchor, end: focus };
}

/** A place in a story that is being edited, where paragraphs have no indexes yet. */
export interface NodePosition {
  readonly paragraph: LosslessNode;
  readonly offset: number;
}

/** What a command leaves selected; a caret where `focus` is left out. */
export interface NodeSelection {
  readonly anchor: NodePosition;
  readonly focus?: NodePosition;
}
