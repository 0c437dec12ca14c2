// Splits the texts of one column over the columns beside it.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { inputText } from '#xlsx/edit/cells/input-text.ts';
import type { SheetRef, WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Range } from '#xlsx/model/address.ts';
import { isBlank } from '#xlsx/model/cell.ts';

/**
 * Cuts the texts of a one-column range into fields and writes these from that column rightwards.
 * splitColumn reads the rows and hands each text to splitText, which picks the way of cutting by
 * kind. Both overwrites and textToColumns start from its result. textToColumns doesn't ask
 * overwrites, so a caller that wants to warn of a loss must do so first.
 */
export type SplitOptions =
  | {
      readonly kind: 'delimited';
      /** Each of these characters ends a field. */
      readonly delimiters: string;
      /** Fields within these may hold delimiters; "" for none. */
      readonly qualifier: string;
      /** Several delimiters in a row count as one. */
      readonly consecutive: boolean;
    }
  /** The text is cut after so many characters. */
  | { readonly kind: 'fixed'; readonly breaks: readonly number[] };

/** What becomes of a field: read as if typed, kept as text, or left out. */
export type FieldFormat = 'general' | 'text' | 'skip';

export function splitText(text: string, options: SplitOptions): readonly string[] {
  return options.kind === 'fixed' ? fixedFields(text, options.breaks) : delimitedFields(text, options);
}

function fixedFields(text: string, breaks: readonly number[]): readonly string[] {
  // Counts characters as a reader sees them, so that an emoji of several code units isn't cut
  // apart.
  const characters = Array.from(new Intl.Segmenter().segment(text), ({ segment }) => segment);
  // Breaks may come unsorted and twice; those at the ends or beyond would only add empty fields.
  // For "abcdef" with 4, 2, 2, 9 the cuts are 2 and 4, which gives ab, cd and ef.
  const cuts = [...new Set(breaks)]
    .filter(at => at > 0 && at < characters.length)
    .sort((one, other) => one - other);
  return [0, ...cuts].map((from, at) =>
    characters
      .slice(from, cuts[at] ?? characters.length)
      .join('')
      .trim(),
  );
}

function delimitedFields(
  text: string,
  { delimiters, qualifier, consecutive }: Extract<SplitOptions, { kind: 'delimited' }>,
): readonly string[] {
  const fields: string[] = [];
  let field = '';
  let isQuoted = false;
  let begins = true;
  let afterDelimiter = false;
  for (let at = 0; at < text.length; at++) {
    const character = text[at];
    const isQualifier = qualifier !== '' && character === qualifier;
    // A doubled qualifier inside quotes stands for one. This has to be tested first, since the
    // next branch would take it for the closing one.
    if (isQuoted && isQualifier && text[at + 1] === qualifier) {
      field += qualifier;
      at++;
    } else if (isQualifier && (isQuoted || begins)) {
      // A qualifier opens only at the start of a field; in the middle of one it is plain text.
      isQuoted = !isQuoted;
      begins = false;
      afterDelimiter = false;
    } else if (!isQuoted && delimiters.includes(character)) {
      // With consecutive, "a,,b" gives a and b, else an empty field between them. A delimiter at
      // the very start still ends an empty field, because afterDelimiter begins as false.
      if (!(consecutive && afterDelimiter)) fields.push(field);
      field = '';
      begins = true;
      afterDelimiter = true;
    } else {
      field += character;
      begins = false;
      afterDelimiter = false;
    }
  }
  // The last field has no delimiter after it, so "a," gives a and an empty field.
  return [...fields, field];
}

/** The fields of each row's text; a formula isn't split. */
export function splitColumn(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  options: SplitOptions,
): readonly (readonly string[])[] {
  if (range.left !== range.right) {
    throw new UserFacingError(tr('Text to Columns can convert only one column at a time.'));
  }
  const { cells } = editor.sheet(ref);
  const rows: (readonly string[])[] = [];
  for (let row = range.top; row <= Math.min(range.bottom, cells.rowsEnd - 1); row++) {
    const cell = cells.at(row, range.left);
    const text = inputText(editor, cell);
    // Blank rows are pushed too: callers add the index to range.top to find the row again.
    rows.push(isBlank(cell) ? [] : cell!.formula === undefined ? splitText(text, options) : [text]);
  }
  return rows;
}

/** Whether cells beside the column hold something that would be lost. */
export function overwrites(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  options: SplitOptions,
  formats: readonly FieldFormat[],
): boolean {
  const { cells } = editor.sheet(ref);
  return splitColumn(editor, ref, range, options).some((fields, at) => {
    const count = fields.filter((_, index) => formats[index] !== 'skip').length;
    // The first field that is kept replaces the text itself, so only the others need room: three
    // fields with one skipped look at one cell.
    return Array.from({ length: Math.max(count - 1, 0) }).some(
      (_, index) => !isBlank(cells.at(range.top + at, range.left + 1 + index)),
    );
  });
}

export function textToColumns(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  options: SplitOptions,
  formats: readonly FieldFormat[] = [],
): void {
  const rows = splitColumn(editor, ref, range, options);
  editor.transact(tr('Text to Columns'), () => {
    for (const [at, fields] of rows.entries()) {
      const kept = fields.flatMap((field, index) => {
        const format = formats[index] ?? 'general';
        return format === 'skip' ? [] : [{ field, format }];
      });
      // splitColumn gives a formula as a single field, and its cell is left as it is.
      const isFormula = fields.length === 1 && fields[0].startsWith('=');
      if (isFormula) continue;
      for (const [index, { field, format }] of kept.entries()) {
        // Only what somebody types is a formula.
        const isText = format === 'text' || /^[=+@]/.test(field);
        // The index is that of the kept fields, so a skipped one leaves no gap. An empty field
        // gets no apostrophe.
        setInput(editor, ref, range.top + at, range.left + index, isText && field ? `'${field}` : field);
      }
    }
  });
}
