/*
 * Writes small slide timings as XML, reads them into effects and steps, and compares one line of
 * text that tells how a shape looks at a chosen moment. `shown` takes the whole way: the look that
 * `lookAt` finds for shape 4 goes to `repaintedDrawing` with one path and one text, and the result
 * is put into words. The first test looks half-way through an effect and after it, the second at
 * what stays when the effect is over.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseXmlText } from '#core/xml/parse.ts';
import { lookAt, stepsOf } from '#pages/slides/show/animations/animation-steps.ts';
import { readEffects } from '#pptx/animations/read-effects.ts';
import type { Primitive } from '#types/scene.ts';
import { repaintedDrawing } from './repaint.ts';

/**
 * The fill is half transparent, so that a lost alpha would show in each expected text.
 */
const path = {
  kind: 'path',
  ...{ x: 0, y: 0, width: 1, height: 1, commands: [] },
  ...{ fill: 'rgba(0,0,255,0.5)', stroke: '#000000' },
} as const;
/**
 * With a size of 1 the size after an effect is the multiple itself; `shown` names size and family
 * only where they differ from these.
 */
const letters = {
  kind: 'text',
  x: 0,
  y: 0,
  text: 'A',
  font: { family: 'A', size: 1, color: '#ffffff' },
} as const;
const place = { left: 0, top: 0, right: 1, bottom: 1 };

/**
 * It lasts 1000 ms, so a look at 500 ms is half-way.
 */
const behavior = (name: string) =>
  `<cBhvr><cTn dur="1000" fill="hold"/><tgtEl><spTgt spid="4"/></tgtEl><attrNameLst><attrName>${name}</attrName></attrNameLst></cBhvr>`;
const colored = (name: string, end: string) => `<animClr>${behavior(name)}${end}</animClr>`;
const set = (name: string, value: string) => `<set>${behavior(name)}<to><strVal val="${value}"/></to></set>`;
const red = '<to><srgbClr val="FF0000"/></to>';

/** The fill, the line and the letters of a shape with one effect on the first click and another shape's on the second. */
function shown(behaviors: string, done: number, ms = -1, after = ''): string {
  // The behaviors are written for shape 4, and their target is exchanged here so that the same
  // text serves shape 5.
  const effect = (shape: number, content: string, rest = '') =>
    `<cTn presetID="99" presetClass="emph" nodeType="clickEffect"><childTnLst>${content.replaceAll('spid="4"', `spid="${shape}"`)}</childTnLst>${rest}</cTn>`;
  const root = parseXmlText(
    `<sld><timing><cTn nodeType="mainSeq">${effect(4, behaviors, after)}${effect(5, set('style.fontWeight', 'bold'))}</cTn></timing></sld>`,
  );
  // `done` counts the steps that are over and `ms` is the time within the next one; with -1 that
  // one hasn't begun.
  const look = lookAt(stepsOf(readEffects(root, {})), '4', done, ms, place);
  if (!look) return 'gone';
  const drawn = repaintedDrawing([path, letters] as readonly Primitive[], look.repaints ?? [], {
    accent2: '#00ff00',
  });
  return drawn
    .map(each => {
      if (each.kind === 'path') return `${each.fill} ${each.stroke}`;
      const { color, bold, italic, underline, size, family } = (each as Primitive & { kind: 'text' }).font;
      const looks = [color, bold && 'bold', italic && 'italic', underline && 'underlined'];
      return [...looks, size !== 1 && `×${size}`, family !== 'A' && family].filter(Boolean).join(' ');
    })
    .join(' ');
}

test('emphases change colors and letters, and what shines through goes on to do so', () => {
  const [fill, line, white] = ['rgba(0,0,255,0.5)', '#000000', '#ffffff'];
  // Half-way from blue to red is 127.5 of each, rounded to 128. The hue is given in 60000ths of a
  // degree: 7200000 is 120°, so blue at 240° passes magenta at 300° and ends as red at 360°.
  const cases: readonly [behaviors: string, half: string, end: string][] = [
    [colored('fillcolor', red), `rgba(128,0,128,0.5) ${line} ${white}`, `rgba(255,0,0,0.5) ${line} ${white}`],
    [colored('stroke.color', red), `${fill} #800000 ${white}`, `${fill} #ff0000 ${white}`],
    [
      colored('style.color', '<to><schemeClr val="accent2"/></to>'),
      `${fill} ${line} #80ff80`,
      `${fill} ${line} #00ff00`,
    ],
    [
      colored('fillcolor', '<by><hsl h="7200000" s="0" l="0"/></by>'),
      `rgba(255,0,255,0.5) ${line} ${white}`,
      `rgba(255,0,0,0.5) ${line} ${white}`,
    ],
    [
      `<anim to="1.5">${behavior('style.fontSize')}</anim>`,
      `${fill} ${line} ${white} ×1.25`,
      `${fill} ${line} ${white} ×1.5`,
    ],
    ...(
      [
        ['style.fontWeight', 'bold', 'bold'],
        ['style.fontStyle', 'italic', 'italic'],
        ['style.textDecorationUnderline', 'true', 'underlined'],
        ['style.fontFamily', 'Georgia', 'Georgia'],
      ] as const
    ).map(([name, value, look]): [string, string, string] => {
      // A set value has no way between, so it is there in full at half the time.
      const changed = `${fill} ${line} ${white} ${look}`;
      return [set(name, value), changed, changed];
    }),
  ];
  for (const [behaviors, half, end] of cases)
    assert.deepEqual([shown(behaviors, 0, 500), shown(behaviors, 1)], [half, end], behaviors);
});

test('after an effect its shape is hidden or dimmed, at once or with the next click', () => {
  const later = (content: string, when: string) =>
    `<subTnLst>${content.replace('<cTn', `<cTn masterRel="${when}" afterEffect="1"`)}</subTnLst>`;
  // A spin changes neither colors nor letters, so a difference can only come from what follows the
  // effect.
  const spin = `<animRot by="60000">${behavior('r')}</animRot>`;
  const hidden = set('style.visibility', 'hidden');
  const seen = (after: string) => [
    shown(spin, 0, 500, after),
    shown(spin, 1, -1, after),
    shown(spin, 1, 0, after),
  ];
  const own = 'rgba(0,0,255,0.5) #000000 #ffffff';
  assert.deepEqual(seen(later(hidden, 'sameClick')), [own, 'gone', 'gone']);
  // The shape outlasts its own step and goes when the step of shape 5 begins, at 0 ms.
  assert.deepEqual(seen(later(hidden, 'nextClick')), [own, own, 'gone']);
  // The letters stay white, since a shape with a fill takes the color on its fill and line alone.
  const dimmed = 'rgba(255,0,0,0.5) #ff0000 #ffffff';
  assert.deepEqual(seen(later(colored('ppt_c', red), 'nextClick')), [own, own, dimmed]);
});
