// The text of a file as rows of fields, cut as somebody chose.

import { fixedWidthRows } from './fixed-width.ts';
import { splitLongFields, splitRecords } from './records.ts';
import { type SplitOptions, splitText } from './split-text.ts';

/** Quoted fields may hold line ends where one sign alone parts them. What is too long for a cell goes on below. */
export function cutText(text: string, options: SplitOptions): readonly (readonly string[])[] {
  return splitLongFields(recordsOf(text, options));
}

function recordsOf(text: string, options: SplitOptions): readonly string[][] {
  if (options.kind === 'fixed') return fixedWidthRows(text, options.breaks);
  const { delimiters, qualifier, consecutive } = options;
  if (delimiters.length <= 1 && qualifier === '"' && !consecutive) return splitRecords(text, delimiters);
  const lines = text.split(/\r\n|\r|\n/);
  return (lines.at(-1) === '' ? lines.slice(0, -1) : lines).map(line => [...splitText(line, options)]);
}
