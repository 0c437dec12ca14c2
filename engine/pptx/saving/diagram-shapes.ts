// Diagrams that lost the parts they are made from become shapes, as they were drawn last.
import { attribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { linksOf } from '#pptx/building/package-links.ts';
import { playOnWhole } from '#pptx/edit/animations/drop-targets.ts';
import { diagramGroup, drawnShapes } from '#pptx/edit/diagrams/diagram-group.ts';
import { identityOf, placeOf } from '#pptx/edit/shapes/edit-shape.ts';
import { makeInsertedShapeIdAllocator } from '#pptx/edit/shapes/insert/free-ids.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { getPartXml, type PartMap, setPartXml } from '#pptx/stored/package/part-map.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { nativeShapes, type ShapeOwner, spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { nativeShapeTree } from '#pptx/stored/shape-index/slide-root.ts';
import { outOfGroups } from '#shapes/place/group-transform.ts';

/** Puts shapes in place of the slide's diagrams that name one of these relationships; answers whether there were any. */
export function keepAsShapes(parts: PartMap, slide: string, missing: ReadonlySet<string>): boolean {
  // The offsets of every frame below are positions in this text, so it stays unchanged until all
  // groups are made.
  const text = getPartXml(parts, slide)!;
  // Takes the frames whose markup holds a relIds element, with a namespace prefix or without one.
  // Their number matters later: only a lone diagram may claim a lone drawing.
  const frames = nativeShapes(text).filter(
    ({ frame }) => /[<:]relIds\b/.test(frame.xml) && frame.localName === 'graphicFrame',
  );
  // All groups draw from one allocator. The slide's text is not rewritten between them, so an
  // allocator made anew for each would start from the same ids again.
  const allocate = makeInsertedShapeIdAllocator(text);
  const made = frames.flatMap(owner => {
    const names = walk(parseElement(owner.frame.xml), 'relIds')[0];
    // The order counts: dm, the data, comes first, and drawingOf is asked with ids[0].
    const ids = ['dm', 'lo', 'qs', 'cs'].map(name => attribute(names, name) ?? '');
    if (!ids.some(id => missing.has(id))) return [];
    // Finding the drawing needs the slide's link to the data, even where the data itself is
    // missing. So keepDiagrams may remove that link only after this has run.
    const drawing = drawingOf(parts, slide, ids[0]!, frames.length === 1);
    const group = drawing && groupOf(parts, slide, { text, owner, drawing }, allocate);
    return group ? [{ id: owner.id, splice: { ...spanOf(owner), text: group } }] : [];
  });
  if (made.length === 0) return false;
  const drawn = spliced(
    text,
    made.map(({ splice }) => splice),
  );
  // The group carries the id that the frame had, so the animations are adapted once it stands in
  // the text, one diagram after the other on the result so far.
  setPartXml(
    parts,
    slide,
    made.reduce((slideText, { id }) => playOnWhole(slideText, id), drawn),
  );
  return true;
}

/** The saved drawing is numbered as the data is; a single one belongs to the only diagram. */
function drawingOf(parts: PartMap, slide: string, data: string, isOnly: boolean): string | undefined {
  const links = linksOf(parts, slide);
  const drawings = links.filter(({ kind, target }) => kind === 'diagramDrawing' && parts.has(target));
  // For a target that ends in data3.xml the number is "3", and drawing3.xml is looked for;
  // data.xml gives an empty number and leads to drawing.xml.
  const number = /data(\d*)\.xml$/i.exec(links.find(({ id }) => id === data)?.target ?? '')?.[1];
  const own = drawings.find(({ target }) => target.toLowerCase().endsWith(`drawing${number}.xml`));
  // With several diagrams or several drawings a lone guess could show the wrong picture, so the
  // fallback needs exactly one of both.
  return (own ?? (isOnly && drawings.length === 1 ? drawings[0] : undefined))?.target;
}

/**
 * What is known of one diagram. The owner's positions hold for this very text, so the two have to
 * travel together.
 */
interface Lost {
  readonly text: string;
  readonly owner: ShapeOwner;
  readonly drawing: string;
}

function groupOf(
  parts: PartMap,
  slide: string,
  { text, owner, drawing }: Lost,
  allocate: () => string,
): string | undefined {
  const frame = parseElement(owner.frame.xml);
  const place = first(frame, 'xfrm');
  const shapes = drawnShapes(getPartXml(parts, drawing)!);
  // A drawing without shapes, or a frame without a place, gives no group, and the frame stays as
  // it is.
  if (shapes.length === 0 || !place) return undefined;
  // An absent or unreadable number becomes 0, as NaN is falsy.
  const number = (element: string, name: string) => Number(attribute(first(place, element), name)) || 0;
  const box = {
    x: number('off', 'x'),
    y: number('off', 'y'),
    cx: number('ext', 'cx'),
    cy: number('ext', 'cy'),
  };
  const upright = { ...box, rotation: 0, flipH: false, flipV: false };
  // The box keeps the coordinates in which the frame stood, since the group takes its place there.
  // The size that is seen may differ, as the groups around the frame can scale it.
  const { cx: width, cy: height } = outOfGroups(upright, placeOf(text, owner).groups);
  const name = attribute(identityOf(frame), 'name') ?? '';
  const group = diagramGroup(
    { id: owner.id, name, box, seen: { width, height }, shapes },
    { parts, slide, source: drawing },
    allocate,
  );
  // The group was serialized on its own, so its namespaces are fitted to those of the slide's
  // shape tree before it is put there.
  return scopeNativeFragment(serialize(group), nativeShapeTree(text)!.namespaces);
}
