// Formulas follow sheets that are renamed, deleted or moved.
import { mapReferences, sheetGone } from '#xlsx/formula/language/map-references.ts';
import { isExternalPrefix, prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';

/** The formula with a sheet's name replaced, in spans of sheets too. A formula that can't be read stays. */
export function renameSheetInFormula(formula: string, oldName: string, newName: string): string {
  const old = oldName.toLowerCase();
  const renamed = (name: string) => (name.toLowerCase() === old ? newName : name);
  return mapped(
    formula,
    old,
    sheets => {
      const [first, last] = sheets;
      return sheetPrefixText(renamed(first), last === undefined ? undefined : renamed(last));
    },
    newName,
  );
}

/** The formula after a sheet was deleted: what pointed at it is #REF!. `remaining` are the sheets in tab order before. */
export function deleteSheetInFormula(formula: string, name: string, order: readonly string[]): string {
  const gone = name.toLowerCase();
  return mapped(
    formula,
    gone,
    sheets => (sheets.length === 1 ? undefined : spanWithout(sheets, gone, order)),
    sheetGone,
  );
}

/**
 * The formula after a sheet got another place among the tabs. A span whose one end moved past the other would take in
 * sheets that nobody meant: it ends beside the old place instead.
 */
export function moveSheetInFormula(
  formula: string,
  name: string,
  before: readonly string[],
  after: readonly string[],
): string {
  const moved = name.toLowerCase();
  const runsOn = (order: readonly string[], [first, last]: readonly string[]) =>
    placeOf(order, first) <= placeOf(order, last);
  return mapped(formula, moved, (sheets, prefix) =>
    sheets.length > 1 && runsOn(before, sheets) !== runsOn(after, sheets)
      ? spanWithout(sheets, moved, before)
      : prefix,
  );
}

const placeOf = (order: readonly string[], name: string) =>
  order.findIndex(each => each.toLowerCase() === name.toLowerCase());

/** A span that loses an end reaches to the sheet beside it; nothing where none is left. */
function spanWithout(sheets: readonly string[], gone: string, order: readonly string[]): string | undefined {
  const [from, to] = sheets.map(each => placeOf(order, each));
  const step = from <= to ? 1 : -1;
  const first = order[from]?.toLowerCase() === gone ? from + step : from;
  const last = order[to]?.toLowerCase() === gone ? to - step : to;
  if (!order[first] || !order[last] || (last - first) * step < 0) return undefined;
  return first === last ? sheetPrefixText(order[first]) : sheetPrefixText(order[first], order[last]);
}

/**
 * Replaces prefixes that name the sheet; `prefixFor` gives nothing where the reference is gone. `nameAfter` is what stands
 * before defined names of the sheet from now on, where that changes.
 */
function mapped(
  formula: string,
  sheet: string,
  prefixFor: (sheets: readonly string[], prefix: string) => string | undefined,
  nameAfter?: string | typeof sheetGone,
): string {
  if (!formula.includes('!')) return formula;
  try {
    let touched = false;
    const result = mapReferences(
      formula,
      reference => {
        if (reference.sheet === undefined || isExternalPrefix(reference.sheet)) return reference;
        const sheets = prefixSheets(reference.sheet);
        if (!sheets.some(name => name.toLowerCase() === sheet)) return reference;
        touched = true;
        const prefix = prefixFor(sheets, reference.sheet);
        return prefix === undefined ? sheetGone : { ...reference, sheet: prefix };
      },
      name => {
        if (name.toLowerCase() !== sheet || nameAfter === undefined) return undefined;
        touched = true;
        return nameAfter;
      },
    );
    return touched ? result : formula;
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
}
