// The small sign at a table's last cell by which the table is pulled larger.
import type { Decorator } from '#xlsx/grid/cells/cell-source.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

const color = '#485DB1';

/** Nothing for a sheet without tables. */
export function tableCorners({ tables }: Sheet): Decorator | undefined {
  if (tables.length === 0) return undefined;
  return ({ scale }, row, column, { x, y, width, height }) => {
    if (!tables.some(({ range }) => range.bottom === row && range.right === column)) return [];
    const [right, bottom] = [x + width, y + height];
    const bar = (across: number, up: number) =>
      ({
        kind: 'rect',
        x: right - across * scale,
        y: bottom - up * scale,
        width: across * scale,
        height: 2 * scale,
        fill: color,
      }) as const;
    return [bar(2, 4), bar(4, 2)];
  };
}
