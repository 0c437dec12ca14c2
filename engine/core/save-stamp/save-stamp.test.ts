/*
 * Checks what saving does to the properties of a Word document and to the names of people in it.
 * The tests build small packages in memory, run them through the save-stamp functions and compare
 * the XML that comes out, mostly as text. stampSaveProperties hands back only parts, so a test
 * reads these directly or adopts them into its package first, while DocumentStamps and
 * withoutNames hand back a whole package. Stamps are made with one fixed time, so that the
 * expected text doesn't depend on the clock.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { editCoreProperties } from '#core/document-properties/core-properties.ts';
import { readDocumentProperties } from '#core/document-properties/package-properties.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { withoutNames } from '#core/save-stamp/anonymous.ts';
import { DocumentStamps } from '#core/save-stamp/document-stamps.ts';
import { removesPersonalInformation, xmlParts } from '#core/save-stamp/personal-information.ts';
import { stampSaveProperties } from '#core/save-stamp/stamp.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';

/**
 * The milliseconds are there to be dropped: a stamp holds whole seconds, or whole minutes on
 * request.
 */
const at = new Date('2024-05-06T12:34:56.789Z');
const text = (bytes: Uint8Array | undefined) => new TextDecoder().decode(bytes);
const coreType = 'http://schemas.openxmlformats.org/package/2006/relationships/metadata/core-properties';
/**
 * The part has an unusual name, so that only its relationship leads to it and not the usual
 * docProps/core.xml.
 */
const withCore = (core: string) =>
  new OfficePackage(
    wordFile('', {
      '_rels/.rels': relationships({
        rId1: ['officeDocument', 'word/document.xml'],
        rId2: [coreType, '/services/p.xml'],
      }),
      'services/p.xml': core,
    }),
  );

test('a save writes who made it, when and how often, and nothing else', () => {
  // The expected result is this very string with three replacements, so a change to the unknown
  // element, the odd prefixes or the order fails the test.
  const core =
    '<c:coreProperties xmlns:c="http://schemas.openxmlformats.org/package/2006/metadata/core-properties" xmlns:t="http://purl.org/dc/terms/"><x>1</x><c:lastModifiedBy /><c:revision>7</c:revision><c:category/></c:coreProperties>';
  // The 9 given here wins over the 7 in the part, so 10 is written. The name is trimmed and
  // escaped.
  const stamped = stampSaveProperties(withCore(core), {
    by: ' A & B ',
    revision: true,
    previousRevision: 9,
    at,
  });
  // The relationships name the part already, so they aren't among the changed parts.
  assert.deepEqual(Object.keys(stamped), ['services/p.xml']);
  assert.equal(
    text(stamped['services/p.xml']),
    core
      .replace('<c:lastModifiedBy />', '<c:lastModifiedBy>A &amp; B</c:lastModifiedBy>')
      .replace('>7<', '>10<')
      .replace(
        '<c:category/>',
        '<t:modified xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance" xsi:type="t:W3CDTF">2024-05-06T12:34:56Z</t:modified><c:category/>',
      ),
  );
  // Both errors reach the caller here; DocumentStamps catches such errors and hands back the
  // package unstamped.
  assert.throws(() => stampSaveProperties(withCore(core), { at: new Date('x') }), /needs a valid time/);
  assert.throws(() => stampSaveProperties(withCore(' '), { at }), /no root element/);
});

test('a document without core properties gets them', () => {
  const pkg = new OfficePackage(wordFile(''));
  // There is no earlier revision to count on from, so this is 1, and minute precision turns
  // 12:34:56 into 12:34:00.
  const stamped = stampSaveProperties(pkg, { revision: true, at, precision: 'minute' });
  // The new relationship and content type can be read through the package only once it has these
  // parts.
  for (const [name, bytes] of Object.entries(stamped)) pkg.adoptPart(name, bytes);
  assert.match(text(pkg.bytes('docProps/core.xml')), /<cp:revision>1<.*>2024-05-06T12:34:00Z</);
  assert.deepEqual(
    pkg.relationships('').map(each => [each.id, each.target]),
    [
      ['rId1', 'word/document.xml'],
      ['rId2', 'docProps/core.xml'],
    ],
  );
  assert.match(text(pkg.bytes('[Content_Types].xml')), /PartName="\/docProps\/core.xml"/);
});

test('settings that ask for no names are heard', () => {
  // An unprefixed val isn't in Word's namespace and doesn't count, which leaves a bare element,
  // and that means yes. An element of the same name in another namespace is passed over.
  const asked: [string, boolean][] = [
    ['<w:removePersonalInformation/>', true],
    ['<w:removePersonalInformation w:val=" OFF "/>', false],
    ['<w:removePersonalInformation val="0"/>', true],
    ['<x:removePersonalInformation xmlns:x="other"/>', false],
    ['', false],
  ];
  for (const [setting, expected] of asked) {
    const pkg = new OfficePackage(
      wordFile('', {
        'word/_rels/document.xml.rels': relationships({ rId1: ['settings', 'settings.xml'] }),
        'word/settings.xml': `<w:settings ${wordNamespaces}>${setting}</w:settings>`,
      }),
    );
    assert.equal(removesPersonalInformation(pkg, 'word/document.xml'), expected, setting);
    // Names are judged in lower case by content type and ending alone, so Y.XML passes without
    // being put into the package.
    const names = ['word/settings.xml', 'word/_rels/document.xml.rels', 'a.png', 'x/Y.XML'];
    assert.deepEqual(names.map(xmlParts(pkg)), [true, false, false, true]);
  }
});

test('saves of an open document count on, copies that never became its file do not', () => {
  const pkg = new OfficePackage(wordFile('<w:p/>'));
  const stamps = new DocumentStamps();
  const revision = () =>
    text(stamps.stamped(pkg, 'Anna', at).bytes('docProps/core.xml')).match(/revision>(\d+)</)?.[1];
  // Neither copy was confirmed by saved(), so both start from the same state and get the same
  // number.
  assert.deepEqual([revision(), revision()], ['1', '1']);
  stamps.saved();
  // This copy carries 2 but isn't confirmed either, so the properties told below still have
  // revision 1.
  assert.equal(revision(), '2');
  assert.equal(pkg.has('docProps/core.xml'), false);
  const { core } = stamps.told(readDocumentProperties(pkg));
  assert.deepEqual(
    [core.revision, core.modified?.getMinutes()],
    [1, at.getMinutes()],
    'what was only copied since does not count',
  );
  // XML that breaks off can't be parsed; the very same package object has to come back, not a
  // copy.
  const damaged = withCore('<c:coreProperties><c:rev');
  assert.equal(stamps.stamped(damaged, 'Anna', at), damaged, 'nobody loses a save over damaged properties');
});

test('the small picture of a document goes with the first change', () => {
  const pkg = new OfficePackage(
    wordFile('<w:p/>', {
      '_rels/.rels': relationships({
        rId1: ['officeDocument', 'word/document.xml'],
        rId2: ['metadata/thumbnail', 'docProps/thumbnail.jpeg'],
      }),
      'docProps/thumbnail.jpeg': new Uint8Array(9),
    }),
  );
  const saved = new DocumentStamps().stamped(pkg, 'Anna', at);
  assert.deepEqual([saved.has('docProps/thumbnail.jpeg'), saved.has('word/document.xml')], [false, true]);
  // The relationship has to go along with the part, or it would name one that is no longer there.
  assert.equal(
    saved.relationships('').some(({ type }) => type.endsWith('thumbnail')),
    false,
  );
});

test('a document that asks for no names is saved without any', () => {
  const mark = 'w:author="Anna Berg" w:initials="AB" w:date="2025-01-01T00:00:00Z"';
  const pkg = new OfficePackage(
    wordFile(`<w:p><w:ins w:id="1" ${mark}><w:r><w:t>said w:author="Anna" once</w:t></w:r></w:ins></w:p>`, {
      '_rels/.rels': relationships({
        rId1: ['officeDocument', 'word/document.xml'],
        rId2: [coreType, '/package/services/metadata/core-properties/1.psmdcp'],
      }),
      'package/services/metadata/core-properties/1.psmdcp':
        '<cp:coreProperties xmlns:cp="c" xmlns:dc="d"><dc:creator>Anna Berg</dc:creator><dc:title>T</dc:title></cp:coreProperties>',
      'word/people.xml':
        '<w15:people xmlns:w15="p"><w15:person w15:author="Anna Berg"><w15:presenceInfo w15:userId="anna@berg"/></w15:person></w15:people>',
    }),
  );
  const saved = withoutNames(pkg);
  const all = saved.partNames().map(part => text(saved.bytes(part)));
  // Looks for Berg and not for Anna, since Anna rightly stays in the text of the run.
  assert.doesNotMatch(all.join(''), /Berg|"AB"|2025/);
  // What looks like an author attribute in the text is the person's own writing: only tags may
  // change.
  assert.match(all.join(''), /<w:ins w:id="1" w:author="Author"><w:r><w:t>said w:author="Anna" once</);
  assert.match(all.join(''), /<dc:title>T</);
});

test('who takes the author out of a document is not named by its next save', () => {
  const core = (creator: string, by: string) =>
    `<cp:coreProperties xmlns:cp="http://schemas.openxmlformats.org/package/2006/metadata/core-properties" xmlns:dc="http://purl.org/dc/elements/1.1/"><dc:creator>${creator}</dc:creator><cp:lastModifiedBy>${by}</cp:lastModifiedBy></cp:coreProperties>`;
  // Clearing the author clears the last saver too, and both being empty is what keeps the next
  // save from writing a name.
  const emptied = editCoreProperties(core('Ann', 'Ann'), { author: '' });
  assert.equal(emptied, core('', ''));
  const saved = (xml: string) =>
    text(stampSaveProperties(withCore(xml), { by: 'Ann', at })['services/p.xml']);
  assert.doesNotMatch(saved(emptied), /Ann/);
  // An empty author alone isn't enough for that: with Bob still named, Ann takes his place.
  assert.match(saved(core('', 'Bob')), />Ann<\/cp:lastModifiedBy>/);
});
