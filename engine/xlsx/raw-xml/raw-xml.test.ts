/*
 * Checks the raw tree from parsing through editing to writing. Markup must survive the round trip
 * unchanged, malformed or refused input must throw the fitting message, and a child must land at
 * its place in a given order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { rawChild, rawElement, setRawChild } from './element.ts';
import { parseRawXml } from './parse.ts';
import { serializeRawXml } from './write.ts';

test('a part comes back as it was, unknown markup included', () => {
  // The line break after the declaration is needed, as the writer puts one there. The attribute
  // `z` before `y` shows that stored order is kept.
  const text =
    '<?xml version="1.0" encoding="UTF-8"?>\n<x:a xmlns:x="urn:a" x:q="&lt;&#10;"><!-- kept --><x:b/> t &amp; u<?p i?><c z="1" y="2"/></x:a>';
  assert.equal(serializeRawXml(parseRawXml(text)), text);
});

test('what could harm or mislead a reader is refused', () => {
  const refused: [string, RegExp][] = [
    ['<!DOCTYPE a><a/>', /DTD/],
    ['<a/><b/>', /one XML document element/],
    ['<a b="1" b="2"/>', /twice/],
    ['<a><b></a></b>', /closes no open/],
    [`${'<a>'.repeat(2000)}${'</a>'.repeat(2000)}`, /nesting limit/],
  ];
  for (const [text, message] of refused) assert.throws(() => parseRawXml(text), message);
});

test('a new child goes to its place in the order of the schema', () => {
  const order = ['first', 'second', 'third'];
  const { root } = parseRawXml('<s:r xmlns:s="urn:s"><s:first/><s:third/><s:other/></s:r>');
  // `second` has rank 1, so it goes before `third` with rank 2.
  setRawChild(root, rawElement('s:second', { n: 1 }), 'second', order);
  assert.deepEqual(
    root.children.map(each => (typeof each === 'object' && 'name' in each ? each.name : '')),
    ['s:first', 's:second', 's:third', 's:other'],
  );
  setRawChild(root, undefined, 'second', order);
  assert.equal(rawChild(root, 'second'), undefined);
});
