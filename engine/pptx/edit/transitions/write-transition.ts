// Changes how a slide comes onto the screen. What a change doesn't name stays as it is stored, content that this program
// doesn't know included. Effects of newer versions stand beside a plain one for programs that don't know them.
import { attributes, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { declarePrefixes } from '#core/lossless/declare-prefixes.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type Bindings, bindingsAt } from '#core/lossless/namespaces.ts';
import { hasLocalName, type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import type { SlideTransition } from '#pptx/deck-model/slide.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { storeClip } from '#pptx/edit/clips/clip-file.ts';
import { editPart } from '#pptx/edit/shapes/edit-shape.ts';
import { addRelationship } from '#pptx/stored/links/edit-relationships.ts';
import { resolveRelationshipTarget } from '#pptx/stored/links/part-paths.ts';
import { RELATIONSHIP_TYPE } from '#pptx/stored/links/relationship-types.ts';
import { partRelationships } from '#pptx/stored/links/relationships.ts';
import { clipBytes } from '#pptx/stored/media/clip-bytes.ts';
import { releaseDeletedShapeRelationships } from '#pptx/stored/unused-parts/release.ts';
import { speedOf } from './speeds.ts';

/** The sound that begins with a transition: a part of the presentation, or a new WAV file. */
export type TransitionSound =
  | { readonly type: 'stopPrevious' }
  | { readonly type: 'file'; readonly name: string; readonly loop: boolean; readonly partPath: string }
  | {
      readonly type: 'new';
      readonly name: string;
      readonly loop: boolean;
      /** Base64, or the name of a kept one (`keptClip`). */
      readonly clip: string;
    };

/** What changes; null takes a thing away. */
export interface TransitionChange {
  readonly effect?: Pick<SlideTransition, 'kind' | 'options'> | null;
  readonly durationMs?: number;
  readonly advanceOnClick?: boolean;
  readonly advanceAfterMs?: number | null;
  readonly sound?: TransitionSound | null;
}

const microsoft = 'http://schemas.microsoft.com/office/powerpoint';
const usual: Bindings = {
  mc: 'http://schemas.openxmlformats.org/markup-compatibility/2006',
  p14: `${microsoft}/2010/main`,
  p15: `${microsoft}/2012/main`,
  p159: `${microsoft}/2015/09/main`,
};

/** The effects that every version knows, and those that came first with a later one. */
const plain = new Set(
  'blinds checker circle comb cover cut diamond dissolve fade newsflash plus pull push random randomBar split strips wedge wheel wipe zoom'.split(
    ' ',
  ),
);
const later = new Set(
  'conveyor doors ferris flash flip flythrough gallery glitter honeycomb pan prism reveal ripple shred switch vortex warp wheelReverse window'.split(
    ' ',
  ),
);

/** Gives a slide, layout or master another transition, or changes the one that it has. */
export function changeTransition(scope: EditScope, part: string, change: TransitionChange): void {
  const { sound } = change;
  const sounds =
    sound?.type === 'new'
      ? storeClip(scope.parts, clipBytes(sound.clip), 'wav', 'audio/x-wav')
      : sound?.type === 'file'
        ? sound.partPath
        : undefined;
  const soundId = sounds && soundLink(scope, part, sounds);
  let removed = '';
  editPart(scope, part, root => {
    const blocks = elements(root).filter(each => transitionIn(each) !== undefined);
    const [old] = blocks;
    const transition = old ? cloneTree(transitionIn(old)!) : create('p:transition');
    applyChange(transition, change, soundId);
    removed = blocks.map(serialize).join('');
    const place = old ?? elements(root).findLast(each => ['cSld', 'clrMapOvr'].includes(localName(each)));
    if (place === undefined) throw new Error(`${part} has no content that a transition could follow`);
    const at = root.children.indexOf(place) + (old ? 0 : 1);
    // One that was stored idle stays until somebody asks for none.
    const isGone = isIdle(transition) && (!old || change.effect === null);
    const written = isGone ? [] : [inBothForms(transition, { ...usual, ...innerBindings(old) })];
    const rest = root.children.filter(each => typeof each === 'string' || !blocks.includes(each));
    rest.splice(at, 0, ...written);
    root.children = rest;
  });
  if (removed) releaseDeletedShapeRelationships(scope.parts, part, removed, scope.text(part));
}

/** The transition that an element among the root's children is or holds; newer forms come before older ones. */
function transitionIn(node: LosslessNode): LosslessNode | undefined {
  if (hasLocalName(node, 'transition')) return node;
  if (!hasLocalName(node, 'AlternateContent')) return undefined;
  return elements(node)
    .map(branch => first(branch, 'transition'))
    .find(each => each !== undefined);
}

/** The prefixes that are bound around a transition but not around its block. */
function innerBindings(block: LosslessNode | undefined): Bindings {
  if (block === undefined || hasLocalName(block, 'transition')) return {};
  const branch = elements(block).find(each => first(each, 'transition') !== undefined)!;
  return bindingsAt(branch, bindingsAt(block));
}

const isEffect = (node: LosslessNode) => !['sndAc', 'extLst'].includes(localName(node));

function applyChange(node: LosslessNode, change: TransitionChange, soundId: string | undefined): void {
  const { effect, durationMs, advanceOnClick, advanceAfterMs, sound } = change;
  if (effect !== undefined) {
    node.children = node.children.filter(each => typeof each === 'string' || !isEffect(each));
    if (effect && effect.kind !== 'none') opened(node).children.unshift(effectElement(effect));
    else for (const name of ['spd', 'p14:dur']) removeAttribute(node, name);
  }
  if (durationMs !== undefined) {
    setAttribute(node, 'spd', speedOf(durationMs));
    setAttribute(node, 'p14:dur', String(Math.round(durationMs)));
  }
  if (advanceOnClick === true) removeAttribute(node, 'advClick');
  if (advanceOnClick === false) setAttribute(node, 'advClick', '0');
  if (advanceAfterMs === null) removeAttribute(node, 'advTm');
  else if (advanceAfterMs !== undefined) setAttribute(node, 'advTm', String(Math.round(advanceAfterMs)));
  if (sound === undefined) return;
  node.children = node.children.filter(each => typeof each === 'string' || !hasLocalName(each, 'sndAc'));
  if (sound === null) return;
  const after = node.children.findLastIndex(each => typeof each !== 'string' && isEffect(each)) + 1;
  opened(node).children.splice(after, 0, soundElement(sound, soundId));
}

function effectElement({ kind, options }: Pick<SlideTransition, 'kind' | 'options'>): LosslessNode {
  if (plain.has(kind)) return create(`p:${kind}`, options);
  if (later.has(kind)) return create(`p14:${kind}`, options);
  if (kind === 'morph') return create('p159:morph', options);
  return create('p15:prstTrans', { prst: kind, ...options });
}

function soundElement(sound: TransitionSound, id = ''): LosslessNode {
  if (sound.type === 'stopPrevious') return create('p:sndAc', {}, [create('p:endSnd')]);
  const { name, loop } = sound;
  const file = create('p:snd', { 'r:embed': id, name });
  return create('p:sndAc', {}, [create('p:stSnd', loop ? { loop: 1 } : {}, [file])]);
}

function soundLink(scope: EditScope, owner: string, asked: string): string {
  const part = scope.part(asked);
  if (!scope.parts.has(part)) throw new Error(`Transition sound part ${part} does not exist`);
  const known = partRelationships(scope.parts, owner).find(
    ({ type, target, external }) =>
      type === RELATIONSHIP_TYPE.audio && !external && resolveRelationshipTarget(owner, target) === part,
  );
  return known?.id ?? addRelationship(scope.parts, owner, RELATIONSHIP_TYPE.audio, part);
}

/** Whether a transition says nothing that a slide without one wouldn't do. */
function isIdle(node: LosslessNode): boolean {
  const says = Object.keys(attributes(node)).filter(name => !name.startsWith('xmlns'));
  return says.length === 0 && elements(node).length === 0;
}

function inBothForms(transition: LosslessNode, bindings: Bindings): LosslessNode {
  const effect = elements(transition).find(isEffect);
  const own = effect?.name.split(':')[0] ?? 'p';
  const needed = bindings[own] && own !== 'p' ? own : 'p14';
  const isNewer = /<p\d+:|\sp\d+:\w+=/.test(serialize(transition));
  if (!isNewer) return transition;
  const choice = create('mc:Choice', { [`xmlns:${needed}`]: bindings[needed]!, Requires: needed }, [
    transition,
  ]);
  const block = create('mc:AlternateContent', { 'xmlns:mc': usual.mc! }, [
    choice,
    create('mc:Fallback', {}, [plainForm(transition)]),
  ]);
  declarePrefixes(block, bindings, {});
  return block;
}

/** The transition for programs that know nothing newer: an effect that they lack fades. */
function plainForm(transition: LosslessNode): LosslessNode {
  const form = cloneTree(transition);
  for (const name of Object.keys(attributes(form)))
    if (/^(xmlns:)?p\d+/.test(name)) removeAttribute(form, name);
  form.children = form.children.map(each =>
    typeof each !== 'string' && /^p\d+:/.test(each.name) ? create('p:fade') : each,
  );
  return form;
}
