// How far paragraphs stand from each other and from the sides, in Word documents and in drawings.
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';

/** Settings of the same paragraph: its own come first, then those that it takes from elsewhere. */
type Settings = readonly (LosslessNode | undefined)[];

const emuPerTwip = 635;

const stated = (settings: Settings, name: string) =>
  settings.map(each => attribute(each, name)).find(value => value !== undefined);

/** Several elements may each say a part of it. */
const statedIn = (settings: Settings, element: string, ...names: readonly string[]) => {
  const value = settings
    .flatMap(each => names.map(name => attribute(first(each, element), name)))
    .find(each => each !== undefined);
  return value === undefined || !Number.isFinite(Number(value)) ? undefined : Number(value);
};

export function wordIndents(settings: Settings): string {
  const [left, first] = ['marL', 'indent'].map(name => {
    const value = stated(settings, name);
    return value === undefined ? undefined : Math.round(Number(value) / emuPerTwip);
  });
  if (left === undefined && first === undefined) return '';
  const inner = (first ?? 0) < 0 ? ` w:hanging="${-first!}"` : ` w:firstLine="${first ?? 0}"`;
  return `<w:ind w:left="${left ?? 0}"${inner}/>`;
}

/** Attributes of a drawing's paragraph; the usual ones are in its units. */
export function drawingIndents(settings: Settings, usualLeft: number, usualFirst: number): string {
  const left = statedIn(settings, 'ind', 'left', 'start');
  const hanging = statedIn(settings, 'ind', 'hanging');
  const first = hanging === undefined ? statedIn(settings, 'ind', 'firstLine') : -hanging;
  const [marL, indent] = [
    left === undefined ? usualLeft : left * emuPerTwip,
    first === undefined ? usualFirst : first * emuPerTwip,
  ];
  return `${marL ? ` marL="${Math.max(0, marL)}"` : ''}${indent ? ` indent="${indent}"` : ''}`;
}

/** `size` is that of the letters, in hundredths of a point: gaps may be a part of a line. */
export function wordSpacing(settings: Settings, size: number): string {
  const measured = (name: string) => {
    const holder = settings.map(each => first(each, name)).find(Boolean);
    return {
      points: attribute(first(holder, 'spcPts'), 'val'),
      part: attribute(first(holder, 'spcPct'), 'val'),
    };
  };
  const [before, after] = ['spcBef', 'spcAft'].map(name => {
    const { points, part } = measured(name);
    const hundredths = points ? Number(points) : (Number.parseFloat(part ?? '0') / 100_000) * size * 1.2;
    return Math.round(hundredths / 5);
  });
  const { points, part } = measured('lnSpc');
  const line = points
    ? `w:line="${Math.round(Number(points) / 5)}" w:lineRule="exact"`
    : `w:line="${Math.round((Number.parseFloat(part ?? '100000') / 100_000) * 240)}" w:lineRule="auto"`;
  return `<w:spacing w:before="${before}" w:after="${after}" ${line}/>`;
}

export function drawingSpacing(settings: Settings): string {
  const line = statedIn(settings, 'spacing', 'line');
  const rule = settings.map(each => attribute(first(each, 'spacing'), 'lineRule')).find(Boolean) ?? 'auto';
  const height =
    rule === 'auto'
      ? `<a:spcPct val="${Math.round(((line ?? 240) / 240) * 100_000)}"/>`
      : `<a:spcPts val="${(line ?? 240) * 5}"/>`;
  // Items of a list stand together, however far they are from other text.
  const isClose = settings.some(each => first(each, 'contextualSpacing') !== undefined);
  const gap = (name: string, value: number | undefined) =>
    value && !isClose ? `<a:${name}><a:spcPts val="${value * 5}"/></a:${name}>` : '';
  return [
    line && line !== 240 ? `<a:lnSpc>${height}</a:lnSpc>` : '',
    gap('spcBef', statedIn(settings, 'spacing', 'before')),
    gap('spcAft', statedIn(settings, 'spacing', 'after')),
  ].join('');
}
