// Fills a new slide with the placeholders of its layout.
import { newGuid } from '#core/bytes/new-guid.ts';
import { attribute, attributeEntries } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeText } from '#core/xml/entities.ts';
import { identityOf, placeholderOf } from '#pptx/edit/shapes/edit-shape.ts';
import { sanitizeXmlText } from '#pptx/stored/markup/text.ts';
import { appendNativeShapeFragments } from '#pptx/stored/shape-index/append-shapes.ts';
import { tr } from '#types/tr.ts';

/** Dates, footers and numbers appear on slides only when somebody asks for them. */
const onRequest = new Set(['dt', 'ftr', 'sldNum', 'hdr', 'sldImg']);
/** What is filled with something else than text. */
const graphic = new Set(['pic', 'chart', 'tbl', 'dgm', 'media', 'clipArt']);

/** A placeholder that a slide on a layout has. */
export interface NewSlidePlaceholder {
  /** As files name it; `obj` where the layout names none. */
  readonly type: string;
  /** The layout's `ph`, to be copied: it holds type, index, size and orientation. */
  readonly ph: LosslessNode;
  readonly name: string;
  readonly locks?: LosslessNode;
}

/** The root of a layout; nothing where its text is cut or broken, as damaged files have them. */
function readableLayout(text: string): LosslessNode | undefined {
  try {
    return parseElement(text);
  } catch {
    return undefined;
  }
}

/** The placeholders that a new slide gets from its layout's text, in their order. A damaged layout may give none. */
export function newSlidePlaceholders(layout: string): NewSlidePlaceholder[] {
  const slide = first(readableLayout(layout), 'cSld');
  const tree = slide && first(slide, 'spTree');
  return (tree ? elements(tree, 'sp') : []).flatMap(shape => {
    const ph = placeholderOf(shape);
    const type = attribute(ph, 'type') ?? 'obj';
    if (ph === undefined || onRequest.has(type)) return [];
    const [locks] = walk(first(shape, 'nvSpPr')!, 'spLocks');
    return [{ type, ph, name: attribute(identityOf(shape), 'name') ?? '', ...(locks && { locks }) }];
  });
}

export interface PlaceholderTexts {
  /** By type, or by `type[id:N]` or shape name where a layout has several of a type; null leaves one out. */
  readonly [key: string]: string | null;
}

/** A slide's text with empty placeholders, or ones that hold the given texts. */
export function withLayoutPlaceholders(
  slide: string,
  layout: string,
  lang: string,
  texts: PlaceholderTexts = {},
): string {
  const counts = new Map<string, number>();
  const shapes = newSlidePlaceholders(layout).flatMap((placeholder, index) => {
    const idx = attribute(placeholder.ph, 'idx') ?? '0';
    counts.set(placeholder.type, (counts.get(placeholder.type) ?? 0) + 1);
    const keys = [`${placeholder.type}[id:${idx}]`, placeholder.name, placeholder.type];
    const key = keys.find(each => Object.hasOwn(texts, each));
    const isFirst = key !== placeholder.type || counts.get(placeholder.type) === 1;
    const text = key === undefined || !isFirst ? '' : texts[key]!;
    return text === null ? [] : [bareLayoutPlaceholder(placeholder, index + 2, lang, text)];
  });
  return appendNativeShapeFragments(slide, shapes.map(serialize));
}

const creationUri = '{FF2B5EF4-FFF2-40B4-BE49-F238E27FC236}';
const creationNamespace = 'http://schemas.microsoft.com/office/drawing/2014/main';

/** A placeholder that takes place and look from its layout. */
export function bareLayoutPlaceholder(
  { type, ph, name, locks }: NewSlidePlaceholder,
  id: number,
  lang: string,
  text = '',
): LosslessNode {
  const creation = create('a16:creationId', {
    'xmlns:a16': creationNamespace,
    id: newGuid(),
  });
  const plain = name.replace(/\s*\d+$/, '') || tr('Placeholder');
  const identity = create('p:cNvPr', { id, name: `${plain} ${id - 1}` }, [
    create('a:extLst', {}, [create('a:ext', { uri: creationUri }, [creation])]),
  ]);
  const body = create('p:txBody', {}, [create('a:bodyPr'), create('a:lstStyle'), ...paragraphs(text, lang)]);
  return create('p:sp', {}, [
    create('p:nvSpPr', {}, [
      identity,
      create('p:cNvSpPr', {}, [create('a:spLocks', locks ? plainAttributes(locks) : { noGrp: 1 })]),
      create('p:nvPr', {}, [create('p:ph', slotAttributes(ph))]),
    ]),
    create('p:spPr'),
    ...(graphic.has(type) ? [] : [body]),
  ]);
}

/** Without those of other namespaces, whose prefixes mean something in the layout alone. */
const plainAttributes = (node: LosslessNode): Readonly<Record<string, string>> =>
  Object.fromEntries(attributeEntries(node).filter(([name]) => !/^xmlns$|:/.test(name)));

/** Type, index, size and orientation of a slot, as a slide's `ph` states them. */
export function slotAttributes(ph: LosslessNode): Readonly<Record<string, string>> {
  const found = ['type', 'orient', 'sz', 'idx'].map(name => [name, attribute(ph, name)] as const);
  return Object.fromEntries(found.filter((each): each is [string, string] => each[1] !== undefined));
}

function paragraphs(text: string, lang: string): LosslessNode[] {
  return text.split(/\r\n|\r|\n/).map(line => {
    if (line === '') return create('a:p', {}, [create('a:endParaRPr', { lang })]);
    const content = create('a:t', {}, [escapeText(sanitizeXmlText(line))]);
    return create('a:p', {}, [create('a:r', {}, [create('a:rPr', { lang }), content])]);
  });
}

/** Whether an element is a shape that holds nothing yet: no text, no picture, no look of its own. */
export function isEmptyPlaceholder(shape: LosslessNode): boolean {
  if (localName(shape) !== 'sp' || placeholderOf(shape) === undefined) return false;
  return walk(shape, 't').every(each => each.children.length === 0) && !walk(shape, 'blip').length;
}
