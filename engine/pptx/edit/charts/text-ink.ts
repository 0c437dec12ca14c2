// The color of a master's text, where that isn't the theme's: charts on its slides are written in it, too.
import { attribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { RELATIONSHIP_TYPE } from '#pptx/stored/links/relationship-types.ts';
import { relationshipTargetByType } from '#pptx/stored/links/relationships.ts';
import { getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';

/** A color's element; nothing where the theme's color for text is meant. */
export function inkOfMaster(parts: PartMap, part: string): LosslessNode | undefined {
  const layout = relationshipTargetByType(parts, part, RELATIONSHIP_TYPE.slideLayout) ?? part;
  const master = relationshipTargetByType(parts, layout, RELATIONSHIP_TYPE.slideMaster) ?? part;
  const [styles] = /<p:bodyStyle>.*?<\/p:bodyStyle>/s.exec(getPartXml(parts, master) ?? '') ?? [];
  const look = styles && walk(parseElement(styles), 'lvl1pPr')[0];
  const fill = look ? first(first(look, 'defRPr'), 'solidFill') : undefined;
  const color = first(fill, 'srgbClr') ?? first(fill, 'schemeClr');
  return attribute(color, 'val') === 'tx1' ? undefined : color;
}
