// Which comments there are on the text of a page, and where it lies.
import { commentsInText } from '#docx/edit/comments/comments-in-text.ts';
import { discussionsIn } from '#docx/edit/comments/discussions.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { selectionBoxes } from '#docx/layout/places/text-places.ts';
import type { WordPages } from '#docx/layout/word-pages.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { WordComment } from '#docx/model/notes.ts';
import type { WordTextRun } from '#docx/model/run.ts';
import type { MarkupOptions } from '#docx/views/markup-options.ts';
import type { PageMark } from '#pages/word/pages/page-view.ts';

interface CommentedText {
  readonly from: number;
  readonly to: number;
}

/** The stretches of a paragraph that comments are about. */
function commentedTexts(runs: readonly WordTextRun[]): readonly CommentedText[] {
  const found: CommentedText[] = [];
  for (const { comments, source, text, numberingMarker } of runs) {
    if (!comments || source.offset === undefined || numberingMarker) continue;
    const to = source.offset + text.length;
    const last = found.at(-1);
    if (last?.to === source.offset) found[found.length - 1] = { from: last.from, to };
    else found.push({ from: source.offset, to });
  }
  return found;
}

/** The comments that pages show: discussions that are done don't count, and only those of the chosen reviewers do. */
export function shownComments(
  model: WordDocumentModel,
  markup: MarkupOptions | undefined,
): readonly WordComment[] {
  const comments = markup?.view === 'all' ? commentsInText(model) : [];
  if (comments.length === 0) return [];
  // Only the first comment of a discussion is marked as done.
  const done = new Set(discussionsIn(comments).flatMap(each => (each[0].resolved ? each : [])));
  return comments.filter(
    comment => !done.has(comment) && (!markup?.authors || markup.authors.includes(comment.author)),
  );
}

const color = '#fdeebd';

/** Pages with what was said about them, in the window or on paper. */
export interface CommentedPages {
  readonly pages: WordPages;
  /** With the story that is open. */
  readonly document: WordEditingDocument;
  readonly markup: MarkupOptions | undefined;
}

/** Shades the text of a page that comments are about. */
export function commentMarks({ pages, document, markup }: CommentedPages, page: number): readonly PageMark[] {
  const open = new Set(shownComments(document.model, markup).map(({ id }) => id));
  if (open.size === 0) return [];
  const paragraphs = new Set(pageLines(pages.page(page)).map(({ placed }) => placed.paragraph));
  return [...paragraphs].flatMap(({ runs, source }) => {
    const commented = runs.filter(run => run.comments?.some(id => open.has(id)));
    return commentedTexts(commented).flatMap(({ from, to }) =>
      selectionBoxes(pages, page, source, from, to).map(box => ({ ...box, color })),
    );
  });
}
