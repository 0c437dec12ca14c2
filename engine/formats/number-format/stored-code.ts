// A format's code as people type it, in the form in which workbooks store it.
import { builtInFormatId } from '#formats/locale/built-in-formats.ts';
import { formOf, type RegionalMoney } from '#formats/locale/regional-money.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { isDateFormat } from './format-number.ts';

/** The code, and the id where it is a built-in format; a region has codes of its own for some of these. */
export interface StoredFormat {
  readonly code: string;
  readonly id?: number;
}

/**
 * The stored form of a typed code. What would be taken for a part of the syntax elsewhere is escaped, and "$" is the
 * money of the user where `money` tells how their region writes it.
 */
export function canonicalNumberFormat(typed: string, money?: RegionalMoney): StoredFormat {
  const known = builtInFormatId(typed);
  if (known !== undefined) return { code: typed, id: known };
  const code = sections(typed)
    .map(section => escapeSection(section, money?.sign))
    .join(';');
  if (code.length > longestCode)
    throw new UserFacingError(tr('A number format has at most {limit} characters.', { limit: longestCode }));
  const id = builtInFormatId(code);
  return id === undefined ? (regional(code, money) ?? { code }) : { code, id };
}

function regional(code: string, money: RegionalMoney | undefined): StoredFormat | undefined {
  // Whoever means dollars in a region of other money has put them in quotes.
  if (!money || (money.sign !== '$' && code.includes('"$"'))) return undefined;
  return money.formats.get(formOf(code.replaceAll(`"${money.sign}"`, '"$"')));
}

/** Other programs call a workbook damaged that has a longer one. */
const longestCode = 255;

const span = /"[^"]*(?:"|$)|\[[^\]]*(?:\]|$)|[\\_*][\s\S]?/y;

function spanAt(code: string, at: number): string {
  span.lastIndex = at;
  return span.exec(code)?.[0] ?? '';
}

/** The sections, cut at semicolons outside of texts, brackets and escapes. */
function sections(code: string): string[] {
  const found: string[] = [];
  let start = 0;
  for (let at = 0; at < code.length; at += spanAt(code, at).length || 1) {
    if (code[at] !== ';') continue;
    found.push(code.slice(start, at));
    start = at + 1;
  }
  return [...found, code.slice(start)];
}

function escapeSection(section: string, currency: string | undefined): string {
  const isDate = isDateFormat(section) && !showsNumber(section);
  const escaped = isDate ? /[ \-+(),]/ : /[ \-+()]/;
  let text = '';
  for (let at = 0; at < section.length; ) {
    const span = spanAt(section, at);
    const kept = span || /^E[+-]/i.exec(section.slice(at, at + 2))?.[0] || '';
    const word = kept || isDate ? '' : wordAt(section, at);
    if (kept) text += /^"[^"]*$/.test(kept) ? `${kept}"` : kept;
    else if (word) text += `"${word}"`;
    else if (section[at] === '$' && currency !== undefined) text += `"${currency}"`;
    else text += escaped.test(section[at]!) ? `\\${section[at]}` : section[at];
    at += (kept || word).length || 1;
  }
  return text;
}

/** Digits make it the format of a number, except those of fractions of a second: letters beside them are words then. */
function showsNumber(section: string): boolean {
  let bare = '';
  for (let at = 0; at < section.length; ) {
    const span = spanAt(section, at);
    if (!span) bare += section[at];
    at += span.length || 1;
  }
  return /[0#?]/.test(bare.replace(/s+[.,]0+/gi, ''));
}

const word = /(?!general)\p{L}[\p{L}\p{M}.'’²³]*/iuy;

function wordAt(section: string, at: number): string {
  word.lastIndex = at;
  return (showsNumber(section) && word.exec(section)?.[0]) || '';
}
