// A workbook for a chart that lost its own: the numbers and names that its part keeps, in the cells that it names.
import { areasOf } from '#charts/data/area.ts';
import { cachesIn } from '#charts/data/caches.ts';
import { placedCells } from '#charts/data/kept-cells.ts';
import type { SourceCell } from '#charts/read/source-cells.ts';
import { valueIn } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { chartWorkbooks } from './chart-workbook.ts';
import { withoutFile } from './own-references.ts';
import { SheetDraft } from './sheet-draft.ts';

/** Nothing for a chart whose numbers were typed, or lie on several sheets. */
export function keptWorkbook(root: LosslessNode): Uint8Array | undefined {
  const cells: SourceCell[] = [];
  const hidden = { rows: new Set<number>(), columns: new Set<number>() };
  let sheet: string | undefined;
  for (const { reference, cache } of cachesIn(root)) {
    const [area, ...others] = areasOf(reference) ?? [];
    if (!area || others.length > 0) continue;
    const named = withoutFile(area.sheet);
    sheet ??= named;
    if (named !== sheet || !SheetDraft.holds(area.bottom, area.right)) return undefined;
    // Parts may keep only what shows of their cells. Which ones these were is lost, so the last ones are hidden.
    const count = Number(valueIn(cache, 'ptCount') ?? 0) || Number.POSITIVE_INFINITY;
    if (area.left === area.right)
      for (let row = area.top + count; row <= area.bottom; row++) hidden.rows.add(row);
    else if (area.top === area.bottom)
      for (let column = area.left + count; column <= area.right; column++) hidden.columns.add(column);
    cells.push(...placedCells(cache, [area]));
  }
  const draft = new SheetDraft();
  // A label may keep the text of a cell that a series keeps as its number: the number is written last.
  const isNumber = ({ value }: SourceCell) => Number(typeof value === 'number');
  for (const cell of cells.toSorted((one, other) => isNumber(one) - isNumber(other)))
    draft.put(cell.row!, cell.column!, typeof cell.value === 'number' ? cell.value : cell.text, cell.format);
  const { table, formats } = draft;
  return sheet === undefined || table.length === 0
    ? undefined
    : chartWorkbooks().create(sheet, table, formats, {
        rows: [...hidden.rows],
        columns: [...hidden.columns],
      });
}
