// One writer puts the same parts into every kind of document.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { joinedBytes } from '#core/bytes/spliced-bytes.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { relationships, sheetFile, slideFile, withPart, wordFile } from '#test-support/office-file.ts';
import { changedPackage } from './changed-package.ts';
import { copyPart } from './copy-part.ts';
import { OfficePackage } from './office-package.ts';
import { linkAddress, relationshipsPart } from './relationships.ts';
import { StagedParts } from './staged-parts.ts';

type Change = (parts: StagedParts) => void;

const ooxml = 'application/vnd.openxmlformats-officedocument';
const chartNamespaces =
  'xmlns:c="http://schemas.openxmlformats.org/drawingml/2006/chart" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"';
const workbook = sheetFile({ Data: '<sheetData/>' });
const picture = new Uint8Array([0x47, 0x49, 0x46, 0x38]);

/**
 * StagedParts only reads from pkg and keeps the changes to itself, so the file has to come from
 * the package that changedPackage makes of both.
 */
function inPackage(file: Uint8Array, change: Change): Uint8Array {
  const pkg = new OfficePackage(file);
  const parts = new StagedParts(pkg);
  change(parts);
  return changedPackage(pkg, parts).toBytesView();
}

/**
 * A deck has no OfficePackage here: changeDeckParts puts the changes into the same map that
 * writePackage then saves.
 */
function inDeck(file: Uint8Array, change: Change): Uint8Array {
  const parts = new LazyPartMap(file);
  changeDeckParts(parts, change);
  return writePackage(parts);
}

/**
 * The owner is the part that gets the links. Its first folder, such as "xl", is where addThree
 * puts the new parts.
 */
const documents = {
  'a Word document': { file: wordFile('<w:p/>'), owner: 'word/document.xml', edit: inPackage },
  'a workbook': { file: sheetFile({ One: '' }), owner: 'xl/worksheets/sheet1.xml', edit: inPackage },
  'a deck': { file: slideFile(['']), owner: 'ppt/slides/slide1.xml', edit: inDeck },
} as const;

/** Gives the ids by which the owner names them. */
function addThree(parts: StagedParts, owner: string): ReadonlySet<string> {
  const folder = owner.slice(0, owner.indexOf('/'));
  // The r:id stays empty at first, because the id exists only once the chart and its workbook are
  // both added and related.
  const xml = `<c:chartSpace ${chartNamespaces}><c:chart><c:plotArea/></c:chart><c:externalData r:id=""/></c:chartSpace>`;
  const chart = parts.add(`${folder}/charts/chart1.xml`, xml, `${ooxml}.drawingml.chart+xml`);
  const data = parts.add(`${folder}/embeddings/Workbook1.xlsx`, workbook, `${ooxml}.spreadsheetml.sheet`);
  const id = parts.relate(chart, 'package', data);
  // The tree must come from write, not read: a frozen tree is copied and staged there, so that the
  // attribute ends up in the saved part.
  setAttribute(first(first(parts.write(chart)), 'externalData')!, 'r:id', id);
  const comments = parts.add(`${folder}/comments1.xml`, '<comments/>', `${ooxml}.test.comments+xml`);
  const image = parts.add(`${folder}/media/image1.gif`, picture, 'image/gif');
  // Only the owner's links are given. The workbook hangs on the chart, so it has to go with the
  // chart when these ids are unlinked.
  return new Set([
    parts.relate(owner, 'chart', chart),
    parts.relate(owner, 'comments', comments),
    parts.relate(owner, 'image', image),
  ]);
}

for (const [name, { file, owner, edit }] of Object.entries(documents)) {
  test(`a chart with its workbook, comments and a picture go into ${name}, and out again`, () => {
    let ids: ReadonlySet<string> = new Set();
    const saved = edit(file, parts => {
      // Only the ids of the first three are kept. The second call wants the same names, finds them
      // taken and gets the next number, as chart2.xml after chart1.xml.
      ids = addThree(parts, owner);
      addThree(parts, owner);
    });
    const read = new StagedParts(new OfficePackage(saved));
    const folder = owner.slice(0, owner.indexOf('/'));
    // A slide also links to its layout, which was there before and would upset the comparison.
    const targets = read
      .relationships(owner)
      .flatMap(each => (each.target.includes('ayout') ? [] : each.target));
    assert.deepEqual(targets, [
      ...['charts/chart1.xml', 'comments1.xml', 'media/image1.gif'].map(part => `${folder}/${part}`),
      ...['charts/chart2.xml', 'comments2.xml', 'media/image2.gif'].map(part => `${folder}/${part}`),
    ]);
    assert.deepEqual(
      targets.map(part => read.contentType(part)),
      [`${ooxml}.drawingml.chart+xml`, `${ooxml}.test.comments+xml`, 'image/gif'].concat(
        `${ooxml}.drawingml.chart+xml`,
        `${ooxml}.test.comments+xml`,
        'image/gif',
      ),
    );
    // Each name is numbered by itself, and the second chart must lead to the second workbook, not
    // share the first.
    const [data] = read.relationships(`${folder}/charts/chart2.xml`);
    assert.equal(data?.target, `${folder}/embeddings/Workbook2.xlsx`);
    assert.equal(
      attribute(first(first(read.read(`${folder}/charts/chart2.xml`)), 'externalData'), 'id'),
      data.id,
    );
    assert.deepEqual(new OfficePackage(joinedBytes(read.bytes(data.target))).partNames().length, 5);

    const emptied = edit(saved, parts => {
      // The two sets go by different ways: the first by the ids of its links, the second by part
      // name, where remove looks up the links itself. Neither names a workbook; each goes because
      // only its chart led there.
      parts.unlink(owner, ids);
      for (const part of targets.slice(3)) parts.remove(part);
    });
    // Equal names also show that no relationships part is left behind for the owner or the charts.
    assert.deepEqual(new OfficePackage(emptied).partNames(), new OfficePackage(file).partNames());
  });
}

test('what something else leads to stays when a link to it goes', () => {
  // The picture a.png has two links to it, one from the document and one from the header.
  const links = { rId1: ['image', 'media/a.png'], rId2: ['header', 'header1.xml'] } as const;
  const file = wordFile('<w:p/>', {
    'word/_rels/document.xml.rels': relationships({ ...links, rId3: ['chart', 'gone/chart1.xml'] }),
    'word/header1.xml': '<w:hdr/>',
    'word/_rels/header1.xml.rels': relationships({
      rId1: ['image', 'media/a.png'],
      rId2: ['image', 'b.png'],
    }),
    'word/media/a.png': picture,
    'word/b.png': picture,
  });
  const parts = new StagedParts(new OfficePackage(file));
  // No part has this name, but rId3 still leads to it. A new part there would become the target of
  // that old link, so number 1 counts as taken and 2 is given.
  assert.equal(parts.freeName('word/gone/chart1.xml'), 'word/gone/chart2.xml');
  // The picture can still be reached from the document by way of the header.
  parts.unlink('word/document.xml', new Set(['rId1']));
  assert.equal(parts.has('word/media/a.png'), true);
  // With the header go its relationships part and both pictures. The document's own relationships
  // part stays, as rId3 is still in it.
  parts.unlink('word/document.xml', new Set(['rId2']));
  assert.deepEqual(
    parts.partNames().filter(name => name.startsWith('word/')),
    ['word/document.xml', 'word/_rels/document.xml.rels'],
  );
});

test('a part is copied with all that it leads to, also where it leads back', () => {
  const file = slideFile(['']);
  const source = new StagedParts(new OfficePackage(file));
  const owner = 'ppt/slides/slide1.xml';
  addThree(source, owner);
  // This closes a circle from slide to comments and back, which a copy must follow without end or
  // a second slide.
  source.relate('ppt/comments1.xml', 'slide', owner);
  const parts = new StagedParts(new OfficePackage(file));
  const copy = copyPart(parts, source, owner, {
    standIn: ({ type, target }) => (type.endsWith('/slideLayout') ? target : undefined),
  });
  assert.equal(copy, 'ppt/slides/slide2.xml');
  assert.deepEqual(
    parts.relationships(copy).map(({ target }) => target),
    [
      'ppt/slideLayouts/slideLayout1.xml',
      'ppt/charts/chart1.xml',
      'ppt/comments1.xml',
      'ppt/media/image1.gif',
    ],
  );
  // The link back must lead to the copy, slide2.xml, and not to the slide1.xml that was there
  // before.
  assert.equal(parts.related('ppt/comments1.xml', 'slide'), copy);
  assert.equal(parts.contentType(copy), `${ooxml}.presentationml.slide+xml`);
  // What comes from another kind of document goes where this one keeps its parts.
  const word = new StagedParts(new OfficePackage(wordFile('<w:p/>')));
  // The folder changes from word to ppt, and chart1.xml and Workbook1.xlsx are taken there by the
  // first copy, so both get number 2.
  addThree(word, 'word/document.xml');
  assert.equal(copyPart(parts, word, 'word/charts/chart1.xml'), 'ppt/charts/chart2.xml');
  assert.equal(parts.has('ppt/embeddings/Workbook2.xlsx'), true);
});

test('new parts of a strict document are in its edition', () => {
  const strict = 'http://purl.oclc.org/ooxml';
  // The edition is told by the package's own relationships, so this one type is enough to make the
  // document strict.
  const main = [`${strict}/officeDocument/relationships/officeDocument`, 'word/document.xml'] as const;
  const file = wordFile('<w:p/>', { '_rels/.rels': relationships({ rId1: main }) });
  const parts = new StagedParts(new OfficePackage(file));
  addThree(parts, 'word/document.xml');
  const [chart] = parts.relationships('word/document.xml');
  assert.equal(chart?.type, `${strict}/officeDocument/relationships/chart`);
  // The chart was added with the usual namespaces; add turns them into the strict ones because it
  // got the XML as a string.
  const text = new TextDecoder().decode(joinedBytes(parts.bytes(chart.target)));
  assert.match(text, /xmlns:c="http:\/\/purl.oclc.org\/ooxml\/drawingml\/chart"/);
});

test('the links of a copied part have their type, also where the package tells it of each part by itself', () => {
  // Without this default, a new relationships part has no type unless take writes an entry for it.
  const file = withPart(slideFile(['']), '[Content_Types].xml', types =>
    types.replace(/<Default Extension="rels"[^>]*>/, ''),
  );
  const parts = new StagedParts(new OfficePackage(file));
  const copy = copyPart(parts, parts, 'ppt/slides/slide1.xml', { standIn: ({ target }) => target });
  assert.match(parts.contentType(relationshipsPart(copy))!, /relationships\+xml$/);
});

test('what is typed as a link is stored as an address, so that other programs keep it whole', () => {
  const cases = {
    'https://e.org/a%20b?c=1#d': 'https://e.org/a%20b?c=1#d',
    'https://e.org/#a#b': 'https://e.org/#a%23b',
    'http://[::1]/a[1]': 'http://[::1]/a%5B1%5D',
    'http://[': 'http://%5B',
    '100%zz': '100%25zz',
  };
  for (const [typed, stored] of Object.entries(cases)) assert.equal(linkAddress(typed), stored);
});
