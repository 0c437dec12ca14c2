// What becomes of the columns of a cut text, as long as nobody chose.
import { guessDates } from '#xlsx/text-files/date-columns.ts';
import { codeColumns } from '#xlsx/text-files/records.ts';
import type { FieldFormat } from './entered-fields.ts';

const judgedForDates = 5000;

/** Columns of codes such as 007 are proposed as texts, and dates in the order that they leave no doubt about. */
export function proposedFormats(records: readonly (readonly string[])[]): readonly FieldFormat[] {
  const codes = codeColumns(records);
  const dates = guessDates(records.slice(0, judgedForDates));
  return Array.from({ length: Math.max(0, ...codes, ...dates.keys()) + 1 }, (_, at) =>
    codes.has(at) ? 'text' : (dates.get(at) ?? 'general'),
  );
}
