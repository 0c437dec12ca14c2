// Text in a box of its own, such as a label: broken at the box's width and placed in it.
import type { Box, TextPrimitive } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { textStart } from './fill-line.ts';
import { nextLine } from './next-line.ts';
import { prepareText } from './prepared-text.ts';
import type { TextLine, TextRun } from './text-line.ts';

const DEFAULT_TABS = { stops: [], every: 36 };

/** The lines of some runs at a width; at least one where there is any text. */
export function breakLines<R extends TextRun>(
  runs: readonly R[],
  width: number,
  measure: TextMeasurer,
): TextLine<R>[] {
  const text = prepareText(runs, measure);
  const lines: TextLine<R>[] = [];
  let place = textStart;
  while (place.atom < text.atoms.length) {
    const { line, next } = nextLine(text, place, { start: 0, end: width }, { measure, tabs: DEFAULT_TABS });
    lines.push(line);
    place = next;
  }
  return lines;
}

/** The lines as they stand in a box; text higher than its box reaches beyond it on the sides that it isn't aligned to. */
export function positionedText(
  lines: readonly TextLine[],
  box: Box,
  align: 'left' | 'center' | 'right' = 'left',
  vertical: 'top' | 'center' | 'bottom' = 'top',
  clip?: Box,
): TextPrimitive[] {
  const spare = box.height - lines.reduce((sum, { height }) => sum + height, 0);
  let top = box.y + (vertical === 'center' ? spare / 2 : vertical === 'bottom' ? spare : 0);
  const primitives: TextPrimitive[] = [];
  for (const line of lines) {
    const room = box.width - line.width;
    const left = box.x + (align === 'center' ? room / 2 : align === 'right' ? room : 0) - line.x;
    for (const { run, text, x, width } of line.runs) {
      if (text.trim() === '') continue;
      primitives.push({
        kind: 'text',
        x: left + x,
        y: top + line.baseline + (run.baselineShift ?? 0),
        text,
        font: run.font,
        layoutWidth: width,
        ...(run.source && { source: run.source }),
        ...(clip && { clip }),
      });
    }
    top += line.height;
  }
  return primitives;
}
