// Cells of other programs on a slide: as a table of their own, or in the cells of one that is there.
import type { SlideTextLine } from '#drawing/model/text.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { type CellPosition, holdsCell } from '#pptx/edit/tables/cell-area.ts';
import type { TableCellBorders } from '#pptx/edit/tables/cell-style.ts';
import type { TableInsert } from '#pptx/edit/tables/new-table.ts';
import type { CellTexts } from './copied-cells.ts';
import type { PastedLook, PastedTable } from './html-table.ts';

interface InTable {
  readonly slideIndex: number;
  readonly frameId: string;
}

/** A table without any lines or fills of its own. */
const plainStyle = '{2D5ABB26-0587-4C30-8999-92F81FD0307C}';

/** What a new table takes from the cells; `keepsLooks`: with their fills and lines in place of those of a style. */
export const settingsOf = (
  { excelCells, columnWidths, looks }: PastedTable,
  keepsLooks: boolean,
): Partial<TableInsert> => ({
  ...(excelCells && { excelCells: keepsLooks ? excelCells : adapted(excelCells, looks) }),
  ...(columnWidths && { columnWidths }),
  ...(keepsLooks && { tableStyleId: plainStyle, firstRow: false, bandRow: false }),
});

type Formats = NonNullable<TableInsert['excelCells']>;

/**
 * Letters as the slides have them, in their font, and bold also where the table's style wants it. Cells are black unless
 * somebody chose a color, and what was chosen for the cell's own fill would stand on another one: the style knows what can
 * be read on its fills. That of a first row is dark.
 */
const adapted = (cells: Formats, looks: PastedTable['looks']): Formats =>
  cells.map((row, at) =>
    row.map((format, column) => {
      if (!format || Object.keys(format).join() === 'align') return format;
      const { fontName: _, ...own } = format;
      const isForStyle = at === 0 || own.color === '000000' || looks[at]?.[column]?.fill;
      const look = { ...own, bold: own.bold || null, italic: own.italic || null };
      return isForStyle ? { ...look, color: null } : look;
    }),
  );

const smallestPt = 6;
/** Of cells without a size of their own. */
const usualPt = 18;
/** Above and below the text of a cell. */
const marginsPt = 7.2;

/** In points. */
export const usualRowHeight = 28.5;

/** Letters that leave each row as low as that, in points, where it is lower than usual; empty cells have some, too. */
export function lowEnough(cells: Formats, rowHeight: number): Formats {
  if (rowHeight >= usualRowHeight) return cells;
  const fitting = Math.floor(((rowHeight - marginsPt) / 1.2) * 2) / 2;
  const most = Math.max(fitting, smallestPt);
  return cells.map(row =>
    row.map(format =>
      (format?.sizePt ?? usualPt) > most ? { color: null, ...format, sizePt: most } : format,
    ),
  );
}

/** Merges the cells of the new table, and gives them their looks. */
export const editsOf = (
  table: PastedTable,
  { slideIndex, frameId }: InTable,
  keepsLooks: boolean,
): readonly DeckOperation[] => [
  ...table.merged.map((merge): DeckOperation => ({ type: 'table.structure', slideIndex, frameId, merge })),
  ...(keepsLooks ? cellStyles(table, { slideIndex, frameId }) : []),
];

/** One edit for each look, with all cells that have it. */
function cellStyles({ looks }: PastedTable, { slideIndex, frameId }: InTable): readonly DeckOperation[] {
  const cells = looks.flatMap((row, at) =>
    row.flatMap((look, column) => (look ? [{ look, cell: { row: at, column } }] : [])),
  );
  const alike = Map.groupBy(cells, ({ look }) => JSON.stringify(look));
  return [...alike.values()].map(same => ({
    type: 'table.cellStyle',
    slideIndex,
    frameId,
    cells: same.map(({ cell }): CellPosition => cell),
    style: styleOf(same[0]!.look),
  }));
}

const styleOf = ({ fill, borders }: PastedLook) => ({
  ...(fill && { fill: { type: 'solid', color: fill } as const }),
  ...(Object.keys(borders).length > 0 && { borders: borders as TableCellBorders }),
});

/** Paragraphs without any look of their own. */
export const linesOfText = (text: string): readonly SlideTextLine[] =>
  text.split('\n').map(line => ({ text: line, level: 0, runs: line ? [{ text: line }] : [] }));

/** What its cells say, for cells that have a look already. */
export const textsOf = ({ values, merged }: PastedTable): CellTexts =>
  values.map((row, at) =>
    row.map((text, column) => {
      const cell = { row: at, column };
      const area = merged.find(each => holdsCell(each, cell));
      const isCovered = area && (area.row !== at || area.column !== column);
      return isCovered ? null : linesOfText(text);
    }),
  );
