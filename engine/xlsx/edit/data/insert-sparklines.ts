// Puts small charts into cells: one for each row or column of numbers.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetPrefixText } from '#xlsx/formula/language/sheet-prefix.ts';
import { cellAddress, type Range, rangeHolds, rangeText } from '#xlsx/model/address.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import {
  elementChildren,
  ensureChild,
  findDescendants,
  keepChildren,
  type RawElement,
  rawChild,
  rawElement,
  rawText,
  sameNamespace,
  setRawChild,
} from '#xlsx/raw-xml/element.ts';
import { worksheetOrder } from '#xlsx/raw-xml/schema-order.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';

const newer = 'http://schemas.microsoft.com/office/spreadsheetml/2009/9/main';
const formulas = 'http://schemas.microsoft.com/office/excel/2006/main';
/**
 * Written as the `uri` of a new `ext` element, which tells readers of the workbook what kind of
 * extension it holds.
 */
const extension = '{05C60535-1F16-4fd2-B633-F4F36F0B64E0}';

export type SparklineKind = 'line' | 'column' | 'stacked';

/** The cells lie in one row or column, with as many lines of data as there are cells. Call it within a step. */
export function insertSparklines(
  editor: WorkbookEditor,
  ref: SheetRef,
  place: Range,
  kind: SparklineKind,
  source: Sheet,
  data: Range,
): void {
  assertUnprotected(editor.sheet(ref));
  const [rows, columns] = [data.bottom - data.top + 1, data.right - data.left + 1];
  const count = (place.bottom - place.top + 1) * (place.right - place.left + 1);
  const isLine = place.top === place.bottom || place.left === place.right;
  // Square data fits both ways, and then the direction of the cells decides. For data of 3 rows
  // and 3 columns, three cells side by side get one column each, while three cells below each
  // other get one row each.
  const byRows =
    rows === count && !(columns === count && place.top === place.bottom && place.left < place.right);
  // A single cell takes the data whole, provided that it is one row or one column; a block such as
  // 3 by 3 for one cell is refused below.
  const isAll = count === 1 && (rows === 1 || columns === 1);
  if (!isLine || !(isAll || byRows || columns === count)) {
    throw new UserFacingError(
      tr('Choose as many cells as the data has rows or columns, in one row or column.'),
    );
  }
  // The part of the data for the cell at index `at`, counted from 0. By rows, index 1 of B2:D4
  // gives B3:D3; by columns it gives C2:C4.
  const lineOf = (at: number): Range => {
    if (isAll) return data;
    return byRows
      ? { ...data, top: data.top + at, bottom: data.top + at }
      : { ...data, left: data.left + at, right: data.left + at };
  };
  // Comes after the checks, so a refused choice leaves the old charts alone, and before the
  // insertion, which would otherwise lose its own new entries or leave two charts in one cell.
  removeSparklines(editor, ref, [place]);
  editSheetMarkup(editor, ref, root => {
    const made = (name: string, attrs = {}, children: Parameters<typeof rawElement>[2] = []) =>
      rawElement(name, attrs, children);
    const entries = Array.from({ length: count }, (_, at) => {
      const isDown = place.left === place.right;
      const cell = cellAddress(place.top + (isDown ? at : 0), place.left + (isDown ? 0 : at));
      const formula = `${sheetPrefixText(source.name)}!${rangeText(lineOf(at))}`;
      return made('x14:sparkline', {}, [made('xm:f', {}, [formula]), made('xm:sqref', {}, [cell])]);
    });
    const color = (name: string, rgb: string) => made(`x14:color${name}`, { rgb });
    const colors = [
      color('Series', 'FF376092'),
      ...['Negative', 'Axis', 'Markers', 'First', 'Last', 'High', 'Low'].map(name =>
        color(name, name === 'Axis' ? 'FF000000' : 'FFD00000'),
      ),
    ];
    const group = made(
      'x14:sparklineGroup',
      { type: kind === 'line' ? undefined : kind, displayEmptyCellsAs: 'gap' },
      [...colors, made('x14:sparklines', {}, entries)],
    );
    // Each insertion gets a group of its own, so its kind and colors don't touch the groups that
    // are there already.
    groupsOf(root).children.push(group);
    return true;
  });
}

function groupsOf(root: RawElement): RawElement {
  const known = findDescendants(rawChild(root, 'extLst'), 'sparklineGroups')[0];
  if (known) return known;
  const list = rawElement('x14:sparklineGroups', { 'xmlns:xm': formulas });
  // The prefixes `x14` and `xm` are declared here and on the list within, as the names of the
  // elements below them can't be resolved without that.
  const held = rawElement(sameNamespace(root, 'ext'), { uri: extension, 'xmlns:x14': newer }, [list]);
  ensureChild(root, 'extLst', worksheetOrder).children.push(held);
  return list;
}

/** Call it within a step. */
export function removeSparklines(editor: WorkbookEditor, ref: SheetRef, areas: readonly Range[]): void {
  editSheetMarkup(editor, ref, root => {
    const extensions = rawChild(root, 'extLst');
    const groups = findDescendants(extensions, 'sparklineGroups')[0];
    if (!extensions || !groups) return false;
    // An entry goes when the top left cell of its place lies in one of the areas.
    const isGone = (entry: RawElement) =>
      rangesIn(rawText(rawChild(entry, 'sqref'))).some(({ top, left }) =>
        areas.some(area => rangeHolds(area, top, left)),
      );
    let isChanged = false;
    keepChildren(groups, group => {
      const entries = rawChild(group, 'sparklines')!;
      // `keepChildren` has to stand before `||`: the other way round, the first change would keep
      // the entries of all later groups from being filtered.
      isChanged = keepChildren(entries, entry => !isGone(entry)) || isChanged;
      return elementChildren(entries).length > 0;
    });
    // Empty containers go too, from the inside out: first the extension that holds the groups,
    // then the whole `extLst`, but only if no other extension is left in it.
    if (elementChildren(groups).length === 0) {
      keepChildren(extensions, each => !each.children.includes(groups));
      if (elementChildren(extensions).length === 0) setRawChild(root, undefined, 'extLst', worksheetOrder);
    }
    return isChanged;
  });
}
