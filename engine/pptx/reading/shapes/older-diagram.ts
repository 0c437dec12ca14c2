// Diagrams of programs before 2007, such as organization charts: groups of older shapes in a drawing of the slide, with
// their texts in parts of their own.
import { attr, attrIfAny, child, descendants, type XmlNode } from '#core/xml/node.ts';
import type { SlideDiagram } from '#pptx/deck-model/shape.ts';
import type { DeckPackage } from '#pptx/reading/package/deck-package.ts';
import { treeFromOlderGroup } from './older-shapes.ts';

/** Where a frame's older drawing stands; nothing where the slide has none of that id. */
export function findOlderDiagram(
  id: string,
  slide: string,
  parts: DeckPackage,
): SlideDiagram['olderDrawing'] | undefined {
  const drawings = parts.links(slide).filter(({ kind, external }) => kind === 'vmlDrawing' && !external);
  const part = drawings.find(({ target }) => groupOf(target, id, parts))?.target;
  return part === undefined ? undefined : { part, id };
}

const groupOf = (part: string, id: string, parts: DeckPackage) =>
  descendants(parts.tree(part), 'group').find(each => attr(each, 'id') === id || attr(each, 'spid') === id);

/** The diagram's shapes in a frame of that size in EMU. */
export function olderDiagramTree(
  { part, id }: NonNullable<SlideDiagram['olderDrawing']>,
  frame: { readonly width: number; readonly height: number },
  parts: DeckPackage,
): XmlNode | undefined {
  const group = groupOf(part, id, parts);
  if (!group) return undefined;
  return treeFromOlderGroup(group, frame, shape => {
    const link = parts.link(part, attrIfAny(child(shape, 'textdata'), 'id'));
    const stored = link && !link.external ? parts.parts.get(link.target) : undefined;
    return stored && lettersIn(stored);
  });
}

/** Records of letters: two bytes for each, or one. */
const [wide, narrow] = [0x0fa0, 0x0fa8];

/** The text among the records of a binary presentation: each says its kind and length in front. */
function lettersIn(bytes: Uint8Array): string | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  for (let at = 0; at + 8 <= bytes.length; ) {
    const kind = view.getUint16(at + 2, true);
    const length = view.getUint32(at + 4, true);
    const content = bytes.subarray(at + 8, at + 8 + length);
    if (kind === wide) return new TextDecoder('utf-16le').decode(content);
    if (kind === narrow) return new TextDecoder('latin1').decode(content);
    // Records whose version has all bits set hold others.
    at += 8 + ((view.getUint16(at, true) & 0xf) === 0xf ? 0 : length);
  }
  return undefined;
}
