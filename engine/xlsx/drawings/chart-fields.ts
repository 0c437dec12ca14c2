// The fields that a PivotChart shows, and where its report stands.
import type { ChartFields } from '#charts/marks/field-buttons.ts';
import { child, textContent } from '#core/xml/node.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { valuesField } from '#xlsx/pivots/model/definition.ts';
import { allReports, cacheOf, definitionOf, type ReportPlace } from '#xlsx/pivots/reports.ts';

export interface ReportFields {
  readonly report: ReportPlace;
  readonly names: ChartFields;
  /** The numbers of the same fields in the report; none for values. */
  readonly numbers: Readonly<Record<keyof ChartFields, readonly number[]>>;
}

/** Nothing for a chart of plain cells, or one whose report is gone. */
export function fieldsOfChart(book: Workbook, part: string): ReportFields | undefined {
  const source = textContent(child(child(book.package.xml(part), 'pivotSource'), 'name'));
  if (!source) return undefined;
  const table = source.slice(source.lastIndexOf('!') + 1);
  const report = allReports(book).find(each => definitionOf(book, each.part).name === table);
  if (!report?.cache) return undefined;
  const { pages, rows, columns, values } = definitionOf(book, report.part);
  const cached = cacheOf(book, report.cache).fields;
  const numbers = {
    filters: pages.map(({ field }) => field),
    values: [],
    columns: columns.filter(field => field !== valuesField),
    rows: rows.filter(field => field !== valuesField),
  };
  const named = (fields: readonly number[]) => fields.map(field => cached[field]?.name ?? '');
  return {
    report,
    numbers,
    names: {
      filters: named(numbers.filters),
      values: values.map(({ name }) => name),
      columns: named(numbers.columns),
      rows: named(numbers.rows),
    },
  };
}
