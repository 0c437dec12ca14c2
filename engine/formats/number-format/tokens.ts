// The pieces of one section of a number format's code.

/** The parts that a date or time can show; `elapsed…` count on past a day, an hour or a minute. */
export type DatePart =
  | 'year'
  | 'buddhistYear'
  | 'era'
  | 'month'
  | 'day'
  | 'hour'
  | 'minute'
  | 'second'
  | 'half'
  | 'elapsedHour'
  | 'elapsedMinute'
  | 'elapsedSecond';

export type FormatToken =
  /** A place for one digit: "0", "#" or "?". */
  | { readonly type: 'digit'; readonly text: string }
  | { readonly type: 'point'; readonly text: '.' }
  | { readonly type: 'comma'; readonly text: ',' }
  | { readonly type: 'percent'; readonly text: '%' }
  /** "E+" or "E-", in the case that was written. */
  | { readonly type: 'exponent'; readonly text: string }
  | { readonly type: 'slash'; readonly text: '/' }
  | { readonly type: 'colon'; readonly text: ':' }
  /** A denominator given as a number. */
  | { readonly type: 'denominator'; readonly text: string }
  | { readonly type: 'literal'; readonly text: string }
  /** A space as wide as the character. */
  | { readonly type: 'spacer'; readonly text: string }
  /** The character that fills the rest of the cell. */
  | { readonly type: 'fill'; readonly text: string }
  | { readonly type: 'text'; readonly text: '@' }
  | { readonly type: 'general'; readonly text: string }
  | { readonly type: 'date'; readonly text: string; readonly part: DatePart; readonly width: number };

export interface Condition {
  readonly operator: string;
  readonly value: number;
}

export interface SectionTokens {
  readonly tokens: readonly FormatToken[];
  readonly condition?: Condition;
  /** The language that a bracket asks for, as written: "407", "F800", "de-DE". */
  readonly language?: string;
  /** The color that a bracket names, as written. */
  readonly color?: string;
}

const dateParts: Readonly<Record<string, DatePart>> = {
  y: 'year',
  e: 'year',
  b: 'buddhistYear',
  g: 'era',
  m: 'month',
  d: 'day',
  h: 'hour',
  s: 'second',
};
const elapsed: Readonly<Record<string, DatePart>> = {
  h: 'elapsedHour',
  m: 'elapsedMinute',
  s: 'elapsedSecond',
};
const half = /^(?:am\/pm|a\/p|上午\/下午|午前\/午後|오전\/오후)/i;
const colorName = /^(?:black|blue|cyan|green|magenta|red|white|yellow|color ?\d{1,2})$/i;
const conditionForm = /^(<=|>=|<>|<|>|=)\s*(-?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?)$/i;

/** Splits a section; whatever has no meaning is literal text, so this never fails. */
export function sectionTokens(section: string): SectionTokens {
  const tokens: FormatToken[] = [];
  let found: { condition?: Condition; language?: string; color?: string } = {};
  let at = 0;
  const add = (token: FormatToken, length = token.text.length) => {
    tokens.push(token);
    at += length;
  };
  while (at < section.length) {
    const character = String.fromCodePoint(section.codePointAt(at)!);
    const rest = section.slice(at);
    const close = character === '[' ? section.indexOf(']', at) : -1;
    if (character === '"') {
      const end = section.indexOf('"', at + 1);
      const text = section.slice(at + 1, end < 0 ? undefined : end);
      add({ type: 'literal', text }, text.length + 2);
    } else if ('\\_*'.includes(character)) {
      const next = section.codePointAt(at + 1);
      const text = next === undefined ? '' : String.fromCodePoint(next);
      const type = character === '\\' ? 'literal' : character === '_' ? 'spacer' : 'fill';
      add({ type, text }, text.length + 1);
    } else if (close > 0) {
      const content = section.slice(at + 1, close);
      found = { ...found, ...bracketMeaning(content) };
      const token = bracketToken(content);
      if (token) tokens.push(token);
      at = close + 1;
    } else if (half.test(rest)) {
      const text = half.exec(rest)![0];
      add({ type: 'date', text, part: 'half', width: text.length });
    } else if (/^general/i.test(rest)) add({ type: 'general', text: rest.slice(0, 7) });
    else if (/^e[+-]/i.test(rest)) add({ type: 'exponent', text: rest.slice(0, 2) });
    else if (Object.hasOwn(dateParts, character.toLowerCase())) {
      const letter = character.toLowerCase();
      const text = rest.slice(0, [...rest.toLowerCase()].findIndex(each => each !== letter) >>> 0);
      add({ type: 'date', text, part: dateParts[letter], width: text.length });
    } else if (tokens.at(-1)?.type === 'slash' && /^[1-9]/.test(rest)) {
      add({ type: 'denominator', text: /^\d+/.exec(rest)![0] });
    } else if (character === ',' && !tokens.some(({ type }) => type === 'digit')) {
      // Nothing stands before it that it could part.
      add({ type: 'literal', text: character });
    } else add(plainToken(character));
  }
  return { tokens, ...found };
}

function plainToken(character: string): FormatToken {
  switch (character) {
    case '0':
    case '#':
    case '?':
      return { type: 'digit', text: character };
    case '.':
      return { type: 'point', text: character };
    case ',':
      return { type: 'comma', text: character };
    case '%':
      return { type: 'percent', text: character };
    case '/':
      return { type: 'slash', text: character };
    case ':':
      return { type: 'colon', text: character };
    case '@':
      return { type: 'text', text: character };
    default:
      return { type: 'literal', text: character };
  }
}

function bracketMeaning(content: string): Partial<SectionTokens> {
  const trimmed = content.trim();
  if (colorName.test(trimmed)) return { color: trimmed.toLowerCase() };
  const condition = conditionForm.exec(trimmed);
  if (condition) return { condition: { operator: condition[1], value: Number(condition[2]) } };
  const language = /^\$[^-]*-([\w-]+)/.exec(content);
  return language ? { language: language[1] } : {};
}

/** What a bracket shows: an elapsed time or the currency before its language. */
function bracketToken(content: string): FormatToken | undefined {
  const counter = /^(h+|m+|s+)$/i.exec(content.trim())?.[0];
  if (counter) {
    const part = elapsed[counter[0].toLowerCase()];
    return { type: 'date', text: counter, part, width: Math.min(counter.length, 255) };
  }
  const currency = /^\$([^-]*)/.exec(content)?.[1];
  return currency ? { type: 'literal', text: currency } : undefined;
}
