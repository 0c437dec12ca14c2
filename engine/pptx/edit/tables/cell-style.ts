// Changes how cells look: anchor, margins, lines, fill and bevel.

import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create, renamed } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { withOpacity } from '#drawing/write/color.ts';
import { fillElement, type RegisterPicture } from '#drawing/write/fill.ts';
import { outlineElement } from '#drawing/write/outline.ts';
import type { FillWithPicture } from '#shapes/format/object-format.ts';
import { emuPerPoint } from '#types/units.ts';
import type { CellPosition } from './cell-area.ts';
import { cellsOf } from './table-cells.ts';

/**
 * What a named line leaves out is filled in by `borderElement`: 1 point wide, solid, opaque and in
 * the theme's text color.
 */
export interface TableCellBorder {
  readonly color?: string | null;
  readonly widthPt?: number | null;
  readonly dashStyle?: string | null;
  /** From 0 (opaque) to 1. */
  readonly transparency?: number | null;
}

/**
 * For each side, the line element in the cell's properties and the flag that asks for no line. The
 * types below are derived from this table, so a side added here becomes part of `TableCellBorders`
 * as well.
 */
const sides = {
  left: ['lnL', 'noneLeft'],
  right: ['lnR', 'noneRight'],
  top: ['lnT', 'noneTop'],
  bottom: ['lnB', 'noneBottom'],
  diagDown: ['lnTlToBr', 'noneDiagDown'],
  diagUp: ['lnBlToTr', 'noneDiagUp'],
} as const;

type Side = keyof typeof sides;
type NoneFlag = (typeof sides)[Side][1];

/**
 * The whole set of a cell's side lines: a side that isn't named shows what the table's style has there. Diagonals stay
 * unless one is named. A `none` flag asks for no line whatever the style says.
 */
export type TableCellBorders = { readonly [Key in Side]?: TableCellBorder | null } & {
  readonly [Key in NoneFlag]?: boolean | null;
};

/** What is to change of a cell; null goes back to what the table's style has. */
export interface TableCellStyle {
  /**
   * A field left undefined keeps what the cell has, which is what sets it apart from null.
   */
  readonly fill?: FillWithPicture | null;
  readonly verticalAlign?: 'top' | 'middle' | 'bottom' | null;
  readonly textDirection?: string | null;
  readonly anchorCtr?: boolean | null;
  readonly horizontalOverflow?: boolean | null;
  readonly marginLeftEmu?: number | null;
  readonly marginRightEmu?: number | null;
  readonly marginTopEmu?: number | null;
  readonly marginBottomEmu?: number | null;
  readonly borders?: TableCellBorders | null;
  readonly bevel?: string | null;
  readonly bevelWidthPt?: number | null;
  readonly bevelHeightPt?: number | null;
  readonly bevelMaterial?: string | null;
  readonly bevelLighting?: { readonly rig: string; readonly dir: string } | null;
}

const anchors = { top: 't', middle: 'ctr', bottom: 'b' } as const;

/** Changes one cell. */
export function styleCell(cell: LosslessNode, style: TableCellStyle, register: RegisterPicture): void {
  const properties = ensureCellProperties(cell);
  // Undefined leaves the attribute alone, a text writes it, and null or an empty text removes it.
  const set = (name: string, value: string | null | undefined) => {
    if (value) setAttribute(properties, name, value);
    else if (value !== undefined) removeAttribute(properties, name);
  };
  // Turns the number into text before `set` tests it. A margin of 0 becomes '0', which is truthy
  // and gets written; the bare number would remove the attribute.
  const margin = (value: number | null | undefined) =>
    typeof value === 'number' ? String(Math.round(value)) : value;
  set('marL', margin(style.marginLeftEmu));
  set('marR', margin(style.marginRightEmu));
  set('marT', margin(style.marginTopEmu));
  set('marB', margin(style.marginBottomEmu));
  set('vert', style.textDirection);
  set('anchor', style.verticalAlign && anchors[style.verticalAlign]);
  // False removes the attribute instead of writing '0', as the overflow below does too.
  set('anchorCtr', style.anchorCtr === undefined ? undefined : style.anchorCtr ? '1' : null);
  const overflows = style.horizontalOverflow;
  set('horzOverflow', overflows === undefined ? undefined : overflows ? 'overflow' : null);
  if (style.borders !== undefined) writeBorders(properties, style.borders);
  writeBevel(properties, style);
  if (style.fill === null) removeChildren(properties, 'solidFill');
  else if (style.fill !== undefined) setChild(properties, fillElement(style.fill, register));
}

/**
 * Finds the cell's properties or creates them. New ones go in front of an extension list, since
 * the file format fixes the order of a cell's children, and at the end when there is no such list.
 */
function ensureCellProperties(cell: LosslessNode): LosslessNode {
  const found = first(cell, 'tcPr');
  if (found !== undefined) return found;
  const properties = create('a:tcPr');
  const extensions = cell.children.findIndex(
    each => typeof each !== 'string' && each.name.endsWith('extLst'),
  );
  cell.children.splice(extensions < 0 ? cell.children.length : extensions, 0, properties);
  return properties;
}

function writeBorders(properties: LosslessNode, borders: TableCellBorders | null): void {
  // Null and a flag set to false count as named too, since the test is for undefined alone.
  const named = (side: Side) => borders?.[side] !== undefined || borders?.[sides[side][1]] !== undefined;
  // Naming one diagonal puts both up for rewriting, so the other one is removed unless it is given
  // as well.
  const withDiagonals = named('diagDown') || named('diagUp');
  for (const [side, [name, none]] of Object.entries(sides) as [Side, (typeof sides)[Side]][]) {
    if (side.startsWith('diag') && !withDiagonals) continue;
    const line = borders?.[none] ? null : borders?.[side];
    const old = first(properties, name);
    // No line is written as a line without fill, because a missing element would let the table
    // style's line show. With just `left` given, lnL is written, lnR, lnT and lnB are removed, and
    // the diagonals stay.
    if (borders?.[none]) setChild(properties, create(`a:${name}`, { w: emuPerPoint }, [create('a:noFill')]));
    else if (line) setChild(properties, borderElement(`a:${name}`, line));
    else if (old !== undefined) removeChildren(properties, name);
  }
}

/**
 * Transparency is turned into opacity for the color: 0.25 becomes 1 - 0.25 = 0.75.
 */
function borderElement(name: string, border: TableCellBorder): LosslessNode {
  const { color, widthPt, dashStyle, transparency } = border;
  const change = {
    widthPt: widthPt ?? 1,
    lineCap: 'flat' as const,
    compound: 'sng' as const,
    alignment: 'ctr' as const,
    color: withOpacity(color ?? 'theme:tx1', 1 - (transparency ?? 0)),
    dashStyle: dashStyle ?? 'solid',
  };
  return outlineElement(change, undefined, name);
}

function writeBevel(properties: LosslessNode, style: TableCellStyle): void {
  const { bevel, bevelWidthPt, bevelHeightPt, bevelMaterial, bevelLighting } = style;
  const old = first(properties, 'cell3D');
  if (bevel === null) removeChildren(properties, 'cell3D');
  // A `cell3D` whose bevel names no preset counts as 'circle'. The element is rebuilt only when
  // the preset really changes, so choosing the same bevel again keeps its size, material and
  // light.
  if (bevel && (attribute(first(old, 'bevel'), 'prst') ?? (old && 'circle')) !== bevel) {
    setChild(
      properties,
      create('a:cell3D', { prstMaterial: 'dkEdge' }, [
        create('a:bevel', bevel === 'circle' ? {} : { prst: bevel }),
        create('a:lightRig', { rig: 'flood', dir: 't' }),
      ]),
    );
  }
  // Looked up again because the steps above may have removed or replaced the element. Without a
  // bevel, the size, material and light have nothing to go on and are skipped.
  const body = first(properties, 'cell3D');
  if (body === undefined) return;
  const emu = (points: number) => String(Math.round(points * emuPerPoint));
  if (bevelWidthPt != null) setAttribute(ensure(body, 'a:bevel'), 'w', emu(bevelWidthPt));
  if (bevelHeightPt != null) setAttribute(ensure(body, 'a:bevel'), 'h', emu(bevelHeightPt));
  if (bevelMaterial != null) setAttribute(body, 'prstMaterial', bevelMaterial);
  if (bevelLighting != null) {
    const light = ensure(body, 'a:lightRig');
    setAttribute(light, 'rig', bevelLighting.rig);
    setAttribute(light, 'dir', bevelLighting.dir);
  }
}

/**
 * Has both cells beside each edge say the same of it. Where they differ, the line of an edited cell holds, else that of
 * the cell before the edge.
 */
export function shareEdges(table: LosslessNode, edited: readonly CellPosition[]): void {
  // Each cell looks at its right and lower neighbor only, so every inner edge is handled once,
  // from the cell before it.
  const cells = cellsOf(table);
  const isEdited = (row: number, column: number) =>
    edited.some(cell => cell.row === row && cell.column === column);
  cells.forEach((row, rowIndex) => {
    row.forEach((cell, column) => {
      const meets = (
        other: LosslessNode | undefined,
        edge: string,
        otherEdge: string,
        otherHolds: boolean,
      ) => {
        // There is no neighbor past the last row or column, and edges that touch a merged cell are
        // left as they are.
        if (other === undefined || isCovered(cell) || isCovered(other)) return;
        if (otherHolds) copyLine(other, otherEdge, cell, edge);
        else copyLine(cell, edge, other, otherEdge);
      };
      const holds = isEdited(rowIndex, column);
      const [right, below] = [isEdited(rowIndex, column + 1), isEdited(rowIndex + 1, column)];
      // The neighbor's line holds only if the neighbor was edited and this cell wasn't. With both
      // edited, this cell's line is copied over; with neither, the edge isn't touched.
      if (holds || right) meets(row[column + 1], 'lnR', 'lnL', right && !holds);
      if (holds || below) meets(cells[rowIndex + 1]?.[column], 'lnB', 'lnT', below && !holds);
    });
  });
}

/**
 * True for the first cell of a merged area as well as for those under it, since the mere presence
 * of any of the four attributes counts.
 */
const isCovered = (cell: LosslessNode) =>
  ['hMerge', 'vMerge', 'gridSpan', 'rowSpan'].some(name => attribute(cell, name) !== undefined);

/**
 * A missing line is carried over too: the other cell's line is removed, so both sides fall back to
 * the table's style. Properties are created on the other cell only when there is a line to write.
 */
function copyLine(from: LosslessNode, edge: string, to: LosslessNode, otherEdge: string): void {
  const line = first(first(from, 'tcPr'), edge);
  const target = first(to, 'tcPr');
  if (line === undefined) {
    if (target !== undefined) removeChildren(target, otherEdge);
    return;
  }
  setChild(target ?? ensureCellProperties(to), renamed(line, otherEdge));
}
