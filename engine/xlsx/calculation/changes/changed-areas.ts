// What a step changed, as the calculation at its end has to know it.
import { plainShifts, type Shift, shiftRange } from '#xlsx/formula/rewrite/shift-range.ts';
import { lastColumn, lastRow, type Range, rangeText } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

export interface ChangedArea extends Range {
  readonly sheet: number;
}

/**
 * Moved cells keep their results, so where lines came or went the step is told in two parts: what had changed until then,
 * and the version since when cells are compared one by one.
 */
export interface StepChanges {
  readonly since: Workbook;
  /** What had changed before that version, where it stands now. */
  readonly earlier: readonly ChangedArea[];
  /** Where lines came or went: formulas that read across may give something else. */
  readonly seams: readonly ChangedArea[];
  /** How lines moved, in order. */
  readonly moves: readonly LineMove[];
}

export interface LineMove {
  readonly sheet: number;
  readonly shift: Shift;
  /** The version in which they moved. */
  readonly before: Workbook;
}

export const changesSince = (since: Workbook): StepChanges => ({
  since,
  earlier: [],
  seams: [],
  moves: [],
});

/** The changes of a step after whole lines of a sheet moved, which gave another version of it. */
export function afterMovedLines(
  { since, earlier, seams, moves }: StepChanges,
  after: Workbook,
  move: LineMove,
): StepChanges {
  const { sheet, shift, before } = move;
  const moved = (areas: readonly ChangedArea[]) =>
    areas.flatMap(area => {
      if (area.sheet !== sheet) return [area];
      const range = shiftRange(area, shift);
      return range ? [{ sheet, ...range }] : [];
    });
  return {
    since: after,
    earlier: moved([...earlier, ...changedAreas(since, before)]),
    seams: [...moved(seams), ...seamsOf(shift).map(seam => ({ sheet, ...seam }))],
    moves: [...moves, move],
  };
}

/** The changes of a step after the cells of an area, and nothing else, changed between two versions. */
export function afterChangedArea(
  { since, earlier, seams }: StepChanges,
  before: Workbook,
  after: Workbook,
  area: ChangedArea,
): StepChanges {
  return { since: after, earlier: [...earlier, ...changedAreas(since, before), area], seams, moves: [] };
}

function seamsOf(shift: Shift) {
  let passed = 0;
  return plainShifts(shift)
    .toReversed()
    .map(each => {
      const seam = seamOf({ ...each, at: each.at + passed });
      passed += each.count;
      return seam;
    });
}

/** The new lines; of deleted ones, the lines on both sides, where whatever read across them still ends. */
function seamOf({ axis, at, count }: Shift) {
  const [from, to] = count > 0 ? [at, at + count - 1] : [Math.max(at - 1, 1), at];
  return axis === 'row'
    ? { top: from, bottom: to, left: 1, right: lastColumn }
    : { top: 1, bottom: lastRow, left: from, right: to };
}

/**
 * Where values or formulas differ, and where cells are merged or formulas hidden that weren't; other formats don't
 * count. Neighbors in a column are one area.
 */
export function changedAreas(before: Workbook, after: Workbook): ChangedArea[] {
  const areas: ChangedArea[] = [];
  for (const sheet of after.sheets) {
    const beforeStep = (id: number | undefined) => before.sheets.find(each => each.id === id);
    // A copy has what its sheet held, with all that the same step changed there.
    const old = beforeStep(sheet.id) ?? beforeStep(sheet.copyOf);
    if (old === sheet) continue;
    if (old) areas.push(...changedMerges(old, sheet));
    const hidesOthers =
      old !== undefined && (old.protection === undefined) !== (sheet.protection === undefined);
    if (old?.cells === sheet.cells && !hidesOthers) continue;
    const columns = new Map<number, number[]>();
    const take = (row: number, column: number) => {
      const rows = columns.get(column);
      if (rows) rows.push(row);
      else columns.set(column, [row]);
    };
    const look = (now: Cell | undefined, then: Cell | undefined) => {
      const same =
        now?.value === then?.value &&
        now?.valueType === then?.valueType &&
        now?.formula === then?.formula &&
        now?.array === then?.array &&
        // Typed over, a cell of an array stands in its way, even with the value that the array had there.
        now?.spilled === then?.spilled &&
        now?.uncached === then?.uncached;
      if (!same) take((now ?? then)!.row, (now ?? then)!.column);
    };
    if (!old) {
      sheet.cells.forEachFormula(({ row, column, uncached }) => {
        if (uncached) take(row, column);
      });
    } else if (old.cells !== sheet.cells) sheet.cells.forEachNewContent(old.cells, look, take);
    if (hidesOthers) {
      sheet.cells.forEachFormula(({ row, column, style }) => {
        if (style.protection.hidden) take(row, column);
      });
    }
    for (const [column, rows] of columns) {
      rows.sort((one, other) => one - other);
      let top = rows[0];
      rows.forEach((row, index) => {
        if (rows[index + 1] === row + 1) return;
        areas.push({ sheet: sheet.id, top, bottom: row, left: column, right: column });
        top = rows[index + 1];
      });
    }
  }
  return areas;
}

/** Merged cells stand in the way of arrays. */
function changedMerges(one: Sheet, other: Sheet): readonly ChangedArea[] {
  if (one.merges === other.merges) return [];
  const [then, now] = [one, other].map(({ merges }) => new Map(merges.map(each => [rangeText(each), each])));
  const changed = [...then, ...now].filter(([text]) => then.has(text) !== now.has(text));
  return changed.map(([, range]) => ({ sheet: other.id, ...range }));
}

/** Whether names, tables or sheets changed, by which formulas find what they read. */
export function namesChanged(one: Workbook, other: Workbook): boolean {
  if (one === other) return false;
  if (one.names !== other.names || one.sheets.length !== other.sheets.length) return true;
  return one.sheets.some((sheet, index) => {
    const now = other.sheets[index];
    if (sheet === now) return false;
    return sheet.id !== now.id || sheet.name !== now.name || sheet.tables !== now.tables;
  });
}

/** Whether formulas find the same cells in both by what they say: no line came or went either. */
export const hasSameStructure = (one: Workbook, other: Workbook): boolean =>
  !namesChanged(one, other) && hasSameLines(one, other);

/** Whether no line came or went on the sheets that both have. */
export const hasSameLines = (one: Workbook, other: Workbook): boolean =>
  one === other ||
  one.sheets.every(sheet => {
    const now = other.sheets.find(({ id }) => id === sheet.id);
    return !now || now.shifts === sheet.shifts;
  });
