// Reviewers who make two paragraphs of one change no word of it. Where only one copy has them parted, so has the other
// one before they are combined: the halves are compared each with its own.

import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { recordKey, recordKeys } from '#docx/compare/paragraphs/compared-paragraph.ts';
import { ObjectSigns } from '#docx/compare/paragraphs/object-signs.ts';
import { ComparedSide } from '#docx/compare/side.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { hasTrackedMarkup } from '#docx/edit/review/tracked-markup.ts';
import { runCommand } from '#docx/edit/session/run-command.ts';
import { stampOf } from '#docx/edit/text/mark-revisions.ts';
import { newParagraph } from '#docx/edit/typing/new-paragraph.ts';

interface PartedText {
  /** What the paragraph said before anybody changed it. */
  readonly text: string;
  /** Where it was parted, and the record of the new end. */
  readonly ends: readonly { readonly at: number; readonly record: LosslessNode }[];
}

/** The document with its paragraphs parted where reviewers of the other copy did that, under their names. */
export function partedAs(document: WordEditingDocument, other: WordEditingDocument): WordEditingDocument {
  if (newEnds(other).isSubsetOf(newEnds(document))) return document;
  // Beside a word that both copies had by then, only the text with it says where.
  const shared = textRecords(document).intersection(textRecords(other));
  const parted = partedBy(document, other, shared);
  return shared.size === 0 ? parted : partedBy(parted, other, new Set());
}

function partedBy(
  document: WordEditingDocument,
  other: WordEditingDocument,
  shared: ReadonlySet<string>,
): WordEditingDocument {
  // Ends that both copies have part the text for both.
  const [here, there] = [newEnds(document), newEnds(other)];
  if (there.isSubsetOf(here)) return document;
  const parted = partedTexts(new ComparedSide(other, new ObjectSigns()), here, shared);
  if (parted.length === 0) return document;
  const side = new ComparedSide(document, new ObjectSigns());
  const texts = document.paragraphs.map(({ node }) =>
    newEnd(node, there) ? undefined : side.read(node, 'base', shared).text,
  );
  const found: { paragraph: number; offset: number; record: LosslessNode }[] = [];
  let from = 0;
  for (const { text, ends } of parted) {
    const paragraph = texts.indexOf(text, from);
    if (paragraph < 0) continue;
    from = paragraph + 1;
    const { node } = document.paragraph(paragraph)!;
    for (const { at, record } of ends)
      found.push({ paragraph, offset: offsetIn(side, node, at, shared), record });
  }
  // From the last one up, so that the others keep their places.
  return found.reduceRight(
    (left, { paragraph, offset, record }) =>
      runCommand(left, caretAt(paragraph, offset), newParagraph, stampOf(record)).document,
    document,
  );
}

function partedTexts(
  side: ComparedSide,
  known: ReadonlySet<string>,
  shared: ReadonlySet<string>,
): readonly PartedText[] {
  const { document } = side;
  const parted: PartedText[] = [];
  let text = '';
  let ends: { readonly at: number; readonly record: LosslessNode }[] = [];
  for (const [at, { node }] of document.paragraphs.entries()) {
    const own = side.read(node, 'base', shared).text;
    const record = newEnd(node, known);
    // Only words on both sides make halves: all else is a new paragraph.
    if (own === '' && text !== '' && record) continue;
    text += own;
    if (record && own !== '' && document.parentOf(at + 1) === document.parentOf(at)) {
      ends.push({ at: text.length, record });
      continue;
    }
    if (own !== '' && ends.length > 0) parted.push({ text, ends });
    text = '';
    ends = [];
  }
  return parted;
}

export function newEnd(paragraph: LosslessNode, known?: ReadonlySet<string>): LosslessNode | undefined {
  const mark = first(first(paragraph, 'pPr'), 'rPr');
  const record = mark && elements(mark).find(each => hasLocalName(each, 'ins'));
  return record && known?.has(recordKey(record)) ? undefined : record;
}

const textRecords = (document: WordEditingDocument): ReadonlySet<string> => {
  const side = new ComparedSide(document, new ObjectSigns());
  return new Set(
    document.paragraphs.flatMap(({ node }) =>
      hasTrackedMarkup(node) ? [...recordKeys(side.compared(node))] : [],
    ),
  );
};

const newEnds = ({ paragraphs }: WordEditingDocument): ReadonlySet<string> =>
  new Set(
    paragraphs.flatMap(({ node }) => {
      const record = newEnd(node);
      return record ? [recordKey(record)] : [];
    }),
  );

/** The place of a caret for one in the text as it was. */
export function offsetIn(
  side: ComparedSide,
  paragraph: LosslessNode,
  at: number,
  shared: ReadonlySet<string>,
): number {
  const { items } = side.read(paragraph, 'base', shared);
  const item = items.find(({ from, to }) => from < to && at <= to);
  return item ? item.item.start + at - item.from : 0;
}
