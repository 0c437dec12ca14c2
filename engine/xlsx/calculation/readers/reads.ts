// What a formula may read, told from its tree without calculating it.

import { takesIntersection } from '#xlsx/calculation/spills/implicit-intersection.ts';
import type { FormulaHost } from '#xlsx/formula/evaluate/context.ts';
import { externalPlace, ownBook } from '#xlsx/formula/language/book-names.ts';
import type { FormulaReference, RefPart } from '#xlsx/formula/language/reference.ts';
import { isExternalPrefix, prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { structuredArea } from '#xlsx/formula/language/structured.ts';
import { type CallNode, type FormulaNode, partsOf } from '#xlsx/formula/parser/node.ts';
import { type Program, programOf } from '#xlsx/formula/parser/program.ts';
import { FormulaError, UnsupportedFormula } from '#xlsx/formula/values/errors.ts';
import { knownFunctions, volatileFunctions } from '#xlsx/functions/registry.ts';
import { lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';

/** One side of an area: a row or column of the sheet, or a distance from the formula's own. */
export interface Edge {
  readonly at: number;
  readonly relative: boolean;
}

export interface ReadArea {
  /** The sheet's id; nothing for the formula's own sheet. */
  readonly sheet: number | undefined;
  readonly top: Edge;
  readonly bottom: Edge;
  readonly left: Edge;
  readonly right: Edge;
}

export interface Reads {
  readonly areas: readonly ReadArea[];
  /** The result may change although nothing did that the areas hold. */
  readonly isVolatile: boolean;
  /** It passes over rows that are hidden. */
  readonly seesHidden: boolean;
  /** It depends on defined names, on tables or on the order of the sheets. */
  readonly usesNames: boolean;
  /** What the names, tables and sheets stand for on which it depends: as long as that stays, so does its result. */
  readonly meaning: string;
  /** It names sheets, also such that aren't there. */
  readonly namesSheets: boolean;
  /** One of these sheets isn't there. */
  readonly missesSheet: boolean;
  /** The numbers of other workbooks that it reads, also through names. */
  readonly links: ReadonlySet<number>;
  /** It names columns of the table around it without that table's name, so that it reads other cells in another one. */
  readonly usesOwnTable: boolean;
  /** It may tell where the workbook's file is. */
  readonly tellsFile: boolean;
  /** It depends on where it stands, or on where cells are that it reads: lines that come or go may change it. */
  readonly seesPlaces: boolean;
}

/** These ask where a reference is and never read it. */
const positionFunctions = new Set(['ROW', 'COLUMN', 'ROWS', 'COLUMNS', 'AREAS', 'SHEET', 'SHEETS', 'ISREF']);

export function edgeAt({ at, relative }: Edge, own: number): number {
  return relative ? own + at : at;
}

/** The reads of a formula on a sheet; `row` and `column` are those of one cell that has it. */
export function readsOf(
  program: Program,
  host: FormulaHost,
  sheet: number,
  row: number,
  column: number,
): Reads {
  const walk = new ReadsWalk(host, { sheet, row, column });
  walk.into(program.expr, { row: program.row, column: program.column, sheet, wraps: false });
  const { found } = walk;
  if (found.usesNames) found.meaning = walk.meanings.join('\n');
  // On another sheet, the cell beside the formula is another one once either of them moved.
  found.seesPlaces ||= found.areas.some(area => isElsewhere(area, sheet)) && takesIntersection(program.expr);
  return found;
}

type Found = { -readonly [Field in keyof Reads]: Reads[Field] } & {
  readonly areas: ReadArea[];
  readonly links: Set<number>;
};

/** Goes through a formula's tree, and through those of the names in it, and notes what they read. */
class ReadsWalk {
  readonly found: Found = {
    areas: [],
    isVolatile: false,
    seesHidden: false,
    usesNames: false,
    meaning: '',
    namesSheets: false,
    missesSheet: false,
    usesOwnTable: false,
    links: new Set(),
    tellsFile: false,
    seesPlaces: false,
  };
  /** In the order in which they were met. */
  readonly meanings: string[] = [];
  readonly #host: FormulaHost;
  /** The cell that has the formula. */
  readonly #cell: { readonly sheet: number; readonly row: number; readonly column: number };
  /** Each is looked into once. */
  readonly #names = new Set<string>();

  constructor(
    host: FormulaHost,
    cell: { readonly sheet: number; readonly row: number; readonly column: number },
  ) {
    this.#host = host;
    this.#cell = cell;
  }

  into(node: FormulaNode, home: Home): void {
    switch (node.k) {
      case 'ref':
        this.#reference(node.ref, home);
        return;
      case 'struct':
        this.#tableArea(node);
        return;
      case 'name':
        this.#name(node.name, home);
        return;
      case 'err':
        // What stands for deleted cells.
        this.found.seesPlaces = true;
        return;
      case 'call':
        if (!this.#call(node, home)) return;
        break;
      case 'bin':
        // The cells between two calculated ends are known only when it runs.
        if (node.op === ':') this.found.isVolatile = true;
    }
    for (const part of partsOf(node)) this.into(part, home);
  }

  #reference(reference: FormulaReference, home: Home): void {
    const { found } = this;
    found.areas.push(...referenceReads(reference, this.#host, home));
    if (reference.sheet === undefined) return;
    found.namesSheets = true;
    if (isExternalPrefix(reference.sheet)) this.#link(reference.sheet);
    const sheets = prefixSheets(reference.sheet);
    this.meanings.push(sheetsMeant(sheets, this.#host).join());
    if (sheets.length > 1) found.usesNames = true;
    if (sheets.some(name => this.#host.sheetNamed(name) === undefined)) found.missesSheet = true;
  }

  #link(prefix: string): void {
    this.found.links.add(Number(externalPlace(prefix)?.book));
  }

  #tableArea({ book, ref }: Extract<FormulaNode, { k: 'struct' }>): void {
    const { found } = this;
    found.usesNames = true;
    if (book !== undefined) {
      this.#link(book.slice(0, -1));
      return;
    }
    const { sheet, row, column } = this.#cell;
    const isOwn = ref.table === '';
    found.usesOwnTable ||= isOwn;
    const around = isOwn ? this.#host.tableAt(sheet, row, column) : undefined;
    const named = around ? { sheet, table: around } : this.#host.table(ref.table);
    this.meanings.push(tableMeaning(named));
    const area = named && structuredArea(ref, named.table, row);
    if (!area || area instanceof FormulaError) return;
    const fixed = fixedArea(named.sheet, area);
    const here: Edge = { at: 0, relative: true };
    found.areas.push(ref.items.includes('thisRow') ? { ...fixed, top: here, bottom: here } : fixed);
  }

  /** Answers whether the arguments are read as well: not a reference of which only the place is asked. */
  #call(node: CallNode, home: Home): boolean {
    const { found } = this;
    const { name } = node;
    if (volatileFunctions.has(name) || readsBeyondWritten(node)) found.isVolatile = true;
    if (name.startsWith('SHEET')) {
      found.usesNames = true;
      // Sheets have places and names of which nothing else tells.
      this.meanings.push(`${++unlike}`);
    }
    if (name === 'CELL') found.tellsFile = true;
    if (name === 'SUBTOTAL' || name === 'AGGREGATE') found.seesHidden = true;
    if (name === 'FORMULATEXT') found.seesPlaces = true;
    if (positionFunctions.has(name)) {
      found.seesPlaces = true;
      if (node.args[0]?.k === 'ref') return false;
    }
    // Any other name may be that of a LAMBDA.
    if (!knownFunctions.has(name)) this.#name(name, home);
    return true;
  }

  #name(name: string, home: Home): void {
    this.found.usesNames = true;
    const key = name.toLowerCase();
    if (this.#names.has(key)) return;
    this.#names.add(key);
    const mark = name.lastIndexOf('!');
    if (isExternalPrefix(name)) {
      const prefix = name.slice(0, mark);
      const isOwn = externalPlace(prefix)?.book === ownBook;
      const own = isOwn ? this.#host.definedName(name.slice(mark + 1), undefined) : undefined;
      if (own) this.#definition(own);
      else this.#link(prefix);
      return;
    }
    const on = mark < 0 ? home.sheet : this.#host.sheetNamed(prefixSheets(name.slice(0, mark))[0] ?? '');
    const plain = name.slice(mark + 1);
    const defined = on === undefined ? undefined : this.#host.definedName(plain, on);
    const table = defined ? undefined : this.#host.table(plain);
    this.meanings.push(defined ? `${defined.sheet} ${defined.formula}` : tableMeaning(table));
    if (defined) this.#definition(defined);
    if (table) this.found.areas.push(fixedArea(table.sheet, table.table.range));
  }

  #definition({
    formula,
    sheet = this.#cell.sheet,
  }: NonNullable<ReturnType<FormulaHost['definedName']>>): void {
    try {
      const { expr, row, column } = programOf(formula, 1, 1);
      this.into(expr, { row, column, sheet, wraps: true });
    } catch (error) {
      if (!(error instanceof UnsupportedFormula)) throw error;
    }
  }
}

/** No two are the same. */
let unlike = 0;

function tableMeaning(named: ReturnType<FormulaHost['table']>): string {
  if (!named) return '';
  const { range, headerRows, totalsRows, columns } = named.table;
  return JSON.stringify([named.sheet, range, headerRows, totalsRows, columns]);
}

/** The ids of a sheet, or of all from one to another. */
function sheetsMeant(names: readonly string[], host: FormulaHost): readonly (number | undefined)[] {
  const ends = names.map(name => host.sheetNamed(name));
  if (ends.length < 2 || ends.includes(undefined)) return ends;
  const order = host.sheets();
  const places = ends.map(id => order.indexOf(id!));
  return order.slice(Math.min(...places), Math.max(...places) + 1);
}

function fixedArea(sheet: number | undefined, { top, left, bottom, right }: Range): ReadArea {
  const edge = (at: number): Edge => ({ at, relative: false });
  return { sheet, top: edge(top), bottom: edge(bottom), left: edge(left), right: edge(right) };
}

/** Whether the area has several cells of another sheet. */
function isElsewhere({ sheet, top, bottom, left, right }: ReadArea, own: number): boolean {
  return sheet !== undefined && sheet !== own && (!isSameEdge(top, bottom) || !isSameEdge(left, right));
}

const isSameEdge = (one: Edge, other: Edge) => one.at === other.at && one.relative === other.relative;

/**
 * SUMIF reads as many values as criteria, however few cells are written for them, and GETPIVOTDATA some cell of the
 * PivotTable of which it names one.
 */
function readsBeyondWritten({ name, args }: CallNode): boolean {
  if (name === 'GETPIVOTDATA') return true;
  if ((name !== 'SUMIF' && name !== 'AVERAGEIF') || args.length < 3) return false;
  const [criteria, , values] = args;
  if (criteria.k !== 'ref' || values.k !== 'ref') return true;
  const span = ({ start, end = start }: FormulaReference, side: 'row' | 'column') =>
    start[side] === undefined ? undefined : end[side]! - start[side]!;
  return (
    span(criteria.ref, 'row') !== span(values.ref, 'row') ||
    span(criteria.ref, 'column') !== span(values.ref, 'column')
  );
}

/** The cell as seen from which a tree's references are written, and the sheet that it means without naming one. */
interface Home {
  readonly row: number;
  readonly column: number;
  readonly sheet: number;
  readonly wraps: boolean;
}

function referenceReads(reference: FormulaReference, host: FormulaHost, home: Home): ReadArea[] {
  const { start, end = start } = reference;
  const rowEdge = (part: RefPart, fallback: number) =>
    edge(part.row ?? fallback, part.absRow || part.row === undefined, home.row, lastRow, home.wraps);
  const columnEdge = (part: RefPart, fallback: number) =>
    edge(
      part.column ?? fallback,
      part.absColumn || part.column === undefined,
      home.column,
      lastColumn,
      home.wraps,
    );
  const area = {
    top: rowEdge(start, 1),
    bottom: rowEdge(end, lastRow),
    left: columnEdge(start, 1),
    right: columnEdge(end, lastColumn),
  };
  if (reference.sheet === undefined) return [{ sheet: undefined, ...area }];
  if (isExternalPrefix(reference.sheet)) return [];
  const sheets = sheetsMeant(prefixSheets(reference.sheet), host);
  return sheets.includes(undefined) ? [] : sheets.map(sheet => ({ sheet, ...area }));
}

function edge(at: number, absolute: boolean, own: number, last: number, wraps: boolean): Edge {
  if (absolute) return { at, relative: false };
  const distance = at - own;
  // In names, "one row up" is stored as the sheet's last row.
  return { at: wraps && distance > last / 2 ? distance - last : distance, relative: true };
}
