// What shapes do that are stressed, as it is stored: by the numbers that files give these effects.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { makeColorElement } from '#drawing/write/color.ts';

/** Stands for the shape until the markup is put together. */
export const target = '<p:tgtEl><p:spTgt spid="@"/></p:tgtEl>';

/**
 * The names keep the order in which they are given; a motion needs both of its own in one list, as
 * `wave` does with `ppt_x` and `ppt_y`.
 */
export const names = (...all: readonly string[]): string =>
  `<p:attrNameLst>${all.map(name => `<p:attrName>${name}</p:attrName>`).join('')}</p:attrNameLst>`;

/**
 * `fill="hold"` keeps the end value once the time is over. Without attributes the list is left out
 * altogether instead of standing empty, as for the scaling of effect 6.
 */
const behavior = (ms: number, ...attributes: readonly string[]) =>
  `<p:cBhvr><p:cTn id="0" dur="${ms}" fill="hold"/>${target}${attributes.length > 0 ? names(...attributes) : ''}</p:cBhvr>`;

/**
 * The delay counts from the start of the effect, so the steps of `teeter` and `wave` can follow
 * each other. A step lasts at least 1 ms: for a `teeter` of 4 ms the first one would take 0.4 and
 * be rounded to 0.
 */
const from = (ms: number, dur: number, more = 'fill="hold"') =>
  `<p:cTn id="0" dur="${Math.max(1, Math.round(dur))}" ${more}><p:stCondLst><p:cond delay="${Math.round(ms)}"/></p:stCondLst></p:cTn>`;

/** To and fro: a sixtieth part of a turn, then twice as far back. */
const teeter = (ms: number) =>
  [120000, -240000, 240000, -240000, 120000]
    .map(
      (by, index) =>
        `<p:animRot by="${by}"><p:cBhvr>${from((index * ms) / 5, index === 0 ? ms / 10 : ms / 5)}${target}${names('r')}</p:cBhvr></p:animRot>`,
    )
    .join('');

/**
 * The scaling takes half the time and `autoRev` plays it backwards in the other half: of 500 ms,
 * 250 go up to 105 percent and 250 back.
 */
const pulse = (ms: number) =>
  `<p:animEffect transition="out" filter="fade"><p:cBhvr><p:cTn id="0" dur="${ms}" tmFilter="0, 0; .2, .5; .8, .5; 1, 0"/>${target}</p:cBhvr></p:animEffect><p:animScale><p:cBhvr><p:cTn id="0" dur="${Math.round(ms / 2)}" autoRev="1" fill="hold"/>${target}</p:cBhvr><p:by x="105000" y="105000"/></p:animScale>`;

/**
 * `style` goes right behind the tag's name, so it must begin with a space. The `accent2` inside
 * `p:to` is only a start; `setEffectColor` puts another color in its place.
 */
const colored =
  (name: string, style = '') =>
  (ms: number) =>
    `<p:animClr clrSpc="rgb" dir="cw"><p:cBhvr${style}><p:cTn id="0" dur="${ms}" fill="hold"/>${target}${names(name)}</p:cBhvr><p:to><a:schemeClr val="accent2"/></p:to></p:animClr>`;

const switchedOn = (ms: number, name: string, value: string) =>
  `<p:set>${behavior(ms, name)}<p:to><p:strVal val="${value}"/></p:to></p:set>`;

/**
 * The opacity stands here twice, as a value of `style.opacity` and in the `prLst` of an image
 * filter. `setEffectOpacity` finds the two by just these marks and keeps them equal.
 */
const clear = () =>
  `<p:set><p:cBhvr rctx="PPT"><p:cTn id="0" dur="indefinite"/>${target}${names('style.opacity')}</p:cBhvr><p:to><p:strVal val="0.5"/></p:to></p:set><p:animEffect filter="image" prLst="opacity: 0.5"><p:cBhvr rctx="IE"><p:cTn id="0" dur="indefinite"/>${target}</p:cBhvr></p:animEffect>`;

/** What a shape is painted with, its text included; each part of it goes the same way. */
const paints = ['style.color', 'fillcolor', 'stroke.color'];

/**
 * These colors change by an amount and lead to none, so they have a `p:by` and no `p:to`;
 * `setEffectColor` therefore throws for them.
 */
const shaded = (hue: number, saturation: number, light: number) => (ms: number) =>
  paints
    .map(
      (name, index) =>
        `<p:animClr clrSpc="hsl" dir="cw"><p:cBhvr${index === 0 ? ' override="childStyle"' : ''}><p:cTn id="0" dur="${ms}" fill="hold"/>${target}${names(name)}</p:cBhvr><p:by><p:hsl h="${hue}" s="${saturation}" l="${light}"/></p:by></p:animClr>`,
    )
    .join('') + switchedOn(ms, 'fill.type', 'solid');

/**
 * A new fill color shows only where the fill is solid and turned on, so both are set along with
 * it.
 */
const solidFill = (ms: number) => switchedOn(ms, 'fill.type', 'solid') + switchedOn(ms, 'fill.on', 'true');

const textColored = colored('style.color', ' override="childStyle"');

/** Lights up in another color and goes back. */
const colorPulse = (ms: number) => {
  // Half the time goes there and `autoRev` takes the other half back; `fill="remove"` then lets go
  // of the value, so that nothing of the pulse stays.
  const there = (attributes: string, inside: string) =>
    `<p:cBhvr${attributes}><p:cTn id="0" dur="${Math.round(ms / 2)}" autoRev="1" fill="remove"/>${target}${names(inside)}</p:cBhvr>`;
  const lit = (attributes: string, name: string) =>
    `<p:animClr clrSpc="rgb" dir="cw">${there(attributes, name)}<p:to><a:schemeClr val="bg1"/></p:to></p:animClr>`;
  // Built on `there` like the colors, so the fill's own type and state come back together with its
  // color.
  const set = (name: string, value: string) =>
    `<p:set>${there('', name)}<p:to><p:strVal val="${value}"/></p:to></p:set>`;
  return (
    lit(' override="childStyle"', 'style.color') +
    lit('', 'fillcolor') +
    set('fill.type', 'solid') +
    set('fill.on', 'true')
  );
};

/**
 * A weight or an underline has no steps between, so it is set at once and held, and `ms` is only
 * how long the setting counts as running.
 */
const lettered = (name: string, value: string) => (ms: number) =>
  `<p:set><p:cBhvr override="childStyle"><p:cTn id="0" dur="${ms}" fill="hold"/>${target}${names(name)}</p:cBhvr><p:to><p:strVal val="${value}"/></p:to></p:set>`;

/**
 * `discrete` makes the weight jump from one point to the next, since nothing lies between bold and
 * normal.
 */
const boldFlash = (ms: number) => {
  const point = (time: number, weight: string) =>
    `<p:tav tm="${time}"><p:val><p:strVal val="${weight}"/></p:val></p:tav>`;
  // Times are in 1000ths of a percent: of 1000 ms the text is bold for 500, normal for 100, bold
  // for 400, and ends normal.
  const weights = point(0, 'bold') + point(50000, 'normal') + point(60000, 'bold') + point(100000, 'normal');
  return `<p:anim calcmode="discrete" valueType="str"><p:cBhvr override="childStyle"><p:cTn id="0" dur="${ms}" fill="hold"/>${target}${names('style.fontWeight')}</p:cBhvr><p:tavLst>${weights}</p:tavLst></p:anim>`;
};

/** Letters rise and sway, each a little later than the one before. */
const wave = (ms: number) =>
  `<p:animMotion origin="layout" path="M 0.0 0.0 L 0.0 -0.07213" pathEditMode="relative" ptsTypes=""><p:cBhvr><p:cTn id="0" dur="${Math.round(ms / 2)}" accel="50000" decel="50000" autoRev="1" fill="hold"><p:stCondLst><p:cond delay="0"/></p:stCondLst></p:cTn>${target}${names('ppt_x', 'ppt_y')}</p:cBhvr></p:animMotion>` +
  [1500000, -1500000, -1500000, 1500000]
    .map(
      (by, index) =>
        `<p:animRot by="${by}"><p:cBhvr>${from((index * ms) / 4, ms / 4)}${target}${names('r')}</p:cBhvr></p:animRot>`,
    )
    .join('');

/** Effects that are about letters alone, with the share of their time by which each comes later than the one before. */
export const letterShares: Readonly<Record<number, number>> = { 10: 0, 15: 0.1, 16: 0.04, 18: 0.04, 34: 0.1 };

/**
 * The keys are the same numbers that the gallery lists under `emph`. Each function takes the
 * duration in milliseconds and gives markup in which `@` still stands for the shape.
 */
export const emphases: Readonly<Record<number, (ms: number) => string>> = {
  1: ms => colored('fillcolor')(ms) + solidFill(ms),
  3: textColored,
  6: ms => `<p:animScale>${behavior(ms)}<p:by x="150000" y="150000"/></p:animScale>`,
  // An outline that is switched off would show nothing of its new color.
  7: ms => colored('stroke.color')(ms) + switchedOn(ms, 'stroke.on', 'true'),
  // One full turn, 360 times 60000.
  8: ms => `<p:animRot by="21600000">${behavior(ms, 'r')}</p:animRot>`,
  9: clear,
  10: boldFlash,
  15: lettered('style.fontWeight', 'bold'),
  16: ms => textColored(ms) + colored('fillcolor')(ms) + switchedOn(ms, 'fill.type', 'solid'),
  18: lettered('style.textDecorationUnderline', 'true'),
  19: ms => textColored(ms) + colored('fillcolor')(ms) + solidFill(ms),
  21: shaded(7200000, 0, 0),
  24: shaded(0, -12549, -25098),
  25: shaded(0, -70588, 0),
  26: pulse,
  27: colorPulse,
  30: shaded(0, 12549, 25098),
  32: teeter,
  34: wave,
};

/** To which color an effect leads. */
export function setEffectColor(effect: LosslessNode, color: string): void {
  // An `animClr` without a `to` gives an empty list here, so that only real ends are left. Effects
  // such as 19 have two, for text and fill, and both get the color.
  const ends = walk(effect, 'animClr').flatMap(each => first(each, 'to') ?? []);
  if (ends.length === 0) throw new Error('This effect changes no color');
  // Each end gets an element of its own, so that no node hangs in two places of the tree.
  for (const end of ends) end.children = [makeColorElement(color)];
}

/** How much of the shape is left, from 0 to 1, when an effect makes it clearer. */
export function setEffectOpacity(effect: LosslessNode, opacity: number): void {
  const value = [...walk(effect, 'set'), ...walk(effect, 'animEffect')].flatMap(each => {
    // The name has to be the exact text of the node; other settings, such as `fill.type`, are
    // passed over.
    const isOpacity = walk(each, 'attrName').some(name => name.children.includes('style.opacity'));
    if (localName(each) === 'set') return isOpacity ? walk(each, 'strVal') : [];
    // Only the image filter carries an opacity; the fade of `pulse` is an `animEffect` too and
    // must stay as it is.
    return attribute(each, 'filter') === 'image' ? [each] : [];
  });
  if (value.length === 0) throw new Error('This effect doesn’t make its shape clearer');
  // For 0.3 the `strVal` gets `0.3` and the filter `opacity: 0.3`.
  for (const each of value) {
    if (localName(each) === 'strVal') setAttribute(each, 'val', String(opacity));
    else setAttribute(each, 'prLst', `opacity: ${opacity}`);
  }
}
