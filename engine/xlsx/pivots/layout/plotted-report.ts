// What a chart shows of a PivotTable: its details, without totals, headings and what is calculated of several lines.
import { type PivotDefinition, placesOfFields, valuesField } from '#xlsx/pivots/model/definition.ts';
import type { LaidOutReport } from './lay-out.ts';
import type { AxisLine } from './lines.ts';

/** Counted from the report's first cell. */
export interface PlottedCell {
  readonly row: number;
  readonly column: number;
}

export interface PlottedLine {
  /** The row or column in which it stands. */
  readonly at: number;
  /** Where each field's item is named, from the outermost on; nothing where the one before goes on. */
  readonly names: readonly (PlottedCell | undefined)[];
}

export interface PlottedReport {
  /** Its categories. */
  readonly rows: readonly PlottedLine[];
  /** Its series. */
  readonly columns: readonly PlottedLine[];
  readonly firstRow: number;
  readonly lastRow: number;
  readonly firstColumn: number;
}

export function plottedReport(definition: PivotDefinition, report: LaidOutReport): PlottedReport {
  const { rows, columns, values } = definition;
  const { firstDataRow: firstRow, firstDataColumn: firstColumn, firstHeaderRow } = report;
  const places = placesOfFields(definition);
  const isShown = values.length > 0;
  const details = {
    rows: isShown
      ? linesOf(report.rows, rows, (level, at) => ({
          row: firstRow + at,
          column: places[level]!.column,
        })).map(line => ({ ...line, at: firstRow + line.at }))
      : [],
    columns: isShown
      ? linesOf(report.columns, columns, (level, at) => ({
          row: firstHeaderRow + level,
          column: firstColumn + at,
        })).map(line => ({ ...line, at: firstColumn + line.at }))
      : [],
  };
  const lastRow = details.rows.reduce((last, { at }) => Math.max(last, at), firstRow);
  return { ...details, firstRow, lastRow, firstColumn };
}

/** The lines with an item of each field, or of as many as show where some are collapsed. */
function linesOf(
  lines: readonly AxisLine[],
  fields: readonly number[],
  cellOf: (level: number, at: number) => PlottedCell,
): PlottedLine[] {
  const found: PlottedLine[] = [];
  const current: PlottedCell[] = [];
  let [before, told]: (readonly number[])[] = [[], []];
  const sharedBy = (one: readonly number[], other: readonly number[]) => {
    const at = one.findIndex((place, level) => place !== other[level]);
    return at < 0 ? one.length : at;
  };
  for (const [at, line] of lines.entries()) {
    const { type, path, isBare } = line;
    if (type !== 'data') continue;
    for (let level = sharedBy(path, before!); level < path.length; level++)
      current[level] = cellOf(level, at);
    before = path;
    const isHeading = lines[at + 1]?.type === 'data' && sharedBy(path, lines[at + 1]!.path) === path.length;
    if (isBare || (isHeading && path.length < fields.length)) continue;
    const shared = sharedBy(path, told!);
    found.push({
      at,
      names: fields.map((field, level) =>
        level < path.length && (level >= shared || level === path.length - 1 || field === valuesField)
          ? current[level]
          : undefined,
      ),
    });
    told = path;
  }
  return found;
}
