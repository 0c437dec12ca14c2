// Tracked changes of tables: rows and cells that came or went, and looks that changed.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, walkShared } from '#core/lossless/find.ts';
import { anyLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { isRecord } from './tracked-markup.ts';

const propertiesOf = ['tblPr', 'tblPrEx', 'tblGrid', 'trPr', 'tcPr'];

const recordsOf = (part: LosslessNode): LosslessNode[] =>
  elements(part)
    .filter(each => anyLocalName(each, propertiesOf))
    .flatMap(each => elements(each).filter(isRecord));

const stepOf = (record: LosslessNode) => `${attribute(record, 'author')} ${attribute(record, 'date')}`;

/** Whether a paragraph is the first one of a row or cell that came or went: there a search for changes stops. */
export function beginsTableChange(
  document: WordEditingDocument,
  paragraph: number,
  isMeant: (record: LosslessNode) => boolean,
): boolean {
  if (document.blockOf(paragraph) === document.paragraph(paragraph)!.node) return false;
  const path = document.pathOf(paragraph);
  return path.some(part => {
    const record = recordsOf(part).find(each => anyLocalName(each, ['ins', 'del', 'cellIns', 'cellDel']));
    return record !== undefined && isMeant(record) && walkShared(part, 'p')[0] === path.at(-1);
  });
}

/** The records on the rows and cells around a paragraph, with all others that the same edit left in the table. */
export function tableChangesAt(document: WordEditingDocument, paragraph: number): readonly LosslessNode[] {
  const path = document.pathOf(paragraph);
  const depth = path.findLastIndex(each => anyLocalName(each, ['tbl']));
  if (depth < document.bodyPath.length) return [];
  const steps = new Set(
    path
      .slice(depth + 1)
      .flatMap(recordsOf)
      .map(stepOf),
  );
  if (steps.size === 0) return [];
  const table = path[depth]!;
  const parts = [table, ...walkShared(table, 'tr'), ...walkShared(table, 'tc')];
  // The grid's record says neither who nor when.
  const grid = first(first(table, 'tblGrid'), 'tblGridChange');
  return [...parts.flatMap(recordsOf).filter(each => steps.has(stepOf(each))), ...(grid ? [grid] : [])];
}
