// Where a cell's link leads: one that is stored beside the cells, or that of a HYPERLINK formula.

import { evaluateProgram } from '#xlsx/formula/evaluate/evaluator.ts';
import { type FormulaNode, partsOf } from '#xlsx/formula/parser/node.ts';
import { type Program, programOf } from '#xlsx/formula/parser/program.ts';
import { scalarOf } from '#xlsx/formula/values/arr.ts';
import { UnsupportedFormula } from '#xlsx/formula/values/errors.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { linkAt } from '#xlsx/read/links.ts';
import { WorkbookHost } from './workbook-host.ts';

/** Whether the cell has a link; nothing is calculated to tell it. */
export const hasLink = (book: Workbook, sheet: Sheet, row: number, column: number): boolean =>
  linkAt(book, sheet, row, column) !== undefined || addressProgram(sheet, row, column) !== undefined;

/** An address outside the workbook, or a place in it behind a number sign, such as `#Sheet2!A1`. */
export function linkAddress(book: Workbook, sheet: Sheet, row: number, column: number): string | undefined {
  const stored = linkAt(book, sheet, row, column);
  if (stored) {
    const { target = '', location } = stored;
    return location ? `${target}#${location.replace(/^#/, '')}` : target || undefined;
  }
  const program = addressProgram(sheet, row, column);
  if (!program) return undefined;
  try {
    const site = { sheet: sheet.id, row, column };
    const address = scalarOf(evaluateProgram(program, new WorkbookHost(book), site, 'intersection'));
    return typeof address === 'string' && address !== '' ? address : undefined;
  } catch (error) {
    if (error instanceof UnsupportedFormula) return undefined;
    throw error;
  }
}

/** What calculates the address of a HYPERLINK formula; other functions may stand around that one. */
function addressProgram(sheet: Sheet, row: number, column: number): Program | undefined {
  const formula = sheet.cells.at(row, column)?.formula;
  if (!formula || !/hyperlink/i.test(formula)) return undefined;
  try {
    const program = programOf(formula, row, column);
    const expr = addressNode(program.expr);
    return expr && { ...program, expr };
  } catch (error) {
    if (error instanceof UnsupportedFormula) return undefined;
    throw error;
  }
}

function addressNode(node: FormulaNode): FormulaNode | undefined {
  if (node.k === 'call' && node.name === 'HYPERLINK') return node.args[0];
  for (const part of partsOf(node)) {
    const found = addressNode(part);
    if (found) return found;
  }
  return undefined;
}
