// How sources are cited and listed. A style is a few patterns: `{…}` is a text of the source, `[…]` a piece that goes when one of
// its texts is missing, `*…*` is in italics and `^…^` in bold.

/** A work is one that isn't read, such as a film or a painting. */
export type SourceShape = 'book' | 'journal' | 'section' | 'web' | 'patent' | 'case' | 'interview' | 'work';

/** What stands before the number of a page, or of several. */
export interface Pages {
  /**
   * Goes straight before a single page, so the space is part of the value: APA turns page 7 into
   * `p. 7`, while the empty text of MLA gives `Roe and Poe 7`. `citationStyle` looks at this one
   * for a leading `p` to decide whether German puts `S. ` in place of both.
   */
  readonly one: string;
  /**
   * For a range such as 7-9, which IEEE writes as `pp. 7-9`. A style that makes no difference
   * repeats the text of `one`, as SIST02 does; it can't be left out.
   */
  readonly many: string;
}

/**
 * Plain data that holds for English; `citationStyle` derives the German form by copying it and
 * rewriting the patterns. In `cited` and `entries`, a backslash makes a bracket a real one, so
 * `\\[Online\\]` prints `[Online]`. Pieces may be nested: in `[ [{country} ]Patent {patent}.]` a
 * missing country takes only itself away, but a missing patent number takes the whole piece.
 */
export interface CitationStyle {
  /**
   * Not the key of the style: `Harvard` has the label `Harvard – Anglia`. `CitationStyleName`
   * comes from the keys, so another label changes no name that code uses.
   */
  readonly label: string;
  /** As documents name it. */
  readonly file: string;
  /** In the text: what stands around the sources, and between them. */
  readonly around: readonly [string, string];
  /**
   * Stands between the sources of one citation, inside `around`: `(Roe & Poe, 2008, p. 7; City of
   * Bonn, 2010)`. IEEE has its brackets in `cited` and nothing in `around`, so each number gets a
   * pair of its own, as in `[2, p. 7], [1]`, whereas ISO690 has one pair around them all.
   */
  readonly between: string;
  /** One source in the text. */
  readonly cited: string;
  /**
   * For the page that a citation in the text asks for. The patterns in `entries` have their own
   * `pp.` before `{pages}`, so a change here leaves those as they are. `{locator}` in `cited` says
   * where the page goes; APA has none there, and its page still follows the year.
   */
  readonly pages: Pages;
  /** Sources are numbered as they are cited; else they are listed by author or title. */
  readonly order: 'cited' | 'author' | 'title';
  /** How authors are written in lists, and what stands before the last one. */
  readonly names: 'initials' | 'initialsFirst' | 'given';
  /**
   * Brings its own spaces and comma: `, & ` gives `Roe, A. M., & Poe, E.` in a list, while the
   * text has `Roe & Poe` without the comma. `citationStyle` puts ` und ` only where it finds the
   * word `and` with a space on both sides, so `&` and a bare comma stay the same in German.
   */
  readonly and: string;
  /** How a day is written; as on the 3rd of May where absent. */
  readonly dates?: 'yearFirst' | 'monthFirst' | 'numbers' | 'german';
  /** What stands in the text for a year that nobody knows, such as "n.d."; entries of some styles say so, too. */
  readonly noYear?: string;
  /**
   * With it, an entry without a year says so, as in `Saw (2nd ed.). (n.d.). Oak.` for APA; without
   * it, the piece around the year just goes. It is either true or absent, so a style that doesn't
   * want it leaves it out instead of setting false.
   */
  readonly listsNoYear?: true;
  /** Entries have a hanging indent. */
  readonly hangs?: true;
  /**
   * Each shape needs a pattern in each style, so a new `SourceShape` doesn't compile until all
   * styles have one for it. `{authors.}` closes the names with a full stop but doesn't double one
   * that an initial has brought: `Poe, E.` stays, and `City of Bonn` becomes `City of Bonn.` Signs
   * that belong to a text stand within its brackets, or they would be left behind when it is
   * missing.
   */
  readonly entries: Readonly<Record<SourceShape, string>>;
}

/**
 * Spread first in a style, so that whatever the style says itself wins. `as const` is needed:
 * otherwise `order` would widen to a string and `around` to an array of any length, and neither
 * would fit `CitationStyle`.
 */
const authorYear = { around: ['(', ')'], between: '; ', order: 'author' } as const;

/**
 * What both GOST styles share; they differ in label, file and order, where GOSTTitle overrides the
 * `author` that comes from `authorYear`. Separators lead their pieces: Bonn, Oak and 2008 give `/
 * Book. - Bonn : Oak, 2008.`, and without a city the ` - ` goes along with it. `citationStyle`
 * returns these styles unchanged for German texts.
 */
const gost = {
  ...authorYear,
  cited: '{author}[, {year}]',
  pages: { one: 'стр. ', many: 'стр. ' },
  names: 'initials',
  and: ', ',
  entries: {
    book: '^{authors}^ {title} [{edition} ]/ Book.[ - Vol. {volume}][ - {city}][ : {publisher}][, {year}].[ - {pages} p.]',
    journal:
      '^{authors}^ {title}[ // {container}]. -[ {city} :][ {publisher},][ {year}].[ - {issue}][ : Vol. {volume}][. - pp. {pages}].',
    section: '^{authors}^ {title}[ // {container}][ / {editors}]. -[ {city} :][ {publisher},][ {year}].',
    web: '^{authors}^ {title}[ // {container}].[ - {date}.][ - {accessed}.][ - {url}].',
    patent: '^{authors}^ {title} / Patent[ {patent}].[ {country}.][ - {year}].',
    case: '^{authors}^ {title} / Case.[ - {year}].',
    interview: '^{authors}^ {title} / Interview.[ - {date}].',
    work: '^{authors}^ {title}.[ - {medium}.][ - {city}.][ - {year}].',
  },
} as const;

/**
 * `satisfies` checks each style against `CitationStyle` and yet keeps the exact keys, from which
 * `CitationStyleName` is made. Keys matter beyond that: those that start with GB, GOST or SIST are
 * never put into German. So does the wording of the patterns, since the German table replaces
 * exact pieces such as `Available at:`; a pattern worded otherwise stays English there. As an
 * example, `*{container}[, {volume}]*[({issue})][, {pages}].` gives `Water, 3(2), 4-9.`, and
 * `Water, 3, 4-9.` without an issue.
 */
export const citationStyles = {
  APA: {
    ...authorYear,
    label: 'APA',
    hangs: true,
    file: 'APASixthEditionOfficeOnline.xsl',
    cited: '{author}[, {year}]',
    pages: { one: 'p. ', many: 'pp. ' },
    names: 'initials',
    and: ', & ',
    dates: 'yearFirst',
    listsNoYear: true,
    entries: {
      book: '{authors.}[ ({year}).] *{title}[ ({edition} ed.)][ (Vol. {volume})].*[ {city}:][ {publisher}.]',
      journal: '{authors.}[ ({year}).] {title}. *{container}[, {volume}]*[({issue})][, {pages}].',
      section:
        '{authors.}[ ({year}).] {title}.[ In {editors},] *{container}*[ (pp. {pages})].[ {city}:][ {publisher}.]',
      web: '{authors.}[ ({date}).] *{title}.*[ Retrieved from {container}:][ {url}]',
      patent: '{authors.}[ ({year}).] {title}.[ *[{country} ]Patent No. {patent}.*]',
      case: '{authors.}[ ({year}).] *{title}.*',
      interview: '{authors.}[ ({date}).] {title} \\[Interview\\].',
      work: '{authors.}[ ({year}).] *{title}.*[ \\[{medium}\\].][ {city}.]',
    },
  },
  Chicago: {
    ...authorYear,
    label: 'Chicago',
    hangs: true,
    file: 'CHICAGO.XSL',
    listsNoYear: true,
    cited: '{author}[ {year}]',
    pages: { one: '', many: '' },
    names: 'given',
    and: ', and ',
    dates: 'monthFirst',
    entries: {
      book: '{authors.}[ {year}.] *{title}.*[ {edition}.][ Vol. {volume}.][ {city}:][ {publisher}.]',
      journal: '{authors.}[ {year}.] "{title}." *{container}*[ {volume}][ ({issue})][: {pages}].',
      section:
        '{authors.}[ {year}.] "{title}."[ In *{container}*][, by {editors}][, {pages}].[ {city}:][ {publisher}.]',
      web: '{authors.}[ {year}.] *{title}.*[ {date}.][ Accessed {accessed}.][ {url}.]',
      patent: '{authors.}[ {year}.] *{title}.*[ [{country} ]Patent {patent}.]',
      case: '{authors.}[ {year}.] *{title}.*',
      interview: '{authors.}[ {year}.] "{title}." Interview[, {on}].',
      work: '{authors.}[ {year}.] *{title}.*[ {medium}.][ {city}.]',
    },
  },
  GB7714: {
    ...authorYear,
    label: 'GB7714',
    file: 'GB.XSL',
    cited: '{author}[, {year}]',
    pages: { one: '', many: '' },
    names: 'given',
    and: ', ',
    dates: 'numbers',
    entries: {
      book: '{authors.}[ {year}.] {title}\\[M\\].[ {edition}.][ Vol. {volume}.][ {city}:][ {publisher}][: {pages}].',
      journal: '{authors.}[ {year}.] {title}\\[J\\]. {container}[, {volume}][({issue})][: {pages}].',
      section:
        '{authors.}[ {year}.] {title}\\[M\\].[ {editors}.] {container}.[ {city}:][ {publisher}][: {pages}].',
      web: '{authors.}[ {year}.] {title}\\[OL\\]. {container}.[ {date}.][ \\[{accessed}\\].][ {url}.]',
      patent: '{authors.}[ {year}.] {title}\\[P\\].[ {country}.][ {patent}.]',
      case: '{authors.}[ {year}.] {title}\\[Z\\].',
      interview: '{authors.}[ {date}.] {title}\\[Z\\].',
      work: '{authors.}[ {year}.] {title}\\[Z\\].[ {medium}.][ {city}.]',
    },
  },
  GOSTName: { ...gost, label: 'GOST – Name Sort', file: 'GostName.XSL' },
  GOSTTitle: { ...gost, label: 'GOST – Title Sort', file: 'GostTitle.XSL', order: 'title' },
  Harvard: {
    ...authorYear,
    label: 'Harvard – Anglia',
    file: 'HarvardAnglia2008OfficeOnline.xsl',
    listsNoYear: true,
    cited: '{author}[, {year}]',
    pages: { one: 'p. ', many: 'pp. ' },
    names: 'initials',
    and: ' & ',
    entries: {
      book: '{authors}[, {year}.] *{title}.*[ {edition} ed.][ Vol. {volume}.][ {city}:][ {publisher}.]',
      journal: '{authors}[, {year}.] {title}. *{container}*[, {date}][, {volume}][({issue})][, pp. {pages}].',
      section:
        '{authors}[, {year}.] {title}.[ In: {editors}, ed.] *{container}.*[ {city}:][ {publisher}][, pp. {pages}].',
      web: '{authors}[, {year}.] *{title}.* \\[Online\\][ Available at: {url}][ \\[Accessed {accessed}\\].]',
      patent: '{authors}[, {year}.] *{title}.*[ {country}.][ Patent No. {patent}.]',
      case: '{authors}[, {year}.] *{title}.*',
      interview: '{authors}[, {year}.] *{title}.* \\[Interview\\][ ({on})].',
      work: '{authors}[, {year}.] *{title}.*[ \\[{medium}\\].][ {city}.]',
    },
  },
  IEEE: {
    label: 'IEEE',
    file: 'IEEE2006OfficeOnline.xsl',
    around: ['', ''],
    between: ', ',
    cited: '\\[{number}[, {locator}]\\]',
    pages: { one: 'p. ', many: 'pp. ' },
    order: 'cited',
    names: 'initialsFirst',
    and: ' and ',
    entries: {
      book: '\\[{number}\\]\t{authors}, *{title},*[ {edition} ed.,][ vol. {volume},][ {city}:][ {publisher}][, {year}].',
      journal:
        '\\[{number}\\]\t{authors}, "{title}," *{container}*[, vol. {volume}][, no. {issue}][, pp. {pages}][, {date}].',
      section:
        '\\[{number}\\]\t{authors}, "{title},"[ in *{container}*][, {editors}, Ed.][, {city}][, {publisher}][, {year}][, pp. {pages}].',
      web: '\\[{number}\\]\t{authors}, "{title},"[ {container},][ {date}.] \\[Online\\].[ Available: {url}.][ \\[Accessed {accessed}\\].]',
      patent: '\\[{number}\\]\t{authors}, "{title},"[ [{country} ]Patent {patent}][, {year}].',
      case: '\\[{number}\\]\t{authors}, *{title}*[, {year}].',
      interview: '\\[{number}\\]\t{authors}, "{title}." \\[Interview\\].[ {date}.]',
      work: '\\[{number}\\]\t{authors}, *{title}.*[ \\[{medium}\\].][ {city},][ {year}].',
    },
  },
  ISO690Date: {
    ...authorYear,
    label: 'ISO 690 – First Element and Date',
    file: 'ISO690.XSL',
    cited: '{author}[, {year}]',
    pages: { one: 'p. ', many: 'pp. ' },
    names: 'given',
    and: ' and ',
    entries: {
      book: '^{authors.}[ {year}.]^ *{title}.*[ {edition}.][ Vol. {volume}.][ {city} :][ {publisher}[, {year}]].',
      journal:
        '^{authors.}[ {year}.]^ {title}.[ *{container}.*[ {year}]][, Vol. {volume}][, {issue}][, pp. {pages}].',
      section:
        '^{authors.}[ {year}.]^ {title}.[ \\[ed.\\] {editors}.] *{container}.*[ {city} :][ {publisher}[, {year}]][, pp. {pages}].',
      web: '^{authors.}[ {year}.]^ {title}. *{container}.* \\[Online\\][ {date}.][ \\[Cited: {accessed}.\\]][ {url}.]',
      patent: '^{authors.}[ {year}.]^ *{title}.*[ Patent {patent}.][ {country}.]',
      case: '^{authors.}[ {year}.]^ *{title}.*',
      interview: '^{authors.}[ {year}.]^ *{title}.* Interview[, {on}].',
      work: '^{authors.}[ {year}.]^ *{title}.*[ \\[{medium}\\].][ {city}.]',
    },
  },
  ISO690: {
    label: 'ISO 690 – Numerical Reference',
    file: 'ISO690Nmerical.XSL',
    around: ['(', ')'],
    between: ', ',
    cited: '{number}',
    pages: { one: 'p. ', many: 'pp. ' },
    order: 'cited',
    names: 'given',
    and: ' and ',
    entries: {
      book: '{number}. ^{authors.}^ *{title}.*[ {edition}.][ Vol. {volume}.][ {city} :][ {publisher}][, {year}].',
      journal:
        '{number}. *{title}.* ^{authors.}^[ {city} :][ {publisher},][ {year}][, {container}][, Vol. {volume}][, {issue}][, pp. {pages}].',
      section:
        '{number}. ^{authors.}^ {title}.[ \\[ed.\\] {editors}.] *{container}.*[ {city} :][ {publisher}][, {year}][, pp. {pages}].',
      web: '{number}. ^{authors.}^ {title}. *{container}.* \\[Online\\][ {date}.][ \\[Cited: {accessed}.\\]][ {url}.]',
      patent: '{number}. ^{authors.}^ *{title}.*[ Patent {patent}.][ {country}.][ {year}.]',
      case: '{number}. ^{authors.}^ *{title}.*[ {year}.]',
      interview: '{number}. ^{authors.}^ *{title}.* Interview[, {date}].',
      work: '{number}. ^{authors.}^ *{title}.*[ \\[{medium}\\].][ {city},][ {year}].',
    },
  },
  MLA: {
    ...authorYear,
    label: 'MLA',
    hangs: true,
    file: 'MLASeventhEditionOfficeOnline.xsl',
    cited: '{author}[ {locator}]',
    pages: { one: '', many: '' },
    names: 'given',
    and: ' and ',
    entries: {
      book: '{authors.} *{title}.*[ {edition}.][ Vol. {volume}.][ {city}:][ {publisher}][, {year}]. Print.',
      journal: '{authors.} "{title}." *{container}*[ {volume}][.{issue}][ ({year})][: {pages}]. Print.',
      section:
        '{authors.} "{title}." *{container}.*[ Ed. {editors}.][ {city}:][ {publisher}][, {year}].[ {pages}.] Print.',
      web: '{authors.} *{title}.*[ {date}.] Web.[ {accessed}.][ <{url}>.]',
      patent: '{authors.} *{title}.*[ [{country} ]Patent {patent}.][ {year}.]',
      case: '{authors.} *{title}.*[ {year}.]',
      interview: '{authors.} "{title}." Interview.[ {date}.]',
      work: '{authors.} *{title}.*[ {year}.][ {city}.][ {medium}.]',
    },
  },
  SIST02: {
    ...authorYear,
    label: 'SIST02',
    file: 'SIST02.XSL',
    cited: '{author}[, {year}]',
    pages: { one: 'p. ', many: 'p. ' },
    names: 'given',
    and: ', ',
    dates: 'numbers',
    entries: {
      book: '{authors.} {title}.[ {edition},][ vol. {volume},][ {city},][ {publisher}][, {year}][, {pages}p].',
      journal: '{authors.} {title}. {container}.[ {year}][, vol. {volume}][, no. {issue}][, p. {pages}].',
      section:
        '{authors.} "{title}". {container}.[ {editors}.][ {city},][ {publisher}][, {year}][, p. {pages}].',
      web: '{authors.} "{title}". {container}.[ {date}.][ {url}][, (accessed {accessed})].',
      patent: '{authors.} {title}.[ {country}.][ Patent {patent}.][ {year}.]',
      case: '{authors.} {title}.[ {year}.]',
      interview: '{authors.} "{title}". Interview.[ {date}.]',
      work: '{authors.} {title}.[ {medium}.][ {city},][ {year}].',
    },
  },
  Turabian: {
    ...authorYear,
    label: 'Turabian',
    hangs: true,
    file: 'TURABIAN.XSL',
    cited: '{author}[ {year}]',
    pages: { one: '', many: '' },
    names: 'given',
    and: ', and ',
    dates: 'monthFirst',
    entries: {
      book: '{authors.} *{title}.*[ {edition}.][ Vol. {volume}.][ {city}:][ {publisher}][, {year}].',
      journal: '{authors.} "{title}." *{container}*[ {volume}][, no. {issue}][ ({date})][: {pages}].',
      section:
        '{authors.} "{title}."[ In *{container}*][, by {editors}][, {pages}].[ {city}:][ {publisher}][, {year}].',
      web: '{authors.} *{title}.*[ {date}.][ {url}][ (accessed {accessed})].',
      patent: '{authors.} *{title}.*[ [{country} ]Patent {patent}][, {year}].',
      case: '{authors.} *{title}.*[ {year}.]',
      interview: '{authors.} "{title}." Interview[, {date}].',
      work: '{authors.} *{title}.*[ {medium}.][ {city},][ {year}].',
    },
  },
} as const satisfies Readonly<Record<string, CitationStyle>>;

/**
 * Follows from the keys, so a style added above is a valid name at once. `Object.keys` gives plain
 * strings, which is why loops over the styles have to cast them to this.
 */
export type CitationStyleName = keyof typeof citationStyles;
