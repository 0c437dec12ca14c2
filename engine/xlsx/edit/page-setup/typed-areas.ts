// Print areas and titles as a person types them.
import { tr } from '#types/tr.ts';
import type { Range } from '#xlsx/model/address.ts';
import { parseArea, splitAreas } from '#xlsx/print/page-setup.ts';
import { PageSetupError } from './update-page-setup.ts';

/** The ranges of a reference such as "=Plan!$A:$B" or "A1:D20,F1:G5"; none for an empty one. */
export function typedAreas(text: string): readonly Range[] {
  const areas = splitAreas(text.trim().replace(/^=/, '')).map(parseArea);
  const known = areas.filter(area => area !== undefined);
  if (known.length < areas.length || (known.length === 0 && text.trim() !== '')) {
    throw new PageSetupError(
      tr('“{text}” names no cells. Type a reference such as A1:D20, or point at the cells.', { text }),
    );
  }
  return known;
}

/** The rows or columns that a reference covers, to be repeated on each page; a single one needs no colon. */
export function typedLines(text: string, axis: 'row' | 'column'): readonly [number, number] | null {
  const areas = typedAreas(text.replace(/^\s*(\$?(?:\d+|[a-z]+))\s*$/i, '$1:$1'));
  const [area] = areas;
  if (!area) return null;
  if (areas.length > 1) {
    throw new PageSetupError(tr('Only rows or columns that lie side by side can be repeated on each page.'));
  }
  return axis === 'row' ? [area.top, area.bottom] : [area.left, area.right];
}
