// Tables in the markup of today. Old files tell for each row where its cells end; today a table has columns, and cells
// that take one or more of them.
import { noBorder } from '#legacy/word/read/properties/looks.ts';
import { type Cell, type Tap, tableSides } from '#legacy/word/read/properties/table-properties.ts';
import type { Style } from '#legacy/word/read/styles.ts';
import { around, borderXml, listed, shadingXml, switched, valued } from './markup.ts';
import { placeAttributes } from './paragraph-properties.ts';

/** A row's cells, as their blocks, and what the file says of the row. */
export interface TableRow {
  readonly cells: readonly string[];
  readonly tap: Tap | undefined;
}

interface PlacedCell {
  readonly left: number;
  readonly right: number;
  readonly look: Cell;
  readonly content: string;
}

interface PlacedRow {
  readonly tap: Tap;
  readonly cells: readonly PlacedCell[];
}

/** Edges that differ by less, in twips, are the same: programs round. */
const rounding = 8;
const usualWidth = 1440;
const cellSides = ['top', 'left', 'bottom', 'right'] as const;
const emptyBlock = '<w:p/>';

/** The tables of rows that follow one another: where a row lies elsewhere on the page, another table begins. */
export function tablesXml(rows: readonly TableRow[], styles: readonly (Style | undefined)[]): string {
  const placeOf = (row: TableRow | undefined) => JSON.stringify(row?.tap?.place);
  const starts = [...rows.keys()].filter(at => at === 0 || placeOf(rows[at]) !== placeOf(rows[at - 1]));
  return starts.map((start, index) => tableXml(rows.slice(start, starts[index + 1]), styles)).join('');
}

/** The table of these rows, each of which has at least one cell. */
function tableXml(rows: readonly TableRow[], styles: readonly (Style | undefined)[]): string {
  const placed = rows.filter(({ cells }) => cells.length > 0).map(placedRow);
  const [first] = placed;
  if (!first) return '';
  const edges = columnEdges(placed);
  const columns = edges.slice(1).map((edge, index) => listed('gridCol', { w: edge - edges[index]! }));
  const place = (edge: number) => edges.findLastIndex(each => each <= edge + rounding);
  return [
    '<w:tbl>',
    tableProperties(first, edges[0]!, styles),
    around('tblGrid', columns.join('')),
    ...placed.map(row => rowXml(row, place, edges, first)),
    '</w:tbl>',
  ].join('');
}

/** A row that says nothing of its cells has cells of the same width. */
function placedRow({ cells, tap = {} }: TableRow): PlacedRow {
  const edges = [...(tap.edges ?? [0])];
  while (edges.length <= cells.length) edges.push(edges.at(-1)! + usualWidth);
  const placed: PlacedCell[] = [];
  for (const [index, content] of cells.entries()) {
    const look = tap.cells?.[index] ?? {};
    const [left, right] = [edges[index]!, Math.max(edges[index]!, edges[index + 1]!)];
    const before = placed.at(-1);
    if (look.isMerged && before) {
      const joined = hasText(content) ? before.content + content : before.content;
      placed[placed.length - 1] = { ...before, right, content: joined };
    } else placed.push({ left, right, look, content });
  }
  return { tap, cells: placed };
}

const hasText = (content: string) => /<w:(?:t|drawing|fldChar)[ >]/.test(content);

function columnEdges(rows: readonly PlacedRow[]): readonly number[] {
  const all = rows.flatMap(({ cells }) => [cells[0]!.left, ...cells.map(({ right }) => right)]);
  const edges: number[] = [];
  for (const edge of all.sort((one, other) => one - other))
    if (edges.length === 0 || edge - edges.at(-1)! > rounding) edges.push(edge);
  if (edges.length < 2) edges.push(edges[0]! + usualWidth);
  return edges;
}

const margin = (name: string, width: number | undefined) =>
  width === undefined ? '' : listed(name, { w: width, type: 'dxa' });

/** How far text stays from the edges of cells. */
export const cellMargins = (margins: Tap['margins'], name = 'tblCellMar'): string =>
  around(name, cellSides.map(side => margin(side, margins?.[side])).join(''));

export const tableBorders = (borders: Tap['borders']): string =>
  around('tblBorders', tableSides.map(side => borderXml(side, borders?.[side])).join(''));

/** A row has those of the table where it doesn't say that it has none. */
const rowBorders = (borders: Tap['borders']): string =>
  tableBorders(Object.fromEntries(tableSides.map(side => [side, borders?.[side] ?? noBorder])));

function tableProperties({ tap }: PlacedRow, left: number, styles: readonly (Style | undefined)[]): string {
  const style = tap.style === undefined ? undefined : styles[tap.style];
  const { place, width, gapHalf = 0 } = tap;
  const margins = { left: gapHalf, right: gapHalf, ...tap.margins };
  const isPlaced = place && Boolean(place.anchors || place.x || place.y);
  const isCentered = tap.jc !== undefined && tap.jc !== 'left';
  return around(
    'tblPr',
    [
      style?.type === 3 ? valued('tblStyle', style.id) : '',
      isPlaced
        ? listed('tblpPr', {
            leftFromText: place.left,
            rightFromText: place.right,
            topFromText: place.top,
            bottomFromText: place.bottom,
            ...tablePlace(place),
          })
        : '',
      isPlaced && place.noOverlap ? valued('tblOverlap', 'never') : '',
      tap.bidi ? switched('bidiVisual', true) : '',
      widthXml('tblW', width),
      isCentered ? valued('jc', tap.jc) : '',
      tap.spacing ? listed('tblCellSpacing', { w: tap.spacing, type: 'dxa' }) : '',
      // The text of the first cell begins there, not its border.
      isCentered ? '' : listed('tblInd', { w: left + margins.left, type: 'dxa' }),
      tableBorders(tap.borders),
      tap.isAutofit ? '' : listed('tblLayout', { type: 'fixed' }),
      cellMargins(margins),
      tap.look === undefined ? '' : lookXml(tap.look),
    ].join(''),
  );
}

/** Tables have other names for what paragraphs say of their place. */
function tablePlace(place: NonNullable<Tap['place']>) {
  const { vAnchor, hAnchor, x, xAlign, y, yAlign } = placeAttributes(place);
  return {
    vertAnchor: vAnchor,
    horzAnchor: hAnchor,
    tblpXSpec: xAlign,
    tblpX: x,
    tblpYSpec: yAlign,
    tblpY: y,
  };
}

function widthXml(name: string, width: Tap['width']): string {
  const type = width && ['auto', 'auto', 'pct', 'dxa'][width.unit];
  return listed(name, type && type !== 'auto' ? { w: width.value, type } : { w: 0, type: 'auto' });
}

const lookXml = (look: number) =>
  listed('tblLook', { val: (look & 0xffe0).toString(16).toUpperCase().padStart(4, '0') });

function rowXml(
  { tap, cells }: PlacedRow,
  place: (edge: number) => number,
  edges: readonly number[],
  first: PlacedRow,
): string {
  const before = place(cells[0]!.left);
  const after = edges.length - 1 - place(cells.at(-1)!.right);
  const { height = 0 } = tap;
  const differs = JSON.stringify(tap.borders) !== JSON.stringify(first.tap.borders);
  const properties = [
    before > 0 ? valued('gridBefore', before) : '',
    after > 0 ? valued('gridAfter', after) : '',
    before > 0 ? listed('wBefore', { w: cells[0]!.left - edges[0]!, type: 'dxa' }) : '',
    after > 0 ? listed('wAfter', { w: edges.at(-1)! - cells.at(-1)!.right, type: 'dxa' }) : '',
    tap.cantSplit ? switched('cantSplit', true) : '',
    height === 0
      ? ''
      : listed('trHeight', { val: Math.abs(height), hRule: height < 0 ? 'exact' : 'atLeast' }),
    tap.isHeader ? switched('tblHeader', true) : '',
    tap.jc && tap.jc !== 'left' ? valued('jc', tap.jc) : '',
  ].join('');
  return [
    '<w:tr>',
    differs ? around('tblPrEx', rowBorders(tap.borders)) : '',
    around('trPr', properties),
    ...cells.map(cell => cellXml(cell, place)),
    '</w:tr>',
  ].join('');
}

function cellXml({ left, right, look, content }: PlacedCell, place: (edge: number) => number): string {
  const span = Math.max(1, place(right) - place(left));
  const { borders, margins } = look;
  const properties = [
    listed('tcW', { w: right - left, type: 'dxa' }),
    span > 1 ? valued('gridSpan', span) : '',
    valued('vMerge', look.vMerge),
    around('tcBorders', cellSides.map(side => borderXml(side, borders?.[side])).join('')),
    shadingXml(look.shd),
    look.noWrap ? switched('noWrap', true) : '',
    cellMargins(margins, 'tcMar'),
    valued('textDirection', look.textDirection),
    look.fitText ? switched('tcFitText', true) : '',
    valued('vAlign', look.vAlign),
  ].join('');
  // A cell ends with a paragraph, whatever it holds.
  const blocks = content.endsWith('</w:p>') || content.endsWith('<w:p/>') ? content : content + emptyBlock;
  return `<w:tc><w:tcPr>${properties}</w:tcPr>${blocks}</w:tc>`;
}
