// The names by which a part calls the theme's colors.
import { RELATIONSHIP_TYPE } from '#pptx/stored/links/relationship-types.ts';
import { relationshipTargetByType } from '#pptx/stored/links/relationships.ts';
import { readAttributes } from '#pptx/stored/markup/attributes.ts';
import { getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';

const mapTag = /<(?:[^\s:>]+:)?(?:overrideClrMapping|clrMap)\s[^>]*>/;

/**
 * Gives colors the names that a slide, layout or master has for them: the deck model speaks of the theme's own slots,
 * and a part that writes `tx1` keeps its contrast when its background changes.
 */
export function colorNames(parts: PartMap, part: string): (color: string) => string {
  let names: ReadonlyMap<string, string> | undefined;
  return color => {
    const slot = /^theme:(dk1|lt1|dk2|lt2)\b/.exec(color)?.[1];
    if (slot === undefined) return color;
    names ??= new Map(
      Object.entries(colorMapOf(parts, part)).flatMap(([name, mapped]) =>
        /^(?:tx|bg)[12]$/.test(name) ? [[mapped, name] as const] : [],
      ),
    );
    return color.replace(slot, names.get(slot) ?? slot);
  };
}

/** What the names of a slide, layout or master stand for. */
export function colorMapOf(parts: PartMap, part: string): Readonly<Record<string, string>> {
  for (let at: string | null = part; at !== null; ) {
    const tag = mapTag.exec(getPartXml(parts, at) ?? '')?.[0];
    if (tag !== undefined) return readAttributes(tag);
    at =
      relationshipTargetByType(parts, at, RELATIONSHIP_TYPE.slideLayout) ??
      relationshipTargetByType(parts, at, RELATIONSHIP_TYPE.slideMaster);
  }
  return {};
}
