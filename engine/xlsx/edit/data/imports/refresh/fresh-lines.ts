// What a file says now, as the range that was imported from it knows its lines.
import type { ImportedText } from '#xlsx/edit/data/imports/imported-texts.ts';
import type { EnteredFormat } from '#xlsx/edit/data/tools/entered-fields.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { CellValue } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import { cutText } from '#xlsx/text-files/cut-text.ts';
import { decodeTextIn } from '#xlsx/text-files/encoding.ts';
import { codeColumns } from '#xlsx/text-files/records.ts';
import { withFieldsInPlace } from './named-fields.ts';

export interface FreshLines {
  /** Without the fields that nobody wants. */
  readonly lines: readonly (readonly string[])[];
  /** One for each field of the longest line. */
  readonly formats: readonly EnteredFormat[];
}

export function freshLines(cells: CellGrid, imported: ImportedText, bytes: Uint8Array): FreshLines {
  const { cuts, firstLine, codePage, formats } = imported.source;
  const isKept = (_: unknown, at: number) => formats[at] !== 'skip';
  const text = cutText(decodeTextIn(bytes, codePage), cuts).slice(firstLine - 1);
  const lines = inKnownOrder(text, cells, imported).map(fields => fields.filter(isKept));
  const width = lines.reduce((most, { length }) => Math.max(most, length), 1);
  // Codes whose first zeros came only with the new lines.
  const codes = codeColumns(lines);
  const chosen = formats.filter(format => format !== 'skip');
  return {
    lines,
    formats: Array.from({ length: width }, (_, at) => {
      const format = chosen[at] ?? 'general';
      return format === 'general' && codes.has(at) ? 'text' : format;
    }),
  };
}

/** The lines as the range knows them, whatever came between their fields. */
function inKnownOrder(
  lines: readonly (readonly string[])[],
  cells: CellGrid,
  { range, columns, source }: ImportedText,
): readonly (readonly string[])[] {
  // Fields that nobody wants count in the text alone.
  const places: number[] = [];
  for (let at = 0; places.length < columns.known; at++) if (source.formats[at] !== 'skip') places.push(at);
  const known = Math.max(places.at(-1)! + 1, source.formats.lastIndexOf('skip') + 1);
  const headers = headersIn(cells, range).flatMap((name, at) => {
    const field = columns.fields[at];
    return name === '' || field === undefined ? [] : [[places[field], name] as const];
  });
  return withFieldsInPlace(lines, new Map(headers), known);
}

/** Nothing where the first line looks like all others. */
function headersIn(cells: CellGrid, { top, left, right, bottom }: Range): readonly string[] {
  const valuesIn = (row: number) =>
    Array.from({ length: right - left + 1 }, (_, at) => cells.valueAt(row, left + at) ?? '');
  const isText = (value: CellValue) => typeof value === 'string';
  const isEmpty = (row: number) => valuesIn(row).every(value => value === '');
  const names = valuesIn(top);
  // A line that is gone leaves its row to what was written beside it.
  let next = top + 1;
  while (next < bottom && isEmpty(next)) next++;
  return names.every(isText) && !valuesIn(next).every(isText) ? names.map(name => name.trim()) : [];
}
