// What the effects consist of as they are stored: small changes of a shape's looks over time.
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import { emphases, names, target } from './emphases.ts';

/** Which effect it is, by the numbers that files give it. */
export type Preset = Pick<AnimationEffect, 'presetClass' | 'presetId' | 'presetSubtype'>;

/**
 * What each builder below gets: the length in milliseconds, the form or direction as a number, and
 * whether the shape leaves.
 */
interface Setting {
  readonly ms: number;
  readonly subtype: number;
  readonly isExit: boolean;
}

/**
 * A leaving shape has to stay visible while its effect runs, so it is hidden in the last
 * millisecond: at 500 ms the delay is 499. A length of 0 is held at a delay of 0. A coming shape
 * is shown at once.
 */
const appears = (ms: number, isExit: boolean) =>
  `<p:set><p:cBhvr><p:cTn id="0" dur="1" fill="hold"><p:stCondLst><p:cond delay="${isExit ? Math.max(0, ms - 1) : 0}"/></p:stCondLst></p:cTn>${target}${names('style.visibility')}</p:cBhvr><p:to><p:strVal val="${isExit ? 'hidden' : 'visible'}"/></p:to></p:set>`;

/**
 * The filter's name is the same both ways; only the transition tells whether it uncovers the shape
 * or covers it.
 */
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
  // Only digits and dots count as a number here. 0.5 is written as a float, while a formula such
  // as #ppt_x, or a number with a sign, is written as a string.
  const value = (text: string) =>
    /^[\d.]+$/.test(text) ? `<p:fltVal val="${text}"/>` : `<p:strVal val="${text}"/>`;
  // Callers name the value away from the shape's place and the one at it, and this swap gives them
  // their order in time. That is why one builder serves both ways.
  const [from, to] = isExit ? [there, away] : [away, there];
  // Moments run from 0 to 100000, whatever the length in milliseconds.
  const point = (time: number, text: string) => `<p:tav tm="${time}"><p:val>${value(text)}</p:val></p:tav>`;
  return `<p:anim calcmode="lin" valueType="num"><p:cBhvr${additive}><p:cTn id="0" dur="${ms}" fill="hold"/>${target}${names(name)}</p:cBhvr><p:tavLst>${point(0, from)}${point(100000, to)}</p:tavLst></p:anim>`;
}

const sides: Readonly<Record<number, string>> = { 1: 'up', 2: 'right', 4: 'down', 8: 'left' };

/**
 * Reads the subtype as bits, so sides combine: 9 is 8 and 1, from the left and the top at once.
 * Left wins over right and top over bottom. Half the shape's size is added beyond the edge because
 * its position is that of its middle. An axis without a bit goes from its own place to its own
 * place.
 */
const flown = (setting: Setting): string => {
  const { subtype } = setting;
  const x = subtype & 8 ? '0-#ppt_w/2' : subtype & 2 ? '1+#ppt_w/2' : '#ppt_x';
  const y = subtype & 1 ? '0-#ppt_h/2' : subtype & 4 ? '1+#ppt_h/2' : '#ppt_y';
  const base = setting.isExit ? '' : ' additive="base"';
  return changed('ppt_x', x, setting, base) + changed('ppt_y', y, setting, base);
};

/**
 * Takes the height first and gives back a builder, so the table can hold one for each direction.
 * The x change leads from the shape's own place to the same place.
 */
const floated = (from: string) => (setting: Setting) =>
  filtered('fade', setting) + changed('ppt_x', '#ppt_x', setting) + changed('ppt_y', from, setting);

/**
 * Both sizes start from 0 on the way in and end there on the way out.
 */
const grown = (setting: Setting) => changed('ppt_w', '0', setting) + changed('ppt_h', '0', setting);

/** Lies the effect's stripes across, or stands them up. */
const across = (subtype: number) => subtype !== 5;
/**
 * Used for the barn filter alone; a subtype that isn't listed falls back to outVertical there.
 */
const halves: Readonly<Record<number, string>> = {
  21: 'inVertical',
  26: 'inHorizontal',
  37: 'outVertical',
  42: 'outHorizontal',
};
const inOrOut = (subtype: number) => (subtype === 16 ? 'in' : 'out');

/** Shapes then come out of the middle of the slide, and not of their own. */
const isFromMiddle = (subtype: number): boolean => (subtype & 512) !== 0;
/**
 * Only the far end is the slide's middle: a coming shape starts at 0.5, 0.5 and ends where it
 * stands.
 */
const centered = (setting: Setting) => changed('ppt_x', '0.5', setting) + changed('ppt_y', '0.5', setting);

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
  // The subtype is the number in the wheel's filter, and 0 becomes 1.
  21: setting => filtered(`wheel(${setting.subtype || 1})`, setting),
  22: setting => filtered(`wipe(${sides[setting.subtype] ?? 'down'})`, setting),
  23: grown,
  42: floated('#ppt_y+.1'),
  47: floated('#ppt_y-.1'),
  // The bit for the slide's middle adds two position changes to the growing and fading: 528 is 512
  // and 16, so it has them, while 16 alone does not.
  53: setting =>
    grown(setting) + filtered('fade', setting) + (isFromMiddle(setting.subtype) ? centered(setting) : ''),
};

/** Others that bring a shape or take it away; they look as their markup says. */
const turned: Readonly<Record<number, (setting: Setting) => string>> = {
  26: bounced,
  // The empty fourth argument is there to reach the fifth: the turn ends at 0 and not at the
  // shape's own value, which would be the default.
  31: setting =>
    grown(setting) + changed('style.rotation', '90', setting, '', '0') + filtered('fade', setting),
  // The arrow function matters, as swung is a constant set further down: it is looked up when the
  // effect is built, not when this table is. A function declaration such as bounced can be named
  // directly.
  45: setting => filtered('fade', setting) + swung(setting),
};

/** Falls from aside and springs back lower each time; it is pressed flat where it lands. */
function bounced({ ms, isExit }: Setting): string {
  // Everything in the bounce is placed in shares of its length, so the parts keep their order at
  // any speed.
  const at = (share: number) => Math.round(share * ms);
  // Short parts could round to nothing: 0.013 of 20 ms gives 0, which is raised to 1.
  const time = (from: number, share: number, more = '') =>
    `<p:cTn id="0" dur="${Math.max(1, at(share))}"${more}><p:stCondLst><p:cond delay="${at(from)}"/></p:stCondLst></p:cTn>${target}`;
  const value = (text: string) =>
    /^[\d.]+$/.test(text) ? `<p:fltVal val="${text}"/>` : `<p:strVal val="${text}"/>`;
  // The formula stands on the first moment only, and its $ takes the values between from and to.
  const number = (name: string, timing: string, from: string, to: string, formula = '') =>
    `<p:anim calcmode="lin" valueType="num"><p:cBhvr>${timing}${names(name)}</p:cBhvr><p:tavLst><p:tav tm="0"${formula && ` fmla="${formula}"`}><p:val>${value(from)}</p:val></p:tav><p:tav tm="100000"><p:val>${value(to)}</p:val></p:tav></p:tavLst></p:anim>`;
  // Each pair gives a share of the time and how far the change has come by then. Sideways is ahead
  // early, with 0.36 done at 0.14.
  const sideways = ' tmFilter="0,0; 0.14,0.36; 0.43,0.73; 0.71,0.91; 1.0,1.0"';
  // Slow first, then fast: at half the time only 0.2 is done.
  const falling = ' tmFilter="0.0,0.0; 0.25,0.07; 0.50,0.2; 0.75,0.467; 1.0,1.0"';
  // Fast at both ends and slow around the half, where the sine of a jump is at its top.
  const springing =
    ' tmFilter="0, 0; 0.125,0.2665; 0.25,0.4; 0.375,0.465; 0.5,0.5;  0.625,0.535; 0.75,0.6; 0.875,0.7335; 1,1"';
  // Start, length and divisor of each jump. The divisor triples, so the tops lie 1/9, 1/27 and
  // 1/81 above the shape's place.
  const jumps = [
    [0.332, 0.332, 9],
    [0.662, 0.166, 27],
    [0.828, 0.082, 81],
  ] as const;
  // Two scalings in a row: down to the given height within 0.013, then back to full within 0.083.
  // At 1000 ms, a start of 0.325 presses from 325 for 13 ms and recovers from 338 for 83 ms.
  const flattened = (from: number, high: number) =>
    [
      [from, 0.013, high, ''],
      [from + 0.013, 0.083, 100000, ' decel="50000"'],
    ]
      .map(
        ([start, share, y, more]) =>
          `<p:animScale><p:cBhvr>${time(start as number, share as number, more as string)}</p:cBhvr><p:to x="100000" y="${y}"/></p:animScale>`,
      )
      .join('');
  // Leaving takes one small hop of 1/9, then a fall by a whole slide height, while the shape
  // drifts 0.25 to the right.
  if (isExit)
    return (
      number('ppt_x', time(0, 0.911, sideways), '#ppt_x', '#ppt_x+0.25') +
      number('ppt_y', time(0, 0.332, springing), '0', '1', '#ppt_y-sin(pi*$)/9') +
      number('ppt_y', time(0.332, 0.668, falling), '0', '1', '#ppt_y+$') +
      flattened(0.32, 80000)
    );
  // The first fall runs $ from 0.5 to 1, so the sine goes from 1 to 0 and the shape drops from 1/3
  // above its place. Each pressing begins shortly before a fall or jump ends, and the last one
  // ends at 1.0, since 0.904, 0.013 and 0.083 add up to it.
  return (
    `<p:animEffect transition="in" filter="wipe(down)"><p:cBhvr>${time(0, 0.29)}</p:cBhvr></p:animEffect>` +
    number('ppt_x', time(0, 0.911, sideways), '#ppt_x-0.25', '#ppt_x') +
    number('ppt_y', time(0, 0.332, falling), '0.5', '1', '#ppt_y-sin(pi*$)/3') +
    jumps
      .map(([from, share, part]) =>
        number('ppt_y', time(from, share, springing), '0', '1', `#ppt_y-sin(pi*$)/${part}`),
      )
      .join('') +
    flattened(0.325, 60000) +
    flattened(0.656, 80000) +
    flattened(0.821, 90000) +
    flattened(0.904, 95000)
  );
}

/** As wide as a door that swings, until it stands. */
const swung = ({ ms, isExit }: Setting) => {
  // At $ = 1 the sine of 2.5 pi is 1, the full width; at 0, 0.4 and 0.8 it is 0, the door seen
  // from its edge. Leaving runs the same way backwards.
  const [from, to] = isExit ? [1, 0] : [0, 1];
  return `<p:anim calcmode="lin" valueType="num"><p:cBhvr><p:cTn id="0" dur="${ms}" fill="hold"/>${target}${names('ppt_w')}</p:cBhvr><p:tavLst><p:tav tm="0" fmla="#ppt_w*sin(2.5*pi*$)"><p:val><p:fltVal val="${from}"/></p:val></p:tav><p:tav tm="100000"><p:val><p:fltVal val="${to}"/></p:val></p:tav></p:tavLst></p:anim>`;
};

/** Ways in shares of the slide, by the numbers of their forms and directions. */
const paths: Readonly<Record<number, string>> = {
  1: 'M 0 0 C 0.069 0 0.125 0.056 0.125 0.125 C 0.125 0.194 0.069 0.25 0 0.25 C -0.069 0.25 -0.125 0.194 -0.125 0.125 C -0.125 0.056 -0.069 0 0 0 Z',
  3: 'M 0 0 L 0.125 0.125 L 0 0.25 L -0.125 0.125 L 0 0 Z',
  7: 'M 0 0 L 0.25 0 L 0.25 0.25 L 0 0.25 L 0 0 Z',
  24: 'M 0 0 C 0.1 0 0.19 0 0.19 -0.083 C 0.19 -0.15 0.06 -0.15 0.06 -0.083 C 0.06 0 0.15 0 0.25 0 E',
  26: 'M 0 0 C 0.05 -0.083 0.125 -0.083 0.125 0 C 0.125 0.083 0.05 0.083 0 0 C -0.05 -0.083 -0.125 -0.083 -0.125 0 C -0.125 0.083 -0.05 0.083 0 0 Z',
  35: 'M 0 0 L -0.25 0 E',
  36: 'M 0 0 L 0 0.125 C 0 0.181 0.069 0.25 0.125 0.25 L 0.25 0.25 E',
  37: 'M 0 0 C 0.069 0.125 0.181 0.125 0.25 0 E',
  42: 'M 0 0 L 0 0.25 E',
  43: 'M 0 0 L 0.125 0 C 0.181 0 0.25 -0.069 0.25 -0.125 L 0.25 -0.25 E',
  44: 'M 0 0 C 0.069 -0.125 0.181 -0.125 0.25 0 E',
  49: 'M 0 0 L 0.25 0.25 E',
  50: 'M 0 0 L 0.125 0 C 0.181 0 0.25 0.069 0.25 0.125 L 0.25 0.25 E',
  56: 'M 0 0 L 0.25 -0.25 E',
  57: 'M 0 0 L 0 -0.125 C 0 -0.181 0.069 -0.25 0.125 -0.25 L 0.25 -0.25 E',
  63: 'M 0 0 L 0.25 0 E',
  64: 'M 0 0 L 0 -0.25 E',
};

/**
 * The path goes into the attribute as it is given. One motion drives both coordinates, so both
 * names are listed.
 */
const moved = (path: string, ms: number) =>
  `<p:animMotion origin="layout" path="${path}" pathEditMode="relative" ptsTypes=""><p:cBhvr><p:cTn id="0" dur="${ms}" fill="hold"/>${target}${names('ppt_x', 'ppt_y')}</p:cBhvr></p:animMotion>`;

/** Whether the program knows how the effect looks; others look as their files say. */
export const isKnownPreset = ({ presetClass, presetId, presetSubtype }: Preset): boolean =>
  presetClass === 'entr' || presetClass === 'exit'
    ? presetId in comings && !(presetId === 53 && isFromMiddle(presetSubtype))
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
    // A way of one's own wins over the listed one, so its number need not be in the table. With
    // neither, the result is undefined.
    const way = path ?? paths[presetId];
    if (presetClass === 'path') return way && moved(way, ms);
    const isComing = presetClass === 'entr' || presetClass === 'exit';
    // Numbers are looked for in both tables, though isKnownPreset counts only those of the first.
    // Other classes find nothing here and end as undefined.
    const coming = isComing ? (comings[presetId] ?? turned[presetId]) : undefined;
    const isExit = presetClass === 'exit';
    const own = coming?.({ ms, subtype, isExit });
    if (own === undefined) return undefined;
    // A coming shape is made visible before its effect; a leaving one is hidden after it.
    return isExit ? own + appears(ms, true) : appears(ms, false) + own;
  };
  // The id is given through a function because a plain replacement string would have its $ signs
  // interpreted.
  return markup()?.replaceAll('spid="@"', () => `spid="${shapeId}"`);
}
