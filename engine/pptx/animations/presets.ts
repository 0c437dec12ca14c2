// What the effects consist of as they are stored: small changes of a shape's looks over time.
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import { emphases, names, target } from './emphases.ts';

/** Which effect it is, by the numbers that files give it. */
export type Preset = Pick<AnimationEffect, 'presetClass' | 'presetId' | 'presetSubtype'>;

interface Setting {
  readonly ms: number;
  readonly subtype: number;
  readonly isExit: boolean;
}

const appears = (ms: number, isExit: boolean) =>
  `<p:set><p:cBhvr><p:cTn id="0" dur="1" fill="hold"><p:stCondLst><p:cond delay="${isExit ? Math.max(0, ms - 1) : 0}"/></p:stCondLst></p:cTn>${target}${names('style.visibility')}</p:cBhvr><p:to><p:strVal val="${isExit ? 'hidden' : 'visible'}"/></p:to></p:set>`;

const filtered = (filter: string, { ms, isExit }: Setting) =>
  `<p:animEffect transition="${isExit ? 'out' : 'in'}" filter="${filter}"><p:cBhvr><p:cTn id="0" dur="${ms}"/>${target}</p:cBhvr></p:animEffect>`;

/** A number of the shape goes from one value to another; on the way out, from the second to the first. */
function changed(
  name: string,
  away: string,
  { ms, isExit }: Setting,
  additive = '',
  there = `#${name}`,
): string {
  const value = (text: string) =>
    /^\d+$/.test(text) ? `<p:fltVal val="${text}"/>` : `<p:strVal val="${text}"/>`;
  const [from, to] = isExit ? [there, away] : [away, there];
  const point = (time: number, text: string) => `<p:tav tm="${time}"><p:val>${value(text)}</p:val></p:tav>`;
  return `<p:anim calcmode="lin" valueType="num"><p:cBhvr${additive}><p:cTn id="0" dur="${ms}" fill="hold"/>${target}${names(name)}</p:cBhvr><p:tavLst>${point(0, from)}${point(100000, to)}</p:tavLst></p:anim>`;
}

const sides: Readonly<Record<number, string>> = { 1: 'up', 2: 'right', 4: 'down', 8: 'left' };

const flown = (setting: Setting): string => {
  const { subtype } = setting;
  const x = subtype & 8 ? '0-#ppt_w/2' : subtype & 2 ? '1+#ppt_w/2' : '#ppt_x';
  const y = subtype & 1 ? '0-#ppt_h/2' : subtype & 4 ? '1+#ppt_h/2' : '#ppt_y';
  const base = setting.isExit ? '' : ' additive="base"';
  return changed('ppt_x', x, setting, base) + changed('ppt_y', y, setting, base);
};

const floated = (from: string) => (setting: Setting) =>
  filtered('fade', setting) + changed('ppt_x', '#ppt_x', setting) + changed('ppt_y', from, setting);

const grown = (setting: Setting) => changed('ppt_w', '0', setting) + changed('ppt_h', '0', setting);

/** Lies the effect's stripes across, or stands them up. */
const across = (subtype: number) => subtype !== 5;
const halves: Readonly<Record<number, string>> = {
  21: 'inVertical',
  26: 'inHorizontal',
  37: 'outVertical',
  42: 'outHorizontal',
};
const inOrOut = (subtype: number) => (subtype === 16 ? 'in' : 'out');

/** What brings a shape or takes it away, by its number. */
const comings: Readonly<Record<number, (setting: Setting) => string>> = {
  1: () => '',
  2: flown,
  3: setting => filtered(`blinds(${across(setting.subtype) ? 'horizontal' : 'vertical'})`, setting),
  4: setting => filtered(`box(${inOrOut(setting.subtype)})`, setting),
  5: setting => filtered(`checkerboard(${across(setting.subtype) ? 'across' : 'down'})`, setting),
  6: setting => filtered(`circle(${inOrOut(setting.subtype)})`, setting),
  8: setting => filtered(`diamond(${inOrOut(setting.subtype)})`, setting),
  9: setting => filtered('dissolve', setting),
  10: setting => filtered('fade', setting),
  13: setting => filtered(`plus(${inOrOut(setting.subtype)})`, setting),
  14: setting => filtered(`randombar(${across(setting.subtype) ? 'horizontal' : 'vertical'})`, setting),
  16: setting => filtered(`barn(${halves[setting.subtype] ?? 'outVertical'})`, setting),
  20: setting => filtered('wedge', setting),
  21: setting => filtered(`wheel(${setting.subtype || 1})`, setting),
  22: setting => filtered(`wipe(${sides[setting.subtype] ?? 'down'})`, setting),
  23: grown,
  42: floated('#ppt_y+.1'),
  47: floated('#ppt_y-.1'),
  53: setting => grown(setting) + filtered('fade', setting),
};

/** Others that bring a shape or take it away; they look as their markup says. */
const turned: Readonly<Record<number, (setting: Setting) => string>> = {
  31: setting =>
    grown(setting) + changed('style.rotation', '90', setting, '', '0') + filtered('fade', setting),
  45: setting => filtered('fade', setting) + swung(setting),
};

/** As wide as a door that swings, until it stands. */
const swung = ({ ms, isExit }: Setting) => {
  const [from, to] = isExit ? [1, 0] : [0, 1];
  return `<p:anim calcmode="lin" valueType="num"><p:cBhvr><p:cTn id="0" dur="${ms}" fill="hold"/>${target}${names('ppt_w')}</p:cBhvr><p:tavLst><p:tav tm="0" fmla="#ppt_w*sin(2.5*pi*$)"><p:val><p:fltVal val="${from}"/></p:val></p:tav><p:tav tm="100000"><p:val><p:fltVal val="${to}"/></p:val></p:tav></p:tavLst></p:anim>`;
};

/** Ways in shares of the slide, by the numbers of their forms and directions. */
const paths: Readonly<Record<number, string>> = {
  1: 'M 0 0 C 0.069 0 0.125 0.056 0.125 0.125 C 0.125 0.194 0.069 0.25 0 0.25 C -0.069 0.25 -0.125 0.194 -0.125 0.125 C -0.125 0.056 -0.069 0 0 0 Z',
  3: 'M 0 0 L 0.125 0.125 L 0 0.25 L -0.125 0.125 L 0 0 Z',
  7: 'M 0 0 L 0.25 0 L 0.25 0.25 L 0 0.25 L 0 0 Z',
  35: 'M 0 0 L -0.25 0 E',
  37: 'M 0 0 C 0.069 0.125 0.181 0.125 0.25 0 E',
  42: 'M 0 0 L 0 0.25 E',
  44: 'M 0 0 C 0.069 -0.125 0.181 -0.125 0.25 0 E',
  49: 'M 0 0 L 0.25 0.25 E',
  56: 'M 0 0 L 0.25 -0.25 E',
  63: 'M 0 0 L 0.25 0 E',
  64: 'M 0 0 L 0 -0.25 E',
};

const moved = (path: string, ms: number) =>
  `<p:animMotion origin="layout" path="${path}" pathEditMode="relative" ptsTypes=""><p:cBhvr><p:cTn id="0" dur="${ms}" fill="hold"/>${target}${names('ppt_x', 'ppt_y')}</p:cBhvr></p:animMotion>`;

/** Whether the program knows how the effect looks; others look as their files say. */
export const isKnownPreset = ({ presetClass, presetId }: Preset): boolean =>
  presetClass === 'entr' || presetClass === 'exit'
    ? presetId in comings
    : presetClass === 'emph'
      ? presetId === 6 || presetId === 8
      : true;

/** The behaviors of a new effect; nothing for one that can't be made. `path` is a way of somebody's own. */
export function presetBehaviors(
  preset: Preset,
  shapeId: string,
  ms: number,
  path?: string,
): string | undefined {
  const { presetClass, presetId, presetSubtype: subtype } = preset;
  const markup = () => {
    if (presetClass === 'emph') return emphases[presetId]?.(ms);
    const way = path ?? paths[presetId];
    if (presetClass === 'path') return way && moved(way, ms);
    const isComing = presetClass === 'entr' || presetClass === 'exit';
    const coming = isComing ? (comings[presetId] ?? turned[presetId]) : undefined;
    const isExit = presetClass === 'exit';
    const own = coming?.({ ms, subtype, isExit });
    if (own === undefined) return undefined;
    return isExit ? own + appears(ms, true) : appears(ms, false) + own;
  };
  return markup()?.replaceAll('spid="@"', () => `spid="${shapeId}"`);
}
