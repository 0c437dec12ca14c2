// Rows that are selected together with text beside their table go with it: nobody wants them back empty.
import { remove } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { OrderedSelection } from '#docx/edit/document/positions.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { tableGrid, tableRows } from '#docx/edit/tables/grid/table-grid.ts';
import { passMergesOn } from '#docx/edit/tables/grid/vertical-merges.ts';
import { isOwnInsertion, markDeleted } from '#docx/edit/tables/tracking/tracked-parts.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';

/**
 * Takes out the rows with which a range begins or ends while its other end stands outside of their table. Answers what is
 * left of it, the text outside; the range itself where nothing was taken, as where no paragraph stands beside the table.
 */
export function withoutRowsAtEnds(edit: WordEdit, range: OrderedSelection): OrderedSelection {
  const { start, end } = range;
  const { paragraphs } = edit.document;
  const [from, to] = [start, end].map(({ paragraph }) => edit.document.pathOf(paragraph));
  const depth = from!.findIndex((node, at) => node !== to![at]);
  const holder = from!.slice(0, depth);
  if (depth < 1 || anyLocalName(holder.at(-1)!, ['tbl', 'tr'])) return range;
  const blocks = elements(holder.at(-1)!);
  const [first, last] = [blocks.indexOf(from![depth]!), blocks.indexOf(to![depth]!)];
  const [begins, ends] = [first, last].map(at => hasLocalName(blocks[at]!, 'tbl'));
  if (!begins && !ends) return range;
  const indexOf = (block: LosslessNode | undefined) => paragraphs.findIndex(({ node }) => node === block);
  const below = begins ? indexOf(blocks[first + 1]) : start.paragraph;
  const above = ends ? indexOf(blocks[last - 1]) : end.paragraph;
  if (below < 0 || above < below) return range;
  const rowOf = (path: TreePath) => tableRows(path[depth]!).indexOf(path[depth + 1]!);
  if (begins) takeRows(edit, [...holder, blocks[first]!], rowOf(from!), Number.POSITIVE_INFINITY);
  if (ends) takeRows(edit, [...holder, blocks[last]!], 0, rowOf(to!));
  return {
    start: begins ? { paragraph: below, offset: 0 } : start,
    end: ends ? { paragraph: above, offset: paragraphs[above]!.text.length } : end,
  };
}

/** Tracked, they stay and are marked, except those that the reviewer had put in. */
function takeRows(edit: WordEdit, path: TreePath, from: number, to: number): void {
  const { track, prefix } = edit;
  const table = edit.own(path);
  const rows = tableRows(table).slice(Math.max(0, from), to + 1);
  const gone = new Set(track ? rows.filter(row => isOwnInsertion(row, track)) : rows);
  if (track) for (const row of rows) if (!gone.has(row)) markDeleted(edit, row, track);
  passMergesOn(tableGrid(table), gone, prefix);
  table.children = table.children.filter(each => !gone.has(each as LosslessNode));
  if (tableRows(table).length === 0) remove(edit.open(path.slice(0, -1)), table);
}
