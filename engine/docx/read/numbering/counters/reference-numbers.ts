// The numbers of captions, sequences and notes as text. They differ from list counters in their letters.
import { formatCounter, LARGEST_SPELLED, roman } from './list-counters.ts';

const SWITCHES: Readonly<Record<string, string>> = {
  ARABIC: 'decimal',
  Arabic: 'decimal',
  ROMAN: 'upperRoman',
  roman: 'lowerRoman',
  ALPHABETIC: 'upperLetter',
  alphabetic: 'lowerLetter',
};

const CHICAGO = ['*', '†', '‡', '§'];

/** A number in a format or by a field's switch; decimal digits for formats it doesn't know. */
export function referenceNumber(n: number, format: string): string {
  const known = Object.hasOwn(SWITCHES, format) ? SWITCHES[format]! : format;
  switch (known) {
    case 'upperLetter':
      return letters(n);
    case 'lowerLetter':
      return letters(n).toLowerCase();
    case 'upperRoman':
      return roman(n);
    case 'lowerRoman':
      return roman(n).toLowerCase();
    case 'chicago':
      return n > 0 && n <= LARGEST_SPELLED
        ? CHICAGO[(n - 1) % 4]!.repeat(Math.floor((n - 1) / 4) + 1)
        : String(n);
    default:
      return String(n);
  }
}

/** The number of a note: in the letters of references, and in all other formats that lists have. */
export const noteNumber = (n: number, format: string): string =>
  (/^(?:upper|lower|chicago$)/.test(format) ? undefined : formatCounter(n, format)) ??
  referenceNumber(n, format);

/** A to Z, AA, AB …: 28 is AB. */
function letters(n: number): string {
  let text = '';
  for (let rest = n; rest > 0; rest = Math.floor((rest - 1) / 26)) {
    text = String.fromCharCode(65 + ((rest - 1) % 26)) + text;
  }
  return text;
}
