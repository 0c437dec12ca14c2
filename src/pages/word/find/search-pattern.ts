// What a search looks for: plain text with codes such as `^p`, or a pattern with wildcards.
import type { FindQuery } from '#pages/shared/find/find-state.ts';
import { withCurvedQuotes } from '#types/typed-signs.ts';

export interface WordQuery extends FindQuery {
  /** `?`, `*`, `[a-z]`, `@`, `{2,3}`, `<` and `>` have a meaning of their own. */
  readonly wildcards: boolean;
}

/** As a searched text writes what isn't a letter: a paragraph's end and the kinds of objects. */
export const paragraphEnd = '\r';
export const marks = {
  picture: '\u0001',
  footnote: '\u0002',
  endnote: '\u0003',
  pageBreak: '\f',
  columnBreak: '\u000E',
};

/** Whether a part of a searched text holds more than text and breaks. */
export const objectSigns = new RegExp(`[${marks.picture}${marks.footnote}${marks.endnote}\uFFFC]`);

const wordCharacter = '[\\p{L}\\p{N}_]';
const escaped = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');

/** What the codes stand for in a search. */
const searched: Readonly<Record<string, string>> = {
  p: paragraphEnd,
  l: '\\n',
  t: '\\t',
  s: '\u00A0',
  '~': '\u2011',
  '-': '\u00AD',
  '+': '—',
  '=': '–',
  '^': '\\^',
  g: marks.picture,
  f: marks.footnote,
  e: marks.endnote,
  m: marks.pageBreak,
  n: marks.columnBreak,
  w: '[^\\S\\r\\n]+',
  '?': '[^\\r]',
  '#': '\\p{Nd}',
  $: '\\p{L}',
};

/** Finds every match; nothing for a text that isn't a pattern yet, such as `[a-`. */
export function searchPattern({ text, matchCase, wholeWords, wildcards }: WordQuery): RegExp | undefined {
  if (text === '') return undefined;
  const source = wildcards ? wildcardSource(text) : plainSource(text);
  const [before, behind] = [text[0]!, text.at(-1)!].map(each => new RegExp(wordCharacter, 'u').test(each));
  const isWhole = wholeWords && !wildcards;
  const whole = `${isWhole && before ? `(?<!${wordCharacter})` : ''}(?:${source})${isWhole && behind ? `(?!${wordCharacter})` : ''}`;
  try {
    return new RegExp(whole, matchCase || wildcards ? 'gu' : 'giu');
  } catch {
    return undefined;
  }
}

const code = /\^(?:u(\d+)|(\d{2,4})|([\s\S]))/gu;

function plainSource(text: string): string {
  let source = '';
  let last = 0;
  for (const match of text.matchAll(code)) {
    source += typedSource(text.slice(last, match.index)) + (codeSource(match) ?? escaped(match[0]));
    last = match.index + match[0].length;
  }
  return source + typedSource(text.slice(last));
}

/** A hyphen may be one that no line ends behind, as in the numbers of captions. */
const typedSource = (text: string): string => withCurvedQuotes(escaped(text)).replaceAll('-', '[-\u2011]');

function codeSource([, unicode, ansi, letter]: RegExpExecArray): string | undefined {
  const number = unicode ?? ansi;
  if (number !== undefined) return escaped(String.fromCodePoint(Math.min(Number(number), 0x10ffff)));
  return searched[letter!.toLowerCase()];
}

function wildcardSource(text: string): string {
  let source = '';
  for (let at = 0; at < text.length; at++) {
    const sign = text[at]!;
    if (sign === '[') {
      const end = text.indexOf(']', at + 2);
      // Still being typed: no pattern at all.
      if (end < 0) return '[';
      const inside = text.slice(at + 1, end);
      const isNot = inside.startsWith('!');
      source += `[${isNot ? '^\\r' : ''}${inside.slice(isNot ? 1 : 0).replace(/[\\[\]^&|~]/g, '\\$&')}]`;
      at = end;
    } else if (sign === '{') {
      const counted = /^\{\d+(?:,\d*)?\}/.exec(text.slice(at))?.[0];
      source += counted ?? '\\{';
      at += (counted?.length ?? 1) - 1;
    } else if (sign === '\\') source += escaped(text[++at] ?? '\\');
    else if (sign === '^') {
      const match = new RegExp(code.source, 'uy');
      match.lastIndex = at;
      const found = match.exec(text);
      source += (found && codeSource(found)) ?? '\\^';
      at += (found?.[0].length ?? 1) - 1;
    } else source += wildcards[sign] ?? escaped(sign);
  }
  return source;
}

const wildcards: Readonly<Record<string, string>> = {
  '?': '[^\\r]',
  '*': '[^\\r]*?',
  '@': '+?',
  '(': '(',
  ')': ')',
  '<': `(?<!${wordCharacter})(?=${wordCharacter})`,
  '>': `(?<=${wordCharacter})(?!${wordCharacter})`,
};

const replaced: Readonly<Record<string, string>> = {
  p: '\n',
  l: '\v',
  t: '\t',
  s: '\u00A0',
  '~': '\u2011',
  '-': '\u00AD',
  '+': '—',
  '=': '–',
  '^': '^',
};

/** The first code in a replacement that stands for nothing there. */
export const unknownCode = (text: string): string | undefined =>
  Array.from(text.matchAll(code)).find(
    ([, unicode, ansi, letter]) =>
      (unicode ?? ansi) === undefined && letter !== '&' && replaced[letter!.toLowerCase()] === undefined,
  )?.[0];

/** What takes the place of a match: U+000A begins a paragraph, U+000B a line. `found` is the match with its groups. */
export function replacementOf(
  text: string,
  found: readonly (string | undefined)[],
  hasWildcards: boolean,
): string {
  const own = (part: string | undefined) =>
    (part ?? '').replaceAll('\n', '\v').replaceAll(paragraphEnd, '\n');
  return text.replace(/\^(?:u(\d+)|(\d{2,4})|([\s\S]))|\\(\d)/gu, (all, unicode, ansi, letter, group) => {
    if (group !== undefined) return hasWildcards ? own(found[Number(group)]) : all;
    if (unicode ?? ansi) return String.fromCodePoint(Math.min(Number(unicode ?? ansi), 0x10ffff));
    return letter === '&' ? own(found[0]) : (replaced[letter.toLowerCase()] ?? all);
  });
}

/** What a replacement puts before and behind the match, where it says that this stays. */
export function aroundMatch(
  text: string,
  found: readonly (string | undefined)[],
  hasWildcards: boolean,
): readonly [before: string, behind: string] | undefined {
  const kept = Array.from(text.matchAll(code)).find(([, , , letter]) => letter === '&');
  if (!kept) return undefined;
  const part = (typed: string) => replacementOf(typed, found, hasWildcards);
  return [part(text.slice(0, kept.index)), part(text.slice(kept.index + kept[0].length))];
}
