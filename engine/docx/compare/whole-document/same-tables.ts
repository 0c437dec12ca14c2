// Tables of contents and indexes follow from the text: what an update made of them is no change that anybody should read.
import { cloneTree } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { type ContentsTable, contentsTables } from '#docx/edit/references/contents/find-contents.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';

/** Gives the tables of a document the entries that they have in another one, where both have the same tables. */
export const withTablesOf =
  (original: WordEditingDocument): WordCommand =>
  edit => {
    const [own, theirs] = [contentsTables(edit.document), contentsTables(original)];
    if (own.length !== theirs.length) return undefined;
    for (const [at, table] of own.entries()) {
      const other = theirs[at]!;
      if (table.kind !== other.kind || !isPlain(edit.document, table) || !isPlain(original, other)) continue;
      const holder = edit.holder(table.first);
      const [from, to] = [table.first, table.last].map(paragraph =>
        holder.children.indexOf(edit.current(edit.document.paragraph(paragraph)!.node)),
      );
      holder.children.splice(from!, to! - from! + 1, ...linesOf(original, other).map(cloneTree));
    }
    return undefined;
  };

const isPlain = (document: WordEditingDocument, { first, last }: ContentsTable): boolean =>
  document.parentOf(first) === document.parentOf(last);

const linesOf = (
  { paragraphs }: WordEditingDocument,
  { first, last }: ContentsTable,
): readonly LosslessNode[] => paragraphs.slice(first, last + 1).map(({ node }) => node);
