// Pictures, shapes and text boxes that stand outside the lines: of the text they are places without letters.
import { first, walkShared } from '#core/lossless/find.ts';
import { commentMark } from '#docx/edit/comments/comment-anchors.ts';
import type { InlineItem } from './inline-items.ts';

/** Half of a field or of a comment is none: it must not go without the other. */
export const isFloating = ({ node, marker, atomic, parts }: InlineItem): boolean =>
  marker === true &&
  atomic === true &&
  parts === undefined &&
  first(node, 'fldChar') === undefined &&
  commentMark(node) === undefined;

/** The same for what one sees on the page. */
export const isFloatingObject = (item: InlineItem): boolean =>
  isFloating(item) && ['drawing', 'pict', 'object'].some(name => walkShared(item.node, name).length > 0);
