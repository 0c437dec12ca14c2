// Adds, changes, moves and removes the effects that play on a slide.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { ColorText } from '#drawing/model/paint.ts';
import { blockAt } from '#pptx/animations/blocks.ts';
import { effectKey, entryOfEffect, waysOfEffect } from '#pptx/animations/effect-catalog.ts';
import { letterShares, setEffectColor, setEffectOpacity } from '#pptx/animations/emphases.ts';
import type { MotionPathEdit } from '#pptx/animations/paths/drag-path.ts';
import { type Preset, presetBehaviors } from '#pptx/animations/presets.ts';
import { type Afterwards, setAfterwards } from './afterwards.ts';
import {
  behaviorsLength,
  buildList,
  type EffectStart,
  type PlacedEffect,
  type SlideTiming,
  sequenceOf,
  setStart,
  slideTiming,
  writeEffects,
} from './slide-timing.ts';
import { comesIn, setPieces, type TextPieces } from './text-pieces.ts';

export interface NewEffect extends Omit<Preset, 'presetSubtype'> {
  /** The way that it goes; without one, the usual way of the effect. */
  readonly presetSubtype?: number;
  readonly start: EffectStart;
  readonly durationMs: number;
  readonly delayMs?: number;
  /** Of a motion path: a way of somebody's own, as `writeMotionPath` gives it. */
  readonly path?: string;
}

export interface EffectChange {
  readonly start?: EffectStart;
  readonly durationMs?: number;
  readonly delayMs?: number;
  /** How often it plays; `click`: until the next click, `slide`: until the next slide. */
  readonly repeat?: number | 'click' | 'slide';
  readonly autoReverse?: boolean;
  /** When it is over, the shape is again as it was before. */
  readonly rewinds?: boolean;
  readonly afterwards?: Afterwards;
  readonly pieces?: TextPieces;
  /** Shares of a round, from 0 to 1, in which it gathers speed and slows down; together at most 1. */
  readonly smoothStart?: number;
  readonly smoothEnd?: number;
  /** Another way of the same effect, such as from the left, or another effect in its place. */
  readonly presetSubtype?: number;
  readonly presetId?: number;
  readonly presetClass?: Preset['presetClass'];
  /** Of an emphasis: how far it turns the shape, in degrees, or to which shares of its width and height it grows. */
  readonly turn?: number;
  readonly scale?: readonly [x: number, y: number];
  /** The color to which it leads, and how much of the shape it leaves, from 0 to 1. */
  readonly color?: ColorText;
  readonly opacity?: number;
  /** Whether a motion path stays where it is on the slide when its shape is moved. */
  readonly pathLocked?: boolean;
}

/** Adds an effect behind all others of the main sequence. */
export function addEffect(slide: LosslessNode, shapeId: string, effect: NewEffect): void {
  const timing = slideTiming(slide);
  const { presetClass, presetId, start, durationMs, delayMs = 0, path } = effect;
  const presetSubtype = wayFor(effect);
  const behaviors = presetBehaviors({ ...effect, presetSubtype }, shapeId, Math.round(durationMs), path);
  if (behaviors === undefined) throw new Error(`There is no effect ${presetClass}:${presetId}`);
  const group = addBuild(slide, timing, shapeId);
  const node = create('p:par', {}, [
    create(
      'p:cTn',
      {
        id: 0,
        presetID: presetId,
        presetClass,
        presetSubtype,
        fill: 'hold',
        ...(group === undefined ? {} : { grpId: group }),
        nodeType: 'clickEffect',
      },
      [
        create('p:stCondLst', {}, [create('p:cond', { delay: Math.round(delayMs) })]),
        parseElement(`<p:childTnLst>${behaviors}</p:childTnLst>`),
      ],
    ),
  ]);
  setStart(node, start);
  smooth(first(node)!, usualEase(presetClass));
  setPieces(first(node)!, usualPieces(effect), durationMs);
  writeEffects(slide, timing, [...timing.effects, { node, sequence: timing.main }]);
}

/** Fails with a way that the effect doesn't have: the shape would come in no way at all. */
function wayFor({
  presetClass,
  presetId,
  presetSubtype,
}: Omit<Preset, 'presetSubtype'> & Partial<Preset>): number {
  const ways = waysOfEffect({ presetClass, presetId }).map(({ subtype }) => subtype);
  if (presetSubtype === undefined)
    return entryOfEffect(effectKey({ presetClass, presetId }))?.presetSubtype ?? ways[0] ?? 0;
  if (ways.length > 0 && !ways.includes(presetSubtype))
    throw new Error(
      `The effect ${presetClass}:${presetId} has no presetSubtype ${presetSubtype}, only ${ways.join(', ')}`,
    );
  return presetSubtype;
}

/** Changes effects, which are named by their places in the slide's list. */
export function changeEffects(slide: LosslessNode, places: readonly number[], change: EffectChange): void {
  const timing = slideTiming(slide);
  const changed = places.map(place => effectAt(timing, place).node);
  // Among others, one that happens at once just stays as it is.
  const isFutile = change.presetId === undefined && changed.every(effect => behaviorsLength(effect) === 0);
  if (change.durationMs && isFutile)
    throw new Error('This effect happens at once: it has no duration. Take another one, such as Fade');
  for (const effect of changed) changeEffect(effect, change);
  writeEffects(slide, timing, timing.effects);
}

/** Leads a motion path another way. */
export function changePath(slide: LosslessNode, place: number, edit: MotionPathEdit): void {
  const timing = slideTiming(slide);
  const motions = walk(effectAt(timing, place).node, 'animMotion');
  const [motion] = motions;
  if (!motion || motions.length > 1) throw new Error('This effect has no path that can be changed');
  setAttribute(motion, 'path', edit.path);
  setAttribute(motion, 'rAng', String(Math.round(edit.rotation)));
  setAttribute(motion, 'ptsTypes', edit.pointTypes);
  const { x, y } = edit.rotationCenter;
  const rest = opened(motion).children.filter(each => typeof each === 'string' || localName(each) !== 'rCtr');
  motion.children = [...rest, create('p:rCtr', { x, y })];
}

export function removeEffects(slide: LosslessNode, places: readonly number[]): void {
  const timing = slideTiming(slide);
  const gone = new Set(places.map(place => effectAt(timing, place)));
  writeEffects(
    slide,
    timing,
    timing.effects.filter(each => !gone.has(each)),
  );
}

/**
 * Puts an effect among the others of its sequence, with those that bring its shape part by part unless it goes `alone`:
 * `to` is its place when they are taken out.
 */
export function moveEffect(slide: LosslessNode, from: number, to: number, alone = false): void {
  const timing = slideTiming(slide);
  const { sequence } = effectAt(timing, from);
  const [first, end] = alone ? [from, from + 1] : blockAt(timing.effects.map(groupOf), from);
  const rest = timing.effects.toSpliced(first, end - first);
  const isOwn = (place: number) => rest[place]?.sequence === sequence;
  if (to !== first && !isOwn(to) && !isOwn(to - 1))
    throw new Error('An effect can only move among those that the same click starts');
  writeEffects(slide, timing, rest.toSpliced(to, 0, ...timing.effects.slice(first, end)));
}

function groupOf({ node, sequence: { trigger } }: PlacedEffect) {
  const group = attribute(first(node, 'cTn'), 'grpId');
  return {
    shapeId: Number(attribute(walk(node, 'spTgt')[0], 'spid')),
    ...(group !== undefined && { group: Number(group) }),
    ...(trigger !== undefined && { trigger: Number(trigger) }),
  };
}

/**
 * Has a click on a shape start effects, or with null the course of the slide; they come behind all others there. What comes
 * part by part goes as one.
 */
export function triggerEffects(slide: LosslessNode, places: readonly number[], trigger: string | null): void {
  const timing = slideTiming(slide);
  const sequence = sequenceOf(timing, trigger);
  const groups = timing.effects.map(groupOf);
  const named = new Set(places.map(place => effectAt(timing, place)));
  const goesAlong = (place: number) =>
    timing.effects.slice(...blockAt(groups, place)).some(each => named.has(each));
  const moved = timing.effects.filter((each, place) => each.sequence !== sequence && goesAlong(place));
  const rest = timing.effects.filter(each => !moved.includes(each));
  if (trigger === null && moved[0]) setStart(moved[0].node, 'onClick');
  writeEffects(slide, timing, [...rest, ...moved.map(({ node }) => ({ node, sequence }))]);
}

function effectAt({ effects }: SlideTiming, place: number): PlacedEffect {
  const effect = effects[place];
  if (effect === undefined) throw new Error(`The slide has no effect ${place}`);
  return effect;
}

function changeEffect(effect: LosslessNode, change: EffectChange): void {
  const { start, durationMs, delayMs, presetSubtype, repeat, autoReverse } = change;
  const node = first(effect, 'cTn')!;
  if (start) setStart(effect, start);
  if (delayMs !== undefined) {
    const condition = first(first(node, 'stCondLst'), 'cond');
    if (condition) setAttribute(condition, 'delay', String(Math.round(delayMs)));
  }
  if ([presetSubtype, change.presetId, change.presetClass].some(each => each !== undefined))
    redirect(effect, node, change);
  if (change.turn !== undefined)
    setAttribute(onlyBehavior(effect, 'animRot'), 'by', String(Math.round(change.turn * 60000)));
  if (change.scale) {
    const by = first(onlyBehavior(effect, 'animScale'), 'by');
    if (!by) throw new Error('This effect doesn’t grow by a share of the shape');
    for (const [index, name] of ['x', 'y'].entries())
      setAttribute(by, name, String(Math.round(change.scale[index]! * 100000)));
  }
  if (change.color) setEffectColor(effect, change.color);
  if (change.opacity !== undefined) setEffectOpacity(effect, change.opacity);
  if (change.pathLocked !== undefined)
    setAttribute(
      onlyBehavior(effect, 'animMotion'),
      'pathEditMode',
      change.pathLocked ? 'fixed' : 'relative',
    );
  if (durationMs !== undefined) stretch(effect, Math.round(durationMs));
  if (repeat !== undefined) setRepeat(node, repeat);
  if (autoReverse) setAttribute(node, 'autoRev', '1');
  else if (autoReverse === false) removeAttribute(node, 'autoRev');
  if (change.rewinds !== undefined) setAttribute(node, 'fill', change.rewinds ? 'remove' : 'hold');
  if (change.pieces) setPieces(node, change.pieces, behaviorsLength(effect));
  if (change.afterwards) setAfterwards(node, change.afterwards);
  smooth(node, change);
}

/** What turns or scales in several steps has no one amount. */
function onlyBehavior(effect: LosslessNode, name: string): LosslessNode {
  const [behavior, ...others] = walk(effect, name);
  if (!behavior || others.length > 0) throw new Error('This effect has no amount that can be changed');
  return behavior;
}

/** What is led along a path starts and ends smoothly. */
function usualEase(presetClass: Preset['presetClass']) {
  const share = presetClass === 'path' ? 0.5 : 0;
  return { smoothStart: share, smoothEnd: share };
}

/** Where only one end is given, the other one gives way to it. */
function smooth(node: LosslessNode, { smoothStart, smoothEnd }: EffectChange): void {
  if (smoothStart === undefined && smoothEnd === undefined) return;
  const shareOf = (name: string) => Number(attribute(node, name) ?? 0) / 100000;
  const start = smoothStart ?? Math.min(shareOf('accel'), 1 - smoothEnd!);
  const end = smoothEnd ?? Math.min(shareOf('decel'), 1 - start);
  if (start + end > 1) throw new Error('An effect can’t gather speed and slow down for longer than it takes');
  for (const [name, share] of Object.entries({ accel: start, decel: end })) {
    if (share === 0) removeAttribute(node, name);
    else setAttribute(node, name, String(Math.round(share * 100000)));
  }
}

function setRepeat(node: LosslessNode, repeat: number | 'click' | 'slide'): void {
  removeChildren(node, 'endCondLst');
  if (repeat === 1) removeAttribute(node, 'repeatCount');
  else
    setAttribute(
      node,
      'repeatCount',
      typeof repeat === 'string' ? 'indefinite' : String(Math.round(repeat * 1000)),
    );
  if (repeat !== 'click') return;
  const ends = '<p:cond evt="onNext" delay="0"><p:tgtEl><p:sldTgt/></p:tgtEl></p:cond>';
  setChild(node, parseElement(`<p:endCondLst>${ends}</p:endCondLst>`));
}

type Kind = Pick<Preset, 'presetClass' | 'presetId'>;

/** Effects on letters reach one after the other. */
const usualPieces = ({ presetClass, presetId }: Kind): TextPieces => {
  const share = presetClass === 'emph' && letterShares[presetId];
  return share ? { by: 'letter', share } : 'all';
};

function redirect(
  effect: LosslessNode,
  node: LosslessNode,
  { presetClass, presetId, presetSubtype: way, durationMs }: EffectChange,
): void {
  const target = walk(effect, 'spTgt')[0];
  const before = {
    presetClass: attribute(node, 'presetClass') as Preset['presetClass'],
    presetId: Number(attribute(node, 'presetID')),
  };
  const kind = { presetClass: presetClass ?? before.presetClass, presetId: presetId ?? before.presetId };
  const presetSubtype = wayFor({ ...kind, ...(way !== undefined && { presetSubtype: way }) });
  const preset = { ...kind, presetSubtype };
  const length = behaviorsLength(effect);
  const ms = Math.round(durationMs ?? length);
  // What somebody chose for the letters stays.
  const isUsual = comesIn(node, usualPieces(before), length);
  const behaviors = presetBehaviors(preset, attribute(target, 'spid') ?? '', ms);
  const list = first(node, 'childTnLst');
  if (!behaviors || !list || !target) throw new Error('This effect goes only one way');
  setAttribute(node, 'presetID', String(preset.presetId));
  setAttribute(node, 'presetClass', preset.presetClass);
  setAttribute(node, 'presetSubtype', String(presetSubtype));
  if (presetClass) smooth(node, usualEase(presetClass));
  if (isUsual) setPieces(node, usualPieces(preset), ms);
  const next = parseElement(`<p:childTnLst>${behaviors}</p:childTnLst>`);
  // It may be about some of the shape's text only.
  for (const each of walk(next, 'spTgt')) Object.assign(each, structuredClone(target));
  list.children = next.children;
}

/** Gives all behaviors their share of another duration; what happens in an instant still does. */
function stretch(effect: LosslessNode, ms: number): void {
  const before = behaviorsLength(effect);
  const list = first(first(effect, 'cTn'), 'childTnLst');
  if (before === 0 || before === ms || !list) return;
  const scaled = (text: string | undefined, least: number) => {
    const value = Number(text);
    if (!text || !/^\d+$/.test(text) || value <= least) return text;
    // What happens just before the end does so again.
    return String(
      value === before - 1 ? Math.max(0, ms - 1) : Math.max(least, Math.round((value * ms) / before)),
    );
  };
  for (const node of walk(list, 'cTn')) {
    const duration = scaled(attribute(node, 'dur'), 1);
    if (duration !== undefined) setAttribute(node, 'dur', duration);
  }
  for (const node of walk(list, 'cond')) {
    const delay = scaled(attribute(node, 'delay'), 0);
    if (delay !== undefined) setAttribute(node, 'delay', delay);
  }
}

const isTextHolder = (shape: LosslessNode) =>
  attribute(first(first(shape, 'nvSpPr'), 'cNvSpPr'), 'txBox') === '1' || walk(shape, 'ph').length > 0;

/** Shapes and charts are listed with each of their effects, which names its line; other things aren't. */
function addBuild(slide: LosslessNode, { timing }: SlideTiming, spid: string): number | undefined {
  const tree = first(first(slide, 'cSld'), 'spTree');
  const shape = ['sp', 'graphicFrame']
    .flatMap(name => (tree ? walk(tree, name) : []))
    .find(each => walk(each, 'cNvPr').some(node => attribute(node, 'id') === spid));
  const isChart = shape !== undefined && walk(shape, 'chart').length > 0;
  if (!shape || (localName(shape) === 'graphicFrame' && !isChart)) return undefined;
  const list = buildList(timing);
  const own = elements(list).filter(each => attribute(each, 'spid') === spid);
  const grpId = own.reduce((next, each) => Math.max(next, Number(attribute(each, 'grpId')) + 1), 0);
  const line = isChart
    ? create('p:bldGraphic', { spid, grpId }, [create('p:bldAsOne')])
    : create('p:bldP', { spid, grpId, animBg: 1 });
  if (!isChart && isTextHolder(shape)) removeAttribute(line, 'animBg');
  list.children.push(line);
  return grpId;
}
