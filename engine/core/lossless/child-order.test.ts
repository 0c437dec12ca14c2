import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseElement } from '#core/lossless/parse.ts';
import { insertInOrder, removeChildren, setChild } from './child-order.ts';
import { create } from './edit.ts';
import { type LosslessNode, serialize } from './node.ts';

test('children stand where the schemas want them', () => {
  const insert = (name: string) => (node: LosslessNode) => insertInOrder(node, create(name));
  const set = (name: string) => (node: LosslessNode) => setChild(node, create(name));
  const cases: readonly [xml: string, edit: (node: LosslessNode) => void, expected: string][] = [
    ['<a:spPr/>', insert('a:ln'), '<a:spPr><a:ln/></a:spPr>'],
    ['<a:spPr><a:ln/><x/></a:spPr>', insert('a:xfrm'), '<a:spPr><a:xfrm/><a:ln/><x/></a:spPr>'],
    // Of several fills an element holds one.
    [
      '<a:spPr><a:xfrm/><a:noFill/><a:ln/></a:spPr>',
      set('a:solidFill'),
      '<a:spPr><a:xfrm/><a:solidFill/><a:ln/></a:spPr>',
    ],
    [
      '<a:spPr><a:gradFill/><a:ln/></a:spPr>',
      node => removeChildren(node, 'noFill'),
      '<a:spPr><a:ln/></a:spPr>',
    ],
    // Runs and breaks of a paragraph mix.
    [
      '<a:p><a:r/><a:br/><a:endParaRPr/></a:p>',
      insert('a:r'),
      '<a:p><a:r/><a:br/><a:r/><a:endParaRPr/></a:p>',
    ],
    // One name, two elements: a letter's looks on a slide and in a text.
    ['<rPr><latin/></rPr>', insert('ln'), '<rPr><ln/><latin/></rPr>'],
    ['<rPr><sz/></rPr>', insert('b'), '<rPr><b/><sz/></rPr>'],
    // Where any order is allowed, that in which programs write.
    ['<font><sz/><name/></font>', set('b'), '<font><b/><sz/><name/></font>'],
    // A choice of markup stands for what it offers.
    [
      '<c:chartSpace><mc:AlternateContent><mc:Choice><c14:style/></mc:Choice></mc:AlternateContent><c:chart/></c:chartSpace>',
      insert('c:protection'),
      '<c:chartSpace><mc:AlternateContent><mc:Choice><c14:style/></mc:Choice></mc:AlternateContent><c:protection/><c:chart/></c:chartSpace>',
    ],
    [
      '<c:chart><c:plotArea/><c:extLst/></c:chart>',
      insert('c16:new'),
      '<c:chart><c:plotArea/><c16:new/><c:extLst/></c:chart>',
    ],
  ];
  for (const [xml, edit, expected] of cases) {
    const node = parseElement(xml);
    edit(node);
    assert.equal(serialize(node), expected);
  }
});
