// The cells of other workbooks that a formula reaches by OFFSET: its text names only the place from where they are counted.
import { WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import type { Site } from '#xlsx/formula/evaluate/context.ts';
import { areasOf } from '#xlsx/formula/evaluate/evaluator.ts';
import { externalPlace } from '#xlsx/formula/language/book-names.ts';
import type { LinkedReference } from '#xlsx/formula/language/linked-references.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { type CallNode, type FormulaNode, partsOf } from '#xlsx/formula/parser/node.ts';
import { programOf } from '#xlsx/formula/parser/program.ts';
import { UnsupportedFormula } from '#xlsx/formula/values/errors.ts';
import { absoluteText } from '#xlsx/model/address.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

export const mayReach = (formula: string): boolean => formula.includes('[') && /\bOFFSET\(/i.test(formula);

/** Nothing for a distance that isn't known yet, since it is itself read there. */
export function reachedReferences(formula: string, book: Workbook, site: Site): readonly LinkedReference[] {
  const host = new WorkbookHost(book);
  try {
    return offsetsIn(programOf(formula, site.row, site.column).expr).flatMap(call =>
      reachedBy(call, host, site),
    );
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return [];
    throw error;
  }
}

const offsetsIn = (node: FormulaNode): readonly CallNode[] => [
  ...(node.k === 'call' && node.name === 'OFFSET' ? [node] : []),
  ...partsOf(node).flatMap(offsetsIn),
];

function reachedBy(call: CallNode, host: WorkbookHost, site: Site): readonly LinkedReference[] {
  const [from, ...distance] = call.args;
  const place = from?.k === 'ref' && from.ref.sheet !== undefined && externalPlace(from.ref.sheet);
  if (!place) return [];
  // Counted from the same cells here, since there may be nothing known of the other sheet.
  const { sheet: _, ...here } = from.ref;
  const areas = areasFound({ ...call, args: [{ k: 'ref', ref: here }, ...distance] }, host, site);
  const sheet = `'${place.sheet.replaceAll("'", "''")}'`;
  return areas.map(area => ({ book: place.book, text: `${sheet}!${absoluteText(area)}` }));
}

function areasFound(node: FormulaNode, host: WorkbookHost, site: Site) {
  try {
    return areasOf(node, host, site) ?? [];
  } catch (error) {
    if (error instanceof UnsupportedFormula) return [];
    throw error;
  }
}
