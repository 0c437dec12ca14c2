// Formulas of fields, such as `=SUM(ABOVE)*1.19 \# "0.00"`: the small language of tables and forms in texts.
import { hasBlanks, ownNumber, usualFormula, usualNumbers, usualPicture } from './number-marks.ts';
import { pictureText } from './number-picture.ts';

/** What names in a formula stand for. */
export interface FormulaNames {
  /** The number of a bookmark or form field, by its name in capitals; nothing where there is none. */
  readonly named: (name: string) => number | undefined;
  /** The numbers in cells: of `ABOVE`, `LEFT`, `B2` or `A1:C3`. Nothing outside a table. */
  readonly cells?: (range: string) => readonly number[] | undefined;
  /** The sign before a fraction, as the document's settings have it. */
  readonly decimal?: string;
  /** Whether any of the numbers asked for so far stands there as a percentage, such as 0.05 in "5%". */
  readonly isShare?: () => boolean;
  /** The picture of an amount where the numbers asked for so far are money. */
  readonly money?: () => string | undefined;
}

/** Its message is what the field shows. */
export class FormulaError extends Error {}

const syntax = () => new FormulaError('!Syntax Error');

const token =
  /\s*(?:(?:\d{1,4}:\d{1,4}|[A-Za-z]{1,2}:[A-Za-z]{1,2})(?!\w)|(\d+(?:\.\d+)?|\.\d+)|([A-Za-z]{1,2}\d{1,4}(?::[A-Za-z]{1,2}\d{1,4})?(?![\w]))|([\p{L}_][\p{L}\p{N}_]*)|(<=|>=|<>|[-+*/^%(),;=<>]))/uy;

const directions = new Set(['ABOVE', 'BELOW', 'LEFT', 'RIGHT']);

/** Reads and computes in one pass; a list is what a range of cells gives. */
class Formula {
  readonly #tokens: readonly string[];
  readonly #names: FormulaNames;
  #at = 0;

  constructor(text: string, names: FormulaNames) {
    this.#names = names;
    this.#tokens = tokensOf(text);
  }

  result(): number {
    const value = this.#compared();
    if (this.#at < this.#tokens.length) throw syntax();
    return value;
  }

  #take(...signs: readonly string[]): string | undefined {
    const next = this.#tokens[this.#at];
    if (next === undefined || !signs.includes(next)) return undefined;
    this.#at++;
    return next;
  }

  #compared(): number {
    const left = this.#sum();
    const sign = this.#take('=', '<>', '<=', '>=', '<', '>');
    if (!sign) return left;
    const right = this.#sum();
    const holds = { '=': left === right, '<>': left !== right, '<=': left <= right, '>=': left >= right };
    return Number(
      sign in holds ? holds[sign as keyof typeof holds] : sign === '<' ? left < right : left > right,
    );
  }

  #sum(): number {
    let value = this.#product();
    for (let sign = this.#take('+', '-'); sign; sign = this.#take('+', '-')) {
      const next = this.#product();
      value = sign === '+' ? value + next : value - next;
    }
    return value;
  }

  #product(): number {
    let value = this.#power();
    for (let sign = this.#take('*', '/'); sign; sign = this.#take('*', '/')) {
      const next = this.#power();
      if (sign === '/' && next === 0) throw new FormulaError('!Zero Divide');
      value = sign === '*' ? value * next : value / next;
    }
    return value;
  }

  #power(): number {
    let value = this.#signed();
    while (this.#take('^')) value **= this.#signed();
    return value;
  }

  #signed(): number {
    const sign = this.#take('-', '+');
    if (sign) return sign === '-' ? -this.#signed() : this.#signed();
    let value = this.#operand();
    while (this.#take('%')) value /= 100;
    return value;
  }

  #operand(): number {
    if (this.#take('(')) {
      const value = this.#compared();
      if (!this.#take(')')) throw syntax();
      return value;
    }
    const next = this.#tokens[this.#at++];
    if (next === undefined) throw syntax();
    if (/^[\d.]+$/.test(next)) return Number(next);
    if (this.#take('(')) return this.#called(next);
    if (next === 'TRUE' || next === 'FALSE') return Number(next === 'TRUE');
    const cells = this.#cells(next);
    if (cells) return cells[0] ?? 0;
    if (!/^[\p{L}_]/u.test(next)) throw syntax();
    const value = this.#names.named(next);
    if (value === undefined) throw new FormulaError(`!Undefined Bookmark, ${next}`);
    return value;
  }

  #cells(name: string): readonly number[] | undefined {
    const isRange =
      directions.has(name) || /^(?:[A-Z]{1,2}\d+(?::|$)|[A-Z]{1,2}:[A-Z]{1,2}$|\d+:\d+$)/.test(name);
    // Without a table, such a name may still be that of a bookmark.
    return isRange ? this.#names.cells?.(name) : undefined;
  }

  #called(name: string): number {
    if (name === 'DEFINED') return this.#defined();
    const values: number[] = [];
    if (!this.#take(')')) {
      do {
        const next = this.#tokens[this.#at];
        const isAlone = /^[),;]$/.test(this.#tokens[this.#at + 1] ?? '');
        const cells = next !== undefined && isAlone ? this.#cells(next) : undefined;
        if (cells) {
          values.push(...cells);
          this.#at++;
        } else values.push(this.#compared());
      } while (this.#take(',', ';'));
      if (!this.#take(')')) throw syntax();
    }
    const compute = functions[name];
    if (!compute) throw syntax();
    return compute(values);
  }

  /** Whether something can be computed at all. */
  #defined(): number {
    const from = this.#at;
    let depth = 1;
    while (depth > 0) {
      const next = this.#tokens[this.#at++];
      if (next === undefined) throw syntax();
      if (next === '(') depth++;
      if (next === ')') depth--;
    }
    try {
      new Formula(this.#tokens.slice(from, this.#at - 1).join(' '), this.#names).result();
      return 1;
    } catch (error) {
      if (error instanceof FormulaError) return 0;
      throw error;
    }
  }
}

function tokensOf(text: string): readonly string[] {
  const found: string[] = [];
  token.lastIndex = 0;
  while (token.lastIndex < text.trimEnd().length) {
    const match = token.exec(text);
    if (!match) throw syntax();
    found.push(match[0].trim().toUpperCase());
  }
  return found;
}

const total = (values: readonly number[]) => values.reduce((sum, each) => sum + each, 0);

const functions: Readonly<Record<string, (values: readonly number[]) => number>> = {
  ABS: ([value = 0]) => Math.abs(value),
  AND: values => Number(values.every(each => each !== 0)),
  AVERAGE: values => {
    if (values.length === 0) throw new FormulaError('!Zero Divide');
    return total(values) / values.length;
  },
  COUNT: values => values.length,
  IF: ([test = 0, then = 0, otherwise = 0]) => (test === 0 ? otherwise : then),
  INT: ([value = 0]) => Math.floor(value),
  MAX: values => values.reduce((most, each) => Math.max(most, each), values[0] ?? 0),
  MIN: values => values.reduce((least, each) => Math.min(least, each), values[0] ?? 0),
  MOD: ([value = 0, by = 0]) => {
    if (by === 0) throw new FormulaError('!Zero Divide');
    return value - by * Math.floor(value / by);
  },
  NOT: ([value = 0]) => Number(value === 0),
  OR: values => Number(values.some(each => each !== 0)),
  PRODUCT: values => values.reduce((product, each) => product * each, 1),
  ROUND: ([value = 0, digits = 0]) => {
    const scale = 10 ** Math.trunc(digits);
    return (Math.sign(value) * Math.round(Math.abs(value) * scale * (1 + Number.EPSILON))) / scale;
  },
  SIGN: ([value = 0]) => Math.sign(value),
  SUM: total,
};

/** Fails with a `FormulaError` for what can't be computed. `text` goes without its equals sign. */
export function computeFormula(text: string, names: FormulaNames): number {
  const value = new Formula(usualFormula(text, names.decimal), names).result();
  if (!Number.isFinite(value)) throw new FormulaError(text.includes('/') ? '!Zero Divide' : '!Syntax Error');
  return value;
}

/** A number by a picture such as `#,##0.00`, or with as many digits as it needs. */
export function numberText(value: number, picture?: string, decimal?: string): string {
  const text = picture
    ? pictureText(value, usualPicture(picture, decimal))
    : String(Number(value.toPrecision(12)));
  return ownNumber(text, decimal, picture !== undefined && hasBlanks(picture));
}

const instruction = /^\s*=([^\\]*?)\s*(?:\\#\s*(?:"([^"]*)"|([^\s\\"]+))\s*)?(?:\\\*\s*MERGEFORMAT\s*)?$/i;

/**
 * What an `=` field shows; nothing for one that keeps its result, because it asks for something else. What is wrong with
 * a formula is its result, too.
 */
export function formulaResult(code: string, names: FormulaNames): string | undefined {
  const [, formula, quoted, bare] = instruction.exec(code) ?? [];
  if (!formula?.trim()) return undefined;
  try {
    const value = computeFormula(formula, names);
    const picture = quoted ?? bare ?? (isAmount(formula) ? names.money?.() : undefined);
    // The sum of 5% and 10% is 15%. Whoever knows the sign for a mere sign has multiplied already.
    const isShare = picture?.includes('%') && names.isShare?.() && !/\*\s*100(?!\d)/.test(formula);
    return numberText(isShare ? value * 100 : value, picture, names.decimal);
  } catch (error) {
    if (error instanceof FormulaError) return /^!Syntax/.test(error.message) ? undefined : error.message;
    throw error;
  }
}

/** Whether the result is money where the numbers are: a count or a share isn't. */
const isAmount = (formula: string) => !/\b(?:COUNT|SIGN|AND|OR|NOT|DEFINED)\s*\(|\/\s*[a-z(]/i.test(formula);

const amount = /^(\p{Sc}\s?)?[-−]?\s?\d(?:[\d.,'’\s]*\d)?(\s?\p{Sc})?$/u;

/** The number that a text holds, such as "EUR 1,200.50" or "(3)"; nothing where it holds none. */
export function numberIn(text: string, decimal?: string): number | undefined {
  const [found] =
    /\(?\s*[-−]?\s*(?:\d[\d,]*(?:\.\d+)?|\.\d+)\s*%?\s*\)?/.exec(usualNumbers(text, decimal)) ?? [];
  if (found === undefined) return undefined;
  const value = Number(found.replace(/[^\d.]/g, ''));
  const isNegative = /[-−]/.test(found) || /^\(.*\)$/.test(found);
  return (isNegative ? -value : value) / (found.includes('%') ? 100 : 1);
}

/** Reads the numbers for one formula, and tells whether a percentage was among them, or in which money they are. */
export function numberReader(decimal: string | undefined): {
  readonly read: (text: string) => number | undefined;
  readonly isShare: () => boolean;
  readonly money: () => string | undefined;
} {
  let isShare = false;
  const monies = new Set<string>();
  let between = ',';
  const read = (text: string) => {
    isShare ||= text.includes('%');
    const [, before = '', behind = ''] = amount.exec(text.trim()) ?? [];
    if (before || behind) monies.add(`${before}#,##0.00${behind}`);
    if (decimal === ',' && /\d\s\d{3}(?!\d)/.test(text)) between = ' ';
    return numberIn(text, decimal);
  };
  // Nobody can tell in which of two the result is.
  return {
    read,
    isShare: () => isShare,
    money: () => (monies.size === 1 ? [...monies][0]!.replace(',', between) : undefined),
  };
}
