// What a field of a mail merge says for one record.

import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { inheritedFont, stylesOf } from '#docx/edit/format/inherited-look.ts';
import { hasCodeFirst, withCodeFirst } from '#docx/edit/merge/address-order.ts';
import { addressBlock, greetingLine, USUAL_BLOCK } from '#docx/edit/merge/address-parts.ts';
import type { MergeCursor } from '#docx/edit/merge/recipients.ts';
import { formatDateTime } from '#docx/edit/references/fields/date-picture.ts';
import { dayIn } from '#docx/edit/references/fields/day-in.ts';
import type { InlineItem } from '#docx/edit/text/inline-items.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { FieldCodePiece, InnerField } from '#docx/model/run.ts';
import { fieldParts, firstArgument, hasSwitch, switchArgument } from '#docx/read/fields/field-code.ts';
import { holds } from '#docx/read/fields/values/comparison.ts';
import { flatCode } from '#docx/read/fields/values/flat-code.ts';
import { formulaResult, numberIn, numberText } from '#docx/read/fields/values/formula.ts';
import { typedNumber } from '#docx/read/fields/values/typed-values.ts';
import { amountWords } from '#docx/read/numbering/counters/number-words.ts';

/** What SET and ASK fields have said for this record, by names in lower case. */
export type MergeBookmarks = Map<string, string>;

/** What is written to one recipient. */
export interface MergedRecord {
  readonly cursor: MergeCursor;
  readonly bookmarks: MergeBookmarks;
  /** That of the document. */
  readonly language: string;
  /** What the styles of a paragraph's text say, by the name of the text's own style. */
  readonly styled?: (textStyle: string | undefined) => string | undefined;
  /** The sign before a fraction, in the document. */
  readonly decimal?: string;
  /** What a person answered to the fields that ask, by their codes; without it, their fields stay. */
  readonly answers?: Answers;
}

/** How a document writes dates and numbers. */
export const writingOf = ({ defaultLanguage = '', decimalSymbol }: WordDocumentModel) => ({
  language: defaultLanguage,
  decimal: decimalSymbol,
});

export type Answers = ReadonlyMap<string, string>;

export interface MergedText {
  readonly text: string;
  /** This copy isn't wanted. */
  readonly skips?: boolean;
  /** The text is this argument of the field's code. */
  readonly chosen?: number;
}

const cases: Readonly<Record<string, (text: string) => string>> = {
  upper: text => text.toUpperCase(),
  lower: text => text.toLowerCase(),
  firstcap: text => text.charAt(0).toUpperCase() + text.slice(1),
  caps: text =>
    text.replace(/(^|\s)(\S)/gu, (_, blank: string, letter: string) => blank + letter.toUpperCase()),
};

type Written = Pick<MergedRecord, 'language' | 'decimal'>;

/** A text as a field's switches want it; `stored` is the number or date that it stands for, where the list knows it. */
function shaped(
  text: string,
  args: readonly string[],
  { language, decimal }: Written,
  stored?: number | Date,
): string {
  const [date, number] = [switchArgument(args, '@'), switchArgument(args, '#')];
  const day = date === undefined ? undefined : stored instanceof Date ? stored : dayIn(text, language);
  // A list shows 0.05 as 5%, and the picture's sign is no more than that.
  const known = typeof stored === 'number' && !text.includes('%') ? stored : undefined;
  const value = number === undefined ? undefined : (known ?? typedNumber(text, decimal));
  const written = day
    ? formatDateTime(day, date!, language)
    : value === undefined
      ? text
      : numberText(value, number, decimal);
  const asked = args.flatMap((each, at) => (each === '\\*' ? [args[at + 1]?.toLowerCase() ?? ''] : []));
  const amount = known ?? (asked.some(each => each in amountWords) ? typedNumber(text, decimal) : undefined);
  // The words are English: elsewhere, figures say it better.
  const isSpelled = amount !== undefined && amount >= 0 && amount < 999_999 && /^(?:en\b|$)/i.test(language);
  const spelled = (format: string) => (isSpelled ? amountWords[format]?.(amount) : undefined);
  return asked.reduce((result, format) => spelled(format) ?? cases[format]?.(result) ?? result, written);
}

/** The record in the language that the text of a field has of its own. */
export function inOwnLanguage(record: MergedRecord, { node, parts }: InlineItem): MergedRecord {
  const run = parts ? parts[0]!.node : first(node, 'r');
  const look = first(run, 'rPr');
  const said = attribute(first(look, 'lang'), 'val');
  const language = said ?? record.styled?.(attribute(first(look, 'rStyle'), 'val'));
  return language ? { ...record, language } : record;
}

/** The same record for the text of a paragraph. */
export function inParagraph<Of extends MergedRecord>(
  record: Of,
  paragraph: LosslessNode,
  model: WordDocumentModel,
): Of {
  const style = attribute(first(first(paragraph, 'pPr'), 'pStyle'), 'val');
  return { ...record, styled: textStyle => inheritedFont(stylesOf(model), style, textStyle).language };
}

/** Nothing for a field that a merge leaves as it is, such as a page number. */
export function mergedText(pieces: readonly FieldCodePiece[], record: MergedRecord): MergedText | undefined {
  const { cursor, bookmarks, decimal, answers } = record;
  const code = mergedCode(pieces, record);
  if (/^\s*=/.test(code)) {
    let isOfRecord = isMergeField(pieces);
    const named = (name: string) => {
      const text = bookmarks.get(name.toLowerCase());
      isOfRecord ||= text !== undefined;
      return text === undefined ? undefined : (numberIn(text, decimal) ?? 0);
    };
    const text = formulaResult(code, { named, ...(decimal && { decimal }) });
    // What can't be computed must not go on showing what it came to for somebody else.
    if (isOfRecord) return { text: text ?? '' };
    return text === undefined || !mentions(pieces) ? undefined : { text };
  }
  const { name, args } = fieldParts(code);
  const isTrue = () =>
    holds(args[0] ?? '', args[1] ?? '=', args[2] ?? '', {
      decimal,
      dayIn: text => dayIn(text, record.language),
    });
  switch (name) {
    case 'MERGEFIELD': {
      const value = cursor.value(args[0] ?? '');
      if (value === undefined) return { text: `«${args[0] ?? ''}»` };
      const text = shaped(value, args, record, cursor.stored(args[0] ?? ''));
      const around = (letter: string) => (text === '' ? '' : (switchArgument(args, letter) ?? ''));
      return { text: around('b') + text + around('f') };
    }
    case 'MERGEREC':
      return { text: String(cursor.record) };
    case 'MERGESEQ':
      return { text: String(cursor.sequence) };
    case 'ADDRESSBLOCK': {
      const [wanted, home] = [switchArgument(args, 'c') ?? '0', switchArgument(args, 'e') ?? ''];
      const hasCountry = (country: string) =>
        wanted === '1' || (wanted === '2' && country.toLowerCase() !== home.trim().toLowerCase());
      const country = hasSwitch(args, 'd') ? cursor.part('COUNTRY') : '';
      const given = switchArgument(args, 'f') ?? USUAL_BLOCK;
      const pattern = hasCodeFirst(country, switchArgument(args, 'l')) ? withCodeFirst(given) : given;
      return { text: addressBlock(pattern, part => cursor.part(part), hasCountry) };
    }
    case 'GREETINGLINE': {
      const unknown = switchArgument(args, 'e') ?? '';
      return { text: greetingLine(switchArgument(args, 'f') ?? '', part => cursor.part(part), unknown) };
    }
    case 'QUOTE':
      return isOfRecord(pieces, record)
        ? { text: shaped(firstArgument(args) ?? '', args, record) }
        : undefined;
    case 'IF': {
      const chosen = isTrue() ? 3 : 4;
      return { text: args[chosen] ?? '', chosen };
    }
    case 'NEXT':
    case 'NEXTIF':
      if (name === 'NEXT' || isTrue()) cursor.next();
      return { text: '' };
    case 'SKIPIF':
      return { text: '', skips: isTrue() };
    case 'SET':
      bookmarks.set((args[0] ?? '').toLowerCase(), args[1] ?? '');
      return { text: '' };
    case 'ASK':
      bookmarks.set(
        (args[0] ?? '').toLowerCase(),
        answers?.get(code.trim()) ?? switchArgument(args, 'd') ?? '',
      );
      return { text: '' };
    case 'FILLIN': {
      const text = answers?.get(code.trim()) ?? switchArgument(args, 'd');
      return text === undefined ? undefined : { text: shaped(text, args, record) };
    }
  }
  const set = bookmarks.get((name === 'REF' ? (firstArgument(args) ?? '') : name).toLowerCase());
  return set === undefined || hasSwitch(args, 'p') ? undefined : { text: shaped(set, args, record) };
}

/** A code with what the fields in it say for the record. */
export const mergedCode = (pieces: readonly FieldCodePiece[], record: MergedRecord): string =>
  flatCode(pieces, ({ code, result }: InnerField) => mergedText(code, record)?.text ?? result);

/** Whether a code has anything to do with the list. */
const mentions = (pieces: readonly FieldCodePiece[]): boolean =>
  pieces.some(piece => typeof piece !== 'string');

/** Whether a field in the code says something of its own for the record. */
export const isOfRecord = (pieces: readonly FieldCodePiece[], record: MergedRecord): boolean =>
  pieces.some(piece => {
    if (typeof piece === 'string') return false;
    // Only a look: the field doesn't move on in the list, or set anything.
    const looked = { ...record, cursor: record.cursor.copy(), bookmarks: new Map(record.bookmarks) };
    return mergedText(piece.code, looked) !== undefined || isOfRecord(piece.code, record);
  });

const MERGE_FIELDS =
  /^\s*(?:MERGEFIELD|MERGEREC|MERGESEQ|ADDRESSBLOCK|GREETINGLINE|NEXT|NEXTIF|SKIPIF|ASK|FILLIN)\b/i;

/** Whether a field, or one in its code, belongs to a merge. */
export const isMergeField = (pieces: readonly FieldCodePiece[]): boolean =>
  pieces.some(piece => (typeof piece === 'string' ? MERGE_FIELDS.test(piece) : isMergeField(piece.code)));
