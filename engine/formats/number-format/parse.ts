// Reads the code of a number format. A code is read once, however many cells have it.
import { type FormatToken, type SectionTokens, sectionTokens } from './tokens.ts';

export type SectionKind = 'number' | 'date' | 'general' | 'text';

export interface FormatSection extends SectionTokens {
  readonly kind: SectionKind;
}

export interface ParsedFormat {
  /** The whole code means General. */
  readonly general: boolean;
  /** At most four. */
  readonly sections: readonly FormatSection[];
  /** How many of the first sections are for numbers. */
  readonly numberSections: number;
  readonly textSection?: FormatSection;
}

/** Longer codes than this show as General; TEXT refuses them. */
export const longestCode = 4096;
const keptFormats = 2000;
const cache = new Map<string, ParsedFormat>();

/** Never fails: what can't be read is literal text. */
export function parseFormat(code: string): ParsedFormat {
  const known = cache.get(code);
  if (known) return known;
  if (cache.size >= keptFormats) cache.clear();
  const parsed = parse(code);
  cache.set(code, parsed);
  return parsed;
}

function parse(code: string): ParsedFormat {
  const trimmed = code.trim();
  if (trimmed === '' || /^(?:general|checkbox)$/i.test(trimmed) || code.length > longestCode) {
    return { general: true, sections: [], numberSections: 0 };
  }
  const sections = splitSections(trimmed).map((text): FormatSection => {
    const read = sectionTokens(text);
    const kind = kindOf(read.tokens);
    return kind === 'date' ? { ...read, kind, tokens: minutesTold(read.tokens) } : { ...read, kind };
  });
  if (sections.length === 4) return { general: false, sections, numberSections: 3, textSection: sections[3] };
  const last = sections.at(-1)!;
  return last.kind === 'text'
    ? { general: false, sections, numberSections: sections.length - 1, textSection: last }
    : { general: false, sections, numberSections: sections.length };
}

/** Up to four sections; semicolons in quotes and closed brackets, and those taken along by `\`, `_` or `*`, don't cut. */
export function splitSections(code: string): string[] {
  const sections: string[] = [];
  let start = 0;
  let quoted = false;
  for (let at = 0; at < code.length; at++) {
    const character = code[at];
    if (character === '"') quoted = !quoted;
    else if (quoted) continue;
    else if ('\\_*'.includes(character)) at++;
    else if (character === '[') {
      const close = code.indexOf(']', at);
      if (close > 0) at = close;
    } else if (character === ';') {
      sections.push(code.slice(start, at));
      start = at + 1;
      if (sections.length === 4) return sections;
    }
  }
  return [...sections, code.slice(start)];
}

function kindOf(tokens: readonly FormatToken[]): SectionKind {
  const has = (type: FormatToken['type']) => tokens.some(token => token.type === type);
  if (has('text')) return 'text';
  if (has('general')) return 'general';
  return has('date') ? 'date' : 'number';
}

const counters = { hour: 'elapsedHour', minute: 'elapsedMinute', second: 'elapsedSecond' } as const;

/** An "m" behind hours or beside seconds means minutes; beside "[h]", every "h" counts hours on. */
function minutesTold(tokens: readonly FormatToken[]): FormatToken[] {
  const dates = tokens.filter(token => token.type === 'date' && token.part !== 'half');
  const counted = new Set(dates.map(token => (token.type === 'date' ? token.part : undefined)));
  const part = (own: keyof typeof counters) => (counted.has(counters[own]) ? counters[own] : own);
  const before = (token: FormatToken | undefined) =>
    token?.type === 'date' && ['hour', 'elapsedHour', 'second', 'elapsedSecond'].includes(token.part);
  const after = (token: FormatToken | undefined) =>
    token?.type === 'date' && ['second', 'elapsedSecond'].includes(token.part);
  return tokens.map(token => {
    if (token.type !== 'date') return token;
    if (token.part === 'hour' || token.part === 'second') return { ...token, part: part(token.part) };
    if (token.part !== 'month' || token.width > 2) return token;
    const index = dates.indexOf(token);
    const isMinute = before(dates[index - 1]) || after(dates[index + 1]);
    return isMinute ? { ...token, part: part('minute') } : token;
  });
}
