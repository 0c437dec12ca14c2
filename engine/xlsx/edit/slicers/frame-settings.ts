// How slicers and timelines look, and how slicers list their items.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create, keepChildren } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { PivotTableError } from '#xlsx/edit/pivots/cache/source-columns.ts';
import { assertAllowed } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { connectedReports, type FrameKind, framesOn, type StoredFrame } from '#xlsx/slicers/frame-parts.ts';
import { isoDay, parseDay, periodAt, type TimeLevel, timeLevels } from '#xlsx/slicers/periods.ts';
import { newest } from './add-frame.ts';
import { followReports } from './follow-reports.ts';

/** What isn't named stays. */
export interface SlicerChange {
  readonly caption?: string;
  readonly showsCaption?: boolean;
  /**
   * Rounded and kept from 1 to 20,000 when written; 1 is the usual number and takes the attribute
   * out.
   */
  readonly columns?: number;
  /** The height of a button in points. */
  readonly rowHeight?: number;
  /**
   * An empty string takes the attribute out, which goes back to the default style.
   */
  readonly style?: string;
  readonly descending?: boolean;
  /** Days and months follow the calendar. */
  readonly byLists?: boolean;
  /** What becomes of items that other filters leave nothing of. */
  readonly emptyItems?: 'hidden' | 'last' | 'marked' | 'plain';
}

/**
 * Members left undefined change nothing. A new level also moves the scroll position to the start
 * of a period of that level.
 */
export interface TimelineChange {
  readonly caption?: string;
  readonly level?: TimeLevel;
  readonly style?: string;
  readonly showsHeader?: boolean;
  readonly showsSelection?: boolean;
  readonly showsLevel?: boolean;
  readonly showsScrollBar?: boolean;
}

/**
 * Upper and lower case don't matter here, but the frame given back has its name as stored. Callers
 * should pass that one on, since editEntry compares names exactly.
 */
export function frameNamed(editor: WorkbookEditor, sheet: Sheet, kind: FrameKind, name: string): StoredFrame {
  const found = framesOn(editor.book, sheet, kind).find(
    each => each.name.toLowerCase() === name.toLowerCase(),
  );
  if (found) return found;
  throw new PivotTableError(
    kind === 'slicer'
      ? tr('There is no slicer named “{name}”.', { name })
      : tr('There is no timeline named “{name}”.', { name }),
  );
}

/**
 * Rounds first and limits then: with 1 to 20,000, 2.6 gives 3, 0.4 gives 1 and 30,000 gives
 * 20,000.
 */
const limited = (value: number, least: number, most: number) =>
  Math.min(Math.max(Math.round(value), least), most);

/**
 * Three cases: undefined leaves the attribute as it is, the usual value or an empty string removes
 * it, and anything else is written. For “showCaption”, usually “1”, false writes “0” and true
 * removes the attribute.
 */
function setUnlessUsual(
  element: LosslessNode,
  name: string,
  value: string | undefined,
  usual?: string,
): void {
  if (value === undefined) return;
  setAttribute(element, name, value === usual || value === '' ? undefined : value);
}

/**
 * Undefined passes through, so that setUnlessUsual can tell “not named” from “off”.
 */
const flag = (on: boolean | undefined) => (on === undefined ? undefined : on ? '1' : '0');

/** Call it within a step. */
export function changeSlicer(editor: WorkbookEditor, sheet: Sheet, name: string, change: SlicerChange): void {
  assertAllowed(sheet, 'objects');
  const stored = frameNamed(editor, sheet, 'slicer', name);
  const { caption, showsCaption, columns, rowHeight, style } = change;
  editEntry(editor, stored, entry => {
    // Set directly, not by setUnlessUsual, because an empty caption is a value of its own here and
    // not a wish for the default.
    if (caption !== undefined) setAttribute(entry, 'caption', escapedText(caption));
    setUnlessUsual(entry, 'showCaption', flag(showsCaption), '1');
    setUnlessUsual(
      entry,
      'columnCount',
      columns === undefined ? columns : String(limited(columns, 1, 20_000)),
      '1',
    );
    setUnlessUsual(entry, 'style', style);
    // Points become EMUs, 12,700 to a point: 19 points are 241,300. Undefined and 0 both leave the
    // height alone, and a tiny height is raised to 1.
    const height = rowHeight && Math.max(Math.round(rowHeight * 12_700), 1);
    if (height) setAttribute(entry, 'rowHeight', height);
  });
  const { descending, byLists, emptyItems } = change;
  // The look is kept in the part of the slicer, sorting and empty items in its cache. Without any
  // of the latter the cache isn't touched.
  if (descending === undefined && byLists === undefined && emptyItems === undefined) return;
  editPart(editor, stored.cachePart, root => {
    // Slicers of PivotTables keep these attributes on “tabular”, those of tables on
    // “tableSlicerCache”.
    const [sorting] = [...walk(root, 'tabular'), ...walk(root, 'tableSlicerCache')];
    if (!sorting) return false;
    if (descending !== undefined)
      setUnlessUsual(sorting, 'sortOrder', descending ? 'descending' : 'ascending', 'ascending');
    setUnlessUsual(sorting, 'customListSort', flag(byLists), '1');
    if (emptyItems !== undefined) {
      // “hidden” and “last” both end up as the usual value, which removes the attribute. Only the
      // extension set below tells them apart.
      const marked = emptyItems === 'marked' ? 'showItemsWithNoData' : 'showItemsWithDataAtTop';
      setUnlessUsual(
        sorting,
        'crossFilter',
        emptyItems === 'plain' ? 'none' : marked,
        'showItemsWithDataAtTop',
      );
      // Called for every named choice, not just “hidden”, so that changing to another one also
      // takes the extension away.
      hideEmptyItems(root, emptyItems === 'hidden');
    }
    return true;
  });
  // The stored items are written in the slicer's order, so they have to be listed again after the
  // new sorting is in the part. A slicer of a table has no report and skips this.
  const [report] = connectedReports(editor.book, editor.book.package.xml(stored.cachePart));
  if (report) followReports(editor, report.part);
}

const hidesEmpty = '{470722E0-AACD-4C17-9CDC-17EF765DBC7E}';
const main = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';

/**
 * Adds or removes the extension whose mere presence hides items without data. Asking for the state
 * that is already there does nothing, so there is never a second one.
 */
function hideEmptyItems(root: LosslessNode, isHidden: boolean): void {
  const extensions = first(root, 'extLst');
  const known = elements(extensions).find(entry => attribute(entry, 'uri') === hidesEmpty);
  if (isHidden === (known !== undefined)) return;
  if (known && extensions) {
    keepChildren(extensions, each => each !== known);
    // An extension list that has become empty goes, too.
    if (elements(extensions).length === 0) keepChildren(root, each => each !== extensions);
    return;
  }
  // The prefixes are declared on the extension itself, so it doesn't depend on what the root
  // declares.
  const extension = create('x:ext', { uri: hidesEmpty, 'xmlns:x': main, 'xmlns:x15': newest }, [
    create('x15:slicerCacheHideItemsWithNoData'),
  ]);
  if (extensions) extensions.children.push(extension);
  else setChild(root, create(sameNamespace(root, 'extLst'), {}, [extension]));
}

/** Call it within a step. */
export function changeTimeline(
  editor: WorkbookEditor,
  sheet: Sheet,
  name: string,
  change: TimelineChange,
): void {
  assertAllowed(sheet, 'objects');
  const { caption, level, style, showsHeader, showsSelection, showsLevel, showsScrollBar } = change;
  editEntry(editor, frameNamed(editor, sheet, 'timeline', name), entry => {
    if (caption !== undefined) setAttribute(entry, 'caption', escapedText(caption));
    setUnlessUsual(entry, 'style', style);
    setUnlessUsual(entry, 'showHeader', flag(showsHeader), '1');
    setUnlessUsual(entry, 'showSelectionLabel', flag(showsSelection), '1');
    setUnlessUsual(entry, 'showTimeLevel', flag(showsLevel), '1');
    setUnlessUsual(entry, 'showHorizontalScrollbar', flag(showsScrollBar), '1');
    if (!level) return;
    // The level is stored as its position in timeLevels, so reordering that list would change the
    // meaning of stored timelines.
    setAttribute(entry, 'level', timeLevels.indexOf(level));
    const firstDay = parseDay(attribute(entry, 'scrollPosition'));
    // Snaps the view to a whole period: at the level of months, a position of 2026-05-17 becomes
    // 2026-05-01. A missing or unreadable position stays as it is.
    if (firstDay !== undefined)
      setAttribute(entry, 'scrollPosition', isoDay(periodAt(firstDay, level).start));
  });
}

/**
 * Passes the entry with exactly the frame's name to `change`. One part can hold the entries of
 * several frames, so the name has to be compared.
 */
function editEntry(
  editor: WorkbookEditor,
  { name, part }: StoredFrame,
  change: (entry: LosslessNode) => void,
): void {
  editPart(editor, part, root => {
    const entry = elements(root).find(each => attribute(each, 'name') === name);
    if (entry) change(entry);
    return entry !== undefined;
  });
}
