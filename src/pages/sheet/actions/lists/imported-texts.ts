// Text files in sheets: brought in once, and read again when they have changed.
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { type Done, longChange } from '#pages/sheet/session/long-work.ts';
import type { SheetSession } from '#pages/sheet/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { connectText } from '#xlsx/edit/data/imports/connect-text.ts';
import { type ImportedText, importedInto, importedTexts } from '#xlsx/edit/data/imports/imported-texts.ts';
import { type FreshText, linesAtOnce, refreshingTexts } from '#xlsx/edit/data/imports/refresh-texts.ts';
import type { TextSource } from '#xlsx/edit/data/imports/text-source.ts';
import { widenForText } from '#xlsx/edit/data/imports/widen-for-text.ts';
import { enterFields } from '#xlsx/edit/data/tools/text-to-columns.ts';
import { insertSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { lastColumn, lastRow, type Range, rangeHolds } from '#xlsx/model/address.ts';
import { isBlank } from '#xlsx/model/cell.ts';

export interface TextImport {
  readonly records: readonly (readonly string[])[];
  /** Where it comes from; without a path, nobody will be able to refresh it. */
  readonly source: TextSource;
  /** On a sheet of its own, in place of the cells from the active one on. */
  readonly onNewSheet: boolean;
}

type Placed = Pick<TextImport, 'records' | 'source'>;

function placeOf(session: SheetSession, { records, source }: Placed, onNewSheet: boolean): Range {
  const { row, column } = onNewSheet ? { row: 1, column: 1 } : session.selection.active;
  const kept = records.map(fields => fields.filter((_, at) => source.formats[at] !== 'skip').length);
  const width = kept.reduce((most, each) => Math.max(most, each), 1);
  const range = {
    top: row,
    left: column,
    bottom: row + Math.max(records.length, 1) - 1,
    right: column + width - 1,
  };
  if (range.bottom <= lastRow && range.right <= lastColumn) return range;
  throw new UserFacingError(
    tr('The text has more rows or columns than fit here. Select a cell nearer to the sheet’s start.'),
  );
}

/** Whether cells that hold something would be lost. */
export function importOverwrites(session: SheetSession, rows: number, columns: number): boolean {
  const { row, column } = session.selection.active;
  const { cells } = session.sheet;
  const range = { top: row, left: column, bottom: row + rows - 1, right: column + columns - 1 };
  let found = false;
  cells.forEachIn(range, cell => {
    found ||= !isBlank(cell);
  });
  return found;
}

/** The cells keep where they come from. */
export function importText(session: SheetSession, { records, source, onNewSheet }: TextImport): Done {
  const { editor, sheet, selection } = session;
  const range = placeOf(session, { records, source }, onNewSheet);
  const names = { doing: tr('Importing…'), step: tr('Import Text') };
  const { formats, signs } = source;
  return longChange(
    session,
    names,
    function* () {
      const { id } = onNewSheet ? insertSheet(editor, undefined, sheet.tab) : sheet;
      for (const [at, fields] of records.entries()) {
        if (at % linesAtOnce === 0) yield at / records.length;
        enterFields(editor, id, range.top + at, range.left, fields, { formats, signs });
      }
      if (source.path) connectText(editor, id, range, source);
      widenForText(editor, id, range);
    },
    () => session.select(selectedRange(range, onNewSheet ? { row: 1, column: 1 } : selection.active), true),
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

export function importedHere({ book, sheet, selection, options }: SheetSession): readonly ImportedText[] {
  const { row, column } = selection.active;
  return importedInto(book, sheet, options.locale).filter(({ range }) => rangeHolds(range, row, column));
}

export function refreshTexts(session: SheetSession, files: readonly FreshText[]): Done {
  const names = { doing: tr('Refreshing…'), step: tr('Refresh') };
  return longChange(session, names, () => refreshingTexts(session.editor, files));
}
