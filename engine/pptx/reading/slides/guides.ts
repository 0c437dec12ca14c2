// Reads the lines to which shapes are aligned: of the presentation, a master or a layout.
import { attr, attrIfAny, child, children, descendants, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { type ColorContext, readColor } from '#drawing/colors/read-color.ts';
import type { DeckGuide } from '#pptx/deck-model/guides.ts';

/**
 * Those that a part keeps in its extensions; `older` ones give way to them at the same place. An empty list says that there
 * are none; without a list, nobody ever decided.
 */
export function readGuides(
  root: XmlNode | undefined,
  older: readonly XmlNode[] = [],
  colors: ColorContext = {},
): readonly DeckGuide[] | undefined {
  const lists = descendants(child(root, 'extLst'), 'sldGuideLst');
  const guides = new Map<string, DeckGuide>();
  for (const guide of [...older, ...lists.flatMap(list => children(list, 'guide'))]) {
    const position = numberAttr(guide, 'pos');
    if (position === undefined) continue;
    const orientation = attr(guide, 'orient').toLowerCase() === 'horz' ? 'horizontal' : 'vertical';
    const [id, name] = [attrIfAny(guide, 'id'), attrIfAny(guide, 'name')];
    const color = readColor(child(guide, 'clr'), colors);
    guides.set(`${orientation}:${position}`, {
      orientation,
      // Stored in eighths of a point.
      position: position / 8,
      ...(id && { id }),
      ...(name && { name }),
      ...(color && { color }),
    });
  }
  return guides.size + lists.length > 0 ? [...guides.values()] : undefined;
}
