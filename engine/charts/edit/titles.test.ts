import assert from 'node:assert/strict';
import { test } from 'node:test';
import { serialize } from '#core/lossless/node.ts';
import { parsedMarkup, writeText } from './titles.ts';

const title = parsedMarkup(
  '<c:title xmlns:c="c" xmlns:a="a"><c:tx><c:rich><a:bodyPr/><a:p><a:pPr><a:defRPr sz="1800" b="0"/></a:pPr>' +
    '<a:r><a:rPr lang="en-GB"/><a:t>Old</a:t></a:r></a:p></c:rich></c:tx></c:title>',
);

test('a new text looks as the old one did, though its letters take their look from the paragraph', () => {
  writeText(title, 'New');
  const xml = serialize(title);
  assert.match(xml, /<a:defRPr sz="1800" b="0"\/><\/a:pPr><a:r><a:rPr lang="en-GB"\/><a:t>New</);
  writeText(title, null);
  assert.match(serialize(title), /<c:txPr>.*<a:defRPr sz="1800" b="0"\/>/);
});
