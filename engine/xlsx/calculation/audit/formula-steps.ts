// Calculates a cell's formula one part at a time, so that a person sees where its result comes from.
import { type HostOptions, WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { evaluateProgram } from '#xlsx/formula/evaluate/evaluator.ts';
import { unquote } from '#xlsx/formula/language/sheet-prefix.ts';
import type { FormulaNode } from '#xlsx/formula/parser/node.ts';
import { parse } from '#xlsx/formula/parser/parse.ts';
import { Arr, type FormulaValue } from '#xlsx/formula/values/arr.ts';
import { tryBool } from '#xlsx/formula/values/coercion.ts';
import { FormulaError } from '#xlsx/formula/values/errors.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { isFormulaHidden } from '#xlsx/model/hidden-formula.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { sheetNamed, type Workbook } from '#xlsx/model/workbook.ts';
import { formulaText } from './formula-text.ts';
import { nextStep, replaceNode } from './next-step.ts';

interface Frame {
  readonly sheet: Sheet;
  readonly cell: Cell;
  readonly tree: FormulaNode;
}

export interface ShownStep {
  readonly sheet: string;
  readonly row: number;
  readonly column: number;
  /** The stored form of the formula as far as it is calculated, with `marker` in place of the next part. */
  readonly text: string;
  /** What is calculated next; nothing when the formula is a value. */
  readonly next: string | undefined;
  readonly canStepIn: boolean;
  readonly canStepOut: boolean;
}

/** Stands in formulas as a name that no workbook has: a sign that repeats a syllable of Yi, without any. */
export const marker = '\u{A015}\u{A015}';

export class FormulaSteps {
  readonly #book: Workbook;
  readonly #host: WorkbookHost;
  /** The formula that is looked at last, those that led to it before it. */
  #frames: readonly Frame[];

  /** Throws `FormulaSyntaxError` for a formula that can't be read. The cell must hold one. */
  constructor(book: Workbook, sheet: Sheet, cell: Cell, options: HostOptions = {}) {
    this.#book = book;
    this.#host = new WorkbookHost(book, options);
    this.#frames = [{ sheet, cell, tree: parse(cell.formula!) }];
  }

  get #frame(): Frame {
    return this.#frames.at(-1)!;
  }

  shown(): ShownStep {
    const { sheet, cell, tree } = this.#frame;
    const next = nextStep(tree);
    const marked = next ? replaceNode(tree, next, { k: 'name', name: marker }) : tree;
    return {
      sheet: sheet.name,
      row: cell.row,
      column: cell.column,
      text: formulaText(marked),
      next: next && formulaText(next),
      canStepIn: this.#precedent() !== undefined,
      canStepOut: this.#frames.length > 1,
    };
  }

  /** Puts its value in the place of the next part. Throws `UnsupportedFormula` where that can't be calculated. */
  evaluate(): void {
    const { tree } = this.#frame;
    const next = nextStep(tree);
    if (next) this.#replace(next, chosenBranch(next) ?? this.#value(next));
  }

  /** Goes on with the formula of the cell that is next. */
  stepIn(): void {
    const found = this.#precedent();
    if (found) this.#frames = [...this.#frames, { ...found, tree: parse(found.cell.formula!) }];
  }

  /** Goes back to the formula that reads this one, with its value. */
  stepOut(): void {
    if (this.#frames.length < 2) return;
    this.#frames = this.#frames.slice(0, -1);
    this.evaluate();
  }

  #replace(target: FormulaNode, by: FormulaNode): void {
    const frame = this.#frame;
    this.#frames = [...this.#frames.slice(0, -1), { ...frame, tree: replaceNode(frame.tree, target, by) }];
  }

  #value(node: FormulaNode): FormulaNode {
    const { sheet, cell, tree } = this.#frame;
    const { row, column, array } = cell;
    const arrayRange = array && !array.dynamic ? array.range : undefined;
    // Only the sum that is a formula's result is rounded to 0 when it comes close.
    const expr: FormulaNode = node !== tree && node.k === 'bin' ? { k: 'un', op: '+', e: node } : node;
    const site = { sheet: sheet.id, row, column, arrayRange };
    return literal(
      evaluateProgram({ expr, row, column }, this.#host, site, array ? 'arrays' : 'intersection'),
    );
  }

  /** The cell with a formula that the next part is. */
  #precedent(): Omit<Frame, 'tree'> | undefined {
    const next = nextStep(this.#frame.tree);
    if (next?.k !== 'ref' || next.ref.end) return undefined;
    const { sheet: prefix, start } = next.ref;
    const sheet = prefix === undefined ? this.#frame.sheet : sheetNamed(this.#book, unquote(prefix));
    const cell = sheet?.cells.at(start.row!, start.column!);
    return sheet && cell?.formula !== undefined && !isFormulaHidden(sheet, cell)
      ? { sheet, cell }
      : undefined;
  }
}

/** What takes the place of an IF whose condition is known; nothing when that has no such argument. */
function chosenBranch(node: FormulaNode): FormulaNode | undefined {
  if (node.k !== 'call' || node.name !== 'IF' || node.args[0]?.k === 'array') return undefined;
  const [condition, ...branches] = node.args;
  const truth = 'v' in condition ? tryBool(condition.v) : false;
  if (truth instanceof FormulaError) return undefined;
  const branch = branches[truth ? 0 : 1];
  if (!branch || branch.k === 'missing') return undefined;
  return branch.k === 'bin' || branch.k === 'un' ? { k: 'paren', e: branch } : branch;
}

/** A value as a formula writes it. */
export const writtenValue = (value: FormulaValue): string => formulaText(literal(value));

function literal(value: FormulaValue): FormulaNode {
  if (value instanceof Arr) return { k: 'array', v: value };
  if (value instanceof FormulaError) return { k: 'err', v: value };
  if (typeof value === 'number') return { k: 'num', v: value };
  if (typeof value === 'string') return { k: 'str', v: value };
  return typeof value === 'boolean' ? { k: 'bool', v: value } : { k: 'missing' };
}
