// A row or column that came or went is one change with the text in it: whoever decides about one decides about both.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, walkShared } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { hasTrackedMarkup, recordsIn } from '#docx/edit/review/tracked-markup.ts';
import { tableRows } from '#docx/edit/tables/grid/table-grid.ts';
import { flattenInline, paragraphText } from '#docx/edit/text/inline-items.ts';

const WAYS: Readonly<Record<string, 'came' | 'went'>> = {
  ins: 'came',
  moveTo: 'came',
  cellIns: 'came',
  del: 'went',
  moveFrom: 'went',
  cellDel: 'went',
};

const goesWith = (one: LosslessNode, other: LosslessNode): boolean =>
  WAYS[localName(one)] !== undefined &&
  WAYS[localName(one)] === WAYS[localName(other)] &&
  attribute(one, 'author') === attribute(other, 'author');

/** What tells that a row or cell came or went: both, where one person put it in and another one deleted it. */
function ownRecords(part: LosslessNode): readonly LosslessNode[] {
  const properties = first(part, hasLocalName(part, 'tr') ? 'trPr' : 'tcPr');
  if (!properties) return [];
  return elements(properties).filter(each => anyLocalName(each, ['ins', 'del', 'cellIns', 'cellDel']));
}

const isPart = (node: LosslessNode) => anyLocalName(node, ['tr', 'tc']);

/** Of a column, all cells that one edit reached; a row stands alone. */
function partsWith(table: LosslessNode, part: LosslessNode, record: LosslessNode): readonly LosslessNode[] {
  if (hasLocalName(part, 'tr')) return [part];
  const date = attribute(record, 'date');
  return walkShared(table, 'tc').filter(cell => {
    const isOfEdit = (own: LosslessNode) => goesWith(own, record) && attribute(own, 'date') === date;
    return cell === part || (date !== undefined && ownRecords(cell).some(isOfEdit));
  });
}

/** The records of all rows and columns of which one is among these, with those of the text in them. */
export function withWholeParts(
  body: LosslessNode,
  records: readonly LosslessNode[],
): readonly LosslessNode[] {
  const all = new Set(records);
  for (const table of walkShared(body, 'tbl')) {
    if (!hasTrackedMarkup(table)) continue;
    for (const part of [...walkShared(table, 'tr'), ...walkShared(table, 'tc')]) {
      for (const own of ownRecords(part)) {
        const isOfPart = (each: LosslessNode) => goesWith(each, own);
        if (!recordsIn(part).some(each => all.has(each) && isOfPart(each))) continue;
        for (const each of partsWith(table, part, own))
          for (const record of recordsIn(each).filter(isOfPart)) all.add(record);
      }
    }
  }
  return all.size === records.length ? records : [...all];
}

/**
 * Whoever rejects a new table rejects the paragraph's end in front of it that came with it, and the other way round: the
 * halves of the text can't run together around the table. So it is with the line that a cell needs below the table.
 */
export function withPartedText(
  body: LosslessNode,
  records: readonly LosslessNode[],
): readonly LosslessNode[] {
  const all = new Set(records);
  const visit = (holder: LosslessNode) => {
    const blocks = elements(holder);
    for (const [at, block] of blocks.entries()) {
      if (hasLocalName(block, 'p') || !hasTrackedMarkup(block)) continue;
      visit(block);
      if (!hasLocalName(block, 'tbl')) continue;
      const rows = tableRows(block).map(row => ownRecords(row)[0]);
      for (const end of [newEnd(partedAbove(blocks[at - 1])), newEnd(lastLine(blocks.slice(at + 1)))]) {
        if (!end) continue;
        const cameWithIt = (each: LosslessNode | undefined) =>
          each !== undefined && goesWith(each, end) && attribute(each, 'date') === attribute(end, 'date');
        if (!rows.every(cameWithIt) || !(all.has(end) || rows.every(each => all.has(each!)))) continue;
        for (const each of [end, ...recordsIn(block).filter(cameWithIt)]) all.add(each);
      }
    }
  };
  visit(body);
  return all.size === records.length ? records : [...all];
}

/** A paragraph above a table that holds older text: one that is wholly new came and goes by itself. */
const partedAbove = (block: LosslessNode | undefined): LosslessNode | undefined =>
  block &&
  (paragraphText(block) === '' ||
    flattenInline(block).some(
      ({ text, wrappers }) => text !== '' && !wrappers.some(each => hasLocalName(each, 'ins')),
    ))
    ? block
    : undefined;

/** The empty line without which a cell can't end behind a table. */
const lastLine = ([line, ...others]: readonly LosslessNode[]): LosslessNode | undefined =>
  others.length === 0 && line && hasLocalName(line, 'p') && paragraphText(line) === '' ? line : undefined;

const newEnd = (paragraph: LosslessNode | undefined): LosslessNode | undefined =>
  first(first(first(paragraph, 'pPr'), 'rPr'), 'ins');

/** Whether a change in a paragraph is told by an earlier one of the same row or column. */
export function isToldEarlier(path: readonly LosslessNode[], record: LosslessNode): boolean {
  const paragraph = path.at(-1)!;
  return path.some((part, depth) => {
    const own = isPart(part) ? ownRecords(part).find(each => goesWith(each, record)) : undefined;
    if (!own) return false;
    const table = path.slice(0, depth).findLast(each => hasLocalName(each, 'tbl'))!;
    const first = partsWith(table, part, own)
      .flatMap(each => walkShared(each, 'p'))
      .find(each => recordsIn(each).some(inside => goesWith(inside, own)));
    return first !== undefined && first !== paragraph;
  });
}

/** Whether the text of a row or column that came or went tells of it. */
export const isToldByText = (part: LosslessNode, record: LosslessNode): boolean =>
  walkShared(part, 'p').some(paragraph => recordsIn(paragraph).some(each => goesWith(each, record)));
