// Where the formula of a calculated text field stands: a field of its own within the code.
import { codeText, fieldMarks } from '#docx/edit/references/fields/scan-fields.ts';
import { resultStart } from '#docx/edit/references/fields/write-result.ts';
import type { InlineItem } from '#docx/edit/text/inline-items.ts';

interface Calculation {
  /** Numbers of the parts that begin, separate and end the formula's own field. */
  readonly begin: number;
  readonly separate: number;
  readonly end: number;
  readonly formula: string;
}

/** The formula among the parts of a text field; nothing where there is none. */
export function calculationIn(parts: readonly InlineItem[]): Calculation | undefined {
  const until = resultStart(parts) ?? parts.length;
  let [depth, begin, separate] = [0, -1, -1];
  for (const [at, { node }] of parts.slice(0, until).entries()) {
    for (const mark of fieldMarks(node)) {
      if (mark === 'begin' && ++depth === 2) [begin, separate] = [at, -1];
      if (mark === 'separate' && depth === 2) separate = at;
      if (mark !== 'end' || depth-- !== 2 || begin < 0) continue;
      const code = parts.slice(begin, separate < 0 ? at : separate).map(each => codeText(each.node));
      const formula = code.join('').trim();
      if (formula.startsWith('=')) return { begin, separate, end: at, formula };
    }
  }
  return undefined;
}
