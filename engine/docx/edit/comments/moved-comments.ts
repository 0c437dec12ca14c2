// Until a move is accepted or rejected, its text is there twice, and so are the comments on it. What is said about one is
// said about both: one of them goes.
import { elements } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordComment } from '#docx/model/notes.ts';
import { commentText } from './change-comment.ts';
import { commentMark } from './comment-anchors.ts';

/** Does to a comment, and to its double at the other end of a move, what the command does to one of them. */
export const atBothEnds =
  (id: string, command: (id: string) => WordCommand): WordCommand =>
  edit => {
    const double = doubleOf(edit.document, id);
    for (const each of double === undefined ? [id] : [id, double]) command(each)(edit);
    return undefined;
  };

function doubleOf({ model, body }: WordEditingDocument, id: string): string | undefined {
  const comment = model.comments.find(each => each.id === id);
  const alike = model.comments.filter(each => comment && each.id !== id && isAlike(each, comment));
  if (alike.length === 0) return undefined;
  const ends = endsOfMoves(body);
  const doubles = alike.filter(
    each => ends.has(id) && ends.has(each.id) && ends.get(each.id) !== ends.get(id),
  );
  return doubles.length === 1 ? doubles[0]!.id : undefined;
}

const isAlike = (one: WordComment, other: WordComment) =>
  one.author === other.author && one.date === other.date && commentText(one) === commentText(other);

/** Of the comments on moved text: whether it is the text that was taken away or the one that came. */
function endsOfMoves(root: LosslessNode): ReadonlyMap<string, string> {
  const ends = new Map<string, string>();
  const open = new Set<string>();
  const visit = (parent: LosslessNode, end: string | undefined) => {
    for (const node of elements(parent)) {
      const mark = commentMark(node);
      if (mark?.kind === 'commentRangeStart') open.add(mark.id);
      else if (mark?.kind === 'commentRangeEnd') open.delete(mark.id);
      else if (!hasLocalName(node, 'r'))
        visit(node, /^move(?:From|To)$/.test(localName(node)) ? localName(node) : end);
      else if (end) for (const id of open) ends.set(id, end);
    }
  };
  visit(root, undefined);
  return ends;
}
