// What a table of contents or of figures lists, as its field's switches say.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import { captionsOf, labelOf, plain } from '#docx/edit/references/listed/captions.ts';
import { fieldsIn } from '#docx/edit/references/listed/paragraph-fields.ts';
import { bookmarkNamed } from '#docx/edit/references/results/bookmark-texts.ts';
import {
  argument,
  fieldTokens,
  firstArgument,
  hasSwitch,
  switchArgument,
} from '#docx/read/fields/field-code.ts';
import { type EntryPiece, entryPieces } from './entry-texts.ts';
import type { ContentsTable } from './find-contents.ts';
import { entryLevels, levelsOf } from './heading-levels.ts';
import { endsBefore } from './text-beside.ts';

export interface ContentsEntry {
  readonly paragraph: number;
  readonly level: number;
  readonly pieces: readonly EntryPiece[];
  /** A heading's number, where it stands apart from the text. */
  readonly label?: string;
  /** What stands before the page number, such as that of the chapter. */
  readonly before?: string;
}

/** In the order of the text; nothing from the table itself. */
export function contentsEntries(
  document: WordEditingDocument,
  table: ContentsTable,
): readonly ContentsEntry[] {
  const { code, first, last } = table;
  const isAsked = partAsked(document, code);
  const isOutside = (paragraph: number) =>
    paragraph < first || paragraph > last || endsBefore(document, table, paragraph);
  const isListed = (paragraph: number) => isOutside(paragraph) && isAsked(paragraph);
  const entries = listsCaptions(code)
    ? captionEntries(document, code)
    : [...headingEntries(document, code), ...markedEntries(document, code)];
  const found = entries.filter(({ paragraph }) => isListed(paragraph));
  return found
    .sort((a, b) => a.paragraph - b.paragraph)
    .map(entry => ({ ...entry, before: chapterBefore(document, entry.paragraph, code) }));
}

/** Tells the paragraphs that a table is about: all of them, or those of the bookmark that its `\b` switch names. */
export function partAsked(document: WordEditingDocument, code: string): (paragraph: number) => boolean {
  if (!hasSwitch(fieldTokens(code), 'b')) return () => true;
  const range = bookmarkNamed(document, argument(code, 'b'));
  return paragraph => range !== undefined && paragraph >= range.paragraph && paragraph <= range.last;
}

export const listsCaptions = (code: string): boolean =>
  ['a', 'c'].some(name => hasSwitch(fieldTokens(code), name));

/** How often the sequence of a table's `\s` switch was counted up to a paragraph, and what parts that from the page. */
export function chapterBefore({ paragraphs }: WordEditingDocument, paragraph: number, code: string): string {
  const sequence = argument(code, 's');
  if (!sequence) return '';
  const fields = paragraphs.slice(0, paragraph + 1).flatMap(({ node }) => fieldsIn(node));
  const counted = fields.filter(({ name, args }) => name === 'SEQ' && firstArgument(args) === sequence);
  return `${counted.length}${argument(code, 'd') ?? '-'}`;
}

const plainPiece = (text: string): readonly EntryPiece[] => [{ text, look: [] }];

function captionEntries(document: WordEditingDocument, code: string): readonly ContentsEntry[] {
  const tokens = fieldTokens(code);
  const withoutNumber = hasSwitch(tokens, 'a');
  const label = labelOf(switchArgument(tokens, withoutNumber ? 'a' : 'c') ?? '').toLowerCase();
  return captionsOf(document)
    .filter(caption => caption.label.toLowerCase() === label)
    .map(({ paragraph, end, text, box }) => {
      const isBoxed = box !== undefined;
      if (!withoutNumber && !isBoxed)
        return { paragraph, level: 0, pieces: entryPieces(document.paragraph(paragraph)!.node) };
      const shown = isBoxed
        ? text.replace(/^\P{N}*\p{N}+/u, '')
        : document.paragraph(paragraph)!.text.slice(end);
      const behind = plain(shown).replace(/^[\s.:–-]+/, '');
      return { paragraph, level: 0, pieces: plainPiece(withoutNumber ? behind : text) };
    });
}

function headingEntries(document: WordEditingDocument, code: string): readonly ContentsEntry[] {
  const levelOf = entryLevels(code, stylesOf(document.model));
  return document.paragraphs.flatMap(({ node }, paragraph): ContentsEntry[] => {
    const level = levelOf(node);
    const pieces = level === 0 ? [] : entryPieces(node);
    if (pieces.length === 0) return [];
    const marker = paragraphModel(document, paragraph)?.runs.find(run => run.numberingMarker)?.text ?? '';
    const label = marker.trim();
    // Only a tab parts the number from the text, as it does in the heading.
    if (label !== '' && !marker.endsWith('\t'))
      return [{ paragraph, level, pieces: [...plainPiece(marker), ...pieces] }];
    return [{ paragraph, level, pieces, ...(label !== '' && { label }) }];
  });
}

/** Entries that TC fields mark, of one kind or of the usual one. */
function markedEntries({ paragraphs }: WordEditingDocument, code: string): readonly ContentsEntry[] {
  const tokens = fieldTokens(code);
  if (!hasSwitch(tokens, 'f') && !hasSwitch(tokens, 'l')) return [];
  const named = (args: readonly string[]) => {
    const kind = switchArgument(args, 'f');
    return kind && !kind.startsWith('\\') ? kind.toUpperCase() : 'C';
  };
  const { from, to } = levelsOf(argument(code, 'l'));
  return paragraphs.flatMap(({ node }, paragraph) =>
    fieldsIn(node).flatMap(({ name, args }): ContentsEntry[] => {
      const level = Number(switchArgument(args, 'l') ?? 1);
      if (name !== 'TC' || named(args) !== named(tokens) || !args[0] || !(level >= from && level <= to))
        return [];
      return [{ paragraph, level, pieces: plainPiece(args[0]) }];
    }),
  );
}
