// What a sheet's markup says of places on the sheet: rules, validations, links, filters, breaks, notes. They follow when
// cells move; what lay on deleted cells alone goes with them.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { followFirstCell } from '#xlsx/edit/markup/follow-first-cell.ts';
import { reorders, type Shift, shiftRange, shiftSpan } from '#xlsx/formula/rewrite/shift-range.ts';
import { parseRange, type Range, rangeText } from '#xlsx/model/address.ts';
import { tearsRange } from './may-shift.ts';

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
export function shiftPlaces(parent: LosslessNode, shift: Shift): boolean {
  let changed = false;
  const kept = parent.children.filter(node => {
    if (typeof node === 'string' || staysInPlace(localName(node), shift)) return true;
    const name = localName(node);
    const entries = elements(node).length;
    const outcome = shiftPlace(node, name, shift);
    if (shiftPlaces(node, shift) || outcome !== 'same') changed = true;
    return outcome !== 'gone' && !(lists.has(name) && entries > 0 && elements(node).length === 0);
  });
  if (kept.length === parent.children.length) return changed;
  parent.children = kept;
  for (const count of ['count', 'manualBreakCount']) {
    if (attribute(parent, count) !== undefined) setAttribute(parent, count, elements(parent).length);
  }
  return true;
}

/** What windows show stays where it is on the sheet, and breaks follow only their own kind of line. */
function staysInPlace(name: string, { axis }: Shift): boolean {
  const others = axis === 'row' ? 'colBreaks' : 'rowBreaks';
  return name === 'sheetViews' || name === others;
}

function shiftPlace(element: LosslessNode, name: string, shift: Shift): 'same' | 'moved' | 'gone' {
  if (name === 'brk') return shiftBreak(element, shift);
  const attributeName = placeAttributes[name];
  const places = attributeName && attribute(element, attributeName);
  if (places) {
    const moved = shiftedRanges(places, name === 'autoFilter' ? aboveHeaders(places, shift) : shift);
    if (moved === undefined) return 'gone';
    reanchorFormulas(element, name, places, shift);
    if (moved === places) return 'same';
    if (name === 'autoFilter') shiftFilterColumns(element, places, shift);
    setAttribute(element, attributeName, moved);
    return 'moved';
  }
  const child = placedByChild.has(name) ? first(element, 'sqref') : undefined;
  const text = textContent(child);
  if (!child || !text) return 'same';
  const moved = shiftedRanges(text, shift);
  if (moved === undefined) return 'gone';
  reanchorFormulas(element, name, text, shift);
  if (moved === text) return 'same';
  child.children = [escapeText(moved)];
  return 'moved';
}

/** A row of a list that goes above its headers leaves it. */
function aboveHeaders(list: string, shift: Shift): Shift {
  const { coming, ...plain } = shift;
  return coming && shift.axis === 'row' && rangeIn(list)?.top === shift.at ? plain : shift;
}

/** When the first cell is deleted, the formulas would refer to deleted cells: the first that stays takes its place. */
function reanchorFormulas(element: LosslessNode, name: string, places: string, shift: Shift): void {
  if (shift.count > 0 || !relative.has(name)) return;
  const ranges = places
    .trim()
    .split(/\s+/)
    .flatMap(token => rangeIn(token) ?? []);
  if (ranges.some(range => reorders(range, shift))) return;
  if (ranges.some(range => tearsRange(range, shift))) {
    const left = ranges.flatMap(range => shiftRange(range, shift) ?? []);
    followFirstCell(element, ranges, left);
    return;
  }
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
function shiftBreak(element: LosslessNode, shift: Shift): 'same' | 'moved' | 'gone' {
  const line = Number(attribute(element, 'id')) + 1;
  if (shift.band || !(line > 1)) return 'same';
  const moved = shiftSpan(line, line, shift)?.[0];
  if (moved === undefined) return 'gone';
  setAttribute(element, 'id', moved - 1);
  return moved === line ? 'same' : 'moved';
}

/** The columns of a filter count from its first one. */
export function shiftFilterColumns(filter: LosslessNode, places: string, shift: Shift): void {
  const before = rangeIn(places);
  if (!before || shift.axis === 'row') return;
  const left = shiftRange(before, shift)?.left ?? before.left;
  const kept = filter.children.filter(node => {
    if (typeof node === 'string' || localName(node) !== 'filterColumn') return true;
    const column = before.left + Number(attribute(node, 'colId') ?? 0);
    const moved = shiftSpan(column, column, shift)?.[0];
    if (moved !== undefined) setAttribute(node, 'colId', moved - left);
    return moved !== undefined;
  });
  filter.children = kept;
}
