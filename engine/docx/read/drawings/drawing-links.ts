// Where a click on a drawing leads.
import { linkedPlace } from '#core/package/relationships.ts';
import { attrIfAny, child, type XmlNode } from '#core/xml/node.ts';
import type { DrawingImage } from '#docx/model/drawing.ts';
import { relationshipOf } from '#docx/read/parts/relationships.ts';
import type { StoryScope } from '#docx/read/reader-state.ts';

/**
 * Gives either a place in the document or a target outside it, never both; nothing if the drawing
 * has no click link or its relationship has no target.
 */
export function drawingHyperlink(
  story: StoryScope,
  properties: XmlNode | undefined,
): DrawingImage['hyperlink'] {
  const id = attrIfAny(child(properties, 'hlinkClick'), 'id');
  const link = relationshipOf(story.pkg, story.storyPart, id);
  if (!link?.target) return undefined;
  // A link that leads to a place inside the document is given by that place alone, without its
  // target.
  const anchor = linkedPlace(link);
  return anchor === undefined ? { uri: link.target } : { anchor };
}
