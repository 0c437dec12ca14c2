// Old formulas, which are stored as tokens in reverse order of reading, as the texts that new workbooks hold.
import { f64, stretch, u8, u16, u32 } from '#legacy/shared/bytes.ts';
import { shortText } from '#legacy/workbook/records/texts.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import { arrayConstant, biffError, formulaNumber, formulaString } from './constants.ts';
import { type FormulaContext, type KnownName, type RelativeBase, UnsupportedFormula } from './context.ts';
import { namedFunction, newFunctionName, oldFunctions } from './function-table.ts';
import { areaText, cellPart, cellText, sheetPrefix } from './references.ts';

/**
 * The formula without its equals sign. `rgcb` holds what doesn't fit into tokens. `relative` is given for formulas whose
 * references count from a cell. Fails with `UnsupportedFormula` on what new workbooks can't say.
 */
export function formulaText(
  rgce: Uint8Array,
  rgcb: Uint8Array,
  context: FormulaContext,
  relative?: RelativeBase,
): string {
  // Each formula gets a reader of its own, because the reader's positions and stack are never set
  // back.
  return new FormulaReader(rgce, rgcb, context, relative).text();
}

/**
 * Keyed by token number. No sign may be an empty text, since #token tests the entry for truth. The
 * space at 15 is the sign for the intersection of two references.
 */
const binary: Readonly<Record<number, string>> = {
  3: '+',
  4: '-',
  5: '*',
  6: '/',
  7: '^',
  8: '&',
  9: '<',
  10: '<=',
  11: '=',
  12: '>=',
  13: '>',
  14: '<>',
  15: ' ',
  16: ',',
  17: ':',
};

/**
 * In characters of the text on top of the stack; a text of exactly this length still passes.
 */
const longest = 65_536;

/**
 * Works with a stack of texts: an operand pushes its text, an operator takes its operands off and
 * pushes them joined, so one text must be left at the end. Two positions move separately, one
 * through the tokens and one through the side data, which array constants and kept areas use up in
 * the order of their tokens. Parentheses come from tokens of their own and are not worked out from
 * precedence.
 */
class FormulaReader {
  readonly #rgce: Uint8Array;
  readonly #rgcb: Uint8Array;
  readonly #context: FormulaContext;
  readonly #relative: RelativeBase | undefined;
  readonly #stack: string[] = [];
  /**
   * The next byte to read in the tokens. Each token has to move it past all its data, also data
   * that isn't used, or the rest would be taken for tokens.
   */
  #at = 0;
  /**
   * The next unread byte of the side data.
   */
  #extraAt = 0;

  constructor(
    rgce: Uint8Array,
    rgcb: Uint8Array,
    context: FormulaContext,
    relative: RelativeBase | undefined,
  ) {
    this.#rgce = rgce;
    this.#rgcb = rgcb;
    this.#context = context;
    this.#relative = relative;
  }

  text(): string {
    while (this.#at < this.#rgce.length) {
      this.#token();
      // Checked after each token, since joined texts are joined again and could grow out of
      // proportion. A token pushes at most one text, so looking at the top is enough.
      if ((this.#stack.at(-1)?.length ?? 0) > longest) throw new UnsupportedFormula('a formula too long');
    }
    const [text, ...more] = this.#stack;
    // Reached by a formula without tokens, which leaves nothing, and by one that leaves operands
    // over.
    if (text === undefined || more.length > 0) throw new UnsupportedFormula('a damaged formula');
    return text;
  }

  #token(): void {
    // The class is folded away, so 0x44 and 0x64 both become 0x24. Codes below 0x20 have no class
    // and stay as they are.
    const code = u8(this.#rgce, this.#at++);
    // Operands come in three classes that only matter to the calculation.
    const token = code >= 0x20 ? (code & 0x1f) | 0x20 : code;
    const operator = binary[token];
    if (operator) {
      // The right operand was pushed last and comes off first. The other way round, 5-3 would read
      // 3-5.
      const right = this.#pop();
      this.#stack.push(this.#pop() + operator + right);
    } else if (token < 0x20) this.#plainToken(token);
    else this.#operand(token);
  }

  #plainToken(token: number): void {
    switch (token) {
      case 0x12:
        this.#stack.push(`+${this.#pop()}`);
        return;
      case 0x13:
        this.#stack.push(`-${this.#pop()}`);
        return;
      case 0x14:
        this.#stack.push(`${this.#pop()}%`);
        return;
      case 0x15:
        this.#stack.push(`(${this.#pop()})`);
        return;
      case 0x16:
        // An argument that was left out still needs its place on the stack, or the counts of
        // arguments would be wrong: SUM(A:C,) takes off two texts, the second of them empty.
        this.#stack.push('');
        return;
      case 0x17: {
        // How many bytes the text takes is known only after it is read, so the position is set to
        // the end that shortText tells.
        const { text, end } = shortText(this.#rgce, this.#at);
        this.#stack.push(formulaString(text));
        this.#at = end;
        return;
      }
      case 0x19:
        this.#attribute();
        return;
      case 0x1c:
        this.#stack.push(biffError(this.#byte()));
        return;
      case 0x1d:
        this.#stack.push(this.#byte() ? 'TRUE' : 'FALSE');
        return;
      case 0x1e:
        this.#stack.push(String(this.#word()));
        return;
      case 0x1f:
        this.#stack.push(formulaNumber(f64(this.#take(8), 0)));
        return;
      default:
        throw new UnsupportedFormula(`token ${token}`);
    }
  }

  /** Hints for the calculation and blanks between signs, but also the short form of a sum. */
  #attribute(): void {
    // The kind is a set of bits. The word behind it is taken for every kind, also for those that
    // push nothing.
    const kind = this.#byte();
    const value = this.#word();
    // Here the word tells of a table of two-byte entries with one more entry than its value: 2
    // skips 6 bytes.
    if (kind & 0x04) this.#take((value + 1) * 2);
    else if (kind & 0x10) this.#stack.push(`SUM(${this.#pop()})`);
  }

  #operand(token: number): void {
    const relative = this.#relative;
    switch (token) {
      case 0x20: {
        // The values stand in the side data, not in these seven bytes. #extraAt then moves to
        // their end, so that a second array constant reads its own values.
        this.#take(7);
        const { text, end } = arrayConstant(this.#rgcb, this.#extraAt);
        this.#stack.push(text);
        this.#extraAt = end;
        return;
      }
      case 0x21: {
        // This token doesn't tell how many arguments there are, so the table must. A function
        // without a count there is refused, as is an unknown one.
        const { name, count } = oldFunctions.get(this.#word()) ?? {};
        if (name === undefined || count === undefined) throw new UnsupportedFormula('a function');
        this.#call(name, count);
        return;
      }
      case 0x22:
        // The count is read before the function's number, and the top bit of each is dropped: a
        // count byte of 0x82 means 2 arguments.
        this.#callCounted(this.#byte() & 0x7f, this.#word() & 0x7fff);
        return;
      case 0x23:
        this.#stack.push(this.#nameFromHere(u32(this.#take(4), 0)));
        return;
      case 0x24:
        this.#stack.push(this.#cell(undefined));
        return;
      case 0x25:
        this.#stack.push(areaText(this.#take(8), 0));
        return;
      // What was calculated of a reference once; the reference itself follows.
      case 0x26:
        // Pushes nothing, but the areas kept in the side data must be passed over, or the next
        // array constant would start reading in them.
        this.#take(6);
        this.#skipKeptAreas();
        return;
      case 0x27:
      case 0x28:
        this.#take(6);
        return;
      case 0x29:
        this.#take(2);
        return;
      case 0x2a:
        this.#take(4);
        this.#stack.push('#REF!');
        return;
      case 0x2b:
        this.#take(8);
        this.#stack.push('#REF!');
        return;
      case 0x2c:
        this.#stack.push(this.#cell(relative));
        return;
      case 0x2d:
        this.#stack.push(areaText(this.#take(8), 0, relative));
        return;
      case 0x39:
        this.#stack.push(this.#otherName());
        return;
      case 0x3a:
        this.#stack.push(this.#prefix() + this.#cell(relative));
        return;
      case 0x3b:
        this.#stack.push(this.#prefix() + areaText(this.#take(8), 0, relative));
        return;
      case 0x3c:
      case 0x3d: {
        // The prefix is read first because its two bytes stand before the skipped ones. One that
        // is #REF! already gets no second #REF!, while Jan! becomes Jan!#REF!.
        const prefix = this.#prefix();
        this.#take(token === 0x3c ? 4 : 8);
        this.#stack.push(prefix === '#REF!' ? prefix : `${prefix}#REF!`);
        return;
      }
      default:
        throw new UnsupportedFormula(`token ${token}`);
    }
  }

  #callCounted(count: number, number: number): void {
    // The function's name was pushed before its arguments and is counted with them, so
    // EOMONTH(1,2) arrives with a count of 3.
    if (number === namedFunction) {
      const parts = this.#popMany(count);
      const name = parts.shift();
      // Compares the name as it came off the stack, before newFunctionName can change it.
      if (this.#context.names.some(known => known.isMacro && known.name === name))
        this.#context.callsMacro?.();
      // An empty text is refused as well, such as the one that a left-out argument pushes.
      if (!name) throw new UnsupportedFormula('a function without a name');
      this.#stack.push(`${newFunctionName(name)}(${parts.join(',')})`);
      return;
    }
    const known = oldFunctions.get(number);
    if (!known) throw new UnsupportedFormula(`function ${number}`);
    this.#call(known.name, count);
  }

  #call(name: string, count: number): void {
    this.#stack.push(`${name}(${this.#popMany(count).join(',')})`);
  }

  #definedName(index: number): KnownName {
    // Names count from 1, so 0 finds nothing and is refused like a number past the end.
    const name = this.#context.names[index - 1];
    if (name === undefined) throw new UnsupportedFormula('a name that is gone');
    return name;
  }

  /** Other sheets have to say whose name they mean. */
  #nameFromHere(index: number): string {
    const { name, sheet } = this.#definedName(index);
    // On sheet 0 a name that belongs to sheet 3, "Q1 data", reads 'Q1 data'!Local. On sheet 3
    // itself, and for names without a sheet, the plain name is enough.
    const owner =
      sheet === undefined || sheet === this.#context.sheet ? undefined : this.#context.sheetNames[sheet];
    return owner === undefined ? name : `${sheetPrefixText(owner)}!${name}`;
  }

  /** A name of another workbook or an add-in, or of one sheet of this workbook. */
  #otherName(): string {
    const ixti = this.#word();
    // All four bytes are taken, but only the lower two make the number, which counts from 1.
    const index = u32(this.#take(4), 0) & 0xffff;
    const span = this.#context.xtis[ixti];
    const book = span && this.#context.supBooks[span.supBook];
    if (book?.kind === 'self') {
      // The prefix is empty when the span stands for the whole workbook. The name is then written
      // as if this sheet had used it directly.
      const prefix = sheetPrefix(ixti, this.#context);
      return prefix ? prefix + this.#definedName(index).name : this.#nameFromHere(index);
    }
    const name = book?.names[index - 1];
    if (!book || !name) throw new UnsupportedFormula('external reference');
    if (book.kind === 'addIn') return name.name;
    if (book.kind !== 'book') throw new UnsupportedFormula('external reference');
    const sheet = name.sheet === undefined ? undefined : book.sheets?.[name.sheet];
    // A name of the whole linked book reads like [1]!Rate, and one of a single sheet like '[1]Q1
    // data'!Rate.
    return sheet === undefined ? `[${book.link}]!${name.name}` : `'[${book.link}]${sheet}'!${name.name}`;
  }

  #prefix(): string {
    return sheetPrefix(this.#word(), this.#context);
  }

  #cell(relative: RelativeBase | undefined): string {
    const data = this.#take(4);
    return cellText(cellPart(u16(data, 0), u16(data, 2), relative));
  }

  #skipKeptAreas(): void {
    // A count in two bytes, then 8 bytes for each area, so a count of 3 moves on by 26. When no
    // room is left for a count, the position stays.
    if (this.#extraAt + 2 <= this.#rgcb.length) this.#extraAt += 2 + u16(this.#rgcb, this.#extraAt) * 8;
  }

  #take(length: number): Uint8Array {
    const data = stretch(this.#rgce, this.#at, length);
    this.#at += length;
    return data;
  }

  #byte(): number {
    return u8(this.#take(1), 0);
  }

  #word(): number {
    return u16(this.#take(2), 0);
  }

  #pop(): string {
    const text = this.#stack.pop();
    if (text === undefined) throw new UnsupportedFormula('a damaged formula');
    return text;
  }

  #popMany(count: number): string[] {
    // Needed because splice would quietly give back fewer texts than asked for.
    if (count > this.#stack.length) throw new UnsupportedFormula('a damaged formula');
    // splice(-0) would start at 0 and empty the whole stack, so a count of zero is handled apart.
    // The texts keep the order in which they were pushed, which is the order of the arguments.
    return count === 0 ? [] : this.#stack.splice(-count);
  }
}
