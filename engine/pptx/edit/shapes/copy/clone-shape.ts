// Copies shapes: on their slide, to another, from a layout, or out of another presentation.
import { newGuid } from '#core/bytes/new-guid.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { isSameValue } from '#drawing/write/characters.ts';
import { defaultTextCarrier } from '#pptx/building/other-decks/carry-default-text.ts';
import { linksOf } from '#pptx/building/package-links.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { copyTiming } from '#pptx/edit/animations/copy-timing.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { groupsAround, placeholderOf, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { makeInsertedShapeIdAllocator } from '#pptx/edit/shapes/insert/free-ids.ts';
import { readShapeViews } from '#pptx/edit/shapes/shape-view.ts';
import { fixedLook } from '#pptx/edit/text/fixed-look.ts';
import { copyReferencedRelationships } from '#pptx/stored/copied-parts/copy-related.ts';
import { getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';
import { appendNativeShapeFragments } from '#pptx/stored/shape-index/append-shapes.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { leaveGroup } from '#shapes/place/grouping.ts';
import { takeObjectPictures } from './object-pictures.ts';
import { keepLook, settlePlaceholder } from './settle-placeholder.ts';
import { designOf, fixDesign, fixDrawnParts, fixTable } from './source-look.ts';

export interface CloneSource {
  readonly parts: PartMap;
  readonly part: string;
  readonly shapeId: string;
  /** Whether the source is the same presentation, perhaps as it was before. */
  readonly samePresentation: boolean;
}

export interface CloneOptions {
  /** The id that later operations use for the copy. */
  readonly shapeId?: string | null | undefined;
  /** As `shapeId` for the members of a group, by their ids in the source. */
  readonly descendantShapeIds?: Readonly<Record<string, string>> | null | undefined;
  readonly preserveName?: boolean | undefined;
  /** The copy looks as it does at its source, whatever design it comes to. */
  readonly keepsLook?: boolean | undefined;
}

/** Puts a copy in front of all other shapes, where the source is seen, and gives its id. */
export function cloneShape(
  scope: EditScope,
  part: string,
  source: CloneSource,
  { shapeId, descendantShapeIds, preserveName = false, keepsLook = false }: CloneOptions = {},
): string {
  const text = getPartXml(source.parts, source.part);
  if (text === undefined) throw new Error(`Part not found: ${source.part}`);
  const owner = shapeWithId(text, source.shapeId);
  const { start, end } = spanOf(owner);
  const own = owner.alternate?.content.namespaces ?? owner.frame.namespaces;
  const known = new Set(linksOf(scope.parts, part).map(link => link.id));
  const route = {
    parts: scope.parts,
    destination: part,
    sourceParts: source.parts,
    source: source.part,
    samePresentation: source.samePresentation,
  };
  const copied = copyReferencedRelationships(text.slice(start, end), route);
  const target = scope.text(part);
  const allocate = makeInsertedShapeIdAllocator(target);
  const ids = new Map<string, string>();
  const shape = parseElement(scopeNativeFragment(copied, {}, own));
  const objects = hasLocalName(shape, 'AlternateContent')
    ? elements(shape).flatMap(each => elements(each))
    : [shape];
  for (const group of groupsAround(text, owner).toReversed()) {
    const around = parseElement(group.frame.xml);
    for (const each of objects) leaveGroup(each, around);
  }
  const newId = (old: string) => {
    let id = ids.get(old);
    if (id === undefined) {
      const asked = old === owner.id ? shapeId : descendantShapeIds?.[old];
      id = allocate(asked);
      scope.nameShape(part, asked, id);
      ids.set(old, id);
    }
    return id;
  };
  for (const identity of walk(shape, 'cNvPr')) {
    const old = attribute(identity, 'id') ?? '';
    setAttribute(identity, 'id', newId(old));
    if (!preserveName) renumberName(identity, newId(old));
  }
  for (const mark of walk(shape, 'creationId')) {
    if (attribute(mark, 'id')?.startsWith('{')) setAttribute(mark, 'id', newGuid());
  }
  releaseConnections(shape, ids);
  takeObjectPictures(shape, route);
  if (!source.samePresentation)
    defaultTextCarrier(scope.builder, new PptxBuilder(source.parts), false)?.(create('shapes', {}, [shape]));
  const design = keepsLook ? designOf(source.parts, source.part) : undefined;
  // In the same design it goes on with the theme's colors.
  const foreign = isSameValue(design, designOf(scope.parts, part)) ? undefined : design;
  if (foreign) {
    fixDesign(shape, foreign);
    const came = linksOf(scope.parts, part).filter(link => !known.has(link.id));
    fixDrawnParts(scope, came, foreign);
  }
  scope.write(part, target, appendNativeShapeFragments(target, [serialize(shape)]));
  copyTiming(scope, route, ids);
  const id = ids.get(owner.id)!;
  const isPlaceholder = !preserveName && placeholderOf(shape) !== undefined;
  if (!isPlaceholder && !design) return id;
  const seen = readShapeViews(source.parts, source.part, text, owner);
  const { samePresentation } = source;
  if (isPlaceholder)
    settlePlaceholder(scope, part, id, seen[0]!, { isElsewhere: source.part !== part, samePresentation });
  for (const each of design ? seen : []) {
    const copy = ids.get(String(each.id));
    if (copy === undefined) continue;
    if (hasOwnLook.has(each.elementTag))
      keepLook(scope, part, copy, foreign ? fixedLook(each, foreign.colors) : each, samePresentation);
    if (foreign && each.tableData) fixTable(scope, part, copy, each, foreign);
  }
  return id;
}

/** Tables, charts and diagrams have theirs from elsewhere, and groups from their members. */
const hasOwnLook = new Set(['p:sp', 'p:cxnSp', 'p:pic']);

/** "Rectangle 3" becomes "Rectangle 7" when its id is 8; a name that somebody gave stays. */
function renumberName(identity: LosslessNode, id: string): void {
  const name = attribute(identity, 'name') ?? '';
  if (/\s\d+$/.test(name)) setAttribute(identity, 'name', name.replace(/\d+$/, String(Number(id) - 1)));
}

/** Connectors among the copies stay attached to each other; those to shapes that stayed behind let go. */
function releaseConnections(shape: LosslessNode, ids: ReadonlyMap<string, string>): void {
  for (const properties of [shape, ...walk(shape, 'cNvCxnSpPr')]) {
    for (const end of [...elements(properties, 'stCxn'), ...elements(properties, 'endCxn')]) {
      const copy = ids.get(attribute(end, 'id') ?? '');
      if (copy !== undefined) setAttribute(end, 'id', copy);
      else properties.children = properties.children.filter(each => each !== end);
    }
  }
}
