// What the ribbon shows of the table that the active cell lies in.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { alternativeText, hasFilterButtons, lookOf } from '#xlsx/edit/tables/table-facts.ts';
import { rangeText } from '#xlsx/model/address.ts';
import { type TableLook, tableAt } from '#xlsx/model/sheet.ts';

export interface TableState extends TableLook {
  readonly name: string;
  /**
   * As text, with the header row and the total row included; the dialog for resizing starts from
   * it.
   */
  readonly range: string;
  readonly columns: readonly string[];
  readonly headerRow: boolean;
  readonly totalRow: boolean;
  readonly filterButtons: boolean;
  readonly title: string;
  readonly description: string;
  /** The active cell shows a total. */
  readonly onTotal: boolean;
}

/**
 * Gathers plain values from three places: the table in the model, its look, and its alternative
 * text from the book. Outside a table there is no state, and the commands for tables go by that.
 */
export function tableState({ book, sheet, selection }: SheetSession): TableState | undefined {
  const { row, column } = selection.active;
  const table = tableAt(sheet, row, column);
  if (!table) return undefined;
  const { name, part, range, headerRows, totalsRows } = table;
  // Missing texts become empty ones, so that the form always has a string to start from.
  const { title = '', description = '' } = alternativeText(book, part);
  return {
    ...lookOf(book, part),
    name,
    range: rangeText(range),
    columns: table.columns,
    headerRow: headerRows > 0,
    totalRow: totalsRows > 0,
    filterButtons: hasFilterButtons(book, table),
    title,
    description,
    onTotal: totalsRows > 0 && row === range.bottom,
  };
}
