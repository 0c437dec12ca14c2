// Tracked changes of tables: rows and cells that came or went, and looks that changed.
import { remembered } from '#core/lists/remembered.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, walkShared } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { firstOfEach, isBy, type Reviewers } from '#docx/edit/review/changed-items.ts';
import { hasTrackedMarkup, isRecord } from '#docx/edit/review/tracked-markup.ts';
import { withLater } from '#docx/edit/text/look-records.ts';
import { isToldByText } from './whole-parts.ts';

const propertiesOf = ['tblPr', 'tblPrEx', 'tblGrid', 'trPr', 'tcPr'];

const recordsOf = (part: LosslessNode): LosslessNode[] =>
  elements(part)
    .filter(each => anyLocalName(each, propertiesOf))
    .flatMap(each => elements(each).filter(isRecord).flatMap(withLater));

/** Whether a record tells how a table, a row or a cell looked before. */
const isTableLook = (record: LosslessNode): boolean => /Pr(?:Ex)?Change$/.test(record.name);

const stepOf = (record: LosslessNode) => `${attribute(record, 'author')} ${attribute(record, 'date')}`;

const partsOf = (table: LosslessNode) => [table, ...walkShared(table, 'tr'), ...walkShared(table, 'tc')];

/**
 * The records at which a search for changes stops with a paragraph that is the first one of a row or cell that came or went,
 * or of what an edit of the table's look reached: one of each person.
 */
export function tableChangesFrom(
  document: WordEditingDocument,
  paragraph: number,
  reviewers: Reviewers,
): readonly LosslessNode[] {
  const block = document.blockOf(paragraph);
  const { node } = document.paragraph(paragraph)!;
  if (block === node || !hasTrackedMarkup(block)) return [];
  const path = document.pathOf(paragraph);
  const begins = (part: LosslessNode) => walkShared(part, 'p')[0] === node;
  const parts = path.flatMap(part =>
    recordsOf(part)
      .filter(each => anyLocalName(each, ['ins', 'del', 'cellIns', 'cellDel']) && !isToldByText(part, each))
      .map(record => ({ part, record })),
  );
  const table = path.findLast(each => hasLocalName(each, 'tbl'));
  const found = [...parts, ...(table ? firstLooks(table) : [])];
  return firstOfEach(
    found.filter(({ part, record }) => isBy(record, reviewers) && begins(part)).map(({ record }) => record),
  );
}

interface ChangedLook {
  readonly part: LosslessNode;
  readonly record: LosslessNode;
}

/** Of each edit of a table's look, the first part that it reached. */
const firstLooks = remembered((table: LosslessNode): readonly ChangedLook[] => {
  const firsts = new Map<string, ChangedLook>();
  for (const part of partsOf(table))
    for (const record of recordsOf(part))
      if (isTableLook(record) && !firsts.has(stepOf(record))) firsts.set(stepOf(record), { part, record });
  return [...firsts.values()];
});

/** Whether one of the changes gave a cell another width. */
function isWidened(cell: LosslessNode, meant: ReadonlySet<LosslessNode>): boolean {
  const properties = first(cell, 'tcPr');
  const record = first(properties, 'tcPrChange');
  const widthIn = (holder: LosslessNode | undefined) => attribute(first(holder, 'tcW'), 'w');
  return record !== undefined && meant.has(record) && widthIn(first(record, 'tcPr')) !== widthIn(properties);
}

/**
 * The records on the table, rows and cells around a paragraph, with all others that the same edit left in the table. Without
 * a date nobody knows what belongs together.
 */
export function tableChangesAt(
  document: WordEditingDocument,
  paragraph: number,
  reviewers: Reviewers,
): readonly LosslessNode[] {
  const path = document.pathOf(paragraph);
  const depth = path.findLastIndex(each => anyLocalName(each, ['tbl']));
  if (depth < document.bodyPath.length) return [];
  const own = path
    .slice(depth)
    .flatMap(recordsOf)
    .filter(each => !hasLocalName(each, 'tblGridChange') && isBy(each, reviewers));
  if (own.length === 0) return [];
  const table = path[depth]!;
  const steps = new Set(own.filter(each => attribute(each, 'date')).map(stepOf));
  const others = steps.size > 0 ? partsOf(table).flatMap(recordsOf) : [];
  const meant = new Set([...own, ...others.filter(each => steps.has(stepOf(each)))]);
  // The grid's record says neither who nor when: it goes with the widths of cells, or with the last of the others.
  const grid = first(first(table, 'tblGrid'), 'tblGridChange');
  const isLast = () =>
    partsOf(table)
      .flatMap(recordsOf)
      .every(each => each === grid || meant.has(each));
  return [
    ...meant,
    ...(grid && (partsOf(table).some(part => isWidened(part, meant)) || isLast()) ? [grid] : []),
  ];
}
