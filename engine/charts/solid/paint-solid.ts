// Solid charts with axes: bars, lines, areas and surfaces in a box that is seen at an angle.
import { type TableSize, tableSize } from '#charts/layout/data-table.ts';
import { paintDataTable, type TableFrame } from '#charts/marks/data-table.ts';
import type { PaintTools } from '#charts/marks/group-painter.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import type { Box } from '#types/scene.ts';
import { paintColumns } from './columns.ts';
import { paintSheets } from './sheets.ts';
import { type Space, spaceOf } from './space.ts';
import { paintSurface } from './surface.ts';
import { paintSolidAxes, paintWalls } from './walls.ts';

const solidKinds = new Set(['bar', 'line', 'area']);

export const isSolid = ({ kind, isSolid: stands, surface }: ChartGroup): boolean =>
  surface !== undefined || (stands && solidKinds.has(kind));

/** `isInner` says that the room is that of the box alone. */
export function paintSolid(group: ChartGroup, whole: Box, isInner: boolean, tools: PaintTools): void {
  const table = group.level ? undefined : tableSize(tools.chart, tools.brush);
  const room =
    table && !isInner ? { ...whole, height: Math.max(whole.height - table.height, whole.height / 4) } : whole;
  const space = spaceOf(group, room, tools, {
    isInner,
    ...(table && { tableNames: table.nameWidth }),
  });
  if (!space) return;
  tools.brush.reserve('plot', room);
  paintWalls(space, tools);
  if (group.kind === 'surface') paintSurface(group, space, tools);
  else if (group.kind === 'bar') paintColumns(group, space, tools);
  else paintSheets(group, space, tools);
  paintSolidAxes(space, room, tools);
  if (table) paintDataTable(frameBelow(space, room, table), tools);
}

/** The columns of the table stand below those of the front. */
function frameBelow({ project, count, across }: Space, room: Box, table: TableSize): TableFrame {
  const edges = Array.from({ length: count + 1 }, (_, index) => project({ x: index / count, y: 0, z: 0 }).x);
  const box = { x: edges[0]!, y: room.y, width: edges.at(-1)! - edges[0]!, height: room.height };
  return { table, box, edges, nameOf: across.categories!.nameOf };
}
