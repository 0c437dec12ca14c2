/*
 * Holds the readers of XML to each other and to expected results, since the same text can be read
 * from a string, from bytes at once, or from bytes in slices. Small texts have their trees written
 * out, and long ones compare the sliced reading with the one made at once. Other tests cover
 * refused texts, texts that are read but fail the strict check, and cancelling. The last one takes
 * a general parser as an independent judge. Trees are mostly compared through `sketch`, which
 * reduces them to nested arrays.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { XMLParser } from 'fast-xml-parser';
import { serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { parseXmlWithLexicalAsync } from '#core/lossless/parse-both.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { outlineOf } from '#core/xml/outline.ts';
import { parseXml, parseXmlAsync, parseXmlText, strictPart } from '#core/xml/parse.ts';

const bytes = (text: string) => new TextEncoder().encode(text);

/** A short writing of a tree: name, attributes, then children; text in quotes. */
function sketch(node: XmlNode): unknown {
  if (node.name === '#text') return node.text;
  // Spreading copies the attributes into an ordinary object, own keys only, so that a strict
  // comparison doesn't depend on the kind of object a parser keeps them in.
  return [node.name, { ...node.attributes }, ...node.children.map(sketch)];
}

/**
 * Two rows hinge on the order of steps. Line ends are made normal before references are decoded,
 * so `\r\n&#13;\r` gives `\n\r\n`: the referenced carriage return lasts. References are decoded
 * once, so `&#38;lt;` gives `&lt;`.
 */
const readable: [what: string, xml: string, tree: unknown][] = [
  ['prefixes go, texts stay', '<w:a xmlns:w="u"> <w:b/>x</w:a>', ['a', { w: 'u' }, ' ', ['b', {}], 'x']],
  ['the later of two local names holds', '<a r:id="1" w:id=\'2\'/>', ['a', { id: '2' }]],
  ['quotes, blanks and > in values', `<a b = "x>'" c='"'\n/>`, ['a', { b: "x>'", c: '"' }]],
  ['line ends and their references', '<a b="&#10;">\r\n&#13;\r</a>', ['a', { b: '\n' }, '\n\r\n']],
  ['references', '<a>&lt;&#x41;&#66;&#38;lt;&gt;</a>', ['a', {}, '<AB&lt;>']],
  [
    'comments and CDATA part no text',
    '<a>1<!--<b>-->2<![CDATA[<&amp;]]>3<?p ?>4</a>',
    ['a', {}, '12<&amp;34'],
  ],
  [
    'what surrounds the document element',
    '\ufeff<?xml version="1.0"?>\r\n<!-- c --><a/>\n<!-- d -->',
    ['a', {}],
  ],
  [
    'names that objects know',
    '<a __proto__="1" constructor="2"/>',
    ['a', { ['__proto__']: '1', constructor: '2' }],
  ],
  ['an end tag with a blank', '<a><b></b ></a >', ['a', {}, ['b', {}]]],
];

test('a tree holds what the text says, and the lossless tree gives the text back', async () => {
  for (const [what, xml, expected] of readable) {
    // As JSON text, the order of the attributes counts too, and an own `__proto__` key is compared
    // like any other.
    assert.deepEqual(JSON.stringify(sketch(parseXmlText(xml))), JSON.stringify(expected), what);
    const both = await parseXmlWithLexicalAsync(bytes(xml));
    assert.deepEqual(sketch(both.tree), sketch(parseXml(bytes(xml))), what);
    // The lossless tree doesn't carry the byte order mark, so it is taken off the expected text;
    // all else must come back unchanged.
    assert.equal(serialize(both.lexical), xml.replace('\ufeff', ''), what);
    assert.deepEqual(both.lexical, parseLossless(xml.replace('\ufeff', '')), what);
  }
});

test('long texts are decoded piece by piece, whatever lies at the borders', async () => {
  // One item takes 79 bytes, with characters of two, three and four bytes, a reference, and line
  // ends of two characters. Repeated 3000 times, it puts borders between pieces at differing
  // places within it.
  const item = `<b c="1 > 0">d &amp; ä€😀</b><!-- <e> --><![CDATA[<f>]]><g/>${'\r\n'.repeat(7)}`;
  for (const text of [`<a>${'ä€😀x'.repeat(20_000)}</a>`, `<a><h>${item.repeat(3000)}</h></a>`]) {
    const { tree, lexical } = await parseXmlWithLexicalAsync(bytes(text));
    assert.deepEqual(tree, parseXml(bytes(text)));
    assert.equal(serialize(lexical), text);
  }
  const plain = bytes(`<a><h>${'<b c="1">d</b>'.repeat(9000)}</h>tail</a>`);
  const [inPieces, atOnce] = [await parseXmlAsync(plain), parseXml(plain)];
  // `ChildEnds` keeps its offsets in private fields, which `deepEqual` can't see, so they are
  // listed for the comparison. A node without an outline makes this throw, which fails the test as
  // well.
  const places = (node: XmlNode) => ({ ...outlineOf(node), ends: [...outlineOf(node)!.ends.listed()] });
  assert.deepEqual(places(inPieces.children[0]!), places(atOnce.children[0]!));
  assert.deepEqual(places(inPieces), places(atOnce));
});

test('what is no XML fails, and says why', () => {
  const refused: [RegExp, string][] = [
    [/DTD\/entity declarations/, '<!DOCTYPE a><a/>'],
    [/DTD\/entity declarations/, '<!DOCTYPE a [<!ENTITY b "c">]><a>&b;</a>'],
    [/attribute w:id twice/, '<a w:id="1" w:id="1"/>'],
    [/Expected one OOXML document element/, '<a/><b/>'],
    [/Expected one OOXML document element/, ' '],
    [/<a> is never closed/, '<a><b/>'],
    [/ends no open element/, '<a><b></a></b>'],
    [/never ends/, '<a b="'],
    [/never ends/, '<a><!-- </a>'],
    [/can't be read/, '<a b=c/>'],
    [/can't be read/, '<a b="1"c="2"/>'],
    [/no XML name/, '<a>1 < 2</a>'],
    [/text outside/, '<a/>b'],
    [/nesting limit/, '<a>'.repeat(2000) + '</a>'.repeat(2000)],
  ];
  for (const [reason, xml] of refused) {
    // No part is named here, so the message is the reason alone.
    assert.throws(() => parseXmlText(xml), { name: 'MalformedXmlError', message: reason }, xml);
  }
});

test('stray ampersands and forbidden characters are read, but not taken for a sound part', () => {
  // Offsets count from 0 in the whole text: in `<a>b & c</a>` the ampersand is at 5. A reference
  // to a forbidden character gives nothing, but one above U+10FFFF stays in the text.
  const malformed: [xml: string, text: string, reason: RegExp][] = [
    ['<a>b & c</a>', 'b & c', /'&' at 5 starts no reference/],
    ['<a>b&#1;c</a>', 'bc', /'&#1;' at 4 references no XML character/],
    ['<a>&#xD800;</a>', '', /references no XML character/],
    ['<a>&#x110000;</a>', '&#x110000;', /references no XML character/],
  ];
  for (const [xml, text, reason] of malformed) {
    const tree = parseXmlText(xml);
    assert.equal(tree.children.map(each => each.text).join(''), text);
    assert.throws(() => strictPart(tree, 'word/a.xml'), { part: 'word/a.xml', reason });
  }
  // Ampersands in CDATA and comments start no reference, so this must not throw.
  strictPart(parseXmlText('<a>b &amp; <![CDATA[&]]><!-- & --></a>'), 'a.xml');
});

test('reading in slices gives the event loop its turns, and can be cancelled', async () => {
  const xml = bytes(`<a>${'<b c="1">d</b>'.repeat(5000)}</a>`);
  let turns = 0;
  const turn = async () => void turns++;
  assert.deepEqual(await parseXmlAsync(xml, { budgetMs: 0, yield: turn }), parseXml(xml));
  assert.ok(turns > 3);
  const abort = new AbortController();
  // The abort comes from within the first yield, when reading has already begun, and not before
  // the call.
  const reading = parseXmlAsync(xml, { signal: abort.signal, budgetMs: 0, yield: async () => abort.abort() });
  await assert.rejects(reading, { name: 'AbortError', message: 'Opening cancelled' });
});

test('the tree is that of a general parser', () => {
  const xml =
    '<w:p w:rsid="00A1"><w:pPr><w:jc w:val="left"/></w:pPr> <w:r><w:t xml:space="preserve"> a &amp; b </w:t></w:r></w:p>';
  // Values must stay text and keep their blanks, or `00A1` and " a & b " might not compare as
  // written.
  const parser = new XMLParser({
    preserveOrder: true,
    ignoreAttributes: false,
    attributeNamePrefix: '',
    removeNSPrefix: true,
    parseAttributeValue: false,
    parseTagValue: false,
    trimValues: false,
  });
  const other = (item: Record<string, unknown>): unknown => {
    if ('#text' in item) return item['#text'];
    // In this parser's ordered output an element is an object with its name as one key and, if it
    // has attributes, `:@` as another.
    const name = Object.keys(item).find(key => key !== ':@')!;
    return [name, item[':@'] ?? {}, ...(item[name] as Record<string, unknown>[]).map(other)];
  };
  assert.deepEqual(sketch(parseXmlText(xml)), other(parser.parse(xml)[0]));
});
