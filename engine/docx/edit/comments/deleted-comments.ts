// Comments go with the text that they are about.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import {
  isBefore,
  type OrderedSelection,
  samePosition,
  type WordPosition,
} from '#docx/edit/document/positions.ts';
import { commentMarkers } from './comment-anchors.ts';

interface Extent {
  start: WordPosition;
  end: WordPosition;
}

/**
 * The ids of the comments whose whole text stands in a range that is taken out. Text that is typed over exactly what a
 * comment is about takes that comment over.
 */
export function commentsWithin(
  document: WordEditingDocument,
  { start, end }: OrderedSelection,
  isReplaced: boolean,
): ReadonlySet<string> {
  if (document.model.comments.length === 0 || samePosition(start, end)) return new Set();
  const extents = new Map<string, Extent>();
  const begun = new Set<string>();
  const ended = new Set<string>();
  const referred = new Set<string>();
  for (let paragraph = start.paragraph; paragraph <= end.paragraph; paragraph++) {
    for (const { id, kind, offset } of commentMarkers(document.paragraph(paragraph)!.node)) {
      const at = { paragraph, offset };
      const extent = extents.get(id);
      if (extent) extent.end = at;
      else extents.set(id, { start: at, end: at });
      if (kind === 'commentRangeStart') begun.add(id);
      else if (kind === 'commentRangeEnd') ended.add(id);
      else referred.add(id);
    }
  }
  const isWithin = ([id, extent]: readonly [string, Extent]) => {
    // Of a range that begins or ends further away, only one half is here. The reference stands behind the end, which may
    // lie between paragraphs.
    if (begun.has(id) ? !ended.has(id) && !referred.has(id) : ended.has(id)) return false;
    if (isBefore(extent.start, start) || isBefore(end, extent.end)) return false;
    if (samePosition(extent.start, extent.end))
      return isBefore(start, extent.start) && isBefore(extent.end, end);
    return !isReplaced || !samePosition(extent.start, start) || !samePosition(extent.end, end);
  };
  return new Set([...extents].filter(isWithin).map(([id]) => id));
}
