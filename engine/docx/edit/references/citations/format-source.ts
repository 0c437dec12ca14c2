// Fills the patterns of a citation style with the texts of a source.
import type { CitationStyle } from './citation-styles.ts';
import { type BibliographySource, namesIn, type PersonName } from './source.ts';

export type SourceShape = 'book' | 'journal' | 'section' | 'web';

/** What stands before the number of a page, or of several. */
export interface Pages {
  readonly one: string;
  readonly many: string;
}

export interface TextPiece {
  readonly text: string;
  readonly bold?: boolean;
  readonly italic?: boolean;
}

const SHAPES: Readonly<Record<string, SourceShape>> = {
  JournalArticle: 'journal',
  ArticleInAPeriodical: 'journal',
  BookSection: 'section',
  ConferenceProceedings: 'section',
  InternetSite: 'web',
  DocumentFromInternetSite: 'web',
  ElectronicSource: 'web',
};

function containerOf(source: BibliographySource): string {
  switch (source.type) {
    case 'BookSection':
      return source.bookTitle;
    case 'ConferenceProceedings':
      return source.conferenceName;
    case 'ArticleInAPeriodical':
      return source.periodicalTitle;
    case 'InternetSite':
    case 'DocumentFromInternetSite':
      return source.internetSiteTitle;
    default:
      return source.journal;
  }
}

const initials = (given: string) => given.replace(/(\p{L})[\p{L}.]*/gu, '$1.').replace(/\.(?=\p{L})/gu, '. ');

function written({ family, given }: PersonName, form: CitationStyle['names'], isFirst: boolean): string {
  if (given === '') return family;
  if (form === 'initialsFirst') return `${initials(given)} ${family}`;
  if (form === 'initials') return `${family}, ${initials(given)}`;
  return isFirst ? `${family}, ${given}` : `${given} ${family}`;
}

function joined(names: readonly string[], and: string): string {
  if (names.length < 2) return names[0] ?? '';
  const last = names.length === 2 && and.startsWith(', and') ? and.slice(1) : and;
  return names.slice(0, -1).join(', ') + last + names.at(-1);
}

/** From so many authors on, the text names the first. */
const SEVERAL = 4;

/** Whom the text names: the families of the authors, or the title. */
function citedAuthor({ author, corporate, title }: BibliographySource, { and }: CitationStyle): string {
  if (corporate) return author;
  const families = namesIn(author).map(({ family }) => family);
  if (families.length >= SEVERAL) return `${families[0]}, et al.`;
  const last = families.length === 2 ? and.replace(/^,/, '') : and;
  return joined(families, last) || title;
}

/** Fills in texts, and leaves out what has none. A sign behind a backslash stands for itself. */
export function filled(pattern: string, texts: Readonly<Record<string, string>>): string {
  let result = '';
  const open: { before: string; isMissing: boolean }[] = [];
  for (const [, own, name, plain] of pattern.matchAll(/\\(.)|\{([\w.]+)\}|(.)/gs)) {
    if (own !== undefined) result += own;
    else if (name !== undefined) {
      const text = texts[name] ?? '';
      const group = open.at(-1);
      if (text === '' && group) group.isMissing = true;
      result += text;
    } else if (plain === '[') {
      open.push({ before: result, isMissing: false });
      result = '';
    } else if (plain === ']' && open.length > 0) {
      const { before, isMissing } = open.pop()!;
      result = before + (isMissing ? '' : result);
    } else result += plain;
  }
  return result;
}

const MONTHS = 'January February March April May June July August September October November December'.split(
  ' ',
);

function dateOf({ year, month, day }: BibliographySource): string {
  const named = /^\d{1,2}$/.test(month) ? (MONTHS[Number(month) - 1] ?? month) : month;
  return [year, [named, day].filter(Boolean).join(' ')].filter(Boolean).join(', ');
}

/** An entry of the bibliography. */
export function sourceEntry(
  source: BibliographySource,
  style: CitationStyle,
  number: number,
): readonly TextPiece[] {
  const names = namesIn(source.author).map((name, at) => written(name, style.names, at === 0));
  const authors = source.corporate ? source.author : joined(names, style.and);
  const hasAuthor = authors !== '';
  // Without an author, the title leads.
  const lead = hasAuthor ? authors : source.title;
  const texts = {
    ...source,
    number: String(number),
    authors: lead,
    'authors.': lead.replace(/\.?$/, '.'),
    editors: joined(
      namesIn(source.editor).map(name => written(name, 'initialsFirst', false)),
      style.and,
    ),
    container: containerOf(source),
    date: dateOf(source),
  };
  const pattern = style.entries[SHAPES[source.type] ?? 'book'];
  const once = hasAuthor ? pattern : pattern.replace(/\s*[*"]*\{title\}[.,]?[*"]*/, '');
  return pieces(filled(once, mapped(texts)));
}

/** Signs that patterns use may stand in a text, too. */
const ITALIC = '\uE001';
const BOLD = '\uE002';

function mapped(texts: Readonly<Record<string, unknown>>): Record<string, string> {
  const plain = Object.entries(texts).map(([name, text]) => [
    name,
    String(text ?? '')
      .replaceAll('*', ITALIC)
      .replaceAll('^', BOLD),
  ]);
  return Object.fromEntries(plain);
}

function pieces(text: string): readonly TextPiece[] {
  let [italic, bold] = [false, false];
  return text
    .replace(/([.,])(\*?)\1/g, '$1$2')
    .split(/([*^])/)
    .flatMap((piece): TextPiece[] => {
      if (piece === '*') italic = !italic;
      if (piece === '^') bold = !bold;
      if (piece === '' || piece === '*' || piece === '^') return [];
      const shown = piece.replaceAll(ITALIC, '*').replaceAll(BOLD, '^');
      return [{ text: shown, ...(italic && { italic }), ...(bold && { bold }) }];
    });
}

/** What a citation says beside its sources. */
export interface CitationInput {
  readonly tags: readonly string[];
  readonly pages: string;
  /** Those of the sources behind the first one. */
  readonly morePages?: readonly string[];
  readonly prefix: string;
  readonly suffix: string;
  readonly omitAuthor: boolean;
  readonly omitYear: boolean;
  readonly omitTitle: boolean;
}

/** A citation as the text shows it; `numberOf` tells the place of a source in the list. */
export function citationText(
  input: CitationInput,
  sources: readonly (BibliographySource | undefined)[],
  style: CitationStyle,
  numberOf: (tag: string) => number,
): string {
  const locatorOf = (pages: string) =>
    pages && (/[-–,]/.test(pages) ? style.pages.many : style.pages.one) + pages;
  const cited = sources.map((source, at) => {
    if (!source) return input.tags[at] ?? '';
    const locator = locatorOf(at === 0 ? input.pages : (input.morePages?.[at - 1] ?? ''));
    const texts = {
      author: input.omitAuthor ? '' : citedAuthor(source, style),
      year: input.omitYear ? '' : source.year || 'n.d.',
      number: String(numberOf(source.tag)),
      locator,
    };
    const text = filled(style.cited, texts).replace(/^[,\s]+/, '');
    const says = style.cited.includes('{locator}') || !locator ? text : `${text}, ${locator}`;
    return says.replace(/^[,\s]+/, '');
  });
  const [before, behind] = style.around;
  return `${before}${input.prefix}${cited.join(style.between)}${input.suffix}${behind}`;
}
