// Solid charts with axes: bars, lines, areas and surfaces in a box that is seen at an angle.
import type { PaintTools } from '#charts/marks/group-painter.ts';
import type { ChartGroup } from '#charts/model/chart.ts';
import type { Box } from '#types/scene.ts';
import { paintColumns } from './columns.ts';
import { paintSheets } from './sheets.ts';
import { spaceOf } from './space.ts';
import { paintSurface } from './surface.ts';
import { paintSolidAxes, paintWalls } from './walls.ts';

const solidKinds = new Set(['bar', 'line', 'area']);

export const isSolid = ({ kind, isSolid: stands, surface }: ChartGroup): boolean =>
  surface !== undefined || (stands && solidKinds.has(kind));

export function paintSolid(group: ChartGroup, room: Box, tools: PaintTools): void {
  const space = spaceOf(group, room, tools);
  if (!space) return;
  tools.brush.reserve('plot', room);
  paintWalls(space, tools);
  if (group.kind === 'surface') paintSurface(group, space, tools);
  else if (group.kind === 'bar') paintColumns(group, space, tools);
  else paintSheets(group, space, tools);
  paintSolidAxes(space, room, tools);
}
