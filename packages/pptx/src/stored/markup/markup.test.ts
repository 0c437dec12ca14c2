/*
 * Pins down the helpers that cut, search and edit stored markup as plain text, mostly by comparing
 * whole result strings, so that a stray change to a blank, a quote or an offset shows up. Pieces
 * and elements carry offsets into the text they were read from, and the edits slice at those
 * offsets. Each test builds its own short fragments and shares no state with the others.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { chartObjectAttribute, patchXmlAttribute } from '#pptx/stored/markup/attributes.ts';
import {
  appendWorkbookElement,
  insertChildBefore,
  patchChartObjectChild,
} from '#pptx/stored/markup/children.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import {
  dropRedundantNamespaceDeclarations,
  workbookRelationshipId,
} from '#pptx/stored/markup/namespaces.ts';
import { parseXmlFragment } from '#pptx/stored/markup/nodes.ts';
import {
  findMatchingClose,
  getOuterElementInner,
  matchingClose,
  splitTopLevelElements,
} from '#pptx/stored/markup/split.ts';
import { escapeRegExp, workbookTextContent } from '#pptx/stored/markup/text.ts';

test('a fragment falls into its top-level pieces, which join to it again', () => {
  // A piece that never closes takes everything up to the end of the text, so it can only stand
  // last in its case.
  const cases: string[][] = [
    ['<a/>', 'text', '<b><b/></b>', '<!--x-->'],
    ['<p:sp descr="a > b"><p:sp/></p:sp>', '<p:spPr/>'],
    ['<!-- <a> -->', '<a>never closed<b/>'],
    ['</a>', '<?p?>', '< b'],
  ];
  for (const pieces of cases) {
    assert.deepEqual(
      splitTopLevelElements(pieces.join('')).map(piece => piece.xml),
      pieces,
    );
  }
  // The name is compared in full, so `a:pPr` doesn't count as `a:p`, and the empty inner `a:p`
  // leaves the depth at 1. The end is 5 + 8 + 6 + 6 = 25.
  assert.equal(findMatchingClose('<a:p><a:pPr/><a:p/></a:p>x', 'a:p', 0), 25);
  // Two start tags and one end tag leave the depth at 1. One function then answers with the text's
  // length, 10, the other with -1.
  assert.deepEqual([findMatchingClose('<a><a></a>', 'a', 0), matchingClose('<a><a></a>', 'a', 0)], [10, -1]);
  assert.equal(getOuterElementInner('<a b=">">c</a>')?.inner, 'c');
  assert.equal(getOuterElementInner('<a/>'), undefined);
});

test('one attribute of a tag is set, and nothing else changes', () => {
  // A new attribute goes directly after the tag's name, and a removed one takes the blank before
  // it along. A text that doesn't begin with the tag comes back unchanged.
  const cases: [string, string, string | null, string][] = [
    ['<a:off x="0" y="0"/>', 'y', '5', '<a:off x="0" y="5"/>'],
    ['<a:off x="0"/>', 'z', '1', '<a:off z="1" x="0"/>'],
    ['<a:off x="0" y="0"/>', 'x', null, '<a:off y="0"/>'],
    [`<a x='1 > 0' y='2'>x="3"</a>`, 'y', 'a & "b"', `<a x='1 > 0' y="a &amp; &quot;b&quot;">x="3"</a>`],
    [" <a x='1'/>", 'x', '2', " <a x='1'/>"],
  ];
  for (const [xml, name, value, expected] of cases)
    assert.equal(patchXmlAttribute(xml, name, value), expected);
  assert.equal(chartObjectAttribute('<a r:id="1" id="2">', 'id'), '2');
});

test('children are inserted, replaced and removed in their place', () => {
  const before = /^<a:extLst/;
  const xml = '<a:p> <a:b/><a:extLst/></a:p>';
  assert.equal(insertChildBefore(xml, 'a:p', '<a:n/>', before), '<a:p> <a:b/><a:n/><a:extLst/></a:p>');
  // An empty element has no content range to insert into; only `patchChartObjectChild` opens it
  // first.
  assert.equal(insertChildBefore('<a:p/>', 'a:p', '<a:n/>', before), '<a:p/>');
  assert.equal(
    patchChartObjectChild('<a:p x="1"/>', 'a:p', 'a:n', '<a:n/>', before),
    '<a:p x="1"><a:n/></a:p>',
  );
  assert.equal(patchChartObjectChild(xml, 'a:p', 'a:b', null, before), '<a:p> <a:extLst/></a:p>');
  // With nothing to remove, the original text returns, not the opened `<a:p></a:p>`.
  assert.equal(patchChartObjectChild('<a:p/>', 'a:p', 'a:b', null, before), '<a:p/>');
  const appended = (text: string) => appendWorkbookElement(text, rootElement(text).children[0]!, '<n/>');
  assert.deepEqual(
    [appended('<a><b/>x</a>'), appended('<a><b> </b>x</a>')],
    ['<a><b><n/></b>x</a>', '<a><b> <n/></b>x</a>'],
  );
});

test('elements know their place and their namespaces', () => {
  const text =
    '<!-- <x> --><a xmlns="u" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"><b xmlns="v" r:id="7">1 &amp; <![CDATA[<2>]]><!--c--></b><c/></a>';
  const root = rootElement(text);
  const [b, c] = root.children as [NativeElement, NativeElement];
  assert.deepEqual([root.namespace, b.namespace, c.namespace], ['u', 'v', 'u']);
  assert.equal(text.slice(b.start, b.end), b.xml);
  // For an empty element both inner offsets equal its end, which is how `appendWorkbookElement`
  // recognises one.
  assert.deepEqual([c.openingEnd, c.closingStart], [c.end, c.end]);
  assert.equal(workbookTextContent(b), '1 & <2>');
  assert.equal(workbookRelationshipId(b), '7');
  // An undeclared `r` prefix still gives the id, as happens with a fragment cut out of its
  // document.
  assert.equal(workbookRelationshipId(rootElement('<a r:id="8"/>')), '8');
  assert.equal(parseXmlFragment(text, b.start, b.end).children.length, 3);
});

test('a declaration that repeats its parent goes, all others stay', () => {
  // The last argument says that the prefix is already bound to `u` outside, yet the outermost
  // declaration must stay. The one on `s` stays too, because `r` rebinds the prefix to `v` in
  // between.
  const drop = (xml: string) => dropRedundantNamespaceDeclarations(xml, 'a', 'u', 'u');
  assert.equal(
    drop('<p xmlns:a="u"><q  xmlns:a=\'u\' b="1"/><r xmlns:a="v"><s xmlns:a="u"/></r></p>'),
    '<p xmlns:a="u"><q b="1"/><r xmlns:a="v"><s xmlns:a="u"/></r></p>',
  );
  assert.match('a.b[c]-d', new RegExp(`^${escapeRegExp('a.b[c]-d')}$`));
});
