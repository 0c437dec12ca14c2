// A workbook for a chart that lost its own: the numbers and names that its part keeps, in the cells that it names.
import { areasOf } from '#charts/data/area.ts';
import { referenceOf } from '#charts/data/caches.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, textContent, valueIn, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { chartWorkbooks } from './chart-workbook.ts';
import { withoutFile } from './own-references.ts';
import { SheetDraft } from './sheet-draft.ts';

/** Nothing for a chart whose numbers were typed, or lie on several sheets. */
export function keptWorkbook(root: LosslessNode): Uint8Array | undefined {
  const sources = ['strRef', 'numRef'].flatMap(name => walk(root, name).map(source => ({ name, source })));
  const draft = new SheetDraft();
  const hidden = { rows: new Set<number>(), columns: new Set<number>() };
  let sheet: string | undefined;
  for (const { name, source } of sources) {
    const [area, ...others] = areasOf(referenceOf(source)) ?? [];
    if (!area || others.length > 0) continue;
    const named = withoutFile(area.sheet);
    sheet ??= named;
    if (named !== sheet || !SheetDraft.holds(area.bottom, area.right)) return undefined;
    const width = area.right - area.left + 1;
    const cache = first(source, name === 'numRef' ? 'numCache' : 'strCache');
    const usual = textContent(first(cache, 'formatCode') ?? '') || undefined;
    // Parts may keep only what shows of their cells. Which ones these were is lost, so the last ones are hidden.
    const count = Number(valueIn(cache, 'ptCount') ?? 0) || Number.POSITIVE_INFINITY;
    if (width === 1) for (let row = area.top + count; row <= area.bottom; row++) hidden.rows.add(row);
    else if (area.top === area.bottom)
      for (let column = area.left + count; column <= area.right; column++) hidden.columns.add(column);
    for (const point of cache ? elements(cache, 'pt') : []) {
      const at = Number(attribute(point, 'idx'));
      const text = textContent(first(point, 'v') ?? '');
      const [row, column] = [area.top + Math.floor(at / width), area.left + (at % width)];
      if (row > area.bottom) continue;
      const value = name === 'numRef' && Number.isFinite(Number(text)) ? Number(text) : text;
      draft.put(row, column, value, attribute(point, 'formatCode') ?? usual);
    }
  }
  const { table, formats } = draft;
  return sheet === undefined || table.length === 0
    ? undefined
    : chartWorkbooks().create(sheet, table, formats, {
        rows: [...hidden.rows],
        columns: [...hidden.columns],
      });
}
