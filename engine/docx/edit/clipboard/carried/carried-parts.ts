// Pictures, charts and links of pasted content: their parts come along, and its ids lead to them.
import { samePartBytes } from '#core/bytes/same-bytes.ts';
import {
  attribute,
  attributeEntries,
  attributeName,
  removeAttribute,
  setAttribute,
} from '#core/lossless/attributes.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { copyPart } from '#core/package/copy-part.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import type { ResolvedRelationship } from '#core/package/relationships.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { newDrawingIds } from '#docx/edit/objects/drawing-ids.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { nameSavedDrawing, savedDrawingId } from './carried-diagrams.ts';
import { carryRanges } from './carried-ranges.ts';

/** Ids of relationships stand in attributes such as `r:embed`, `r:id`, `r:link`, `r:dm`. */
const relationAttribute = /^(?:r|relationships):/;

export function carryParts(
  edit: WordEdit,
  blocks: readonly LosslessNode[],
  source: OfficePackage,
  sourcePart: string,
  into = edit.document.story.part,
): void {
  const links = new Map(source.relationships(sourcePart).map(link => [link.id, link]));
  const from = new StagedParts(source);
  const copied = new Map<string, string>();
  const related = new Map<string, string>();
  const visit = (node: LosslessNode) => {
    if (/[\s](?:r|relationships):/.test(node.open)) {
      for (const [name, id] of attributeEntries(node)) {
        if (!relationAttribute.test(name) || id === '') continue;
        const link = links.get(id);
        if (!link || (link.external && !isAllowed(edit, into, link.type, link.target))) {
          unlink(node, name);
          continue;
        }
        let own = related.get(id);
        if (own === undefined) {
          const target = link.external ? link.target : carryPart(edit, from, link, copied);
          own = link.external
            ? edit.parts.relateOutside(into, link.type, target)
            : edit.parts.relate(into, link.type, target);
          related.set(id, own);
          const drawing = links.get(savedDrawingId(source, link) ?? '');
          if (drawing && !edit.document.package.has(target)) {
            const copy = carryPart(edit, from, drawing, copied);
            const own = edit.parts.relate(into, drawing.type, copy);
            nameSavedDrawing(edit, target, storedTree(source, link.target), own);
          }
        }
        if (own !== id) setAttribute(node, name, own);
      }
    }
    for (const each of elements(node)) visit(each);
  };
  for (const block of blocks) visit(block);
}

/** An id that leads nowhere makes a file that other programs call damaged. */
function unlink(node: LosslessNode, name: string): void {
  // Links of drawings must say something.
  if (/^hlink/.test(localName(node))) setAttribute(node, name, '');
  else removeAttribute(node, name);
}

/** What another program put on the clipboard may lead a person elsewhere, but fetches nothing by itself. */
function isAllowed({ document }: WordEdit, part: string, type: string, target: string): boolean {
  const own = document.package.relationships(part);
  return type.endsWith('/hyperlink') || own.some(link => link.external && link.target === target);
}

/** The name under which this document has the link's target: its own equal part, or a copy with all that it leads to. */
function carryPart(
  { parts, document }: WordEdit,
  source: StagedParts,
  link: ResolvedRelationship,
  copied: Map<string, string>,
): string {
  const own = document.package;
  const standIn = ({ target }: ResolvedRelationship) => {
    const isSame =
      own.has(target) &&
      source.has(target) &&
      source.relationships(target).length === 0 &&
      samePartBytes(own.partPeekBytes(target), source.bytes(target));
    return isSame ? target : undefined;
  };
  return standIn(link) ?? copyPart(parts, source, link.target, { standIn, copied });
}

/** Objects, controls, ranges and paragraphs get ids that the document doesn't have yet. */
export function renewIds(edit: WordEdit, blocks: readonly LosslessNode[]): void {
  renewControls(edit, blocks);
  carryRanges(edit, blocks);
  const drawingId = newDrawingIds(edit);
  const visit = (node: LosslessNode) => {
    const idName = attributeName(node, 'id');
    if (idName && hasLocalName(node, 'docPr')) setAttribute(node, idName, drawingId());
    if (idName && /^(?:ins|del|moveFrom|moveTo|rPrChange|pPrChange)$/.test(localName(node)))
      setAttribute(node, idName, edit.nextId());
    // By this name a worksheet finds back to its place when it is saved.
    if (hasLocalName(node, 'OLEObject') && attributeName(node, 'ObjectID'))
      setAttribute(node, 'ObjectID', `_${1_000_000_000 + Math.floor(Math.random() * 1_000_000_000)}`);
    for (const name of ['paraId', 'textId']) {
      const own = attributeName(node, name);
      if (own) setAttribute(node, own, edit.newParaId());
    }
    for (const each of elements(node)) visit(each);
  };
  for (const block of blocks) visit(block);
}

/** Two controls with one id would be taken for the same one. */
function renewControls(edit: WordEdit, blocks: readonly LosslessNode[]): void {
  const ids = (controls: readonly LosslessNode[]) =>
    controls.flatMap(control => first(first(control, 'sdtPr'), 'id') ?? []);
  const pasted = ids(
    blocks.flatMap(block => [...(hasLocalName(block, 'sdt') ? [block] : []), ...walk(block, 'sdt')]),
  );
  if (pasted.length === 0) return;
  const used = new Set(ids(walk(edit.document.tree, 'sdt')).map(id => attribute(id, 'val')));
  for (const id of pasted) {
    const name = attributeName(id, 'val');
    while (name && used.has(attribute(id, 'val')))
      setAttribute(id, name, String(1 + Math.floor(Math.random() * 0x7ffffffe)));
    used.add(attribute(id, 'val'));
  }
}
