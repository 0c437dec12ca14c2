// References to cells that were cut and pasted lead to their new place: in formulas and names, charts, lists of checks,
// and what PivotTables and sparklines show.
import { rewriteFormulas } from '#xlsx/edit/cells/rewrite-formulas.ts';
import { rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { mapReferences } from '#xlsx/formula/language/map-references.ts';
import { type FormulaReference, moveReference } from '#xlsx/formula/language/reference.ts';
import { prefixSheets, sheetPrefixText } from '#xlsx/formula/language/sheet-prefix.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

interface Move {
  readonly source: Sheet;
  readonly home: Sheet;
  readonly range: Range;
  readonly target: Range;
}

/** A reference follows when all its cells were moved. Call it within the step that pastes. */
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
}

const isFixed = ({ start, end = start }: FormulaReference) =>
  start.absRow && start.absColumn && end.absRow && end.absColumn;

function movedReference(
  reference: FormulaReference,
  sheet: Sheet | undefined,
  { source, home, range, target }: Move,
): FormulaReference {
  const own = sheet?.name.toLowerCase();
  const named = reference.sheet === undefined ? own : prefixSheets(reference.sheet)[0]?.toLowerCase();
  const { start, end = start } = reference;
  if (named !== source.name.toLowerCase() || start.row === undefined || start.column === undefined)
    return reference;
  const isInside =
    rangeHolds(range, start.row, start.column) && rangeHolds(range, end.row ?? 0, end.column ?? 0);
  if (!isInside) return reference;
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
