// Diagrams that lost the parts they are made from become shapes, as they were drawn last.
import {
  childNamed,
  elementsNamed,
  plainAttribute,
  relationshipReferences,
} from '#pptx/building/find-elements.ts';
import { addLink, linksOf } from '#pptx/building/package-links.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';
import { getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';

/** The changes that put shapes in place of the diagrams which name one of these relationships. */
export function diagramsAsShapes(parts: PartMap, slide: string, missing: ReadonlySet<string>): Splice[] {
  const root = rootElement(getPartXml(parts, slide)!);
  const numbers = elementsNamed(root, 'cNvPr').map(each => Number(plainAttribute(each, 'id')) || 0);
  let next = Math.max(0, ...numbers) + 1;
  const isOnly = elementsNamed(root, 'relIds').length === 1;
  return elementsNamed(root, 'graphicFrame').flatMap((frame): Splice[] => {
    const relIds = elementsNamed(frame, 'relIds')[0];
    const ids = relIds ? relationshipReferences(relIds) : [];
    if (!ids.some(({ id }) => missing.has(id))) return [];
    const drawing = drawingOf(parts, slide, ids.find(({ name }) => name.endsWith(':dm'))?.id ?? '', isOnly);
    const text = drawing && groupOf(parts, slide, frame, drawing, () => next++);
    return text ? [{ start: frame.start, end: frame.end, text }] : [];
  });
}

/** The saved drawing is numbered as the data is; a single one belongs to the only diagram. */
function drawingOf(parts: PartMap, slide: string, data: string, isOnly: boolean): string | undefined {
  const links = linksOf(parts, slide);
  const drawings = links.filter(({ kind, target }) => kind === 'diagramDrawing' && parts.has(target));
  const number = /data(\d*)\.xml$/i.exec(links.find(({ id }) => id === data)?.target ?? '')?.[1];
  const own = drawings.find(({ target }) => target.toLowerCase().endsWith(`drawing${number}.xml`));
  return (own ?? (isOnly && drawings.length === 1 ? drawings[0] : undefined))?.target;
}

function groupOf(
  parts: PartMap,
  slide: string,
  frame: NativeElement,
  drawing: string,
  nextId: () => number,
): string | undefined {
  const tree = childNamed(rootElement(getPartXml(parts, drawing)!), 'spTree');
  const shapes = tree?.children.filter(each => each.localName === 'sp') ?? [];
  const place = childNamed(frame, 'xfrm');
  const [off, ext] = [childNamed(place, 'off'), childNamed(place, 'ext')];
  if (shapes.length === 0 || !off || !ext) return undefined;
  const [x, y, width, height] = [
    plainAttribute(off, 'x'),
    plainAttribute(off, 'y'),
    plainAttribute(ext, 'cx'),
    plainAttribute(ext, 'cy'),
  ];
  const name = plainAttribute(elementsNamed(frame, 'cNvPr')[0], 'name') ?? '';
  const pictures = new Map<string, string>();
  const pictureId = (id: string) => {
    const link = linksOf(parts, drawing).find(each => each.id === id);
    if (link && !link.external && !pictures.has(id))
      pictures.set(id, addLink(parts, slide, link.kind, link.target));
    return pictures.get(id) ?? '';
  };
  const p = 'xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main"';
  const a = 'xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"';
  const r = 'xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"';
  return (
    `<p:grpSp ${p} ${a} ${r}><p:nvGrpSpPr><p:cNvPr id="${nextId()}" name="${name}"/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr>` +
    `<p:grpSpPr><a:xfrm><a:off x="${x}" y="${y}"/><a:ext cx="${width}" cy="${height}"/><a:chOff x="0" y="0"/><a:chExt cx="${width}" cy="${height}"/></a:xfrm></p:grpSpPr>` +
    `${shapes.map(shape => slideShape(shape, nextId, pictureId)).join('')}</p:grpSp>`
  );
}

/** A shape of a drawing says nearly the same as one of a slide, in a vocabulary of its own. */
function slideShape(shape: NativeElement, nextId: () => number, pictureId: (id: string) => string): string {
  const prefix = shape.name.slice(0, shape.name.indexOf(':') + 1);
  const splices = [
    ...elementsNamed(shape, 'txXfrm').map(({ start, end }) => ({ start, end, text: '' })),
    ...elementsNamed(shape, 'blip')
      .flatMap(relationshipReferences)
      .map(({ name, id, start, end }) => ({ start, end, text: ` ${name}="${pictureId(id)}"` })),
  ].map(({ start, end, text }) => ({ start: start - shape.start, end: end - shape.start, text }));
  return spliced(shape.xml, splices)
    .replaceAll(`<${prefix}`, '<p:')
    .replaceAll(`</${prefix}`, '</p:')
    .replace(/\smodelId="[^"]*"/, '')
    .replace(/(<p:cNvPr\b[^>]*?\sid=")[^"]*"/, (_, before: string) => `${before}${nextId()}"`)
    .replace(/<p:cNvSpPr\b[^>]*\/>|<p:cNvSpPr\b[\s\S]*?<\/p:cNvSpPr>/, found => `${found}<p:nvPr/>`);
}
