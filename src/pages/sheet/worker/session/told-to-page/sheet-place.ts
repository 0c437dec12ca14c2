// What the person looks at in a workbook.

import { selectedRange } from '#pages/sheet/selection/selection.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { SheetPlace } from '#shared/documents/document-place.ts';
import type { Selection } from '#xlsx/edit/history/history.ts';
import { cellAddress, parseRange, rangeText } from '#xlsx/model/address.ts';

export function sheetPlace(session: SheetSession): SheetPlace {
  const { sheet, selection, chart, book, objects } = session;
  const { rows, columns } = session.window();
  const [down, across] = [rows.spans(), columns.spans()];
  // One range around all spans, from the first line of the first to the last line of the last: row
  // spans 1 to 2 and 40 to 60 give 1 to 60, with the rows between them. Both axes need at least
  // one span.
  const visible = {
    top: down[0]!.first,
    left: across[0]!.first,
    bottom: down.at(-1)!.last,
    right: across.at(-1)!.last,
  };
  const { row, column } = selection.active;
  return {
    kind: 'xlsx',
    sheet: chart?.name ?? sheet.name,
    activeCell: cellAddress(row, column),
    selection: selection.ranges.map(rangeText),
    selectedObjects: objects.selected(book, sheet, session.geometry(sheet)).map(({ name }) => name),
    visible: rangeText(visible),
  };
}

/** What was selected before a step, and behind it. */
export interface StepPlaces {
  readonly before?: SelectedCells | undefined;
  readonly after?: SelectedCells | undefined;
}

type SelectedCells = Pick<SheetPlace, 'sheet' | 'activeCell' | 'selection'>;

/** Those of the last step that can be taken back. */
export function placesOfLastStep({ editor, book }: SheetSession): StepPlaces {
  const placed = (selection: Selection | undefined): SelectedCells | undefined => {
    // Found by id, so a sheet renamed since the step is told by its present name; one that is gone
    // gives no place.
    const sheet = book.sheets.find(({ id }) => id === selection?.sheet);
    if (!selection || !sheet) return undefined;
    const { row, column } = selection.activeCell;
    return {
      sheet: sheet.name,
      activeCell: cellAddress(row, column),
      selection: selection.ranges.map(rangeText),
    };
  };
  // With an empty history there is no step, and both places are undefined.
  const step = editor.history.done.at(-1);
  return { before: placed(step?.selectionBefore), after: placed(step?.selectionAfter) };
}

/** Selects what was selected there. */
export function returnTo(session: SheetSession, { sheet: name, activeCell, selection }: SelectedCells): void {
  // Sheets are found by name here. A chart sheet is only brought to the front, as it has no cells
  // to select, and an unknown name changes nothing.
  const { sheets, chartSheets } = session.book;
  const chart = chartSheets.find(each => each.name === name);
  const sheet = sheets.find(each => each.name === name);
  if (chart) session.showSheet(chart.id);
  if (chart || !sheet) return;
  // The sheet comes first, since the calls below name cells but no sheet.
  session.showSheet(sheet.id);
  const { top: row, left: column } = parseRange(activeCell);
  const ranges = selection.map(parseRange);
  // The last range and the active cell make the selection, then `ranges` puts back the others too;
  // the list must not be empty.
  session.select({ ...selectedRange(ranges.at(-1)!, { row, column }), ranges }, true);
  session.reveal({ row, column });
}
