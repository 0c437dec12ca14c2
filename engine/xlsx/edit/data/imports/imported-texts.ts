// Texts in sheets that can be refreshed: a query table tells their place, a connection the file that they come from.
import { attr, booleanAttr, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type ImportedColumns, readColumns } from './imported-columns.ts';
import { readOwnRows } from './own-lines.ts';
import { type QueryTable, queryTablesOn } from './query-tables.ts';
import { readTextSource, type TextSource } from './text-source.ts';

/** What becomes of the cells below when a refresh brings more lines or fewer. */
export type Growth = 'insertDelete' | 'insertClear' | 'overwriteClear';

export interface ImportedText extends Omit<QueryTable, 'settings'> {
  readonly growth: Growth;
  readonly source: TextSource;
  readonly columns: ImportedColumns;
  /** Rows of the range that hold lines of the person's own. */
  readonly ownRows: readonly number[];
}

/** Everything outside from which the workbook gets data. */
export function connectionsOf({ package: source, part }: Workbook): readonly XmlNode[] {
  const connections = source.related(part, 'connections');
  return connections && source.has(connections) ? children(source.xml(connections), 'connection') : [];
}

/** Those of all sheets, in their order. `locale` is the person's region. */
export const importedTexts = (book: Workbook, locale = 'en-US'): readonly ImportedText[] =>
  book.sheets.flatMap(sheet => importedInto(book, sheet, locale));

/** Those of one sheet. Ranges that other sources fill are left out. */
export function importedInto(book: Workbook, sheet: Sheet, locale = 'en-US'): readonly ImportedText[] {
  const known = connectionsOf(book);
  if (known.length === 0) return [];
  return queryTablesOn(book, sheet).flatMap(({ settings, ...table }): readonly ImportedText[] => {
    const text = child(
      known.find(each => numberAttr(each, 'id') === table.connection),
      'textPr',
    );
    if (!text || booleanAttr(settings, 'disableRefresh')) return [];
    const growth = attr(settings, 'growShrinkType', 'insertDelete') as Growth;
    const columns = readColumns(settings, table.range.right - table.range.left + 1);
    const ownRows = readOwnRows(settings, table.range);
    return [{ ...table, growth, source: readTextSource(text, locale), columns, ownRows }];
  });
}
