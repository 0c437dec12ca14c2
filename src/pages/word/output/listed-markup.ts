// Everything that was changed or said, page by page, for a print of its own.
import { commentText } from '#docx/edit/comments/change-comment.ts';
import { discussionsIn } from '#docx/edit/comments/discussions.ts';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { RevisionMark } from '#docx/model/run.ts';
import { type ListedMarkup, markupListPages } from '#docx/output/balloons/markup-list.ts';
import type { PrintedPages } from '#pages/output/printed-pages.ts';
import { shownDate } from '#pages/shared/comments/shown-date.ts';
import { balloonsOn } from '#pages/word/comments/balloon-places.ts';
import { changeNames } from '#pages/word/comments/change-places.ts';
import { type CommentedPages, shownComments } from '#pages/word/comments/comment-places.ts';
import { tr } from '#types/tr.ts';

/**
 * Collects the entries of the whole document first and only then lays them out on pages of their
 * own. On each page the changes in the text come before the comments.
 */
export function listedMarkup(source: CommentedPages): PrintedPages {
  const { pages, document } = source;
  const { comments } = document.model;
  const shown = shownComments(document.model, source.markup);
  const discussions = new Map(discussionsIn(comments).map(each => [each[0].id, each]));
  // Both sets live outside the page loop, so what was listed on one page is remembered on the
  // next.
  const told = new Set<string>();
  const seen = new Set<string>();
  const entries: ListedMarkup[] = [];
  for (let page = 0; page < pages.count; page++) {
    // Page numbers count from 1 here. An empty author or date is filtered out, so no stray comma
    // is left in the title.
    const title = (what: string, author: string, date?: string) =>
      [tr('Page {number}: {what}', { number: page + 1, what }), author, shownDate(date)]
        .filter(Boolean)
        .join(', ');
    for (const { placed } of pageLines(pages.page(page))) {
      const { paragraph } = placed;
      // A paragraph turns up once for each of its lines, possibly on several pages. The key of
      // part and address lets it through only the first time, so all its changes are listed under
      // the page where it is first met.
      const key = `${paragraph.source.part} ${paragraph.source.address}`;
      if (seen.has(key)) continue;
      seen.add(key);
      for (const { revision, text } of changesIn(paragraph))
        entries.push({ title: title(changeNames[revision.type](), revision.author, revision.date), text });
    }
    for (const { says } of balloonsOn(source, page, shown, told)) {
      // Only balloons of comments are taken, because changes were already read from the paragraphs
      // above.
      if (!('comment' in says)) continue;
      // The first comment of a discussion is titled as the comment and the later ones as replies.
      // An id without a discussion adds nothing.
      for (const [at, comment] of (discussions.get(says.comment) ?? []).entries())
        entries.push({
          title: title(at === 0 ? tr('Comment') : tr('Reply'), comment.author, comment.date),
          text: commentText(comment),
        });
    }
  }
  // All pages of the list take the size of the document's first page, whatever sizes the others
  // have.
  const scenes = markupListPages(entries, pages.size(0), pages.measure);
  return { count: scenes.length, page: index => scenes[index]! };
}

/** Runs of one change beside each other are one entry. */
function changesIn({ runs }: WordParagraph): readonly { revision: RevisionMark; text: string }[] {
  const found: { revision: RevisionMark; text: string }[] = [];
  let last: RevisionMark | undefined;
  for (const { revision, text } of runs) {
    // Type and author decide, not the date: a change continued later by the same author joins the
    // entry and keeps the date of its first run.
    const isSame = revision && last && revision.type === last.type && revision.author === last.author;
    if (isSame) found.at(-1)!.text += text;
    else if (revision) found.push({ revision, text });
    // A run without a revision clears this, so plain text between two changes separates them.
    // Inserted 'ab' and 'c', then plain text, then inserted 'd' by one author give 'abc' and 'd'.
    last = revision;
  }
  // U+FFFC is the character that stands for an object within text; it becomes a space so that the
  // entry stays readable.
  return found.map(({ revision, text }) => ({ revision, text: text.replaceAll('\uFFFC', ' ') }));
}
