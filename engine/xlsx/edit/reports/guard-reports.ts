// PivotTables change as a whole or not at all: typed over, they would show false numbers and give them to formulas.
import { attr, attrIfAny, child } from '#core/xml/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import { noteNewLooks } from '#xlsx/edit/pivots/report/kept-looks.ts';
import { forgetSelection } from '#xlsx/edit/pivots/report/report-location.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { type Position, type Range, rangeHolds } from '#xlsx/model/address.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';

export interface Report {
  readonly part: string;
  readonly range: Range;
  /** The cells above it with its page filters. */
  readonly filters?: Range;
}

/** The PivotTables of a sheet. */
export function reportsOn({ package: source }: Workbook, sheet: Sheet): readonly Report[] {
  return source.relationships(sheet.part).flatMap(({ type, target: part, external }): Report[] => {
    if (external || !type.endsWith('/pivotTable') || !source.has(part)) return [];
    const location = child(source.xml(part), 'location');
    const [range] = rangesIn(attr(location, 'ref'));
    if (!range) return [];
    const rows = Number(attrIfAny(location, 'rowPageCount') ?? 0);
    const columns = Number(attrIfAny(location, 'colPageCount') ?? 1);
    const { top, left } = range;
    const filters = { top: top - 1 - rows, bottom: top - 2, left, right: left + columns * 3 - 2 };
    return [{ part, range, ...(rows > 0 && filters.top > 0 && { filters }) }];
  });
}

/**
 * Call it at the end of a step: refuses what changed only some cells of a report, unless the step laid the report itself
 * out anew. A report of which nothing is left goes.
 */
export function guardReports(step: WorkbookStep, before: Workbook): void {
  for (const sheet of step.book.sheets) {
    const old = before.sheets.find(({ id }) => id === sheet.id);
    // Inserted and deleted lines have looked after that themselves.
    if (!old || old === sheet || old.cells === sheet.cells || old.shifts !== sheet.shifts) continue;
    const kept = reportsOn(before, old).filter(
      ({ part }) => before.package.partVersion(part) === step.book.package.partVersion(part),
    );
    for (const report of kept) {
      if (isWritten(report, sheet, old)) removeCleared(step, sheet, report);
      else {
        const restyled = restyledCells(report, sheet, old);
        if (restyled.length > 0) noteNewLooks(step, sheet, report.part, restyled);
      }
    }
  }
}

function isWritten({ range, filters }: Report, sheet: Sheet, old: Sheet): boolean {
  let found = false;
  const look = (row: number, column: number) => {
    found ||= rangeHolds(range, row, column) || (filters !== undefined && rangeHolds(filters, row, column));
  };
  const lookAt = (now: Cell | undefined, then: Cell | undefined) => {
    // A format may make a cell where none was.
    if ((now?.value ?? null) !== (then?.value ?? null) || now?.formula !== then?.formula) {
      look((now ?? then)!.row, (now ?? then)!.column);
    }
  };
  sheet.cells.forEachNewContent(old.cells, lookAt, look);
  return found;
}

function restyledCells({ range, filters }: Report, sheet: Sheet, old: Sheet): readonly Position[] {
  const found: Position[] = [];
  const [top, bottom] = [filters?.top ?? range.top, range.bottom];
  sheet.cells.forEachChange(
    old.cells,
    (now, then) => {
      const { row, column } = (now ?? then)!;
      const isOurs = rangeHolds(range, row, column) || (filters && rangeHolds(filters, row, column));
      if (isOurs && now?.styleIndex !== then?.styleIndex) found.push({ row, column });
    },
    (from, to) => from <= bottom && to >= top,
  );
  return found;
}

function removeCleared(step: WorkbookStep, sheet: Sheet, { part, range }: Report): void {
  let isCleared = true;
  sheet.cells.forEachIn(range, cell => {
    isCleared &&= isBlank(cell);
  });
  if (!isCleared) throw new UserFacingError(tr('This would change a part of a PivotTable.'));
  changeParts(step, parts => {
    parts.remove(part);
  });
  forgetSelection(step, sheet);
}
