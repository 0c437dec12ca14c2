// Checkboxes in cells, in place of TRUE and FALSE.
import type { Box, Primitive } from '#types/scene.ts';
import type { Decorator } from '#xlsx/grid/cells/cell-source.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import { towardsWhite } from './rule-marks.ts';

/** An emptied cell still has its box, which nobody has ticked or left unticked. */
export const showsCheckbox = (cell: Cell | undefined): cell is Cell =>
  cell?.style.checkbox === true && (typeof cell.value === 'boolean' || isBlank(cell));

/** Where the checkbox lies in the box of its cell. */
export function checkboxPlace({ x, y, width, height }: Box, horizontal: string, scale: number): Box {
  const size = Math.min(13 * scale, height - 2 * scale, width - 2 * scale);
  const room = width - size;
  const left = horizontal === 'left' ? 2 * scale : horizontal === 'right' ? room - 2 * scale : room / 2;
  return { x: x + left, y: y + (height - size) / 2, width: size, height: size };
}

export const checkboxes: Decorator = ({ cells, scale }, row, column, box) => {
  const cell = cells.at(row, column);
  if (!showsCheckbox(cell)) return [];
  const place = checkboxPlace(box, cell.style.horizontal, scale);
  if (place.width <= 3 * scale) return [];
  const color = cell.style.font.color ?? '#3A3A3A';
  const square: Primitive = {
    kind: 'rect',
    ...place,
    fill: cell.value ? color : '#FFFFFF',
    stroke: cell.value === null ? towardsWhite(color, 0.5) : color,
    strokeWidth: scale,
  };
  const { width: size } = place;
  const tick: Primitive = {
    kind: 'path',
    ...place,
    commands: [
      ['M', size * 0.2, size * 0.52],
      ['L', size * 0.42, size * 0.74],
      ['L', size * 0.8, size * 0.28],
    ],
    stroke: '#FFFFFF',
    strokeWidth: 1.6 * scale,
  };
  return cell.value ? [square, tick] : [square];
};
