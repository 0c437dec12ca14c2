// Reads the effects that play one after the other as a slide is shown.
import { attr, booleanAttr, child, children, descendants, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { type ColorContext, readColor } from '#drawing/colors/read-color.ts';
import type { AnimationEffect, EffectClass } from '#pptx/deck-model/animations.ts';
import { childInAny } from '#pptx/stored/markup/chosen-content.ts';
import { isKnownPreset } from './presets.ts';
import { readChanges } from './read-changes.ts';

/**
 * A node type with no entry here, such as a sequence or a plain container, gives undefined, and
 * readEffect then drops the node.
 */
const starts: Readonly<Record<string, AnimationEffect['start']>> = {
  clickEffect: 'onClick',
  withEffect: 'withPrevious',
  afterEffect: 'afterPrevious',
};

/** The effects of a slide: those of its main sequence, then those that clicks on shapes start. */
export function readEffects(root: XmlNode, colors: ColorContext): readonly AnimationEffect[] {
  const timing = childInAny(root, 'timing');
  const nodes = descendants(timing, 'cTn');
  // Only the first main sequence counts. Without one, effectsIn gets undefined and contributes
  // nothing.
  const main = nodes.find(node => attr(node, 'nodeType') === 'mainSeq');
  const triggered = nodes.filter(node => attr(node, 'nodeType') === 'interactiveSeq');
  return [
    ...effectsIn(main, colors),
    ...triggered.flatMap(sequence => {
      // The shape whose click starts the sequence stands in the sequence's own start conditions. A
      // sequence that names no shape there is left out whole; otherwise each of its effects
      // carries that shape's id as trigger.
      const target = descendants(child(sequence, 'stCondLst'), 'spTgt')[0];
      const trigger = numberAttr(target, 'spid', 0);
      return target ? effectsIn(sequence, colors).map(effect => ({ ...effect, trigger })) : [];
    }),
  ];
}

/** Whether edits can build the slide's timing anew: each effect lies in a step, and each step in a click. */
export function canChangeEffects(root: XmlNode): boolean {
  const timing = child(root, 'timing');
  // A timing that childInAny finds but that is no direct child of the root makes the answer false.
  // A slide with no timing at all can be changed.
  if (!timing) return childInAny(root, 'timing') === undefined;
  const isSequence = (node: XmlNode) => /^(?:mainSeq|interactiveSeq)$/.test(attr(node, 'nodeType'));
  // Goes down one level of time nodes. Only children that hold a cTn directly count, so a behavior
  // that keeps its cTn inside cBhvr gives nothing.
  const heldBy = (node: XmlNode) =>
    (child(node, 'childTnLst')?.children ?? []).flatMap(each => child(each, 'cTn') ?? []);
  return descendants(timing, 'cTn')
    .filter(isSequence)
    .every(sequence => {
      const all = descendants(sequence, 'cTn').filter(node => /Effect$/.test(attr(node, 'nodeType')));
      // Three levels below the sequence: clicks, then steps, then effects.
      const nested = heldBy(sequence).flatMap(heldBy).flatMap(heldBy);
      // Comparing nodes one by one, and not just their number, catches an effect that lies higher
      // or deeper than the third level, as well as a node on that level that is no effect. A
      // sequence without either passes.
      return all.length === nested.length && all.every((node, index) => node === nested[index]);
    });
}

const effectsIn = (sequence: XmlNode | undefined, colors: ColorContext) =>
  descendants(sequence, 'cTn').flatMap(node => readEffect(node, colors) ?? []);

/**
 * Builds one effect from its time node, or gives undefined where the node type is not in starts.
 * Properties that the markup doesn't set are mostly left out instead of being set to undefined, so
 * a reader of the result can test for the key.
 */
function readEffect(node: XmlNode, colors: ColorContext): AnimationEffect | undefined {
  const start = starts[attr(node, 'nodeType')];
  const target = descendants(node, 'spTgt')[0];
  if (start === undefined) return undefined;
  const range = child(child(target, 'txEl'), 'pRg');
  const chart = child(child(target, 'graphicEl'), 'chart');
  const diagramPart = attr(child(child(target, 'graphicEl'), 'dgm'), 'id');
  // Only the effect's own behaviors are searched for a command, path, turn or scale. What happens
  // afterwards lies in subTnLst and is read apart by afterwardsOf.
  const behaviors = child(node, 'childTnLst');
  const command = attr(descendants(behaviors, 'cmd')[0], 'cmd');
  const motion = descendants(behaviors, 'animMotion')[0];
  const path = attr(motion, 'path');
  // Stored in 60000ths of a degree, so 5400000 becomes a turn of 90 below. Only a missing value
  // leaves the turn out; a stored 0 is kept.
  const turn = numberAttr(descendants(behaviors, 'animRot')[0], 'by');
  // Stored in 100000ths: x="150000" without y becomes [1.5, 1], as a missing axis keeps its size.
  const scale = child(descendants(behaviors, 'animScale')[0], 'by');
  const group = numberAttr(node, 'grpId');
  const preset = {
    presetClass: attr(node, 'presetClass', 'entr') as EffectClass,
    presetId: numberAttr(node, 'presetID', 0),
    presetSubtype: numberAttr(node, 'presetSubtype', 0),
  };
  // The single changes are read only for a preset that isKnownPreset doesn't recognize; for the
  // others the preset numbers have to be enough.
  const changes = isKnownPreset(preset) ? [] : readChanges(behaviors, colors);
  return {
    shapeId: numberAttr(target, 'spid', 0),
    ...(range && { paragraphs: [numberAttr(range, 'st', 0), numberAttr(range, 'end', 0)] }),
    ...(chart && { chartPart: chartPartOf(chart) }),
    ...(diagramPart && { diagramPart }),
    ...(group !== undefined && { group }),
    ...preset,
    start,
    delayMs: delayOf(node),
    durationMs: lengthOf(behaviors),
    ...repeatOf(node),
    ...smoothnessOf(node),
    ...afterwardsOf(child(node, 'subTnLst'), colors),
    ...piecesOf(child(node, 'iterate'), lengthOf(behaviors)),
    ...(changes.length > 0 && { changes }),
    ...(command && { command }),
    ...(path && { path, ...pathTurn(motion) }),
    ...(attr(motion, 'pathEditMode') === 'fixed' && { pathLocked: true as const }),
    ...(turn !== undefined && { turn: turn / 60000 }),
    ...(scale && {
      scale: [numberAttr(scale, 'x', 100000) / 100000, numberAttr(scale, 'y', 100000) / 100000],
    }),
  };
}

/** Numbers below 0 mean all of them, or none. */
function chartPartOf(node: XmlNode): AnimationEffect['chartPart'] {
  // A missing index becomes -3 and is left out like a stored negative one. Index 0 is a real
  // series or category, hence the tests for >= 0.
  const [series, category] = ['seriesIdx', 'categoryIdx'].map(name => numberAttr(node, name, -3)) as [
    number,
    number,
  ];
  return { ...(series >= 0 && { series }), ...(category >= 0 && { category }) };
}

function pathTurn(motion: XmlNode | undefined): Pick<AnimationEffect, 'pathTurn'> {
  const rotation = numberAttr(motion, 'rAng', 0);
  const center = child(motion, 'rCtr');
  // Without a rotation the center is dropped too. The angle stays in its stored unit here, unlike
  // the turn in readEffect.
  if (rotation === 0) return {};
  const rotationCenter = center && { x: numberAttr(center, 'x', 0), y: numberAttr(center, 'y', 0) };
  return { pathTurn: { rotation, ...(rotationCenter && { rotationCenter }) } };
}

function repeatOf(node: XmlNode): Pick<AnimationEffect, 'repeat' | 'autoReverse' | 'rewinds'> {
  const rounds = attr(node, 'repeatCount');
  const endsWithClick = children(child(node, 'endCondLst'), 'cond').some(
    each => attr(each, 'evt') === 'onNext',
  );
  // An endless effect ends with the next click if an end condition listens for onNext, and
  // otherwise lasts as long as the slide.
  const endless = endsWithClick ? 'click' : 'slide';
  // Counted in thousandths: "3000" gives 3. A missing count gives 1, which is left out below as
  // the normal case, and so are 0 and text that is no number.
  const repeat = rounds === 'indefinite' ? endless : Number(rounds || 1000) / 1000;
  return {
    ...(repeat !== 1 && (typeof repeat === 'string' || repeat > 0) && { repeat }),
    ...(booleanAttr(node, 'autoRev') && { autoReverse: true as const }),
    ...(attr(node, 'fill') === 'remove' && { rewinds: true as const }),
  };
}

function smoothnessOf(node: XmlNode): Pick<AnimationEffect, 'smoothStart' | 'smoothEnd'> {
  // Shares of the duration in 100000ths: accel="50000" gives a smoothStart of 0.5.
  const [smoothStart, smoothEnd] = [
    numberAttr(node, 'accel', 0) / 100000,
    numberAttr(node, 'decel', 0) / 100000,
  ];
  return { ...(smoothStart > 0 && { smoothStart }), ...(smoothEnd > 0 && { smoothEnd }) };
}

function piecesOf(iterate: XmlNode | undefined, durationMs: number): Pick<AnimationEffect, 'pieces'> {
  const by = ({ lt: 'letter', wd: 'word' } as const)[attr(iterate, 'type')];
  const share = numberAttr(child(iterate, 'tmPct'), 'val', 0) / 100000;
  // A fixed gap in milliseconds wins over a share of the duration. With tmPct at 10000 and an
  // effect of 500 ms, the share is 0.1 and the gap 50 ms.
  const everyMs = numberAttr(child(iterate, 'tmAbs'), 'val', share * durationMs);
  // Any type but lt and wd means that the effect plays on the whole, and so does a gap of 0, which
  // a share of an instant effect comes to.
  if (!by || everyMs <= 0) return {};
  return { pieces: { by, everyMs, ...(booleanAttr(iterate, 'backwards') && { backwards: true as const }) } };
}

function afterwardsOf(list: XmlNode | undefined, colors: ColorContext): Pick<AnimationEffect, 'afterwards'> {
  const dimmed = child(list, 'animClr');
  const color = readColor(child(dimmed, 'to'), colors);
  // A color to dim to wins over hiding, so the set behavior is looked at only when no color could
  // be read.
  if (color) return { afterwards: { color } };
  const time = child(child(child(list, 'set'), 'cBhvr'), 'cTn');
  if (booleanAttr(time, 'afterEffect') !== true) return {};
  return { afterwards: attr(time, 'masterRel') === 'nextClick' ? 'hideOnNextClick' : 'hide' };
}

/** Of a time node's own start; 0 where it waits for something else. */
function delayOf(node: XmlNode): number {
  const conditions = children(child(node, 'stCondLst'), 'cond');
  // The longest of several delays counts. The leading 0 covers an empty list, for which Math.max
  // would give -Infinity, and keeps a negative delay from counting.
  return Math.max(0, ...conditions.map(each => numberAttr(each, 'delay', 0)));
}

/** How long the longest of some behaviors takes, with the wait before it. */
function lengthOf(behaviors: XmlNode | undefined): number {
  const ends = descendants(behaviors, 'cTn').map(node => {
    // A count below one round is taken as a full round.
    const rounds = Math.max(1, numberAttr(node, 'repeatCount', 1000) / 1000);
    // A delay of 200 and a duration of 500, played twice and each time back again, end at 200 +
    // 500 * 2 * 2 = 2200 ms.
    return delayOf(node) + numberAttr(node, 'dur', 0) * rounds * (attr(node, 'autoRev') === '1' ? 2 : 1);
  });
  // A shape that only appears is set in an instant, stored as a millisecond.
  const length = Math.max(0, ...ends);
  return length <= 1 ? 0 : length;
}
