// What a field shows when it is updated.
import { type CoreField, coreField } from '#core/document-properties/core-fields.ts';
import { parseCustomProperties } from '#core/document-properties/custom-properties.ts';
import { first, textContent, walkShared } from '#core/lossless/find.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { noteParagraph, textBody } from '#docx/edit/document/text-body.ts';
import { hasBookmark } from '#docx/edit/references/bookmarks.ts';
import { fieldDatePicture } from '#docx/edit/references/fields/date-language.ts';
import { formatDateTime } from '#docx/edit/references/fields/date-picture.ts';
import { dayIn } from '#docx/edit/references/fields/day-in.ts';
import { chapterAt } from '#docx/edit/references/listed/chapters.ts';
import { BODY } from '#docx/model/addresses.ts';
import {
  fieldParts,
  firstArgument,
  hasSwitch,
  namedText,
  switchArgument,
} from '#docx/read/fields/field-code.ts';
import { formatPageNumber } from '#docx/read/fields/page-fields.ts';
import {
  allParagraphs,
  bodyStyleReferenceResult,
  matchesStyleReference,
  styleReferenceResult,
} from '#docx/read/fields/style-references.ts';
import { holds } from '#docx/read/fields/values/comparison.ts';
import { formulaResult, numberReader, numberText } from '#docx/read/fields/values/formula.ts';
import { formatCounter } from '#docx/read/numbering/counters/list-counters.ts';
import { referenceNumber } from '#docx/read/numbering/counters/reference-numbers.ts';
import { tr } from '#types/tr.ts';
import { behindBreaks } from './behind-breaks.ts';
import { type BookmarkText, bookmarkNamed } from './bookmark-texts.ts';
import { cellNumbers } from './cell-numbers.ts';
import { paragraphNumber } from './paragraph-numbers.ts';

/** What only the window knows. */
export interface FieldValues {
  readonly now: Date;
  readonly fileName: string;
  /** With its folder; nothing for a document that was never saved. */
  readonly filePath?: string | undefined;
  readonly pages: number;
  /**
   * The number of the page that a paragraph begins on, or a place in it, in its section's format. `story` is the document
   * with the paragraph's story open, where that is another one.
   */
  readonly pageOf: (paragraph: number, offset?: number, story?: WordEditingDocument) => string | undefined;
  /** How many pages the section has in which a place stands. */
  readonly sectionPages?: (paragraph: number, offset: number) => number | undefined;
  /**
   * Where a count is left out, its field keeps the result it has.
   */
  readonly words?: number;
  readonly characters?: number;
}

export interface FieldPlace {
  readonly paragraph: number;
  /** Of a numbered caption: its number. */
  readonly sequence: number;
  /** Of the field's text. */
  readonly language: string | undefined;
  /** Where the field stands in its paragraph. */
  readonly offset: number;
}

/**
 * Fields that show a core property, by field name. A name that is neither here nor in the switch
 * of `plainResult` is tried as a bookmark.
 */
const properties: Readonly<Record<string, CoreField>> = {
  TITLE: 'title',
  SUBJECT: 'subject',
  AUTHOR: 'creator',
  KEYWORDS: 'keywords',
  COMMENTS: 'description',
  LASTSAVEDBY: 'lastModifiedBy',
  REVNUM: 'revision',
  CREATEDATE: 'created',
  SAVEDATE: 'modified',
  PRINTDATE: 'lastPrinted',
};

/** The new text; nothing for a field that keeps its result, because it isn't known or has nothing to find. */
export function fieldResult(
  code: string,
  document: WordEditingDocument,
  place: FieldPlace,
  values: FieldValues,
): string | undefined {
  // Formulas and all other fields take separate ways to their text, but both end in `inFormat`, so
  // `\*` works for either. An undefined result skips the formatting and reaches the caller as it
  // is.
  const { name, args } = fieldParts(code);
  if (/^\s*=/.test(code)) {
    // The `\*` formats are cut out before calculating, since they are no part of the expression;
    // `args` still holds them for `inFormat`. A `\#` picture stays in the code, because
    // `formulaResult` reads it there. So `=2+3 \* roman` is calculated as 5 and only then spelled
    // as a numeral.
    const number = formula(code.replace(/\\\*\s*\w+/g, ''), document, place);
    return number === undefined ? undefined : inFormat(number, args, referenceNumber);
  }
  const found = plainResult(name, args, { document, place, values });
  const picture = switchArgument(args, '#');
  // A `\#` picture applies to bare digits only: 12 is put through it, while a result such as "iv"
  // or "3.5" stays as found.
  const text = picture && found && /^\d+$/.test(found) ? numberText(Number(found), picture) : found;
  const spell = PAGE_FIELDS.has(name) ? formatPageNumber : referenceNumber;
  return text === undefined ? undefined : inFormat(text, args, spell);
}

function formula(code: string, document: WordEditingDocument, { paragraph }: FieldPlace): string | undefined {
  const decimal = document.model.decimalSymbol;
  const { read, isShare, money } = numberReader(decimal);
  const cells = cellNumbers(document, paragraph, read);
  // A bookmark that exists but holds no number counts as 0, whereas an unknown name stays
  // undefined, so the two remain distinct for the formula.
  const named = (name: string) => {
    const bookmark = bookmarkNamed(document, name);
    return bookmark && (read(bookmark.text) ?? 0);
  };
  // Outside a table there are no cells to read, and the key is then left out rather than set to
  // undefined.
  return formulaResult(code, { named, decimal, isShare, money, ...(cells && { cells }) });
}

interface Asked {
  readonly document: WordEditingDocument;
  readonly place: FieldPlace;
  readonly values: FieldValues;
}

/**
 * Tries the fixed field names first, then the core properties, and at last takes the name itself
 * for a bookmark. Undefined means that the field keeps its result.
 */
function plainResult(name: string, args: readonly string[], asked: Asked): string | undefined {
  const { document, place, values } = asked;
  const { paragraph, sequence, language } = place;
  const picture = switchArgument(args, '@');
  // A picture given with `\@` goes before the usual one, for the stored dates at the end of this
  // method as well.
  const written = (date: Date, usual: string) => formatDateTime(date, picture ?? usual, language ?? '');
  const counted = (value: number | undefined) => (value === undefined ? undefined : String(value));
  switch (name) {
    case 'PAGE':
      return values.pageOf(paragraph, place.offset);
    case 'NUMPAGES':
      return String(values.pages);
    case 'SECTIONPAGES':
      return counted(values.sectionPages?.(paragraph, place.offset));
    case 'NUMWORDS':
      return counted(values.words);
    case 'NUMCHARS':
      return counted(values.characters);
    case 'SECTION':
      return String(sectionNumber(document, paragraph));
    case 'DATE':
      return written(values.now, fieldDatePicture('date', language));
    case 'TIME':
      return written(values.now, fieldDatePicture('time', language));
    case 'FILENAME':
      return hasSwitch(args, 'p') ? values.filePath : values.fileName;
    case 'SEQ':
      return hasSwitch(args, 'h') ? undefined : String(sequence);
    case 'QUOTE':
      // An argument that begins with a backslash is a switch and not the quoted text. Comparing
      // with `false` also turns down a missing argument, for which the optional call gives
      // undefined.
      return args[0]?.startsWith('\\') === false ? args[0] : undefined;
    case 'IF': {
      // The last text may be missing and is then empty: `2 > 3 "a"` shows nothing, while `5 > 3
      // "a"` shows "a". Without the first text, or with an unknown operator, the field keeps its
      // result.
      const [left, operator, right, yes, no = ''] = args;
      if (yes === undefined || !/^(?:=|<>|[<>]=?)$/.test(operator!)) return undefined;
      return holds(left!, operator!, right!, {
        decimal: document.model.decimalSymbol,
        dayIn: text => dayIn(text, language ?? ''),
      })
        ? yes
        : no;
    }
    case 'STYLEREF':
      // The chapter number is only asked for where the style reference gives nothing.
      return styleReference(document, place) ?? chapterReference(document, args, paragraph);
    case 'DOCPROPERTY':
      return namedProperty(document, firstArgument(args));
    case 'PAGEREF':
    case 'REF':
    case 'NOTEREF':
      // A field without an argument isn't gone either; it goes on to `referenceText`, which finds
      // no bookmark and returns nothing.
      if (!isGone(firstArgument(args), document)) return referenceText(name, args, asked);
      if (name !== 'REF') return tr('Error! Bookmark not defined.');
      // A REF may also name a text that a field of the letter sets or asks for, so that is looked
      // up before the error is shown.
      return askedText(firstArgument(args), document) ?? tr('Error! Reference source not found.');
  }
  const property = properties[name];
  // A bare name works like REF: `Total \* Upper` is read as a reference to the bookmark Total.
  // This way passes by `isGone`, so an unknown field keeps its result and gets no error text.
  if (!property) return referenceText('REF', [name, ...args], asked);
  const stored = coreText(document, property);
  // Of the names in `properties` only the three that end in DATE go on to be formatted; other
  // values are returned as stored.
  if (!/DATE$/.test(name) || stored === undefined) return stored;
  const date = new Date(stored);
  return Number.isNaN(date.getTime())
    ? undefined
    : written(date, `${fieldDatePicture('date', language)} ${fieldDatePicture('time', language)}`);
}

/** What a letter sets under this name, or asks for; the name where nobody has answered yet. */
function askedText(name = '', document: WordEditingDocument): string | undefined {
  // The text body is searched even when a header or note is open, so a field there finds the same
  // answers. The first instruction with a matching name wins, in either case.
  const codes = walkShared(textBody(document).tree, 'instrText').map(textContent);
  const found = codes.map(namedText).find(each => each?.name.toLowerCase() === name.toLowerCase());
  return found && (found.text || `«${found.name}»`);
}

/** Whether a reference leads nowhere. */
export const isGone = (name: string | undefined, document: WordEditingDocument): boolean =>
  name !== undefined && [document, textBody(document)].every(story => !hasBookmark(story, name));

function referenceText(
  kind: 'PAGEREF' | 'REF' | 'NOTEREF',
  args: readonly string[],
  { document, place, values }: Asked,
): string | undefined {
  const name = firstArgument(args);
  // A bookmark in the open story goes before one of the same name in the text body.
  const own = bookmarkNamed(document, name);
  // Notes and headers refer to the text.
  const story = own ? document : textBody(document);
  const found = own ?? bookmarkNamed(story, name);
  if (!found || hasSwitch(args, 'f') || hasSwitch(args, 'd')) return undefined;
  // The place is measured in the story that holds the bookmark. For one in the text body, offsets
  // within a note or header would mean nothing, so the paragraph from `noteParagraph` stands in;
  // without one, no side can be told.
  const at = own ? place : { paragraph: noteParagraph(document), offset: 0 };
  const side =
    hasSwitch(args, 'p') && at.paragraph !== undefined ? sideOf(found, at.paragraph, at.offset) : '';
  // If several of these switches are given, the first in this order counts.
  const number = (['n', 'r', 'w'] as const).find(each => hasSwitch(args, each));
  // A bookmark may begin just before a page break while its words stand after it. If the break
  // takes up offsets 0 to 1, the page is asked for at 1; asking at 0 would name the page before.
  const start = behindBreaks(story, found.paragraph, found.start);
  const page = kind === 'PAGEREF' ? values.pageOf(found.paragraph, start, story) : undefined;
  if (kind === 'PAGEREF') {
    if (!side || page === undefined) return page;
    // With `\p`, a target on the field's own page gives just "above" or "below", and one elsewhere
    // gives its number, as in "on page 7".
    return page === values.pageOf(place.paragraph) ? side : tr('on page {page}', { page });
  }
  // With `\p` alone the text is empty, so that only the side remains; together with a number
  // switch both are shown, as in "2.1 above".
  const text =
    kind === 'NOTEREF'
      ? noteNumber(story, found)
      : number
        ? paragraphNumber(story, found.paragraph, number, at.paragraph ?? 0)
        : side
          ? ''
          : found.text;
  // Empty parts are dropped before joining. If nothing is left, the field keeps its result instead
  // of going blank.
  return text === undefined ? undefined : [text, side].filter(Boolean).join(' ') || undefined;
}

/**
 * A bookmark at offset 5 is above a field at offset 9 of the same paragraph; one that begins
 * exactly at the field counts as below.
 */
const sideOf = ({ paragraph, start }: BookmarkText, from: number, offset: number): string =>
  paragraph < from || (paragraph === from && start < offset) ? tr('above') : tr('below');

/** The number that a note's mark in the bookmark shows. */
const noteNumber = (document: WordEditingDocument, { paragraph, start, end, last }: BookmarkText) =>
  paragraphModel(document, paragraph)?.runs.find(
    ({ noteReference, source: { offset = 0 } }) =>
      noteReference && offset >= start && (last > paragraph || offset < end),
  )?.display;

/** As the pages show it, where the field stands in the text. In a header each page shows its own: the first is saved. */
function styleReference(
  document: WordEditingDocument,
  { paragraph, offset }: FieldPlace,
): string | undefined {
  const model = paragraphModel(document, paragraph);
  // The run is matched by its exact offset, so `place.offset` must be where the field's run begins
  // in the model. Otherwise nothing is found and the caller turns to the chapter.
  const run = model?.runs.find(each => each.styleReference && each.source.offset === offset);
  const reference = run?.styleReference;
  if (!reference) return undefined;
  const { blocks } = document.model;
  if (document.story.address === BODY)
    return bodyStyleReferenceResult(blocks, reference, model!) ?? undefined;
  // Outside the body only a field that shows nothing yet is filled, from the first matching
  // paragraph; one with text gives undefined here.
  const first = run.text === '' && allParagraphs(blocks).find(each => matchesStyleReference(each, reference));
  return first ? (styleReferenceResult(first, reference) ?? undefined) : undefined;
}

/** What captions say of the chapter: its heading may have no number, or the caption stands in a text box. */
function chapterReference(
  document: WordEditingDocument,
  args: readonly string[],
  paragraph: number,
): string | undefined {
  const level = firstArgument(args) ?? '';
  // Only a single digit from 1 to 9 together with `\s` asks for a chapter; a style's name fails
  // the test.
  return /^[1-9]$/.test(level) && hasSwitch(args, 's')
    ? chapterAt(document, paragraph, Number(level))?.number
    : undefined;
}

function sectionNumber({ paragraphs }: WordEditingDocument, paragraph: number): number {
  // Section properties in a paragraph close the section that it still belongs to, so the paragraph
  // itself isn't counted. If paragraphs 3 and 7 carry them, paragraph 7 is in section 2 and
  // paragraph 8 in section 3.
  const ended = paragraphs.slice(0, paragraph).filter(({ node }) => first(first(node, 'pPr'), 'sectPr'));
  return ended.length + 1;
}

/**
 * Keys must be in lower case, because names are lowered before the lookup.
 */
const named: Readonly<Record<string, CoreField>> = {
  title: 'title',
  subject: 'subject',
  author: 'creator',
  keywords: 'keywords',
  comments: 'description',
  category: 'category',
  'last author': 'lastModifiedBy',
  'revision number': 'revision',
};

/** Properties beside the usual ones, by their elements. */
const ABOUT_FILE = ['Company', 'Manager', 'Template'];

/**
 * The sources are asked in a fixed order: core properties, the three of `ABOUT_FILE`, then custom
 * ones. A custom property with the name of an earlier kind is therefore not reached.
 */
function namedProperty(document: WordEditingDocument, name: string | undefined): string | undefined {
  if (name === undefined) return undefined;
  const core = named[name.toLowerCase()];
  if (core) return coreText(document, core);
  const { package: pkg } = document;
  const about = pkg.has('docProps/app.xml') ? first(storedTree(pkg, 'docProps/app.xml')) : undefined;
  const extended = ABOUT_FILE.find(each => each.toLowerCase() === name.toLowerCase());
  if (extended) return about && textContent(first(about, extended) ?? '');
  const part = 'docProps/custom.xml';
  const custom = pkg.has(part) ? parseCustomProperties(new TextDecoder().decode(pkg.bytes(part))) : [];
  return custom.find(each => each.name.toLowerCase() === name.toLowerCase())?.value;
}

/**
 * A package without the core part and a part without the element both give undefined. Dates come
 * back as their stored text, and `plainResult` has to parse them.
 */
function coreText({ package: pkg }: WordEditingDocument, name: CoreField): string | undefined {
  const part = pkg.has('docProps/core.xml') ? first(storedTree(pkg, 'docProps/core.xml')) : undefined;
  const field = part && coreField(part, name);
  return field && textContent(field);
}

/**
 * Looked up by the format's name in capitals. FIRSTCAP makes "new york" into "New york"; CAPS
 * raises each letter after a blank and leaves the others, so "new YORK" becomes "New YORK".
 */
const cases: Readonly<Record<string, (text: string) => string>> = {
  UPPER: text => text.toUpperCase(),
  LOWER: text => text.toLowerCase(),
  FIRSTCAP: text => text.charAt(0).toUpperCase() + text.slice(1),
  CAPS: text =>
    text.replace(/(^|\s)(\S)/g, (_, blank: string, letter: string) => blank + letter.toUpperCase()),
};

/**
 * Here the case of the name carries meaning, `roman` against `Roman`, so these are looked up as
 * written and not in capitals.
 */
const numberFormats: Readonly<Record<string, string>> = {
  ROMAN: 'upperRoman',
  Roman: 'upperRoman',
  roman: 'lowerRoman',
  ALPHABETIC: 'upperLetter',
  Alphabetic: 'upperLetter',
  alphabetic: 'lowerLetter',
  Arabic: 'decimal',
};

/** Formats that spell a number, by their names in capitals. */
const spelled: Readonly<Record<string, (value: number) => string | undefined>> = {
  ORDINAL: value => formatCounter(value, 'ordinal'),
  // Lower case leaves the capitals to a format that may follow.
  CARDTEXT: value => formatCounter(value, 'cardinalText')?.toLowerCase(),
  ORDTEXT: value => formatCounter(value, 'ordinalText')?.toLowerCase(),
  ARABICDASH: value => formatPageNumber(value, 'numberInDash'),
};

/** Their letters go on differently: page 28 is BB, a figure of that number AB. */
const PAGE_FIELDS = new Set(['PAGE', 'NUMPAGES', 'SECTIONPAGES', 'PAGEREF']);

/** Each `\*` asks for a form of the text. */
function inFormat(
  text: string,
  args: readonly string[],
  spell: (value: number, format: string) => string,
): string {
  // The format's name is the argument after each `\*`; a last `\*` with no name changes nothing.
  const asked = args.flatMap((each, at) => (each === '\\*' ? [args[at + 1] ?? ''] : []));
  // Formats work from left to right, each on the result of the one before. For 21, `\* CardText \*
  // Caps` first spells the number and then capitalises the words; in the other order Caps meets
  // bare digits, does nothing, and the words stay in lower case.
  return asked.reduce((result, format) => {
    const numbers = numberFormats[format];
    const name = format.toUpperCase();
    if (!/^\d+$/.test(result)) return cases[name]?.(result) ?? result;
    return numbers ? spell(Number(result), numbers) : (spelled[name]?.(Number(result)) ?? result);
  }, text);
}
