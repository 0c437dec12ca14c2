// A formula while it is typed: its references with their colors, the call at the caret, and where a click may name cells.
import type { FormulaReference } from '#xlsx/formula/language/reference.ts';
import { isExternalPrefix, prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { lex } from '#xlsx/formula/language/tokenize.ts';
import { lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';

/** In the order in which a formula's references take them. */
const referenceColors = ['#2F6CB8', '#C2392B', '#7A3FB5', '#1D8048', '#B0267A', '#C06A12', '#12808C'];

export interface ColoredPart {
  readonly text: string;
  readonly color?: string;
}

export interface NamedRange {
  readonly range: Range;
  readonly color: string;
  /** The name of its sheet, where the formula tells one. */
  readonly sheet?: string;
}

/** The text in parts, and the ranges that it names; a text that can't be read yet stays plain. */
export function coloredFormula(text: string): {
  readonly parts: readonly ColoredPart[];
  readonly ranges: readonly NamedRange[];
} {
  if (!text.startsWith('=')) return { parts: [{ text }], ranges: [] };
  const parts: ColoredPart[] = [{ text: '=' }];
  const ranges: NamedRange[] = [];
  const colors = new Map<string, string>();
  for (const { text: part, reference } of readableTokens(text.slice(1))) {
    if (!reference) {
      parts.push({ text: part });
      continue;
    }
    const key = part.replaceAll('$', '').toUpperCase();
    const color = colors.get(key) ?? referenceColors[colors.size % referenceColors.length];
    colors.set(key, color);
    parts.push({ text: part, color });
    // Cells of another workbook aren't on any of the sheets here.
    if (reference.sheet !== undefined && isExternalPrefix(reference.sheet)) continue;
    const sheet = reference.sheet === undefined ? undefined : prefixSheets(reference.sheet)[0];
    ranges.push({ range: rangeOfReference(reference), color, ...(sheet !== undefined && { sheet }) });
  }
  return { parts, ranges };
}

/** The table whose column is being typed at the caret, and what there is of its name; no name means the table around. */
export function columnAtCaret(
  text: string,
  caret: number,
): { readonly table: string; readonly typed: string } | undefined {
  const found =
    /(?:([\p{L}_][\p{L}\p{N}_.]*)|(?<=[=(,;:+*/^&<> -]))\[(?:\[[^[\]]*\][,;:]\s*)*(?:\[?@|@?\[)?([^[\]]*)$/u.exec(
      text.slice(0, caret),
    );
  return found && text.startsWith('=') && !inText(text.slice(0, caret))
    ? { table: found[1] ?? '', typed: found[2] }
    : undefined;
}

interface Part {
  readonly text: string;
  readonly reference?: FormulaReference;
}

/** Half a formula often ends in an open text or bracket: what stands before it is read. */
function readableTokens(formula: string): readonly Part[] {
  for (let end = formula.length; end > 0; ) {
    try {
      const { tokens, references } = lex(formula.slice(0, end));
      const read = tokens.map((token, index): Part => {
        const reference = references[index];
        return { text: token.text, ...(reference && { reference }) };
      });
      const length = read.reduce((sum, part) => sum + part.text.length, 0);
      return [...read, { text: formula.slice(length) }];
    } catch {
      const cut = Math.max(
        formula.lastIndexOf('"', end - 1),
        formula.lastIndexOf("'", end - 1),
        formula.lastIndexOf('[', end - 1),
      );
      end = Math.max(cut, 0);
    }
  }
  return [{ text: formula }];
}

function rangeOfReference({ start, end = start }: FormulaReference): Range {
  const rows = [start.row ?? 1, end.row ?? lastRow];
  const columns = [start.column ?? 1, end.column ?? lastColumn];
  return {
    top: Math.min(...rows),
    bottom: Math.max(...rows),
    left: Math.min(...columns),
    right: Math.max(...columns),
  };
}

/** Whether a reference may stand at the caret: behind an operator, a separator or an opening bracket. */
export function takesReference(text: string, caret: number): boolean {
  if (!/^[=+-]/.test(text)) return false;
  const before = text.slice(0, caret).trimEnd();
  const after = text.slice(caret);
  if (inText(before) || /^[\w$!'"]/.test(after)) return false;
  return /[=+\-*/^&<>(,;:{%]$/.test(before) && before.length > 0;
}

const inText = (text: string) => (text.match(/"/g)?.length ?? 0) % 2 === 1;

export interface CallAtCaret {
  readonly name: string;
  /** Counts from 0. */
  readonly argument: number;
}

/** The innermost call around the caret; `list` stands between arguments. */
export function callAtCaret(text: string, caret: number, list = ','): CallAtCaret | undefined {
  if (!text.startsWith('=')) return undefined;
  const open: { name: string; argument: number }[] = [];
  const pieces = /"(?:[^"]|"")*"?|'(?:[^']|'')*'?|([\p{L}_][\p{L}\p{N}_.]*)?\(|[)]|[,;]|\{[^}]*\}?/gu;
  for (const piece of text.slice(0, caret).matchAll(pieces)) {
    if (piece[0].endsWith('(')) open.push({ name: piece[1]?.toUpperCase() ?? '', argument: 0 });
    else if (piece[0] === ')') open.pop();
    else if (piece[0] === list && open.length > 0) open.at(-1)!.argument++;
  }
  return open.findLast(call => call.name !== '');
}

export interface WrittenCall {
  readonly name: string;
  /** Where it begins, with its name, and where it ends. */
  readonly from: number;
  readonly to: number;
  readonly args: readonly string[];
}

/** All calls of a formula, the outer ones first; one that isn't closed yet reaches to the end. */
export function writtenCalls(text: string, list = ','): readonly WrittenCall[] {
  const calls: (WrittenCall & { to: number; args: string[]; start: number })[] = [];
  const open: (typeof calls)[number][] = [];
  const endArgument = (at: number) => {
    const call = open.at(-1);
    call?.args.push(text.slice(call.start, at).trim());
    if (call) call.start = at + 1;
  };
  const pieces =
    /"(?:[^"]|"")*"?|'(?:[^']|'')*'?|\[[^\]]*\]?|([\p{L}_][\p{L}\p{N}_.]*)?\(|[)]|[,;]|\{[^}]*\}?/gu;
  for (const { 0: piece, 1: name, index } of text.startsWith('=') ? text.matchAll(pieces) : []) {
    if (piece.endsWith('(')) {
      const call = { name: name ?? '', from: index, to: text.length, args: [], start: index + piece.length };
      open.push(call);
      calls.push(call);
    } else if (piece === list) endArgument(index);
    else if (piece === ')') {
      endArgument(index);
      const ended = open.pop();
      if (ended) ended.to = index + 1;
    }
  }
  while (open.length > 0) {
    endArgument(text.length);
    open.pop();
  }
  return calls.flatMap(({ start, ...call }) => (call.name === '' ? [] : [call]));
}

/** The beginning of a name at the caret, for which functions are offered. */
export function wordAtCaret(text: string, caret: number): string | undefined {
  if (!text.startsWith('=') || inText(text.slice(0, caret))) return undefined;
  const word = /(?:^=|[=+\-*/^&<>(,;:{ ])([\p{L}_][\p{L}\p{N}_.]*)$/u.exec(text.slice(0, caret))?.[1];
  return word && !/^[A-Za-z]{1,3}\d+$/.test(word) ? word : undefined;
}

/** From A1 over $A$1, A$1 and $A1 back to A1: the signs that come after those that stand there. */
const nextDollars = {
  none: ['$', '$'],
  both: ['', '$'],
  row: ['$', ''],
  column: ['', ''],
} as const;

const cellPattern = '(\\$?)([A-Za-z]{1,3})(\\$?)(\\d{1,7})';
const referencePattern = new RegExp(`(?<![\\w$.])${cellPattern}(?::${cellPattern})?(?![\\w(.])`, 'g');

/** F4: the reference at the caret, or the range, with its next kind of dollar signs. */
export function turnedReference(
  text: string,
  caret: number,
): { readonly text: string; readonly caret: number } | undefined {
  for (const found of text.matchAll(referencePattern)) {
    const end = found.index + found[0].length;
    if (caret < found.index || caret > end) continue;
    const [, column, letters, row, digits, , endLetters, , endDigits] = found;
    const now = column ? (row ? 'both' : 'column') : row ? 'row' : 'none';
    const [c, r] = nextDollars[now];
    const last = endLetters ? `:${c}${endLetters}${r}${endDigits}` : '';
    const turned = `${c}${letters}${r}${digits}${last}`;
    return {
      text: text.slice(0, found.index) + turned + text.slice(end),
      caret: found.index + turned.length,
    };
  }
  return undefined;
}
