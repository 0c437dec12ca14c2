/*
 * Checks that `readFormatScheme` without a theme still supplies styles, so that a reference with
 * index 1 finds both a solid fill and an outline.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseXmlText } from '#core/xml/parse.ts';
import { readFormatScheme, styleFill, styleOutline } from './format-scheme.ts';

test('a shape with a style shows in a document without a theme', () => {
  const scheme = readFormatScheme(undefined);
  const reference = parseXmlText('<fillRef idx="1"><schemeClr val="accent1"/></fillRef>');
  assert.equal(styleFill(reference, scheme, {})?.type, 'solid');
  assert.ok(styleOutline(reference, scheme, {}));
});
