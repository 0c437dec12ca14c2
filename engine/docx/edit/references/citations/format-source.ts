// Fills the patterns of a citation style with the texts of a source.
import type { CitationStyle, SourceShape } from './citation-styles.ts';
import { type BibliographySource, namesIn, type PersonName } from './source.ts';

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
  Patent: 'patent',
  Case: 'case',
  Interview: 'interview',
  Art: 'work',
  SoundRecording: 'work',
  Performance: 'work',
  Film: 'work',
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

/** Who names a site and none of its pages means the site. */
function withOwnTitle(source: BibliographySource): BibliographySource {
  if (source.title || SHAPES[source.type] !== 'web') return source;
  return { ...source, title: containerOf(source), internetSiteTitle: '', journal: '' };
}

const initials = (given: string) => given.replace(/(\p{L})[\p{L}.]*/gu, '$1.').replace(/\.(?=\p{L})/gu, '. ');

function written({ family, given }: PersonName, form: CitationStyle['names'], isFirst: boolean): string {
  if (given === '') return family;
  if (form === 'initialsFirst') return `${initials(given)} ${family}`;
  if (form === 'initials') return `${family}, ${initials(given)}`;
  return isFirst ? `${family}, ${given}` : `${given} ${family}`;
}

/** Two names have no comma between them, unless the first one is turned around and holds one itself. */
function joined(names: readonly string[], and: string, isTurned = false): string {
  if (names.length < 2) return names[0] ?? '';
  const last = names.length === 2 && and.startsWith(', and') && !isTurned ? and.slice(1) : and;
  return names.slice(0, -1).join(', ') + last + names.at(-1);
}

/** From so many authors on, the text names the first. */
const SEVERAL = 4;

/** Whom the text names: the families of the authors, or the title. */
function citedAuthor(source: BibliographySource, { and }: CitationStyle): string {
  const { author, editor, type, corporate, title } = withOwnTitle(source);
  if (corporate) return author;
  const names = namesIn(author);
  const people = names.length > 0 || SHAPES[type] ? names : namesIn(editor);
  const families = people.map(({ family }) => family);
  if (families.length >= SEVERAL) return `${families[0]}, et al.`;
  const last = families.length === 2 ? and.replace(/^,(?= .)/, '') : and;
  return joined(families, last) || title;
}

/**
 * Fills in texts, and leaves out what has none, with the sign behind it where one stands there already. A sign behind a
 * backslash stands for itself.
 */
function filled(pattern: string, texts: Readonly<Record<string, string>>): string {
  let result = '';
  let isGap = false;
  const open: { before: string; isMissing: boolean }[] = [];
  const endsAlready = () =>
    /(?:^|[.,:;]["”]?)[\s*^]*$/.test(open.map(({ before }) => before).join('') + result);
  for (const [, own, name, plain] of pattern.matchAll(/\\(.)|\{([\w.]+)\}|(.)/gs)) {
    if (own !== undefined) result += own;
    else if (name !== undefined) {
      const text = texts[name] ?? '';
      const group = open.at(-1);
      if (text === '' && group) group.isMissing = true;
      isGap = text === '';
      result += text;
    } else if (plain === '[') {
      open.push({ before: result, isMissing: false });
      result = '';
    } else if (plain === ']' && open.length > 0) {
      const { before, isMissing } = open.pop()!;
      isGap ||= isMissing;
      result = before + (isMissing ? '' : result);
    } else if (!isGap || !/[.,:;]/.test(plain!) || !endsAlready()) result += plain;
  }
  return result;
}

const MONTHS = 'January February March April May June July August September October November December'.split(
  ' ',
);
const GERMAN_MONTHS =
  'Januar Februar März April Mai Juni Juli August September Oktober November Dezember'.split(' ');

type Day = Pick<BibliographySource, 'year' | 'month' | 'day'>;

/** From 1 on; 0 for what is no month. */
function monthNumber(month: string): number {
  if (/^\d{1,2}$/.test(month)) return MONTHS[Number(month) - 1] ? Number(month) : 0;
  const start = month.toLowerCase().replace(/\.$/, '');
  if (start.length < 3) return 0;
  const named = [MONTHS, GERMAN_MONTHS].map(names =>
    names.findIndex(each => each.toLowerCase().startsWith(start)),
  );
  return Math.max(...named) + 1;
}

function dateOf({ year, month, day }: Day, dates: CitationStyle['dates']): string {
  const number = monthNumber(month);
  const named = (dates === 'german' ? GERMAN_MONTHS : MONTHS)[number - 1] ?? month;
  const together = (parts: readonly string[], between: string) => parts.filter(Boolean).join(between);
  if (dates === 'numbers' && number > 0 && year) {
    const parts = [year, String(number), day].filter(Boolean);
    return parts.map(part => part.padStart(2, '0')).join('-');
  }
  if (dates === 'german') return together([day.replace(/^\d+$/, '$&.'), named, year], ' ');
  if (dates === 'yearFirst') return together([year, together([named, day], ' ')], ', ');
  if (dates === 'monthFirst' && day) return together([together([named, day], ' '), year], ', ');
  return together([day, named, year], ' ');
}

/** A day that is kept as `yyyy-MM-dd`, or less of it; any other text as it is. */
function accessedOn(accessed: string, dates: CitationStyle['dates']): string {
  const [, year, month = '', day = ''] = /^(\d{4})(?:-(\d\d))?(?:-(\d\d))?$/.exec(accessed) ?? [];
  return year === undefined ? accessed : dateOf({ year, month, day: day.replace(/^0/, '') }, dates);
}

/** What the pattern has no place for stands at the end. */
function furtherTexts({ medium, isbn, doi }: BibliographySource, pattern: string): string {
  const says = [pattern.includes('{medium}') ? '' : medium, isbn && `ISBN ${isbn}`];
  return says.map(each => each && ` ${each}.`).join('') + (doi && ` doi:${doi}`);
}

const NO_YEAR = 'n.d.';

/** Those who put a book together, where nobody is said to have written it. */
function leadingEditors({ editor }: BibliographySource, { names, and, dates }: CitationStyle): string {
  const people = namesIn(editor);
  if (people.length === 0) return '';
  const isGiven = names === 'given';
  const shown = joined(
    people.map((name, at) => written(name, names, at === 0)),
    and,
    isGiven,
  );
  if (dates === 'german') return `${shown} (Hrsg.)`;
  const several = people.length > 1 ? 's' : '';
  return isGiven ? `${shown}, ed${several}.` : `${shown} (Ed${several}.)`;
}

/** Papers come out each day: their articles say on which one. */
function withDay(pattern: string): string {
  if (pattern.includes('{date}')) return pattern;
  // Where the year stands by itself behind the author, the day follows the paper's name.
  return /\[ \{year\}\.\]/.test(pattern)
    ? pattern.replace(/\{container\}\*?\.?/, '$&[, {on}]')
    : pattern.replace(/\{year\}(?!.*\{year\})/s, '{date}');
}

const isOnePage = (pages: string) => pages !== '' && !/[-–,;]/.test(pages);

/** The pattern as this source needs it. */
function patternFor(source: BibliographySource, style: CitationStyle): string {
  const stored: string = style.entries[SHAPES[source.type] ?? 'book'];
  // What stands behind a colon is the publisher.
  const published = source.publisher ? stored : stored.replace(/(\{city\}) ?:/, '$1,');
  const paged = isOnePage(source.pages) ? published.replace(/\bpp\. (?=\{pages\})/, 'p. ') : published;
  const hasDay = source.type === 'ArticleInAPeriodical' && (source.month || source.day);
  return hasDay ? withDay(paged) : paged;
}

/** An entry of the bibliography. */
export function sourceEntry(
  listed: BibliographySource,
  style: CitationStyle,
  number: number,
): readonly TextPiece[] {
  const source = withOwnTitle(listed);
  const pattern = patternFor(source, style);
  const names = namesIn(source.author).map((name, at) => written(name, style.names, at === 0));
  const own = source.corporate ? source.author : joined(names, style.and, style.names === 'given');
  const authors = own || (pattern.includes('{editors}') ? '' : leadingEditors(source, style));
  const hasAuthor = authors !== '';
  // Without an author, the title leads, in its look and with the sign of its kind.
  const title = /\s*(?:(\*)\{title\}([^*]*)\*|["„]?\{title\}(?:\\\[(\w+)\\\])?["“]?[.,]?"?)/;
  const [, italic = '', behind = '', kind] = title.exec(pattern) ?? [];
  // Such as the edition.
  const withTitle = /\[.*\]/.exec(behind)?.[0];
  const lead = hasAuthor ? authors : source.title + (kind ? `[${kind}]` : '');
  const undated = style.listsNoYear ? (style.noYear ?? NO_YEAR) : '';
  const date = dateOf(source, style.dates) || (pattern.includes('{year}') ? '' : undated);
  const texts = {
    ...source,
    year: source.year || undated,
    number: String(number),
    authors: lead,
    'authors.': lead.replace(/\.?$/, '.'),
    editors: joined(
      namesIn(source.editor).map(name => written(name, 'initialsFirst', false)),
      style.and,
    ),
    container: containerOf(source),
    // Many entries have the year behind the author already.
    date: date === source.year && pattern.includes('{year}') ? '' : date,
    accessed: accessedOn(source.accessed, style.dates),
    on: dateOf({ ...source, year: '' }, style.dates),
    patent: source.number,
    further: furtherTexts(source, pattern),
  };
  const led = withTitle ? `{authors}${withTitle}.` : '$&';
  const leading = pattern.replace(title, '').replace(/\{authors\.?\}/, `${italic}${led}${italic}`);
  const titled = source.title ? pattern : pattern.replace(title, '');
  const once = hasAuthor ? titled : leading;
  const known = mapped(texts);
  return pieces(filled(once, known).replace(/,$/, '.') + filled('{further}', known));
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
    .replace(/ (?=[*^]*(?: |$))/g, '')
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
  /** As fields name it, by a number. */
  readonly language?: string;
  readonly volume?: string;
}

/**
 * A citation as the text shows it; `numberOf` tells the place of a source in the list. Works of `all` that would be cited
 * alike are told apart by their titles.
 */
export function citationText(
  input: CitationInput,
  sources: readonly (BibliographySource | undefined)[],
  style: CitationStyle,
  numberOf: (tag: string) => number,
  all: readonly BibliographySource[] = [],
): string {
  const shortText = (source: BibliographySource) =>
    filled(style.cited, { author: citedAuthor(source, style), year: source.year, number: source.tag });
  const hasDouble = (source: BibliographySource) =>
    all.some(each => each.tag !== source.tag && shortText(each) === shortText(source));
  const authorOf = (source: BibliographySource) => {
    const author = input.omitAuthor ? '' : citedAuthor(source, style);
    const isTold = input.omitTitle || author === source.title || !hasDouble(source);
    return isTold ? author : [author, source.title].filter(Boolean).join(', ');
  };
  const locatorOf = (pages: string) =>
    pages && (/[-–,]/.test(pages) ? style.pages.many : style.pages.one) + pages;
  const cited = sources.map((source, at) => {
    if (!source) return input.tags[at] ?? '';
    const locator = locatorOf(at === 0 ? input.pages : (input.morePages?.[at - 1] ?? ''));
    const texts = {
      author: authorOf(source),
      year: input.omitYear ? '' : source.year || (style.noYear ?? NO_YEAR),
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
