// What shapes do that are stressed, as it is stored: by the numbers that files give these effects.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { makeColorElement } from '#drawing/write/color.ts';

/** Stands for the shape until the markup is put together. */
export const target = '<p:tgtEl><p:spTgt spid="@"/></p:tgtEl>';

export const names = (...all: readonly string[]): string =>
  `<p:attrNameLst>${all.map(name => `<p:attrName>${name}</p:attrName>`).join('')}</p:attrNameLst>`;

const behavior = (ms: number, ...attributes: readonly string[]) =>
  `<p:cBhvr><p:cTn id="0" dur="${ms}" fill="hold"/>${target}${attributes.length > 0 ? names(...attributes) : ''}</p:cBhvr>`;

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

const pulse = (ms: number) =>
  `<p:animEffect transition="out" filter="fade"><p:cBhvr><p:cTn id="0" dur="${ms}" tmFilter="0, 0; .2, .5; .8, .5; 1, 0"/>${target}</p:cBhvr></p:animEffect><p:animScale><p:cBhvr><p:cTn id="0" dur="${Math.round(ms / 2)}" autoRev="1" fill="hold"/>${target}</p:cBhvr><p:by x="105000" y="105000"/></p:animScale>`;

const colored =
  (name: string, style = '') =>
  (ms: number) =>
    `<p:animClr clrSpc="rgb" dir="cw"><p:cBhvr${style}><p:cTn id="0" dur="${ms}" fill="hold"/>${target}${names(name)}</p:cBhvr><p:to><a:schemeClr val="accent2"/></p:to></p:animClr>`;

const switchedOn = (ms: number, name: string, value: string) =>
  `<p:set>${behavior(ms, name)}<p:to><p:strVal val="${value}"/></p:to></p:set>`;

const clear = () =>
  `<p:set><p:cBhvr rctx="PPT"><p:cTn id="0" dur="indefinite"/>${target}${names('style.opacity')}</p:cBhvr><p:to><p:strVal val="0.5"/></p:to></p:set><p:animEffect filter="image" prLst="opacity: 0.5"><p:cBhvr rctx="IE"><p:cTn id="0" dur="indefinite"/>${target}</p:cBhvr></p:animEffect>`;

export const emphases: Readonly<Record<number, (ms: number) => string>> = {
  1: ms =>
    colored('fillcolor')(ms) + switchedOn(ms, 'fill.type', 'solid') + switchedOn(ms, 'fill.on', 'true'),
  3: colored('style.color', ' override="childStyle"'),
  6: ms => `<p:animScale>${behavior(ms)}<p:by x="150000" y="150000"/></p:animScale>`,
  7: ms => colored('stroke.color')(ms) + switchedOn(ms, 'stroke.on', 'true'),
  8: ms => `<p:animRot by="21600000">${behavior(ms, 'r')}</p:animRot>`,
  9: clear,
  26: pulse,
  32: teeter,
};

/** To which color an effect leads. */
export function setEffectColor(effect: LosslessNode, color: string): void {
  const ends = walk(effect, 'animClr').flatMap(each => first(each, 'to') ?? []);
  if (ends.length === 0) throw new Error('This effect changes no color');
  for (const end of ends) end.children = [makeColorElement(color)];
}

/** How much of the shape is left, from 0 to 1, when an effect makes it clearer. */
export function setEffectOpacity(effect: LosslessNode, opacity: number): void {
  const value = [...walk(effect, 'set'), ...walk(effect, 'animEffect')].flatMap(each => {
    const isOpacity = walk(each, 'attrName').some(name => name.children.includes('style.opacity'));
    if (localName(each) === 'set') return isOpacity ? walk(each, 'strVal') : [];
    return attribute(each, 'filter') === 'image' ? [each] : [];
  });
  if (value.length === 0) throw new Error('This effect doesn’t make its shape clearer');
  for (const each of value) {
    if (localName(each) === 'strVal') setAttribute(each, 'val', String(opacity));
    else setAttribute(each, 'prLst', `opacity: ${opacity}`);
  }
}
