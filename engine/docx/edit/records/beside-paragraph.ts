// Where a record puts new paragraphs: behind one, or in front of one, since what comes behind the last of a table stands in its cell.
import type { ChecksOf } from '#core/checks/edit-record.ts';
import { must, optional, requireNonNegativeInteger } from '#core/checks/value-checks.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { caretAt, type WordSelection } from '#docx/edit/document/positions.ts';
import { textOf } from './record-place.ts';

/** One of both. */
export interface BesideParagraph {
  /** -1 stands for the start of the story. */
  readonly after?: number;
  readonly before?: number;
}

export const besideChecks: ChecksOf<BesideParagraph> = {
  after: optional(
    must(value => Number.isInteger(value) && Number(value) >= -1, 'must be a paragraph, or -1 for the start'),
  ),
  before: optional(requireNonNegativeInteger),
};

export const sideOf = ({ after = -1 }: BesideParagraph): 'before' | 'after' =>
  after < 0 ? 'before' : 'after';

/** Fails where none is named, or both are. */
export function placeBeside(
  { after, before }: BesideParagraph,
  document: WordEditingDocument,
): WordSelection {
  if ((after === undefined) === (before === undefined))
    throw new Error('Name the paragraph “after” which it comes, or the one “before” which it does.');
  if (after !== undefined && after >= 0) return caretAt(after, textOf(document, after).length);
  const next = before ?? 0;
  textOf(document, next);
  return caretAt(next, 0);
}
