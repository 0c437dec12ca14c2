// Mends slides whose pictures name relationships that the slide doesn't have.
import { elementsNamed, relationshipReferences } from '#pptx/building/find-elements.ts';
import { linksOf } from '#pptx/building/package-links.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import { tr } from '#types/tr.ts';

const pictureNames = ['blip', 'svgBlip'];

/** Mends the slides that need it; one that is no well-formed XML stays as it is. */
export function repairSlideParts(parts: PartMap, slides: readonly string[], notes: string[]): void {
  for (const path of slides) {
    const text = getPartXml(parts, path);
    if (text === undefined || !needsRepair(text, () => linksOf(parts, path).map(link => link.id))) continue;
    let root: NativeElement;
    try {
      root = rootElement(text);
    } catch {
      continue;
    }
    const known = new Set(linksOf(parts, path).map(link => link.id));
    const unknown = pictureNames
      .flatMap(name => elementsNamed(root, name))
      .flatMap(relationshipReferences)
      .filter(({ id }) => id !== '' && !known.has(id));
    if (unknown.length === 0) continue;
    setPartXml(
      parts,
      path,
      spliced(
        text,
        unknown.map(({ start, end }) => ({ start, end, text: '' })),
      ),
    );
    const ids = [...new Set(unknown.map(({ id }) => id))].join(', ');
    notes.push(
      tr(
        'Repaired {part}: a picture named relationship {ids}, which the slide does not have; the picture is empty.',
        { part: path.slice(1), ids },
      ),
    );
  }
}

/** A quick look at the text, so that sound slides are never taken apart. */
function needsRepair(text: string, relationshipIds: () => readonly string[]): boolean {
  const named = [...text.matchAll(/<[\w.-]*:?(?:blip|svgBlip)\b[^>]*>/g)].flatMap(([tag]) =>
    [...tag.matchAll(/:(?:embed|link)\s*=\s*["']([^"']+)["']/g)].map(([, id]) => id!),
  );
  if (named.length === 0) return false;
  const known = new Set(relationshipIds());
  return named.some(id => !known.has(id));
}
