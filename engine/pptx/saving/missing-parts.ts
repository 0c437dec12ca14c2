// Takes away what names parts that aren't in the package, where the rest of the deck does without them.
import { elementsNamed, relationshipReferences, removalOf } from '#pptx/building/find-elements.ts';
import { linksOf, removeLinks } from '#pptx/building/package-links.ts';
import { slideEntries, withSlideOrder } from '#pptx/building/slide-list.ts';
import { sourcePartPathForRelsPath } from '#pptx/stored/links/part-paths.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';
import { getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';

/** A relationship whose part is missing. */
interface MissingPartReference {
  readonly owner: string;
  readonly id: string;
  readonly kind: string;
  readonly target: string;
}

function findMissingPartReferences(parts: PartMap): MissingPartReference[] {
  const present = new Set([...parts.keys()].map(part => part.toLowerCase()));
  return [...parts.keys()].flatMap(rels => {
    const owner = rels === '/_rels/.rels' ? '/' : sourcePartPathForRelsPath(rels);
    if (!rels.endsWith('.rels') || owner === undefined || (owner !== '/' && !parts.has(owner))) return [];
    return linksOf(parts, owner)
      .filter(({ external, target }) => !external && !present.has(target.replace(/#.*$/, '').toLowerCase()))
      .filter(({ target }) => target !== '/')
      .map(({ id, kind, target }) => ({ owner, id, kind, target }));
  });
}

/** Elements that mean nothing without the part they name. */
const carriers: Readonly<Record<string, readonly string[]>> = {
  slideLayout: ['sldLayoutId'],
  package: ['externalData'],
  oleObject: ['externalData'],
  video: ['videoFile', 'quickTimeFile'],
  audio: ['audioFile', 'snd'],
  media: ['media'],
  font: ['regular', 'bold', 'italic', 'boldItalic'],
};

function isRepaired({ owner, kind }: MissingPartReference): boolean {
  if (kind === 'image') return !/\.vml$/i.test(owner);
  if (kind === 'slideLayout') return owner.includes('/slideMasters/');
  if (kind === 'package' || kind === 'oleObject') return owner.includes('/charts/');
  return kind === 'slide' || owner === '/' || Object.hasOwn(carriers, kind);
}

/** Makes the deck do without its missing parts, where it can. */
export function dropMissingParts(parts: PartMap): void {
  const byOwner = Map.groupBy(findMissingPartReferences(parts).filter(isRepaired), each => each.owner);
  for (const [owner, references] of byOwner) {
    const text = owner === '/' ? undefined : getPartXml(parts, owner);
    const changed = text === undefined ? undefined : withoutReferences(text, references);
    if (changed !== undefined && changed !== text) setPartXml(parts, owner, changed);
    removeLinks(parts, owner, new Set(references.map(reference => reference.id)));
  }
}

function withoutReferences(text: string, references: readonly MissingPartReference[]): string {
  const slides = new Set(references.filter(({ kind }) => kind === 'slide').map(({ id }) => id));
  const entries = slides.size === 0 ? [] : slideEntries(text);
  const kept = entries.filter(entry => !slides.has(entry.relationshipId));
  const listed = kept.length < entries.length ? withSlideOrder(text, kept) : text;
  const kinds = new Map(references.map(({ id, kind }) => [id, kind]));
  return spliced(listed, cuts(rootElement(listed), kinds));
}

/** A carrier goes whole; everything else only loses the attribute that names the part. */
function cuts(element: NativeElement, kinds: ReadonlyMap<string, string>): Splice[] {
  return element.children.flatMap(each => {
    const named = relationshipReferences(each).filter(({ id }) => kinds.has(id));
    if (named.some(({ id }) => carriers[kinds.get(id)!]?.includes(each.localName))) return [removalOf(each)];
    return [...named.map(({ start, end }) => ({ start, end, text: '' })), ...cuts(each, kinds)];
  });
}

/** Comment authors whom no comment names any longer leave the lists. */
export function pruneCommentAuthors(parts: PartMap): void {
  const lists = [...parts.keys()].filter(part => /\/(?:authors|commentAuthors)\.xml$/i.test(part));
  if (lists.length === 0) return;
  const used = new Set<string>();
  for (const part of parts.keys()) {
    if (!/\/comments\/[^/]+\.xml$/i.test(part)) continue;
    const text = getPartXml(parts, part)!;
    for (const [, id] of text.matchAll(/\s(?:authorId|assignedTo)\s*=\s*["']([^"']*)["']/g)) used.add(id!);
  }
  for (const part of lists) {
    const text = getPartXml(parts, part)!;
    const root = rootElement(text);
    const authors = [...elementsNamed(root, 'author'), ...elementsNamed(root, 'cmAuthor')];
    const unused = authors.filter(
      author => !used.has(/\sid\s*=\s*["']([^"']*)["']/.exec(author.xml)?.[1] ?? ''),
    );
    if (unused.length > 0) setPartXml(parts, part, spliced(text, unused.map(removalOf)));
  }
}
