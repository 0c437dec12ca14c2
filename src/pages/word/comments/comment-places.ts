// Which comments there are on the text of a page, and where it lies.
import { commentMarkers } from '#docx/edit/comments/comment-anchors.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import type { WordPosition } from '#docx/edit/document/positions.ts';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { selectionBoxes } from '#docx/layout/places/text-places.ts';
import type { WordComment } from '#docx/model/notes.ts';
import type { WordTextRun } from '#docx/model/run.ts';
import type { PageMark } from '#pages/word/pages/page-view.ts';
import type { WordView } from '#pages/word/view/word-view.ts';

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

/** The comments on a place of the text, each followed by its answers. */
export function commentsAt(
  { session }: WordView,
  { paragraph, offset }: WordPosition,
): readonly WordComment[] {
  const { document } = session;
  const { comments } = document.model;
  if (comments.length === 0) return [];
  const run = paragraphModel(document, paragraph)?.runs.find(
    ({ source: { offset: start = -1 }, text }) => start <= offset && offset <= start + text.length,
  );
  const marks = commentMarkers(document.paragraphs[paragraph]!.node).filter(
    mark => mark.kind === 'reference' && mark.offset === offset,
  );
  const ids = new Set([...(run?.comments ?? []), ...marks.map(({ id }) => id)]);
  const isAnswer = (comment: WordComment) => comment.parentId !== undefined;
  return comments
    .filter(comment => ids.has(comment.id) && !isAnswer(comment))
    .flatMap(comment => [comment, ...comments.filter(({ parentId }) => parentId === comment.id)]);
}

export const commentText = ({ paragraphs }: WordComment): string =>
  paragraphs
    .map(({ runs }) => runs.map(({ text }) => text).join(''))
    .join('\n')
    .replaceAll('\uFFFC', '')
    .trim();

const color = '#fdeebd';

/** Shades the text of a page that comments are about. */
export function commentMarks({ session, pages: { pages } }: WordView, page: number): readonly PageMark[] {
  const open = new Set(session.document.model.comments.flatMap(({ id, resolved }) => (resolved ? [] : [id])));
  if (open.size === 0) return [];
  const paragraphs = new Set(pageLines(pages.page(page)).map(({ placed }) => placed.paragraph));
  return [...paragraphs].flatMap(({ runs, source }) => {
    const commented = runs.filter(run => run.comments?.some(id => open.has(id)));
    return commentedTexts(commented).flatMap(({ from, to }) =>
      selectionBoxes(pages, page, source, from, to).map(box => ({ ...box, color })),
    );
  });
}
