// What typed text becomes: curly quotes, dashes, arrows, a few symbols, links, capitals where a sentence begins, and words
// without their slips. Cells take less of it: what stands there is often data.
import { meantWord } from './misspelt-words.ts';

/** What takes the place of a part of a paragraph's text. */
export interface Correction {
  readonly from: number;
  readonly to: number;
  /** Absent where the text stays and becomes a link. */
  readonly text?: string;
}

/** Documents had it before the other editors. */
const setting = 'word.correct';

/** Whether the person wants any of this. */
export const isCorrecting = (): boolean => localStorage.getItem(setting) !== 'off';
export const setCorrecting = (on: boolean): void => localStorage.setItem(setting, on ? 'on' : 'off');

type Quotes = readonly [open: string, close: string, innerOpen: string, innerClose: string];

const english: Quotes = ['“', '”', '‘', '’'];
const german: Quotes = ['„', '“', '‚', '‘'];
const pointed: Quotes = ['«', '»', '‹', '›'];
const swedish: Quotes = ['”', '”', '’', '’'];
const polish: Quotes = ['„', '”', '‚', '’'];

/** Languages and regions whose quotes aren't the English ones. */
const quotes: Readonly<Record<string, Quotes>> = {
  de: german,
  'de-ch': pointed,
  'de-li': pointed,
  cs: german,
  sk: german,
  sl: german,
  bg: german,
  is: german,
  lt: german,
  et: german,
  pl: polish,
  ro: polish,
  hu: polish,
  hr: polish,
  fr: ['«\u00A0', '\u00A0»', '“', '”'],
  'fr-ch': pointed,
  nb: ['«', '»', '‘', '’'],
  nn: ['«', '»', '‘', '’'],
  ru: ['«', '»', '„', '“'],
  uk: ['«', '»', '„', '“'],
  el: ['«', '»', '“', '”'],
  sv: swedish,
  fi: swedish,
};

const signs: readonly (readonly [typed: RegExp, text: string])[] = [
  [/\.\.\.$/, '…'],
  [/-->$/, '→'],
  [/<--$/, '←'],
  [/==>$/, '⇒'],
  // At a paragraph's beginning, these letters count items.
  [/(?<=\S\s?)\(c\)$/i, '©'],
  [/(?<=\S\s?)\(r\)$/i, '®'],
  [/(?<=\S\s?)\(tm\)$/i, '™'],
];

const behindWord: readonly (readonly [typed: RegExp, text: string])[] = [
  [/(?<=\w)--(?=[\w"'”’“‘»][^\s-]*$)/u, '—'],
  [/(?<=\S )--?(?= [^\s-]+$)/u, '–'],
  [/(?<=^|\s)1\/2$/, '½'],
  [/(?<=^|\s)1\/4$/, '¼'],
  [/(?<=^|\s)3\/4$/, '¾'],
];

const address =
  /(?<=^|[\s(])(?:https?:\/\/[^\s.]+\.|www\.[^\s.]+\.|[\w.+-]+@[\w-]+\.)[^\s]*[\p{L}\p{N}/](?=[.,;:!?)\]"”’]*$)/u;

/**
 * What becomes of a text that ends with the character just typed; `language` is a tag such as `en-US`, `above` the text
 * of the paragraph before.
 */
export function correctionOf(text: string, language = 'en', above = ''): Correction | undefined {
  const last = text.at(-1);
  if (last === '"' || last === "'") return quote(text, language.toLowerCase());
  if (last === ' ' || last === '\t') return behind(text.slice(0, -1), language, above);
  return found(text, signs);
}

/** What becomes of the word that a blank or a new paragraph has ended. */
export function behind(text: string, language = 'en', above = ''): Correction | undefined {
  const link = address.exec(text);
  if (link) return { from: link.index, to: link.index + link[0].length };
  const sign = found(text, behindWord);
  if (sign) return sign;
  const word = meant(text, language);
  if (!word) return capitals(text, language, above);
  const capital = capitals(text.slice(0, word.from) + word.text + text.slice(word.to), language, above);
  return capital?.from === word.from ? { ...word, text: capital.text + word.text.slice(1) } : word;
}

const inCells: typeof signs = [
  [/\.\.\.$/, '…'],
  [/\(c\)$/i, '©'],
  [/\(r\)$/i, '®'],
  [/\(tm\)$/i, '™'],
];

/** What becomes of a cell's text that ends with the character just typed, or with the entry. */
export function correctionInCell(text: string, language = 'en', isEntered = false): Correction | undefined {
  // Formulas mean what they say.
  if (/^[=+\-@]/.test(text)) return undefined;
  if (isEntered) return meant(text, language);
  return text.endsWith(' ') ? meant(text.slice(0, -1), language) : found(text, inCells);
}

const lastWord = /(?<=^|[\s"“„«‘‚])(\p{L}[\p{L}'’]*)(?=[.,;:!?…]*$)/u;
/** The last word without its slip. */
function meant(text: string, language: string) {
  const match = lastWord.exec(text);
  const word = match && meantWord(match[0], language);
  return word ? { from: match.index, to: match.index + match[0].length, text: word } : undefined;
}

/** A question within quotes may go on behind them. */
const sentenceEnd = /(?:\.["”“’»)]*|[!?])$/u;
/** Behind these, a full stop ends no sentence. */
const abbreviation =
  /(?:^|[\s(])(?:\p{L}|(?:\p{L}+\.)+\p{L}+|approx|ca|co|corp|dept|dr|ed|eds|est|etc|fig|figs|inc|incl|jr|ltd|mr|mrs|ms|no|nos|nr|pp|prof|resp|sr|st|vol|vs)\.$/iu;
const germanAbbreviation =
  /(?:^|[\s(])(?:abb|abk|abs|abschn|abt|abzgl|allg|anl|anm|bd|bes|betr|bez|bsp|bspw|bzgl|bzw|einschl|entspr|evtl|exkl|ff|frl|geb|gem|gez|ggf|ggfs|hr|hrsg|inkl|insb|insbes|jährl|kap|lfd|lt|mio|mrd|mtl|mwst|od|sog|std|stellv|str|tel|tsd|u|urspr|usw|vgl|vorl|vorm|wg|z|zzgl|ziff)\.$/iu;
/** Behind a number, a full stop tells a place in an order. */
const ordinal = /(?:^|[\s(])\d{1,3}\.$/;
const ordinalLanguage = /^(?:de|da|nb|nn|no|is|fi|et|lv|pl|cs|sk|sl|hr|hu|tr)\b/i;
/** Languages in which a letter goes on with a small one behind its greeting and a comma. */
const smallBehindGreeting = /^(?:de|pl|cs|sk)\b/i;

/** What stands before the names of those who sign German letters: "i. A.", "ppa." */
const signing = /(?:^|\s)(?:i|p|ppa|gez)\.$/;

/** PCs, units such as MWh, and German taxes. */
const withTwoCapitals = /^(?:\p{Lu}{2}s|[GMPT](?:Hz|Wh|Pa|Bit)|[EKU]St)$/u;

/** A sentence's first letter, a second capital that slipped in, and the English I. */
function capitals(text: string, language: string, above: string): Correction | undefined {
  const match = lastWord.exec(text);
  if (!match) return undefined;
  const word = match[0];
  const at = (from: number, letter: string) => ({
    from: match.index + from,
    to: match.index + from + 1,
    text: letter,
  });
  if (/^\p{Lu}{2}\p{Ll}+$/u.test(word) && !withTwoCapitals.test(word))
    return at(1, word[1]!.toLocaleLowerCase());
  if (/^i(?:['’](?:m|d|ve|ll))?$/.test(word) && language.startsWith('en')) return at(0, 'I');
  const before = text.slice(0, match.index).replace(/[\s"“„«‘‚]+$/u, '');
  const isShort =
    abbreviation.test(before) ||
    (/^de\b/i.test(language) && germanAbbreviation.test(before)) ||
    (ordinalLanguage.test(language) && ordinal.test(before));
  const goesOn =
    (smallBehindGreeting.test(language) && /,\s*$/.test(above)) ||
    (/^de\b/i.test(language) && signing.test(text));
  const begins = before === '' ? !goesOn : sentenceEnd.test(before) && !isShort;
  const capital = word[0]!.toLocaleUpperCase();
  return begins && /^[\p{Ll}'’]+$/u.test(word) && capital.length === 1 ? at(0, capital) : undefined;
}

function found(text: string, rules: typeof signs): Correction | undefined {
  for (const [typed, replacement] of rules) {
    const match = typed.exec(text);
    if (match) return { from: match.index, to: match.index + match[0].length, text: replacement };
  }
  return undefined;
}

/** A text that is put behind another one, with the quotes that typing would have given it. */
export function withTypedQuotes(text: string, before: string, language = 'en'): string {
  let shown = '';
  for (const sign of text)
    shown += /["']/.test(sign) ? quote(before + shown + sign, language.toLowerCase()).text : sign;
  return shown;
}

function quote(text: string, language: string): Correction & { readonly text: string } {
  const [open, close, innerOpen, innerClose] = quotes[language] ?? quotes[language.split('-')[0]!] ?? english;
  const before = text.slice(0, -1);
  // Speech that breaks off ends with a dash.
  const breaksOff = /\w(?:--|—)$/u.test(before) && before.lastIndexOf(open) > before.lastIndexOf(close);
  const opens = !breaksOff && /(?:^|[\s([{\-–—/„“«‚‘‹])$/u.test(before);
  const at = { from: before.length, to: text.length };
  if (text.endsWith('"')) return { ...at, text: opens ? open : close };
  if (opens) return { ...at, text: innerOpen };
  // Behind a word it is an apostrophe, unless a quotation is open.
  const isOpen = before.lastIndexOf(innerOpen) > before.lastIndexOf(innerClose);
  return { ...at, text: isOpen && innerOpen !== innerClose ? innerClose : '’' };
}
