// The words that a report writes itself. One that was made in another language keeps them.
import { attr, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { tr } from '#types/tr.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { placesOfFields, readDefinition, valuesField } from '#xlsx/pivots/model/definition.ts';

export interface PivotCaptions {
  readonly rows: string;
  readonly columns: string;
  readonly values: string;
  readonly grandTotal: string;
  /** What a group's total is called, with "{item}" in place of the group. */
  readonly groupTotal: string;
  readonly blank: string;
  readonly all: string;
  readonly several: string;
}

export const usualCaptions: PivotCaptions = {
  rows: tr('Row Labels'),
  columns: tr('Column Labels'),
  values: tr('Values'),
  grandTotal: tr('Grand Total'),
  groupTotal: tr('{item} Total'),
  blank: tr('(blank)'),
  all: tr('(All)'),
  several: tr('(Multiple Items)'),
};

/** The words that stand in the report now, where they can be told from names and items; else the usual ones. */
export function captionsOf(sheet: Sheet, root: XmlNode): PivotCaptions {
  const { range, rows, columns, pages, fields, values, ...definition } = readDefinition(root);
  const location = child(root, 'location');
  const textAt = (row: number, column: number) => {
    const value = row > 0 ? sheet.cells.valueAt(row, column) : null;
    return typeof value === 'string' && value.trim() !== '' ? value : undefined;
  };
  const firstRow = range.top + Number(attr(location, 'firstDataRow', '1'));
  const firstColumn = range.left + Number(attr(location, 'firstDataCol', '1'));
  const { isCompact, rowHeaderCaption, columnHeaderCaption, grandTotalCaption } = definition;
  const hasColumns = columns.some(field => field !== valuesField);
  const lastLine = children(child(root, 'rowItems'), 'i').at(-1);
  const isTotal = attr(lastLine, 't') === 'grand' && !(rows.includes(valuesField) && values.length > 1);
  const found: { -readonly [Name in keyof PivotCaptions]?: string | undefined } = {
    ...(isCompact && !rowHeaderCaption && rows.length > 0 && { rows: textAt(firstRow - 1, range.left) }),
    ...(isCompact && !columnHeaderCaption && hasColumns && { columns: textAt(range.top, firstColumn) }),
    ...(isTotal && !grandTotalCaption && { grandTotal: textAt(range.bottom, range.left) }),
  };
  pages.forEach(({ field, item }, at) => {
    if (item !== undefined) return;
    const isPart = fields[field]?.items.some(({ isHidden }) => isHidden);
    Object.assign(found, {
      [isPart ? 'several' : 'all']: textAt(range.top - pages.length - 1 + at, range.left + 1),
    });
  });
  const headerRow = range.top + Number(attr(location, 'firstHeaderRow', '1'));
  const places = placesOfFields(readDefinition(root));
  // Totals beside several values carry the names of these.
  const linesOf = (axis: readonly number[], name: string) =>
    axis.includes(valuesField) ? undefined : child(root, name);
  found.groupTotal =
    groupTotalOf(linesOf(rows, 'rowItems'), (line, level) =>
      textAt(firstRow + line, range.left + (places[level]?.column ?? 0)),
    ) ??
    groupTotalOf(linesOf(columns, 'colItems'), (line, level) =>
      textAt(headerRow + level, firstColumn + line),
    ) ??
    (found.grandTotal && found.grandTotal !== usualCaptions.grandTotal
      ? `{item} ${totalWord(found.grandTotal)}`
      : undefined);
  const told = Object.entries(found).filter(([, caption]) => caption !== undefined);
  return { ...usualCaptions, ...Object.fromEntries(told) };
}

/** Told by the first total whose group is named by a text; `textAt` gives what heads a line at a level. */
function groupTotalOf(
  items: XmlNode | undefined,
  textAt: (line: number, level: number) => string | undefined,
): string | undefined {
  const heads: (string | undefined)[] = [];
  for (const [line, item] of children(items, 'i').entries()) {
    const [type, first] = [attr(item, 't', 'data'), numberAttr(item, 'r', 0)];
    if (type === 'data')
      children(item, 'x').forEach((_, at) => {
        heads[first + at] = textAt(line, first + at);
      });
    const [head, total] = [heads[first], type === 'default' && textAt(line, first)];
    if (head && total && total !== head && total.includes(head)) return total.replace(head, () => '{item}');
  }
  return undefined;
}

/** What other languages call a group's total where it isn't the last word of the grand total. */
const totalWords: Readonly<Record<string, string>> = {
  Gesamtergebnis: 'Ergebnis',
  'Total général': 'Total',
  'Total general': 'Total',
  'Total Geral': 'Total',
  'Totale complessivo': 'Totale',
  Eindtotaal: 'Totaal',
  'Suma końcowa': 'Suma',
};

/** For reports in another language that have no group's total yet. */
function totalWord(grandTotal: string): string {
  const last = grandTotal.slice(grandTotal.lastIndexOf(' ') + 1);
  return totalWords[grandTotal] ?? last.charAt(0).toUpperCase() + last.slice(1);
}
