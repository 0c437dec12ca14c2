// One table becomes two, with an empty line or a page break between them.
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { cellsToChange, paragraphsBelow, tableAt } from '#docx/edit/tables/grid/table-at.ts';
import { tableGrid, tableRows } from '#docx/edit/tables/grid/table-grid.ts';
import { passMergesOn } from '#docx/edit/tables/grid/vertical-merges.ts';

/** Whether a page can end above the caret's row: within cells of other tables none does. */
export function isInOuterTable(document: WordEditingDocument, paragraph: number): boolean {
  const path = tableAt(document, paragraph)?.path;
  // The path leads down to the table, so a cell on it means that the table is nested in another
  // one.
  return path !== undefined && !path.some(each => hasLocalName(each, 'tc'));
}

/** The caret's row and those below it become a table of their own. */
export const splitTable =
  (nextPage = false): WordCommand =>
  edit => {
    const selected = cellsToChange(edit.document, edit.selection);
    if (!selected) return undefined;
    const { prefix } = edit;
    const { path, range } = selected;
    const holder = edit.open(path.slice(0, -1));
    const table = edit.own(path);
    // Sought with the writable copy, which stands in the holder in place of the stored table.
    const at = holder.children.indexOf(table);
    const pageBreak = create(`${prefix}:br`, { [`${prefix}:type`]: 'page' });
    const line = create(`${prefix}:p`, {}, nextPage ? [create(`${prefix}:r`, {}, [pageBreak])] : undefined);
    const rows = tableRows(table);
    // Rows are moved and not cloned, so this paragraph is still the right node for the caret after
    // the split.
    const [next] = paragraphsBelow(rows[range.rowStart]!);
    const caret = { anchor: { paragraph: nextPage ? next! : line, offset: 0 } };
    // Nothing stands above the first row to split off, so the line goes in front of the whole
    // table.
    if (range.rowStart === 0) {
      holder.children.splice(at, 0, line);
      return caret;
    }
    // The rows above the cut count as gone for those below, so that a merge crossing the cut is
    // carried on in the lower table. This needs the grid of the undivided table.
    passMergesOn(tableGrid(table), new Set(rows.slice(0, range.rowStart)), prefix);
    const head = elements(table)
      .filter(each => /^(?:tblPr|tblGrid)$/.test(localName(each)))
      .map(cloneTree);
    // A row may sit inside a wrapper; then the child that holds it moves as a whole. With tblPr,
    // tblGrid and three rows, a caret in row 1 gives 3: the lower table gets copies of the first
    // two and the last two rows.
    const first = table.children.findIndex(each => holds(each, rows[range.rowStart]!));
    const below = create(table.name, {}, [...head, ...table.children.slice(first)]);
    table.children = table.children.slice(0, first);
    // The line also keeps the tables apart: Word shows two adjoining ones as a single table.
    holder.children.splice(at + 1, 0, line, below);
    return caret;
  };

/**
 * Compares by identity and searches at any depth; text children can't hold a row.
 */
const holds = (node: LosslessNode | string, sought: LosslessNode): boolean =>
  typeof node !== 'string' && (node === sought || elements(node).some(each => holds(each, sought)));
