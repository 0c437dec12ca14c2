// The tables of contents of a story: fields that run from their first entry to their last.
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { ordered, type WordSelection } from '#docx/edit/document/positions.ts';
import { scanFields, spanInstruction } from '#docx/edit/references/fields/scan-fields.ts';
import { fieldTokens, hasSwitch } from '#docx/read/fields/field-code.ts';

export interface ContentsTable {
  readonly code: string;
  /** The paragraphs in which the field begins and ends. */
  readonly first: number;
  readonly last: number;
  /** The runs with its own marks. */
  readonly begin: LosslessNode;
  readonly separate: LosslessNode;
  readonly end: LosslessNode;
}

const known = new WeakMap<WordEditingDocument, readonly ContentsTable[]>();

export function contentsTables(document: WordEditingDocument): readonly ContentsTable[] {
  let tables = known.get(document);
  if (!tables) known.set(document, (tables = findTables(document)));
  return tables;
}

function findTables({ body, paragraphs }: WordEditingDocument): readonly ContentsTable[] {
  const scan = scanFields([body]);
  const isContents = scan.spans.filter(span => /^\s*TOC\b/i.test(spanInstruction(scan, span)));
  if (isContents.length === 0) return [];
  const indexes = new Map(paragraphs.map(({ node }, index) => [node, index]));
  return isContents.flatMap(span => {
    const { separate } = span;
    if (separate === undefined) return [];
    const [begin, middle, end] = [span.begin, separate, span.end].map(at => scan.hits[at]!);
    const [first, last] = [begin!, end!].map(hit => hit.paragraph && indexes.get(hit.paragraph));
    if (first === undefined || last === undefined) return [];
    const marks = { begin: begin!.node, separate: middle!.node, end: end!.node };
    return [{ code: spanInstruction(scan, span), first, last, ...marks }];
  });
}

/**
 * Whether the entries of a table are headings alone. Captions, marked entries and parts of a document are listed in
 * others: those keep their entries.
 */
export const listsHeadings = ({ code }: ContentsTable): boolean =>
  !['a', 'b', 'c', 'f', 'l'].some(name => hasSwitch(fieldTokens(code), name));

/** Those that a selection touches, or all where it touches none. */
export function contentsToUpdate(
  document: WordEditingDocument,
  selection: WordSelection,
): readonly ContentsTable[] {
  const touched = contentsIn(document, selection);
  return touched.length > 0 ? touched : contentsTables(document);
}

/** Those that a selection, or a caret, touches. */
export function contentsIn(
  document: WordEditingDocument,
  selection: WordSelection,
): readonly ContentsTable[] {
  const { start, end } = ordered(selection);
  return contentsTables(document).filter(
    ({ first, last }) => first <= end.paragraph && last >= start.paragraph,
  );
}
