// What becomes of a shape when its effect is over: it goes, or takes another color.
import { attribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { makeColorElement } from '#drawing/write/color.ts';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';

/**
 * An effect that leaves its shape alone has no `afterwards` to name; `stay` is the word for asking
 * for that.
 */
export type Afterwards = NonNullable<AnimationEffect['afterwards']> | 'stay';

/** `time` is the time node of an effect. */
export function setAfterwards(time: LosslessNode, afterwards: Afterwards): void {
  // Taken out before anything else, so that a second call replaces what the first one set, and
  // `stay` needs no more than this.
  removeChildren(time, 'subTnLst');
  // The change acts on a copy of the effect's own target, so an effect without a shape target gets
  // no change.
  const target = walk(time, 'spTgt')[0];
  if (afterwards === 'stay' || !target) return;
  const change =
    typeof afterwards === 'object'
      ? create('p:animClr', { clrSpc: 'rgb', dir: 'cw' }, [
          behavior(target, 'ppt_c', withNextClick()),
          create('p:to', {}, [makeColorElement(afterwards.color)]),
        ])
      : create('p:set', {}, [
          behavior(target, 'style.visibility', afterwards === 'hide' ? atEndOf(time) : withNextClick()),
          create('p:to', {}, [create('p:strVal', { val: 'hidden' })]),
        ]);
  setChild(time, create('p:subTnLst', {}, [change]));
}

const behavior = (target: LosslessNode, name: string, time: LosslessNode) =>
  create('p:cBhvr', { override: 'childStyle' }, [
    time,
    create('p:tgtEl', {}, [cloneTree(target)]),
    create('p:attrNameLst', {}, [create('p:attrName', {}, [name])]),
  ]);

const instant = { dur: 1, fill: 'hold', display: 0 };

const withNextClick = () => create('p:cTn', { ...instant, masterRel: 'nextClick', afterEffect: 1 });

/**
 * The end that is waited for is named by the effect's id. Whoever numbers time nodes anew or
 * copies an effect has to carry this `val` along, or the shape goes at the end of another effect.
 */
const atEndOf = (time: LosslessNode) =>
  create('p:cTn', { ...instant, masterRel: 'sameClick', afterEffect: 1 }, [
    create('p:stCondLst', {}, [
      create('p:cond', { evt: 'end', delay: 0 }, [create('p:tn', { val: attribute(time, 'id') ?? 0 })]),
    ]),
  ]);
