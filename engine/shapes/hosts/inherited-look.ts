// What a shape on a slide has only from its layout and its master, written into the shape: elsewhere it would be lost.
import { attribute, attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';

export interface SlideGround {
  /** The roots of the layout and the master, as far as there are any. */
  readonly layers: readonly LosslessNode[];
  /** The text of shapes that are no placeholders. */
  readonly usualText: LosslessNode | undefined;
}

/** What the shape itself says stays. */
export function stateInherited(shape: LosslessNode, { layers, usualText }: SlideGround): void {
  if (localName(shape) !== 'sp') return;
  const role = walk(shape, 'ph')[0];
  const models = role ? layers.flatMap(layer => placeholderLike(layer, role) ?? []) : [];
  for (const model of models) addMissing(first(shape, 'spPr'), first(model, 'spPr'));
  const body = first(shape, 'txBody');
  if (!body) return;
  for (const model of models) {
    const [from, text] = [first(model, 'txBody'), first(body, 'bodyPr')];
    addMissing(text, first(from, 'bodyPr'));
    addMissing(listOf(body), first(from, 'lstStyle'));
  }
  const styles = layers.map(layer => first(layer, 'txStyles')).find(Boolean);
  addMissing(listOf(body), role ? first(styles, styleOf(role)) : usualText && sizesOf(usualText));
}

/** Color and font of other shapes come from their own style, and are elsewhere as usual. */
function sizesOf(text: LosslessNode): LosslessNode {
  const levels = elements(text).flatMap(level => {
    const sz = attribute(first(level, 'defRPr'), 'sz');
    return sz === undefined ? [] : [create(level.name, {}, [create('a:defRPr', { sz })])];
  });
  return create('a:lstStyle', {}, levels);
}

const kindOf = (role: LosslessNode) => attribute(role, 'type') ?? 'obj';
const isTitle = (kind: string) => kind === 'title' || kind === 'ctrTitle';
const isBody = (kind: string) => ['obj', 'body', 'subTitle'].includes(kind);

function styleOf(role: LosslessNode): string {
  const kind = kindOf(role);
  return isTitle(kind) ? 'titleStyle' : isBody(kind) ? 'bodyStyle' : 'otherStyle';
}

/** By its number on the layout, by its kind on the master. */
function placeholderLike(layer: LosslessNode, role: LosslessNode): LosslessNode | undefined {
  const shapes = walk(layer, 'sp').flatMap(shape => {
    const own = walk(shape, 'ph')[0];
    return own ? [{ shape, own }] : [];
  });
  const index = attribute(role, 'idx');
  const [kind, isSame] = [kindOf(role), (one: string, other: string) => one === other];
  const byKind = shapes.find(({ own }) =>
    [
      isSame,
      (one: string, other: string) => isTitle(one) && isTitle(other),
      (one: string, other: string) => isBody(one) && isBody(other),
    ].some(test => test(kindOf(own), kind)),
  );
  const byNumber =
    index === undefined ? undefined : shapes.find(({ own }) => attribute(own, 'idx') === index);
  return (byNumber ?? byKind)?.shape;
}

function listOf(body: LosslessNode): LosslessNode {
  const known = first(body, 'lstStyle');
  if (known) return known;
  const made = create('a:lstStyle');
  setChild(body, made);
  return made;
}

/** Of these elements only one can stand: a shape without fill keeps having none. */
const exclusive: readonly (readonly string[])[] = [
  ['noFill', 'solidFill', 'gradFill', 'blipFill', 'pattFill', 'grpFill'],
  ['prstGeom', 'custGeom'],
  ['noAutofit', 'normAutofit', 'spAutoFit'],
  ['buNone', 'buChar', 'buAutoNum', 'buBlip'],
  ['effectLst', 'effectDag'],
];

function addMissing(own: LosslessNode | undefined, model: LosslessNode | undefined): void {
  if (!own || !model) return;
  for (const [name, value] of attributeEntries(model))
    if (!name.startsWith('xmlns') && attribute(own, name) === undefined) setAttribute(own, name, value);
  for (const child of elements(model)) {
    const name = localName(child);
    const rivals = exclusive.find(each => each.includes(name)) ?? [name];
    const known = elements(own).find(each => rivals.includes(localName(each)));
    if (!known) setChild(own, cloneTree(child));
    else if (localName(known) === name && /^(?:lvl\dpPr|defPPr|defRPr|ln)$/.test(name))
      addMissing(known, child);
  }
}
