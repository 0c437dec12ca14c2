// Which cells of a protected sheet may be selected.
import { type Direction, type Ground, nextCell } from '#pages/sheet/selection/moves.ts';
import { type Position, samePosition } from '#xlsx/model/address.ts';
import { inheritedStyle } from '#xlsx/model/blank-cell.ts';
import type { Formats } from '#xlsx/model/formats.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

export function maySelect(sheet: Sheet, formats: Formats, { row, column }: Position): boolean {
  if (!sheet.protection) return true;
  const { selectLockedCells, selectUnlockedCells } = sheet.protection.allow;
  if (selectLockedCells && selectUnlockedCells) return true;
  const style = sheet.cells.at(row, column)?.style ?? formats.style(inheritedStyle(sheet, row, column));
  return style.protection.locked ? selectLockedCells : selectUnlockedCells;
}

const mostPassed = 10_000;

/** Where an arrow key leads, past the cells that can't be selected; the same cell where none follows. */
export function nextSelectable(
  ground: Ground,
  formats: Formats,
  from: Position,
  direction: Direction,
): Position {
  let place = from;
  for (let passed = 0; passed < mostPassed; passed++) {
    const next = nextCell(ground, place, direction);
    if (samePosition(next, place)) return from;
    if (maySelect(ground.sheet, formats, next)) return next;
    place = next;
  }
  return from;
}
