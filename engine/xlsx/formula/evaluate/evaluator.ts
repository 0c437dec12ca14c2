// Calculates a formula at one cell. All that it knows of the workbook comes from its host.
import { callOverReferences } from '#xlsx/formula/built-ins/reference-arrays.ts';
import { builtIns } from '#xlsx/formula/built-ins/table.ts';
import { isExternalPrefix, unquote } from '#xlsx/formula/language/sheet-prefix.ts';
import { structuredArea } from '#xlsx/formula/language/structured.ts';
import type { CallNode, FormulaNode } from '#xlsx/formula/parser/node.ts';
import { type Program, programOf } from '#xlsx/formula/parser/program.ts';
import { Arr, type FormulaValue, MAX_CELLS, type Scalar, scalarOf } from '#xlsx/formula/values/arr.ts';
import { numberValue, tryBool, tryNumber } from '#xlsx/formula/values/coercion.ts';
import { ERR, FormulaError, UnsupportedFormula } from '#xlsx/formula/values/errors.ts';
import { inFormulaLocale } from '#xlsx/formula/values/formula-locale.ts';
import { binaryValues, finalSum, mapValue } from '#xlsx/formula/values/operators.ts';
import type { FunctionArgument, FunctionContext } from '#xlsx/functions/contract.ts';
import { arrayContextFunctions, knownFunctions, lookup } from '#xlsx/functions/registry.ts';
import { cellCount, isSingleCell } from '#xlsx/model/address.ts';
import { columnOf, cutToUsed, noShift, referenceAreas, rowOf, type Shift } from './areas.ts';
import { call, isScalarArg } from './call.ts';
import {
  type Bindings,
  type Evaluation,
  type FormulaHost,
  Lambda,
  type RawValue,
  Ref,
  type SheetArea,
  type Site,
} from './context.ts';
import { combinedReferences } from './references.ts';

/** How a formula treats a range where it needs one value. */
export type Mode =
  /** It calculates with each of its cells; the result may be an array. */
  | 'arrays'
  /** It takes the cell in its own row or column, as formulas always did before arrays could spill. */
  | 'intersection';

/**
 * How many defined names may be under calculation inside each other. Loop, which stands for
 * Loop+1, would otherwise run until the stack is full.
 */
const deepestNames = 64;

/** Their criteria may hold formulas that are calculated for each record. */
const databaseFunctions = new Set(
  'DAVERAGE DCOUNT DCOUNTA DGET DMAX DMIN DPRODUCT DSTDEV DSTDEVP DSUM DVAR DVARP'.split(' '),
);

/** The value of a formula at its cell. Throws `UnsupportedFormula` when the host can't answer it. */
export function evaluateProgram(program: Program, host: FormulaHost, site: Site, mode: Mode): FormulaValue {
  // The program may have been parsed for another cell: parsed at row 2 and used at row 5, its
  // relative rows move by 3. Without wrapping, a reference that leaves the sheet becomes #REF!.
  const shift = { rows: site.row - program.row, columns: site.column - program.column, wraps: false };
  const evaluator = new Evaluator(host, site, shift, mode === 'arrays');
  return inFormulaLocale({ tag: host.locale, system: host.dateSystem }, () => evaluator.result(program.expr));
}

/** The value of a formula's text at a cell, arrays included. */
export function evaluateFormulaValue(formula: string, host: FormulaHost, site: Site): FormulaValue {
  return evaluateProgram(programOf(formula, site.row, site.column), host, site, 'arrays');
}

/** The cells that a formula refers to, or nothing when its result is no reference. */
export function evaluateAreas(
  formula: string,
  host: FormulaHost,
  site: Site,
): readonly SheetArea[] | undefined {
  return areasOf(programOf(formula, site.row, site.column).expr, host, site);
}

/** The same for a part of a formula that was parsed for this cell. */
export function areasOf(node: FormulaNode, host: FormulaHost, site: Site): readonly SheetArea[] | undefined {
  // This calls eval and not result, since reading would turn the reference into values and lose
  // its place.
  const result = new Evaluator(host, site, noShift, true).eval(node);
  return result instanceof Ref ? result.areas : undefined;
}

/**
 * One evaluator serves one formula at one cell. eval leaves references unread for functions that
 * ask where they are, while #operand gives the value that an operator or a single-value argument
 * needs. Mode, shift, sheet and bindings say in which surroundings a node is read; whoever changes
 * them for a part of the formula puts them back in a finally block, because #call catches errors
 * and the calculation goes on after them.
 */
class Evaluator implements Evaluation {
  readonly host: FormulaHost;
  readonly site: Site;
  bindings: Bindings | undefined;
  /**
   * True when ranges are calculated element by element, false when they are reduced to the cell
   * beside the formula.
   */
  #arrays: boolean;
  /**
   * Added to relative references; replaced while a defined name is calculated.
   */
  #shift: Shift;
  /** The sheet that references without one mean: that of a defined name while its formula is calculated. */
  #sheet: number;
  /**
   * Depth of defined names being calculated now, checked against deepestNames.
   */
  #names = 0;
  /** The arguments of the call that was last begun where an old formula wants one value. */
  #forOne: readonly FormulaNode[] | undefined;

  constructor(host: FormulaHost, site: Site, shift: Shift, arrays: boolean) {
    this.host = host;
    this.site = site;
    this.#sheet = site.sheet;
    this.#shift = shift;
    this.#arrays = arrays;
  }

  /** The value of the whole formula. */
  result(expr: FormulaNode): FormulaValue {
    let root = expr;
    while (root.k === 'paren') root = root.e;
    // Only a plus or minus that is the formula's last step goes through finalSum, with outer
    // parentheses ignored. So 0.1+0.2-0.3 gives 0, while the same sum inside 1*(...) keeps its
    // small remainder.
    if (root.k === 'bin' && (root.op === '+' || root.op === '-')) {
      return finalSum(root.op, this.#operand(root.a), this.#operand(root.b));
    }
    return this.#operand(root);
  }

  /** The value of a node that is used as one value, or element by element. */
  #operand(node: FormulaNode): FormulaValue {
    // The most common operand, one cell on the current sheet, is read directly without making a
    // Ref. Both modes would give the same value. A 0 means that the moved reference has left the
    // sheet.
    if (node.k === 'ref' && node.ref.end === undefined && node.ref.sheet === undefined) {
      const row = rowOf(node.ref.start, this.#shift, 0);
      const column = columnOf(node.ref.start, this.#shift, 0);
      return row === 0 || column === 0 ? ERR.ref : this.host.value(this.#sheet, row, column);
    }
    if (this.#arrays) return this.read(this.eval(node));
    // This has to be noted before eval, because the called function asks decidesOnce while it
    // runs.
    if (node.k === 'call') this.#forOne = node.args;
    const value = this.eval(node);
    return value instanceof Ref ? this.#intersect(value) : this.read(value);
  }

  decidesOnce(args: readonly FormulaNode[]): boolean {
    // Compares the list itself, not its contents. Operands read in between may replace the noted
    // list, so the question has to come before any argument is read.
    return this.#forOne === args;
  }

  value(node: FormulaNode): FormulaValue {
    return this.read(this.eval(node));
  }

  single(node: FormulaNode): Scalar {
    return scalarOf(this.#operand(node));
  }

  read(value: RawValue): FormulaValue {
    if (value instanceof Ref) return this.#readAreas(value.areas).value;
    // A function that was never called has no value to show, hence #CALC!.
    return value instanceof Lambda ? ERR.calc : value;
  }

  eval(node: FormulaNode): RawValue {
    switch (node.k) {
      case 'num':
      case 'str':
      case 'bool':
      case 'err':
      case 'array':
        return node.v;
      case 'missing':
        return null;
      case 'paren':
        return this.eval(node.e);
      case 'ref':
        // Sheet and shift come from the evaluator's state, not from the site, so that the same
        // node code serves the formulas of defined names.
        return referenceAreas(node.ref, this.host, this.#sheet, this.#shift);
      case 'name':
        return this.#name(node.name);
      case 'struct':
        return this.#structured(node);
      case 'un':
        return this.#unary(node.op, node.e);
      case 'bin':
        return this.#binary(node);
      case 'call':
        return this.#call(node);
      case 'invoke':
        return this.#invoke(node.callee, node.args);
    }
  }

  /**
   * All reading that depends on the mode has to happen inside run; a node evaluated after the
   * return is back in the earlier mode.
   */
  withArrays<T>(run: () => T): T {
    const before = this.#arrays;
    this.#arrays = true;
    try {
      return run();
    } finally {
      this.#arrays = before;
    }
  }

  withBindings(bindings: Bindings | undefined, node: FormulaNode): RawValue {
    return this.bound(bindings, () => this.eval(node));
  }

  bound<T>(bindings: Bindings | undefined, run: () => T): T {
    const before = this.bindings;
    // The given chain replaces the current one instead of adding to it. To keep outer names
    // visible, the caller links them through outer.
    this.bindings = bindings;
    try {
      return run();
    } finally {
      this.bindings = before;
    }
  }

  /** Long chains such as A1+A2+…+A5000 lean to the left: their operators are worked off in a loop. */
  #binary(node: Extract<FormulaNode, { k: 'bin' }>): RawValue {
    // These operators join or intersect places, so both sides stay unread; #operand would already
    // have turned them into values.
    if (node.op === ':' || node.op === ' ' || node.op === ',') {
      return combinedReferences(node.op, this.eval(node.a), this.eval(node.b));
    }
    if (node.a.k !== 'bin') return binaryValues(node.op, this.#operand(node.a), this.#operand(node.b));
    const chain = [node];
    let first: FormulaNode = node.a;
    // Goes down the left side and collects operators, the outermost first. It stops at reference
    // operators, which need their sides unread.
    while (first.k === 'bin' && ![':', ' ', ','].includes(first.op)) {
      chain.push(first);
      first = first.a;
    }
    let value = this.#operand(first);
    // Works from the innermost operator outwards: for 1-2-3 the chain holds the outer minus and
    // then the inner one, so 1-2 gives -1 and then -1-3 gives -4.
    for (let at = chain.length - 1; at >= 0; at--) {
      value = binaryValues(chain[at].op, value, this.#operand(chain[at].b));
    }
    return value;
  }

  #unary(op: '-' | '+' | '@' | '%' | '#', operand: FormulaNode): RawValue {
    if (op === '@') {
      const value = this.eval(operand);
      if (value instanceof Ref) return this.#intersect(value);
      // A LAMBDA passes through @ unchanged, as it has no elements to choose from.
      return value instanceof Lambda ? value : scalarOf(value);
    }
    if (op === '#') return this.#spillArea(this.eval(operand));
    const value = this.#operand(operand);
    // A leading plus converts nothing: a text stays a text, while minus and percent turn each
    // element into a number.
    if (op === '+') return value;
    return mapValue(value, element => {
      const number = tryNumber(element);
      if (number instanceof FormulaError) return number;
      return numberValue(op === '-' ? -number : number / 100);
    });
  }

  #spillArea(anchor: RawValue): RawValue {
    if (anchor instanceof FormulaError) return anchor;
    const area = anchor instanceof Ref && anchor.areas.length === 1 ? anchor.areas[0] : undefined;
    // The spill operator needs exactly one cell as its anchor, so A1:A2# is #REF!, as is a cell
    // from which nothing spills.
    if (!area || area.top !== area.bottom || area.left !== area.right) return ERR.ref;
    const range = this.host.spill(area.sheet, area.top, area.left);
    return range ? new Ref([{ ...range, sheet: area.sheet }]) : ERR.ref;
  }

  /** The one cell of a range that lies in the formula's row or column; of a block, the one that lies in both. */
  #intersect({ areas }: Ref): Scalar {
    const [area] = areas;
    if (areas.length !== 1) return ERR.value;
    const { sheet, top, left, bottom, right } = area;
    const { row, column } = this.site;
    // A single cell comes first because it counts wherever the formula stands. Otherwise the
    // formula's row and column are compared by number, even when the range is on another sheet:
    // A1:A3 gives A2 to a formula in row 2 and #VALUE! to one in row 9.
    if (top === bottom && left === right) return this.host.value(sheet, top, left);
    if (left === right && row >= top && row <= bottom) return this.host.value(sheet, row, left);
    if (top === bottom && column >= left && column <= right) return this.host.value(sheet, top, column);
    const isInside = row >= top && row <= bottom && column >= left && column <= right;
    return isInside ? this.host.value(sheet, row, column) : ERR.value;
  }

  #readAreas(areas: readonly SheetArea[]): FunctionArgument {
    if (areas.length === 1) return this.#readArea(areas[0]);
    // Several areas become one column of values, so their shape is lost: A1:B2 with C3 gives five
    // rows. Functions that need the shape have to use the Ref.
    const values = areas.flatMap(area => {
      const { value } = this.#readArea(area);
      return value instanceof Arr ? value.data : [value];
    });
    return { value: values.length > 0 ? Arr.column(values) : ERR.ref, fromRef: true };
  }

  #readArea(whole: SheetArea): FunctionArgument {
    // One cell gives its bare value, not an array of one element, so functions don't treat it as a
    // range.
    if (isSingleCell(whole)) {
      return { value: this.host.value(whole.sheet, whole.top, whole.left), fromRef: true };
    }
    const { area, beyond } = cutToUsed(whole, this.host);
    const cells = cellCount(area);
    // The size is checked after the cut, so that A:XFD is refused for what the sheet uses and not
    // for its nominal size. beyond tells the function how many blank rows and columns were left
    // out.
    if (cells > MAX_CELLS) return { value: ERR.num, fromRef: true };
    return { value: this.host.area(area), fromRef: true, beyond };
  }

  #name(name: string): RawValue {
    if (isExternalPrefix(name)) return this.#linkedName(name);
    const wanted = name.toLowerCase();
    // Names of LET and LAMBDA hide defined names and tables. Bindings must be stored in lower
    // case, or they are never found here; the newest is met first and wins.
    for (let bound = this.bindings; bound; bound = bound.outer) if (bound.name === wanted) return bound.value;
    // The last mark is taken because a quoted sheet name may contain one itself. One!Rate splits
    // into the sheet One and the name Rate; without a mark the current sheet counts.
    const mark = name.lastIndexOf('!');
    const sheet = mark < 0 ? this.#sheet : this.host.sheetNamed(unquote(name.slice(0, mark)));
    if (sheet === undefined) return ERR.name;
    const plain = name.slice(mark + 1);
    const defined = this.host.definedName(plain, sheet);
    // The formula of a name that belongs to a sheet is calculated on that sheet, otherwise on the
    // one from which it was looked up.
    if (defined) return this.#definedName(defined.formula, defined.sheet ?? sheet);
    const found = this.host.table(plain);
    if (!found) return ERR.name;
    const area = structuredArea({ table: plain, items: [], columns: undefined }, found.table, this.site.row);
    return area instanceof FormulaError ? area : new Ref([{ ...area, sheet: found.sheet }]);
  }

  /** A name of another workbook: what it stood for when that was read. */
  #linkedName(name: string): RawValue {
    const mark = name.lastIndexOf('!');
    const formula = this.host.linkedName(name.slice(0, mark), name.slice(mark + 1));
    // A missing link throws, since #NAME? would claim that the name doesn't exist, while here its
    // meaning is just not known.
    if (formula === undefined) throw new UnsupportedFormula('External workbook reference');
    return this.#definedName(formula, this.#sheet);
  }

  /** A name's relative references are stored as seen from A1 and follow the cell that uses it. */
  #definedName(formula: string, sheet: number): RawValue {
    if (++this.#names > deepestNames) throw new UnsupportedFormula('A name that stands for itself');
    // Kept for the finally block: a name can stand in the middle of a formula, and the rest must
    // go on with its own shift, sheet and bindings.
    const [shift, own, bindings] = [this.#shift, this.#sheet, this.bindings];
    const { row, column } = this.site;
    try {
      const program = programOf(formula, 1, 1);
      // Parsed as at A1 and used in D4, a relative B2 moves by 3 and 3 to E5, while $B$2 stays.
      // Wrapping is on because names store a step to the left or up as a cell at the far edge.
      this.#shift = { rows: row - program.row, columns: column - program.column, wraps: true };
      this.#sheet = sheet;
      // Names that LET or LAMBDA bound around the use must not reach into the definition.
      this.bindings = undefined;
      return this.eval(program.expr);
    } finally {
      this.#shift = shift;
      this.#sheet = own;
      this.bindings = bindings;
      this.#names--;
    }
  }

  #structured({ ref, book }: Extract<FormulaNode, { k: 'struct' }>): RawValue {
    if (book !== undefined) {
      const linked = this.host.linkedTable(book.slice(0, -1), ref.table);
      if (!linked) throw new UnsupportedFormula('External workbook reference');
      if (linked instanceof FormulaError) return linked;
      // No cell of another workbook stands in the formula's row.
      const area = structuredArea(ref, linked.table, 0);
      return area instanceof FormulaError ? area : new Ref([{ ...area, sheet: linked.sheet }]);
    }
    const { sheet, row, column } = this.site;
    // An empty table name means the table in which the formula itself stands; outside of any table
    // the result is #REF!.
    const own = ref.table === '' ? this.host.tableAt(sheet, row, column) : undefined;
    const found = ref.table === '' ? own && { sheet, table: own } : this.host.table(ref.table);
    if (!found) return ERR.ref;
    // The formula's row is passed on for references to this row of the table.
    const area = structuredArea(ref, found.table, row);
    return area instanceof FormulaError ? area : new Ref([{ ...area, sheet: found.sheet }]);
  }

  #call({ name, args }: CallNode): RawValue {
    const builtIn = builtIns.get(name);
    const run = (given: readonly FormulaNode[]): RawValue => {
      if (!builtIn) return this.callLibrary(name, given);
      try {
        // Built-ins get the nodes, not values, so they can leave an argument uncalculated or ask
        // for its place.
        return builtIn(this, given);
      } catch (error) {
        // An error value that was thrown becomes the result of this call alone, so an IFERROR
        // around it can still react. Anything else goes on to the caller of the evaluator.
        if (error instanceof FormulaError) return error;
        throw error;
      }
    };
    // With arrays on, a call over an array of references runs for each of them:
    // SUM(OFFSET(A1,{0;1;2},0)) gives 1, 4 and 7. When that doesn't apply, the result is undefined
    // and the call runs once.
    const lifted = this.#arrays ? callOverReferences(this, args, run) : undefined;
    return lifted ?? run(args);
  }

  callLibrary(name: string, args: readonly FormulaNode[]): RawValue {
    const spec = lookup(name);
    if (!spec) return this.#unknownFunction(name, args);
    // Reading is put off into a function so that it can run inside withArrays for the functions
    // that calculate their arguments as arrays.
    const read = () =>
      args.map((node, index): FunctionArgument => {
        // An argument left empty between commas differs from a blank cell: both are null, but this
        // one is marked as omitted.
        if (node.k === 'missing') return { value: null, fromRef: false, omitted: true };
        if (isScalarArg(spec, index)) {
          // In a single-value place only a directly written reference counts as one. In the other
          // places below, each Ref does, also one that a name or OFFSET gave.
          const fromRef = node.k === 'ref';
          return { value: this.#operand(node), fromRef };
        }
        const value = this.eval(node);
        return value instanceof Ref
          ? this.#readAreas(value.areas)
          : { value: this.read(value), fromRef: false };
      });
    const values = arrayContextFunctions.has(name) ? this.withArrays(read) : read();
    return call(spec, values, this.#contextFor(name, args));
  }

  /** A name that stands for a LAMBDA may be called like a function. */
  #unknownFunction(name: string, args: readonly FormulaNode[]): RawValue {
    // A function that exists but has no implementation here throws instead of giving #NAME?, which
    // would be a wrong answer about a valid formula.
    if (knownFunctions.has(name) || name.startsWith('_XL')) throw new UnsupportedFormula(name);
    const value = this.#name(name);
    // Arguments are passed on unread, so a LAMBDA can use ROW or OFFSET on its parameters.
    if (value instanceof Lambda) return value.apply(args.map(node => this.eval(node)));
    // With macros in the workbook the name may be one of their functions, so #NAME? can't be given
    // as a certain result.
    if (this.host.hasMacros) throw new UnsupportedFormula(name, ERR.name);
    return ERR.name;
  }

  #invoke(callee: FormulaNode, args: readonly FormulaNode[]): RawValue {
    const value = this.eval(callee);
    if (value instanceof Lambda) return value.apply(args.map(node => this.eval(node)));
    return value instanceof FormulaError ? value : ERR.value;
  }

  #contextFor(name: string, args: readonly FormulaNode[]): FunctionContext {
    const { host } = this;
    const context = {
      dateSystem: host.dateSystem,
      wholeCharacters: host.wholeCharacters,
      // Passed as functions, so the host is asked for the time or a random number only when the
      // worksheet function wants it.
      now: () => host.now(),
      random: () => host.random(),
    };
    // The criteria are evaluated a second time, because the values that were read no longer tell
    // in which cells they stood.
    const criteria = databaseFunctions.has(name) && args.length === 3 ? this.eval(args[2]) : undefined;
    if (!(criteria instanceof Ref)) return context;
    const [area] = criteria.areas;
    return {
      ...context,
      // Row and column count from 0 at the corner of the criteria area: with criteria from F1, row
      // 1 and column 0 mean F2.
      computedCriterion: (row, column, database, record) =>
        this.#computedCriterion({ ...area, top: area.top + row, left: area.left + column }, database, record),
    };
  }

  /** A formula among criteria speaks of the first record and is calculated for each, with the labels as names. */
  #computedCriterion(cell: SheetArea, database: Arr, record: number): boolean | undefined {
    const { sheet, top: row, left: column } = cell;
    const formula = this.host.formula(sheet, row, column);
    // Undefined says that the cell holds no formula, unlike false, which says that the record
    // doesn't meet it.
    if (formula === undefined) return undefined;
    const program = programOf(formula, row, column);
    // Record 1 is the first below the labels and needs no move. For record 3 the relative rows go
    // down by 2, so a criterion =C7>10 tests C9.
    const shift = { rows: row - program.row + record - 1, columns: column - program.column, wraps: false };
    // A separate evaluator keeps the labels and the shift away from the formula that is being
    // calculated.
    const evaluator = new Evaluator(this.host, { sheet, row, column }, shift, true);
    database.rowAt(0).forEach((label, index) => {
      if (typeof label !== 'string' || label.trim() === '') return;
      const value = database.get(record, index) ?? null;
      // The label is put in lower case because #name looks it up that way. Each binding hides
      // earlier ones, so of two equal labels the right one counts.
      evaluator.bindings = { name: label.trim().toLowerCase(), value, outer: evaluator.bindings };
    });
    // Errors and values that aren't TRUE after conversion count as not met.
    return tryBool(evaluator.value(program.expr)) === true;
  }
}
