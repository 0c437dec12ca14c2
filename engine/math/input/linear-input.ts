// Reads formulas in the form in which people type them on one line: a/b, x^2, √(x+1), ∑_(i=1)^n▒i. What doesn't make sense
// there stays text.
import { barEnd, isBar } from './bars.ts';
import { cellsBetween, closerFrom, closers, depthAt, isFence, openers, type Token } from './brackets.ts';
import { contentOf, inBrackets, type Piece, type StructurePiece, structure, unbracketed } from './formula.ts';
import { isApart, isDecimalSign, leadsToFraction } from './products.ts';
import { deepest, ReadPieces } from './read-pieces.ts';
import { withNamedSigns } from './signs-of-names.ts';
import { beginsOperand, functionAtEnd, functionNames, hasLimitBelow, isLargeOperator } from './symbols.ts';

/**
 * The settings go down unchanged to nested readers, with two exceptions: `#inner` clears `isOpen`,
 * and `#fenced` settles `decimalComma` if it isn't stated.
 */
export interface LinearReading {
  /** By a person, for whom all letters that stand together are one script: `T_max`. */
  readonly isTyped?: boolean;
  /** A function's name at the end waits for what it is applied to. */
  readonly isOpen?: boolean;
  /** Whether a comma between digits stands before decimals: else it does so outside of brackets, since `[0,1/2]` is a list. */
  readonly decimalComma?: boolean;
}

/**
 * An equation with a number becomes an `eqArr` of one row, with its `#` left in the content.
 * Anything else comes back as bare pieces.
 */
export function readLinear(tokens: readonly Token[], reading: LinearReading = {}): readonly Piece[] {
  const pieces = new LinearReader(withNamedSigns(tokens), 0, reading).all();
  if (!hasNumber(tokens)) return pieces;
  return [structure('eqArr', [['e', pieces]], { maxDist: '1' })];
}

/**
 * The values go into the fraction's `type` property, except `bar`, which is the usual kind and is
 * left out.
 */
const fractionKinds: Readonly<Record<string, string>> = {
  '/': 'bar',
  '¦': 'noBar',
  '⁄': 'skw',
  '∕': 'lin',
  // In brackets.
  '⒞': 'noBar',
};
/** Matrices with brackets around them, by the names that they are typed with. */
const bracketed: Readonly<Record<string, readonly [sign: string, open: string, close: string]>> = {
  pmatrix: ['■', '(', ')'],
  bmatrix: ['■', '[', ']'],
  Bmatrix: ['■', '{', '}'],
  vmatrix: ['■', '|', '|'],
  Vmatrix: ['■', '‖', '‖'],
  cases: ['█', '{', ''],
};
/** Signs that stand before what they enclose. */
const enclosing: Readonly<
  Record<string, readonly [name: string, properties?: Readonly<Record<string, string>>]>
> = {
  '¯': ['bar', { pos: 'top' }],
  '▁': ['bar'],
  '⏞': ['groupChr', { chr: '⏞', pos: 'top', vertJc: 'bot' }],
  '⏟': ['groupChr'],
  '▭': ['borderBox'],
  '□': ['box'],
  '⟡': ['phant'],
};
const accent = /^\p{M}$/u;
/**
 * The ends of text that a mark can stand over. Behind any other text, such as `+`, `#accent` gives
 * the mark to what follows.
 */
const bearsAccent = /[\p{L}\p{M}\p{N}∞∂∇!′″‴)\]}⟩⌉⌋|‖]$/u;
const word = /^[\p{L}\p{N}∞∂∇]$/u;
const suffix = /^!$/;
/** By how many strokes each stands for. */
const primes: Readonly<Record<string, number>> = { "'": 1, '′': 1, '″': 2, '‴': 3 };
const letter = /^\p{L}$/u;
const digit = /^\p{N}$/u;
/**
 * An argument can't begin with these signs, so before one of them it stays empty. The blank and
 * `▒` are among them.
 */
const operators = /^[+\-−±∓=<>,;▒ ]$/;

/** Whether an equation's number stands behind it. */
export function hasNumber(tokens: readonly Token[]): boolean {
  // The sign counts only outside of brackets, with something before it and no backslash in front:
  // `a=b#(1)` has a number, `a\#1` has none.
  return tokens.some(
    (token, at) => token === '#' && at > 0 && tokens[at - 1] !== '\\' && depthAt(tokens, at) === 0,
  );
}

/**
 * Goes through the tokens once with the cursor `#at`. Signs that come behind their base, such as
 * `^` or `/`, take it back out of `#pieces`; signs that come before it read ahead. Nested readers
 * work either on a slice (`#inner`) or on the same tokens (`#further`), and each is one level
 * deeper, which `deepest` limits.
 */
class LinearReader {
  readonly #tokens: readonly Token[];
  readonly #depth: number;
  readonly #reading: LinearReading;
  #at = 0;
  readonly #pieces: ReadPieces;

  constructor(tokens: readonly Token[], depth: number, reading: LinearReading) {
    this.#tokens = tokens;
    this.#depth = depth;
    this.#reading = reading;
    this.#pieces = new ReadPieces(this.#hasComma);
  }

  all(): readonly Piece[] {
    while (this.#at < this.#tokens.length) this.#next();
    // With `isOpen`, a name at the very end becomes a function with an empty argument, ready to be
    // filled; otherwise `sin` stays text.
    if (this.#reading.isOpen && this.#pieces.endsInFunction) this.#applyFunction();
    return this.#pieces.all;
  }

  get #hasComma(): boolean {
    return this.#reading.decimalComma ?? true;
  }

  #isDecimal(at: number): boolean {
    return isDecimalSign(this.#tokens, at, this.#hasComma);
  }

  get #token(): Token | undefined {
    return this.#tokens[this.#at];
  }

  /** Reads one more thing, which may take in what stands before it. */
  #next(): void {
    // The callers have checked that a token is left. Each branch moves the cursor by at least one
    // token, or the loop in `all` would not end.
    const token = this.#token!;
    if (typeof token !== 'string') {
      this.#at++;
      this.#pieces.put({ kind: 'node', node: token });
      return;
    }
    if (token === ' ') this.#blank();
    else if (token === '^' || token === '_') this.#script(token);
    else if (token in primes) this.#script('^', this.#primes());
    else if (token === '┬' || token === '┴') this.#limit(token);
    else if (token in fractionKinds) this.#fraction(token);
    else if (token === '\u2061') {
      this.#at++;
      this.#applyFunction();
    } else if (accent.test(token)) this.#accent(token);
    else {
      // Right behind a name, `closed` takes one entity, so a following `/` divides the whole
      // function. Behind a limit, as in `lim_(x→0)`, the argument may take in a fraction.
      if (this.#appliesAtOnce) this.#applyFunction(this.#pieces.endsInLimit ? undefined : 'closed');
      else this.#pieces.put(this.#thing());
    }
  }

  /** A blank ends what stands before it and shows only behind text; behind a function's name comes its argument. */
  #blank(): void {
    this.#at++;
    if (this.#pieces.endsInFunction) this.#applyFunction();
    else if (['text', 'node', undefined].includes(this.#pieces.all.at(-1)?.kind)) this.#pieces.text(' ');
  }

  /** One thing that stands by itself, without scripts behind it. */
  #thing(): Piece {
    // The cursor moves past the sign first; the helpers called below count on standing right
    // behind it.
    const token = this.#tokens[this.#at++]!;
    if (typeof token !== 'string') return { kind: 'node', node: token };
    if (token === '\\') return this.#named();
    if (token === '"') return this.#words();
    if (token === '\u2061') return { kind: 'group', content: [] };
    // At the deepest level brackets, roots and operators stay text, which bounds the recursion for
    // any input.
    if (this.#depth < deepest) {
      const built = this.#structure(token);
      // A helper that finds no structure must put the cursor back behind the sign, because the
      // sign then becomes text and reading goes on from there. An unclosed `(` is shown in this
      // way.
      if (built) return built;
    }
    return { kind: 'text', text: token };
  }

  #structure(token: string): Piece | undefined {
    if (isLargeOperator(token)) return this.#operator(token);
    if ('√∛∜'.includes(token)) return this.#root(token);
    if (token in enclosing) {
      const [name, properties] = enclosing[token]!;
      const options = this.#options();
      // `bare` leaves scripts to the whole structure: in `¯x^2` the bar covers only the x, and the
      // barred x is squared. Stated options win over the properties in the table.
      return structure(name, [['e', this.#argument('bare')]], merged(properties, options));
    }
    const isGrid = token === '■' || token === '█';
    if (isGrid && this.#startsGrid()) return this.#grid(token);
    if (isBar(token)) return this.#bars(token);
    return openers.includes(token) ? this.#brackets(token) : undefined;
  }

  /** Names that stand for no sign; before anything but a letter, a backslash takes that as it is. */
  #named(): Piece {
    const name = this.#name();
    // No letters follow, so the next token loses its meaning as a sign: `\^` is a plain `^`. At
    // the end or before a node, the backslash itself is shown.
    if (name === '') {
      const plain = this.#token;
      if (typeof plain !== 'string') return { kind: 'text', text: '\\' };
      this.#at++;
      return { kind: 'text', text: plain };
    }
    const upright = name === 'mathrm' ? this.#uprightWord() : undefined;
    if (upright) return { kind: 'text', text: upright, look: 'upright' };
    // A function's name loses its backslash, so that it is applied like one typed without it; an
    // unknown name keeps it and stays visible.
    return this.#bracketed(name) ?? { kind: 'text', text: functionAtEnd(name) === name ? name : `\\${name}` };
  }

  /** `\mathrm(d)x` is an upright d before the x. */
  #uprightWord(): string | undefined {
    const end = this.#token === '(' ? this.#tokens.indexOf(')', this.#at) : -1;
    const word = this.#tokens.slice(this.#at + 1, Math.max(end, 0));
    // Anything but letters between the brackets leaves the cursor alone, and the brackets are then
    // read in the ordinary way.
    if (!word.every(each => typeof each === 'string' && letter.test(each))) return undefined;
    if (word.length > 0) this.#at = end + 1;
    return word.join('');
  }

  /** The letters from here on. */
  #name(): string {
    let name = '';
    while (typeof this.#token === 'string' && /^[A-Za-z]$/.test(this.#token))
      name += this.#tokens[this.#at++];
    return name;
  }

  #words(): Piece {
    const end = this.#tokens.indexOf('"', this.#at);
    const inside = this.#tokens.slice(this.#at, end);
    // Without a closing quote, or with a node between the quotes, the opening quote is plain text
    // and the cursor stays right behind it.
    if (end < 0 || inside.some(each => typeof each !== 'string')) return { kind: 'text', text: '"' };
    this.#at = end + 1;
    return { kind: 'text', text: inside.join(''), look: 'words' };
  }

  #inner(tokens: readonly Token[], reading = this.#reading): LinearReader {
    // The end of a slice isn't the end of what is being typed, so a name there waits for nothing.
    return new LinearReader(tokens, this.#depth + 1, { ...reading, isOpen: false });
  }

  #within(from: number, to: number, reading?: LinearReading): readonly Piece[] {
    return this.#inner(this.#tokens.slice(from, to), reading).all();
  }

  #brackets(open: string): Piece | undefined {
    const isOdd = open === '├';
    // Behind `├` the next fence is the opening sign, whichever way it faces, and without one that
    // side has no sign. `┤` does the same for the closing side below.
    const sign = isOdd ? (isFence(this.#tokens, this.#at) ? String(this.#tokens[this.#at]) : '') : open;
    const begin = this.#at;
    if (sign && isOdd) this.#at++;
    const scripts = open === '(' ? this.#scriptsBefore() : undefined;
    if (scripts) return scripts;
    const options = this.#options();
    const end = closerFrom(this.#tokens, this.#at);
    if (end === undefined) {
      this.#at = begin;
      return undefined;
    }
    const from = this.#at;
    this.#at = end + 1;
    // These brackets only hold things together, so they become a group and show no fence.
    if (open === '〖') return { kind: 'group', content: this.#within(from, end) };
    let close = String(this.#tokens[end]);
    if (close === '┤') close = isFence(this.#tokens, this.#at) ? String(this.#tokens[this.#at++]) : '';
    // `#fraction` already puts brackets around what it builds for `⒞`. If that is all that `(n⒞k)`
    // holds, it is returned alone, or the brackets would stand twice.
    const isChosen = sign === '(' && close === ')' && cellsBetween(this.#tokens, from, end, '⒞').length > 1;
    const [only, ...others] = isChosen ? this.#within(from, end) : [];
    if (only?.kind === 'structure' && others.length === 0) return only;
    return this.#fenced(sign, close, from, end, options);
  }

  #fenced(
    open: string,
    close: string,
    from: number,
    end: number,
    options?: Readonly<Record<string, string | true>>,
  ): Piece {
    // Only signs other than `(` and `)` are stated: `[0,1)` gets `begChr` but no `endChr`. With
    // nothing to state, the properties are left out altogether.
    const properties = {
      ...(open !== '(' && { begChr: open }),
      ...(close !== ')' && { endChr: close }),
      ...options,
    };
    // In brackets a comma separates unless the caller has decided otherwise, so `(1,5)` is a list,
    // while `1,5` outside is one number.
    const inside = { ...this.#reading, decimalComma: this.#reading.decimalComma ?? false };
    const cells = cellsBetween(this.#tokens, from, end, '│').map(
      ([start, stop]) => ['e', this.#within(start, stop, inside)] as const,
    );
    return structure('d', cells, Object.keys(properties).length > 0 ? properties : undefined);
  }

  #bars(sign: string): Piece | undefined {
    const from = this.#at;
    const end = barEnd(this.#tokens, from - 1);
    if (end === undefined) return undefined;
    this.#at = end + 1;
    return this.#fenced(sign, sign, from, end);
  }

  /** `(_a^b)c` has its scripts in front. */
  #scriptsBefore(): Piece | undefined {
    if (this.#token !== '_') return undefined;
    const end = closerFrom(this.#tokens, this.#at);
    if (end === undefined) return undefined;
    // A reader of its own tries the scripts, so this one's cursor is untouched if no `^` follows
    // and the brackets turn out to be ordinary ones.
    const reader = this.#inner(this.#tokens.slice(this.#at + 1, end));
    const sub = reader.#operand();
    if (reader.#token !== '^') return undefined;
    reader.#at++;
    const sup = reader.#operand();
    this.#at = end + 1;
    return structure('sPre', [
      ['sub', sub],
      ['sup', sup],
      ['e', this.#operand()],
    ]);
  }

  /** `⟦name=value flag⟧` behind a sign: what it has no other way to say. */
  #options(): Readonly<Record<string, string | true>> | undefined {
    const end = this.#token === '⟦' ? this.#tokens.indexOf('⟧', this.#at) : -1;
    if (end < 0) return undefined;
    const text = this.#tokens.slice(this.#at + 1, end).join('');
    this.#at = end + 1;
    // Parts that aren't a name, alone or with `=`, are dropped. As blanks separate the parts, a
    // value can't contain one.
    const known = text.split(' ').filter(each => /^[a-zA-Z]+(?:=.*)?$/s.test(each));
    return Object.fromEntries(
      known.map(each => {
        // The capturing group splits at the first `=` only: `a=b=c` gives `a` and `b=c`. A flag
        // without `=` has no value and becomes `true`.
        const [name, value] = each.split(/=(.*)/s);
        return [name!, value ?? true];
      }),
    );
  }

  #bracketed(name: string): Piece | undefined {
    const [sign, open, close] = bracketed[name] ?? [];
    // The name works like the grid's sign: `\pmatrix(a&b@c&d)` reads its grid as `■(a&b@c&d)` does
    // and then gets parentheses around it.
    const grid = sign && this.#token === '(' && this.#depth < deepest ? this.#grid(sign) : undefined;
    if (!grid) return undefined;
    const isUsual = open === '(';
    return structure('d', [['e', [grid]]], isUsual ? undefined : { begChr: open!, endChr: close! });
  }

  #startsGrid(): boolean {
    return this.#token === '(' || this.#token === '⟦';
  }

  #grid(sign: string): Piece | undefined {
    const begin = this.#at;
    const options = this.#options();
    const isOpen = this.#token === '(';
    if (isOpen) this.#at++;
    const end = isOpen ? closerFrom(this.#tokens, this.#at) : undefined;
    // Options may have been read already, so the cursor goes back before them and they are shown
    // as text as well.
    if (end === undefined) {
      this.#at = begin;
      return undefined;
    }
    const lines = cellsBetween(this.#tokens, this.#at, end, '@');
    // `@` ends a row in both kinds. Only a matrix is split at `&`; in `█` a row is one cell, and
    // its `&` stays in the content as an alignment mark.
    const rows = lines.map(([from, to]) =>
      (sign === '■' ? cellsBetween(this.#tokens, from, to, '&') : [[from, to] as const]).map(
        ([start, stop]) => this.#within(start, stop),
      ),
    );
    this.#at = end + 1;
    if (sign === '█')
      return structure(
        'eqArr',
        rows.map(([row]) => ['e', row!]),
        options,
      );
    return { ...structure('m', [], options), rows };
  }

  /** What a sign encloses: without the brackets that only say how far it reaches. */
  #argument(scripts?: 'bare'): readonly Piece[] {
    if (typeof this.#token === 'string' && operators.test(this.#token)) return [];
    const piece = this.#entity(scripts);
    if (!piece) return [];
    return unbracketed([piece]);
  }

  /** A word, a number, a bracket or a structure, with the scripts that it has, or bare. */
  #entity(scripts?: 'bare'): Piece | undefined {
    // Nothing begins at the end or at a closing bracket, which belongs to a caller further out.
    const token = this.#token;
    if (token === undefined || (typeof token === 'string' && closers.includes(token))) return undefined;
    const reader = this.#further();
    if (typeof token === 'string' && word.test(token)) reader.#pieces.text(reader.#word());
    else reader.#pieces.put(reader.#thing());
    // `#next` lets scripts, primes and marks take the entity as their base. The reader started
    // empty, so they can't reach anything that stands before it.
    while (!scripts && reader.#isMore) reader.#next();
    this.#at = reader.#at;
    const [only, ...others] = reader.#pieces.all;
    return others.length > 0 ? { kind: 'group', content: reader.#pieces.all } : only;
  }

  /** Whether the next sign belongs to the thing before it. */
  get #isMore(): boolean {
    const token = this.#token;
    if (typeof token !== 'string') return false;
    if (/^[\^_]$/.test(token) || token in primes || accent.test(token)) return true;
    // A name takes its argument along, so `√sin x` has the whole sine under the root. The depth is
    // checked because applying a function opens further readers.
    return this.#depth < deepest && (this.#appliesAtOnce || (token === ' ' && this.#pieces.endsInFunction));
  }

  /** Whether a function is applied to what stands right behind its name: `sin(x)`, `sinα`, `ln2`, `ln|x|`. */
  get #appliesAtOnce(): boolean {
    const token = this.#token;
    if (typeof token !== 'string' || !this.#pieces.endsInFunction) return false;
    // The scripts of a name end it, so a letter may follow them.
    if (letter.test(token)) return this.#pieces.endsInScripts || beginsOperand.test(token);
    // A bar begins an argument only if another one closes it; in `{x|sin|` the last bar could not.
    return beginsOperand.test(token) && !(isBar(token) && barEnd(this.#tokens, this.#at) === undefined);
  }

  /** All that stands together from here on, without an operator or a blank between. */
  #product(): readonly Piece[] {
    const reader = this.#further();
    while (reader.#isInProduct) reader.#next();
    const isAtEnd = reader.#at === reader.#tokens.length;
    // Needed here as well as in `all`, since the name ends up inside the denominator: with
    // `isOpen`, `1/sin` waits for its argument there.
    if (this.#reading.isOpen && isAtEnd && reader.#pieces.endsInFunction) reader.#applyFunction();
    this.#at = reader.#at;
    return reader.#pieces.all;
  }

  get #isInProduct(): boolean {
    const token = this.#token;
    if (typeof token !== 'string') return token !== undefined;
    if (closers.includes(token)) return false;
    // It may begin with any sign that can be read as something.
    if (this.#pieces.all.length === 0) return !operators.test(token);
    if (token === ' ') return this.#pieces.endsInFunction;
    if (isBar(token)) return barEnd(this.#tokens, this.#at) !== undefined;
    // A comma or point between digits doesn't end the product, so `1/2.5` has 2.5 below the line.
    return this.#isDecimal(this.#at) || !isApart(token);
  }

  /** A reader of the same text from here on, with nothing before it. */
  #further(): LinearReader {
    // The tokens are shared and not sliced, so positions mean the same in both readers. The caller
    // must copy `#at` back, or the same signs would be read twice.
    const reader = new LinearReader(this.#tokens, this.#depth + 1, this.#reading);
    reader.#at = this.#at;
    return reader;
  }

  #word(): string {
    let text = '';
    const isNext = (pattern: RegExp) => {
      const token = this.#token;
      return typeof token === 'string' && pattern.test(token);
    };
    // Letters go on until a function's name begins: `2sin` gives `2`, and `sin` is left for the
    // next step. The first sign is always taken, so the word is never empty when one can begin
    // here.
    while ((isNext(word) && !(text && this.#startsFunction)) || (text !== '' && this.#isDecimal(this.#at)))
      text += this.#tokens[this.#at++];
    while (isNext(suffix)) text += this.#tokens[this.#at++];
    return text;
  }

  get #startsFunction(): boolean {
    const [letters] = /^[A-Za-z]*/.exec(this.#tokens.slice(this.#at, this.#at + 10).join(''))!;
    return functionNames.has(letters);
  }

  /** Of a script: brackets, a number with its sign, or one thing. */
  #operand(): readonly Piece[] {
    const token = this.#token;
    if (token === undefined || token === ' ') return [];
    if (typeof token === 'string') {
      if (closers.includes(token)) return [];
      const next = this.#tokens[this.#at + 1];
      // A sign belongs to the script only if a letter or digit follows: `x^-12` has -12 as its
      // power.
      const isSigned = /^[+\-−±∓]$/.test(token) && typeof next === 'string' && word.test(next);
      const sign = isSigned ? token : '';
      if (isSigned) this.#at++;
      const [first] = [this.#token as string];
      if (digit.test(first)) return [{ kind: 'text', text: sign + this.#number() }];
      // Typed text takes all letters, so `T_max` gets the index `max`. Otherwise one letter is the
      // script, and `ax` follows on the line.
      if (this.#reading.isTyped && letter.test(first))
        return [{ kind: 'text', text: sign + this.#letters() }];
      if (isSigned) return [{ kind: 'text', text: sign + this.#tokens[this.#at++] }];
    }
    const piece = this.#thing();
    return unbracketed([piece]);
  }

  #letters(): string {
    let text = '';
    while (letter.test(String(this.#token ?? ''))) text += this.#tokens[this.#at++];
    return text;
  }

  #number(): string {
    let text = '';
    // A decimal sign is taken only behind a digit already read, so a number can't begin with one.
    while (digit.test(String(this.#token ?? '')) || (text !== '' && this.#isDecimal(this.#at)))
      text += this.#tokens[this.#at++];
    return text;
  }

  /** Strokes behind a letter stand as high as its power, and before that. */
  #primes(): string {
    let strokes = 0;
    while (typeof this.#token === 'string' && this.#token in primes) {
      strokes += primes[this.#token]!;
      this.#at++;
    }
    return '′'.repeat(strokes);
  }

  #script(sign: string, strokes = ''): void {
    // For primes, `sign` is `^` and the cursor is already behind the strokes, so a power that
    // follows joins them: `f'^2` has one superscript with a stroke and the 2.
    const isMore = this.#token === sign;
    if (isMore) this.#at++;
    const base = this.#pieces.takeBase();
    // With nothing to carry it, the sign is shown as text. The cursor has already passed it, so
    // reading goes on.
    if (!base) {
      this.#pieces.text(strokes || sign);
      return;
    }
    const scripts = [
      ...(strokes ? [{ kind: 'text', text: strokes } as const] : []),
      ...(isMore ? this.#operand() : []),
    ];
    const isBrace = base.kind === 'structure' && base.name === 'groupChr';
    if (isBrace) {
      this.#pieces.put(
        structure(sign === '_' ? 'limLow' : 'limUpp', [
          ['e', [base]],
          ['lim', scripts],
        ]),
      );
      return;
    }
    // Names such as `lim` take what is below them as a limit and not as an index. Only `_` does
    // this; a `^` behind them is still a power.
    if (sign === '_' && base.kind === 'text' && hasLimitBelow(base.text)) {
      this.#pieces.put(
        structure('limLow', [
          ['e', [base]],
          ['lim', scripts],
        ]),
      );
      return;
    }
    const slot = sign === '^' ? 'sup' : 'sub';
    const operand = [slot, scripts] as const;
    const isOpen = (name: string) => base.kind === 'structure' && base.name === name;
    // A second script of the other kind joins the first in one structure, with the lower one
    // always in front: `x^2_1` and `x_1^2` give the same parts. A second one of the same kind
    // wraps what is there.
    if (base.kind === 'structure' && isOpen(slot === 'sup' ? 'sSub' : 'sSup')) {
      const [inner, other] = base.parts;
      this.#pieces.put(
        structure('sSubSup', [inner!, ...(slot === 'sup' ? [other!, operand] : [operand, other!])]),
      );
      return;
    }
    this.#pieces.put(structure(slot === 'sup' ? 'sSup' : 'sSub', [['e', contentOf(base)], operand]));
  }

  #limit(sign: string): void {
    this.#at++;
    const base = this.#pieces.takeBase();
    if (!base) {
      this.#pieces.text(sign);
      return;
    }
    const name = sign === '┬' ? 'limLow' : 'limUpp';
    this.#pieces.put(
      structure(name, [
        ['e', contentOf(base)],
        ['lim', this.#operand()],
      ]),
    );
  }

  /** Behind what it stands over; where nothing is there that could take it, people type it first. */
  #accent(mark: string): void {
    this.#at++;
    const last = this.#pieces.all.at(-1);
    // `+` can't bear a mark, so in `+` followed by a mark and `x` the mark goes over the x. If no
    // operand follows either, the mark stays text.
    const isFirst = !last || (last.kind === 'text' && !bearsAccent.test(last.text));
    const next = this.#token;
    const begins = next !== undefined && !(typeof next === 'string' && operators.test(next));
    const base = !isFirst ? this.#pieces.takeBase() : begins ? this.#entity() : undefined;
    if (!base) this.#pieces.text(mark);
    else {
      const inner = isFirst ? (inBrackets(base) ?? contentOf(base)) : contentOf(base);
      this.#pieces.put(structure('acc', [['e', inner]], { chr: mark }));
    }
  }

  #fraction(sign: string): void {
    this.#at++;
    const above = this.#depth < deepest ? this.#pieces.takeProduct() : undefined;
    // Without a numerator, or at the deepest level, the sign is kept as text.
    if (!above) {
      this.#pieces.text(sign);
      return;
    }
    const kind = fractionKinds[sign]!;
    const fraction = structure(
      'f',
      [
        ['num', above],
        ['den', unbracketed(this.#product())],
      ],
      kind === 'bar' ? undefined : { type: kind },
    );
    this.#pieces.put(sign === '⒞' ? structure('d', [['e', [fraction]]], { begChr: '(' }) : fraction);
  }

  /**
   * `∛` and `∜` carry their degree in the sign. `√(3&x)` names it before the `&`; with any other
   * number of cells the cursor goes back to the bracket, which then encloses the radicand.
   */
  #root(sign: string): Piece {
    const degree = { '√': '', '∛': '3', '∜': '4' }[sign]!;
    const parts = (above: readonly Piece[], body: readonly Piece[], isHidden = false) =>
      structure(
        'rad',
        [
          ['deg', above],
          ['e', body],
        ],
        isHidden ? { degHide: '1' } : undefined,
      );
    if (degree) return parts([{ kind: 'text', text: degree }], this.#argument());
    const begin = this.#at;
    if (this.#token === '(') {
      this.#at++;
      const end = closerFrom(this.#tokens, this.#at);
      const cells = end === undefined ? [] : cellsBetween(this.#tokens, this.#at, end, '&');
      if (cells.length === 2) {
        this.#at = end! + 1;
        return parts(this.#within(...cells[0]!), this.#within(...cells[1]!));
      }
    }
    this.#at = begin;
    return parts([], this.#argument(), true);
  }

  #operator(sign: string): Piece {
    const options = this.#options();
    const limits: { sub?: readonly Piece[]; sup?: readonly Piece[] } = {};
    for (;;) {
      const slot = this.#token === '_' ? 'sub' : this.#token === '^' ? 'sup' : undefined;
      // The limits may come in either order, but a second one of the same kind ends the loop. An
      // empty limit counts as given, because an empty list is truthy, so it isn't hidden below
      // either.
      if (!slot || limits[slot]) break;
      this.#at++;
      limits[slot] = this.#operand();
    }
    // One `▒` or blank only separates the limits from the operand and is not shown.
    if (this.#token === '▒' || this.#token === ' ') this.#at++;
    return structure(
      'nary',
      [
        ['sub', limits.sub ?? []],
        ['sup', limits.sup ?? []],
        ['e', this.#applied()],
      ],
      {
        chr: sign,
        grow: '1',
        ...(!limits.sub && { subHide: '1' }),
        ...(!limits.sup && { supHide: '1' }),
        ...options,
      },
    );
  }

  /** What a function or large operator is applied to, fractions as a whole. */
  #applied(): readonly Piece[] {
    if (typeof this.#token === 'string' && operators.test(this.#token)) return [];
    if (!leadsToFraction(this.#tokens, this.#at, sign => sign in fractionKinds, this.#hasComma))
      return contentOf(this.#entity() ?? { kind: 'group', content: [] });
    // The product is put into a fresh reader so that the fraction sign finds its numerator there,
    // and nothing before the function can slip into it. The loop goes on for chains such as
    // `a/b/c`.
    const reader = this.#further();
    for (const piece of this.#product()) reader.#pieces.put(piece);
    reader.#at = this.#at;
    while (typeof reader.#token === 'string' && reader.#token in fractionKinds) reader.#next();
    this.#at = reader.#at;
    return reader.#pieces.all.flatMap(contentOf);
  }

  /** `sin(x)/x` divides the sine: what stands right behind a name is all that it reaches. */
  #applyFunction(reach?: 'closed'): void {
    const name = this.#pieces.takeBase(/\p{L}+$/u);
    if (!name) return;
    const upright: Piece = name.kind === 'text' ? { ...name, look: 'upright' } : name;
    this.#pieces.put(
      structure('func', [
        ['fName', contentOf(upright)],
        ['e', reach ? contentOf(this.#entity()!) : this.#applied()],
      ]),
    );
  }
}

/**
 * With neither side given the result stays undefined, so the structure gets no empty properties;
 * where both name the same one, the second wins.
 */
const merged = (
  one: StructurePiece['properties'],
  other: StructurePiece['properties'],
): StructurePiece['properties'] => (one || other ? { ...one, ...other } : undefined);
