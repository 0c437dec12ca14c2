// Switches off the fill or line that a shape has from its style, and keeps it so that other programs can bring it back.
//
// A shape that says nothing of its paint takes all of it from its style. Once one paint is switched off, what the style
// gave beside it is written out too: that is how the programs expect it that read the kept paint.

import { attribute, attributes } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';

const fillUri = '{909E8E84-426E-40DD-AFC4-6F175D3DCCD1}';
const lineUri = '{91240B29-F687-4F45-9708-019B960494DF}';
const namespace = 'http://schemas.microsoft.com/office/drawing/2010/main';
const fills = ['noFill', 'solidFill', 'gradFill', 'blipFill', 'pattFill', 'grpFill'];

/** The style of a shape (`p:style`), with the format scheme of the theme behind it. */
export interface StyleSource {
  readonly style: LosslessNode | undefined;
  readonly scheme: LosslessNode | undefined;
}

const fillIn = (node: LosslessNode) => elements(node).find(each => fills.includes(localName(each)));

/** Has shape properties show no fill. */
export function hideFill(properties: LosslessNode, source: StyleSource): void {
  const own = fillIn(properties);
  const hidden = own ?? styleEntry(source, 'fillRef');
  const hides = hidden !== undefined && !['noFill', 'blipFill'].includes(localName(hidden));
  setChild(properties, create('a:noFill'));
  if (!hides) return;
  const line = first(properties, 'ln') ? undefined : styleEntry(source, 'lnRef');
  if (line !== undefined) setChild(properties, line);
  writeStyleEffects(properties, source);
  park(properties, fillUri, create('a14:hiddenFill', { 'xmlns:a14': namespace }, [cloneTree(hidden)]));
}

/** Has shape properties show no line. */
export function hideLine(properties: LosslessNode, source: StyleSource): void {
  const own = first(properties, 'ln');
  const line = own ? undefined : styleEntry(source, 'lnRef');
  if (line === undefined) {
    const unpainted = own ? cloneTree(own) : create('a:ln');
    setChild(unpainted, create('a:noFill'));
    setChild(properties, unpainted);
    return;
  }
  const fill = fillIn(properties) ? undefined : styleEntry(source, 'fillRef');
  if (fill !== undefined) setChild(properties, fill);
  const unpainted = cloneTree(line);
  setChild(unpainted, create('a:noFill'));
  setChild(properties, unpainted);
  writeStyleEffects(properties, source);
  const { 'xmlns:a': _, ...kept } = attributes(line);
  park(properties, lineUri, create('a14:hiddenLine', { 'xmlns:a14': namespace, ...kept }, line.children));
}

function writeStyleEffects(properties: LosslessNode, source: StyleSource): void {
  if (first(properties, 'effectLst') || first(properties, 'effectDag')) return;
  const effects = styleEntry(source, 'effectRef');
  if (effects !== undefined && elements(effects).length > 0) setChild(properties, effects);
}

/** Forgets a fill that was kept: the shape shows another one now. */
export function dropHiddenFill(properties: LosslessNode): void {
  const list = first(properties, 'extLst');
  if (list === undefined) return;
  const left = list.children.filter(each => typeof each === 'string' || attribute(each, 'uri') !== fillUri);
  if (left.length === list.children.length) return;
  list.children = left;
  if (elements(list).length === 0) removeChildren(properties, 'extLst');
}

function park(properties: LosslessNode, uri: string, content: LosslessNode): void {
  const list = opened(ensure(properties, 'a:extLst'));
  const others = list.children.filter(each => typeof each === 'string' || attribute(each, 'uri') !== uri);
  list.children = [...others, create('a:ext', { uri }, [content])];
}

const lists = { fillRef: 'fillStyleLst', lnRef: 'lnStyleLst', effectRef: 'effectStyleLst' } as const;

/** What a style's reference stands for in the theme, in the reference's color. */
function styleEntry({ style, scheme }: StyleSource, name: keyof typeof lists): LosslessNode | undefined {
  const reference = first(style, name);
  const index = Number(attribute(reference, 'idx') ?? 0);
  if (reference === undefined || scheme === undefined || !(index > 0)) return undefined;
  const isBackground = name === 'fillRef' && index > 1000;
  const list = first(scheme, isBackground ? 'bgFillStyleLst' : lists[name]);
  const entry = list && elements(list)[index - (isBackground ? 1001 : 1)];
  const paint = name === 'effectRef' ? (first(entry, 'effectLst') ?? first(entry, 'effectDag')) : entry;
  const color = elements(reference)[0];
  return paint && (color ? colored(paint, color) : cloneTree(paint));
}

/** A copy with each placeholder of a color replaced; the modifiers of both apply, the reference's first. */
function colored(node: LosslessNode, color: LosslessNode): LosslessNode {
  const isPlaceholder = hasLocalName(node, 'schemeClr') && attribute(node, 'val') === 'phClr';
  if (isPlaceholder) {
    return create(color.name, attributes(color), [...elements(color), ...elements(node)].map(cloneTree));
  }
  const children = node.children.map(each => (typeof each === 'string' ? each : colored(each, color)));
  return { ...node, children };
}
