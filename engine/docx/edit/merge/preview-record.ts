// Shows a record of the list in the fields of the text, or their names again.
import { codePieces } from '#docx/edit/references/fields/code-pieces.ts';
import { withResult } from '#docx/edit/references/fields/write-result.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { flattenInline, type InlineItem } from '#docx/edit/text/inline-items.ts';
import { rebuildInline } from '#docx/edit/text/rebuild-inline.ts';
import { fieldParts } from '#docx/read/fields/field-code.ts';
import { isMergeField, type MergeBookmarks, mergedText } from './merged-text.ts';
import type { MergeCursor } from './recipients.ts';

/** What stands for a field while no record is shown. */
export function placeholderOf(code: string): string | undefined {
  const { name, args } = fieldParts(code);
  if (name === 'MERGEFIELD') return `«${args[0] ?? ''}»`;
  if (name === 'ADDRESSBLOCK') return '«AddressBlock»';
  return name === 'GREETINGLINE' ? '«GreetingLine»' : undefined;
}

/** Without a cursor, fields show their names. */
export const previewRecord =
  (cursor: MergeCursor | undefined): WordCommand =>
  edit => {
    const { document, prefix } = edit;
    const bookmarks: MergeBookmarks = new Map();
    const language = document.model.defaultLanguage ?? '';
    const shown = (item: InlineItem): string | undefined => {
      const pieces = codePieces(item);
      if (!pieces || !isMergeField(pieces)) return undefined;
      if (cursor) return mergedText(pieces, cursor, bookmarks, language)?.text;
      const [code] = pieces;
      return typeof code === 'string' ? placeholderOf(code) : undefined;
    };
    for (const [paragraph, { node }] of document.paragraphs.entries()) {
      const texts = flattenInline(node).map(item => {
        const text = shown(item);
        return text === item.text ? undefined : text;
      });
      if (texts.every(text => text === undefined)) continue;
      const own = edit.paragraph(paragraph);
      const items = flattenInline(own).map((item, at) =>
        texts[at] === undefined ? item : withResult(item, texts[at], prefix),
      );
      rebuildInline(own, items, edit.nextId);
    }
    return undefined;
  };
