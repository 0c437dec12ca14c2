// Makes what a chart keeps of its cells its own, as if a person had typed it: there are no cells any more.
import { create, renamed } from '#core/lossless/edit.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';

/**
 * Replaces each numRef, strRef and multiLvlStrRef below the node, in place, with what its cache
 * holds, and goes down into all other children. Names in a tx become a plain v, other references
 * become numLit or strLit, and several levels of names shrink to one.
 */
export function typedSources(node: LosslessNode): void {
  node.children = node.children.flatMap(child => {
    if (typeof child === 'string') return child;
    const name = localName(child);
    // Has to come before the general strRef case: a tx takes a plain v, not a strLit.
    if (name === 'strRef' && localName(node) === 'tx') return nameOf(child);
    if (name === 'numRef') return literalOf(child, 'numCache', 'numLit');
    if (name === 'strRef') return literalOf(child, 'strCache', 'strLit');
    if (name === 'multiLvlStrRef') return innermost(child);
    typedSources(child);
    return child;
  });
}

function nameOf(source: LosslessNode): LosslessNode[] {
  // Points are looked for in the reference itself if it has no cache; with none at all the name
  // becomes an empty v.
  const points = elements(first(source, 'strCache') ?? source, 'pt');
  const text = points.map(point => textContent(first(point, 'v') ?? '')).join(' ');
  return [create(sameNamespace(source, 'v'), {}, [escapeText(text)])];
}

function literalOf(source: LosslessNode, cache: string, name: string): LosslessNode[] {
  // Without a cache there is still a literal, with a ptCount of 0 and no points.
  const stored = first(source, cache);
  return [
    stored
      ? renamed(stored, name)
      : create(sameNamespace(source, name), {}, [create(sameNamespace(source, 'ptCount'), { val: 0 })]),
  ];
}

/** Typed names have one level. */
function innermost(source: LosslessNode): LosslessNode[] {
  const cache = first(source, 'multiLvlStrCache');
  // The first lvl is the innermost one. ptCount stands beside the levels, so it is taken along
  // separately, and points keep their idx, so gaps between names remain.
  const [count, level] = [first(cache, 'ptCount'), first(cache, 'lvl')];
  return [
    create(sameNamespace(source, 'strLit'), {}, [
      ...(count ? [count] : []),
      ...(level ? elements(level, 'pt') : []),
    ]),
  ];
}
