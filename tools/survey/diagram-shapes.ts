// How near the shapes of a diagram come to where its saved drawing has them when they are laid out anew.
import { attribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { attr, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { drawDiagram } from '#smartart/drawing/draw-diagram.ts';
import type { FrameSize } from '#smartart/edit/refit-drawing.ts';
import { diagramIn, diagramParts, type StoredDiagram } from '#smartart/edit/stored-diagram.ts';

/** An object that may hold a diagram, as its document shows it. */
export interface ShownFrame {
  /** The part that holds the frame, and the frame's id there. */
  readonly owner: string;
  readonly id: string;
  readonly size: FrameSize;
}

/** The shapes that lie within 5 % of their frame, and all that were compared; nothing where no drawing was saved. */
export function diagramShapes(
  bytes: Uint8Array,
  frames: readonly ShownFrame[],
): { readonly diagramShapes?: readonly [near: number, compared: number] } {
  const parts = new StagedParts(new OfficePackage(bytes));
  const offs = frames.flatMap(({ owner, id, size }) => {
    const holders = ['graphicFrame', 'drawing'].flatMap(name => walk(parts.read(owner), name));
    const frame = holders.find(each =>
      ['cNvPr', 'docPr'].some(name => attribute(walk(each, name)[0], 'id') === id),
    );
    const diagram = frame && diagramIn(parts, owner, frame);
    return diagram ? [...offsets(diagram, size).values()] : [];
  });
  return offs.length > 0 ? { diagramShapes: [offs.filter(off => off <= 0.05).length, offs.length] } : {};
}

/** By how much of the frame each shape of the saved drawing is off, by its model id. */
function offsets(diagram: StoredDiagram, size: FrameSize): ReadonlyMap<string, number> {
  const parts = diagramParts(diagram);
  if (!diagram.drawing || !parts) return new Map();
  const saved = parseXmlText(serialize(first(diagram.parts.read(diagram.drawing))!));
  const drawn = new Map(
    children(drawDiagram(parts, size), 'sp').map(shape => [attr(shape, 'modelId'), boxOf(shape)]),
  );
  return new Map(
    children(child(saved, 'spTree'), 'sp').map(shape => {
      const [was, is] = [boxOf(shape), drawn.get(attr(shape, 'modelId'))];
      const off = (at: number) => Math.abs(was[at]! - is![at]!) / (at % 2 ? size.height : size.width);
      return [attr(shape, 'modelId'), is ? Math.max(...[0, 1, 2, 3].map(off)) : Number.POSITIVE_INFINITY];
    }),
  );
}

function boxOf(shape: XmlNode): readonly number[] {
  const place = child(child(shape, 'spPr'), 'xfrm');
  const [off, ext] = [child(place, 'off'), child(place, 'ext')];
  return [
    numberAttr(off, 'x', 0),
    numberAttr(off, 'y', 0),
    numberAttr(ext, 'cx', 0),
    numberAttr(ext, 'cy', 0),
  ];
}
