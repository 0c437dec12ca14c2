// What lay on cells of another workbook, once they are here: formulas of rules and checks read other sheets only where this
// workbook has them, too.
import { cloneTree } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { CarriedBelongings } from '#xlsx/edit/clipboard/belongings/belongings.ts';
import { setSparklines, sparklinesIn } from '#xlsx/edit/data/sparklines/stored-groups.ts';
import { changeFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import { mapReferences, sheetGone } from '#xlsx/formula/language/map-references.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { type KnownThere, standsAlone } from '#xlsx/formula/parser/stands-alone.ts';

/**
 * What reads anything else gets its values instead. Where that can't be, checks and sparklines stay behind, and references
 * in rules lead nowhere.
 */
export function arrivedBelongings(carried: CarriedBelongings, here: KnownThere): CarriedBelongings {
  const { rules, checks } = carried.withValues;
  const fits = (element: LosslessNode | undefined) => !element || meansTheSame(element, here);
  return {
    ...carried,
    checks: carried.checks.map((check, at) => (fits(check) ? check : checks[at]!)).filter(fits),
    rules: carried.rules.map((own, at) => {
      const rule = [own.block, ...own.twins].every(fits) ? own : rules[at]!;
      const settled = (element: LosslessNode) => {
        const made = cloneTree(element);
        changeFormulas(made, formula => withoutOtherSheets(formula, here));
        return made;
      };
      return { ...rule, block: settled(rule.block), twins: rule.twins.map(twin => twin && settled(twin)) };
    }),
    sparklines: carried.sparklines.map(group => {
      const made = cloneTree(group);
      const known = sparklinesIn(made).filter(each => meansTheSame(each, here));
      setSparklines(made, known);
      return made;
    }),
  };
}

function meansTheSame(element: LosslessNode, here: KnownThere): boolean {
  let isFree = true;
  changeFormulas(element, formula => {
    isFree &&= standsAlone(formula, here);
    return formula;
  });
  return isFree;
}

function withoutOtherSheets(formula: string, here: KnownThere): string {
  try {
    return mapReferences(formula, reference => {
      const { sheet } = reference;
      return sheet === undefined || sheet.includes('[') || here.sheet(sheet) ? reference : sheetGone;
    });
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
}
