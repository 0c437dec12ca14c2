// Where the markers of drawings lie, which name a cell and a distance into it.
import { child, textContent, type XmlNode } from '#core/xml/node.ts';
import { emuPerPoint } from '#types/units.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { lastColumn, lastRow } from '#xlsx/model/address.ts';
import type { ObjectsOptions } from './sheet-objects.ts';

/** The point of a cell and a distance into it. A marker in a hidden line stands where the line would begin. */
export function markerPoint(
  marker: XmlNode,
  { geometry, pointsPerUnit }: Pick<ObjectsOptions, 'geometry' | 'pointsPerUnit'>,
): { x: number; y: number } | undefined {
  const number = (name: string) => Number(textContent(child(marker, name)) || 0);
  const [column, row] = [number('col') + 1, number('row') + 1];
  if (!(column >= 1 && column <= lastColumn + 1 && row >= 1 && row <= lastRow + 1)) return undefined;
  const along = (lines: SheetGeometry['rows'], line: number, offset: string) =>
    lines.start(line) * pointsPerUnit +
    (line > lines.last || lines.size(line) === 0 ? 0 : number(offset) / emuPerPoint);
  return { x: along(geometry.columns, column, 'colOff'), y: along(geometry.rows, row, 'rowOff') };
}
