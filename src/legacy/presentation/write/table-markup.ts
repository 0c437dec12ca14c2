// Tables of slides in the markup of today.
import { serialize } from '#core/lossless/node.ts';
import { fillElement } from '#drawing/write/fill.ts';
import { outlineElement } from '#drawing/write/outline.ts';
import { fillOf, lineOf, textBodyOf } from '#legacy/art/look.ts';
import type { ArtRect } from '#legacy/art/shape.ts';
import type { PptTable, PptTableCell } from '#legacy/presentation/read/tables.ts';
import { attributes } from '#legacy/shared/markup.ts';
import { emuPerPoint } from '#types/units.ts';
import type { PagePart } from './page-part.ts';
import { paragraphsXml } from './text-markup.ts';
import { textKind } from './text-styles.ts';

/**
 * The pairs stand in the order in which the format wants the borders of a cell, left, right, top,
 * bottom, and `cellXml` writes them in just this order.
 */
const sides = [
  ['left', 'a:lnL'],
  ['right', 'a:lnR'],
  ['top', 'a:lnT'],
  ['bottom', 'a:lnB'],
] as const;
/**
 * Top is what the format takes when no anchor is given, so it has no value here.
 */
const anchors = { top: undefined, middle: 'ctr', bottom: 'b' } as const;
/**
 * A text body needs at least one paragraph, so cells without text and covered places get this
 * empty one.
 */
const noText = '<a:p><a:endParaRPr/></a:p>';

function cellXml({ box, lines, rowSpan, columnSpan }: PptTableCell, page: PagePart): string {
  const { properties } = box.art;
  const body = textBodyOf(properties);
  // Undefined stays undefined, so that a margin nobody set isn't turned into one of 0. With 12,700
  // units per point, 7.2 points become 91,440.
  const emu = (points: number | undefined) =>
    points === undefined ? undefined : Math.round(points * emuPerPoint);
  const place = attributes({
    marL: emu(body.marginLeftPt),
    marR: emu(body.marginRightPt),
    marT: emu(body.marginTopPt),
    marB: emu(body.marginBottomPt),
    vert: body.textDirection,
    anchor: anchors[body.verticalAlign ?? 'top'],
    anchorCtr: body.anchorCtr === true,
  });
  const borders = sides.map(([side, name]) => {
    const line = lines[side];
    const look = line && lineOf(line.art.properties, page, true);
    return look ? serialize(outlineElement(look, undefined, name)) : '';
  });
  const fill = fillOf(properties, page, true);
  // A cell without a text counts as `other`, and for that kind the list style stays empty.
  const kind = box.text?.type ?? textKind.other;
  const style = kind === textKind.other ? '' : page.levels(page.styles.of(kind));
  const text = box.text ? paragraphsXml(box.text, page.text) : noText;
  // One row or column is what a cell has anyway, so only a span from 2 on gets a value.
  const spans = attributes({
    rowSpan: rowSpan > 1 ? rowSpan : undefined,
    gridSpan: columnSpan > 1 ? columnSpan : undefined,
  });
  // Inside the properties the fill has to follow the borders; the format fixes the order of these
  // children.
  return `<a:tc${spans}><a:txBody><a:bodyPr/><a:lstStyle>${style}</a:lstStyle>${text}</a:txBody><a:tcPr${place}>${borders.join('')}${fill ? serialize(fillElement(fill)) : ''}</a:tcPr></a:tc>`;
}

/** A place that another cell covers, or none. */
function coveredXml(cell: PptTableCell | undefined, row: number, column: number): string {
  // For a cell from row 2, column 1 that spans two of each, the place (2, 2) is merged across, (3,
  // 1) down, and (3, 2) both ways. Where no cell lies at all, neither mark is true.
  const marks = attributes({
    hMerge: cell !== undefined && column > cell.column,
    vMerge: cell !== undefined && row > cell.row,
  });
  return `<a:tc${marks}><a:txBody><a:bodyPr/><a:lstStyle/>${noText}</a:txBody><a:tcPr/></a:tc>`;
}

/** The table's element; its rows and columns fill the rectangle. */
export function tableXml({ columns, rows, cells }: PptTable, rect: ArtRect, page: PagePart): string {
  // Maps each place to the cell that covers it. Where two cells overlap, the later one takes the
  // place.
  const places = new Map<string, PptTableCell>();
  for (const cell of cells) {
    for (let row = cell.row; row < cell.row + cell.rowSpan; row++) {
      for (let column = cell.column; column < cell.column + cell.columnSpan; column++) {
        places.set(`${row} ${column}`, cell);
      }
    }
  }
  const sum = (lengths: readonly number[]) => lengths.reduce((total, length) => total + length, 0);
  // Lengths count only in proportion to their sum: columns of 100 and 300 in a rectangle 800 wide
  // are stretched by 2, to 200 and 600.
  const across = (rect.right - rect.left) / sum(columns);
  const down = (rect.bottom - rect.top) / sum(rows);
  const grid = columns.map(width => `<a:gridCol w="${Math.round(width * across)}"/>`);
  const lines = rows.map((height, row) => {
    const written = columns.map((_, column) => {
      const cell = places.get(`${row} ${column}`);
      // Only the top left place of a cell carries its content. The others still need an element,
      // since a row must have one for each column of the grid.
      return cell?.row === row && cell.column === column
        ? cellXml(cell, page)
        : coveredXml(cell, row, column);
    });
    return `<a:tr h="${Math.round(height * down)}">${written.join('')}</a:tr>`;
  });
  return `<a:tbl><a:tblPr/><a:tblGrid>${grid.join('')}</a:tblGrid>${lines.join('')}</a:tbl>`;
}
