// Which rows of a list get a result, and how deep they lie in its outline: groups may have groups in them.
import { lex } from '#xlsx/formula/language/tokenize.ts';
import { columnName, type Range } from '#xlsx/model/address.ts';
import type { LineRun } from '#xlsx/model/line-map.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

/** A row below the headers. */
export interface SummedRow {
  readonly row: number;
  /** The number of the function whose results it holds; nothing for details. */
  readonly total: number | undefined;
  readonly level: number;
  /** It sums up the whole list. */
  readonly isGrand: boolean;
}

/** Without a name it is the whole list. */
export interface SummedGroup {
  readonly name?: string;
  readonly from: number;
  readonly to: number;
}

/**
 * The number of the function by which SUBTOTAL gives a result in the row; those from 101 on, which total rows of tables
 * have, are the same functions without hidden rows. It sums up the column that it stands in: rows
 * of a list may have sums of another column beside them, such as all that came so far.
 */
export function subtotalIn(cells: Sheet['cells'], row: number, { left, right }: Range): number | undefined {
  let found: number | undefined;
  cells.forEachIn({ top: row, bottom: row, left, right }, ({ formula, column }) => {
    const [, number, summed] = /^SUBTOTAL\((\d+),\$?([A-Z]+)/i.exec(formula ?? '') ?? [];
    if (summed?.toUpperCase() === columnName(column)) found ??= Number(number) % 100;
  });
  return found;
}

/**
 * The list up to the result of all of it, where lines below go on from that, as discounts and taxes do: they are in no
 * group.
 */
export function withoutFurtherLines({ cells }: Sheet, list: Range): Range {
  let result = list.bottom;
  while (result > list.top && subtotalIn(cells, result, list) === undefined) result--;
  if (result === list.top) return list;
  let goesOn = false;
  cells.forEachIn({ ...list, top: result + 1 }, ({ formula }) => {
    if (formula === undefined) return;
    goesOn ||= lex(formula).references.some(each => !each?.sheet && !each?.end && each?.start.row === result);
  });
  return goesOn ? { ...list, bottom: result } : list;
}

export function summedRows({ cells, rowOutline, outlineSettings }: Sheet, list: Range): readonly SummedRow[] {
  const rows = Array.from({ length: list.bottom - list.top }, (_, at) => {
    const row = list.top + 1 + at;
    return { row, total: subtotalIn(cells, row, list), level: rowOutline.get(row) ?? 0, isGrand: false };
  });
  // Groups that somebody made have nothing to do with results.
  if (rows.every(({ total }) => total === undefined)) return rows.map(each => ({ ...each, level: 0 }));
  const isInner = ({ total, level }: SummedRow) => total === undefined || level > 0;
  const [first, last] = [rows.findIndex(isInner), rows.findLastIndex(isInner)];
  const isGrand = (at: number) => (outlineSettings.summaryBelow ? at > last : at < first);
  return rows.map((each, at) => ({ ...each, isGrand: isGrand(at) }));
}

/** All but the rows that sum up the whole list. */
export function bodyOf(rows: readonly SummedRow[]): SummedGroup {
  const body = rows.filter(({ isGrand }) => !isGrand);
  return { from: body[0]!.row, to: body.at(-1)!.row };
}

/**
 * The stretches of rows with the same name. Results that are there already end them, unless they are those of parts:
 * then a group takes these in.
 */
export function summedGroups(
  rows: readonly SummedRow[],
  isBelow: boolean,
  nameOf: (row: number) => string,
): readonly SummedGroup[] {
  const named = rows.map(each => ({ ...each, name: each.total === undefined ? nameOf(each.row) : '' }));
  const ends = lowestEnd(named);
  const groups: (SummedGroup & { readonly name: string })[] = [];
  let isOpen = false;
  let lead: number | undefined;
  for (const { row, total, level, name } of named) {
    const last = groups.at(-1);
    if (total !== undefined && level <= ends) isOpen = false;
    else if (total !== undefined) {
      if (!isBelow) lead ??= row;
      else if (last && isOpen) groups[groups.length - 1] = { ...last, to: row };
    } else {
      if (last && isOpen && isSameName(last.name, name)) groups[groups.length - 1] = { ...last, to: row };
      else groups.push({ name, from: lead ?? row, to: row });
      isOpen = true;
      lead = undefined;
    }
  }
  return groups;
}

const isSameName = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

/**
 * Results down to that level end groups. Deeper ones are those of parts: each part has one name, and neighbors share
 * theirs.
 */
function lowestEnd(rows: readonly (SummedRow & { readonly name: string })[]): number {
  const levels = new Set(rows.flatMap(({ total, level }) => (total === undefined ? [] : [level])));
  const areParts = (least: number) => {
    let [before, isParted, areShared]: [string | undefined, boolean, boolean] = [undefined, false, false];
    for (const { total, level, name } of rows) {
      if (total !== undefined) {
        if (level < least) before = undefined;
        else if (level === least) isParted = true;
        continue;
      }
      if (before !== undefined && isSameName(before, name)) areShared ||= isParted;
      else if (before !== undefined && !isParted) return false;
      [before, isParted] = [name, false];
    }
    return areShared;
  };
  return Math.max(0, ...[...levels].filter(level => level === 0 || !areParts(level)));
}

/** A new row, and what it sums up by the rows of before. */
export interface AddedTotal {
  /** It comes in front of this row of before. */
  readonly before: number;
  readonly row: number;
  readonly group: SummedGroup;
}

/** Where the results of groups and of the whole list go, and the outline of all rows. */
export function placedTotals(
  rows: readonly SummedRow[],
  groups: readonly SummedGroup[],
  number: number,
  below: boolean,
): {
  readonly added: readonly AddedTotal[];
  readonly placeOf: (row: number) => number;
  readonly levels: readonly LineRun<number | undefined>[];
} {
  const grands = rows.filter(({ isGrand }) => isGrand);
  const whole = grands.some(({ total }) => total === number) ? [] : [bodyOf(rows)];
  // The result of the whole list stands outside of those of its groups.
  const all = below ? [...groups, ...whole] : [...whole, ...groups];
  const added = all.map((group, at) => {
    const before = below ? group.to + 1 : group.from;
    return { before, row: before + at, group };
  });
  const counts = new Map<number, number>();
  for (const { before } of added) counts.set(before, (counts.get(before) ?? 0) + 1);
  const places = new Map<number, number>();
  let passed = 0;
  for (const { row } of rows) {
    passed += counts.get(row) ?? 0;
    places.set(row, row + passed);
  }
  const placeOf = (row: number) => places.get(row) ?? row;
  // The total row of a former table has no outline above it yet.
  const isInOutline = grands.length > 0 && rows.every(({ isGrand, level }) => isGrand || level > 0);
  const depth = isInOutline ? 0 : 1;
  const levels = new Map<number, number>();
  const first = rows[0]!.row;
  for (const { row, level, isGrand } of rows) levels.set(placeOf(row), isGrand ? 0 : level + depth);
  for (const { row, group } of added) {
    if (group.name === undefined) {
      levels.set(row, 0);
      continue;
    }
    const held = rows.slice(group.from - first, group.to - first + 1);
    levels.set(row, Math.min(...held.map(({ level }) => level)) + depth);
    for (const each of held) levels.set(placeOf(each.row), each.level + depth + 1);
  }
  const runs = [...levels].sort(([one], [other]) => one - other);
  return {
    added,
    placeOf,
    levels: runs.map(([row, level]) => ({
      from: row,
      to: row,
      value: level > 0 ? Math.min(level, deepestLevel) : undefined,
    })),
  };
}

const deepestLevel = 7;
