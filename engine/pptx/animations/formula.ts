// The formulas by which effects give a shape its place and size, such as `#ppt_y-sin(pi*$)/3`.

/** What names stand for: `$` for how far the effect is, `ppt_x` and its like for the shape as it lies on the slide. */
export type FormulaNames = Readonly<Record<string, number>>;

const functions: Readonly<Record<string, (...values: number[]) => number>> = {
  abs: Math.abs,
  acos: Math.acos,
  asin: Math.asin,
  atan: Math.atan,
  ceil: Math.ceil,
  cos: Math.cos,
  cosh: Math.cosh,
  deg: value => (value * 180) / Math.PI,
  exp: Math.exp,
  floor: Math.floor,
  ln: Math.log,
  max: Math.max,
  min: Math.min,
  rad: value => (value * Math.PI) / 180,
  // Gives the middle of the range instead of chance, so a formula has the same value each time it
  // is reckoned.
  rand: most => most / 2,
  sin: Math.sin,
  sinh: Math.sinh,
  sqrt: Math.sqrt,
  tan: Math.tan,
  tanh: Math.tanh,
};

const constants: FormulaNames = { pi: Math.PI, e: Math.E };

/** By how strongly signs bind. */
const signs: readonly Readonly<Record<string, (one: number, other: number) => number>>[] = [
  { '+': (one, other) => one + other, '-': (one, other) => one - other },
  { '*': (one, other) => one * other, '/': (one, other) => one / other, '%': (one, other) => one % other },
  { '^': (one, other) => one ** other },
];

/**
 * Sticky, so a token must begin right where the last one ended, blanks aside; a `;` matches
 * nothing and ends the reading. The `#` before a name is dropped.
 */
const token = /\s*(?:(\d+\.?\d*(?:e[+-]?\d+)?|\.\d+)|#?([a-z_$][a-z_\d]*)|([-+*/%^(),]))/iy;

/** Nothing for a text that is no formula. */
export function evaluate(text: string, names: FormulaNames): number | undefined {
  const tokens: string[] = [];
  // The expression is shared and keeps its place after a match, so each text has to start anew.
  token.lastIndex = 0;
  // Blanks at the end hold no token and would otherwise make the text fail.
  while (token.lastIndex < text.trimEnd().length) {
    const found = token.exec(text);
    if (!found) return undefined;
    tokens.push(found[1] ?? found[2]?.toLowerCase() ?? found[3]!);
  }
  // Names that are passed in win over `pi` and `e`.
  const reader = new FormulaReader(tokens, { ...constants, ...names });
  const value = reader.sum(0);
  // `2)` leaves a token over, and an unknown name or a division by zero gives no finite number;
  // neither counts as a formula.
  return reader.isDone && Number.isFinite(value) ? value : undefined;
}

class FormulaReader {
  readonly #tokens: readonly string[];
  readonly #names: FormulaNames;
  #at = 0;

  constructor(tokens: readonly string[], names: FormulaNames) {
    this.#tokens = tokens;
    this.#names = names;
  }

  get isDone(): boolean {
    return this.#at === this.#tokens.length;
  }

  #takes(text: string): boolean {
    if (this.#tokens[this.#at] !== text) return false;
    this.#at++;
    return true;
  }

  /**
   * Reads operands one level tighter, then joins them from left to right: `8-3-2` is 3. In
   * `1+0.2*2^2` the power is taken first, then the product, then 1.8. Past the last level a single
   * value is read.
   */
  sum(strength: number): number {
    const own = signs[strength];
    if (!own) return this.#single();
    let value = this.sum(strength + 1);
    for (;;) {
      const join = own[this.#tokens[this.#at] ?? ''];
      if (!join) return value;
      this.#at++;
      value = join(value, this.sum(strength + 1));
    }
  }

  #single(): number {
    if (this.#takes('-')) return -this.#single();
    if (this.#takes('+')) return this.#single();
    if (this.#takes('(')) {
      const value = this.sum(0);
      return this.#takes(')') ? value : Number.NaN;
    }
    // Steps on even when no token is left, so that a text such as `1+` ends in `NaN`.
    const name = this.#tokens[this.#at++] ?? '';
    const call = functions[name];
    // A name without a parenthesis is looked up, or else read as a number; `hidden` becomes `NaN`.
    if (!call || !this.#takes('(')) return this.#names[name] ?? (name ? Number(name) : Number.NaN);
    const values = [this.sum(0)];
    while (this.#takes(',')) values.push(this.sum(0));
    return this.#takes(')') ? call(...values) : Number.NaN;
  }
}
