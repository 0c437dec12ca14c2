// The generated tables of a story, such as tables of contents: fields that run from their first entry to their last.
import { remembered } from '#core/lists/remembered.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { ordered, type WordSelection } from '#docx/edit/document/positions.ts';
import { writeFieldCode } from '#docx/edit/references/fields/field-commands.ts';
import { scanFields, spanInstruction } from '#docx/edit/references/fields/scan-fields.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { flattenInline } from '#docx/edit/text/inline-items.ts';

export interface ContentsTable {
  readonly kind: 'TOC' | 'INDEX' | 'TOA' | 'BIBLIOGRAPHY';
  readonly code: string;
  /** The paragraphs in which the field begins and ends. */
  readonly first: number;
  readonly last: number;
  /** The runs with its own marks. */
  readonly begin: LosslessNode;
  readonly separate: LosslessNode;
  readonly end: LosslessNode;
}

const tableKind = /^\s*(TOC|INDEX|TOA|BIBLIOGRAPHY)\b/i;

export const contentsTables = remembered(findTables);

function findTables({ body, paragraphs }: WordEditingDocument): readonly ContentsTable[] {
  const scan = scanFields([body]);
  const isContents = scan.spans.filter(span => tableKind.test(spanInstruction(scan, span)));
  if (isContents.length === 0) return [];
  const indexes = new Map(paragraphs.map(({ node }, index) => [node, index]));
  return isContents.flatMap(span => {
    const { separate } = span;
    if (separate === undefined) return [];
    const [begin, middle, end] = [span.begin, separate, span.end].map(at => scan.hits[at]!);
    const [first, last] = [begin!, end!].map(hit => hit.paragraph && indexes.get(hit.paragraph));
    if (first === undefined || last === undefined) return [];
    const marks = { begin: begin!.node, separate: middle!.node, end: end!.node };
    const code = spanInstruction(scan, span);
    const kind = tableKind.exec(code)![1]!.toUpperCase() as ContentsTable['kind'];
    return [{ kind, code, first, last, ...marks }];
  });
}

/** Has a table list something else; its entries come with an update. */
export const setTableCode =
  ({ first, begin }: ContentsTable, code: string): WordCommand =>
  edit => {
    const { node } = edit.document.paragraph(first)!;
    const item = flattenInline(node).findIndex(({ parts }) => parts?.[0]?.node === begin);
    if (item >= 0) writeFieldCode(edit, { paragraph: first, item }, code);
    return undefined;
  };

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
