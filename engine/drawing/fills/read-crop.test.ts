/*
 * Parses small `blipFill` texts, runs `readCrop` on them and compares the four shares, for a cut,
 * a fill rectangle and both together.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseXmlText } from '#core/xml/parse.ts';
import { readCrop } from './read-crop.ts';

test('a picture is cropped by what is cut from it and by the part of the frame that it fills', () => {
  // In the fourth case half the frame shows half the picture, so `shown` is 0.5 / 0.5 = 1: left is
  // 0 - 0.25 and right is 0.5 - 0.25.
  const cases: readonly (readonly [cut: string, filled: string, crop: readonly number[] | undefined])[] = [
    ['', '', undefined],
    ['l="25000" b="10000"', '', [0.25, 0, 0, 0.1]],
    // Half the frame is filled: as much again stays empty.
    ['', 'l="50000"', [-1, 0, 0, 0]],
    ['r="50000"', 'l="25000" r="25000"', [-0.25, 0, 0.25, 0]],
    ['', 't="-50000" b="-50000"', [0, 0.25, 0, 0.25]],
  ];
  for (const [cut, filled, expected] of cases) {
    const crop = readCrop(
      parseXmlText(
        `<a:blipFill xmlns:a="a"><a:srcRect ${cut}/><a:stretch><a:fillRect ${filled}/></a:stretch></a:blipFill>`,
      ),
    );
    assert.deepEqual(crop && [crop.left, crop.top, crop.right, crop.bottom], expected);
  }
});
