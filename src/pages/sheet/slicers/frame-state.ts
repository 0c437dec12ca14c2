// What the ribbon shows of the selected slicer or timeline.
import { attr, booleanAttr, descendants } from '#core/xml/node.ts';
import { selectedObjects } from '#pages/sheet/objects/object-actions.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { SlicerChange, TimelineChange } from '#xlsx/edit/slicers/frame-settings.ts';
import { slicerNamed } from '#xlsx/slicers/read-slicers.ts';
import { timelineNamed } from '#xlsx/slicers/read-timelines.ts';

/**
 * `kind` tells the two forms apart. `Required` makes every setting that a change may leave out
 * present here, so the ribbon has a value to show for each of them.
 */
export type FrameState = {
  readonly name: string;
  readonly source: string;
  readonly filtersPivots: boolean;
} & (
  | ({ readonly kind: 'slicer' } & Required<SlicerChange>)
  | ({ readonly kind: 'timeline' } & Required<TimelineChange>)
);

export function frameState(session: SheetSession): FrameState | undefined {
  // Only a single selected object counts: with two slicers selected, or with an object that has no
  // filter, there is no state to show.
  const [object, ...others] = selectedObjects(session);
  if (!object?.filter || others.length > 0) return undefined;
  const { book, sheet } = session;
  const { kind, name } = object.filter;
  if (kind === 'timeline') {
    const timeline = timelineNamed(book, sheet, name);
    if (!timeline) return undefined;
    const { caption, level, style, shows, source } = timeline;
    return {
      kind,
      name,
      source,
      filtersPivots: true,
      caption,
      level,
      style,
      showsHeader: shows.header,
      showsSelection: shows.selection,
      showsLevel: shows.level,
      showsScrollBar: shows.scrollBar,
    };
  }
  const slicer = slicerNamed(book, sheet, name);
  if (!slicer) return undefined;
  const { caption, showsCaption, columns, rowHeight, style, source, cachePart } = slicer;
  const cache = book.package.xml(cachePart);
  // A `tabular` element comes first in the list, so `tableSlicerCache` is read only where the
  // cache has none.
  const [sorting] = [...descendants(cache, 'tabular'), ...descendants(cache, 'tableSlicerCache')];
  const crossFilter = attr(sorting, 'crossFilter', 'showItemsWithDataAtTop');
  // The fallback `showItemsWithDataAtTop` is left out of this table on purpose of the lookup
  // below: it finds nothing there and ends as 'last', as does any value not listed. 'none' becomes
  // 'plain'.
  const ways = { none: 'plain', showItemsWithNoData: 'marked' } as const;
  // The mere presence of this element hides empty items, and it wins over whatever `crossFilter`
  // says.
  const isHidden = descendants(cache, 'slicerCacheHideItemsWithNoData').length > 0;
  return {
    kind,
    name,
    source,
    filtersPivots: slicer.kind === 'pivot',
    caption,
    showsCaption,
    columns,
    rowHeight,
    style,
    descending: attr(sorting, 'sortOrder') === 'descending',
    byLists: booleanAttr(sorting, 'customListSort') ?? true,
    emptyItems: isHidden ? 'hidden' : (ways[crossFilter as keyof typeof ways] ?? 'last'),
  };
}
