// Whether charts show cells of a list.
import { readSources } from '#charts/data/series-sources.ts';
import { first } from '#core/lossless/find.ts';
import { referencedAreas } from '#xlsx/calculation/readers/referenced-areas.ts';
import { type Range, rangesMeet } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { WorkbookParts } from '#xlsx/package/workbook-parts.ts';

/** On any sheet; PivotCharts show their report alone. */
export function isCharted(book: Workbook, home: Sheet, range: Range): boolean {
  const { package: source } = book;
  const parts = new WorkbookParts(source);
  return source
    .partNames()
    .filter(name => /^xl\/charts\/chart[^/]*\.xml$/i.test(name))
    .some(part => {
      const root = first(parts.read(part))!;
      if (first(root, 'pivotSource')) return false;
      // Only the values of a series count; a chart that takes just its categories from the range
      // doesn't make it charted.
      return readSources(root).some(({ values }) => {
        // Typed values have no leading “=” and so no areas. A reference that names no sheet is
        // read from `home`.
        const areas = values.startsWith('=') ? referencedAreas(book, home, values.slice(1)) : undefined;
        // Touching is enough: a series over B5:B20 meets a list in A2:C9, though most of its cells
        // lie below.
        return areas?.some(area => area.sheet.id === home.id && rangesMeet(area.range, range));
      });
    });
}
