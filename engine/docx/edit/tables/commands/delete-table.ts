// A table goes: with its text, or leaving it behind.
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { cellsToChange, paragraphsBelow, type SelectedCells } from '#docx/edit/tables/grid/table-at.ts';
import { rowCells, tableRows } from '#docx/edit/tables/grid/table-grid.ts';
import { isOwnInsertion, markDeleted } from '#docx/edit/tables/tracking/tracked-parts.ts';
import { paragraphLike, tableCommand } from './table-command.ts';

/** Tracked, all its rows are marked instead, unless the reviewer had put it in. */
export const deleteTable: WordCommand = edit => {
  const selected = cellsToChange(edit.document, edit.selection);
  if (!selected) return undefined;
  const { track } = edit;
  const goes = !track || tableRows(selected.table).every(row => isOwnInsertion(row, track));
  return goes ? replaceTable(edit, selected, []) : markRows(edit);
};

const markRows: WordCommand = tableCommand(({ edit, table }) => {
  for (const row of tableRows(table)) markDeleted(edit, row, edit.track!);
  return undefined;
});

/** What stands between cells in the text that a table becomes. */
export type CellSeparator = 'tab' | 'comma' | 'semicolon' | 'paragraph';

/** A paragraph for each row, or for each paragraph of its cells. */
export const tableToText =
  (separator: CellSeparator): WordCommand =>
  edit => {
    const selected = cellsToChange(edit.document, edit.selection);
    if (!selected) return undefined;
    const { table } = selected;
    const textOf = (row: LosslessNode) => {
      const cells = rowCells(row);
      const text =
        separator === 'paragraph' ? cells.flatMap(blocksOf) : rowText(cells, separator, edit.prefix);
      return [...text, ...elements(row).filter(isRangeMark).map(cloneTree)];
    };
    const blocks = elements(table).flatMap(each =>
      isRangeMark(each) ? [cloneTree(each)] : tableRows({ ...table, children: [each] }).flatMap(textOf),
    );
    const done = replaceTable(edit, selected, blocks);
    const last = blocks.flatMap(paragraphsBelow).at(-1);
    // The text is selected, so that it can become another table at once.
    return last && done ? { ...done, focus: { paragraph: last, offset: Number.MAX_SAFE_INTEGER } } : done;
  };

/** Bookmarks and comments may begin and end between rows, cells and paragraphs. */
const isRangeMark = ({ name }: LosslessNode): boolean => /(?:Start|End)$/.test(name);

const blocksOf = (cell: LosslessNode): LosslessNode[] =>
  elements(cell)
    .filter(each => !hasLocalName(each, 'tcPr'))
    .map(cloneTree);

/** One paragraph with the row's text, and the tables that stood in its cells below it. */
function rowText(
  cells: readonly LosslessNode[],
  separator: Exclude<CellSeparator, 'paragraph'>,
  prefix: string,
): LosslessNode[] {
  const mark = () =>
    create(`${prefix}:r`, {}, [
      separator === 'tab'
        ? create(`${prefix}:tab`)
        : create(`${prefix}:t`, {}, [separator === 'comma' ? ',' : ';']),
    ]);
  const lineBreak = () => create(`${prefix}:r`, {}, [create(`${prefix}:br`)]);
  const content = cells.flatMap((cell, at) => {
    const parts = elements(cell).flatMap(each =>
      isRangeMark(each) ? [each] : hasLocalName(each, 'tbl') ? [] : paragraphsBelow(each),
    );
    const first = parts.findIndex(each => !isRangeMark(each));
    const texts = parts.flatMap((part, index) =>
      isRangeMark(part)
        ? [cloneTree(part)]
        : [
            ...(index > first ? [lineBreak()] : []),
            ...elements(part)
              .filter(each => !hasLocalName(each, 'pPr'))
              .map(cloneTree),
          ],
    );
    return at > 0 ? [mark(), ...texts] : texts;
  });
  const nested = cells.flatMap(cell => elements(cell, 'tbl'));
  return [
    create(`${prefix}:p`, {}, content),
    ...nested.flatMap(table => tableRows(table).flatMap(row => rowText(rowCells(row), separator, prefix))),
  ];
}

/** The caret goes to what stands in the table's place, or behind it. A story never ends with a table. */
function replaceTable(
  edit: WordEdit,
  { path, table }: SelectedCells,
  blocks: readonly LosslessNode[],
): ReturnType<WordCommand> {
  const holder = edit.open(path.slice(0, -1));
  const at = holder.children.indexOf(table);
  holder.children.splice(at, 1, ...blocks);
  const behind = holder.children.slice(at).filter(each => typeof each !== 'string');
  let next = behind.flatMap(paragraphsBelow)[0];
  if (!next) {
    const before = holder.children.slice(0, at).filter(each => typeof each !== 'string');
    const isEnough = before.some(each => hasLocalName(each, 'p'));
    next = (isEnough && before.flatMap(paragraphsBelow).at(-1)) || paragraphLike(undefined, edit.prefix);
    if (!isEnough) holder.children.splice(at, 0, next);
  }
  return { anchor: { paragraph: next, offset: 0 } };
}
