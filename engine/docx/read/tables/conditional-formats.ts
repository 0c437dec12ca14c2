// The formats that a table's style has for some of its cells: first row, bands, corners and the like.
import { attr, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { CellBorders, WordBorder } from '#docx/model/borders.ts';
import { borderNode } from './borders.ts';
import type { TableOptions } from './table-look.ts';

/** Rows and grid columns, the last ones not included. */
export interface Region {
  readonly top: number;
  readonly bottom: number;
  readonly left: number;
  readonly right: number;
}

export interface CellFormat {
  /** A table style, or one of its special formats. */
  readonly node: XmlNode;
  /** The cells that share the format. */
  readonly region: Region;
}

/** What formats depend on besides the cell's place. */
export interface FormatGrid {
  /** The table's styles, the most basic first. */
  readonly chain: readonly XmlNode[];
  readonly look: TableOptions;
  readonly rowBand: number;
  readonly columnBand: number;
  readonly rows: number;
  readonly columns: number;
}

export function formatGrid(
  chain: readonly XmlNode[],
  tableProps: XmlNode | undefined,
  look: TableOptions,
  rows: number,
  columns: number,
): FormatGrid {
  const sources = [tableProps, ...chain.map(style => child(style, 'tblPr')).reverse()];
  const size = (name: string) => {
    const found = sources.find(source => child(source, name));
    return Math.max(1, numberAttr(child(found, name), 'val', 1));
  };
  const rowBand = size('tblStyleRowBandSize');
  return { chain, look, rowBand, columnBand: size('tblStyleColBandSize'), rows, columns };
}

/**
 * The formats that apply to a cell, in the order they apply: the whole table's, bands of columns, bands of rows,
 * first and last columns, first and last rows, corners.
 */
export function tableCellStyles(
  grid: FormatGrid,
  row: number,
  column: number,
  columnEnd: number,
): CellFormat[] {
  const { chain, look, rows, columns } = grid;
  const all: Region = { top: 0, bottom: rows, left: 0, right: columns };
  const formats: CellFormat[] = chain.map(node => ({ node, region: all }));
  const add = (type: string, region: Region) => {
    for (const style of chain) {
      const node = children(style, 'tblStylePr').find(each => attr(each, 'type') === type);
      if (node) formats.push({ node, region });
    }
  };
  const firstRow = look.firstRow && row === 0;
  const lastRow = look.lastRow && row === rows - 1 && rows > 1;
  const firstColumn = look.firstColumn && column === 0;
  const lastColumn = look.lastColumn && columnEnd >= columns && columns > 1;
  if (!look.noVBand && !firstColumn && !lastColumn) {
    const start = look.firstColumn ? 1 : 0;
    const band = Math.floor((column - start) / grid.columnBand);
    const left = start + band * grid.columnBand;
    add(band % 2 === 0 ? 'band1Vert' : 'band2Vert', { ...all, left, right: left + grid.columnBand });
  }
  if (!look.noHBand && !firstRow && !lastRow) {
    const start = look.firstRow ? 1 : 0;
    const band = Math.floor((row - start) / grid.rowBand);
    const top = start + band * grid.rowBand;
    add(band % 2 === 0 ? 'band1Horz' : 'band2Horz', { ...all, top, bottom: top + grid.rowBand });
  }
  if (firstColumn) add('firstCol', { ...all, right: columnEnd });
  if (lastColumn) add('lastCol', { ...all, left: column });
  if (firstRow) add('firstRow', { ...all, bottom: 1 });
  if (lastRow) add('lastRow', { ...all, top: rows - 1 });
  const corner: Region = { top: row, bottom: row + 1, left: column, right: columnEnd };
  if (firstRow && firstColumn) add('nwCell', corner);
  if (firstRow && lastColumn) add('neCell', corner);
  if (lastRow && firstColumn) add('swCell', corner);
  if (lastRow && lastColumn) add('seCell', corner);
  return formats;
}

/** The borders that a cell takes from its formats: a format's outer edges, and its inner ones between its cells. */
export function formatBorders(formats: readonly CellFormat[], cell: Region): CellBorders {
  const borders: { -readonly [edge in keyof CellBorders]: WordBorder } = {};
  for (const { node, region } of formats) {
    const source = child(child(node, 'tcPr'), 'tcBorders') ?? ownTableBorders(node);
    if (source === undefined) continue;
    const edges = [
      ['top', cell.top <= region.top ? 'top' : 'insideH'],
      ['bottom', cell.bottom >= region.bottom ? 'bottom' : 'insideH'],
      ['left', cell.left <= region.left ? 'left' : 'insideV'],
      ['right', cell.right >= region.right ? 'right' : 'insideV'],
      ['tl2br', 'tl2br'],
      ['tr2bl', 'tr2bl'],
    ] as const;
    for (const [edge, name] of edges) {
      const border = borderNode(child(source, name) ?? child(source, BIDI_NAMES[name] ?? name));
      if (border !== undefined) borders[edge] = border;
    }
  }
  return borders;
}

const BIDI_NAMES: Readonly<Record<string, string>> = { left: 'start', right: 'end' };

/** A special format may give its borders as a table's; the style's own are the table's borders already. */
function ownTableBorders(node: XmlNode): XmlNode | undefined {
  return node.name === 'tblStylePr' ? child(child(node, 'tblPr'), 'tblBorders') : undefined;
}
