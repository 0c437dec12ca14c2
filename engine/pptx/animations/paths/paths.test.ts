/*
 * Compares what the path functions return with path text worked out by hand, so a change in how
 * paths are read, moved or printed shows up as a changed string. Texts go through the reader and
 * the writer, through drags of the whole path, an end or the frame, and through turns. The three
 * tests share one slide and two sample paths, which they never alter.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { dragPath, frameHandles, rotatePath } from './drag-path.ts';
import { pathNumber, readMotionPath, reversed, writeMotionPath } from './motion-path.ts';

const slide = { widthPt: 960, heightPt: 540 };
const line = 'M 0 0 L 0.25 0 E';
const curve = 'M 0 0 C 0.1 0 0.2 0.1 0.2 0.2 Z';

test('paths are read and written; other texts are no paths', () => {
  // Passes on the reader's undefined, so one table can hold both the texts that are rewritten and
  // those that are refused.
  const rewritten = (text: string) => {
    const path = readMotionPath(text);
    return path && writeMotionPath(path);
  };
  const cases: readonly (readonly [string, string | undefined])[] = [
    [line, 'M 0 0 L 0.25 0 '],
    ['M0,0 0.5 0.5Z', 'M 0 0 L 0.5 0.5 Z '],
    ['M 0.1 0 c 0.1 0 0.1 0.1 0.2 0.2 l -.1 0', 'M 0.1 0 C 0.2 0 0.2 0.1 0.3 0.2 L 0.2 0.2 '],
    ['M 0 0', undefined],
    ['M 0 0 L 1 E M 2 2', undefined],
    ['M 0 0 L 1 1 M 2 2 L 3 3', undefined],
    ['M 0 0 Q 1 1 2 2', undefined],
  ];
  for (const [text, expected] of cases) assert.equal(rewritten(text), expected, text);
  // The second value sits on the limit itself, which is not below it, so it is rounded up to
  // 0.00001 and gets no exponent.
  const numbers = [0.000004, 0.000005, -0, 0.123456, 1, -0.000001, 0.0000015].map(pathNumber);
  assert.deepEqual(numbers, ['4E-6', '0.00001', '0', '0.12346', '1', '-1E-6', '1.5E-6']);
  assert.equal(writeMotionPath(reversed(readMotionPath(curve)!)), 'M 0.2 0.2 C 0.2 0.1 0.1 0 0 0 Z ');
});

test('a path is pulled as a whole or at its ends, and turned and sized once it is turned', () => {
  const by = { dx: 0.1, dy: 0.1 };
  // Angles are stored in 60000ths of a degree, so a full turn is 21600000.
  const turned = { rotation: 90 * 60000 };
  const cases = [
    ['whole', line, { part: 'path', ...by }, {}, 'M 0.1 0.1 L 0.35 0.1 '],
    ['start', curve, { part: 'start', ...by }, {}, 'M 0.1 0.1 C 0.2 0.1 0.2 0.1 0.2 0.2 Z '],
    ['end', curve, { part: 'end', ...by }, {}, 'M 0 0 C 0.1 0 0.3 0.2 0.3 0.3 Z '],
    ['end on the slide', line, { part: 'end', ...by, origin: { x: 0.5, y: 0.5 } }, {}, 'M 0 0 L 0.35 0.1 '],
    ['end of a turned path', line, { part: 'end', ...by }, turned, undefined],
    ['end after a full turn', line, { part: 'end', ...by }, { rotation: 21600000 }, 'M 0 0 L 0.35 0.1 '],
    ['frame of a plain path', line, { part: 'frame', ...by, handle: 'e' }, {}, undefined],
    // Its own right side is the lower one on the slide.
    ['frame', 'M 0 0 L 0 0.2 E', { part: 'frame', dx: 0, dy: 0.2, handle: 'e' }, turned, 'M 0 0 L 0 0.4 '],
    [
      'mirrored',
      'M 0 0 L 0 0.2 E',
      { part: 'frame', dx: 0, dy: -0.4, handle: 'e' },
      turned,
      'M 0 0 L 0 -0.2 ',
    ],
  ] as const;
  // A drag that gives no result compares as undefined, as the rows without a path expect.
  for (const [name, text, drag, turn, expected] of cases)
    assert.equal(dragPath(text, drag, slide, turn)?.path, expected, name);
});

test('a turned path keeps its middle, and its angle stays within a full turn', () => {
  // As long down as it was wide: the slide is 16 to 9.
  const down = rotatePath('M 0 0 L 0.25 0 E', 90, {}, slide)!;
  // A width of 0.25 is 240 points; half of it, 120 of 540, is 0.222 above and below the middle.
  const path = readMotionPath(down.path)!;
  const rounded = (value: number) => Math.round(value * 1000) / 1000;
  assert.deepEqual(
    [path.start, path.segments[0]!.to].map(({ x, y }) => [rounded(x), rounded(y)]),
    [
      [0.125, -0.222],
      [0.125, 0.222],
    ],
  );
  assert.deepEqual([down.rotation, down.rotationCenter], [5400000, { x: 0, y: 22222 }]);
  // 21000000 plus 30 times 60000 is 22800000; less a full turn, 1200000 remains.
  assert.equal(rotatePath(line, 30, { rotation: 21000000 }, slide)?.rotation, 1200000);
  assert.equal(rotatePath(line, -360, { rotation: 21000000 }, slide)?.rotation, 21000000);
  const { nw, se } = frameHandles(readMotionPath(curve)!, {}, slide);
  assert.deepEqual(
    [nw, se].map(({ x, y }) => [rounded(x), rounded(y)]),
    [
      [0, 0],
      [0.2, 0.2],
    ],
  );
});
