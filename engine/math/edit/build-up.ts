// Builds up what was typed on one line as soon as a blank or an operator follows it.
import { walk } from '#core/lossless/find.ts';
import { type LosslessNode, prefixOf } from '#core/lossless/node.ts';
import { closedBars } from '#math/input/bars.ts';
import { closers, depthAt, type Token } from '#math/input/brackets.ts';
import { type Piece, writtenPieces } from '#math/input/formula.ts';
import { readLatex } from '#math/input/latex-input.ts';
import { hasNumber, readLinear } from '#math/input/linear-input.ts';
import type { MathSyntax } from '#math/input/new-equation.ts';
import { isDecimalSign } from '#math/input/products.ts';
import { isLargeOperator, symbolNamed } from '#math/input/symbols.ts';
import { bareLetter } from '#math/model/alphabets.ts';
import { boldLetters, lettersLike, type MathLetters } from '#math/model/letters.ts';
import { insertNodes, type MathTrack, removeItems } from './change-items.ts';
import {
  areWords,
  argumentsOf,
  isBold,
  isRun,
  itemsOf,
  lettersOf,
  type MathItem,
  runLike,
  shownArguments,
  styleOf,
} from './items.ts';
import { keptLetters } from './kept-letters.ts';

export interface BuildOptions {
  readonly letters: MathLetters;
  readonly track?: MathTrack;
  /** How formulas are typed on one line. */
  readonly syntax?: MathSyntax;
  /** Whether a comma between digits stands before decimals everywhere: else it does so only outside of brackets. */
  readonly decimalComma?: boolean;
}

/** A place in an argument, by its element. */
export interface ContainerPlace {
  readonly container: LosslessNode;
  readonly index: number;
}

const operator = /^[+\-−±∓×÷⋅∗*/=<>≤≥≠≈≡∈⊂→,;)\]}]$/u;
const boundary = /^[+\-−±∓×÷⋅∗*=<>≤≥≠≈≡∈⊂→,;&@ ]$/u;
/** What asks for more behind it. */
const waiting = /[/¦⁄∕^_√∛∜▒┬┴\\\u2061]$/u;
/** What isn't complete with the accent behind it: the T̅ of `a/T̅` may still have a power. */
const goesOnBehindAccent = /^[/¦⁄∕√∛∜▒\u2061]$/u;

export const waitsForMore = (token: Token): boolean => typeof token === 'string' && waiting.test(token);

export const isAccent = (token: Token | undefined): boolean =>
  typeof token === 'string' && /^\p{M}$/u.test(token);

export const buildsUp = (character: string): boolean => character === ' ' || operator.test(character);

const decimalsOf = ({ decimalComma }: Pick<BuildOptions, 'decimalComma'>) =>
  decimalComma ? { decimalComma } : {};

/** Everything that stands in an argument; words that are no formula are one thing. */
const lineOf = (container: LosslessNode): readonly Token[] => joinedWords(itemsOf(container).map(tokenOf));

const joinedWords = (tokens: readonly Token[]): readonly Token[] =>
  tokens.filter((token, at) => typeof token === 'string' || token !== tokens[at - 1]);

/** Builds up all that a text says in an argument and in those within it. */
export function buildUpAll(container: LosslessNode, options: BuildOptions): void {
  for (const { node, at } of itemsOf(container))
    if (at === undefined) for (const argument of argumentsOf(node)) buildUpAll(argument, options);
  const line = lineOf(container);
  const isLatex = options.syntax === 'latex' && line.every(token => typeof token === 'string');
  const pieces = isLatex
    ? readLatex(line.join(''))
    : readLinear(line, { isTyped: true, ...decimalsOf(options) });
  if (line.length === 0 || saysTheSame(pieces, line)) return;
  const items = itemsOf(container);
  const built = structuresOf(pieces, items, container, options.letters);
  removeItems(container, 0, items.length, options.track);
  insertNodes(container, 0, built, options.track);
}

/** What the items of a line are built up to: their letters keep their looks. */
function structuresOf(
  pieces: readonly Piece[],
  items: readonly MathItem[],
  container: LosslessNode,
  usual: MathLetters,
): readonly LosslessNode[] {
  const letters = lettersOfItems(items, usual);
  return writtenPieces(pieces, {
    letters,
    prefix: prefixOf(container),
    keep: keptLetters(items, letters),
  });
}

/** The runs that have letters, also those within structures. */
export function filledRuns(items: readonly MathItem[]): readonly LosslessNode[] {
  const nodes = new Set(items.map(({ node }) => node));
  const runs = [...nodes].flatMap(node => (isRun(node) ? node : walk(node, 'r')));
  return runs.filter(run => lettersOf(run).length > 0);
}

/** Letters like the first of some items, also within structures; bold where all of them are. */
export function lettersOfItems(items: readonly MathItem[], usual: MathLetters): MathLetters {
  const runs = filledRuns(items);
  const letters = runs[0] ? lettersLike(runs[0], usual) : usual;
  const inFormula = runs.filter(run => !areWords(run));
  return inFormula.length > 0 && inFormula.every(isBold) ? boldLetters(letters) : letters;
}

/** What an item is to somebody who reads the line. Words that are no formula stay as they are. */
export function tokenOf({ node, at }: MathItem): Token {
  if (at === undefined) return node;
  return areWords(node) ? node : bareLetter(lettersOf(node)[at]!);
}

/**
 * Called after a blank or an operator came before the place: builds up what stands before that, if it says anything. A blank
 * goes with it. Answers where the caret stands then; nothing where all stays.
 */
export function buildUpBefore(
  container: LosslessNode,
  index: number,
  options: BuildOptions,
): ContainerPlace | undefined {
  const items = itemsOf(container);
  const typed = items[index - 1];
  if (typed?.at === undefined || areWords(typed.node)) return undefined;
  const isBlank = lettersOf(typed.node)[typed.at] === ' ';
  const said = saidBefore(items.slice(0, index - 1).map(tokenOf), tokenOf(typed), options);
  if (!said) return undefined;
  const { from, pieces } = said;
  const { letters, track } = options;
  const built = structuresOf(pieces, items.slice(from, index - 1), container, letters);
  removeItems(container, from, isBlank ? index : index - 1, track);
  const before = itemsOf(container).length;
  insertNodes(container, from, built, track);
  const end = from + itemsOf(container).length - before;
  const empty = isBlank ? built.slice(-1).flatMap(lastEmpty)[0] : undefined;
  return empty ? { container: empty, index: 0 } : { container, index: isBlank ? end : end + 1 };
}

interface Said {
  /** Where the part of the line begins that says it. */
  readonly from: number;
  readonly pieces: readonly Piece[];
}

/** What the end of a line says beyond its letters; nothing where that isn't complete yet. */
function saidBefore(
  tokens: readonly Token[],
  typed: Token,
  { syntax, decimalComma = false }: BuildOptions,
): Said | undefined {
  const isBlank = typed === ' ';
  const isInQuotes = tokens.filter(token => token === '"').length % 2 === 1;
  if (isInQuotes) return undefined;
  const isLatex = syntax === 'latex';
  const from = isLatex
    ? tokens.findLastIndex(token => typeof token !== 'string') + 1
    : beginning(tokens, isBlank, decimalComma);
  const line = joinedWords(tokens.slice(from));
  if (isLatex && !(isBlank && isWholeLatex(line.join('')))) return undefined;
  const [first, last] = [line[0], line.at(-1)];
  // What these belong to isn't there: `(_1^2)A` has its scripts in front.
  if (first === '^' || first === '_') return undefined;
  if (!isBlank && last !== undefined && waitsForMore(last)) return undefined;
  // These brackets belong to it.
  if (typed === ')' && line.includes('⒞')) return undefined;
  const read = (part: readonly Token[]) =>
    readLinear(joinedWords(part), { isTyped: true, isOpen: isBlank, ...decimalsOf({ decimalComma }) });
  const pieces = isLatex ? readLatex(line.join('')) : read(line);
  const goesOn = typed === '/' && pieces.some(gathers);
  if (goesOn || saysTheSame(pieces, line)) return undefined;
  const end = pieces.at(-1);
  if (!isBlank || isLatex || !end || appliesToMore(end) || !isOpenEnded(end)) return { from, pieces };
  // Only what follows tells where `1/sin` ends.
  for (let at = from + 1; at < tokens.length; at++) {
    const [only, ...others] = read(tokens.slice(at));
    if (only && others.length === 0 && appliesToMore(only) && isOpenEnded(only))
      return { from: at, pieces: [only] };
  }
  return { from, pieces };
}

/** Whether a blank there would build something up. */
export function waitsForBlank({ container, index }: ContainerPlace, options: BuildOptions): boolean {
  const before = itemsOf(container).slice(0, index);
  const last = before.at(-1);
  return !(last && areWords(last.node)) && saidBefore(before.map(tokenOf), ' ', options) !== undefined;
}

/** A sum, an integral or a function. */
const appliesToMore = (piece: Piece): boolean =>
  piece.kind === 'structure' && (piece.name === 'nary' || piece.name === 'func');

/** Whether it ends with a sum or function that has nothing yet to apply to. */
function isOpenEnded(piece: Piece): boolean {
  if (piece.kind === 'group') return piece.content.slice(-1).some(isOpenEnded);
  if (piece.kind !== 'structure') return false;
  const last = piece.parts.at(-1)?.[1];
  return last?.length === 0 ? appliesToMore(piece) : last !== undefined && isOpenEnded(last.at(-1)!);
}

/** Sums and limits take in the whole fraction that begins behind them. */
const gathers = (piece: Piece): boolean =>
  piece.kind === 'structure' &&
  (piece.name === 'nary' || (piece.name === 'func' && piece.parts[0]![1].some(isLimit)));

const isLimit = (piece: Piece): boolean => piece.kind === 'structure' && piece.name === 'limLow';

/**
 * Called before a character that ends the name of a sign is typed: puts the sign in the name's place, and what stands before
 * an operator builds up. Answers where the sign ends; nothing where no name ends.
 */
export function spellOut(
  { container, index }: ContainerPlace,
  character: string,
  options: BuildOptions,
): ContainerPlace | undefined {
  if (options.syntax === 'latex' || /[A-Za-z]/.test(character)) return undefined;
  const tokens = itemsOf(container).slice(0, index).map(tokenOf);
  const from = tokens.lastIndexOf('\\');
  const name = from < 0 ? '' : tokens.slice(from + 1).join('');
  const sign = /^[A-Za-z]+$/.test(name) ? symbolNamed(name) : undefined;
  if (sign === undefined) return undefined;
  const like = itemsOf(container)[from]!.node;
  const written = runLike(like, options.letters.stored(sign, styleOf(like)));
  removeItems(container, from, index, options.track);
  insertNodes(container, from, [written], options.track);
  const place = { container, index: from + 1 };
  const builds = operator.test(sign) || closers.includes(sign);
  return (builds ? buildUpBefore(container, from + 1, options) : undefined) ?? place;
}

/** Commands and scripts whose braces, brackets and environments are all closed. */
const isWholeLatex = (text: string): boolean =>
  /[\\^_]/.test(text) &&
  !/[\\^_]$/.test(text) &&
  [
    [/\{/g, /\}/g],
    [/\\begin\b/g, /\\end\b/g],
    [/\\left(?![a-z])/g, /\\right(?![a-z])/g],
  ].every(([open, close]) => text.split(open!).length === text.split(close!).length);

/** Where the line begins that belongs together: behind an operator, or in the innermost open bracket. */
function beginning(tokens: readonly Token[], isBlank: boolean, hasComma: boolean): number {
  const isAccented = isBlank && isAccent(tokens.at(-1));
  const isBoundary = (token: string) =>
    boundary.test(token) || (isAccented && (goesOnBehindAccent.test(token) || isLargeOperator(token)));
  const bars = closedBars(tokens);
  let depth = 0;
  for (let at = tokens.length - 1; at >= 0; at--) {
    const token = tokens[at]!;
    if (typeof token !== 'string') continue;
    if (token === '"') at = tokens.lastIndexOf('"', at - 1);
    else if (bars.has(at)) at = bars.get(at)!;
    else if (/^[)\]}⟩⌉⌋〗┤]$/u.test(token)) depth++;
    else if (/^[([{⟨⌈⌊〖├]$/u.test(token)) {
      if (depth === 0) return at + 1;
      depth--;
    } else if (
      depth === 0 &&
      isBoundary(token) &&
      !isSign(tokens, at) &&
      !isDecimalSign(tokens, at, hasComma || depthAt(tokens, at) === 0)
    )
      // A number belongs to the whole equation.
      return isBlank && hasNumber(tokens) ? 0 : at + 1;
  }
  return 0;
}

/** Behind `^` or `_`, a plus or minus belongs to the number; behind a backslash, the sign stands for itself. */
function isSign(tokens: readonly Token[], at: number): boolean {
  const before = tokens[at - 1];
  return before === '^' || before === '_' || before === '\\';
}

function saysTheSame(pieces: readonly Piece[], line: readonly Token[]): boolean {
  const said = pieces.flatMap((piece): readonly unknown[] =>
    piece.kind === 'text' ? Array.from(piece.text) : piece.kind === 'node' ? [piece.node] : [piece],
  );
  return said.length === line.length && said.every((each, at) => each === line[at]);
}

/** The last argument of a structure, or of the structure at its end, where nothing is in it yet. */
function lastEmpty(node: LosslessNode): readonly LosslessNode[] {
  const last = argumentsOf(node).length > 0 ? shownArguments(node).at(-1) : undefined;
  if (!last) return [];
  const item = itemsOf(last).at(-1);
  if (!item) return [last];
  return item.at === undefined ? lastEmpty(item.node) : [];
}
