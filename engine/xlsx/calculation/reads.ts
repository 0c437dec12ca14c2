// What a formula may read, told from its tree without calculating it.

import type { FormulaHost } from '#xlsx/formula/evaluate/context.ts';
import { externalPlace } from '#xlsx/formula/language/book-names.ts';
import type { FormulaReference, RefPart } from '#xlsx/formula/language/reference.ts';
import { isExternalPrefix, prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { structuredArea } from '#xlsx/formula/language/structured.ts';
import { type CallNode, type FormulaNode, partsOf } from '#xlsx/formula/parser/node.ts';
import { type Program, programOf } from '#xlsx/formula/parser/program.ts';
import { FormulaError, UnsupportedFormula } from '#xlsx/formula/values/errors.ts';
import { knownFunctions, volatileFunctions } from '#xlsx/functions/registry.ts';
import { lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import { takesIntersection } from './spills/implicit-intersection.ts';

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
  /** It names sheets, also such that aren't there. */
  readonly namesSheets: boolean;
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
  const areas: ReadArea[] = [];
  let isVolatile = false;
  let seesHidden = false;
  let usesNames = false;
  let namesSheets = false;
  let usesOwnTable = false;
  let tellsFile = false;
  let seesPlaces = false;
  const names = new Set<string>();
  const links = new Set<number>();
  const readLink = (prefix: string) => links.add(Number(externalPlace(prefix)?.book));

  const fixed = (on: number | undefined, { top, left, bottom, right }: Range) => {
    const edge = (at: number): Edge => ({ at, relative: false });
    areas.push({ sheet: on, top: edge(top), bottom: edge(bottom), left: edge(left), right: edge(right) });
  };

  const walk = (node: FormulaNode, home: Home): void => {
    switch (node.k) {
      case 'ref':
        areas.push(...referenceReads(node.ref, host, home));
        namesSheets ||= node.ref.sheet !== undefined;
        if (node.ref.sheet !== undefined && isExternalPrefix(node.ref.sheet)) readLink(node.ref.sheet);
        if (prefixSheets(node.ref.sheet ?? '').length > 1) usesNames = true;
        return;
      case 'struct': {
        usesNames = true;
        if (node.book !== undefined) {
          links.add(Number(node.book));
          return;
        }
        usesOwnTable ||= node.ref.table === '';
        const own = node.ref.table === '' ? host.tableAt(sheet, row, column) : undefined;
        const found = own ? { sheet, table: own } : host.table(node.ref.table);
        if (!found) return;
        const area = structuredArea(node.ref, found.table, row);
        if (area instanceof FormulaError) return;
        fixed(found.sheet, area);
        if (node.ref.items.includes('thisRow')) {
          const here: Edge = { at: 0, relative: true };
          areas.push({ ...areas.pop()!, top: here, bottom: here });
        }
        return;
      }
      case 'name': {
        usesNames = true;
        readName(node.name, home);
        return;
      }
      case 'call':
        if (volatileFunctions.has(node.name) || readsBeyondWritten(node)) isVolatile = true;
        if (node.name.startsWith('SHEET')) usesNames = true;
        if (node.name === 'CELL') tellsFile = true;
        if (node.name === 'SUBTOTAL' || node.name === 'AGGREGATE') seesHidden = true;
        if (node.name === 'FORMULATEXT') seesPlaces = true;
        if (positionFunctions.has(node.name)) {
          seesPlaces = true;
          if (node.args[0]?.k === 'ref') return;
        }
        // Any other name may be that of a LAMBDA.
        if (!knownFunctions.has(node.name)) {
          usesNames = true;
          readName(node.name, home);
        }
        break;
      case 'err':
        // What stands for deleted cells.
        seesPlaces = true;
        return;
      case 'bin':
        // The cells between two calculated ends are known only when it runs.
        if (node.op === ':') isVolatile = true;
    }
    for (const part of partsOf(node)) walk(part, home);
  };

  const readName = (name: string, home: Home) => {
    const key = name.toLowerCase();
    if (names.has(key)) return;
    names.add(key);
    const mark = name.lastIndexOf('!');
    if (isExternalPrefix(name)) return void readLink(name.slice(0, mark));
    const on = mark < 0 ? home.sheet : host.sheetNamed(prefixSheets(name.slice(0, mark))[0] ?? '');
    const plain = name.slice(mark + 1);
    const defined = on === undefined ? undefined : host.definedName(plain, on);
    if (defined) {
      try {
        const { expr, row: fromRow, column: fromColumn } = programOf(defined.formula, 1, 1);
        walk(expr, { row: fromRow, column: fromColumn, sheet: defined.sheet ?? sheet, wraps: true });
      } catch (error) {
        if (!(error instanceof UnsupportedFormula)) throw error;
      }
      return;
    }
    const table = host.table(plain);
    if (table) fixed(table.sheet, table.table.range);
  };

  walk(program.expr, { row: program.row, column: program.column, sheet, wraps: false });
  // On another sheet, the cell beside the formula is another one once either of them moved.
  seesPlaces ||= areas.some(area => isElsewhere(area, sheet)) && takesIntersection(program.expr);
  return {
    areas,
    isVolatile,
    seesHidden,
    usesNames,
    namesSheets,
    usesOwnTable,
    links,
    tellsFile,
    seesPlaces,
  };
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
  const ends = prefixSheets(reference.sheet).map(name => host.sheetNamed(name));
  if (ends.includes(undefined)) return [];
  const order = host.sheets();
  const places = ends.map(id => order.indexOf(id!));
  return order.slice(Math.min(...places), Math.max(...places) + 1).map(sheet => ({ sheet, ...area }));
}

function edge(at: number, absolute: boolean, own: number, last: number, wraps: boolean): Edge {
  if (absolute) return { at, relative: false };
  const distance = at - own;
  // In names, "one row up" is stored as the sheet's last row.
  return { at: wraps && distance > last / 2 ? distance - last : distance, relative: true };
}
