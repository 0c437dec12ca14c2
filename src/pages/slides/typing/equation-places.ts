// An equation in the text of a shape counts as one character: no caret stands within it.
import type { SlideTextLine } from '#drawing/model/text.ts';
import { withoutBreaks } from '#pptx/edit/text/runs/line-runs.ts';

/** The nearest place before or behind an equation for one that lies within it. */
export function besideEquation({ runs }: SlideTextLine, offset: number, towards: 1 | -1 | 0 = 0): number {
  let at = 0;
  for (const { text, equation } of runs) {
    const [from, to] = [at, (at += text.length)];
    if (offset >= to) continue;
    if (!equation || offset <= from) return offset;
    const letters = withoutBreaks(text);
    const start = from + text.indexOf(letters);
    const end = start + letters.length;
    if (offset <= start || offset >= end) return offset;
    return towards > 0 || (towards === 0 && offset - start > end - offset) ? end : start;
  }
  return offset;
}
