// What a field shows when it is updated.
import { type CoreField, coreField } from '#core/document-properties/core-fields.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { first, textContent, walkShared } from '#core/lossless/find.ts';
import { hasLocalName } from '#core/lossless/node.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { fieldParts, firstArgument, hasSwitch, switchArgument } from '#docx/read/fields/field-code.ts';
import { formatPageNumber } from '#docx/read/fields/page-fields.ts';
import { referenceNumber } from '#docx/read/numbering/counters/reference-numbers.ts';
import { fieldDatePicture } from './date-language.ts';
import { formatDateTime } from './date-picture.ts';

/** What only the window knows. */
export interface FieldValues {
  readonly now: Date;
  readonly fileName: string;
  readonly pages: number;
  /** The number of the page that a paragraph begins on, in its section's format. */
  readonly pageOf: (paragraph: number) => string | undefined;
}

/**
 * `paragraph` is counted from 0 over the document's paragraphs, as in the bookmarks found here, so
 * both can be handed to `pageOf`.
 */
export interface FieldPlace {
  readonly paragraph: number;
  /** Of a numbered caption: its number. */
  readonly sequence: number;
  /** Of the field's text. */
  readonly language: string | undefined;
}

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
  // Works in two steps: `plainResult` finds the bare text, then `inFormat` applies the `\*`
  // switches to it. An undefined text skips the second step, so the caller can tell “keep the old
  // result” from an empty one.
  const { name, args } = fieldParts(code);
  const text = plainResult(name, args, document, place, values);
  const spell = PAGE_FIELDS.has(name) ? formatPageNumber : referenceNumber;
  return text === undefined ? undefined : inFormat(text, args, spell);
}

function plainResult(
  name: string,
  args: readonly string[],
  document: WordEditingDocument,
  { paragraph, sequence, language }: FieldPlace,
  values: FieldValues,
): string | undefined {
  const picture = switchArgument(args, '@');
  // A picture given with `\@` wins over the usual one of the language.
  const written = (date: Date, usual: string) => formatDateTime(date, picture ?? usual, language ?? '');
  switch (name) {
    case 'PAGE':
      return values.pageOf(paragraph);
    case 'NUMPAGES':
      return String(values.pages);
    case 'DATE':
      return written(values.now, fieldDatePicture('date', language));
    case 'TIME':
      return written(values.now, fieldDatePicture('time', language));
    case 'FILENAME':
      // With `\p` the path is wanted too, and `values` holds just the name, so the result stays.
      return hasSwitch(args, 'p') ? undefined : values.fileName;
    case 'SEQ':
      return String(sequence);
    case 'PAGEREF': {
      const found = bookmarkAt(document, firstArgument(args));
      // The page is that of the paragraph where the bookmark begins, even if it reaches over
      // several. An unknown bookmark gives undefined.
      return found && !hasSwitch(args, 'p') ? values.pageOf(found.paragraph) : undefined;
    }
    case 'REF': {
      // Numbers and words such as “above” need more than the text.
      const isPlain = !['n', 'r', 'w', 'p', 'f', 'd'].some(each => hasSwitch(args, each));
      return isPlain ? bookmarkAt(document, firstArgument(args))?.text : undefined;
    }
  }
  const property = properties[name];
  if (!property) return undefined;
  const stored = coreText(document, property);
  // DATE itself was answered in the switch, so this lets through just the three stored dates. The
  // other properties are returned as they are written.
  if (!/DATE$/.test(name) || stored === undefined) return stored;
  const date = new Date(stored);
  // A stored text that can't be read as a date leaves the field's result alone.
  return Number.isNaN(date.getTime())
    ? undefined
    : written(date, `${fieldDatePicture('date', language)} ${fieldDatePicture('time', language)}`);
}

function coreText({ package: pkg }: WordEditingDocument, name: CoreField): string | undefined {
  // A package without this part has none of the properties, and those fields then keep what they
  // show.
  const part = pkg.has('docProps/core.xml') ? first(storedTree(pkg, 'docProps/core.xml')) : undefined;
  const field = part && coreField(part, name);
  return field && textContent(field);
}

const cases: Readonly<Record<string, (text: string) => string>> = {
  UPPER: text => text.toUpperCase(),
  LOWER: text => text.toLowerCase(),
  FIRSTCAP: text => text.charAt(0).toUpperCase() + text.slice(1),
  // Just the first character after a blank changes, the rest stays: “new yORK” becomes “New YORK”.
  CAPS: text =>
    text.replace(/(^|\s)(\S)/g, (_, blank: string, letter: string) => blank + letter.toUpperCase()),
};

/**
 * The case of these keys carries meaning, `roman` giving iv and `ROMAN` IV, so they are looked up
 * exactly as typed, unlike those of `cases`.
 */
const numberFormats: Readonly<Record<string, string>> = {
  ROMAN: 'upperRoman',
  roman: 'lowerRoman',
  ALPHABETIC: 'upperLetter',
  alphabetic: 'lowerLetter',
  Arabic: 'decimal',
};

/** Their letters go on differently: page 28 is BB, a figure of that number AB. */
const PAGE_FIELDS = new Set(['PAGE', 'NUMPAGES', 'PAGEREF']);

/** Each `\*` asks for a form of the text. */
function inFormat(
  text: string,
  args: readonly string[],
  spell: (value: number, format: string) => string,
): string {
  // A `\*` at the very end has no format after it; the empty string stands in and matches nothing.
  const asked = args.flatMap((each, at) => (each === '\\*' ? [args[at + 1] ?? ''] : []));
  // Formats apply in the order written, each to the result of the one before: 4 with `\* roman \*
  // Upper` becomes iv, then IV. A name in neither table, such as MERGEFORMAT, changes nothing.
  return asked.reduce((result, format) => {
    const numbers = numberFormats[format];
    // Only a text made wholly of digits is spelled as a number; words pass on to `cases`.
    if (numbers && /^\d+$/.test(result)) return spell(Number(result), numbers);
    return cases[format.toUpperCase()]?.(result) ?? result;
  }, text);
}

interface Bookmark {
  readonly paragraph: number;
  readonly text: string;
}

/**
 * Bookmarks are collected once for each document object and live as long as it does. This holds
 * only while that object's paragraphs stay as they were at the first lookup; an edited document
 * has to come as a new object.
 */
const marks = new WeakMap<WordEditingDocument, ReadonlyMap<string, Bookmark>>();

function bookmarkAt(document: WordEditingDocument, name: string | undefined): Bookmark | undefined {
  if (name === undefined) return undefined;
  let found = marks.get(document);
  if (!found) marks.set(document, (found = bookmarksOf(document)));
  return found.get(name.toLowerCase());
}

/** Names are the same in either case. A bookmark over several paragraphs has a line for each. */
function bookmarksOf({ paragraphs }: WordEditingDocument): ReadonlyMap<string, Bookmark> {
  const found = new Map<string, Bookmark>();
  // Bookmarks begun but not yet ended, by id, because an end mark is matched by its id and not by
  // a name. They are kept across paragraphs, so a bookmark may end in a later one.
  const open = new Map<
    string,
    { readonly name: string; readonly paragraph: number; readonly offset: number }
  >();
  for (const [paragraph, { node, text }] of paragraphs.entries()) {
    // A quick look that spares paragraphs without bookmarks the work of laying out their inline
    // items.
    const isMarked = ['bookmarkStart', 'bookmarkEnd'].some(name => walkShared(node, name).length > 0);
    if (!isMarked) continue;
    for (const item of positioned(flattenInline(node))) {
      const id = attribute(item.node, 'id') ?? '';
      if (hasLocalName(item.node, 'bookmarkStart')) {
        const name = attribute(item.node, 'name')?.toLowerCase();
        if (name) open.set(id, { name, paragraph, offset: item.start });
      } else if (hasLocalName(item.node, 'bookmarkEnd')) {
        const begun = open.get(id);
        open.delete(id);
        // An end whose start is absent or had no name is passed over.
        if (!begun) continue;
        const lines = paragraphs.slice(begun.paragraph, paragraph + 1).map(each => each.text);
        // The end is cut before the beginning, because within one paragraph both are the same line
        // and cutting the front first would shift the end's offset. In “See Table 4 here” with
        // offsets 4 and 11, this leaves “See Table 4”, then “Table 4”.
        lines[lines.length - 1] = text.slice(0, item.start);
        lines[0] = lines[0]!.slice(begun.offset);
        // Stored when the end is met, so of two bookmarks with one name the later to end wins.
        // Object characters go only now, since the offsets count them.
        found.set(begun.name, {
          paragraph: begun.paragraph,
          text: lines.join('\n').replaceAll('\uFFFC', ''),
        });
      }
    }
  }
  // A bookmark that never ends isn't in the map, and fields that refer to it keep their result.
  return found;
}
