/*
 * Checks that attributes are patched in place within stored text, and that parsed elements carry
 * the right offsets, namespaces and relationship ids.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { patchXmlAttribute, storedAttribute } from '#pptx/stored/markup/attributes.ts';
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';
import { workbookRelationshipId } from '#pptx/stored/markup/namespaces.ts';

test('one attribute of a tag is set, and nothing else changes', () => {
  // Each case holds text, name, new value and expected text. A `>` inside quotes doesn't end the
  // tag, look-alikes in the content stay untouched, and text that begins with a blank has no first
  // tag to patch.
  const cases: [string, string, string | null, string][] = [
    ['<a:off x="0" y="0"/>', 'y', '5', '<a:off x="0" y="5"/>'],
    ['<a:off x="0"/>', 'z', '1', '<a:off z="1" x="0"/>'],
    ['<a:off x="0" y="0"/>', 'x', null, '<a:off y="0"/>'],
    [`<a x='1 > 0' y='2'>x="3"</a>`, 'y', 'a & "b"', `<a x='1 > 0' y="a &amp; &quot;b&quot;">x="3"</a>`],
    [" <a x='1'/>", 'x', '2', " <a x='1'/>"],
  ];
  for (const [xml, name, value, expected] of cases)
    assert.equal(patchXmlAttribute(xml, name, value), expected);
  assert.equal(storedAttribute('<a r:id="1" id="2">', 'id'), '2');
});

test('elements know their place and their namespaces', () => {
  const text =
    '<!-- <x> --><a xmlns="u" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"><b xmlns="v" r:id="7">1 &amp; <![CDATA[<2>]]><!--c--></b><c/></a>';
  const root = rootElement(text);
  const [b, c] = root.children as [NativeElement, NativeElement];
  assert.deepEqual([root.namespace, b.namespace, c.namespace], ['u', 'v', 'u']);
  assert.equal(text.slice(b.start, b.end), b.xml);
  // An empty element has no end tag, so its three closing offsets coincide.
  assert.deepEqual([c.openingEnd, c.closingStart], [c.end, c.end]);
  assert.equal(workbookRelationshipId(b), '7');
  // Here `r` is bound nowhere, so the literal `r:id` is taken instead.
  assert.equal(workbookRelationshipId(rootElement('<a r:id="8"/>')), '8');
});
