// What the person looks at in a workbook.
import type { SheetPlace } from '#shared/user-view.ts';
import { cellAddress, rangeText } from '#xlsx/model/address.ts';
import type { SheetSession } from './sheet-session.ts';

export function sheetPlace(session: SheetSession): SheetPlace {
  const { sheet, selection, chart, book, objects } = session;
  const { rows, columns } = session.window();
  // A frozen or split window shows several spans. The range runs from the first to the last: rows
  // 1–2 and 40–60 give 1 to 60, with those scrolled away between.
  const [down, across] = [rows.spans(), columns.spans()];
  const visible = {
    top: down[0]!.first,
    left: across[0]!.first,
    bottom: down.at(-1)!.last,
    right: across.at(-1)!.last,
  };
  const { row, column } = selection.active;
  // With a chart sheet in front, only the name is the chart's; cells and objects belong to the
  // worksheet behind it.
  return {
    kind: 'xlsx',
    sheet: chart?.name ?? sheet.name,
    activeCell: cellAddress(row, column),
    selection: selection.ranges.map(rangeText),
    selectedObjects: objects.selected(book, sheet, session.geometry(sheet)).map(({ name }) => name),
    visible: rangeText(visible),
  };
}
