import assert from 'node:assert/strict';
import { test } from 'node:test';
import { SplicedBytes } from '#core/bytes/spliced-bytes.ts';
import { parseXmlReusing } from '#core/reparse/parse-reusing.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { parseXml } from '#core/xml/parse.ts';
import { randomBelow } from '#test-support/random-below.ts';

const encoder = new TextEncoder();

function outcome(read: () => XmlNode): unknown {
  try {
    return read();
  } catch (error) {
    return String(error);
  }
}

const pieces = [
  'x',
  '',
  ' ',
  'é',
  '😀',
  '&amp;',
  '&',
  '<',
  '>',
  '"',
  '</w:p>',
  '<w:p>',
  '<w:p/>',
  '<w:r>y</w:r>',
  '<!--',
  '-->',
  '<!-- c -->',
  '<![CDATA[ & ]]>',
  '<?p q?>',
  '\r\n',
  '</w:body>',
  '<w:p>a</w:p><w:p>b</w:p>',
];

test('random edits give the very tree that a fresh read gives', () => {
  const random = randomBelow(7);
  for (const letter of ['a', 'ü']) {
    const paragraph = (n: number) => `<w:p w:id="${n}"><w:r><w:t>${letter} ${n}</w:t></w:r><!--${n}--></w:p>`;
    const rows = Array.from({ length: 30 }, (_, n) => `<w:tr>${paragraph(n)}</w:tr>`).join('\n');
    const all = Array.from({ length: 40 }, (_, n) => paragraph(n)).join('');
    let text = `<?xml version="1.0"?>\n<w:document a="1"><w:body>${all}<w:tbl>${rows}</w:tbl><w:sectPr/> </w:body></w:document>`;
    let tree = parseXml(encoder.encode(text));
    for (let edit = 0; edit < 1500; edit++) {
      const from = random(text.length);
      const to = Math.min(text.length, from + (random(3) === 0 ? random(90) : random(3)));
      const next = text.slice(0, from) + pieces[random(pieces.length)] + text.slice(to);
      const bytes = encoder.encode(next);
      const reused = outcome(() => parseXmlReusing(bytes, { bytes: encoder.encode(text), tree }));
      const fresh = outcome(() => parseXml(bytes));
      assert.deepEqual(reused, fresh, next.slice(Math.max(from - 40, 0), from + 60));
      if (typeof reused === 'string' || random(4) === 0) continue;
      text = next;
      tree = reused as XmlNode;
    }
  }
});

test('a typed letter reads one paragraph again, and shares all others', () => {
  const paragraphs = Array.from({ length: 100 }, (_, n) => `<p><t>${n}</t></p>`).join('');
  const before = encoder.encode(`<document><body>${paragraphs}</body></document>`);
  const tree = parseXml(before);
  const at = new TextDecoder().decode(before).indexOf('50</t>');
  const after = new SplicedBytes([
    { source: before, start: 0, end: at },
    { source: encoder.encode('é'), start: 0, end: 2 },
    { source: before, start: at, end: before.length },
  ]);
  const next = parseXmlReusing(after, { bytes: before, tree });
  assert.equal(after.isJoined, false);
  assert.equal(next.children[0]!.children[50]!.children[0]!.children[0]!.text, 'é50');
  const shared = next.children[0]!.children.filter(
    (child, index) => child === tree.children[0]!.children[index],
  );
  assert.equal(shared.length, 99);
});
