// What a picture element does to its picture's colors.
import { child, childElements, type XmlNode } from '#core/xml/node.ts';
import { percentAttr } from '#drawing/attribute-values.ts';
import { resolveColorText } from '#drawing/colors/color-text.ts';
import { colorElementOf, readColor } from '#drawing/colors/read-color.ts';
import type { PartContext } from '#pptx/reading/part-context.ts';
import type { ImagePrimitive } from '#types/scene.ts';

/**
 * Clamps to the range from -1 to 1; a missing attribute counts as 0, so 1.4 gives 1 and undefined
 * gives 0.
 */
const unit = (value = 0) => Math.min(1, Math.max(-1, value));

/** Nothing for a picture in its own colors. */
export function blipFilters(blip: XmlNode | undefined, context: PartContext): ImagePrimitive['filters'] {
  const light = child(blip, 'lum');
  const [brightness, contrast] = [unit(percentAttr(light, 'bright')), unit(percentAttr(light, 'contrast'))];
  // Children that aren't color elements themselves are dropped, so they can't shift which two
  // colors count as the ends.
  const ends = childElements(child(blip, 'duotone'))
    .filter(element => colorElementOf(element) === element)
    .map(element => resolveColorText(readColor(element, context.colors), context.theme.colors));
  const [color1, color2] = ends;
  // A spread of undefined or false adds no key, and a duotone needs both of its colors.
  const filters = {
    ...(child(blip, 'grayscl') && { grayscale: true }),
    ...((brightness !== 0 || contrast !== 0) && { luminance: { brightness, contrast } }),
    ...(color1 && color2 && { duotone: { color1, color2 } }),
  };
  // An empty object would be truthy, so undefined stands for no filters.
  return Object.keys(filters).length ? filters : undefined;
}
