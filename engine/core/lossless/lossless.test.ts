/*
 * Checks the lossless tree from parsing to written bytes: small markup is parsed, edited in place
 * and compared with the exact text it should then give. The later tests turn to what is kept
 * between edits: entries, UTF-8 bytes held in pieces, and matches remembered for frozen elements.
 * There a reused result is held against one worked out afresh, and strict equality of objects
 * shows reuse where equal content would not. As edits change the nodes themselves, table rows
 * parse their own node, while the two editing loops further down carry one state from step to
 * step.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { joinedBytes, SplicedBytes } from '#core/bytes/spliced-bytes.ts';
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { contentKey } from '#core/lossless/content-key.ts';
import { cloneTree, copyOfElement, create, freezeTree } from '#core/lossless/edit.ts';
import { encodedTree, rememberEncoding } from '#core/lossless/encode.ts';
import { entryOf, serializedState } from '#core/lossless/entry.ts';
import { first, walk, walkShared } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement, parseLossless } from '#core/lossless/parse.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { tidyCopiedStructure } from '#core/lossless/tidy-copied.ts';

const bytes = (text: string) => new TextEncoder().encode(text);

test('an attribute changes alone in its tag', () => {
  const tag = `<w:p  a='1'\n w:b = "x > y" xmlns:w="u"/>`;
  const edits: [(node: LosslessNode) => void, string][] = [
    [node => setAttribute(node, 'a', '"2"&'), `<w:p  a="&quot;2&quot;&amp;"\n w:b = "x > y" xmlns:w="u"/>`],
    [node => setAttribute(node, 'b', '3'), `<w:p  a='1'\n w:b = "x > y" xmlns:w="u" b="3"/>`],
    [node => setAttribute(node, 'a', undefined), `<w:p\n w:b = "x > y" xmlns:w="u"/>`],
    [node => removeAttribute(node, 'w:b'), `<w:p  a='1' xmlns:w="u"/>`],
  ];
  for (const [edit, expected] of edits) {
    const node = parseElement(tag);
    // Reading `b` also finds `w:b`, but setting `b` doesn't touch it: the second edit adds a new
    // attribute at the end of the tag.
    for (const name of ['b', 'w:b']) assert.equal(attribute(node, name), 'x > y');
    edit(node);
    assert.equal(serialize(node), expected);
  }
});

test('elements hold the same however they are written', () => {
  const key = (xml: string) => contentKey(parseElement(xml));
  const one = key('<a x="1" y="&lt; 2"><b/>t</a>');
  assert.equal(key(`<a  y='< 2'\n x="1" >\n <b ></b> <![CDATA[t]]></a>`), one);
  // The first of these differs only by the space inside the value of `y`, so white space counts
  // there, though not between tags.
  for (const other of ['<a x="1" y="&lt;2"><b/>t</a>', '<a x="1" y="&lt; 2"><b/>u</a>', '<a x="1"><b/>t</a>'])
    assert.notEqual(key(other), one);
});

test('whatever is put into an element without content, the markup stays whole', () => {
  // Built anew for both checks, because `serialize` itself rewrites the tags of an empty element
  // that got children; a shared tree would reach `entryOf` already mended.
  const added = () => {
    const tree = parseLossless('<a x="1" />');
    first(tree)!.children.push(create('b'));
    return tree;
  };
  assert.equal(serialize(added()), '<a x="1"><b/></a>');
  assert.equal(entryOf(freezeTree(added())).xml, '<a x="1"><b/></a>');
});

test('properties find their place in the schema', () => {
  const edits: [string, (node: LosslessNode) => void, string][] = [
    [
      '<w:pPr><w:pStyle/><w:jc/></w:pPr>',
      node => setProperty(node, 'w:ind', { 'w:left': 1 }),
      '<w:pPr><w:pStyle/><w:ind w:left="1"/><w:jc/></w:pPr>',
    ],
    [
      '<w:pPr><w:jc w:val="left"/></w:pPr>',
      node => setProperty(node, 'w:jc', { 'w:val': 'end' }),
      '<w:pPr><w:jc w:val="end"/></w:pPr>',
    ],
    ['<w:pPr><w:jc/></w:pPr>', node => setProperty(node, 'w:jc', null), '<w:pPr></w:pPr>'],
    [
      '<w:rPr><w14:glow/><w:rPrChange/></w:rPr>',
      node => setProperty(node, 'w:b', {}),
      '<w:rPr><w:b/><w14:glow/><w:rPrChange/></w:rPr>',
    ],
    [
      '<w:rPr><w:b/><w:rPrChange/></w:rPr>',
      node => setProperty(node, 'w14:glow', {}),
      '<w:rPr><w:b/><w14:glow/><w:rPrChange/></w:rPr>',
    ],
    [
      '<w:tr><w:tblPrEx/><w:tc/></w:tr>',
      node => void ensure(node, 'w:trPr'),
      '<w:tr><w:tblPrEx/><w:trPr/><w:tc/></w:tr>',
    ],
    ['<w:p/>', node => void ensure(node, 'w:pPr'), '<w:p><w:pPr/></w:p>'],
    [
      '<w:tcPr><w:vAlign/></w:tcPr>',
      node => void ensure(node, 'w:tcW'),
      '<w:tcPr><w:tcW/><w:vAlign/></w:tcPr>',
    ],
  ];
  for (const [xml, edit, expected] of edits) {
    const node = parseElement(xml);
    edit(node);
    assert.equal(serialize(node), expected);
  }
});

test('copied properties are said once and in order', () => {
  // Of the two `w:jc` the first stays, so `w:val="2"` is lost, and the bare `w:pPrChange` gets the
  // `w:pPr` it must hold.
  const node = parseElement(
    '<w:pPr xmlns:w="u"><w:jc/><w:pBdr><w:left/><w:top/></w:pBdr><w:jc w:val="2"/><w:rPr><w:i/><w:b/></w:rPr><w:pPrChange/></w:pPr>',
  );
  tidyCopiedStructure(node);
  assert.equal(
    serialize(node),
    '<w:pPr xmlns:w="u"><w:pBdr><w:top/><w:left/></w:pBdr><w:jc/><w:rPr><w:b/><w:i/></w:rPr><w:pPrChange><w:pPr/></w:pPrChange></w:pPr>',
  );
});

test('an edit is written as ranges of the earlier bytes and the little that is new', () => {
  // The `ä` takes two bytes, so a paragraph has 23 characters but 24 bytes, and offsets counted in
  // characters would cut at wrong places. The whole text is 8 + 50 × 24 + 9 = 1217 bytes.
  const text = `<w:body>${'<w:p><w:r>ä</w:r></w:p>'.repeat(50)}</w:body>`;
  const document = parseLossless(text);
  const opened = bytes(text);
  rememberEncoding(entryOf(document), opened);
  assert.equal(encodedTree(entryOf(document), opened), opened);

  const body = first(document)!;
  let written = encodedTree(entryOf(document), opened);
  // These run one after another on the same tree, so indexes refer to what the edits before left:
  // 50 paragraphs become 51 by the insertion, then 46 by the removal.
  const edits: (() => void)[] = [
    () => void (first(body.children[7] as LosslessNode)!.children[0] = 'new'),
    () => setAttribute(body, 'x', '1'),
    () => body.children.splice(3, 0, create('w:p', {}, ['😀'])),
    () => body.children.splice(20, 5),
    () => body.children.unshift(...body.children.splice(30, 2)),
    () => void (body.children[1] = cloneTree(body.children[9] as LosslessNode)),
    () => void (body.children = []),
  ];
  for (const edit of edits) {
    edit();
    const next = encodedTree(entryOf(document), written);
    assert.equal(new TextDecoder().decode(joinedBytes(next)), serialize(document));
    // Encoding the whole text again would give a plain array, so this fails if the incremental way
    // was not taken.
    assert.ok(next instanceof SplicedBytes);
    // Pieces written by earlier edits count as fresh too, since their source isn't `opened`
    // either; the bound holds for the sum over the edits so far.
    const fresh = next.pieces.filter(piece => piece.source !== opened);
    assert.ok(fresh.reduce((sum, piece) => sum + piece.end - piece.start, 0) < 150);
    written = next;
  }
});

test('an entry lasts as long as the markup, and frozen blocks are walked once', () => {
  const node = parseElement('<b><p><t>1</t></p><p/></b>');
  const entry = entryOf(node);
  assert.equal(serializedState(node), entry);
  assert.equal(serializedState(cloneTree(node)), entry);
  const [changed, kept] = node.children as [LosslessNode, LosslessNode];
  changed.children.push('2');
  // The change is two levels down from nothing but the child's own list, yet it must undo the
  // state of the parent as well.
  assert.equal(serializedState(node), undefined);
  assert.equal(entryOf(node).children[1], entry.children[1]);
  freezeTree(kept);
  assert.throws(() => setAttribute(kept, 'a', '1'));
  // Only `kept` is frozen here, so the walk mixes remembered matches with a plain pass through the
  // rest.
  assert.deepEqual(walkShared(node, 't'), walk(node, 't'));
  assert.equal(walkShared(freezeTree(node), 'p'), walkShared(node, 'p'));
});

test('after any edits, what is found in a long element is what a walk through it finds', () => {
  // Blocks give one or two matches, so a position among the children is not a position among the
  // matches.
  const block = (at: number) => `<p>${at % 3 ? '<t/>' : '<r><t/><t/></r>'}</p>`;
  let tree = freezeTree(
    parseElement(`<b><c>${Array.from({ length: 90 }, (_, at) => block(at)).join('')}</c></b>`),
  );
  for (let step = 0; step < 60; step++) {
    // Only the root and the long element are copied; blocks that stay are the same frozen objects,
    // which lets their matches be taken over.
    const next = copyOfElement(tree);
    const long = copyOfElement(first(next)!);
    next.children[0] = long;
    const added = [
      [],
      [parseElement(block(step))],
      [parseElement(block(step)), parseElement(block(step + 1))],
    ][step % 3]!;
    // The place jumps about: 0, 37, 74, then 111 % 89 = 22. One or two blocks go while none to two
    // come, so the list grows, shrinks and keeps its length in turn, but never runs empty.
    long.children.splice((step * 37) % long.children.length, 1 + (step % 2), ...added);
    tree = freezeTree(next);
    assert.deepEqual(walkShared(tree, 't'), walk(tree, 't'), `step ${step}`);
  }
});
