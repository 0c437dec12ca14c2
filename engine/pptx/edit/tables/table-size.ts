// Column widths, row heights, and the frame that lies around a table.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { type LengthUnit, toEmu } from '#pptx/edit/batch/operation.ts';

/** New sizes by position; null leaves a column or row as it is. */
export interface TableGeometry {
  readonly columnWidths?: readonly (number | null)[];
  readonly rowHeights?: readonly (number | null)[];
}

/** Resizes columns and rows, and the frame with them. */
export function resizeTable(
  table: LosslessNode,
  frame: LosslessNode,
  { columnWidths = [], rowHeights = [] }: TableGeometry,
  unit: LengthUnit | undefined,
): void {
  columnsOf(table).forEach((column, index) => {
    const width = columnWidths[index];
    if (typeof width === 'number' && width > 0) setAttribute(column, 'w', String(toEmu(width, unit)));
  });
  elements(table, 'tr').forEach((row, index) => {
    const height = rowHeights[index];
    if (typeof height === 'number' && height >= 0) setAttribute(row, 'h', String(toEmu(height, unit)));
  });
  fitFrame(table, frame);
}

const columnsOf = (table: LosslessNode) => elements(first(table, 'tblGrid') ?? table, 'gridCol');

const sum = (nodes: readonly LosslessNode[], name: string) =>
  nodes.reduce((total, node) => total + Number(attribute(node, name) ?? 0), 0);

/** In EMU. */
export const tableWidth = (table: LosslessNode): number => sum(columnsOf(table), 'w');

/**
 * Narrows all columns of a table that grew over the edge of the slide: it gets as much room there as it has on its left,
 * but never less than it had before.
 */
export function keepOnSlide(
  table: LosslessNode,
  frame: LosslessNode,
  widthBefore: number,
  slideWidth: number,
): void {
  const left = Number(attribute(first(first(frame, 'xfrm'), 'off'), 'x') ?? 0);
  const width = tableWidth(table);
  if (!(width > widthBefore && left + width > slideWidth)) return;
  const room = Math.max(widthBefore, slideWidth - 2 * Math.max(left, 0));
  for (const column of columnsOf(table))
    setAttribute(column, 'w', String(Math.floor((Number(attribute(column, 'w') ?? 0) * room) / width)));
}

/** Has the frame be as large as the table in it. */
export function fitFrame(table: LosslessNode, frame: LosslessNode): void {
  const extent = first(first(frame, 'xfrm'), 'ext');
  const width = tableWidth(table);
  const height = sum(elements(table, 'tr'), 'h');
  if (extent === undefined || !Number.isSafeInteger(width) || !Number.isSafeInteger(height)) return;
  if (width > 0) setAttribute(extent, 'cx', String(width));
  if (height > 0) setAttribute(extent, 'cy', String(height));
}

export function setFrameHeight(frame: LosslessNode, height: number): void {
  const extent = first(first(frame, 'xfrm'), 'ext');
  if (extent) setAttribute(extent, 'cy', String(height));
}
