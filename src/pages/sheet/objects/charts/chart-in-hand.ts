// The chart that commands mean: the only selected object of a worksheet, or what a chart sheet shows.
import type { DrawnObject } from '#pages/shared/objects/object-editor.ts';
import { selectedObjects } from '#pages/sheet/objects/object-actions.ts';
import type { ObjectsState } from '#pages/sheet/objects/objects-state.ts';
import type { SheetSession, WindowSize } from '#pages/sheet/worker/session/sheet-session.ts';
import type { GridWindow } from '#pages/sheet/worker/window/grid-window.ts';
import type { ObjectFormat } from '#shapes/format/object-format.ts';
import type { Box } from '#types/scene.ts';
import { objectList } from '#xlsx/drawings/object-list.ts';
import type { DrawnSheet } from '#xlsx/edit/objects/drawing-edit.ts';

/**
 * Finds the one chart that a command applies to and lays out a chart sheet as if it were a sheet
 * with a single object. chartInHand reads the chart from the session, and chartSheetObjects puts
 * its box through placeInWindow to get the scale and corner at which it is shown.
 */
export interface ChartInHand {
  readonly sheet: DrawnSheet;
  readonly id: string;
  readonly name: string;
  /** In points. */
  readonly box: Box;
  readonly format: ObjectFormat;
}

export function chartInHand(session: SheetSession): ChartInHand | undefined {
  const { book, chart, sheet } = session;
  if (!chart) {
    const [object, ...others] = selectedObjects(session);
    // Two selected objects, or one that is no frame, give no chart, so a command can't pick one of
    // several.
    return object?.kind === 'frame' && others.length === 0 ? { ...object, sheet } : undefined;
  }
  // One unit per point makes the box come out in points.
  const [object] = objectList(book, chart, { geometry: session.geometry(sheet), pointsPerUnit: 1 });
  return object && { ...object, sheet: chart };
}

const margin = 0.03;

/** How a chart sheet shows its chart: whole, in the middle of the window. */
export function placeInWindow({ width, height }: Pick<WindowSize, 'width' | 'height'>, chart: Box) {
  // The smaller ratio keeps the whole chart visible, and the margin is taken off both sides. A
  // chart of 500 by 400 in a window of 1000 by 600 gets 1.5 * 0.94 = 1.41, which puts it at x
  // 147.5 and y 18.
  const scale = Math.min(width / chart.width, height / chart.height) * (1 - 2 * margin);
  return { scale, x: (width - chart.width * scale) / 2, y: (height - chart.height * scale) / 2 };
}

/** It stays where it is, and is always selected. */
export function chartSheetObjects(session: SheetSession, { scroll }: GridWindow): ObjectsState {
  const chart = chartInHand(session);
  // Without a chart, a box of 1 by 1 keeps placeInWindow from dividing by zero.
  const box = chart?.box ?? { x: 0, y: 0, width: 1, height: 1 };
  const { scale, x, y } = placeInWindow(session.size, box);
  // The frame starts at zero because the corner below already carries the place in the window.
  const frame = { x: 0, y: 0, width: box.width, height: box.height };
  const locks = { move: true, resize: true, turn: true, order: true };
  const all: readonly DrawnObject[] = chart
    ? [
        {
          id: chart.id,
          name: chart.name,
          kind: 'frame',
          frame: { ...frame, rotation: 0 },
          locks,
          format: chart.format,
        },
      ]
    : [];
  return {
    all,
    selected: all,
    corner: { x: x + scroll.x, y: y + scroll.y },
    unit: scale,
    mirrored: false,
    view: frame,
  };
}
