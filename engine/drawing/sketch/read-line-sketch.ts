// Reads whether a line looks drawn by hand.
import { child, childElements, descendants, type XmlNode } from '#core/xml/node.ts';
import { type SketchStyle, sketchStyles } from './sketch-outline.ts';

/** Of a line element; nothing for a line that is drawn straight. */
export function readLineSketch(line: XmlNode | undefined): SketchStyle | undefined {
  const stored = descendants(child(line, 'extLst'), 'lineSketchStyleProps')[0];
  const name = childElements(child(stored, 'type'))[0]?.name.toLowerCase();
  return sketchStyles.find(style => name === `linesketch${style}`);
}
