// The lists of a presentation part that name its slides: the deck's order, its sections and its custom shows.
import { tagPrefix } from '#core/lossless/node.ts';
import { readAttributes } from '#pptx/stored/markup/attributes.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';
import { elementsNamed, plainAttribute, relationshipReferences } from './find-elements.ts';
import { sectionsInOrder } from './sections-in-order.ts';

/** An entry of the deck's slide list. */
export interface SlideEntry {
  /** The number by which sections and comments know the slide; 0 where the file gives none. */
  readonly id: number;
  readonly relationshipId: string;
  readonly xml: string;
}

const firstSlideId = 256;
const lastSlideId = 2_147_483_647;

/** What stands before the slide list in a presentation part. */
const before = new Set(['sldMasterIdLst', 'notesMasterIdLst', 'handoutMasterIdLst']);

function slideList(root: NativeElement): NativeElement | undefined {
  return root.children.find(each => each.localName === 'sldIdLst');
}

/**
 * The relationship that an element names with its `r:id`, whatever prefix its namespace has, and also where its namespace
 * is damaged; "" for none.
 */
export function relationshipIdOf(element: NativeElement): string {
  const named = relationshipReferences(element).find(({ name }) => name.endsWith(':id'));
  return named?.id ?? readAttributes(element.xml)['r:id'] ?? '';
}

function numberOf(element: NativeElement): number {
  return Number(plainAttribute(element, 'id')) || 0;
}

/** The deck's slides in their order. */
export function slideEntries(presentation: string): SlideEntry[] {
  const entries = slideList(rootElement(presentation))?.children ?? [];
  return entries
    .filter(each => each.localName === 'sldId')
    .map(each => ({ id: numberOf(each), relationshipId: relationshipIdOf(each), xml: each.xml }));
}

/** A number that no slide has: one more than the largest, or the lowest free one at the end of the range. */
export function nextSlideId(entries: readonly SlideEntry[]): number {
  const used = new Set(entries.map(entry => entry.id));
  const next = Math.max(firstSlideId - 1, ...used) + 1;
  if (next <= lastSlideId) return next;
  for (let id = firstSlideId; id <= lastSlideId; id++) if (!used.has(id)) return id;
  throw new Error('No free slide id available in ST_SlideId range');
}

/** The text of a new entry, in the prefixes of the presentation part. */
export function slideEntryXml(presentation: string, id: number, relationshipId: string): string {
  const root = rootElement(presentation);
  const prefix = tagPrefix(root);
  const relationships = Object.entries(root.namespaces).find(([, uri]) =>
    uri.endsWith('/relationships'),
  )?.[0];
  if (relationships) return `<${prefix}sldId id="${id}" ${relationships}:id="${relationshipId}"/>`;
  const namespace = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
  return `<${prefix}sldId id="${id}" r:id="${relationshipId}" xmlns:r="${namespace}"/>`;
}

/**
 * The presentation with its slides in this order. Entries that aren't in it are gone, also from sections and custom
 * shows. `moved` names slides that join the section of the slide before them; the others stay in theirs where they can.
 */
export function withSlideOrder(
  presentation: string,
  order: readonly SlideEntry[],
  moved: ReadonlySet<number> = new Set(),
): string {
  const root = rootElement(presentation);
  const prefix = tagPrefix(root);
  const list = slideList(root);
  const entries = order.map(entry => entry.xml).join('');
  const tag = `${prefix}sldIdLst`;
  const written = entries === '' ? `<${tag}/>` : `<${tag}>${entries}</${tag}>`;
  const place = root.children.findLast(each => before.has(each.localName))?.end ?? root.openingEnd;
  const splices: Splice[] = [
    list ? { start: list.start, end: list.end, text: written } : { start: place, end: place, text: written },
    ...sectionSplices(root, order, moved),
    ...customShowSplices(root, new Set(order.map(entry => entry.relationshipId))),
  ];
  return spliced(presentation, splices);
}

/** Sections divide the order: slides stay in their own, and new or moved ones join the slide before them. */
function sectionSplices(
  root: NativeElement,
  order: readonly SlideEntry[],
  moved: ReadonlySet<number>,
): Splice[] {
  const sections = elementsNamed(root, 'section');
  const lists = sections.map(section => section.children.find(each => each.localName === 'sldIdLst'));
  const former = new Map<number, { section: number; place: number }>();
  lists.forEach((list, section) => {
    for (const entry of list?.children ?? []) former.set(numberOf(entry), { section, place: former.size });
  });
  const members: number[][] = sections.map(() => []);
  const next = sectionsInOrder(order.map(({ id }) => (moved.has(id) ? undefined : former.get(id))));
  for (const [position, section] of next.entries()) members[section]?.push(order[position]!.id);
  return sections.flatMap((section, index) => {
    const list = lists[index];
    const ids = members[index]!;
    const same = list?.children.map(numberOf).join() === ids.join();
    if (same || (list === undefined && ids.length === 0)) return [];
    const prefix = tagPrefix(section);
    const tag = `${prefix}sldIdLst`;
    const text =
      ids.length === 0
        ? `<${tag}/>`
        : `<${tag}>${ids.map(id => `<${prefix}sldId id="${id}"/>`).join('')}</${tag}>`;
    if (list !== undefined) return [{ start: list.start, end: list.end, text }];
    const isEmpty = section.closingStart === section.end;
    return isEmpty
      ? [{ start: section.end - 2, end: section.end, text: `>${text}</${section.name}>` }]
      : [{ start: section.openingEnd, end: section.openingEnd, text }];
  });
}

function customShowSplices(root: NativeElement, kept: ReadonlySet<string>): Splice[] {
  return elementsNamed(root, 'custShow')
    .flatMap(show => elementsNamed(show, 'sld'))
    .filter(entry => !kept.has(relationshipIdOf(entry)))
    .map(({ start, end }) => ({ start, end, text: '' }));
}
