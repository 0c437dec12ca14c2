// Texts in sheets that can be refreshed: a query table tells their place, a connection the file that they come from.
import { attr, booleanAttr, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { DefinedName, Workbook } from '#xlsx/model/workbook.ts';
import { decodeXstring } from '#xlsx/read/cells/shared-strings.ts';
import { referencedRange } from '#xlsx/read/referenced-range.ts';
import { readTextSource, type TextSource } from './text-source.ts';

/** What becomes of the cells below when a refresh brings more lines or fewer. */
export type Growth = 'insertDelete' | 'insertClear' | 'overwriteClear';

export interface ImportedText {
  /** The part of its query table, by which it is known. */
  readonly part: string;
  /** The sheet's id. */
  readonly sheet: number;
  readonly range: Range;
  /** Stands for the range, and follows it. */
  readonly name: DefinedName;
  /** The connection's number. */
  readonly connection: number;
  readonly growth: Growth;
  readonly source: TextSource;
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
  const { package: source } = book;
  const known = connectionsOf(book);
  if (known.length === 0) return [];
  return source.relationships(sheet.part).flatMap(({ type, target, external }): ImportedText[] => {
    if (external || !type.endsWith('/queryTable') || !source.has(target)) return [];
    const query = source.xml(target);
    const id = numberAttr(query, 'connectionId');
    const text = child(
      known.find(each => numberAttr(each, 'id') === id),
      'textPr',
    );
    const wanted = decodeXstring(attr(query, 'name')).toLowerCase();
    const name = book.names.find(each => each.sheet === sheet.id && each.name.toLowerCase() === wanted);
    const place = name && referencedRange(book, sheet, name.formula);
    if (id === undefined || !text || !name || place?.sheet !== sheet) return [];
    if (booleanAttr(query, 'disableRefresh')) return [];
    return [
      {
        part: target,
        sheet: sheet.id,
        range: place.range,
        name,
        connection: id,
        growth: attr(query, 'growShrinkType', 'insertDelete') as Growth,
        source: readTextSource(text, locale),
      },
    ];
  });
}
