// What typed signs become: curly quotes, dashes, arrows, a few symbols, and links.

/** What takes the place of a part of a paragraph's text. */
export interface Correction {
  readonly from: number;
  readonly to: number;
  /** Absent where the text stays and becomes a link. */
  readonly text?: string;
}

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
  [/(?<=\w)--(?=\w[^\s-]*$)/u, '—'],
  [/(?<=\S )--?(?= [^\s-]+$)/u, '–'],
  [/(?<=^|\s)1\/2$/, '½'],
  [/(?<=^|\s)1\/4$/, '¼'],
  [/(?<=^|\s)3\/4$/, '¾'],
];

const address =
  /(?<=^|[\s(])(?:https?:\/\/[^\s.]+\.|www\.[^\s.]+\.|[\w.+-]+@[\w-]+\.)[^\s]*[\p{L}\p{N}/](?=[.,;:!?)\]"”’]*$)/u;

/** What becomes of a text that ends with the character just typed; `language` is a tag such as `en-US`. */
export function correctionOf(text: string, language = 'en'): Correction | undefined {
  const last = text.at(-1);
  if (last === '"' || last === "'") return quote(text, language.toLowerCase());
  if (last === ' ') return behind(text.slice(0, -1));
  return found(text, signs);
}

/** What becomes of the word that a blank or a new paragraph has ended. */
export function behind(text: string): Correction | undefined {
  const link = address.exec(text);
  return link ? { from: link.index, to: link.index + link[0].length } : found(text, behindWord);
}

function found(text: string, rules: typeof signs): Correction | undefined {
  for (const [typed, replacement] of rules) {
    const match = typed.exec(text);
    if (match) return { from: match.index, to: match.index + match[0].length, text: replacement };
  }
  return undefined;
}

function quote(text: string, language: string): Correction {
  const [open, close, innerOpen, innerClose] = quotes[language] ?? quotes[language.split('-')[0]!] ?? english;
  const before = text.slice(0, -1);
  const opens = /(?:^|[\s([{\-–—/„“«‚‘‹])$/u.test(before);
  const at = { from: before.length, to: text.length };
  if (text.endsWith('"')) return { ...at, text: opens ? open : close };
  if (opens) return { ...at, text: innerOpen };
  // Behind a word it is an apostrophe, unless a quotation is open.
  const isOpen = before.lastIndexOf(innerOpen) > before.lastIndexOf(innerClose);
  return { ...at, text: isOpen && innerOpen !== innerClose ? innerClose : '’' };
}
