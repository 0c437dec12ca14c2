// Borders of tables, rows and cells as they are stored.
import { attr, child, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { CellBorders, DrawnBorder, NoBorder, TableBorders, WordBorder } from '#docx/model/borders.ts';
import { hexColor } from '#docx/read/markup.ts';

const BORDER_STYLES = `single thick double dotted dashed dotDash dotDotDash triple thinThickSmallGap
  thickThinSmallGap thinThickThinSmallGap thinThickMediumGap thickThinMediumGap thinThickThinMediumGap
  thinThickLargeGap thickThinLargeGap thinThickThinLargeGap wave doubleWave dashSmallGap dashDotStroked
  threeDEmboss threeDEngrave outset inset`.split(/\s+/);

const borderStyleByLowercase: ReadonlyMap<string, string> = new Map(
  BORDER_STYLES.map(style => [style.toLowerCase(), style]),
);

const none: NoBorder = Object.freeze({ kind: 'none' });

/** One border element: absent when there is none, `null` for "no border here", whatever an outer source gives. */
export function borderNode(node: XmlNode): WordBorder;
export function borderNode(node: XmlNode | undefined): WordBorder | undefined;
export function borderNode(node: XmlNode | undefined): WordBorder | undefined {
  if (node === undefined) return undefined;
  const value = attr(node, 'val');
  const folded = value.toLowerCase();
  if (folded === 'nil') return null;
  if (folded === 'none') return none;
  const color = attr(node, 'color', 'auto');
  const auto = color.toLowerCase() === 'auto';
  const border: DrawnBorder = {
    color: auto ? '#000000' : hexColor(color, '#000000'),
    width: numberAttr(node, 'sz', 4) / 8,
    style: borderStyleByLowercase.get(folded) ?? (value || 'single'),
  };
  return auto ? { ...border, autoColor: true } : border;
}

/** The left or right edge under its physical name, else under the one that follows the text's direction. */
function side(node: XmlNode | undefined, name: string): XmlNode | undefined {
  const direct = child(node, name);
  if (direct || (name !== 'left' && name !== 'right')) return direct;
  return child(node, name === 'left' ? 'start' : 'end');
}

const TABLE_EDGES = ['top', 'left', 'bottom', 'right', 'insideH', 'insideV'] as const;

/** A table's borders: each edge from the table itself, else from the nearest style. The base style comes first. */
export function resolveTableBorders(
  tableProps: XmlNode | undefined,
  styleChain: readonly XmlNode[],
): TableBorders {
  const sources = [
    child(tableProps, 'tblBorders'),
    ...styleChain.map(style => child(child(style, 'tblPr'), 'tblBorders')).reverse(),
  ];
  const borders: { -readonly [edge in keyof TableBorders]: WordBorder } = {};
  for (const edge of TABLE_EDGES) {
    for (const source of sources) {
      const border = borderNode(side(source, edge));
      if (border === undefined) continue;
      borders[edge] = border;
      break;
    }
  }
  return borders;
}

const CELL_EDGES = ['top', 'bottom', 'left', 'right', 'tl2br', 'tr2bl'] as const;

/** The borders that a cell's properties give. */
export function resolveCellBorders(cellProps: XmlNode | undefined): CellBorders {
  const source = child(cellProps, 'tcBorders');
  const borders: { -readonly [edge in keyof CellBorders]: WordBorder } = {};
  for (const edge of CELL_EDGES) {
    const border = borderNode(side(source, edge));
    if (border !== undefined) borders[edge] = border;
  }
  return borders;
}
