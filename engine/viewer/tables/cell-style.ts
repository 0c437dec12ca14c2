// What a table's style gives to one cell: fill, lines and text, by the parts of the style that reach the cell.
import type { Fill } from '#drawing/model/paint.ts';
import type {
  SlideTable,
  TableStyleEdge,
  TableStyleLine,
  TableStylePart,
  TableStylePartName,
} from '#pptx/deck-model/table.ts';

/** A cell's place; one that spans others covers `rowspan` rows and `colspan` columns. */
export interface CellPlace {
  readonly row: number;
  readonly column: number;
  readonly rowspan: number;
  readonly colspan: number;
  readonly rowCount: number;
  readonly columnCount: number;
}

export type CellSide = 'left' | 'right' | 'top' | 'bottom';

export interface StyledLine {
  readonly line: TableStyleLine;
  /** Of two cells that share a side, the one with the higher rank draws it. */
  readonly rank: number;
}

export interface CellStyle {
  readonly fill?: Fill;
  readonly text: NonNullable<TableStylePart['text']>;
  readonly sides: Readonly<Partial<Record<CellSide, StyledLine>>>;
}

type TableFlags = Pick<
  SlideTable,
  'firstRow' | 'lastRow' | 'firstCol' | 'lastCol' | 'bandRow' | 'bandCol' | 'tableStyle'
>;

/** The rows and columns that a part of the style covers, both ends included. */
interface Region {
  readonly name: TableStylePartName;
  readonly top: number;
  readonly bottom: number;
  readonly left: number;
  readonly right: number;
}

/** The parts that reach the cell, from the widest to the narrowest. */
function regionsOf(table: TableFlags, { row, column, rowCount, columnCount }: CellPlace): Region[] {
  const all = { top: 0, bottom: rowCount - 1, left: 0, right: columnCount - 1 };
  const ownRow = { ...all, top: row, bottom: row };
  const ownColumn = { ...all, left: column, right: column };
  const isFirstRow = table.firstRow && row === 0;
  const isLastRow = table.lastRow && row === rowCount - 1 && !isFirstRow;
  const isFirstColumn = table.firstCol && column === 0;
  const isLastColumn = table.lastCol && column === columnCount - 1 && !isFirstColumn;
  const regions: Region[] = [{ name: 'wholeTbl', ...all }];
  if (table.bandRow && !isFirstRow && !isLastRow) {
    const isOdd = (row - (table.firstRow ? 1 : 0)) % 2 !== 0;
    regions.push({ name: isOdd ? 'band2H' : 'band1H', ...ownRow });
  }
  if (table.bandCol && !isFirstColumn && !isLastColumn) {
    const isOdd = (column - (table.firstCol ? 1 : 0)) % 2 !== 0;
    regions.push({ name: isOdd ? 'band2V' : 'band1V', ...ownColumn });
  }
  if (isLastColumn) regions.push({ name: 'lastCol', ...ownColumn });
  if (isFirstColumn) regions.push({ name: 'firstCol', ...ownColumn });
  if (isLastRow) regions.push({ name: 'lastRow', ...ownRow });
  const cell = { ...ownRow, left: column, right: column };
  if (isLastRow && isLastColumn) regions.push({ name: 'seCell', ...cell });
  if (isLastRow && isFirstColumn) regions.push({ name: 'swCell', ...cell });
  if (isFirstRow) regions.push({ name: 'firstRow', ...ownRow });
  if (isFirstRow && isLastColumn) regions.push({ name: 'neCell', ...cell });
  if (isFirstRow && isFirstColumn) regions.push({ name: 'nwCell', ...cell });
  return regions;
}

/** The line of the style for each side: an outer one where the part ends, an inner one within it. */
function edgesOf(place: CellPlace, region: Region): Record<CellSide, TableStyleEdge> {
  return {
    left: place.column <= region.left ? 'left' : 'insideV',
    right: place.column + place.colspan - 1 >= region.right ? 'right' : 'insideV',
    top: place.row <= region.top ? 'top' : 'insideH',
    bottom: place.row + place.rowspan - 1 >= region.bottom ? 'bottom' : 'insideH',
  };
}

/** The look of a cell that says nothing itself. */
export function resolveTableCellStyle(table: TableFlags, place: CellPlace): CellStyle {
  const parts = table.tableStyle?.parts;
  let fill: Fill | undefined = table.tableStyle?.background;
  let text: CellStyle['text'] = {};
  const sides: Partial<Record<CellSide, StyledLine>> = {};
  regionsOf(table, place).forEach((region, rank) => {
    const part = parts?.[region.name];
    if (!part) return;
    fill = part.fill ?? fill;
    text = { ...text, ...part.text };
    for (const [side, edge] of Object.entries(edgesOf(place, region)) as [CellSide, TableStyleEdge][]) {
      const line = part.borders?.[edge];
      if (line) sides[side] = { line, rank };
    }
  });
  return { ...(fill && { fill }), text, sides };
}
