// The built-in styles of cells as a person reads them. Files know them by English names, in every language.
import { tr } from '#types/tr.ts';

/**
 * The keys must be spelled as the names in files. Headings and accents are missing because
 * `cellStyleName` builds theirs from the numbers.
 */
const named: Readonly<Record<string, string>> = {
  Normal: tr('Normal ¦style'),
  Bad: tr('Bad ¦style'),
  Good: tr('Good ¦style'),
  Neutral: tr('Neutral ¦style'),
  Calculation: tr('Calculation ¦style'),
  'Check Cell': tr('Check Cell'),
  'Explanatory Text': tr('Explanatory Text'),
  Hyperlink: tr('Hyperlink ¦style'),
  Input: tr('Input ¦style'),
  'Linked Cell': tr('Linked Cell ¦style'),
  Note: tr('Note ¦style'),
  Output: tr('Output ¦style'),
  'Warning Text': tr('Warning Text'),
  Title: tr('Title ¦style'),
  Total: tr('Total ¦style'),
  Comma: tr('Comma ¦style'),
  'Comma [0]': tr('Comma [0]'),
  Currency: tr('Currency ¦style'),
  'Currency [0]': tr('Currency [0]'),
  Percent: tr('Percent ¦style'),
};

export function cellStyleName(name: string): string {
  // "Heading 2" gives the level 2. Without a match the empty array leaves `level` undefined and
  // the next pattern is tried.
  const [, level] = /^Heading (\d)$/.exec(name) ?? [];
  if (level) return tr('Heading {level}', { level });
  // "40% - Accent3" gives 40 and 3, while "Accent3" gives only the accent and no percent.
  const [, percent, accent] = /^(?:(\d+)% - )?Accent(\d)$/.exec(name) ?? [];
  // A name that is not in the table either is shown as it is, such as one that is not built in.
  if (!accent) return named[name] ?? name;
  const color = tr('Accent {number}', { number: accent });
  return percent ? tr('{percent}% – {color}', { percent, color }) : color;
}
