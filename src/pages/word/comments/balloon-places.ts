// What stands beside a page, and at which text: comments, and what was deleted where the lines don't show it.
import { commentMarkers } from '#docx/edit/comments/comment-anchors.ts';
import type { PlacedLine } from '#docx/layout/page.ts';
import { leftOutOf } from '#docx/layout/places/left-out.ts';
import { lineOffsets } from '#docx/layout/places/line-offsets.ts';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import type { TextPosition } from '#docx/layout/places/text-places.ts';
import type { WordComment } from '#docx/model/notes.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { paragraphLength } from '#docx/model/paragraph.ts';
import type { LeftOut, RevisionMark } from '#docx/model/run.ts';
import { removesText } from '#docx/views/markup-options.ts';
import { noteText } from '#docx/views/object-names.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';
import { isChangeShown } from './change-places.ts';
import { type CommentedPages, shownComments } from './comment-places.ts';
import type { ReviewNote } from './review-note.ts';

export interface Balloon {
  readonly at: TextPosition;
  readonly author: string;
  /** The id of a discussion, or what was deleted. */
  readonly says: { readonly comment: string } | { readonly change: ReviewNote };
}

/** Pixels beside a page at 100 %. */
export const balloonColumn = 268;

/** How much room the pages leave for balloons; none where there is nothing to say. */
export function balloonRoom({ options: { markup }, session, comments }: WordEditor): number {
  if (markup?.view !== 'all') return 0;
  const hasComments =
    comments.editor.showsCards &&
    (comments.pending !== undefined || shownComments(session.document.model, markup).length > 0);
  const hasDeletions = markup.deletionsInBalloons && markup.insertionsAndDeletions !== false;
  return hasComments || hasDeletions ? balloonColumn : 0;
}

/** `comments` are those that have balloons; `told` holds the ones that stand beside a page already. */
export function balloonsOn(
  source: CommentedPages,
  page: number,
  comments: readonly WordComment[],
  told: Set<string>,
): readonly Balloon[] {
  const lines = pageLines(source.pages.page(page));
  const paragraphs = new Map(lines.map(({ placed }) => [placed.paragraph.source, placed.paragraph]));
  const shown = new Map(comments.map(each => [each.id, each]));
  const gone = Map.groupBy(
    lines.flatMap(({ placed }) => deletionsOn(source, placed, told)),
    ({ at }) => at.paragraph,
  );
  return [...paragraphs.values()].flatMap(paragraph => {
    const said = commentsIn(source, paragraph, shown.size > 0).flatMap(
      ({ id, offset }): readonly Balloon[] => {
        const comment = shown.get(id);
        if (!comment || comment.parentId !== undefined || told.has(id)) return [];
        told.add(id);
        return [
          { at: { paragraph: paragraph.source, offset }, author: comment.author, says: { comment: id } },
        ];
      },
    );
    return [...said, ...(gone.get(paragraph.source) ?? [])].toSorted(
      (one, other) => one.at.offset - other.at.offset,
    );
  });
}

/** A comment without a range has only its mark, which stories that aren't open don't tell. */
function commentsIn(
  { document }: CommentedPages,
  { source, runs }: WordParagraph,
  hasAny: boolean,
): readonly { readonly id: string; readonly offset: number }[] {
  if (!hasAny) return [];
  const index = source.part === document.story.part ? document.indexOf(source.address) : undefined;
  if (index !== undefined) return commentMarkers(document.paragraph(index)!.node);
  return runs.flatMap(({ comments = [], source: { offset } }) =>
    offset === undefined ? [] : comments.map(id => ({ id, offset })),
  );
}

/** The end of a paragraph that is to run on into the next one, on its last line. */
function deletedEnd(line: PlacedLine): readonly LeftOut[] {
  const { markRevision: change } = line.paragraph;
  const { to } = lineOffsets(line);
  if (!change || !removesText(change) || to < paragraphLength(line.paragraph)) return [];
  const ends = leftOutOf(line).map(({ offset = 0, text }) => offset + text.length);
  return [{ change, text: '¶', offset: Math.max(to, ...ends) }];
}

/** What a line leaves out; runs beside each other are one. Headers say it once, and not on every page. */
function deletionsOn(
  { markup, document }: CommentedPages,
  line: PlacedLine,
  told: Set<string>,
): readonly Balloon[] {
  if (!markup?.deletionsInBalloons) return [];
  const { source } = line.paragraph;
  const { from } = lineOffsets(line);
  const found: { offset: number; end: number; text: string; readonly change: RevisionMark }[] = [];
  for (const { change, text, offset, object, note } of [...leftOutOf(line), ...deletedEnd(line)]) {
    if (text === '' || offset === undefined || !isChangeShown(markup, change.author)) continue;
    const last = found.at(-1);
    const goesOn = last?.change.author === change.author && last.change.type === change.type;
    const said = (note && noteText(note, document.model.notes)) || object || text;
    const end = offset + text.length;
    if (goesOn && last.end === offset)
      Object.assign(last, { end, text: last.text + (text === '\t' ? text : said) });
    else found.push({ offset, end, text: said, change });
  }
  return found.flatMap(({ offset, text, change }): readonly Balloon[] => {
    const key = `${source.part} ${source.address} ${offset}`;
    if (told.has(key)) return [];
    told.add(key);
    const { author, date } = change;
    const said = { text: text.replaceAll('\uFFFC', ' ') };
    const sentence =
      change.type === 'moveFrom' ? tr('Moved away: {text}', said) : tr('Deleted: {text}', said);
    const note = { of: change, author, ...(date && { date }), text: sentence };
    // What a line began with stands nowhere now: the balloon belongs to the text behind it.
    const at = { paragraph: source, offset: Math.max(offset, from) };
    return [{ at, author, says: { change: note } }];
  });
}
