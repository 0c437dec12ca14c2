// Where a click on a drawing leads.
import { attrIfAny, child, type XmlNode } from '#core/xml/node.ts';
import type { DrawingImage } from '#docx/model/drawing.ts';
import { relationshipOf } from '#docx/read/parts/relationships.ts';
import type { StoryScope } from '#docx/read/reader-state.ts';

export function drawingHyperlink(
  story: StoryScope,
  properties: XmlNode | undefined,
): DrawingImage['hyperlink'] {
  const id = attrIfAny(child(properties, 'hlinkClick'), 'id');
  const target = relationshipOf(story.pkg, story.storyPart, id)?.target;
  if (!target) return undefined;
  return target.startsWith('#') ? { anchor: target.slice(1) } : { uri: target };
}
