import type { PartMap } from '#pptx/stored/package/part-map.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { parseRelationshipsXml } from './relationships.ts';

/** Where pictures and the like lie that programs fetch as soon as they open the presentation. Links wait for a click. */
export function outsideContent(parts: PartMap): readonly string[] {
  const addresses = new Set<string>();
  for (const name of parts.keys()) {
    if (!name.endsWith('.rels')) continue;
    for (const { type, target, external } of parseRelationshipsXml(getPartXml(parts, name) ?? ''))
      if (external && !type.endsWith('/hyperlink')) addresses.add(target);
  }
  return [...addresses];
}
