// The effects of a slide's main sequence as a list that edits change. Files nest them in clicks and the steps of a click;
// the nest is built anew from the list, and each effect stays as it is stored.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { parseElement } from '#pptx/edit/shapes/edit-shape.ts';

export type EffectStart = 'onClick' | 'withPrevious' | 'afterPrevious';

const nodeTypes: Readonly<Record<EffectStart, string>> = {
  onClick: 'clickEffect',
  withPrevious: 'withEffect',
  afterPrevious: 'afterEffect',
};

const timeNode = (container: LosslessNode) => first(container, 'cTn');
const childList = (container: LosslessNode) => first(timeNode(container), 'childTnLst');
const heldBy = (container: LosslessNode) => {
  const list = childList(container);
  return list ? elements(list) : [];
};

/** A slide's timing as it is being edited. */
export interface MainSequence {
  /** Each a `par` that holds one effect, in the order in which they play. */
  readonly effects: readonly LosslessNode[];
  readonly timing: LosslessNode;
  readonly sequence: LosslessNode;
}

const emptyTiming =
  '<p:timing><p:tnLst><p:par><p:cTn id="1" dur="indefinite" restart="never" nodeType="tmRoot"><p:childTnLst/></p:cTn></p:par></p:tnLst></p:timing>';
const emptySequence =
  '<p:seq concurrent="1" nextAc="seek"><p:cTn id="2" dur="indefinite" nodeType="mainSeq"><p:childTnLst/></p:cTn><p:prevCondLst><p:cond evt="onPrev" delay="0"><p:tgtEl><p:sldTgt/></p:tgtEl></p:cond></p:prevCondLst><p:nextCondLst><p:cond evt="onNext" delay="0"><p:tgtEl><p:sldTgt/></p:tgtEl></p:cond></p:nextCondLst></p:seq>';

/** The sequence of a slide, made when there is none. Fails for timing that isn't built as programs build it. */
export function mainSequence(slide: LosslessNode): MainSequence {
  if (elements(slide, 'AlternateContent').some(each => walk(each, 'timing').length > 0)) throw unclear();
  const timing = first(slide, 'timing') ?? addedTiming(slide);
  const root = walk(timing, 'cTn').find(node => attribute(node, 'nodeType') === 'tmRoot');
  if (root === undefined) throw unclear();
  const known = walk(timing, 'seq').find(each => attribute(timeNode(each), 'nodeType') === 'mainSeq');
  const sequence = known ?? parseElement(emptySequence);
  if (!known) listOf(root).children.unshift(sequence);
  const effects = heldBy(sequence).flatMap(heldBy).flatMap(heldBy);
  const all = walk(sequence, 'cTn').filter(node => attribute(node, 'nodeType')?.endsWith('Effect'));
  if (all.length !== effects.length || effects.some((each, index) => timeNode(each) !== all[index]))
    throw unclear();
  return { effects, timing, sequence };
}

const unclear = () => new Error('The animations of this slide can be played, but not changed');

function listOf(node: LosslessNode): LosslessNode {
  const known = first(node, 'childTnLst');
  if (known) return opened(known);
  const list = opened(create('p:childTnLst'));
  opened(node).children.push(list);
  return list;
}

function addedTiming(slide: LosslessNode): LosslessNode {
  const timing = parseElement(emptyTiming);
  const extensions = slide.children.findIndex(
    each => typeof each !== 'string' && localName(each) === 'extLst',
  );
  slide.children.splice(extensions < 0 ? slide.children.length : extensions, 0, timing);
  return timing;
}

/** Gives the slide these effects; one without any loses its timing, unless something else is in it. */
export function writeEffects(
  slide: LosslessNode,
  { timing, sequence }: MainSequence,
  effects: readonly LosslessNode[],
): void {
  const list = listOf(timeNode(sequence)!);
  list.children = clicksOf(effects);
  if (effects.length === 0) {
    for (const each of walk(timing, 'childTnLst'))
      each.children = each.children.filter(one => one !== sequence);
  }
  dropLostBuilds(timing);
  const isEmpty = walk(timing, 'cTn').every(node => attribute(node, 'nodeType') === 'tmRoot');
  if (isEmpty) slide.children = slide.children.filter(each => each !== timing);
  else numberNodes(timing, timeNode(sequence)!);
}

export const startOf = (effect: LosslessNode): EffectStart => {
  const type = attribute(timeNode(effect), 'nodeType');
  return (Object.keys(nodeTypes) as EffectStart[]).find(start => nodeTypes[start] === type) ?? 'onClick';
};

export function setStart(effect: LosslessNode, start: EffectStart): void {
  setAttribute(timeNode(effect)!, 'nodeType', nodeTypes[start]);
}

const condition = (delay: number | string) => create('p:cond', { delay });
const box = (conditions: readonly LosslessNode[], held: readonly LosslessNode[]) =>
  create('p:par', {}, [
    create('p:cTn', { id: 0, fill: 'hold' }, [
      create('p:stCondLst', {}, conditions),
      create('p:childTnLst', {}, held),
    ]),
  ]);

/** Stands for the number of the main sequence until all nodes are numbered. */
const ofSequence = '-1';

function clicksOf(effects: readonly LosslessNode[]): LosslessNode[] {
  const clicks: LosslessNode[][][] = [];
  for (const [index, effect] of effects.entries()) {
    const start = startOf(effect);
    if (index === 0 || start === 'onClick') clicks.push([[effect]]);
    else if (start === 'afterPrevious') clicks.at(-1)!.push([effect]);
    else clicks.at(-1)!.at(-1)!.push(effect);
  }
  return clicks.map((steps, index) => {
    const isAutomatic = index === 0 && startOf(steps[0]![0]!) !== 'onClick';
    const begins = create('p:cond', { evt: 'onBegin', delay: 0 }, [create('p:tn', { val: ofSequence })]);
    let from = 0;
    const held = steps.map(step => {
      const written = box([condition(from)], step);
      from += Math.max(0, ...step.map(effectLength));
      return written;
    });
    return box([condition('indefinite'), ...(isAutomatic ? [begins] : [])], held);
  });
}

const numberOf = (node: LosslessNode | undefined, name: string): number => Number(attribute(node, name)) || 0;

export function delayOf(node: LosslessNode): number {
  return numberOf(first(first(node, 'stCondLst'), 'cond'), 'delay');
}

/** From the step's begin to the effect's end, in milliseconds. */
function effectLength(effect: LosslessNode): number {
  return delayOf(timeNode(effect)!) + behaviorsLength(effect);
}

/** How long the longest of an effect's behaviors takes. */
export function behaviorsLength(effect: LosslessNode): number {
  const list = childList(effect);
  const ends = list ? walk(list, 'cTn').map(node => delayOf(node) + numberOf(node, 'dur')) : [];
  const length = Math.max(0, ...ends);
  return length <= 1 ? 0 : length;
}

/** Lines about how texts and charts come in parts, of which no effect is left. */
function dropLostBuilds(timing: LosslessNode): void {
  const builds = first(timing, 'bldLst');
  if (!builds) return;
  const groups = new Set(
    walk(timing, 'cTn').flatMap(node => {
      const group = attribute(node, 'grpId');
      return group === undefined
        ? []
        : walk(node, 'spTgt').map(each => `${attribute(each, 'spid')} ${group}`);
    }),
  );
  builds.children = builds.children.filter(
    each => typeof each === 'string' || groups.has(`${attribute(each, 'spid')} ${attribute(each, 'grpId')}`),
  );
  if (elements(builds).length === 0) timing.children = timing.children.filter(each => each !== builds);
}

/** Numbers all time nodes in their order, and leads what names one to its new number. */
function numberNodes(timing: LosslessNode, sequence: LosslessNode): void {
  const numbers = new Map<string, string>();
  for (const [index, node] of walk(timing, 'cTn').entries()) {
    const id = String(index + 1);
    const before = attribute(node, 'id') ?? '0';
    if (node === sequence) numbers.set(ofSequence, id);
    if (before !== '0') numbers.set(before, id);
    setAttribute(node, 'id', id);
  }
  for (const node of walk(timing, 'tn')) {
    const id = numbers.get(attribute(node, 'val') ?? '');
    if (id) setAttribute(node, 'val', id);
  }
}
