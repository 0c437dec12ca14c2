// Text outside placeholders looks as its deck says. Slides that come to a deck which says otherwise bring that along, as
// list styles of their own.
import { attribute, attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { insertInOrder, rankInOrder } from '#core/lossless/child-order.ts';
import { declarePrefixes } from '#core/lossless/declare-prefixes.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { namespaceOf } from '#pptx/stored/markup/vocabularies.ts';

/** What programs take for granted where neither deck nor master say anything. */
const usual = (level: number) =>
  first(
    parseLossless(
      `<a:lvl1pPr marL="${level * 457_200}" marR="0" indent="0" algn="l" defTabSz="914400" rtl="0"><a:lnSpc><a:spcPct val="100000"/></a:lnSpc><a:spcBef><a:spcPts val="0"/></a:spcBef><a:spcAft><a:spcPts val="0"/></a:spcAft><a:buNone/><a:defRPr sz="1800" b="0" i="0" u="none" strike="noStrike" cap="none" spc="0" baseline="0"><a:solidFill><a:schemeClr val="tx1"/></a:solidFill><a:effectLst/><a:latin typeface="+mn-lt"/><a:ea typeface="+mn-ea"/><a:cs typeface="+mn-cs"/></a:defRPr></a:lvl1pPr>`,
    ),
  )!;

interface Level {
  readonly name: string;
  readonly look: LosslessNode;
}

/** Changes the parts of `source` so that their text looks in the deck of `builder` as it does in its own. */
export function carryDefaultText(
  builder: PptxBuilder,
  source: PptxBuilder,
  parts: readonly string[],
  keepsColors: boolean,
): void {
  const carry = defaultTextCarrier(builder, source, keepsColors);
  if (!carry) return;
  for (const part of parts) {
    const document = parseLossless(source.getPartXml(part) ?? '');
    const root = first(document);
    if (!root) continue;
    carry(document);
    declarePrefixes(root, { a: namespaceOf('a') }, {});
    source.setPartXml(part, serialize(document));
  }
}

/** Does so for the shapes below a node; nothing where both decks say the same. */
export function defaultTextCarrier(
  builder: PptxBuilder,
  source: PptxBuilder,
  keepsColors: boolean,
): ((node: LosslessNode) => void) | undefined {
  const levels = differences(builder, source);
  if (levels.length === 0) return undefined;
  const plain = levels.flatMap(level => plainLook(level));
  // A table's style says the rest.
  const inTables = levels.flatMap(level => plainLook(level, ['sz']));
  return node => {
    for (const shape of walk(node, 'sp')) {
      const isPlaceholder = walk(shape, 'nvPr').some(each => first(each, 'ph'));
      const isStyled = first(shape, 'style') !== undefined;
      if (!isPlaceholder) lend(first(shape, 'txBody'), keepsColors && !isStyled ? levels : plain);
    }
    for (const cell of walk(node, 'tc')) lend(first(cell, 'txBody'), inTables);
  };
}

/** What the source says otherwise of each level. */
function differences(builder: PptxBuilder, source: PptxBuilder): Level[] {
  const stylesOf = (deck: PptxBuilder) =>
    first(first(parseLossless(deck.getPresentationXml())), 'defaultTextStyle');
  const [here, there] = [stylesOf(builder), stylesOf(source)];
  if (here === there || (here && there && serialize(here) === serialize(there))) return [];
  const master = source.getPartXml(source.getSlideMasterCatalog()[0]?.partPath ?? '');
  const others = master === undefined ? undefined : walk(parseLossless(master), 'otherStyle')[0];
  return Array.from({ length: 9 }, (_, level) => {
    const name = `lvl${level + 1}pPr`;
    const whole = (styles: LosslessNode | undefined) => {
      const look = create('a:lvl1pPr');
      for (const each of [first(styles, name), first(others, name), usual(level)])
        if (each) fillIn(look, each);
      return look;
    };
    return { name, look: difference(whole(there), whole(here)) };
  }).filter(({ look }) => !isEmpty(look));
}

const isEmpty = (look: LosslessNode) => attributeEntries(look).length === 0 && elements(look).length === 0;

/** Not how text looks, or too little to tell. */
const ignored = new Set([
  'extLst',
  'lang',
  'altLang',
  'kern',
  'kumimoji',
  'eaLnBrk',
  'latinLnBrk',
  'fontAlgn',
  'hangingPunct',
]);

const counterpart = (parent: LosslessNode, child: LosslessNode) => {
  const rank = (each: LosslessNode) => rankInOrder(parent, localName(each)) ?? localName(each);
  return elements(parent).find(each => rank(each) === rank(child));
};

/** Gives a style what it doesn't say itself. */
function fillIn(own: LosslessNode, other: LosslessNode): void {
  for (const [name, value] of attributeEntries(other))
    if (!name.includes(':') && attribute(own, name) === undefined) setAttribute(own, name, value);
  for (const child of elements(other)) {
    const same = counterpart(own, child);
    if (!same) insertInOrder(own, cloneTree(child));
    else if (localName(child) === 'defRPr') fillIn(same, child);
  }
}

function difference(own: LosslessNode, other: LosslessNode): LosslessNode {
  const attributes = attributeEntries(own).filter(
    ([name, value]) => !ignored.has(name) && attribute(other, name) !== value,
  );
  const children = elements(own).flatMap(child => {
    const same = counterpart(other, child) ?? create(child.name);
    if (localName(child) !== 'defRPr')
      return ignored.has(localName(child)) || isAlike(child, same) ? [] : child;
    const letters = difference(child, same);
    return isEmpty(letters) ? [] : letters;
  });
  return create(own.name, Object.fromEntries(attributes), children);
}

/** No space is the same in percent and points, and a font the same whatever else is told of it. */
function isAlike(one: LosslessNode, other: LosslessNode): boolean {
  const [face, otherFace] = [attribute(one, 'typeface'), attribute(other, 'typeface')];
  if (face !== undefined) return face === otherFace;
  const text = (each: LosslessNode) => serialize(each).replace('<a:spcPct val="0"/>', '<a:spcPts val="0"/>');
  return text(one) === text(other);
}

/** Without colors and fonts, which designs and styles give; of the letters only some things, where these are told. */
function plainLook({ name, look }: Level, kept?: readonly string[]): Level[] {
  const plain = cloneTree(look);
  const letters = first(plain, 'defRPr');
  const stated = letters ? attributeEntries(letters).filter(([key]) => kept?.includes(key) ?? true) : [];
  plain.children = plain.children.filter(each => each !== letters);
  if (stated.length > 0) insertInOrder(plain, create('a:defRPr', Object.fromEntries(stated)));
  return isEmpty(plain) ? [] : [{ name, look: plain }];
}

function lend(body: LosslessNode | undefined, levels: readonly Level[]): void {
  if (!body || levels.length === 0) return;
  const styles = ensure(body, 'a:lstStyle');
  for (const { name, look } of levels) {
    let own = first(styles, name);
    if (!own) {
      own = create(`a:${name}`);
      insertInOrder(opened(styles), own);
    }
    fillIn(own, look);
  }
}
