// What a workbook answers to another one that reads it.
import { WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { cutToUsed } from '#xlsx/formula/evaluate/areas.ts';
import type { SheetArea } from '#xlsx/formula/evaluate/context.ts';
import { evaluateAreas } from '#xlsx/formula/evaluate/evaluator.ts';
import { parseReference } from '#xlsx/formula/language/reference.ts';
import { prefixSheets, unquote } from '#xlsx/formula/language/sheet-prefix.ts';
import type { Scalar } from '#xlsx/formula/values/arr.ts';
import { absoluteText, type Range } from '#xlsx/model/address.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { LinkedTable, Workbook } from '#xlsx/model/workbook.ts';

/** More cells than this aren't carried from one workbook to another. */
const mostLinkedCells = 100_000;

export interface SourceValues {
  /** The source's worksheets, in the order of their tabs. */
  readonly sheetNames: readonly string[];
  /** Those that were asked for, whether they are there or not, by their names in small letters. */
  readonly askedSheets: ReadonlyMap<string, string>;
  /** What was asked for, with the first cell of each area and those that hold something. */
  readonly areas: readonly SourceArea[];
  /** What the names stand for that were asked for, such as `'Defines'!$B$2`; some belong to a sheet. */
  readonly names: readonly SourceName[];
  readonly tables: readonly LinkedTable[];
}

interface SourceName {
  readonly name: string;
  readonly sheet?: string;
  readonly formula: string;
}

export interface SourceArea extends Range {
  readonly sheet: string;
  readonly cells: readonly { readonly row: number; readonly column: number; readonly value: Scalar }[];
}

/** Nothing when the texts name more cells than are carried. What isn't there is left out. */
export function sourceValues(book: Workbook, texts: Iterable<string>): SourceValues | undefined {
  const host = new WorkbookHost(book);
  const site = { sheet: book.sheets[0]?.id ?? 0, row: 1, column: 1 };
  const areas: SourceArea[] = [];
  const names: SourceName[] = [];
  const tables = new Map<string, LinkedTable>();
  const askedSheets = new Map<string, string>();
  let count = 0;
  for (const text of texts) {
    const mark = text.lastIndexOf('!');
    const sheets = mark > 0 ? prefixSheets(text.slice(0, mark)) : [];
    for (const name of sheets) askedSheets.set(name.toLowerCase(), name);
    const found = areasIn(text, host, site);
    const called = parseReference(text) ? '' : text.slice(mark + 1);
    const bracket = called.indexOf('[');
    if (bracket > 0) {
      const name = called.slice(0, bracket);
      const found = host.table(name);
      tables.set(name.toLowerCase(), {
        name,
        ...(found && { found: { sheet: host.sheetName(found.sheet), table: found.table } }),
      });
    } else if (called) names.push(...namedBy(called, unquote(text.slice(0, Math.max(mark, 0))), found, host));
    if (!found) continue;
    for (const area of found) {
      const read = readArea(area, host);
      count += read.cells.length;
      if (count > mostLinkedCells) return undefined;
      areas.push(read);
    }
  }
  const sheetNames = book.sheets.map(({ name }) => name);
  return { sheetNames, askedSheets, areas, names, tables: [...tables.values()] };
}

/** What a name stands for that was asked for with the name of a sheet or without one: cells, or a constant. */
function namedBy(
  name: string,
  on: string,
  found: readonly SheetArea[] | undefined,
  host: WorkbookHost,
): readonly SourceName[] {
  const defined = host.definedName(name, host.sheetNamed(on));
  const constant = defined && /^(?:-?[\d.]+%?|"(?:[^"]|"")*"|TRUE|FALSE)$/i.test(defined.formula);
  // Its cells were deleted, or it was itself.
  const isGone = !defined || defined.formula.includes('#REF!');
  const formula = found
    ? found.map(area => areaText(area, host)).join()
    : isGone
      ? '#REF!'
      : constant && defined.formula;
  if (!formula) return [];
  return [{ name, formula, ...(defined?.sheet !== undefined && { sheet: host.sheetName(defined.sheet) }) }];
}

function areasIn(text: string, host: WorkbookHost, site: { sheet: number; row: number; column: number }) {
  try {
    return evaluateAreas(text, host, site);
  } catch {
    // A name may stand for something that has no cells.
    return undefined;
  }
}

const areaText = (area: SheetArea, host: WorkbookHost) =>
  `${sheetPrefixText(host.sheetName(area.sheet))}!${absoluteText(area)}`;

function readArea(area: SheetArea, host: WorkbookHost): SourceArea {
  const { sheet, ...range } = area;
  const { area: used } = cutToUsed(area, host);
  const width = used.right - used.left + 1;
  const cells = host.area(used).data.flatMap((value, at) => {
    // Without an entry for its first cell, nobody could tell later that a blank area was read.
    if (value === null && at > 0) return [];
    return [{ row: used.top + Math.floor(at / width), column: used.left + (at % width), value }];
  });
  return { sheet: host.sheetName(sheet), ...range, cells };
}
