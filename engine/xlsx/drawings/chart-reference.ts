// How charts name cells that a person named in another way: by a defined name, a table or whole columns.
import { unionText } from '#charts/data/area.ts';
import { referencedAreas } from '#xlsx/calculation/readers/referenced-areas.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import { sheetNamed, type Workbook } from '#xlsx/model/workbook.ts';

/** Names stay names, so that the chart follows them. Nothing where the text names no cells; `home` is meant without a sheet. */
export function chartReference(book: Workbook, home: Sheet, text: string): string | undefined {
  const areas = referencedAreas(book, home, text);
  if (!areas || areas.length === 0) return undefined;
  return (
    definedName(book, home, text) ??
    unionText(areas.map(({ sheet, range }) => ({ ...range, sheet: sheet.name })))
  );
}

function definedName(book: Workbook, home: Sheet, text: string): string | undefined {
  const mark = text.lastIndexOf('!');
  const prefix = text
    .slice(0, Math.max(mark, 0))
    .replace(/^'([\s\S]*)'$/, '$1')
    .replaceAll("''", "'");
  const wanted = text
    .slice(mark + 1)
    .trim()
    .toLowerCase();
  const sheet = mark < 0 ? home : sheetNamed(book, prefix);
  const found = book.names.filter(({ name }) => name.toLowerCase() === wanted);
  const own = found.find(each => each.sheet !== undefined && each.sheet === sheet?.id);
  if (own) return `${sheetPrefixText(sheet!.name)}!${own.name}`;
  return found.find(each => each.sheet === undefined)?.name;
}
