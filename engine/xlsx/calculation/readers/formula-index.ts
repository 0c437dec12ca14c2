// Which formulas read a cell.
//
// Formulas that were filled down a column say the same seen from their cells. Such a run is one entry, however long it
// is, and the cells of it that read a changed area follow from the distances in its references.

import type { Paced } from '#core/bytes/paced.ts';
import type { LineMove } from '#xlsx/calculation/changes/changed-areas.ts';
import { type FormulaRun, movedStretches } from '#xlsx/calculation/changes/moved-runs.ts';
import { wholeReach } from '#xlsx/calculation/spills/whole-lines.ts';
import type { WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { type Program, programOf } from '#xlsx/formula/parser/program.ts';
import { UnsupportedFormula } from '#xlsx/formula/values/errors.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet, Table } from '#xlsx/model/sheet.ts';
import { type Edge, edgeAt, type ReadArea, type Reads, readsOf } from './reads.ts';
import { type IndexedRectangle, RectangleIndex } from './rectangle-index.ts';

interface Reader {
  readonly run: FormulaRun;
  readonly area: ReadArea;
}

/** A run with its places in the index. */
interface FiledRun {
  readonly run: FormulaRun;
  readonly places: readonly { readonly sheet: number; readonly entry: IndexedRectangle<Reader> }[];
}

export class FormulaIndex {
  #host: WorkbookHost;
  /** Runs of each sheet and column, from top to bottom. */
  readonly #columns = new Map<number, Map<number, FiledRun[]>>();
  readonly #readers = new Map<number, RectangleIndex<Reader>>();
  /** Runs that every calculation has to look at. */
  readonly #restless = new Set<FiledRun>();
  /** Runs that name a sheet which isn't there. */
  readonly #missing = new Set<FiledRun>();
  #reads = new WeakMap<Program, Map<number | Table, Reads>>();

  constructor(host: WorkbookHost) {
    this.#host = host;
  }

  /** Files the formula of a cell, in the place of the one that stood there. */
  set(sheet: number, cell: Cell): void {
    this.delete(sheet, cell.row, cell.column);
    const program = this.#programOf(cell);
    if (!program) return;
    const { row, column } = cell;
    const runs = this.#runs(sheet, column);
    const at = firstEndingAt(runs, row);
    const reads = this.#readsOf(program, sheet, row, column);
    const output = outputOf(cell, program);
    const blocked = isBlocked(cell);
    const joins = (filed: FiledRun | undefined) =>
      filed !== undefined &&
      !output &&
      !filed.run.output &&
      filed.run.program === program &&
      filed.run.reads === reads;
    const above = runs[at - 1]?.run.to === row - 1 && joins(runs[at - 1]) ? runs[at - 1] : undefined;
    const below = runs[at]?.run.from === row + 1 && joins(runs[at]) ? runs[at] : undefined;
    const run: FormulaRun = {
      sheet,
      column,
      from: above?.run.from ?? row,
      to: below?.run.to ?? row,
      program,
      reads,
      output,
      blocked,
    };
    for (const old of [above, below]) if (old) this.#unfile(old);
    runs.splice(above ? at - 1 : at, (above ? 1 : 0) + (below ? 1 : 0), this.#file(run));
  }

  /** Takes the formula of a cell out; nothing happens where there is none. */
  delete(sheet: number, row: number, column: number): void {
    const runs = this.#columns.get(sheet)?.get(column);
    if (!runs) return;
    const at = firstEndingAt(runs, row);
    const old = runs[at];
    if (!old || old.run.from > row) return;
    this.#unfile(old);
    const { from, to } = old.run;
    const rest: FormulaRun[] = [];
    if (from < row) rest.push({ ...old.run, to: row - 1 });
    if (to > row) rest.push({ ...old.run, from: row + 1 });
    runs.splice(at, 1, ...rest.map(run => this.#file(run)));
  }

  /** Files the formulas of a sheet that has none yet. */
  *filling({ id: sheet, cells }: Pick<Sheet, 'id' | 'cells'>): Paced<void> {
    const open = new Map<number, FormulaRun>();
    const close = (run: FormulaRun) => this.#runs(sheet, run.column).push(this.#file(run));
    yield* cells.eachFormula(cell => {
      const program = this.#programOf(cell);
      if (!program) return;
      const { row, column } = cell;
      const output = outputOf(cell, program);
      const above = open.get(column);
      const isSame = above?.to === row - 1 && above.program === program && !output && !above.output;
      if (
        isSame &&
        (!above.reads.usesOwnTable || above.reads === this.#readsOf(program, sheet, row, column))
      ) {
        open.set(column, { ...above, to: row });
        return;
      }
      if (above) close(above);
      const reads = this.#readsOf(program, sheet, row, column);
      open.set(column, {
        sheet,
        column,
        from: row,
        to: row,
        program,
        reads,
        output,
        blocked: isBlocked(cell),
      });
    });
    for (const run of open.values()) close(run);
  }

  /**
   * Goes over to a workbook with other names, tables or sheets. Formulas that may mean other cells there are filed anew; those
   * of new sheets are still to be filled in. Gives those to whose names something else answers now.
   */
  followStructure(host: WorkbookHost): ReadonlySet<FormulaRun> {
    const changed = new Set<FormulaRun>();
    this.#host = host;
    this.#reads = new WeakMap();
    const there = new Set(host.sheets());
    for (const [sheet, columns] of this.#columns) {
      if (!there.has(sheet)) this.#columns.delete(sheet);
      for (const [column, runs] of columns) {
        if (!there.has(sheet)) for (const each of runs) this.#unfile(each);
        else if (runs.some(each => this.#meansOthers(each)))
          columns.set(
            column,
            runs.flatMap(each => this.#refiled(each, changed)),
          );
      }
    }
    return changed;
  }

  /** Others are known to read what they did. */
  #meansOthers({ run: { program, reads, sheet } }: FiledRun): boolean {
    if (reads.usesNames || reads.namesSheets) return true;
    const known = this.#reads.get(program);
    if (!known) this.#reads.set(program, new Map([[sheet, reads]]));
    else if (!known.has(sheet)) known.set(sheet, reads);
    return false;
  }

  #refiled(filed: FiledRun, changed: Set<FormulaRun>): readonly FiledRun[] {
    if (!this.#meansOthers(filed)) return [filed];
    this.#unfile(filed);
    const { run } = filed;
    const { program, sheet, column } = run;
    const parts: FormulaRun[] = [];
    // Each row may lie in another table.
    const lines = run.reads.usesOwnTable ? run.to - run.from : 0;
    for (let at = 0; at <= lines; at++) {
      const from = run.from + at;
      const to = lines > 0 ? from : run.to;
      const reads = this.#readsOf(program, sheet, from, column);
      const last = parts.at(-1);
      if (last?.reads === reads) parts[parts.length - 1] = { ...last, to };
      else parts.push({ ...run, from, to, reads });
    }
    for (const part of parts) if (part.reads.meaning !== run.reads.meaning) changed.add(part);
    return parts.map(part => this.#file(part));
  }

  /** The index of a workbook in which lines moved since this one was right, and nothing else happened. */
  afterMovedLines(host: WorkbookHost, move: LineMove): FormulaIndex {
    const index = new FormulaIndex(host);
    for (const run of this.all()) {
      let above: FormulaRun | undefined;
      const close = () => above && index.#runs(above.sheet, above.column).push(index.#file(above));
      for (const { column, from, to } of movedStretches(run, move)) {
        const cell = host.grid(run.sheet).at(from, column);
        const program = cell && index.#programOf(cell);
        if (!program) continue;
        const reads = index.#readsOf(program, run.sheet, from, column);
        const output = outputOf(cell, program);
        // Mostly they parted for nothing, and thousands of runs would each be asked about every change.
        const goesOn = above?.to === from - 1 && above.program === program && above.reads === reads;
        if (above && goesOn && !output && !above.output) {
          above = { ...above, to };
          continue;
        }
        close();
        above = { sheet: run.sheet, column, from, to, program, reads, output, blocked: isBlocked(cell) };
      }
      close();
    }
    return index;
  }

  /** Calls back with each run that reads the area, and with the rows of it that do. */
  readersOf(sheet: number, area: Range, visit: (run: FormulaRun, from: number, to: number) => void): void {
    this.#readers.get(sheet)?.search(area.top, area.left, area.bottom, area.right, ({ item }) => {
      const { run, area: read } = item;
      const [from, to] = rowsReading(run, read, area);
      if (from <= to) visit(run, from, to);
    });
  }

  /** The run that the cell's formula belongs to. */
  runAt(sheet: number, row: number, column: number): FormulaRun | undefined {
    const runs = this.#columns.get(sheet)?.get(column);
    const run = runs?.[firstEndingAt(runs, row)]?.run;
    return run && run.from <= row ? run : undefined;
  }

  /** Calls back with each run that has cells in the area. */
  runsIn(sheet: number, area: Range, visit: (run: FormulaRun) => void): void {
    const columns = this.#columns.get(sheet);
    if (!columns) return;
    for (let column = area.left; column <= area.right; column++) {
      const runs = columns.get(column);
      if (!runs) continue;
      for (
        let at = firstEndingAt(runs, area.top);
        at < runs.length && runs[at].run.from <= area.bottom;
        at++
      ) {
        visit(runs[at].run);
      }
    }
  }

  /** The runs whose results may change by themselves. */
  *restless(): Generator<FormulaRun> {
    for (const { run } of this.#restless) yield run;
  }

  /** The runs that another sheet may give results, once it gets the name that they ask for. */
  *waitingForSheets(): Generator<FormulaRun> {
    for (const { run } of this.#missing) yield run;
  }

  /** All runs, sheet by sheet and column by column. */
  *all(): Generator<FormulaRun> {
    for (const columns of this.#columns.values()) {
      for (const runs of columns.values()) for (const { run } of runs) yield run;
    }
  }

  #programOf(cell: Cell): Program | undefined {
    try {
      return cell.formula === undefined ? undefined : programOf(cell.formula, cell.row, cell.column);
    } catch (error) {
      if (error instanceof UnsupportedFormula) return undefined;
      throw error;
    }
  }

  #readsOf(program: Program, sheet: number, row: number, column: number): Reads {
    let bySheet = this.#reads.get(program);
    if (!bySheet) this.#reads.set(program, (bySheet = new Map()));
    const known = bySheet.get(sheet);
    if (known && !known.usesOwnTable) return known;
    const table = this.#host.tableAt(sheet, row, column);
    const own = table && bySheet.get(table);
    if (own) return own;
    const reads = readsOf(program, this.#host, sheet, row, column);
    bySheet.set(reads.usesOwnTable && table ? table : sheet, reads);
    return reads;
  }

  #runs(sheet: number, column: number): FiledRun[] {
    let columns = this.#columns.get(sheet);
    if (!columns) this.#columns.set(sheet, (columns = new Map()));
    let runs = columns.get(column);
    if (!runs) columns.set(column, (runs = []));
    return runs;
  }

  #file(run: FormulaRun): FiledRun {
    const areas = run.output ? [...run.reads.areas, fixedArea(run.output)] : run.reads.areas;
    const places = areas.map(area => {
      const sheet = area.sheet ?? run.sheet;
      const entry = { ...reachOf(run, area), item: { run, area } };
      let readers = this.#readers.get(sheet);
      if (!readers) this.#readers.set(sheet, (readers = new RectangleIndex()));
      readers.add(entry);
      return { sheet, entry };
    });
    const filed = { run, places };
    if (run.reads.isVolatile || run.blocked) this.#restless.add(filed);
    if (run.reads.missesSheet) this.#missing.add(filed);
    return filed;
  }

  #unfile(filed: FiledRun): void {
    for (const { sheet, entry } of filed.places) this.#readers.get(sheet)?.remove(entry);
    this.#restless.delete(filed);
    this.#missing.delete(filed);
  }
}

/** The cells that an array fills, or would if they held anything: what is entered there may stand in its way. */
function outputOf({ array }: Cell, { expr }: Program): Range | undefined {
  return array?.dynamic ? wholeReach(expr, array.range) : array?.range;
}

/** Whether the cell is that of a dynamic array that found no room. */
export function isBlocked({ array, value }: Cell): boolean {
  return array?.dynamic === true && value === '#SPILL!';
}

function fixedArea({ top, left, bottom, right }: Range): ReadArea {
  const edge = (at: number): Edge => ({ at, relative: false });
  return { sheet: undefined, top: edge(top), bottom: edge(bottom), left: edge(left), right: edge(right) };
}

/** The smallest rectangle that holds what all cells of the run read. */
function reachOf({ from, to, column }: FormulaRun, { top, bottom, left, right }: ReadArea): Range {
  const rows = [edgeAt(top, from), edgeAt(top, to), edgeAt(bottom, from), edgeAt(bottom, to)];
  const columns = [edgeAt(left, column), edgeAt(right, column)];
  return {
    top: Math.max(Math.min(...rows), 1),
    bottom: Math.max(...rows),
    left: Math.max(Math.min(...columns), 1),
    right: Math.max(...columns),
  };
}

/** The rows of the run whose cells read something of the area; an empty span when none does. */
function rowsReading(run: FormulaRun, { top, bottom }: ReadArea, area: Range): [number, number] {
  let { from, to } = run;
  // Written the other way round, as in A$9:A1, either end may be the upper one.
  if (top.relative !== bottom.relative && edgeAt(top, from) > edgeAt(bottom, from)) return [from, to];
  if (top.relative !== bottom.relative && edgeAt(top, to) > edgeAt(bottom, to)) return [from, to];
  const [high, low] = top.relative && bottom.relative && top.at > bottom.at ? [bottom, top] : [top, bottom];
  if (high.relative) to = Math.min(to, area.bottom - high.at);
  else if (high.at > area.bottom) return [1, 0];
  if (low.relative) from = Math.max(from, area.top - low.at);
  else if (low.at < area.top) return [1, 0];
  return [from, to];
}

function firstEndingAt(runs: readonly FiledRun[], row: number): number {
  let low = 0;
  let high = runs.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (runs[middle].run.to < row) low = middle + 1;
    else high = middle;
  }
  return low;
}
