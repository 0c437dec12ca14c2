// Fill Down and its kin: the first line of an area, seen from where the filling comes, goes on over the rest.
import type { Paced } from '#core/bytes/paced.ts';
import { extendTotals } from '#xlsx/edit/cells/extend-totals.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { fillingCells } from './fill.ts';

export type FillDirection = 'down' | 'right' | 'up' | 'left';

export function* fillingLine(
  editor: WorkbookEditor,
  sheet: SheetRef,
  range: Range,
  to: FillDirection,
): Paced<void> {
  const filled = withSource(range, to);
  if (!filled) return;
  const old = editor.sheet(sheet).cells.fork();
  yield* fillingCells(editor, sheet, sourceLine(filled, to), filled, 'copy');
  if (to === 'down' || to === 'right') extendTotals(editor, sheet, old, filled);
}

/** A single line takes what stands before it; nothing where the sheet ends. */
function withSource(range: Range, to: FillDirection): Range | undefined {
  const { top, left, bottom, right } = range;
  const isLine = to === 'down' || to === 'up' ? top === bottom : left === right;
  if (!isLine) return range;
  switch (to) {
    case 'down':
      return top > 1 ? { ...range, top: top - 1 } : undefined;
    case 'up':
      return bottom < lastRow ? { ...range, bottom: bottom + 1 } : undefined;
    case 'right':
      return left > 1 ? { ...range, left: left - 1 } : undefined;
    case 'left':
      return right < lastColumn ? { ...range, right: right + 1 } : undefined;
  }
}

function sourceLine(range: Range, to: FillDirection): Range {
  const { top, left, bottom, right } = range;
  return {
    down: { ...range, bottom: top },
    up: { ...range, top: bottom },
    right: { ...range, right: left },
    left: { ...range, left: right },
  }[to];
}
