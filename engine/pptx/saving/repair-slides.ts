// Mends slides: shapes that share an id, and pictures that name relationships which the slide doesn't have.
import {
  attributeSplice,
  elementsNamed,
  plainAttribute,
  relationshipReferences,
} from '#pptx/building/find-elements.ts';
import { linksOf } from '#pptx/building/package-links.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';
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
    const splices = [
      ...uniqueShapeIds(root),
      ...unknown.map(({ start, end }): Splice => ({ start, end, text: '' })),
    ];
    if (splices.length > 0) setPartXml(parts, path, spliced(text, splices));
    if (unknown.length === 0) continue;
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
  const ids = new Set<string>();
  for (const [, id = ''] of text.matchAll(/<[\w.-]*:?cNvPr\b[^>]*?\sid\s*=\s*["']([^"']*)["']/g)) {
    if (ids.has(id)) return true;
    ids.add(id);
  }
  const named = [...text.matchAll(/<[\w.-]*:?(?:blip|svgBlip)\b[^>]*>/g)].flatMap(([tag]) =>
    [...tag.matchAll(/:(?:embed|link)\s*=\s*["']([^"']+)["']/g)].map(([, id]) => id!),
  );
  if (named.length === 0) return false;
  const known = new Set(relationshipIds());
  return named.some(id => !known.has(id));
}

/**
 * Every shape after the first with an id gets another, above all in use: what names the id means the first. The two
 * forms of one shape in an `AlternateContent` share their id by right.
 */
function uniqueShapeIds(root: NativeElement): Splice[] {
  const all = elementsNamed(root, 'cNvPr');
  let next = Math.max(0, ...all.map(each => Number(plainAttribute(each, 'id')) || 0)) + 1;
  const used = new Set<string>();
  const visit = (element: NativeElement): Splice[] => {
    if (element.localName === 'Fallback') return [];
    if (element.localName !== 'cNvPr') return element.children.flatMap(visit);
    const id = plainAttribute(element, 'id') ?? '';
    const isRepeated = used.has(id);
    used.add(id);
    return isRepeated ? [attributeSplice(element, 'id', String(next++))] : [];
  };
  return visit(root);
}
