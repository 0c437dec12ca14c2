// The words that a report writes itself. One that was made in another language keeps them.
import { attr, child, children, type XmlNode } from '#core/xml/node.ts';
import { tr } from '#types/tr.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { readDefinition, valuesField } from '#xlsx/pivots/model/definition.ts';

export interface PivotCaptions {
  readonly rows: string;
  readonly columns: string;
  readonly values: string;
  readonly grandTotal: string;
  readonly blank: string;
  readonly all: string;
  readonly several: string;
}

export const usualCaptions: PivotCaptions = {
  rows: tr('Row Labels'),
  columns: tr('Column Labels'),
  values: tr('Values'),
  grandTotal: tr('Grand Total'),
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
  const found: Partial<PivotCaptions> = {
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
  const told = Object.entries(found).filter(([, caption]) => caption !== undefined);
  return { ...usualCaptions, ...Object.fromEntries(told) };
}
