/*
 * Runs writeText on small parsed titles and compares the serialized markup. The first test writes
 * twice to one shared title, so its second write starts from the first one's result. The second
 * test parses a fresh title for each case and boils the markup down to one short line, in which a
 * digit and a colon stand for the size of a run and a slash parts paragraphs.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { writeText } from './titles.ts';

const title = parseElement(
  '<c:title xmlns:c="c" xmlns:a="a"><c:tx><c:rich><a:bodyPr/><a:p><a:pPr><a:defRPr sz="1800" b="0"/></a:pPr>' +
    '<a:r><a:rPr lang="en-GB"/><a:t>Old</a:t></a:r></a:p></c:rich></c:tx></c:title>',
);

test('a new text looks as the old one did, though its letters take their look from the paragraph', () => {
  writeText(title, 'New');
  const xml = serialize(title);
  assert.match(xml, /<a:defRPr sz="1800" b="0"\/><\/a:pPr><a:r><a:rPr lang="en-GB"\/><a:t>New</);
  // Null takes the words away, yet their size has to survive in the txPr that replaces them.
  writeText(title, null);
  assert.match(serialize(title), /<c:txPr>.*<a:defRPr sz="1800" b="0"\/>/);
});

test('letters that look different keep that when a person changes the text around them', () => {
  const run = (size: number, text: string) => `<a:r><a:rPr sz="${size}"/><a:t>${text}</a:t></a:r>`;
  const value = '<a:fld id="{1}" type="VALUE"><a:rPr/><a:t>[VALUE]</a:t></a:fld>';
  const body = `<a:bodyPr/><a:p>${run(1, 'Sales &amp; ')}${run(2, 'costs')}</a:p><a:p>${run(3, 'in ')}${value}</a:p>`;
  const cases: readonly [text: string, expected: string][] = [
    ['Sales & costs\nin [VALUE]', '1:Sales & 2:costs / 3:in [VALUE]'],
    ['Sales & new costs\nin [VALUE] €', '1:Sales & new 2:costs / 3:in [VALUE]: €'],
    ['Gains\nfor all\nagain', '1:Gains / 3:for all / 3:again'],
    ['All [VALUE]', '1:All3: [VALUE]'],
    ['', ''],
  ];
  // In the second case the € follows a field whose rPr has no size, so it reads as a bare colon.
  // In the fourth, two paragraphs become one and the space before the field keeps size 3.
  for (const [text, expected] of cases) {
    const element = parseElement(
      `<c:title xmlns:c="c" xmlns:a="a"><c:tx><c:rich>${body}</c:rich></c:tx></c:title>`,
    );
    writeText(element, text);
    // Fields are replaced first, or the rPr inside them would leave a colon of its own.
    const told = serialize(element)
      .split('<a:p>')
      .slice(1)
      .map(line =>
        line
          .replace(/<a:fld .*?<\/a:fld>/g, '[VALUE]')
          .replace(/<a:rPr(?: sz="(\d)")?\/>/g, '$1:')
          .replace(/<[^>]*>/g, '')
          .replace('&amp;', '&'),
      );
    assert.equal(told.join(' / '), expected, text);
  }
});
