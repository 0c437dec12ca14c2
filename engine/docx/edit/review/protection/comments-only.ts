// What those may change who may only comment: their own comments, and no letter of the text.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { commentMark } from '#docx/edit/comments/comment-anchors.ts';

/** Parts beside the comments, which say which one answers another. */
const BESIDE = /^comments(?:Ex|Ids|Extensible)$/;

/** Whether a part with this root holds comments, or tells of them. */
export const isOfComments = (root: LosslessNode): boolean =>
  localName(root) === 'comments' || BESIDE.test(localName(root));

/** Whether everybody else's comments are as they were. */
export function othersStay(before: LosslessNode, after: LosslessNode, author: string | undefined): boolean {
  if (BESIDE.test(localName(before))) return true;
  const said = (comment: LosslessNode) =>
    serialize(comment).replace(/\s[\w.-]+:(?:paraId|textId)="[^"]*"/g, '');
  const left = new Set(elements(after, 'comment').map(said));
  return elements(before, 'comment').every(
    each => (author && attribute(each, 'author') === author) || left.has(said(each)),
  );
}

/** Markup as it reads when comments count as nothing, nor the places where their marks have cut runs. */
export function withoutComments(node: LosslessNode): string {
  let text = '';
  let look: string | undefined;
  for (const each of node.children) {
    if (typeof each === 'string') text += each;
    else if (localName(each) === 'r') {
      const content = elements(each).filter(part => !IGNORED.has(localName(part)));
      if (content.length === 0 && commentMark(each)) continue;
      const own = each.open + serializeAll(first(each, 'rPr'));
      if (own !== look) text += own;
      look = own;
      text += content.map(partText).join('');
    } else if (!commentMark(each) && localName(each) !== 'proofErr') {
      text += withoutComments(each);
      look = undefined;
    }
  }
  return `${node.open}${text}${node.close}`;
}

const IGNORED = new Set(['rPr', 'commentReference', 'lastRenderedPageBreak']);

const serializeAll = (node: LosslessNode | undefined) => (node ? serialize(node) : '');

/** A text that was cut says by an attribute that its blanks count. */
const partText = (part: LosslessNode) =>
  localName(part) === 't' ? part.children.map(String).join('') : withoutComments(part);
