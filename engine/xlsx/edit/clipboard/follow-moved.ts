// References to cells that were cut and pasted lead to their new place: in formulas and names, charts, lists of checks,
// and what PivotTables and sparklines show.
import { rewriteFormulas } from '#xlsx/edit/cells/rewrite-formulas.ts';
import { rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { mapReferences } from '#xlsx/formula/language/map-references.ts';
import { type FormulaReference, moveReference, type RefPart } from '#xlsx/formula/language/reference.ts';
import { prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { lastColumn, lastRow, rangeHolds } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import { followInputs, type Move } from './follow-inputs.ts';

/**
 * A reference follows when all its cells were moved; where its whole edge moved away from the rest, it reaches as far.
 * Call it within the step that pastes.
 */
export function followMoved(editor: WorkbookEditor, move: Move): void {
  const follow = (isFollowing: (reference: FormulaReference) => boolean) => {
    return (formula: string, sheet: Sheet | undefined) => {
      const moved = (reference: FormulaReference) =>
        isFollowing(reference) ? movedReference(reference, sheet, move) : reference;
      try {
        return mapReferences(formula, moved);
      } catch (error) {
        if (error instanceof FormulaSyntaxError) return formula;
        throw error;
      }
    };
  };
  // Formulas that moved along still stand in terms of their old sheet.
  rewriteFormulas(
    editor,
    follow(() => true),
  );
  // Relative references of rules and checks mean another cell for each of theirs.
  rewriteStoredFormulas(editor, move.source.name, follow(isFixed));
  followInputs(editor, move);
}

const isFixed = ({ start, end = start }: FormulaReference) =>
  start.absRow && start.absColumn && end.absRow && end.absColumn;

function movedReference(reference: FormulaReference, sheet: Sheet | undefined, move: Move): FormulaReference {
  const { source, home, range, target } = move;
  const own = sheet?.name.toLowerCase();
  const named = reference.sheet === undefined ? own : prefixSheets(reference.sheet)[0]?.toLowerCase();
  if (named !== source.name.toLowerCase()) return reference;
  const { start, end = start } = reference;
  const isInside =
    rangeHolds(range, start.row ?? 1, start.column ?? 1) &&
    rangeHolds(range, end.row ?? lastRow, end.column ?? lastColumn);
  if (!isInside) return home.id === source.id ? stretchedReference(reference, move) : reference;
  const relative = (part: typeof start) => ({ ...part, absRow: false, absColumn: false });
  const loose = { ...reference, start: relative(start), ...(reference.end && { end: relative(end) }) };
  const moved = moveReference(loose, target.top - range.top, target.left - range.left);
  if (!moved) return reference;
  return {
    ...moved,
    ...(home.id !== source.id && { sheet: sheetPrefixText(home.name) }),
    start: { ...moved.start, absRow: start.absRow, absColumn: start.absColumn },
    ...(moved.end && { end: { ...moved.end, absRow: end.absRow, absColumn: end.absColumn } }),
  };
}

/** A range whose first or last line moved on, away from the others, takes it in at its new place. */
function stretchedReference(reference: FormulaReference, { range, target }: Move): FormulaReference {
  const { start, end } = reference;
  const [down, across] = [target.top - range.top, target.left - range.left];
  if (!end || (down !== 0 && across !== 0)) return reference;
  const lines = { row: [range.top, range.bottom], column: [range.left, range.right] } as const;
  const [axis, crossing, by] =
    down !== 0 ? (['row', 'column', down] as const) : (['column', 'row', across] as const);
  const isMoved = ({ [axis]: line = 0 }: RefPart) => line >= lines[axis][0] && line <= lines[axis][1];
  const isWide = ({ [crossing]: line = 0 }: RefPart) =>
    line >= lines[crossing][0] && line <= lines[crossing][1];
  const isAtEnd = by > 0 === (start[axis] ?? 0) <= (end[axis] ?? 0);
  const edge = isAtEnd ? end : start;
  if (!isWide(start) || !isWide(end) || !isMoved(edge)) return reference;
  const moved = { ...edge, [axis]: edge[axis]! + by };
  return { ...reference, ...(isAtEnd ? { end: moved } : { start: moved }) };
}
