// Where the markers of drawings lie, which name a cell and a distance into it.
import { child, textContent, type XmlNode } from '#core/xml/node.ts';
import { emuPerPoint } from '#types/units.ts';
import type { LineOffsets } from '#xlsx/grid/geometry/line-offsets.ts';
import { lastColumn, lastRow } from '#xlsx/model/address.ts';
import type { ObjectsOptions } from './shown-object.ts';

/** The point of a cell and a distance into it. A marker in a hidden line stands where the line would begin. */
export function markerPoint(
  marker: XmlNode,
  { geometry, pointsPerUnit }: Pick<ObjectsOptions, 'geometry' | 'pointsPerUnit'>,
): { x: number; y: number } | undefined {
  const number = (name: string) => Number(textContent(child(marker, name)) || 0);
  const [column, row] = [number('col') + 1, number('row') + 1];
  if (!(column >= 1 && column <= lastColumn + 1 && row >= 1 && row <= lastRow + 1)) return undefined;
  const { columns, rows, screen } = geometry;
  const across = number('colOff') / emuPerPoint;
  const down = number('rowOff') / emuPerPoint;
  const inside = (lines: LineOffsets, line: number) => line <= lines.last && lines.size(line) > 0;
  return {
    x: columns.start(column) * pointsPerUnit + (inside(columns, column) ? across : 0),
    y:
      rows.start(row) * pointsPerUnit +
      (inside(rows, row) ? (screen ? onPaper(down, rows.size(row), screen.rows.size(row)) : down) : 0),
  };
}

/** A distance into a row that is higher on a screen than on paper, to whole points as rows themselves. */
const onPaper = (distance: number, printed: number, shown: number): number =>
  distance - Math.ceil((distance * (shown - printed)) / shown - 0.5);
