// What a chart part says of how its map looks.
import { type MapColor, type MapForm, mapAreas, mapProjections, regionNames } from '#charts/model/map.ts';
import { readNewerData } from '#charts/newer/read-data.ts';
import { choiceOf, type ReadContext, stated } from '#charts/read/looks.ts';
import { attr, attrIfAny, child, childElements, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { readColor } from '#drawing/colors/read-color.ts';
import { packedOutlines } from './stored-outlines.ts';

/**
 * Brings the groups and ids of readNewerData together with the looks that the series states in its
 * layoutPr. The outlines stay packed here, and an empty language counts as none.
 */
export function readMap(root: XmlNode, series: XmlNode, context: ReadContext): MapForm {
  const layout = child(series, 'layoutPr');
  const geography = child(layout, 'geography');
  const { groups, ids } = readNewerData(root, series, context);
  const language = attrIfAny(geography, 'cultureLanguage');
  return {
    projection: oneOf(attr(geography, 'projectionType'), mapProjections),
    area: oneOf(attr(geography, 'viewedRegionType'), mapAreas),
    names: choiceOf(layout, 'regionLabelLayout', regionNames, 'none'),
    colors: readColors(series, context),
    ...stated({ groups, ids, outlines: packedOutlines(geography), language: language || undefined }),
  };
}

/**
 * An unknown or missing text gives the first of the names, so the order of mapProjections and
 * mapAreas decides what a map falls back to. The list must not be empty.
 */
const oneOf = <Name extends string>(text: string, names: readonly Name[]): Name =>
  names.find(name => name === text) ?? names[0]!;

/** Two or three; those that aren't stated have their usual colors. */
function readColors(series: XmlNode, { colors }: ReadContext): readonly MapColor[] {
  const [looks, places] = [child(series, 'valueColors'), child(series, 'valueColorPositions')];
  // Either sign is enough for three colors: a middle color, or a count of 3 without one.
  const isMiddle = child(looks, 'midColor') || numberAttr(places, 'count') === 3;
  // colorStops matches these by index and takes more than two as a scale with a middle, so order
  // and length both matter.
  return (isMiddle ? ['min', 'mid', 'max'] : ['min', 'max']).map(name => {
    const at = placeOf(childElements(child(places, name))[0]);
    return stated({ color: readColor(child(looks, `${name}Color`), colors), at });
  });
}

/**
 * Without a value the place stays open, and colorStops then spreads the colors evenly. A percent
 * of 25 becomes the share 0.25; an element of another name gives its number as it is.
 */
function placeOf(node: XmlNode | undefined): MapColor['at'] {
  const value = numberAttr(node, 'val');
  if (value === undefined) return undefined;
  return node!.name === 'percent' ? { share: value / 100 } : { number: value };
}
