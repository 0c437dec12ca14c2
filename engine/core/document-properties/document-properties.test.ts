/*
 * Checks reading and editing of the core, extended and custom property parts on plain XML strings,
 * with no package around them. Edits are compared with the exact text or read back through the
 * matching parser, so a case also shows what an edit leaves alone. Passing undefined as the part
 * makes an editor start from an empty one.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { editCoreProperties, parseCoreProperties } from './core-properties.ts';
import { editCustomProperties, isFiletime, parseCustomProperties } from './custom-properties.ts';
import { editExtendedProperties, parseSummaryProperties } from './extended-properties.ts';

const core = `<c:coreProperties xmlns:c="http://schemas.openxmlformats.org/package/2006/metadata/core-properties" xmlns:dc="http://purl.org/dc/elements/1.1/"><x:title xmlns:x="urn:other">No</x:title><dc:title> Plan &amp; <![CDATA[<costs>]]></dc:title><subject>Bare</subject><c:revision>7</c:revision><dcterms:created xmlns:dcterms="http://purl.org/dc/terms/">soon</dcterms:created></c:coreProperties>`;

test('core properties are read by their namespaces, also where a program left them out', () => {
  // The title in `urn:other` is passed over for the `dc` one, whose entity and CDATA text are
  // joined and trimmed. The bare subject counts, and "soon" is no date.
  const read = parseCoreProperties(core);
  assert.deepEqual(
    [read.title, read.subject, read.author, read.revision, read.created],
    ['Plan & <costs>', 'Bare', '', 7, undefined],
  );
  assert.throws(() => parseCoreProperties('<a>'));
});

test('a core property is changed in its place, and a new one takes its own', () => {
  // Category is empty and absent from the part, so no element is made for it.
  const edited = editCoreProperties(core, { subject: 'A<B', keywords: 'one', category: '' });
  assert.equal(
    edited,
    core.replace('Bare', 'A&lt;B').replace('<c:revision>', '<c:keywords>one</c:keywords><c:revision>'),
  );
  assert.equal(parseCoreProperties(editCoreProperties(undefined, { author: 'Ada' })).author, 'Ada');
});

test('company and manager are changed without disturbing the rest', () => {
  const part = editExtendedProperties(undefined, { Company: 'Acme', AppVersion: '16.0000' });
  const edited = editExtendedProperties(part, { Manager: 'Ada & Co' });
  assert.deepEqual(parseSummaryProperties(edited), {
    manager: 'Ada & Co',
    company: 'Acme',
    hyperlinkBase: '',
  });
  // Manager is set after Company but ranks before it in the schema's order, so it is inserted
  // ahead.
  assert.match(edited, /<Manager>.*<Company>.*<AppVersion>/);
  assert.equal(parseSummaryProperties('<broken').company, '');
});

test('custom properties are added, replaced and removed by name', () => {
  const text = (name: string, value: string) => ({ name, kind: 'lpwstr', value });
  const first = editCustomProperties(undefined, { set: [text('Client', 'A & B'), text('Old', '1')] });
  // `client` finds `Client`, and just the value element is replaced, so the stored spelling stays.
  const second = editCustomProperties(first, {
    set: [text('client', 'C'), { name: 'Due', kind: 'filetime', value: '2024-02-29T23:59:59.5Z' }],
    delete: ['old'],
  });
  assert.deepEqual(parseCustomProperties(second), [
    text('Client', 'C'),
    { name: 'Due', kind: 'filetime', value: '2024-02-29T23:59:59.5Z' },
  ]);
  assert.equal(isFiletime('2023-02-29T00:00:00Z'), false);
  // The i4 case is one above the limit: 2147483648 + 0.5 is not below 2 ** 31.
  for (const bad of [
    text(' ', ''),
    { name: 'n', kind: 'i4', value: '2147483648' },
    { name: 'n', kind: 'x', value: '' },
  ])
    assert.throws(() => editCustomProperties(undefined, { set: [bad] }), /custom property/);
});
