// The query with which other programs keep what somebody filtered and sorted of a list of recipients:
// SELECT * FROM `Sheet1$` WHERE ((`City` = 'Bonn') AND (`Last` LIKE 'P%')) ORDER BY `Last` DESC
import { MergeCursor, type Recipients } from './recipients.ts';

/**
 * A condition on one row, which it sees through a lookup by column name alone; so a query is
 * parsed once and its test runs for each row.
 */
type Test = (value: (column: string) => string) => boolean;

/** What follows the name of the source, which is never read as a query; nothing where that name has no end. */
export function afterSource(query: string): string | undefined {
  const head = /^\s*SELECT\s+\*\s+FROM\s+/i.exec(query);
  // Text with another head comes back whole. `SELECT x FROM a` then fails in Clauses, since its
  // first word is neither WHERE nor ORDER.
  if (!head) return query;
  const rest = query.slice(head[0].length);
  const quote = rest[0] ?? '';
  // An empty text is included in any string, so the end of the query has to be asked for
  // separately to count as unquoted.
  if (!"`['".includes(quote) || quote === '') {
    // The blank put in front lets a clause match at the very start, and shifts each index by one:
    // in `a WHERE x = 1` the match is at 2, and the slice starts at 1, with the blank before
    // WHERE.
    const clause = /\s(?:WHERE|ORDER\s+BY)\s/i.exec(` ${rest}`);
    return clause ? rest.slice(Math.max(clause.index - 1, 0)) : '';
  }
  const close = quote === '[' ? ']' : quote;
  for (let at = 1; at < rest.length; at++) {
    if (rest[at] !== close) continue;
    // A doubled quote stands for one inside the name, so both signs are skipped; a bracket can't
    // be doubled and ends the name at once.
    if (close === ']' || rest[at + 1] !== close) return rest.slice(at + 1);
    at++;
  }
  return undefined;
}

/** The rows of a list that a query chooses, in its order; nothing for one that isn't understood or names other columns. */
export function chosenRows(query: string, list: Recipients): readonly number[] | undefined {
  const clauses = afterSource(query);
  const read = clauses === undefined ? undefined : new Clauses(clauses).read();
  if (!read) return undefined;
  const valueAt = (row: number) => (column: string) => new MergeCursor(list, [row]).value(column) ?? '';
  const columns = new MergeCursor(list);
  // A cursor answers undefined just for a column the list lacks, even when there are no rows. Only
  // columns in conditions are checked: an unknown one in ORDER BY reads as empty in every row and
  // so leaves the order as it is.
  if (read.asked.some(column => columns.value(column) === undefined)) return undefined;
  const rows = list.rows.map((_, row) => row).filter(row => !read.test || read.test(valueAt(row)));
  // With `numeric`, 9 comes before 10; with `base`, neither case nor accents matter, so `bonn` and
  // `Bonn` tie and the next column decides. Rows that tie in all columns keep the order of the
  // list.
  const { compare } = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });
  return rows.sort((a, b) => {
    for (const { column, isDown } of read.order) {
      const difference = compare(valueAt(a)(column), valueAt(b)(column));
      if (difference !== 0) return isDown ? -difference : difference;
    }
    return a - b;
  });
}

/**
 * The same once the list was read again, without those of `before` who were left out by hand; `found` tells where its
 * people stand now.
 */
export function chosenAgain(
  query: string,
  before: { readonly list: Recipients; readonly records: readonly number[] },
  now: Recipients,
  found: ReadonlyMap<number, number>,
): readonly number[] | undefined {
  const takesPart = new Set(before.records);
  const leftOut = chosenRows(query, before.list)?.filter(at => !takesPart.has(at));
  // Somebody who isn't found again adds undefined here, which equals no row and so excludes
  // nobody.
  const isLeftOut = new Set(leftOut?.map(at => found.get(at)));
  return leftOut && chosenRows(query, now)?.filter(at => !isLeftOut.has(at));
}

export interface SortColumn {
  readonly column: string;
  readonly isDown: boolean;
}

/** A query for a whole list in the order of a column. */
export function sortQuery(list: string, { column, isDown }: SortColumn): string {
  const quoted = (name: string) => `\`${name.replaceAll('`', '``')}\``;
  return `SELECT * FROM ${quoted(list)} ORDER BY ${quoted(column)} ${isDown ? 'DESC' : 'ASC'}`;
}

/**
 * Sticky, so each piece must start where the last one ended and nothing is skipped unseen. Signs
 * of two characters come before those of one, or `<=` would be cut into `<` and `=`.
 */
const pieces =
  /\s*(?:`((?:[^`]|``)*)`|\[([^\]]*)\]|'((?:[^']|'')*)'|(<>|<=|>=|[=<>(),])|([\p{L}\p{N}_.$-]+))/uy;

interface Piece {
  readonly kind: 'column' | 'text' | 'sign' | 'word';
  readonly text: string;
}

/**
 * Ends the parsing from any depth; `read` turns it into undefined and passes other errors on.
 */
class NotUnderstood extends Error {}

class Clauses {
  readonly #pieces: readonly Piece[];
  #at = 0;
  readonly #asked: string[] = [];

  constructor(text: string) {
    this.#pieces = cut(text);
  }

  /** `asked` are the columns of which `test` wants something. */
  read():
    | { readonly test?: Test; readonly asked: readonly string[]; readonly order: readonly SortColumn[] }
    | undefined {
    try {
      const test = this.#takes('WHERE') ? this.#either() : undefined;
      const order: SortColumn[] = [];
      if (this.#takes('ORDER')) {
        this.#needs('BY');
        do {
          const column = this.#column();
          const isDown = this.#takes('DESC');
          if (!isDown) this.#takes('ASC');
          order.push({ column, isDown });
        } while (this.#takes(','));
      }
      // Pieces left over mean that a part wasn't understood, and then the whole query is refused
      // rather than half obeyed.
      if (this.#at < this.#pieces.length) return undefined;
      return { order, asked: this.#asked, ...(test && { test }) };
    } catch (error) {
      if (error instanceof NotUnderstood) return undefined;
      throw error;
    }
  }

  /**
   * Moves on only when the word matches, so callers can try one after another. Quoted pieces never
   * match: a column written as `Order` in backticks isn't taken for the keyword.
   */
  #takes(word: string): boolean {
    const next = this.#pieces[this.#at];
    const isIt = (next?.kind === 'word' || next?.kind === 'sign') && next.text.toUpperCase() === word;
    if (isIt) this.#at++;
    return isIt;
  }

  #needs(word: string): void {
    if (!this.#takes(word)) throw new NotUnderstood();
  }

  #column(): string {
    const next = this.#pieces[this.#at++];
    if (next?.kind !== 'column' && next?.kind !== 'word') throw new NotUnderstood();
    return next.text;
  }

  /**
   * AND binds closer than OR because each side of an OR is read by `#both`: `a OR b AND c` is `a
   * OR (b AND c)`.
   */
  #either(): Test {
    const tests = [this.#both()];
    while (this.#takes('OR')) tests.push(this.#both());
    return value => tests.some(test => test(value));
  }

  #both(): Test {
    const tests = [this.#single()];
    while (this.#takes('AND')) tests.push(this.#single());
    return value => tests.every(test => test(value));
  }

  #single(): Test {
    // NOT covers just the next comparison or bracket: `NOT a AND b` is `(NOT a) AND b`.
    if (this.#takes('NOT')) return not(this.#single());
    if (!this.#takes('(')) return this.#comparison();
    const inside = this.#either();
    this.#needs(')');
    return inside;
  }

  #comparison(): Test {
    const column = this.#column();
    this.#asked.push(column);
    if (this.#takes('IS')) {
      const isNot = this.#takes('NOT');
      this.#needs('NULL');
      // A list of texts has no NULL, so an empty or blank value counts as one. For an empty value,
      // IS NULL gives true !== false, and IS NOT NULL gives true !== true.
      return value => (value(column).trim() === '') !== isNot;
    }
    if (this.#takes('NOT')) {
      this.#needs('LIKE');
      return not(like(column, this.#text()));
    }
    if (this.#takes('LIKE')) return like(column, this.#text());
    const sign = this.#pieces[this.#at++]?.text ?? '';
    const compared = comparisons[sign];
    if (!compared) throw new NotUnderstood();
    const wanted = this.#text();
    return value => compared(compareTexts(value(column), wanted));
  }

  #text(): string {
    const next = this.#pieces[this.#at++];
    if (next?.kind !== 'text' && next?.kind !== 'word') throw new NotUnderstood();
    return next.text;
  }
}

function cut(text: string): readonly Piece[] {
  const found: Piece[] = [];
  // Leaves out blanks and one semicolon at the end, which would otherwise match no piece.
  const end = text.trimEnd().replace(/;$/, '').length;
  pieces.lastIndex = 0;
  while (pieces.lastIndex < end) {
    const [, quoted, bracketed, string, sign, word] = pieces.exec(text) ?? [];
    if (quoted !== undefined) found.push({ kind: 'column', text: quoted.replaceAll('``', '`') });
    else if (bracketed !== undefined) found.push({ kind: 'column', text: bracketed });
    else if (string !== undefined) found.push({ kind: 'text', text: string.replaceAll("''", "'") });
    else if (sign !== undefined) found.push({ kind: 'sign', text: sign });
    else if (word !== undefined) found.push({ kind: 'word', text: word });
    else return [{ kind: 'sign', text: '?' }];
  }
  return found;
}

const not =
  (test: Test): Test =>
  value =>
    !test(value);

/** `%` stands for any text, `_` for one sign. */
function like(column: string, pattern: string): Test {
  // Signs with a meaning in patterns are escaped first, then the wildcards are put in; the other
  // way round, the new `.*` would be escaped too. `P%` becomes `^P.*$`.
  const escaped = pattern.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
  const whole = new RegExp(`^${escaped.replaceAll('%', '.*').replaceAll('_', '.')}$`, 'isu');
  return value => whole.test(value(column));
}

const comparisons: Readonly<Record<string, (difference: number) => boolean>> = {
  '=': difference => difference === 0,
  '<>': difference => difference !== 0,
  '<': difference => difference < 0,
  '>': difference => difference > 0,
  '<=': difference => difference <= 0,
  '>=': difference => difference >= 0,
};

/** Numbers by their size, texts whatever their case. */
function compareTexts(one: string, other: string): number {
  const [a, b] = [Number(one), Number(other)];
  // Number('') is 0, so blanks are kept out, or an empty age would equal 0. As numbers 9 is below
  // 10; as texts it would be above.
  if (one.trim() !== '' && other.trim() !== '' && !Number.isNaN(a) && !Number.isNaN(b)) return a - b;
  return one.localeCompare(other, undefined, { sensitivity: 'accent' });
}
