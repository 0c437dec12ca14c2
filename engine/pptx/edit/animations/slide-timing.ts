// The effects of a slide as a list that edits change: those of the main sequence, then those that a click on a shape
// starts. Files nest them in sequences, clicks and the steps of a click; the nest is built anew from the list, and each
// effect stays as it is stored.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { piecesMs } from './text-pieces.ts';

export type EffectStart = 'onClick' | 'withPrevious' | 'afterPrevious';

const nodeTypes: Readonly<Record<EffectStart, string>> = {
  onClick: 'clickEffect',
  withPrevious: 'withEffect',
  afterPrevious: 'afterEffect',
};

export const timeNode = (container: LosslessNode) => first(container, 'cTn');
const childList = (container: LosslessNode) => first(timeNode(container), 'childTnLst');
const heldBy = (container: LosslessNode) => {
  const list = childList(container);
  return list ? elements(list) : [];
};

/** The main sequence, or one that a click on a shape starts. */
export interface EffectSequence {
  readonly node: LosslessNode;
  /** The id of that shape. */
  readonly trigger?: string;
}

export interface PlacedEffect {
  /** A `par` that holds the effect. */
  readonly node: LosslessNode;
  readonly sequence: EffectSequence;
}

/** A slide's timing as it is being edited. */
export interface SlideTiming {
  readonly timing: LosslessNode;
  /** What all sequences and clips lie in. */
  readonly root: LosslessNode;
  readonly main: EffectSequence;
  readonly sequences: readonly EffectSequence[];
  /** In the order in which they play; those of the main sequence first. */
  readonly effects: readonly PlacedEffect[];
}

const emptyTiming =
  '<p:timing><p:tnLst><p:par><p:cTn id="1" dur="indefinite" restart="never" nodeType="tmRoot"><p:childTnLst/></p:cTn></p:par></p:tnLst></p:timing>';
const emptySequence =
  '<p:seq concurrent="1" nextAc="seek"><p:cTn id="2" dur="indefinite" nodeType="mainSeq"><p:childTnLst/></p:cTn><p:prevCondLst><p:cond evt="onPrev" delay="0"><p:tgtEl><p:sldTgt/></p:tgtEl></p:cond></p:prevCondLst><p:nextCondLst><p:cond evt="onNext" delay="0"><p:tgtEl><p:sldTgt/></p:tgtEl></p:cond></p:nextCondLst></p:seq>';

const triggered = (shapeId: string) => {
  const click = `<p:cond evt="onClick" delay="0"><p:tgtEl><p:spTgt spid="${shapeId}"/></p:tgtEl></p:cond>`;
  return `<p:seq concurrent="1" nextAc="seek"><p:cTn id="0" restart="whenNotActive" fill="hold" evtFilter="cancelBubble" nodeType="interactiveSeq"><p:stCondLst>${click}</p:stCondLst><p:endSync evt="end" delay="0"><p:rtn val="all"/></p:endSync><p:childTnLst/></p:cTn><p:nextCondLst>${click}</p:nextCondLst></p:seq>`;
};

/** The timing of a slide, made when there is none. Fails for timing that isn't built as programs build it. */
export function slideTiming(slide: LosslessNode): SlideTiming {
  if (elements(slide, 'AlternateContent').some(each => walk(each, 'timing').length > 0))
    throw new UnclearTiming();
  const timing = first(slide, 'timing') ?? addedTiming(slide);
  const root = walk(timing, 'cTn').find(node => attribute(node, 'nodeType') === 'tmRoot');
  if (root === undefined) throw new UnclearTiming();
  const known = walk(timing, 'seq').find(each => attribute(timeNode(each), 'nodeType') === 'mainSeq');
  const main = { node: known ?? parseElement(emptySequence) };
  if (!known) listOf(root).children.unshift(main.node);
  const sequences = [main, ...walk(timing, 'seq').flatMap(triggeredSequence)];
  return { timing, root, main, sequences, effects: sequences.flatMap(effectsIn) };
}

function triggeredSequence(node: LosslessNode): EffectSequence[] {
  const time = timeNode(node);
  if (attribute(time, 'nodeType') !== 'interactiveSeq') return [];
  const starts = first(time, 'stCondLst');
  const trigger = starts && attribute(walk(starts, 'spTgt')[0], 'spid');
  return trigger === undefined ? [] : [{ node, trigger }];
}

function effectsIn(sequence: EffectSequence): PlacedEffect[] {
  const effects = heldBy(sequence.node).flatMap(heldBy).flatMap(heldBy);
  const all = walk(sequence.node, 'cTn').filter(node => attribute(node, 'nodeType')?.endsWith('Effect'));
  if (all.length !== effects.length || effects.some((each, index) => timeNode(each) !== all[index]))
    throw new UnclearTiming();
  return effects.map(node => ({ node, sequence }));
}

/** The sequence that a click on a shape starts, made when there is none; or the main one. */
export function sequenceOf({ main, root, sequences }: SlideTiming, trigger: string | null): EffectSequence {
  if (trigger === null) return main;
  const known = sequences.find(each => each.trigger === trigger);
  if (known) return known;
  const made = { node: parseElement(triggered(trigger)), trigger };
  const list = listOf(root);
  // Clips follow the sequences that start them.
  const last = list.children.findLastIndex(each => typeof each !== 'string' && localName(each) === 'seq');
  list.children.splice(last + 1, 0, made.node);
  return made;
}

/** Timing that isn't built as programs build it. */
export class UnclearTiming extends Error {
  constructor() {
    super('The animations of this slide can be played, but not changed');
  }
}

export function listOf(node: LosslessNode): LosslessNode {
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
  { timing, main, sequences }: SlideTiming,
  effects: readonly PlacedEffect[],
): void {
  for (const sequence of new Set([...sequences, ...effects.map(each => each.sequence)])) {
    const own = effects.filter(each => each.sequence === sequence).map(({ node }) => node);
    listOf(timeNode(sequence.node)!).children = clicksOf(own, sequence, slide);
    if (own.length === 0) {
      for (const list of walk(timing, 'childTnLst'))
        list.children = list.children.filter(one => one !== sequence.node);
    }
  }
  dropLostBuilds(timing);
  const isEmpty = walk(timing, 'cTn').every(node => attribute(node, 'nodeType') === 'tmRoot');
  if (isEmpty) slide.children = slide.children.filter(each => each !== timing);
  else numberNodes(timing, timeNode(main.node)!);
}

/** Where a timing tells how texts and charts come in parts, made when it doesn't. */
export function buildList(timing: LosslessNode): LosslessNode {
  const known = first(timing, 'bldLst');
  if (known) return opened(known);
  const list = opened(create('p:bldLst'));
  const nodes = timing.children.findIndex(each => typeof each !== 'string' && localName(each) === 'tnLst');
  timing.children.splice(nodes + 1, 0, list);
  return list;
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

function clicksOf(
  effects: readonly LosslessNode[],
  { trigger }: EffectSequence,
  slide: LosslessNode,
): LosslessNode[] {
  const clicks: LosslessNode[][][] = [];
  for (const [index, effect] of effects.entries()) {
    const start = startOf(effect);
    if (index === 0 || start === 'onClick') clicks.push([[effect]]);
    else if (start === 'afterPrevious') clicks.at(-1)!.push([effect]);
    else clicks.at(-1)!.at(-1)!.push(effect);
  }
  return clicks.map((steps, index) => {
    const isAutomatic = index === 0 && trigger === undefined && startOf(steps[0]![0]!) !== 'onClick';
    const begins = create('p:cond', { evt: 'onBegin', delay: 0 }, [create('p:tn', { val: ofSequence })]);
    let from = 0;
    const held = steps.map(step => {
      const written = box([condition(from)], step);
      from += Math.max(0, ...step.map(effect => effectLength(effect, slide)));
      return written;
    });
    // The click on the shape itself brings its first effects; the others wait for the next one.
    const waits = condition(trigger !== undefined && index === 0 ? 0 : 'indefinite');
    return box([waits, ...(isAutomatic ? [begins] : [])], held);
  });
}

const numberOf = (node: LosslessNode | undefined, name: string): number => Number(attribute(node, name)) || 0;

function delayOf(node: LosslessNode): number {
  return numberOf(first(first(node, 'stCondLst'), 'cond'), 'delay');
}

/** From the step's begin to the effect's end, in milliseconds. */
function effectLength(effect: LosslessNode, slide: LosslessNode): number {
  const node = timeNode(effect)!;
  // One that goes on until a click keeps nothing waiting but for its first round.
  const rounds = Math.max(1, numberOf(node, 'repeatCount') / 1000);
  const ways = /^(?:1|true)$/.test(attribute(node, 'autoRev') ?? '') ? 2 : 1;
  const length = behaviorsLength(effect);
  return Math.round(delayOf(node) + length * rounds * ways + piecesMs(slide, node, length));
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

/**
 * Numbers all time nodes in their order, and leads what names one to its new number. Copies of an effect still bear the
 * numbers of the first one: what names a node within an effect means that effect's own.
 */
function numberNodes(timing: LosslessNode, sequence: LosslessNode): void {
  const numbered = walk(timing, 'cTn').filter(node => attribute(node, 'id') !== undefined);
  const before = new Map(numbered.map(node => [node, attribute(node, 'id')!]));
  for (const [index, node] of numbered.entries()) setAttribute(node, 'id', String(index + 1));
  const led = new Set<LosslessNode>();
  const lead = (holder: LosslessNode) => {
    const names = walk(holder, 'tn').filter(name => !led.has(name));
    if (names.length === 0) return;
    // Where several have one number, the first of them is meant, which is the effect itself.
    const nodes = [holder, ...walk(holder, 'cTn')].filter(node => before.has(node)).reverse();
    const numbers = new Map(nodes.map(node => [before.get(node)!, attribute(node, 'id')!]));
    for (const name of names) {
      const value = attribute(name, 'val') ?? '';
      const id = value === ofSequence ? attribute(sequence, 'id') : numbers.get(value);
      if (id === undefined) continue;
      setAttribute(name, 'val', id);
      led.add(name);
    }
  };
  for (const node of numbered) if (attribute(node, 'presetID') !== undefined) lead(node);
  lead(timing);
}
