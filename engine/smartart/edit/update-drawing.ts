// Brings a saved drawing in line with an edit: the layouts before and after it tell what changed, and everything else stays
// as the file has it.
import { attribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { attr, child, childElements, children, textContent, type XmlNode } from '#core/xml/node.ts';
import { typeText } from '#shapes/text/type-text.ts';
import { type LinkName, storedShape } from '#smartart/drawing/drawing-part.ts';
import { type FrameSize, isAlike, place, resizeText, shift, textSize } from './refit-drawing.ts';

interface Layouts {
  /** What `drawDiagram` gave before the edit; nothing where it gave nothing. */
  readonly before: XmlNode | undefined;
  readonly after: XmlNode;
  readonly frame: FrameSize;
  readonly linkName: LinkName;
  /** The shapes whose letters somebody made larger or smaller. */
  readonly resized: ReadonlySet<string>;
}

/** `drawing` is the document element of the saved drawing. */
export function updateDrawing(
  drawing: LosslessNode,
  { before, after, frame, linkName, resized }: Layouts,
): void {
  const tree = first(drawing, 'spTree');
  if (!tree) return;
  const known = elements(tree, 'sp');
  const byId = new Map(known.map(shape => [attribute(shape, 'modelId'), shape]));
  const earlier = new Map(children(before, 'sp').map(shape => [attr(shape, 'modelId'), shape]));
  const shapes = children(after, 'sp').map(next => {
    const id = attr(next, 'modelId');
    const [shape, old] = [byId.get(id), earlier.get(id)];
    const made = () => storedShape(next, linkName);
    if (!shape || !old) return made();
    const drawn = { old, next, made };
    updateShape(shape, drawn, frame);
    if (resized.has(id)) replaceText(shape, drawn);
    return shape;
  });
  const order = (tree: XmlNode | undefined) =>
    children(tree, 'sp').flatMap(shape => byId.get(attr(shape, 'modelId')) ?? []);
  const isKept = order(before)
    .filter(each => shapes.includes(each))
    .every((each, at) => each === order(after)[at]);
  const ordered = isKept
    ? withNewOnes(
        known.filter(each => shapes.includes(each)),
        shapes,
      )
    : shapes;
  if (ordered.length === known.length && ordered.every((shape, at) => shape === known[at])) return;
  const others = tree.children.filter(each => typeof each === 'string' || localName(each) !== 'sp');
  tree.children = [...others, ...ordered];
}

/** The shapes that stay in their own order, each new one in front of that which the layout puts right behind it. */
function withNewOnes(
  staying: readonly LosslessNode[],
  all: readonly LosslessNode[],
): readonly LosslessNode[] {
  const ordered = [...staying];
  for (const [at, shape] of all.entries())
    if (!ordered.includes(shape)) ordered.splice(at === 0 ? 0 : ordered.indexOf(all[at - 1]!) + 1, 0, shape);
  return ordered;
}

interface Drawn {
  readonly old: XmlNode;
  readonly next: XmlNode;
  /** The next one as files store it. */
  readonly made: () => LosslessNode;
}

function updateShape(shape: LosslessNode, drawn: Drawn, frame: FrameSize): void {
  const { old, next, made } = drawn;
  const isChanged = (part: (from: XmlNode) => unknown) =>
    JSON.stringify(part(old)) !== JSON.stringify(part(next));
  if (isChanged(placesOf)) {
    if (isAlike(shape, old, frame)) place(shape, old, next, frame);
    else shift(shape, old, next);
  } else if (isChanged(sizesOf)) resizeText(shape, old, next);
  if (isChanged(lookOf)) takeLook(shape, made());
  if (isChanged(each => paragraphsOf(each).map(withoutSizes))) takeText(shape, drawn);
}

const paragraphsOf = (shape: XmlNode) => children(child(shape, 'txBody'), 'p');
const placesOf = (shape: XmlNode) => [child(child(shape, 'spPr'), 'xfrm'), child(shape, 'txXfrm')];
const sizesOf = (shape: XmlNode) => paragraphsOf(shape).map(textSize);
const lookOf = (shape: XmlNode) => [
  childElements(child(shape, 'spPr')).filter(({ name }) => name !== 'xfrm'),
  child(shape, 'style'),
];

const sizes = new Set(['sz', 'marL', 'marR', 'indent']);

/** What the layout finds anew for each room isn't a change of the text. */
const withoutSizes = (node: XmlNode): XmlNode => ({
  ...node,
  attributes: Object.fromEntries(Object.entries(node.attributes).filter(([name]) => !sizes.has(name))),
  children: node.children.map(withoutSizes),
});

function takeLook(shape: LosslessNode, made: LosslessNode): void {
  const [own, look] = [first(shape, 'spPr'), first(made, 'spPr')];
  if (own && look) {
    const others = elements(look).filter(each => localName(each) !== 'xfrm');
    own.children = [...elements(own, 'xfrm'), ...others];
  }
  takeOver(shape, made, 'style');
}

/** Other words of one look are typed into the stored paragraphs; whatever else changed takes new ones. */
function takeText(shape: LosslessNode, drawn: Drawn): void {
  const { old, next } = drawn;
  const body = first(shape, 'txBody');
  const [was, is] = [paragraphsOf(old), paragraphsOf(next)];
  const stored = body ? elements(body, 'p') : [];
  const isRetyped = [was.length, is.length].every(count => count === stored.length && count > 0);
  if (body && isRetyped && was.every((each, at) => framingOf(each) === framingOf(is[at]!))) {
    for (const [at, paragraph] of stored.entries())
      if (textOf(was[at]!) !== textOf(is[at]!)) retype(body, paragraph, textOf(is[at]!));
  } else replaceText(shape, drawn);
}

function replaceText(shape: LosslessNode, { old, next, made }: Drawn): void {
  const body = first(shape, 'txBody');
  const shown = made();
  // The room of a text stays as the file has it while the layout gives it the same.
  const isKept = (part: (drawn: XmlNode) => XmlNode | undefined) =>
    JSON.stringify(part(old)) === JSON.stringify(part(next));
  const room = isKept(each => child(each, 'txXfrm')) && first(shape, 'txXfrm');
  if (!room) takeOver(shape, shown, 'txXfrm');
  const frame = isKept(each => child(child(each, 'txBody'), 'bodyPr')) && first(body, 'bodyPr');
  const words = first(shown, 'txBody');
  if (words && frame)
    words.children = words.children.map(each =>
      typeof each !== 'string' && localName(each) === 'bodyPr' ? frame : each,
    );
  if (words) takeOver(shape, shown, 'txBody');
  else if (body) {
    const others = body.children.filter(each => typeof each !== 'string' && localName(each) !== 'p');
    body.children = [...others, create('a:p')];
  }
}

const textOf = ({ children: pieces }: XmlNode): string =>
  pieces
    .map(each => (each.name === 'br' ? '\n' : /^(?:r|fld)$/.test(each.name) ? textContent(each) : ''))
    .join('');

/** All that a paragraph says of its words. */
function framingOf(paragraph: XmlNode): string {
  const looks = paragraph.children.map(each => JSON.stringify(withoutSizes(child(each, 'rPr') ?? each)));
  const own = paragraph.children.filter(each => /^(?:r|br|fld)$/.test(each.name));
  const others = paragraph.children.filter(each => !own.includes(each)).map(withoutSizes);
  return JSON.stringify([
    others,
    [...new Set(looks.filter((_, at) => own.includes(paragraph.children[at]!)))],
  ]);
}

function retype(body: LosslessNode, paragraph: LosslessNode, text: string): void {
  const holder = create('a:txBody', {}, [paragraph]);
  typeText(holder, text);
  body.children = body.children.flatMap(each => (each === paragraph ? holder.children : [each]));
}

const order = ['nvSpPr', 'spPr', 'style', 'txBody', 'txXfrm', 'extLst'];

/** Has a shape take a part of another one in the place of its own. */
function takeOver(shape: LosslessNode, from: LosslessNode, name: string): void {
  const part = first(from, name);
  if (!part) return;
  const rank = (each: LosslessNode | string) =>
    typeof each === 'string' ? -1 : order.indexOf(localName(each));
  const others = shape.children.filter(each => typeof each === 'string' || localName(each) !== name);
  const at = others.findIndex(each => rank(each) > order.indexOf(name));
  shape.children = others.toSpliced(at < 0 ? others.length : at, 0, part);
}
