// Copies of shapes move and play as their originals do.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editPart } from '#pptx/edit/shapes/edit-shape.ts';
import { type CopyRoute, copyReferencedRelationships } from '#pptx/stored/copied-parts/copy-related.ts';
import { rootElement } from '#pptx/stored/markup/element.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import {
  buildList,
  type EffectSequence,
  listOf,
  type SlideTiming,
  sequenceOf,
  slideTiming,
  UnclearTiming,
  writeEffects,
} from './slide-timing.ts';

/**
 * `route` is that on which shapes were copied from slide to slide, and `ids` leads from the old ids to the new ones. Copied
 * effects play behind all others. Nothing is copied where one of the slides has timing that can't be changed.
 */
export function copyTiming(scope: EditScope, route: CopyRoute, ids: ReadonlyMap<string, string>): void {
  const source = getPartXml(route.sourceParts, route.source)!;
  const isPlayed = (text: string) => [...ids.keys()].some(id => text.includes(`spid="${id}"`));
  const stored = rootElement(source).children.find(each => each.localName === 'timing')?.xml;
  if (stored === undefined || !isPlayed(stored)) return;
  try {
    const from = slideTiming(opened(create('p:sld', {}, [parseElement(stored)])));
    editPart(scope, route.destination, root => copyAll(from, root, ids, route));
  } catch (error) {
    if (!(error instanceof UnclearTiming)) throw error;
  }
}

function copyAll(
  from: SlideTiming,
  slide: LosslessNode,
  ids: ReadonlyMap<string, string>,
  route: CopyRoute,
): void {
  const timing = slideTiming(slide);
  const isOwn = (node: LosslessNode) => {
    const targets = walk(node, 'spTgt').map(target => attribute(target, 'spid') ?? '');
    return targets.length > 0 && targets.every(id => ids.has(id));
  };
  const copied = (node: LosslessNode) => withSounds(retargeted(node, ids), route);
  const sequences = new Map<string | null, EffectSequence>();
  const sequenceFor = ({ trigger }: EffectSequence) => {
    const next = trigger === undefined ? null : ids.get(trigger)!;
    if (!sequences.has(next)) sequences.set(next, sequenceOf(timing, next));
    return sequences.get(next)!;
  };
  const effects = from.effects
    .filter(({ node, sequence: { trigger } }) => isOwn(node) && (trigger === undefined || ids.has(trigger)))
    .map(({ node, sequence }) => ({ node: copied(node), sequence: sequenceFor(sequence) }));
  const players = elements(listOf(from.root)).filter(
    each => walk(each, 'cMediaNode').length > 0 && isOwn(each),
  );
  listOf(timing.root).children.push(...players.map(copied));
  copyBuilds(from, timing, ids);
  writeEffects(slide, timing, [...timing.effects, ...effects]);
}

function retargeted(node: LosslessNode, ids: ReadonlyMap<string, string>): LosslessNode {
  const copy = cloneTree(node);
  for (const each of walk(copy, 'spTgt')) setAttribute(each, 'spid', ids.get(attribute(each, 'spid') ?? '')!);
  return copy;
}

/** Effects may sound, and the slide of their copies doesn't have these sounds yet. */
function withSounds(effect: LosslessNode, route: CopyRoute): LosslessNode {
  const isSilent = walk(effect, 'sndTgt').length === 0;
  if (isSilent || (route.source === route.destination && route.sourceParts === route.parts)) return effect;
  return parseElement(copyReferencedRelationships(serialize(effect), route));
}

/** The lines that tell how texts and charts come in parts. */
function copyBuilds(from: SlideTiming, to: SlideTiming, ids: ReadonlyMap<string, string>): void {
  const lines = first(from.timing, 'bldLst');
  const copies = (lines ? elements(lines) : []).flatMap(line => {
    const id = ids.get(attribute(line, 'spid') ?? '');
    if (id === undefined) return [];
    const copy = cloneTree(line);
    setAttribute(copy, 'spid', id);
    return [copy];
  });
  if (copies.length > 0) buildList(to.timing).children.push(...copies);
}
