// Rules and checks that leave their workbook: values take the place of what only that one has, as in cells.
import { cloneTree } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { formulaText } from '#xlsx/calculation/audit/formula-text.ts';
import { readsOf } from '#xlsx/calculation/readers/reads.ts';
import { WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { rangesOfCheck } from '#xlsx/edit/clipboard/belongings/paste-checks.ts';
import { type CopiedCells, sourceSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import { changeFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import { evaluateProgram } from '#xlsx/formula/evaluate/evaluator.ts';
import { enteredFormula } from '#xlsx/formula/language/stored-form.ts';
import { type FormulaNode, partsOf } from '#xlsx/formula/parser/node.ts';
import { parse } from '#xlsx/formula/parser/parse.ts';
import { standsAlone } from '#xlsx/formula/parser/stands-alone.ts';
import { Arr } from '#xlsx/formula/values/arr.ts';
import { firstCell } from '#xlsx/read/ranges.ts';
import { listItems } from '#xlsx/validation/check-input.ts';

/** Longer lists can't be written into a check. */
const mostLetters = 255;

/** A copy of a rule or check with such formulas, as far as there are values for them. */
export function withValues(element: LosslessNode, copied: CopiedCells): LosslessNode {
  const made = cloneTree(element);
  changeFormulas(made, formula => valueFormula(formula, copied) ?? formula);
  return made;
}

/** The same for a list that is chosen from: its items are written into the check. */
export function listWithValues(check: LosslessNode, copied: CopiedCells): LosslessNode {
  const { row, column } = firstCell(rangesOfCheck(check));
  const items = listItems(copied.book, sourceSheet(copied), row, column) ?? [];
  const text = items.map(({ label }) => label).join(',');
  // Dates and shares of a list are known by their cells alone.
  const isPlain = items.every(({ value, label }) => String(value) === label && !/[,"]/.test(label));
  if (items.length === 0 || !isPlain || text.length > mostLetters) return check;
  const made = cloneTree(check);
  changeFormulas(made, formula => (standsAlone(formula) ? formula : `"${text}"`));
  return made;
}

function valueFormula(formula: string, copied: CopiedCells): string | undefined {
  if (standsAlone(formula)) return undefined;
  const host = new WorkbookHost(copied.book);
  const site = { sheet: copied.sheet, row: 1, column: 1 };
  const valued = (expr: FormulaNode): FormulaNode | undefined => {
    const program = { expr, row: site.row, column: site.column };
    const { areas, isVolatile } = readsOf(program, host, site.sheet, site.row, site.column);
    const isFixed = areas.every(
      ({ sheet, top, left, bottom, right }) =>
        sheet !== undefined && ![top, left, bottom, right].some(({ relative }) => relative),
    );
    if (isVolatile || !isFixed) return undefined;
    const found = evaluateProgram(program, host, site, 'arrays');
    const value = found instanceof Arr && found.data.length === 1 ? found.data[0] : found;
    if (typeof value === 'number') return { k: 'num', v: value };
    if (typeof value === 'string') return { k: 'str', v: value };
    return typeof value === 'boolean' ? { k: 'bool', v: value } : undefined;
  };
  try {
    const tree = withoutReads(parse(formula), valued);
    return tree && enteredFormula(formulaText(tree));
  } catch {
    // What can't be calculated has no value either.
    return undefined;
  }
}

/** In these, a value may stand wherever a reference does. Others, such as COUNTIF, need the cells themselves. */
const takingValues = new Set(['AND', 'OR', 'NOT', 'IF']);

/** The tree with the values of its largest parts that have one; nothing where a part without one needs the workbook. */
function withoutReads(
  node: FormulaNode,
  valued: (node: FormulaNode) => FormulaNode | undefined,
): FormulaNode | undefined {
  if (!needsWorkbook(node)) return node;
  const value = valued(node);
  if (value) return value;
  const inside = (part: FormulaNode) => {
    const found = withoutReads(part, valued);
    return found?.k === 'num' && found.v < 0 ? ({ k: 'paren', e: found } as const) : found;
  };
  if (node.k === 'paren' || node.k === 'un') {
    const e = inside(node.e);
    return e && { ...node, e };
  }
  if (node.k === 'bin') {
    const [a, b] = [inside(node.a), inside(node.b)];
    return a && b && { ...node, a, b };
  }
  if (node.k !== 'call' || !takingValues.has(node.name)) return undefined;
  const args = node.args.map(inside);
  return args.every(each => each !== undefined) ? { ...node, args } : undefined;
}

const needsWorkbook = (node: FormulaNode): boolean =>
  node.k === 'name' ||
  node.k === 'struct' ||
  (node.k === 'ref' && node.ref.sheet !== undefined) ||
  partsOf(node).some(needsWorkbook);
