// Reads formulas as LaTeX writes them. Commands that it doesn't know stay text.
import { inAlphabet, mathLetter } from '#math/model/alphabets.ts';
import { type Piece, type StructurePiece, structure } from './formula.ts';
import { functionNames, hasLimitBelow, isIntegral, isLargeOperator, symbols } from './symbols.ts';

/** Nothing is built within more braces than that. */
const deepest = 40;

/**
 * The number is looked at only after `all()` has run, since a `\tag` turns up while reading.
 * `a=b\tag{2}` becomes an equation array of one line that holds a=b and then the text #(2).
 */
export function readLatex(text: string): readonly Piece[] {
  // Dollar signs or `\[ \]` and `\( \)` around the whole text go first, as they would otherwise be
  // read as signs of the formula. The `s` flag lets the formula between them run over several
  // lines.
  const reader = new LatexReader(text.trim().replace(/^(\$\$?|\\[[(])(.*?)(\$\$?|\\[\])])$/s, '$2'));
  const pieces = reader.all();
  if (reader.number === undefined) return pieces;
  const number: Piece = { kind: 'text', text: `#(${reader.number})` };
  return [structure('eqArr', [['e', [...pieces, number]]], { maxDist: '1' })];
}

/** Environments of cells, and the brackets around them. */
const matrices: Readonly<Record<string, readonly [open: string, close: string]>> = {
  pmatrix: ['(', ')'],
  bmatrix: ['[', ']'],
  Bmatrix: ['{', '}'],
  vmatrix: ['|', '|'],
  Vmatrix: ['‖', '‖'],
};
/**
 * These add nothing to their content, which comes back as a group instead of rows.
 */
const bare = /^(?:equation|displaymath|math)\*?$/;
/**
 * Their rows become the lines of an equation array. Other environments, except the bare ones,
 * become a matrix.
 */
const equationLists = /^(?:aligned|align|split|gather|gathered|eqnarray|cases)\*?$/;

const accents: Readonly<Record<string, string>> = {
  hat: '\u0302',
  widehat: '\u0302',
  tilde: '\u0303',
  widetilde: '\u0303',
  bar: '\u0305',
  vec: '\u20d7',
  overrightarrow: '\u20d7',
  overleftarrow: '\u20d6',
  overleftrightarrow: '\u20e1',
  dot: '\u0307',
  ddot: '\u0308',
  check: '\u030c',
  breve: '\u0306',
  acute: '\u0301',
  grave: '\u0300',
};
const enclosing: Readonly<
  Record<string, readonly [name: string, properties?: Readonly<Record<string, string>>]>
> = {
  overline: ['bar', { pos: 'top' }],
  underline: ['bar'],
  overbrace: ['groupChr', { chr: '⏞', pos: 'top', vertJc: 'bot' }],
  underbrace: ['groupChr'],
  boxed: ['borderBox'],
  cancel: ['borderBox', { hideTop: '1', hideBot: '1', hideLeft: '1', hideRight: '1', strikeBLTR: '1' }],
  phantom: ['phant', { show: '0' }],
};
/**
 * What these commands take is read as raw text and mapped letter by letter, so commands within
 * their braces are not built.
 */
const alphabetsOf: Readonly<Record<string, readonly [name: string, isBold?: true]>> = {
  mathbb: ['double-struck'],
  mathcal: ['script'],
  mathscr: ['script'],
  mathfrak: ['fraktur'],
  mathsf: ['sans-serif'],
  mathtt: ['monospace'],
};
const blanks: Readonly<Record<string, string>> = {
  ',': '\u2009',
  ':': '\u2005',
  ';': '\u2004',
  ' ': ' ',
  '!': '',
  quad: '\u2003',
  qquad: '\u2003\u2003',
};
/**
 * The type of the fraction, if it isn't the ordinary one. As undefined is a valid entry here, a
 * lookup has to ask whether the name is a key, not whether it has a value.
 */
const fractions: Readonly<Record<string, string | undefined>> = {
  frac: undefined,
  dfrac: undefined,
  tfrac: undefined,
  cfrac: undefined,
  sfrac: 'skw',
};
/** They stand between what they put above and below. */
const stacked: Readonly<Record<string, string | undefined>> = {
  over: undefined,
  atop: 'noBar',
  choose: 'noBar',
};
/** Signs that grow below what stands over them. */
const arrows: Readonly<Record<string, string>> = {
  xrightarrow: '→',
  xleftarrow: '←',
  xleftrightarrow: '↔',
  xRightarrow: '⇒',
};
/** Ends what a large operator gathers. */
const endsTerm = /^[+\-−±∓=<>≤≥≠≈,;&)\]}|]$/u;

/**
 * A recursive descent over one text. The methods read from `#at` on and leave it behind what they
 * took, so the order in which they are called is the order of the source. Stretches whose end is
 * found beforehand, such as brackets, get a reader of their own.
 */
class LatexReader {
  readonly #text: string;
  #at = 0;
  /**
   * Counts the commands and brace groups being read, and the brackets around this reader: the x of
   * `\frac{x}{y}` is read at 2, one for the command and one for its braces.
   */
  #depth = 0;
  /** That of the whole equation. */
  number: string | undefined;

  constructor(text: string) {
    this.#text = text;
  }

  /** Whatever closes nothing is passed over. */
  all(): readonly Piece[] {
    const pieces: Piece[] = [];
    while (this.#at < this.#text.length) {
      pieces.push(...this.#sequence());
      // `#sequence` stops in front of a sign that closes something and doesn't take it. Taking one
      // character here is what lets the loop go on: `a}b` gives a, } and b.
      if (this.#at < this.#text.length) pieces.push({ kind: 'text', text: this.#character() });
    }
    return pieces;
  }

  /**
   * A tie counts as white space, so it leaves no blank in the formula.
   */
  #skip(): void {
    while (/^[\s~]$/.test(this.#text[this.#at] ?? '')) this.#at++;
  }

  /**
   * Takes a whole code point, which may be two units of the string. Behind the end it gives a
   * space and still moves on, so `#at` can exceed the length; bounds are therefore compared with <
   * and >=, not with equality.
   */
  #character(): string {
    const character = String.fromCodePoint(this.#text.codePointAt(this.#at) ?? 32);
    this.#at += character.length;
    return character;
  }

  /**
   * Moves on only if the text is there. A command must not be followed by a letter: `\over` is not
   * taken from `\overline`, while `&` is taken whatever follows.
   */
  #takes(text: string): boolean {
    const isNext = this.#text.startsWith(text, this.#at) && !/^\\[a-z]+$/i.test(text);
    const isCommand =
      this.#text.startsWith(text, this.#at) && !/^[a-z]/i.test(this.#text.slice(this.#at + text.length));
    if (isNext || isCommand) this.#at += text.length;
    return isNext || isCommand;
  }

  /**
   * Also moves past white space, so callers can look at `#text[#at]` right after it. Seven
   * characters are enough for `\right` and the letter that would make it another command, such as
   * `\rightarrow`.
   */
  #isAtEnd(): boolean {
    this.#skip();
    return (
      this.#at >= this.#text.length ||
      /^(?:[}&]|\\\\|\\(?:end|right)(?![a-z]))/i.test(this.#text.slice(this.#at, this.#at + 7))
    );
  }

  /** Everything up to a closing brace, the next cell or `\right`. */
  #sequence(isTerm = false): readonly Piece[] {
    const pieces: Piece[] = [];
    while (!this.#isAtEnd()) {
      // A sign ends the term only once something was read, so that a leading one belongs to it:
      // behind `\sum`, `-x+y` gives -x and leaves +y.
      if (isTerm && pieces.length > 0 && endsTerm.test(this.#text[this.#at]!)) break;
      // These stand in the middle of what they divide. All that this sequence has read becomes the
      // upper part and the rest the lower one: `{a+b \over c}` has a+b above c. The call for the
      // rest reads up to the end, so nothing is left to add.
      const name = Object.keys(stacked).find(each => this.#takes(`\\${each}`));
      if (name) {
        const parts = [['num', pieces] as const, ['den', this.#sequence()] as const];
        const built = structure('f', parts, stacked[name] ? { type: stacked[name] } : undefined);
        return [name === 'choose' ? fenced('(', ')', [built]) : built];
      }
      pieces.push(...this.#scripted());
    }
    return pieces;
  }

  #scripted(): readonly Piece[] {
    const atom = this.#atom();
    const scripts = this.#scripts();
    if (!scripts.sub && !scripts.sup) return atom;
    const [base] = atom;
    const name = base?.kind === 'text' ? base.text : '';
    const isBrace = base?.kind === 'structure' && base.name === 'groupChr';
    const limit = scripts.sub ?? scripts.sup;
    // With both scripts there is no limit element that could take them, so they go to the side as
    // usual.
    if (limit && !(scripts.sub && scripts.sup) && (isBrace || (scripts.sub && hasLimitBelow(name))))
      return [limited(scripts.sub ? 'limLow' : 'limUpp', atom, limit)];
    // The order of the elements is fixed whatever the order typed: `x^2_1` also puts the subscript
    // first. The name follows the same parts: sSub, sSup or sSubSup.
    const parts = [
      ['e', atom],
      ...(scripts.sub ? [['sub', scripts.sub] as const] : []),
      ...(scripts.sup ? [['sup', scripts.sup] as const] : []),
    ] as StructurePiece['parts'];
    return [structure(`s${scripts.sub ? 'Sub' : ''}${scripts.sup ? 'Sup' : ''}`, parts)];
  }

  /**
   * Takes scripts in either order, at most one of each kind. A second one of the same kind ends
   * the loop and stays unread for the caller.
   */
  #scripts(): { readonly sub?: readonly Piece[]; readonly sup?: readonly Piece[] } {
    const scripts: { sub?: readonly Piece[]; sup?: readonly Piece[] } = {};
    for (;;) {
      this.#skip();
      const sign = this.#text[this.#at];
      // Primes are a superscript, and several in a row make one: `f''` gets two prime signs. Where
      // a superscript was already read, the prime is left alone.
      if (sign === "'" && !scripts.sup) {
        let primes = '';
        while (this.#takes("'")) primes += '′';
        scripts.sup = [{ kind: 'text', text: primes }];
        continue;
      }
      const slot = sign === '_' ? 'sub' : sign === '^' ? 'sup' : undefined;
      if (!slot || scripts[slot]) return scripts;
      this.#at++;
      scripts[slot] = this.#argument();
    }
  }

  /** In braces, or the next single thing. */
  #argument(): readonly Piece[] {
    // Without braces `\frac12` takes 1 and then 2, as an atom is one character, one command or one
    // closed bracket. Where nothing is left the argument is empty, and the closing brace or cell
    // sign stays for whoever waits for it.
    this.#skip();
    if (this.#text[this.#at] !== '{') return this.#isAtEnd() ? [] : this.#atom();
    return this.#group();
  }

  #group(): readonly Piece[] {
    this.#at++;
    this.#depth++;
    const pieces: Piece[] = [];
    // A sequence may also stop at `&`, a line break, `\right` or `\end`, which end nothing within
    // braces. `#character` is called to step over one character of it; its result is never empty,
    // so the loop goes on.
    do pieces.push(...this.#sequence());
    while (this.#at < this.#text.length && this.#text[this.#at] !== '}' && this.#character());
    this.#at++;
    this.#depth--;
    return pieces;
  }

  /** Braces as they are written. */
  #words(): string {
    this.#skip();
    if (this.#text[this.#at] !== '{') return this.#character();
    const begin = ++this.#at;
    let depth = 1;
    while (this.#at < this.#text.length && depth > 0) {
      const character = this.#text[this.#at++];
      // The character behind a backslash is skipped, so that `\}` doesn't close the braces. Inner
      // braces are kept: `{a{b}c}` gives a{b}c. Afterwards escaped signs lose their backslash, as
      // in `50\%`.
      if (character === '\\') this.#at++;
      else depth += Number(character === '{') - Number(character === '}');
    }
    return this.#text.slice(begin, this.#at - 1).replace(/\\([%&#_{}$])/g, '$1');
  }

  /**
   * Must not be called at the end: callers ask `#isAtEnd` first, which also skips blanks. At the
   * deepest level braces and brackets are no longer built but fall through to plain text.
   */
  #atom(): readonly Piece[] {
    const character = this.#text[this.#at]!;
    if (character === '{' && this.#depth < deepest) return [{ kind: 'group', content: this.#group() }];
    if (character === '\\') return this.#command();
    if ((character === '(' || character === '[') && this.#depth < deepest) {
      const built = this.#brackets(character);
      // A bracket without its partner, such as that of `[0,1)`, stays a character of the text.
      if (built) return [built];
    }
    const text = this.#character();
    return isLargeOperator(text) ? [this.#operator(text)] : [{ kind: 'text', text }];
  }

  /** Brackets that are closed in the same braces. */
  #brackets(open: string): Piece | undefined {
    const close = open === '(' ? ')' : ']';
    const end = this.#closes(open, close);
    if (end === undefined) return undefined;
    // The inner reader sees only what is between the brackets, so its sequences end there although
    // `)` and `]` end none by themselves. An `\over` within them thus divides only their content.
    // The depth is handed on so that nesting still counts.
    const inner = new LatexReader(this.#text.slice(this.#at + 1, end));
    inner.#depth = this.#depth + 1;
    this.#at = end + 1;
    return fenced(open, close, inner.all());
  }

  /**
   * Starts on the opening bracket itself, which makes the depth 1. In `(a(b)c)` it goes 1, 2, 1, 0
   * and the last bracket is the end. A brace that was not opened on the way, or a cell sign
   * outside braces, means that the bracket can't close here.
   */
  #closes(open: string, close: string): number | undefined {
    let [depth, braces] = [0, 0];
    for (let at = this.#at; at < this.#text.length; at++) {
      const character = this.#text[at]!;
      if (character === '\\') {
        // A closing `\right)` belongs to its own bracket.
        const [name] = /^[a-zA-Z]*/.exec(this.#text.slice(at + 1, at + 20))!;
        at += name.length || 1;
        if (name === 'left' || name === 'right') at++;
      } else if (character === '{') braces++;
      else if (character === '}') {
        if (braces-- === 0) return undefined;
      } else if (braces === 0 && character === '&') return undefined;
      else if (braces === 0 && character === open) depth++;
      else if (braces === 0 && character === close && --depth === 0) return at;
    }
    return undefined;
  }

  #command(): readonly Piece[] {
    this.#at++;
    const [name] = /^[a-zA-Z]*\*?/.exec(this.#text.slice(this.#at))!;
    // The cursor still stands on the sign here, as the name is only stepped over further down.
    // This covers `\{`, `\,` and `\*` alike.
    if (name === '' || name === '*') {
      const sign = this.#character();
      if (sign in blanks) return blanks[sign] ? [{ kind: 'text', text: blanks[sign]! }] : [];
      return [{ kind: 'text', text: sign === '|' ? '‖' : sign }];
    }
    this.#at += name.length;
    // The command stays text at this depth; its arguments are then read as ordinary content.
    if (this.#depth >= deepest) return [{ kind: 'text', text: `\\${name}` }];
    this.#depth++;
    const built = this.#built(name);
    this.#depth--;
    return built;
  }

  /**
   * Tells commands apart by their name. The cursor is behind the name already, and arguments are
   * read in the order in which the calls stand. A name that nothing matches ends as text with its
   * backslash.
   */
  #built(name: string): readonly Piece[] {
    if (name in blanks) return [{ kind: 'text', text: blanks[name]! }];
    if (name in fractions) return [this.#fraction(fractions[name])];
    if (name === 'binom') return [fenced('(', ')', [this.#fraction('noBar')])];
    if (name === 'sqrt') return [this.#root()];
    if (name === 'left') return [this.#left()];
    if (name === 'begin') return [this.#environment()];
    if (name in accents) return [structure('acc', [['e', this.#argument()]], { chr: accents[name]! })];
    if (name in enclosing) {
      const [kind, properties] = enclosing[name]!;
      return [structure(kind, [['e', this.#argument()]], properties)];
    }
    if (/^(?:overset|underset|stackrel)$/.test(name)) {
      // The source gives the limit before its base, so it has to be read first: `\stackrel{a}{=}`
      // is an equals sign with a above it.
      const limit = this.#argument();
      return [limited(name === 'underset' ? 'limLow' : 'limUpp', this.#argument(), limit)];
    }
    if (name in arrows) return [limited('limUpp', [{ kind: 'text', text: arrows[name]! }], this.#argument())];
    if (/^(?:text|textrm|mbox|textit|textbf|textsf|texttt)$/.test(name))
      return [{ kind: 'text', text: this.#words(), look: 'words' }];
    if (/^(?:mathrm|mathop|operatorname\*?)$/.test(name)) return this.#name(name);
    if (/^(?:mathbf|boldsymbol|bm)$/.test(name))
      return this.#argument().map(piece => bold(piece, name === 'mathbf' ? 'b' : 'bi'));
    if (/^(?:b|p)?mod$/.test(name)) {
      const sign = { kind: 'text', text: 'mod ', look: 'upright' } as const;
      return name === 'pmod' ? [fenced('(', ')', [sign, ...this.#argument()])] : [blank, sign];
    }
    if (name === 'not') {
      const [denied] = this.#argument();
      return denied?.kind === 'text'
        ? [{ ...denied, text: `${denied.text}\u0338`.normalize() }]
        : denied
          ? [denied]
          : [];
    }
    if (name === 'substack') {
      // The lines are split before they are read, since a line break would end a sequence. Each
      // line gets its own reader and becomes one line of the array.
      const lines = this.#words().split('\\\\');
      return [
        structure(
          'eqArr',
          lines.map(line => ['e', new LatexReader(line).all()]),
        ),
      ];
    }
    if (name === 'tag') {
      // Leaves nothing in place; `readLatex` puts the number behind the whole formula.
      this.number = this.#words();
      return [];
    }
    // What is colored stays.
    if (/^(?:text)?color$/.test(name)) {
      // Drops only the color. The content of `\textcolor{red}{x}` follows as a group and is read
      // next.
      this.#words();
      return [];
    }
    if (name in alphabetsOf) {
      const [alphabet, isBold = false] = alphabetsOf[name]!;
      return [{ kind: 'text', text: inAlphabet(this.#words(), alphabet, isBold) }];
    }
    // What follows is read without them. Behind a large operator `\limits` and `\nolimits` don't
    // get here, as `#operator` takes them.
    if (/^(?:limits|nolimits|displaystyle|textstyle|big|Big|bigg|Bigg|bigl|bigr|Bigl|Bigr)$/.test(name))
      return [];
    if (functionNames.has(name)) return [this.#function(name)];
    const sign = symbols.get(name);
    if (sign && isLargeOperator(sign)) return [this.#operator(sign)];
    return [{ kind: 'text', text: sign ?? `\\${name}` }];
  }

  /** The name of a function that has none of its own; limits of some stand below it. */
  #name(command: string): readonly Piece[] {
    const word: Piece = { kind: 'text', text: this.#words(), look: 'upright' };
    this.#skip();
    // Only these two commands put a subscript below. For `\mathrm` it stays unread, and
    // `#scripted` sets it at the side.
    const isBelow = /^(?:mathop|operatorname\*)$/.test(command) && this.#takes('_');
    return isBelow ? [limited('limLow', [word], this.#argument())] : [word];
  }

  #fraction(type: string | undefined): Piece {
    const above = this.#argument();
    return structure(
      'f',
      [
        ['num', above],
        ['den', this.#argument()],
      ],
      type ? { type } : undefined,
    );
  }

  #root(): Piece {
    this.#skip();
    // Without a closing bracket there is no degree, and the opening one is read as the radicand.
    // The `deg` part is there in either case; where it has no content, `degHide` hides it.
    const end = this.#text[this.#at] === '[' ? this.#text.indexOf(']', this.#at) : -1;
    const degree = end < 0 ? undefined : new LatexReader(this.#text.slice(this.#at + 1, end)).all();
    if (degree) this.#at = end + 1;
    return structure(
      'rad',
      [
        ['deg', degree ?? []],
        ['e', this.#argument()],
      ],
      degree ? undefined : { degHide: '1' },
    );
  }

  /** The sign behind `\left` or `\right`; a point stands for none. */
  #fence(): string {
    this.#skip();
    if (this.#text[this.#at] !== '\\') {
      const sign = this.#character();
      return sign === '.' ? '' : sign;
    }
    // A sign such as `\{` or `\langle` is a command of its own, and its text is the fence.
    const [piece] = this.#command();
    return piece?.kind === 'text' ? piece.text : '';
  }

  #left(): Piece {
    const open = this.#fence();
    const parts: (readonly Piece[])[] = [];
    for (;;) {
      // Stops at `\right`, but also at a closing brace or the end of the text, where no closing
      // sign is read.
      parts.push(this.#sequence());
      // Cells and lines mean nothing here.
      if (!this.#takes('&') && !this.#takes('\\\\')) break;
    }
    const close = this.#takes('\\right') ? this.#fence() : '';
    return fenced(open, close, parts.flat());
  }

  #environment(): Piece {
    const name = this.#words();
    if (bare.test(name)) {
      const content = this.#sequence();
      if (this.#takes('\\end')) this.#words();
      return { kind: 'group', content };
    }
    if (name === 'array') {
      this.#skip();
      // The column layout, as in `{cc}`, would otherwise become content of the first cell.
      if (this.#text[this.#at] === '{') this.#words();
    }
    const rows: (readonly Piece[])[][] = [[]];
    // Each pass adds a cell to the last row: `a&b\\c` gives a row of a and b, then one of c.
    // Anything else than a cell sign or a line break ends the environment, even where `\end` is
    // missing.
    while (this.#at < this.#text.length) {
      rows.at(-1)!.push(this.#sequence());
      if (this.#takes('&')) continue;
      if (this.#takes('\\\\')) rows.push([]);
      else break;
    }
    if (this.#takes('\\end')) this.#words();
    // A line break behind the last row begins none.
    if (rows.length > 1 && rows.at(-1)!.every(cell => cell.length === 0)) rows.pop();
    if (equationLists.test(name)) {
      const list = structure(
        'eqArr',
        rows.map(row => [
          'e',
          row.flatMap((cell, at) => [...(at > 0 ? [{ kind: 'text', text: '&' } as const] : []), ...cell]),
        ]),
      );
      return name.startsWith('cases') ? fenced('{', '', [list]) : list;
    }
    // A matrix has rows in place of parts; `writtenPieces` writes the rows when they are given.
    const matrix: Piece = { ...structure('m', []), rows };
    // The name is typed text, so only the table's own keys count, not what objects inherit.
    const around = Object.hasOwn(matrices, name) ? matrices[name] : undefined;
    return around ? fenced(around[0], around[1], [matrix]) : matrix;
  }

  /**
   * Called with the sign already taken. In `\sum_{i=1}^n i+1` the scripts are read first, then the
   * term i, and +1 is left for the sequence around it.
   */
  #operator(sign: string): Piece {
    this.#skip();
    const [isAround, isBeside] = ['\\limits', '\\nolimits'].map(command => this.#takes(command));
    // An explicit command decides. Without one, integrals leave the place of their bounds open,
    // and other signs put them below and above.
    const location = isAround ? 'undOvr' : isBeside ? 'subSup' : isIntegral(sign) ? undefined : 'undOvr';
    const { sub, sup } = this.#scripts();
    const { kind, ...rest } = structure(
      'nary',
      [
        ['sub', sub ?? []],
        ['sup', sup ?? []],
        ['e', this.#isAtEnd() ? [] : this.#sequence(true)],
      ],
      {
        chr: sign,
        ...(location && { limLoc: location }),
        grow: '1',
        ...(!sub && { subHide: '1' }),
        ...(!sup && { supHide: '1' }),
      },
    );
    return { kind, ...rest };
  }

  #function(name: string): Piece {
    const word: Piece = { kind: 'text', text: name, look: 'upright' };
    const { sub, sup } = this.#scripts();
    const parts = [
      ['e', [word]],
      ...(sub ? [['sub', sub] as const] : []),
      ...(sup ? [['sup', sup] as const] : []),
    ] as StructurePiece['parts'];
    // A lone subscript can stand below the name; together with a superscript both go to the side.
    const isBelow = sub && !sup && hasLimitBelow(name);
    const named = isBelow
      ? structure('limLow', [
          ['e', [word]],
          ['lim', sub],
        ])
      : sub || sup
        ? structure(`s${sub ? 'Sub' : ''}${sup ? 'Sup' : ''}`, parts)
        : word;
    // The argument is one atom with its scripts: `\sin^2 x^3+1` applies to x^3, the first exponent
    // belonging to the name. If a sign such as + or ) follows directly, the argument stays empty.
    const isApplied = !this.#isAtEnd() && !endsTerm.test(this.#text[this.#at]!);
    return structure('func', [
      ['fName', [named]],
      ['e', isApplied ? this.#scripted() : []],
    ]);
  }
}

/**
 * Ordinary parentheses get no properties, and `inBrackets` relies on that to tell brackets it may
 * remove from those that have to stay.
 */
const fenced = (open: string, close: string, content: readonly Piece[]): Piece =>
  structure(
    'd',
    [['e', content]],
    open === '(' && close === ')' ? undefined : { begChr: open, endChr: close },
  );

const limited = (name: 'limLow' | 'limUpp', base: readonly Piece[], limit: readonly Piece[]): Piece =>
  structure(name, [
    ['e', base],
    ['lim', limit],
  ]);

const blank: Piece = { kind: 'text', text: ' ' };

/**
 * Goes into groups, but structures keep their letters as they are. The text is split by code
 * points, so a letter of two units reaches `mathLetter` whole.
 */
function bold(piece: Piece, style: 'b' | 'bi'): Piece {
  if (piece.kind === 'group') return { ...piece, content: piece.content.map(each => bold(each, style)) };
  if (piece.kind !== 'text') return piece;
  return { ...piece, text: Array.from(piece.text, letter => mathLetter(letter, style)).join('') };
}
