// The items of a diagram as an outline: read from its data part, and written into it. Items that stay keep all that their
// file says of them.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { setTextContent } from '#core/lossless/stored-text.ts';
import { escapeText, escapeXml } from '#core/xml/entities.ts';
import { descendants, textContent, type XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { type ContentPoint, isItem, readModel } from '#smartart/model/read-model.ts';
import { pairedItems } from './paired-items.ts';

/**
 * A flat list tells the whole tree: an item belongs to the nearest one before it with a smaller
 * level.
 */
export interface DiagramItem {
  /** 0 for the topmost; at most one deeper than the item before it. */
  readonly level: number;
  /**
   * Missing, null and empty count as the same; a new item without text is marked as a placeholder.
   */
  readonly text?: string | null;
  /** An assistant stands beside its manager. */
  readonly type?: 'node' | 'asst' | null;
}

/**
 * A parent comes before its children, and these before its next sibling. The indexes used for
 * pairing count in this order.
 */
const itemsBelow = (parent: ContentPoint): ContentPoint[] =>
  parent.line.filter(isItem).flatMap(point => [point, ...itemsBelow(point)]);

/**
 * Paragraphs are joined with a space, so "A" and "B" read as "A B". Pairing and the check for
 * changed text both compare this form.
 */
const textOf = (point: ContentPoint): string =>
  descendants(point.stored, 'p')
    .map(paragraph => descendants(paragraph, 't').map(textContent).join(''))
    .join(' ');

/** In reading order; none for a part that holds no model. */
export function diagramItems(data: XmlNode): readonly DiagramItem[] {
  const model = readModel(data);
  const points = model ? itemsBelow(model.document) : [];
  return points.map(point => ({
    level: point.depth - 1,
    text: textOf(point),
    ...(point.type === 'asst' && { type: 'asst' as const }),
  }));
}

const vocabularies = {
  dgm: 'http://schemas.openxmlformats.org/drawingml/2006/diagram',
  a: 'http://schemas.openxmlformats.org/drawingml/2006/main',
};
const namespaces = `xmlns:dgm="${vocabularies.dgm}" xmlns:a="${vocabularies.a}"`;
const guid = () => `{${crypto.randomUUID().toUpperCase()}}`;

/**
 * The wrapper declares the prefixes so that the fragment can be parsed. The element taken out of
 * it carries no declarations, so the root it is put under must have them.
 */
const made = (xml: string): LosslessNode => {
  const root = first(parseLossless(`<x ${namespaces}>${xml}</x>`))!;
  return elements(root)[0]!;
};

/**
 * Puts `lang` and `content` in as they are, so callers must escape both beforehand.
 */
const body = (lang: string, content = '') =>
  `<dgm:t><a:bodyPr/><a:lstStyle/><a:p>${content}<a:endParaRPr lang="${lang}"/></a:p></dgm:t>`;

/**
 * Escapes the text itself, but expects `lang` to be escaped already.
 */
const run = (lang: string, text: string) =>
  `<a:r><a:rPr lang="${lang}"/><a:t>${escapeText(text)}</a:t></a:r>`;

/** The document point of a data part, before it has items. */
export const documentPoint = (properties: string, lang: string): string =>
  `<dgm:pt modelId="${guid()}" type="doc">${properties}<dgm:spPr/>${body(escapeXml(lang))}</dgm:pt>`;

interface ItemsOptions {
  readonly lang: string;
  /** Another layout has other shapes: what was set on the old ones goes. */
  readonly forgetsShapes?: boolean;
}

/** The part with these items in the place of its own. */
export function withItems(
  data: string,
  items: readonly DiagramItem[],
  { lang: language, forgetsShapes = false }: ItemsOptions,
): string {
  // The data is parsed twice: the model below tells order and depth, while this tree is edited and
  // written out. `modelId` joins the two.
  const document = parseLossless(data);
  const root = first(document)!;
  const model = readModel(parseXmlText(data));
  if (!model) throw new Error('The diagram has no data');
  const lang = escapeXml(language);
  const [points, links] = [opened(first(root, 'ptLst')!), opened(first(root, 'cxnLst')!)];
  const stored = new Map(elements(points, 'pt').map(point => [attribute(point, 'modelId') ?? '', point]));
  // Links from a parent to a child, by the child's id. A link that states no type counts as one of
  // these.
  const parents = new Map(
    elements(links, 'cxn')
      .filter(link => ['', 'parOf'].includes(attribute(link, 'type') ?? ''))
      .map(link => [attribute(link, 'destId') ?? '', link]),
  );
  const old = itemsBelow(model.document);
  // Maps the index of a new item to that of the old one it continues; new items without a partner
  // are missing from it.
  const pairs = pairedItems(
    old.map(textOf),
    items.map(({ text }) => text ?? ''),
  );
  const [nextPoints, nextLinks] = [[stored.get(model.document.id)!], [] as LosslessNode[]];
  /** The most recent item of each level, the document above all of them. */
  const above = [{ id: model.document.id, members: 0 }];
  for (const [index, item] of items.entries()) {
    // An item can't skip a level: at the start `above` holds just the document, so a first item of
    // level 3 gets depth 1 like one of level 0.
    const depth = Math.min(item.level + 1, above.length);
    // Cutting the list drops earlier items of the same level or deeper, so the last entry left is
    // the parent.
    above.length = depth;
    const parent = above[depth - 1]!;
    // Compared with undefined because 0 is a valid old index.
    const known = pairs.get(index) === undefined ? undefined : old[pairs.get(index)!]!;
    const own = known ? keptItem(known, item, lang, { stored, parents }) : newItem(item, lang);
    setAttribute(own.link, 'srcId', parent.id);
    // Counts from 0 under each parent, for kept items too, so moving an item takes no more than
    // rewriting its link.
    setAttribute(own.link, 'srcOrd', String(parent.members++));
    nextPoints.push(...own.points);
    nextLinks.push(own.link);
    above.push({ id: own.id, members: 0 });
  }
  const staying = new Set(nextPoints.map(point => attribute(point, 'modelId')));
  // A drawn shape stays only while the item it names does.
  const shown = elements(points, 'pt').filter(
    point =>
      !forgetsShapes &&
      attribute(point, 'type') === 'pres' &&
      staying.has(attribute(first(point, 'prSet') ?? point, 'presAssocID')),
  );
  points.children = [...nextPoints, ...shown];
  const all = new Set([...staying, ...shown.map(point => attribute(point, 'modelId'))]);
  // Parent links are left out here since those of kept items are in `nextLinks` already and the
  // rest belong to removed items. Other links need both of their ends.
  const others = elements(links, 'cxn').filter(
    link =>
      ![...parents.values()].includes(link) &&
      all.has(attribute(link, 'srcId')) &&
      all.has(attribute(link, 'destId')),
  );
  links.children = [...nextLinks, ...others];
  // Points made here use these two prefixes, which the root may not declare.
  for (const [prefix, namespace] of Object.entries(vocabularies))
    if (attribute(root, `xmlns:${prefix}`) === undefined) setAttribute(root, `xmlns:${prefix}`, namespace);
  return serialize(document);
}

interface WrittenItem {
  readonly id: string;
  /** The item and the transitions that lead to it and follow it. */
  readonly points: readonly LosslessNode[];
  /**
   * `withItems` sets its `srcId` and `srcOrd` afterwards, whatever they hold here.
   */
  readonly link: LosslessNode;
}

function newItem({ text, type }: DiagramItem, lang: string): WrittenItem {
  // The ids tie four elements together: both transitions name the link, and the link names both
  // transitions and the item.
  const [id, link, before, after] = [guid(), guid(), guid(), guid()];
  const kind = type === 'asst' ? ' type="asst"' : '';
  const own = `<dgm:pt modelId="${id}"${kind}><dgm:prSet${text ? '' : ' phldr="1"'}/><dgm:spPr/>${body(lang, text ? run(lang, text) : '')}</dgm:pt>`;
  const transition = (type: string, each: string) =>
    `<dgm:pt modelId="${each}" type="${type}" cxnId="${link}"><dgm:prSet/><dgm:spPr/>${body(lang)}</dgm:pt>`;
  return {
    id,
    points: [own, transition('parTrans', before), transition('sibTrans', after)].map(made),
    link: made(
      `<dgm:cxn modelId="${link}" srcId="" destId="${id}" srcOrd="0" destOrd="0" parTransId="${before}" sibTransId="${after}"/>`,
    ),
  };
}

interface StoredData {
  readonly stored: ReadonlyMap<string, LosslessNode>;
  readonly parents: ReadonlyMap<string, LosslessNode>;
}

/**
 * Hands back the stored elements themselves, changed in place, so attributes and children that
 * aren't touched stay as they were.
 */
function keptItem(
  known: ContentPoint,
  { text }: DiagramItem,
  lang: string,
  { stored, parents }: StoredData,
): WrittenItem {
  const point = stored.get(known.id)!;
  const link = parents.get(known.id)!;
  // Equal text isn't written again: that would merge several paragraphs and runs into one look.
  if (textOf(known) !== (text ?? '')) writeText(point, text ?? '', lang);
  // A transition that the link doesn't name, or that isn't stored, is left out.
  const transitions = ['parTransId', 'sibTransId'].flatMap(
    name => stored.get(attribute(link, name) ?? '') ?? [],
  );
  return { id: known.id, points: [point, ...transitions], link };
}

/** It all looks like its first words. */
function writeText(point: LosslessNode, text: string, lang: string): void {
  const own = first(point, 't');
  const [paragraph, ...others] = own ? elements(own, 'p') : [];
  const runs = paragraph ? elements(paragraph, 'r') : [];
  // With no run to take the words, the whole text element is replaced by a new one.
  if (!own || !paragraph || runs.length === 0) {
    const next = made(body(lang, run(lang, text)));
    point.children = [...opened(point).children.filter(each => each !== own), next];
    return;
  }
  // The new text is one paragraph, so the first stays with its properties and the others go.
  own.children = own.children.filter(each => !others.includes(each as LosslessNode));
  // Later runs are emptied, not removed: "Big" and "Sale" become "New" and "".
  for (const [at, each] of runs.entries())
    for (const letters of walk(each, 't')) setTextContent(letters, at === 0 ? text : '');
}
