// Where a total takes in new lines of its list, whatever else reads that whole list goes along: sums by category on another
// sheet still add up to the total.
import { queryTablesNamed } from '#xlsx/edit/data/imports/query-tables.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { mapReferences } from '#xlsx/formula/language/map-references.ts';
import type { FormulaReference } from '#xlsx/formula/language/reference.ts';
import { prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { type Position, type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { dataRegion } from '#xlsx/model/data-region.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { DefinedName } from '#xlsx/model/workbook.ts';

/** A total read the lines from `from` to `to`, and now those up to `end`. */
export interface LongerList {
  readonly axis: 'row' | 'column';
  readonly from: number;
  readonly to: number;
  readonly end: number;
}

/** `place` is a cell of the new lines. Call it within the step that writes them. */
export function extendReaders(
  editor: WorkbookEditor,
  ref: SheetRef,
  place: Position,
  longer: LongerList,
): void {
  const list = editor.sheet(ref);
  const region = dataRegion(list, place);
  const isWhole = wholeList(list, region, longer);
  for (const { id } of editor.book.sheets) {
    const sheet = editor.sheet(id);
    const cells: Cell[] = [];
    sheet.cells.forEachFormula(cell => {
      if (cell.array && !cell.array.dynamic) return;
      const isLine =
        id === list.id && rangeHolds(region, cell.row, cell.column) && cell[longer.axis] <= longer.end;
      const formula = extended(cell.formula!, longer, each => isWhole(each, sheet.name), isLine);
      if (formula !== cell.formula) cells.push({ ...cell, formula, uncached: true });
    });
    for (const cell of cells) editor.putCell(id, cell);
  }
  extendNames(editor, ({ formula }) => extended(formula, longer, each => isWhole(each, undefined), false));
}

/** Tells whether a reference, in a formula on the sheet `home`, takes in all lines that the total read; headers may be among them. */
function wholeList({ name }: Sheet, region: Range, { axis, from, to }: LongerList) {
  const [across, first, low, high] =
    axis === 'row'
      ? (['column', region.top, region.left, region.right] as const)
      : (['row', region.left, region.top, region.bottom] as const);
  return ({ sheet, start, end }: FormulaReference, home: string | undefined): boolean => {
    const [named, ...others] = sheet === undefined ? [home] : prefixSheets(sheet);
    if (named?.toLowerCase() !== name.toLowerCase() || others.length > 0 || end?.[axis] !== to) return false;
    const begin = start[axis] ?? 0;
    return begin >= first && begin <= from && (start[across] ?? 0) >= low && (end[across] ?? 0) <= high;
  };
}

/** `isLine` tells that the formula stands in a line of the list. */
function extended(
  formula: string,
  { axis, to, end }: LongerList,
  isWhole: (reference: FormulaReference) => boolean,
  isLine: boolean,
): string {
  // Most formulas needn't be read.
  if (axis === 'row' && !formula.includes(`${to}`)) return formula;
  const isFixed = axis === 'row' ? 'absRow' : 'absColumn';
  const [grown, others] = [new Set<number>(), new Set<number>()];
  const next = changed(formula, reference => {
    const { start, end: last } = reference;
    if (!last) return reference;
    const size = (last[axis] ?? 0) - (start[axis] ?? 0);
    // Running totals and averages end where their own line does.
    const isRunning = !last[isFixed] && (isLine || start[isFixed]);
    if (isRunning || !isWhole(reference)) {
      others.add(size);
      return reference;
    }
    grown.add(size);
    return { ...reference, end: { ...last, [axis]: end } };
  });
  // What is calculated line by line with another list needs as many lines as that has.
  return [...grown].some(size => others.has(size)) ? formula : next;
}

function extendNames(editor: WorkbookEditor, extended: (name: DefinedName) => string): void {
  const { names } = editor.book;
  const next = names.map(name => {
    const formula = name.name.startsWith('_xlnm.') ? name.formula : extended(name);
    // What is read from a file ends where that does.
    const stays = formula === name.formula || queryTablesNamed(editor, name).length > 0;
    return stays ? name : { ...name, formula };
  });
  if (next.some((name, at) => name !== names[at])) editor.changeBook({ names: next });
}

function changed(formula: string, change: (reference: FormulaReference) => FormulaReference): string {
  try {
    return mapReferences(formula, change);
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
}
