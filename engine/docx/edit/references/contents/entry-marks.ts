// The hidden bookmarks to which the entries of a table lead: those of headings that it no longer lists go with them.
import { attribute } from '#core/lossless/attributes.ts';
import { textContent, walkShared } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { textBody } from '#docx/edit/document/text-body.ts';
import { removeBookmarks } from '#docx/edit/references/bookmark-ranges.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import type { ContentsTable } from './find-contents.ts';

/** Where the links and page numbers of a paragraph lead. */
const marksIn = (paragraph: LosslessNode): readonly string[] => [
  ...walkShared(paragraph, 'hyperlink').map(link => attribute(link, 'anchor') ?? ''),
  ...walkShared(paragraph, 'instrText').flatMap(code => textContent(code).match(/\b_Toc\w+/g) ?? []),
];

/** `used` are those of the new entries; what something else leads to stays. */
export function dropEntryMarks(edit: WordEdit, table: ContentsTable, used: ReadonlySet<string>): void {
  const { paragraphs } = edit.document;
  const old = paragraphs.slice(table.first, table.last + 1).flatMap(({ node }) => marksIn(node));
  const stale = new Set(old.filter(name => name.startsWith('_Toc') && !used.has(name)));
  if (stale.size === 0) return;
  const others = paragraphs.filter((_, at) => at < table.first || at > table.last);
  const text = textBody(edit.document);
  // Whatever leads from the text to a heading stays when a table in a text box doesn't list it.
  const around = text === edit.document ? [] : text.paragraphs;
  for (const { node } of [...others, ...around]) for (const name of marksIn(node)) stale.delete(name);
  removeBookmarks(stale)(edit);
}
