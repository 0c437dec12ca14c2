// Formulas follow sheets that are renamed or deleted.
import { mapReferences, sheetGone } from '#xlsx/formula/language/map-references.ts';
import { isExternalPrefix, prefixSheets, sheetPrefixText } from '#xlsx/formula/language/sheet-prefix.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';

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
  const places = order.map(each => each.toLowerCase());
  return mapped(formula, gone, sheets => {
    if (sheets.length === 1) return undefined;
    // A span that loses an end reaches to the sheet beside it.
    const [from, to] = sheets.map(each => places.indexOf(each.toLowerCase()));
    const step = from <= to ? 1 : -1;
    const first = places[from] === gone ? from + step : from;
    const last = places[to] === gone ? to - step : to;
    if (!order[first] || !order[last] || (last - first) * step < 0) return undefined;
    return first === last ? sheetPrefixText(order[first]) : sheetPrefixText(order[first], order[last]);
  });
}

/** Replaces prefixes that name the sheet; `prefixFor` gives nothing where the reference is gone. */
function mapped(
  formula: string,
  sheet: string,
  prefixFor: (sheets: readonly string[]) => string | undefined,
  newName?: string,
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
        const prefix = prefixFor(sheets);
        return prefix === undefined ? sheetGone : { ...reference, sheet: prefix };
      },
      name => {
        if (name.toLowerCase() !== sheet) return undefined;
        touched = true;
        return newName ?? sheetGone;
      },
    );
    return touched ? result : formula;
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
}
