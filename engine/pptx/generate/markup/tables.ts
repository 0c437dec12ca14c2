// Tables of new slides: cells laid out on a grid, with merged ones.
import { elementXml, named } from './element.ts';
import { pointsToEmu, xfrmXml } from './lengths.ts';
import { type DrawingFillSpec, fillXml, type LineSpec, lineXml } from './paint.ts';
import type { Paragraph } from './paragraphs.ts';
import { anchors, type BodyStyle, buildTextBody, type Margin } from './text-body.ts';

export interface CellSpec {
  readonly paragraphs: readonly Paragraph[];
  readonly body?: BodyStyle;
  readonly fill?: DrawingFillSpec;
  readonly colspan?: number;
  readonly rowspan?: number;
  readonly anchor?: string;
  readonly margin?: Margin;
  readonly borders?: Partial<Readonly<Record<'left' | 'right' | 'top' | 'bottom', LineSpec>>>;
}

const partNames = ['firstRow', 'firstCol', 'lastRow', 'lastCol', 'bandRow', 'bandCol'] as const;

/** The parts that a table's style paints apart. */
export type TableParts = Partial<Readonly<Record<(typeof partNames)[number], boolean>>>;

export interface TableSpec extends TableParts {
  readonly id: number;
  readonly name?: string;
  readonly xEmu: number;
  readonly yEmu: number;
  /**
   * The number of widths sets the number of columns: cells that reach past it are cut or dropped.
   * Their sum is also the width of the frame.
   */
  readonly colWidthsEmu: readonly number[];
  /**
   * May be shorter than `rows`. A row without an entry gets `usualRowEmu`, and entries past the
   * last row are ignored.
   */
  readonly rowHeightsEmu: readonly number[];
  readonly rows: readonly (readonly CellSpec[])[];
  readonly styleId?: string;
  /** For every side of a cell that has none of its own. */
  readonly defaultBorder?: LineSpec;
}

/**
 * What one `a:tc` is written from. Only the top left slot of a span holds the cell; the slots it
 * covers are written too, marked with `hMerge` or `vMerge`. A slot with no fields is an empty
 * cell.
 */
interface GridSlot {
  readonly cell?: CellSpec;
  readonly gridSpan?: number;
  readonly rowSpan?: number;
  readonly hMerge?: 1;
  readonly vMerge?: 1;
}

/** A slot for each column of each row; a span is cut where the table ends, and so is a row. */
export function buildGrid({ rows, colWidthsEmu }: Pick<TableSpec, 'rows' | 'colWidthsEmu'>): GridSlot[][] {
  const columns = colWidthsEmu.length;
  const grid = rows.map(() => new Array<GridSlot | undefined>(columns).fill(undefined));
  // Rounds a span and keeps it between 1 and the room that is left. With 4 columns, a colspan of 3
  // that starts at column 2 has room for 2 and becomes 2; a span of 0 becomes 1.
  const spanOf = (span: number | undefined, room: number) =>
    Math.min(room, Math.max(1, Math.round(span ?? 1)));
  rows.forEach((cells, row) => {
    let column = 0;
    for (const cell of cells) {
      // Slots already taken here belong to cells from rows above that span downwards, so the next
      // cell moves right past them.
      while (column < columns && grid[row]![column]) column++;
      // The row is full, so its remaining cells are left out.
      if (column >= columns) break;
      const wide = spanOf(cell.colspan, columns - column);
      const high = spanOf(cell.rowspan, rows.length - row);
      // Marks the whole rectangle. For a cell 2 wide and 2 high, the top left slot gets the cell,
      // `gridSpan` 2 and `rowSpan` 2; the one to its right `rowSpan` 2 and `hMerge`; the one below
      // `gridSpan` 2 and `vMerge`; the last one both merge marks.
      for (let down = 0; down < high; down++)
        for (let along = 0; along < wide; along++)
          grid[row + down]![column + along] = {
            ...(down + along === 0 && { cell }),
            ...(along === 0 && wide > 1 && { gridSpan: wide }),
            ...(down === 0 && high > 1 && { rowSpan: high }),
            ...(along > 0 && { hMerge: 1 }),
            ...(down > 0 && { vMerge: 1 }),
          };
      column += wide;
    }
  });
  // Short rows are filled up with empty slots, so that each row has as many cells as `a:tblGrid`
  // has columns.
  return grid.map(row => row.map(slot => slot ?? {}));
}

/**
 * The order of the keys is the order in which the borders are written, and the schema of `a:tcPr`
 * prescribes it.
 */
const sides = { left: 'a:lnL', right: 'a:lnR', top: 'a:lnT', bottom: 'a:lnB' } as const;

/**
 * A single number counts for all four sides. A side that is not given stays undefined here,
 * whereas `resolveInsets` would put the usual inset in its place.
 */
function marginAttributes(margin: Margin | undefined) {
  if (margin === undefined) return {};
  const { left, right, top, bottom } =
    typeof margin === 'object' ? margin : { left: margin, right: margin, top: margin, bottom: margin };
  const emu = (points: number | undefined) => (points === undefined ? undefined : pointsToEmu(points));
  return { marL: emu(left), marR: emu(right), marT: emu(top), marB: emu(bottom) };
}

/**
 * Each side takes the cell's own border first, then the default one. The fill has to follow the
 * borders in the schema's sequence.
 */
export function tcPrXml(cell: Partial<CellSpec>, defaultBorder?: LineSpec): string {
  const borders = Object.entries(sides).map(([side, name]) =>
    lineXml(cell.borders?.[side as keyof typeof sides] ?? defaultBorder, name),
  );
  return elementXml(
    'a:tcPr',
    { ...marginAttributes(cell.margin), anchor: named(anchors, cell.anchor, 'place of text') },
    ...borders,
    fillXml(cell.fill),
  );
}

/**
 * Covered and empty slots have no cell, yet they get a text body and the default border as well.
 * The text body must come before `a:tcPr`.
 */
function tcXml({ cell, ...merged }: GridSlot, defaultBorder?: LineSpec): string {
  const { gridSpan, rowSpan, hMerge, vMerge } = merged;
  return elementXml(
    'a:tc',
    { gridSpan, rowSpan, hMerge, vMerge },
    buildTextBody(cell?.paragraphs ?? [], cell?.body, 'a:txBody'),
    tcPrXml(cell ?? {}, defaultBorder),
  );
}

/** The style that new tables have everywhere: a colored first row, and bands below it. */
const usualStyle = '{5C22544A-7EE6-4342-B048-85BDC9FD1C3A}';
/**
 * 29.2 points, at 12,700 EMU to the point.
 */
export const usualRowEmu = 370_840;
const tableUri = 'http://schemas.openxmlformats.org/drawingml/2006/table';

export function emitTable(spec: TableSpec): string {
  const { id, name = `Table ${id}`, colWidthsEmu, defaultBorder, styleId = usualStyle } = spec;
  // One height for each row that is written, used both for the rows and for the height of the
  // frame. Two rows with `rowHeightsEmu` of [500000] give 500,000 + 370,840 = 870,840.
  const heights = spec.rows.map((_, row) => spec.rowHeightsEmu[row] ?? usualRowEmu);
  const sum = (lengths: readonly number[]) => lengths.reduce((whole, each) => whole + each, 0);
  // A part that is false is left out just like one that is not given.
  const parts = partNames.filter(part => spec[part]).map(part => [part, 1]);
  const table = elementXml(
    'a:tbl',
    {},
    elementXml('a:tblPr', Object.fromEntries(parts), elementXml('a:tableStyleId', {}, styleId)),
    elementXml(
      'a:tblGrid',
      {},
      ...colWidthsEmu.map(width => elementXml('a:gridCol', { w: Math.round(width) })),
    ),
    ...buildGrid(spec).map((row, index) =>
      elementXml('a:tr', { h: Math.round(heights[index]!) }, ...row.map(slot => tcXml(slot, defaultBorder))),
    ),
  );
  return elementXml(
    'p:graphicFrame',
    {},
    elementXml(
      'p:nvGraphicFramePr',
      {},
      elementXml('p:cNvPr', { id, name }),
      elementXml('p:cNvGraphicFramePr', {}, elementXml('a:graphicFrameLocks', { noGrp: 1 })),
      elementXml('p:nvPr'),
    ),
    xfrmXml({ xEmu: spec.xEmu, yEmu: spec.yEmu, wEmu: sum(colWidthsEmu), hEmu: sum(heights) }, 'p:xfrm'),
    elementXml('a:graphic', {}, elementXml('a:graphicData', { uri: tableUri }, table)),
  );
}
