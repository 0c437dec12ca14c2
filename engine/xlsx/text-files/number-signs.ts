// What the fields of a text file leave no doubt about: with which signs its numbers are written.
import { codeColumns } from './records.ts';

type Records = readonly (readonly string[])[];

/** 12,5 and 1.290,31 have a decimal comma; 1,290 may be either. */
const commaNumber = /^[-+]?(?:\d{1,3}(?:\.\d{3})+|\d+),(?:\d{1,2}|\d{4,})-?(?:\s?\p{L}{3}|\s?\p{Sc})?$/u;
const pointNumber = /^[-+]?(?:\d{1,3}(?:,\d{3})+|\d+)\.(?:\d{1,2}|\d{4,})-?(?:\s?\p{L}{3}|\s?\p{Sc})?$/u;

/** Nothing where no number tells, or where they contradict each other. Positions such as 07.0180 are no numbers. */
export function guessSeparators(
  records: Records,
): { readonly decimal: string; readonly thousands: string } | undefined {
  const codes = codeColumns(records);
  let [commas, points] = [0, 0];
  for (const record of records)
    for (const [at, field] of record.entries()) {
      if (codes.has(at)) continue;
      const text = field.trim();
      if (commaNumber.test(text)) commas++;
      else if (pointNumber.test(text)) points++;
    }
  if (commas > 0 === points > 0) return undefined;
  return commas > 0 ? { decimal: ',', thousands: '.' } : { decimal: '.', thousands: ',' };
}
