// What a sheet's markup says of places on the sheet: rules, validations, links, filters, breaks, notes. They follow when
// cells move; what lay on deleted cells alone goes with them.
import { followFirstCell } from '#xlsx/edit/markup/follow-first-cell.ts';
import { type Shift, shiftRange, shiftSpan } from '#xlsx/formula/rewrite/shift-range.ts';
import { parseRange, type Range, rangeText } from '#xlsx/model/address.ts';
import {
  elementChildren,
  isElement,
  localName,
  type RawElement,
  rawChild,
  setChildren,
} from '#xlsx/raw-xml/element.ts';

/** The attribute that holds the element's cells. Ranges stand in it with blanks between them. */
const placeAttributes: Readonly<Record<string, string>> = {
  conditionalFormatting: 'sqref',
  dataValidation: 'sqref',
  hyperlink: 'ref',
  autoFilter: 'ref',
  sortState: 'ref',
  sortCondition: 'ref',
  protectedRange: 'sqref',
  ignoredError: 'sqref',
  cellWatch: 'r',
  inputCells: 'r',
  cellSmartTags: 'r',
  comment: 'ref',
  threadedComment: 'ref',
  singleXmlCell: 'r',
};
/** Elements that hold their cells in a child of the name `sqref`. */
const placedByChild = new Set(['conditionalFormatting', 'dataValidation', 'sparkline', 'ignoredError']);
/** Elements whose formulas are relative to their first cell. */
const relative = new Set(['conditionalFormatting', 'dataValidation']);
/** Lists that mean nothing, and may not stand, without entries. */
const lists = new Set([
  'dataValidations',
  'hyperlinks',
  'protectedRanges',
  'ignoredErrors',
  'cellWatches',
  'smartTags',
  'scenarios',
  'scenario',
  'rowBreaks',
  'colBreaks',
  'conditionalFormattings',
  'sparklines',
  'sparklineGroup',
  'sparklineGroups',
  'ext',
  'extLst',
]);

/** Ranges parted by blanks after the shift; nothing when the cells of all of them are gone. */
function shiftedRanges(text: string, shift: Shift): string | undefined {
  const kept = text
    .trim()
    .split(/\s+/)
    .flatMap(token => {
      const range = rangeIn(token);
      if (!range) return [token];
      const moved = shiftRange(range, shift);
      return moved === range ? [token] : moved ? [rangeText(moved)] : [];
    });
  return kept.length > 0 ? kept.join(' ') : undefined;
}

function rangeIn(text: string): Range | undefined {
  try {
    return parseRange(text);
  } catch {
    return undefined;
  }
}

/** Moves all places in the tree; whether any changed. */
export function shiftPlaces(parent: RawElement, shift: Shift): boolean {
  let changed = false;
  const kept = parent.children.filter(node => {
    if (!isElement(node) || staysInPlace(localName(node.name), shift)) return true;
    const name = localName(node.name);
    const entries = elementChildren(node).length;
    const outcome = shiftPlace(node, name, shift);
    if (shiftPlaces(node, shift) || outcome !== 'same') changed = true;
    return outcome !== 'gone' && !(lists.has(name) && entries > 0 && elementChildren(node).length === 0);
  });
  if (kept.length === parent.children.length) return changed;
  setChildren(parent, kept);
  for (const count of ['count', 'manualBreakCount']) {
    if (parent.attrs.has(count)) parent.attrs.set(count, String(elementChildren(parent).length));
  }
  return true;
}

/** What windows show stays where it is on the sheet, and breaks follow only their own kind of line. */
function staysInPlace(name: string, { axis }: Shift): boolean {
  const others = axis === 'row' ? 'colBreaks' : 'rowBreaks';
  return name === 'sheetViews' || name === others;
}

function shiftPlace(element: RawElement, name: string, shift: Shift): 'same' | 'moved' | 'gone' {
  if (name === 'brk') return shiftBreak(element, shift);
  const attribute = placeAttributes[name];
  const places = attribute && element.attrs.get(attribute);
  if (places) {
    const moved = shiftedRanges(places, shift);
    if (moved === undefined) return 'gone';
    reanchorFormulas(element, name, places, shift);
    if (moved === places) return 'same';
    if (name === 'autoFilter') shiftFilterColumns(element, places, shift);
    element.attrs.set(attribute, moved);
    return 'moved';
  }
  const child = placedByChild.has(name) ? rawChild(element, 'sqref') : undefined;
  const text = child?.children.join('');
  if (!child || !text) return 'same';
  const moved = shiftedRanges(text, shift);
  if (moved === undefined) return 'gone';
  reanchorFormulas(element, name, text, shift);
  if (moved === text) return 'same';
  setChildren(child, [moved]);
  return 'moved';
}

/** When the first cell is deleted, the formulas would refer to deleted cells: the first that stays takes its place. */
function reanchorFormulas(element: RawElement, name: string, places: string, shift: Shift): void {
  if (shift.count > 0 || !relative.has(name)) return;
  const ranges = places
    .trim()
    .split(/\s+/)
    .flatMap(token => rangeIn(token) ?? []);
  const kept = ranges.filter(range => shiftRange(range, shift));
  const beginnings = kept.map(range => ({ ...range, ...firstKept(range, shift) }));
  if (kept.length > 0) followFirstCell(element, ranges, beginnings);
}

/** The first cell of the range that isn't deleted. */
function firstKept({ top, left }: Range, shift: Shift): { top: number; left: number } {
  const { axis, band } = shift;
  const cross = axis === 'row' ? left : top;
  if (band && (cross < band.start || cross > band.end)) return { top, left };
  return axis === 'row' ? { top: keptFrom(top, shift), left } : { top, left: keptFrom(left, shift) };
}

function keptFrom(line: number, shift: Shift): number {
  let kept = line;
  while (!shiftSpan(kept, kept, shift)) kept++;
  return kept;
}

/** A break stands before the line after the one that it names. */
function shiftBreak({ attrs }: RawElement, shift: Shift): 'same' | 'moved' | 'gone' {
  const line = Number(attrs.get('id')) + 1;
  if (shift.band || !(line > 1)) return 'same';
  const moved = shiftSpan(line, line, shift)?.[0];
  if (moved === undefined) return 'gone';
  attrs.set('id', String(moved - 1));
  return moved === line ? 'same' : 'moved';
}

/** The columns of a filter count from its first one. */
export function shiftFilterColumns(filter: RawElement, places: string, shift: Shift): void {
  const before = rangeIn(places);
  if (!before || shift.axis === 'row') return;
  const left = shiftRange(before, shift)?.left ?? before.left;
  const kept = filter.children.filter(node => {
    if (!isElement(node) || localName(node.name) !== 'filterColumn') return true;
    const column = before.left + Number(node.attrs.get('colId') ?? 0);
    const moved = shiftSpan(column, column, shift)?.[0];
    if (moved !== undefined) node.attrs.set('colId', String(moved - left));
    return moved !== undefined;
  });
  setChildren(filter, kept);
}
