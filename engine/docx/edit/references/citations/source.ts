// Books, articles and pages of the web, as documents keep them to be cited.
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';

/** The texts of a source by their stored names. */
const FIELDS = {
  title: 'Title',
  year: 'Year',
  month: 'Month',
  day: 'Day',
  publisher: 'Publisher',
  city: 'City',
  bookTitle: 'BookTitle',
  conferenceName: 'ConferenceName',
  periodicalTitle: 'PeriodicalTitle',
  internetSiteTitle: 'InternetSiteTitle',
  journal: 'JournalName',
  volume: 'Volume',
  issue: 'Issue',
  pages: 'Pages',
  edition: 'Edition',
  number: 'PatentNumber',
  medium: 'Medium',
  url: 'URL',
  doi: 'DOI',
  isbn: 'StandardNumber',
  country: 'CountryRegion',
} as const;

/**
 * Keys of `FIELDS`, so a text added there becomes a required property of every source and is read,
 * written and blanked without further code.
 */
export type SourceText = keyof typeof FIELDS;

export type BibliographySource = Readonly<Record<SourceText, string>> & {
  /** The name by which citations find it. */
  readonly tag: string;
  readonly type: string;
  /** "Family, Given; Family, Given", or a name as a whole. */
  readonly author: string;
  /**
   * Decides how `writeSource` stores `author`: whole in a `Corporate` element when true, otherwise
   * split into persons by `namesIn`. A body called "Smith, Jones; Partners" keeps its commas and
   * semicolons only when this is true.
   */
  readonly corporate: boolean;
  readonly editor: string;
  /** `yyyy-MM-dd`, or less of it. */
  readonly accessed: string;
};

export const sourceTexts = Object.keys(FIELDS) as readonly SourceText[];

/**
 * Every text is an empty string, not undefined, because `writeSource` takes '' to mean that the
 * element is left out.
 */
export const emptySource: BibliographySource = {
  ...(Object.fromEntries(sourceTexts.map(name => [name, ''])) as Record<SourceText, string>),
  tag: '',
  type: 'Book',
  author: '',
  corporate: false,
  editor: '',
  accessed: '',
};

/**
 * `source-list.ts` searches raw XML for this exact text before it parses anything, so a list under
 * another namespace isn't found.
 */
export const SOURCES_NAMESPACE = 'http://schemas.openxmlformats.org/officeDocument/2006/bibliography';

/**
 * A missing element and a blank one both give '', so callers can't tell them apart.
 */
const textOf = (node: LosslessNode | undefined, name: string): string => {
  const found = first(node, name);
  return found ? textContent(found).trim() : '';
};

/**
 * Builds the form that `namesIn` takes apart again. Last "Doe", First "Jane", Middle "Q." becomes
 * "Doe, Jane Q.", and persons are joined by "; ". Empty parts are dropped first, so a lone family
 * name gets no comma. A role without a `NameList` gives ''.
 */
function personsIn(role: LosslessNode | undefined): string {
  const persons = elements(
    first(role, 'NameList') ?? { name: '', open: '', close: '', children: [] },
    'Person',
  );
  return persons
    .map(person => {
      const given = ['First', 'Middle'].map(name => textOf(person, name)).filter(Boolean);
      return [textOf(person, 'Last'), given.join(' ')].filter(Boolean).join(', ');
    })
    .join('; ');
}

/**
 * `Author` occurs twice in the stored form: the outer element holds all roles, the inner one is
 * the author's role, beside `Editor`. A `Corporate` name wins over listed persons. The access date
 * is put together from the parts that are present, with short ones padded: 2024, 3 and 7 give
 * "2024-03-07".
 */
export function readSource(node: LosslessNode): BibliographySource {
  const people = first(node, 'Author');
  const author = first(people, 'Author');
  const corporate = textOf(author, 'Corporate');
  const accessed = ['YearAccessed', 'MonthAccessed', 'DayAccessed'].map(name => textOf(node, name));
  const texts = sourceTexts.map(name => [name, textOf(node, FIELDS[name])]);
  return {
    ...(Object.fromEntries(texts) as Record<SourceText, string>),
    tag: textOf(node, 'Tag'),
    type: textOf(node, 'SourceType') || 'Misc',
    author: corporate || personsIn(author),
    corporate: corporate !== '',
    editor: personsIn(first(people, 'Editor')),
    accessed: accessed
      .filter(Boolean)
      .map(part => part.padStart(2, '0'))
      .join('-'),
  };
}

/** Writes a source into its element; what the record doesn't know stays there. `prefix` ends with a colon, or is empty. */
export function writeSource(node: LosslessNode, source: BibliographySource, prefix: string): void {
  const named = (name: string, ...children: (LosslessNode | string)[]) =>
    create(`${prefix}${name}`, {}, children);
  // Replaces a child by removing it and appending a new one, so a rewritten element moves to the
  // end. With '' it is only removed, which is how a cleared field disappears from the document.
  const set = (name: string, text: string) => {
    const old = first(node, name);
    if (old) remove(node, old);
    if (text !== '') opened(node).children.push(named(name, escapeText(text)));
  };
  set('Tag', source.tag);
  set('SourceType', source.type);
  // Absent parts become '', so an `accessed` of "2024" also removes an old month and day.
  const [year = '', month = '', day = ''] = source.accessed.split('-');
  set('YearAccessed', year);
  set('MonthAccessed', month);
  set('DayAccessed', day);
  for (const name of sourceTexts) set(FIELDS[name], source[name]);
  // All given names go into `First`, which `personsIn` reads back to the same text.
  const persons = (list: string) =>
    named(
      'NameList',
      ...namesIn(list).map(({ family, given }) =>
        named(
          'Person',
          named('Last', escapeText(family)),
          ...(given ? [named('First', escapeText(given))] : []),
        ),
      ),
    );
  const author = source.corporate ? named('Corporate', escapeText(source.author)) : persons(source.author);
  const old = first(node, 'Author');
  // Translators and others stay.
  const others = old ? elements(old).filter(each => !/^(?:Author|Editor)$/.test(localName(each))) : [];
  // Must come after `others` is collected, since the kept roles are taken out of this element and
  // put into the new one below.
  if (old) remove(node, old);
  const roles = [
    ...(source.author ? [named('Author', author)] : []),
    ...(source.editor ? [named('Editor', persons(source.editor))] : []),
    ...others,
  ];
  if (roles.length > 0) opened(node).children.push(named('Author', ...roles));
}

export interface PersonName {
  readonly family: string;
  readonly given: string;
}

/** Persons are parted by semicolons, and their given names stand behind a comma. */
export const namesIn = (list: string): readonly PersonName[] =>
  list
    .split(';')
    .map(each => each.split(',').map(part => part.trim()))
    .filter(([family]) => family !== undefined && family !== '')
    .map(([family = '', ...given]) => ({ family, given: given.join(' ').trim() }));
