// The fields of each paragraph with their codes read: captions, marks and references are found among them.
import { rememberedOnceFrozen } from '#core/lists/remembered.ts';
import { first, walkShared } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { codePieces } from '#docx/edit/references/fields/code-pieces.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { fieldParts } from '#docx/read/fields/field-code.ts';
import { flatCode } from '#docx/read/fields/values/flat-code.ts';

export interface ListedField {
  /** In capitals. */
  readonly name: string;
  readonly args: readonly string[];
  readonly start: number;
  readonly end: number;
  readonly text: string;
}

const listedFields = rememberedOnceFrozen((paragraph: LosslessNode): readonly ListedField[] =>
  positioned(flattenInline(paragraph)).flatMap((item): ListedField[] => {
    const pieces = codePieces(item);
    if (!pieces) return [];
    const { start, end, text } = item;
    return [{ ...fieldParts(flatCode(pieces, ({ result }) => result)), start, end, text }];
  }),
);
const none: readonly never[] = [];

/** Those that begin and end in the paragraph; the same list for a paragraph that can't change. */
export function fieldsIn(paragraph: LosslessNode): readonly ListedField[] {
  if (walkShared(paragraph, 'fldChar').length === 0 && walkShared(paragraph, 'fldSimple').length === 0)
    return none;
  return listedFields(paragraph);
}

/** The paragraphs of the text boxes that stand at a paragraph; their version for older programs isn't read. */
export function boxedParagraphs(paragraph: LosslessNode): readonly LosslessNode[] {
  const boxes = walkShared(paragraph, 'txbxContent');
  if (boxes.length === 0) return none;
  const older = new Set(
    walkShared(paragraph, 'AlternateContent').flatMap(each => {
      const fallback = first(each, 'Fallback');
      return fallback ? walkShared(fallback, 'txbxContent') : [];
    }),
  );
  return boxes.filter(box => !older.has(box)).flatMap(box => walkShared(box, 'p'));
}
