import assert from 'node:assert/strict';
import { test } from 'node:test';
import { fitSlideFrameAxis, placeFrameAxis, scaleTextStyleAttributes } from './fit-frames.ts';

test('a stretched frame keeps its place, to the exact EMU', () => {
  const cases = [
    {
      span: { offset: 0, extent: 12192000 },
      extent: 9144000,
      slide: { from: 12192000, to: 9144000 },
      offset: 0,
    },
    { span: { offset: 1, extent: 2 }, extent: 1, slide: { from: 4, to: 2 }, offset: 1 },
    { span: { offset: -1, extent: 2 }, extent: 1, slide: { from: 4, to: 2 }, offset: 0 },
  ];
  for (const { span, extent, slide, offset } of cases)
    assert.deepEqual(placeFrameAxis(span, extent, slide), { offset, extent });
});

test('a wide slide fits on a narrower one, in the middle', () => {
  const scale = { numerator: 9144000, denominator: 12192000 };
  assert.deepEqual(
    fitSlideFrameAxis({ offset: 0, extent: 12192000 }, { from: 12192000, to: 9144000 }, scale),
    { offset: 0, extent: 9144000 },
  );
  assert.deepEqual(fitSlideFrameAxis({ offset: 0, extent: 6858000 }, { from: 6858000, to: 6858000 }, scale), {
    offset: 857250,
    extent: 5143500,
  });
});

test('text is scaled with its indents, and nothing else is', () => {
  const cases = [
    ['<a:rPr lang="en" sz="1800"/>', '<a:rPr lang="en" sz="1350"/>'],
    ['<x:lvl1pPr marL="342900" indent="-342900">', '<x:lvl1pPr marL="257175" indent="-257175">'],
    ['<a:rPr sz="1.5"/>', '<a:rPr sz="1.5"/>'],
    ['<a:spcPct val="100"/><a:spcPts val="100"/>', '<a:spcPct val="100"/><a:spcPts val="75"/>'],
    ['<p:ph sz="4"/>', '<p:ph sz="4"/>'],
  ] as const;
  for (const [markup, expected] of cases) assert.equal(scaleTextStyleAttributes(markup, 0.75), expected);
});
