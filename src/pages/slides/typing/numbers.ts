// The numbers of numbered paragraphs, counted anew after an edit.

import type { SlideTextLine } from '#drawing/model/text.ts';
import { formatAutoNumber, ListCounter } from '#drawing/text/auto-number.ts';

/** The same lines with the numbers that they show now; those that show the right one stay the same records. */
export function numberedLines(lines: readonly SlideTextLine[]): readonly SlideTextLine[] {
  const counter = new ListCounter();
  return lines.map(line => {
    const { bulletNumberText, ...rest } = line;
    const number = numberOf(line, counter);
    if (number === bulletNumberText) return line;
    return number === undefined ? rest : { ...rest, bulletNumberText: number };
  });
}

/** The number that an empty paragraph gets once something stands in it. */
export function comingNumber(lines: readonly SlideTextLine[], paragraph: number): string | undefined {
  const typed = lines.with(paragraph, { ...lines[paragraph]!, text: ' ' });
  return numberedLines(typed)[paragraph]!.bulletNumberText;
}

/** An empty paragraph shows no number and doesn't count. */
function numberOf(line: SlideTextLine, counter: ListCounter): string | undefined {
  const { text, level, bulletNumberingFormat: scheme, bulletNumberingStartAt: startAt } = line;
  if (text === '') return undefined;
  if (scheme !== undefined) return formatAutoNumber(scheme, counter.next(level, scheme, startAt));
  counter.skip(level);
  return undefined;
}
