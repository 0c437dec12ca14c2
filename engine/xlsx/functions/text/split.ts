// TEXTBEFORE, TEXTAFTER and TEXTSPLIT: texts cut at delimiters.
import { type Arr, asArray, type FormulaValue, type Scalar, scalarOf } from '#xlsx/formula/values/arr.ts';
import { toText } from '#xlsx/formula/values/coercion.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { boolean, has, int, text } from '#xlsx/functions/arguments.ts';
import { fromRows, mostResultCells } from '#xlsx/functions/arrays/lines.ts';
import type { FunctionArgument, FunctionTable } from '#xlsx/functions/contract.ts';

type Args = readonly FunctionArgument[];

/** A place in a text, from one character up to another. */
type Span = readonly [start: number, end: number];

/**
 * An argument left out gives an empty list, which textSplit reads as no cut in that direction.
 */
const delimitersOf = (args: Args, index: number): string[] =>
  has(args, index) ? asArray(args[index].value).data.map(value => toText(value)) : [];

/** Whether the case of letters doesn't count. */
function anyCase(args: Args, index: number): boolean {
  const mode = int(args, index, 0);
  if (mode !== 0 && mode !== 1) throw ERR.value;
  return mode === 1;
}

/** Letters in small, each character on its own so that places stay. */
const folded = (characters: readonly string[], fold: boolean): readonly string[] =>
  fold ? characters.map(character => character.toLowerCase()) : characters;

/** Where the delimiters stand, the longest one at each place; an empty delimiter stands everywhere. */
function findMatches(characters: readonly string[], delimiters: readonly string[], fold: boolean): Span[] {
  // Longer delimiters are tried first, so of "a" and "ab" the second wins where both fit. Empty
  // ones are dropped as soon as another is there.
  const wanted = delimiters
    .filter(delimiter => delimiter !== '')
    .map(delimiter => folded([...delimiter], fold))
    .sort((one, other) => other.length - one.length);
  // With nothing but empty delimiters, matches without width stand before each character and at
  // the end: "abc" has the four places 0 to 3.
  if (wanted.length === 0) return Array.from({ length: characters.length + 1 }, (_, at) => [at, at]);
  const within = folded(characters, fold);
  const found: Span[] = [];
  // The search goes on behind a match, so matches never overlap: "aa" is found once in "aaa", at 0
  // to 2.
  for (let at = 0; at < within.length; ) {
    const match = wanted.find(delimiter =>
      delimiter.every((character, index) => character === within[at + index]),
    );
    if (match) found.push([at, at + match.length]);
    at += match?.length ?? 1;
  }
  return found;
}

function textBeforeAfter(args: Args, before: boolean): FormulaValue {
  // The text is spread into whole characters, so an emoji isn't cut in half and all places count
  // characters.
  const characters = [...text(args, 0)];
  const number = int(args, 2, 1);
  const fold = anyCase(args, 3);
  // Instance 0 names no match, and a number beyond the count of characters is #VALUE! rather than
  // #N/A. An empty text still allows 1 and -1.
  if (number === 0 || Math.abs(number) > Math.max(characters.length, 1)) throw ERR.value;
  const matches = findMatches(characters, delimitersOf(args, 1), fold);
  // With match_end, the end of the text counts as one more delimiter, or its start when counting
  // from behind. It isn't added where a match already begins there, as an empty delimiter would
  // have it.
  if (boolean(args, 4, false)) {
    const { length } = characters;
    if (number > 0 && matches.at(-1)?.[0] !== length) matches.push([length, length]);
    if (number < 0 && matches[0]?.[0] !== 0) matches.unshift([0, 0]);
  }
  // Positive instances count from 1 and negative ones from the end, which `at` takes as they are.
  const match = number > 0 ? matches[number - 1] : matches.at(number);
  if (match) return (before ? characters.slice(0, match[0]) : characters.slice(match[1])).join('');
  if (!has(args, 5)) throw ERR.na;
  return scalarOf(args[5].value);
}

function piecesOf(value: string, delimiters: readonly string[], fold: boolean): string[] {
  // This holds for an empty list too, so a text without row delimiters stays one row. Without this
  // check findMatches would cut between all characters.
  if (delimiters.every(delimiter => delimiter === '')) return [value];
  const characters = [...value];
  let from = 0;
  // The matches come in order and `from` moves along with them; the piece behind the last match is
  // added afterwards. "a,,b" gives a, an empty piece and b.
  const pieces = findMatches(characters, delimiters, fold).map(([start, end]) => {
    const piece = characters.slice(from, start).join('');
    from = end;
    return piece;
  });
  return [...pieces, characters.slice(from).join('')];
}

function textSplit(args: Args): Arr {
  const [columns, rows] = [delimitersOf(args, 1), delimitersOf(args, 2)];
  // At least one delimiter in either direction must have characters, or there is nothing to split
  // at.
  if ([...columns, ...rows].every(delimiter => delimiter === '')) throw ERR.value;
  const fold = anyCase(args, 4);
  const skipsEmpty = boolean(args, 3, false);
  const kept = (pieces: string[]) => (skipsEmpty ? pieces.filter(piece => piece !== '') : pieces);
  const pad: Scalar = has(args, 5) ? scalarOf(args[5].value) : ERR.na;
  // Rows are cut first and then each into columns. Ignoring empties works on both levels, and a
  // row left without pieces disappears.
  const lines = kept(piecesOf(text(args, 0), rows, fold))
    .map(row => kept(piecesOf(row, columns, fold)))
    .filter(line => line.length > 0);
  // The size is checked with the widest line, because shorter ones are filled up to it: "a,b;c"
  // makes 2 by 2 cells, with the pad behind c.
  if (lines.length * Math.max(0, ...lines.map(line => line.length)) > mostResultCells) throw ERR.num;
  return fromRows(lines, pad);
}

/**
 * The delimiter is the one argument not marked as scalar, since delimitersOf reads a whole array
 * of them.
 */
const beside = { scalar: [true, false, true, true, true, true] };

export const splitFunctions: FunctionTable = {
  TEXTBEFORE: {
    args: 'text, delimiter, [instance_num], [match_mode], [match_end], [if_not_found]',
    purpose: 'The text before a delimiter',
    family: 'text',
    german: 'TEXTVOR',
    stored: '_xlfn.',
    body: { ...beside, run: args => textBeforeAfter(args, true) },
  },
  TEXTAFTER: {
    args: 'text, delimiter, [instance_num], [match_mode], [match_end], [if_not_found]',
    purpose: 'The text behind a delimiter',
    family: 'text',
    german: 'TEXTNACH',
    stored: '_xlfn.',
    body: { ...beside, run: args => textBeforeAfter(args, false) },
  },
  TEXTSPLIT: {
    args: 'text, col_delimiter, [row_delimiter], [ignore_empty], [match_mode], [pad_with]',
    purpose: 'A text split into rows and columns',
    family: 'text',
    german: 'TEXTTEILEN',
    stored: '_xlfn.',
    givesArray: true,
    body: { scalar: [true, false, false, true, true, true], run: textSplit },
  },
};
