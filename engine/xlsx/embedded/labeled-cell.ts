// Where a single linked cell is now: the words in its row and at the head of its column tell, since its own number changes.
import { labelSeparator, type RangeLabels } from '#core/linked-files/range-labels.ts';
import { outward } from '#core/lists/outward.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { CellSigns } from './cell-signs.ts';

/** How far from its old place a cell is looked for. */
const farthest = { rows: 1000, columns: 20 };

interface Place {
  readonly row: number;
  readonly column: number;
}

/** Signs that a cell has to have, those in its row and those above it. */
interface Wanted {
  readonly row: readonly string[];
  readonly column: readonly string[];
  /** Whether words of another list in the same row don't count. */
  readonly isInList: boolean;
}

/** As few signs as tell the cell from all others now; `first` has the rest, and which one it is of several alike. */
export function labelsBeside(sheet: Sheet, row: number, column: number): RangeLabels {
  const { own, wanted, alike } = toldApart(sheet, { row, column });
  const rest = [...own.row, ...own.column].filter(
    sign => !wanted.row.includes(sign) && !wanted.column.includes(sign),
  );
  const marks = [
    ...(typeof sheet.cells.valueAt(row, column) === 'number' ? [numberMark] : []),
    ...(wanted.isInList ? [listMark] : []),
  ];
  return {
    first: [...rest, ...marks, ...placeAmong(alike, { row, column })].join(labelSeparator),
    last: wanted.row.join(labelSeparator),
    end: wanted.column.join(labelSeparator),
  };
}

interface ToldApart {
  /** All signs of the cell. */
  readonly own: Wanted;
  readonly wanted: Wanted;
  /** The cells that have the wanted signs. */
  readonly alike: readonly Place[];
}

/** By its own list alone where that is enough: the rows of one beside it may change without it. */
function toldApart(sheet: Sheet, place: Place): ToldApart {
  const signs = signsAround(sheet, place.column);
  if (signs.listFrom(place.column) > 1) {
    const told = toldBy(sheet, signs, place, signsOf(signs, place, true));
    if (told.wanted.row.length > 0 && told.alike.length === 1) return told;
  }
  return toldBy(sheet, signs, place, signsOf(signs, place, false));
}

function toldBy(sheet: Sheet, signs: CellSigns, place: Place, own: Wanted): ToldApart {
  const isNumber = typeof sheet.cells.valueAt(place.row, place.column) === 'number';
  let wanted: Wanted = { ...own, row: own.row.slice(0, 1), column: own.column.slice(0, 1) };
  let alike = ofKind(sheet, cellsWith(sheet, signs, place, wanted), isNumber);
  for (const side of ['row', 'column'] as const) {
    for (const sign of own[side].slice(1)) {
      const left = alike.filter(each => signsOf(signs, each, own.isInList)[side].includes(sign));
      if (left.length === alike.length) continue;
      wanted = { ...wanted, [side]: [...wanted[side], sign] };
      alike = left;
    }
  }
  return { own, wanted, alike };
}

export interface LabeledCell {
  readonly range: Range;
  /** Whether all words lead there; else it is the one that is most like the old cell. */
  readonly isSure: boolean;
}

export function cellWithLabels(sheet: Sheet, range: Range, { first, last, end }: RangeLabels): LabeledCell {
  const old = { row: range.top, column: range.left };
  const signs = signsAround(sheet, range.left);
  const others = wordsOf(first);
  const isInList = others.includes(listMark);
  const wanted: Wanted = { row: wordsOf(last), column: wordsOf(end), isInList };
  const found = ofKind(sheet, cellsWith(sheet, signs, old, wanted), others.includes(numberMark));
  const alike = mostAlike(signs, found, others, isInList);
  if (alike.length > 0) {
    const [, at = '1', count = '1'] = amongOthers.exec(first) ?? [];
    const isSure = alike.length === Number(count);
    return { range: rangeAt(isSure ? inReadingOrder(alike)[Number(at) - 1]! : alike[0]!), isSure };
  }
  const inLine = cellsWith(sheet, signs, old, { ...wanted, column: [] });
  const likely =
    inLine.find(({ column }) => column === old.column) ??
    cellsWith(sheet, signs, old, { ...wanted, row: wanted.row.slice(0, 1) })[0];
  return { range: rangeAt(likely ?? old), isSure: false };
}

/** Among the signs of a number: words that came beside it since aren't meant. */
const numberMark = '#number';

/** Among the signs of a cell that the words of its own list lead to. */
const listMark = '#list';

/** An error or a word in the number's own place counts where there is no number. */
function ofKind(sheet: Sheet, places: readonly Place[], isNumber: boolean): readonly Place[] {
  if (!isNumber) return places;
  const filled = places.filter(({ row, column }) => sheet.cells.valueAt(row, column) !== null);
  const numbers = filled.filter(({ row, column }) => typeof sheet.cells.valueAt(row, column) === 'number');
  return numbers.length > 0 ? numbers : filled;
}

/** Such as `#2/3` for the second of three. */
const amongOthers = /#(\d+)\/(\d+)$/;

function placeAmong(alike: readonly Place[], { row, column }: Place): readonly string[] {
  const at = inReadingOrder(alike).findIndex(each => each.row === row && each.column === column);
  return alike.length > 1 ? [`#${at + 1}/${alike.length}`] : [];
}

const inReadingOrder = (places: readonly Place[]) =>
  places.toSorted((one, other) => one.row - other.row || one.column - other.column);

/** Those of the places that have most of these signs. */
function mostAlike(
  signs: CellSigns,
  places: readonly Place[],
  wanted: readonly string[],
  isInList: boolean,
): readonly Place[] {
  const likeness = places.map(place => {
    const { row, column } = signsOf(signs, place, isInList);
    return wanted.filter(sign => row.includes(sign) || column.includes(sign)).length;
  });
  const most = Math.max(...likeness);
  return places.filter((_, at) => likeness[at] === most);
}

const signsAround = (sheet: Sheet, column: number) =>
  new CellSigns(sheet, Math.min(sheet.cells.usedBounds().columns, column + farthest.columns));

const wordsOf = (label: string) => (label === '' ? [] : label.split(labelSeparator));

const rangeAt = ({ row, column }: Place): Range => ({ top: row, bottom: row, left: column, right: column });

const signsOf = (signs: CellSigns, { row, column }: Place, isInList: boolean): Wanted => ({
  row: signs.ofRow(row, column, isInList ? signs.listFrom(column) : 1),
  column: signs.ofColumn(row, column),
  isInList,
});

/** Columns count more: lists grow by rows. */
const distance = (from: Place, to: Place) =>
  Math.abs(to.column - from.column) * farthest.rows * 2 + Math.abs(to.row - from.row);

/** Filled cells with all these signs, the nearest ones first; where there is none, the old place may be empty by now. */
function cellsWith(sheet: Sheet, signs: CellSigns, old: Place, wanted: Wanted): readonly Place[] {
  const { rows, columns } = sheet.cells.usedBounds();
  const found: Place[] = [];
  const hasSigns = (place: Place) => {
    const { row, column } = signsOf(signs, place, wanted.isInList);
    return hasAll(row, wanted.row) && hasAll(column, wanted.column);
  };
  const right = Math.min(columns, old.column + farthest.columns);
  for (
    let row = Math.max(1, old.row - farthest.rows);
    row <= Math.min(rows, old.row + farthest.rows);
    row++
  ) {
    if (!hasAll(signs.ofRow(row, right + 1), wanted.row)) continue;
    for (let column = Math.max(1, old.column - farthest.columns); column <= right; column++) {
      if (sheet.cells.valueAt(row, column) !== null && hasSigns({ row, column })) found.push({ row, column });
    }
  }
  if (found.length === 0 && wanted.row.length > 0 && hasSigns(old)) return [old];
  return found.sort((one, other) => distance(old, one) - distance(old, other));
}

const hasAll = (all: readonly string[], some: readonly string[]) => some.every(each => all.includes(each));

/** How far cells may have moved, the nearest places first. */
export function* movesFrom({
  top,
  left,
}: Range): Iterable<{ readonly rows: number; readonly columns: number }> {
  for (const column of outward(left, farthest.columns))
    for (const row of outward(top, farthest.rows)) yield { rows: row - top, columns: column - left };
}
