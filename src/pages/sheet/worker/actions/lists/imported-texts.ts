// Text files in sheets: brought in once, and read again when they have changed.
import { child } from '#core/xml/node.ts';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { type Done, longChange } from '#pages/sheet/worker/session/requests/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { connectText } from '#xlsx/edit/data/imports/connect-text.ts';
import {
  connectionsOf,
  type ImportedText,
  importedInto,
  importedTexts,
} from '#xlsx/edit/data/imports/imported-texts.ts';
import { holdsSomething } from '#xlsx/edit/data/imports/refresh/columns-beside.ts';
import {
  type FreshText,
  linesAtOnce,
  refreshingTexts,
} from '#xlsx/edit/data/imports/refresh/refresh-texts.ts';
import { fileName, type TextSource } from '#xlsx/edit/data/imports/text-source.ts';
import { widenForText } from '#xlsx/edit/data/imports/widen-for-text.ts';
import { enterFields } from '#xlsx/edit/data/tools/text-to-columns.ts';
import { insertSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { growTable, growthFor } from '#xlsx/edit/tables/grow-table.ts';
import {
  lastColumn,
  lastRow,
  type Position,
  parseRange,
  type Range,
  rangeHolds,
  rangesMeet,
} from '#xlsx/model/address.ts';
import { cutText } from '#xlsx/text-files/cut-text.ts';

export interface TextImport {
  readonly text: string;
  /** Where it comes from, and how it is cut. */
  readonly source: TextSource;
  /** On a sheet of its own, in place of the cells from the active one on. */
  readonly onNewSheet: boolean;
  /** The person knows that cells are written over. */
  readonly replaces: boolean;
}

type Records = readonly (readonly string[])[];

function placeOf({ row, column }: Position, records: Records, { formats }: TextSource): Range {
  const widths = records.map(fields => fields.filter((_, at) => formats[at] !== 'skip').length);
  const range = {
    top: row,
    left: column,
    bottom: row + Math.max(records.length, 1) - 1,
    right: column + widths.reduce((most, each) => Math.max(most, each), 1) - 1,
  };
  if (range.bottom <= lastRow && range.right <= lastColumn) return range;
  throw new UserFacingError(
    tr('The text has more rows or columns than fit here. Select a cell nearer to the sheet’s start.'),
  );
}

/** The cells keep where they come from. "occupied": nothing was done, since cells that hold something would be lost. */
export function importText(session: SheetSession, given: TextImport): Done | 'occupied' {
  const { editor, sheet, selection } = session;
  const { text, source, onNewSheet, replaces } = given;
  const records = cutText(text, source.cuts).slice(source.firstLine - 1);
  const start = onNewSheet ? { row: 1, column: 1 } : selection.active;
  const range = placeOf(start, records, source);
  if (!onNewSheet && !replaces && holdsSomething(sheet.cells, range)) return 'occupied';
  const { formats, signs } = source;
  return longChange(
    session,
    { doing: tr('Importing…'), step: tr('Import Text') },
    function* () {
      const { id } = onNewSheet ? insertSheet(editor, undefined, sheet.tab) : sheet;
      for (const [at, fields] of records.entries()) {
        if (at % linesAtOnce === 0) yield at / records.length;
        enterFields(editor, id, range.top + at, range.left, fields, { formats, signs });
      }
      const growth = onNewSheet ? undefined : growthFor(editor.sheet(id), range);
      // Rows below a table become its own, and those of a table come from no file.
      if (growth) growTable(editor, id, growth);
      else connectText(editor, id, range, source);
      widenForText(editor, id, range);
    },
    () => session.select(selectedRange(range, start), true),
  );
}

/** What the page needs to know to read a file again. */
export type RefreshedFile = Pick<ImportedText, 'part'> & Pick<TextSource, 'path' | 'asks'>;

/** The files of the range in which the active cell lies, or of the whole workbook. */
export function filesToRefresh(session: SheetSession, which: 'here' | 'all'): readonly RefreshedFile[] {
  const { book, options } = session;
  const found = which === 'all' ? importedTexts(book, options.locale) : importedHere(session);
  return found.map(({ part, source: { path, asks } }) => ({ part, path, asks }));
}

/** Names of the files from which cells of the sheet in front were filled, among those that the text names. */
export function filesBehind({ book, sheet, options }: SheetSession, cells: string): readonly string[] {
  const area = parseRange(cells);
  return importedInto(book, sheet, options.locale)
    .filter(({ range }) => rangesMeet(range, area))
    .map(({ source }) => fileName(source.path));
}

/** Whether the workbook gets data from elsewhere too, such as databases. */
export const hasOtherSources = ({ book }: SheetSession): boolean =>
  connectionsOf(book).some(connection => !child(connection, 'textPr'));

export function importedHere({ book, sheet, selection, options }: SheetSession): readonly ImportedText[] {
  const { row, column } = selection.active;
  return importedInto(book, sheet, options.locale).filter(({ range }) => rangeHolds(range, row, column));
}

export function refreshTexts(session: SheetSession, files: readonly FreshText[]): Done {
  const names = { doing: tr('Refreshing…'), step: tr('Refresh') };
  return longChange(session, names, () => refreshingTexts(session.editor, files));
}
