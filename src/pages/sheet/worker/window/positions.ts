// From places in the window to positions on the sheet and back, where both lie between the edges of lines.
import type { Box } from '#types/scene.ts';
import type { Axis } from './axis.ts';
import type { GridWindow } from './grid-window.ts';

function placeOfPosition(axis: Axis, position: number): number {
  const line = axis.lines.at(position);
  return axis.placeOf(line) + position - axis.lines.start(line);
}

function positionAtPlace(axis: Axis, place: number): number {
  const line = axis.lineAt(place);
  return axis.lines.start(line) + place - axis.placeOf(line, place);
}

/** Where a box of the sheet stands in the window; its size stays. */
export function boxInWindow(window: GridWindow, { x, y, ...size }: Box): Box {
  const { rows, columns, headings } = window;
  return window.mirrorBox({
    x: headings.width + placeOfPosition(columns, x),
    y: headings.height + placeOfPosition(rows, y),
    ...size,
  });
}

/** Where on the sheet a box of the window begins. */
export function placeOnSheet(window: GridWindow, box: Box): { readonly x: number; readonly y: number } {
  const { rows, columns, headings } = window;
  const { x, y } = window.mirrorBox(box);
  return {
    x: positionAtPlace(columns, x - headings.width),
    y: positionAtPlace(rows, y - headings.height),
  };
}
