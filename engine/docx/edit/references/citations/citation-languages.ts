// The words that a style of citations writes itself, in the language of the text.
import { type CitationStyle, type CitationStyleName, citationStyles } from './citation-styles.ts';

/** What stands in the patterns, and what Germans write for it; longer ones first. */
const german: readonly (readonly [english: string, german: string])[] = [
  ['{edition} ed.', '{edition} Aufl.'],
  ['Retrieved from', 'Abgerufen von'],
  ['Available at:', 'Verfügbar unter:'],
  ['Accessed {accessed}', 'Zugriff am {accessed}'],
  ['accessed {accessed}', 'Zugriff am {accessed}'],
  ['Cited: {accessed}', 'Zitat vom: {accessed}'],
  [', by {editors}', ', von {editors}'],
  ['{editors}, ed.', '{editors}, Hrsg.'],
  ['{editors}, Ed.', '{editors}, Hrsg.'],
  ['Ed. {editors}', 'Hrsg. {editors}'],
  ['[ed.', '[Hrsg.'],
  ['Patent No.', 'Patentnr.'],
  ['Vol.', 'Bd.'],
  ['vol.', 'Bd.'],
  ['no.', 'Nr.'],
  ['pp.', 'S.'],
  ['Print.', 'Druck.'],
];

const inGerman = (pattern: string): string =>
  german
    .reduce((text, [english, own]) => text.replaceAll(english, own), pattern)
    .replace(/"(\{title\})([.,]?)"/, '„$1“$2');

/** Some styles belong to a language of their own. */
const isOfLanguage = (name: CitationStyleName): boolean => /^(?:GB|GOST|SIST)/.test(name);

/** A style as texts of a language have it; English where nothing else is known. */
export function citationStyle(name: CitationStyleName, language = ''): CitationStyle {
  const style: CitationStyle = citationStyles[name];
  if (!/^de\b/i.test(language) || isOfLanguage(name)) return style;
  const entries = Object.entries(style.entries).map(([shape, pattern]) => [shape, inGerman(pattern)]);
  const { pages } = style;
  return {
    ...style,
    and: style.and.replace(/,? and /, ' und '),
    pages: /^p/.test(pages.one) ? { one: 'S. ', many: 'S. ' } : pages,
    noYear: 'o. J.',
    dates: 'german',
    entries: Object.fromEntries(entries) as CitationStyle['entries'],
  };
}
