// Formulas in the punctuation of regions that write decimals with a comma: SUM(1,5;A1) for SUM(1.5,A1).
import { punctuationOf } from '#formats/locale/punctuation.ts';

export interface FormulaSeparators {
  readonly decimal: string;
  /** Between arguments. */
  readonly list: string;
}

const english: FormulaSeparators = { decimal: '.', list: ',' };

export function formulaSeparators(locale: string | undefined): FormulaSeparators {
  const comma = locale !== undefined && punctuationOf(locale).decimal === ',';
  return comma ? { decimal: ',', list: ';' } : english;
}

const quoted = /"(?:[^"]|"")*"?|'(?:[^']|'')*'?/y;
const number = /(?:\d+\.?\d*|\.\d+)(?:[Ee][+-]?\d+)?/y;
const word = /[\p{L}\p{N}_.\\$]/u;

function takenBy(pattern: RegExp, text: string, at: number): string {
  pattern.lastIndex = at;
  return pattern.exec(text)?.[0] ?? '';
}

/** The stored or displayed formula with the region's separators. */
export function localizeFormula(formula: string, separators: FormulaSeparators): string {
  if (separators.list === english.list) return formula;
  const { decimal, list } = separators;
  return rewritten(formula, ',', list, (character, at, inArray) => {
    const digits = !word.test(formula[at - 1] ?? '') ? takenBy(number, formula, at) : '';
    if (digits) return { length: digits.length, text: digits.replace('.', decimal) };
    if (character !== ',') return undefined;
    // Within array constants a semicolon separates rows already, so columns get a point.
    return { length: 1, text: inArray ? (decimal === ',' ? '.' : ',') : list };
  });
}

/** The formula as typed in the region's punctuation, with the separators of the stored form. */
export function delocalizeFormula(formula: string, separators: FormulaSeparators): string {
  if (separators.list === english.list) return formula;
  const { decimal, list } = separators;
  return rewritten(formula, list, ',', (character, _at, inArray) => {
    if (character === decimal) return { length: 1, text: '.' };
    if (character === list) return { length: 1, text: inArray ? ';' : ',' };
    return inArray && character === '.' && decimal === ',' ? { length: 1, text: ',' } : undefined;
  });
}

type Change = (
  character: string,
  at: number,
  inArray: boolean,
) => { readonly length: number; readonly text: string } | undefined;

/** Sends what stands outside of texts, sheet names and brackets through `change`. */
function rewritten(formula: string, from: string, to: string, change: Change): string {
  let text = '';
  let depth = 0;
  for (let at = 0; at < formula.length; ) {
    const character = formula[at];
    const quote = takenBy(quoted, formula, at);
    if (quote) {
      text += quote;
      at += quote.length;
      continue;
    }
    if (character === '[') {
      const run = bracketRun(formula, at, from, to);
      text += run.text;
      at = run.end;
      continue;
    }
    if (character === '{') depth++;
    if (character === '}') depth = Math.max(depth - 1, 0);
    const changed = change(character, at, depth > 0);
    text += changed?.text ?? character;
    at += changed?.length ?? 1;
  }
  return text;
}

/** The brackets of a table reference, with the separators of their first level replaced. */
function bracketRun(formula: string, from: number, separator: string, replacement: string) {
  let text = '';
  let depth = 0;
  let at = from;
  while (at < formula.length) {
    const character = formula[at];
    if (character === "'") {
      text += formula.slice(at, at + 2);
      at += 2;
      continue;
    }
    if (character === '[') depth++;
    if (character === ']') depth--;
    text += character === separator && depth === 1 ? replacement : character;
    at++;
    if (depth === 0) break;
  }
  return { text, end: at };
}
