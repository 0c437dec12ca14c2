// Comments go with the text that they are about, also when it goes because somebody accepts or rejects a change.
import { attribute } from '#core/lossless/attributes.ts';
import { remove } from '#core/lossless/edit.ts';
import { elements, walkShared } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { commentMark } from '#docx/edit/comments/comment-anchors.ts';

interface Mark {
  readonly node: LosslessNode;
  readonly parent: LosslessNode;
}

/**
 * Call this before changes are resolved, and its answer afterwards: comments that lost all of their text, or their own sign
 * in it, lose their marks.
 */
export function dropEmptiedComments(before: LosslessNode): (after: LosslessNode) => void {
  const wereEmpty = emptyComments(before);
  const signs = signsIn(before);
  return after => {
    const left = signsIn(after);
    const gone = new Set([...signs].filter(id => !left.has(id)));
    if (gone.size > 0) dropMarks(after, gone);
    for (const [id, marks] of emptyComments(after))
      if (!wereEmpty.has(id) && !marks.some(({ parent }) => Object.isFrozen(parent)))
        for (const { node, parent } of marks) remove(parent, node);
  };
}

const signsIn = (root: LosslessNode): ReadonlySet<string | undefined> =>
  new Set(walkShared(root, 'commentReference').map(sign => attribute(sign, 'id')));

function dropMarks(parent: LosslessNode, ids: ReadonlySet<string | undefined>): void {
  if (Object.isFrozen(parent)) return;
  for (const each of elements(parent)) {
    if (ids.has(commentMark(each)?.id)) remove(parent, each);
    else dropMarks(each, ids);
  }
}

/** The marks of comments that begin and end with no text between. */
function emptyComments(root: LosslessNode): ReadonlyMap<string, readonly Mark[]> {
  const found = new Map<string, Mark[]>();
  const open = new Set<string>();
  const visit = (parent: LosslessNode) => {
    for (const node of elements(parent)) {
      const mark = commentMark(node);
      if (!mark) {
        if (open.size > 0 && isContent(node)) {
          for (const id of open) found.delete(id);
          open.clear();
        }
        if (!/(?:Pr|r)$/.test(localName(node))) visit(node);
      } else if (mark.kind === 'commentRangeStart') {
        open.add(mark.id);
        found.set(mark.id, [{ node, parent }]);
      } else {
        if (mark.kind === 'commentRangeEnd') open.delete(mark.id);
        found.get(mark.id)?.push({ node, parent });
      }
    }
  };
  visit(root);
  // Their text goes on behind the root.
  for (const id of open) found.delete(id);
  return found;
}

const isContent = (node: LosslessNode) =>
  /^(?:oMath|oMathPara|fldSimple|AlternateContent)$/.test(localName(node)) ||
  (hasLocalName(node, 'r') &&
    elements(node).some(each => !/^(?:rPr|lastRenderedPageBreak)$/.test(localName(each))));
