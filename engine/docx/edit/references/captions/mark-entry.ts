// Marks for the entries of indexes and tables of authorities: fields that show nothing.
import { walkShared } from '#core/lossless/find.ts';
import type { WordPosition } from '#docx/edit/document/positions.ts';
import { contentsTables } from '#docx/edit/references/contents/find-contents.ts';
import { codeText } from '#docx/edit/references/fields/scan-fields.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { fieldRuns } from './insert-caption.ts';

/**
 * `code` is that of an XE, TA or TC field. The mark comes behind the selection, which stays as it was; with `everywhere`, also
 * behind that word where it stands first in each other paragraph.
 */
export const markEntry =
  (code: string, everywhere = ''): WordCommand =>
  edit => {
    const { end } = edit.range;
    const others = everywhere === '' ? [] : placesOf(edit, everywhere, code);
    for (const place of [end, ...others.filter(({ paragraph }) => paragraph !== end.paragraph)])
      replaceWith(edit, { start: place, end: place }, [{ content: fieldRuns(code, '', edit.prefix) }]);
    return undefined;
  };

/** Behind the word in each paragraph that has it, unless it is marked there already, or within a field or a table of entries. */
function placesOf({ document }: WordEdit, word: string, code: string): readonly WordPosition[] {
  const escaped = word.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
  const pattern = new RegExp(`(?<![\\p{L}\\p{N}_])${escaped}(?![\\p{L}\\p{N}_])`, 'gu');
  const tables = contentsTables(document);
  return document.paragraphs.flatMap(({ node, text }, paragraph) => {
    const isListed = tables.some(({ first, last }) => first <= paragraph && paragraph <= last);
    if (isListed || !text.includes(word)) return [];
    if (walkShared(node, 'instrText').some(each => codeText(each).trim() === code.trim())) return [];
    const objects = positioned(flattenInline(node)).filter(({ atomic }) => atomic);
    const isFree = (at: number) => objects.every(({ start, end }) => at <= start || at >= end);
    const found = [...text.matchAll(pattern)].map(({ index }) => index + word.length).find(isFree);
    return found === undefined ? [] : [{ paragraph, offset: found }];
  });
}
