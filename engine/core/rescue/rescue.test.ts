/*
 * Checks the rescue of broken Office files, from its single steps up to whole documents. The steps
 * get small hand-made input directly. For whole documents, a sound file is built, cut short, given
 * a wrong bit or robbed of parts; it then goes through `rescueDocument`, and the parts of the zip
 * that comes back are compared with what should be left. The long `letter` is shared by two tests,
 * which work on slices of it and must leave it unchanged.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { deflateSync, strFromU8, unzipSync } from 'fflate';
import { serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { relationshipsPart } from '#core/package/relationships.ts';
import { readZipDirectory } from '#core/zip/directory.ts';
import { packageOf, relationships, slideFile, wordFile } from '#test-support/office-file.ts';
import { contentTypesFor } from './content-types.ts';
import { entryContent, OverBudget } from './entry-content.ts';
import { dataEnd } from './local-entries.ts';
import { rescueDocument } from './rescue-document.ts';
import { toldLosses } from './told-losses.ts';
import { completeEnd } from './whole-ends.ts';

test('an entry is inflated only within its bounds', () => {
  const data = deflateSync(new Uint8Array(1000));
  const entry = { data, method: 8, flags: 0, crc: -1 };
  // The bound for one entry is inclusive: 1000 bytes pass with `entry: 1000`, while 999 gives
  // nothing for that entry and lets the rescue go on with the others.
  assert.equal(entryContent(entry, { left: 5000, entry: 1000 })?.bytes.length, 1000);
  assert.equal(entryContent(entry, { left: 5000, entry: 999 }), undefined);
  // Here the 1000 bytes exceed what is left for the whole file as well as the bound of the entry.
  // The error has to win over a plain undefined, because `rescueDocument` gives up on the file
  // when it catches it.
  assert.throws(() => entryContent(entry, { left: 999, entry: 999 }), OverBudget);
  // Bit 0 of a zip entry's flags marks it as encrypted, so there is nothing to inflate however
  // large the budget is.
  assert.equal(entryContent({ ...entry, flags: 1 }, { left: 5000, entry: 5000 }), undefined);
  // A checksum that doesn't fit still leaves the bytes to work with. They are merely not sound,
  // which lets `rescuedParts` try to mend them or keep them as damaged text.
  assert.equal(entryContent({ ...entry, crc: 1 }, { left: 5000, entry: 5000 })?.isSound, false);
});

test('data ends before its descriptor', () => {
  // The four bytes begin a local entry of a zip, so the place given is where the next entry
  // starts.
  const header = (at: number) => {
    const bytes = new Uint8Array(40);
    bytes.set([80, 75, 3, 4], at);
    return bytes;
  };
  // A descriptor without a signature takes 12 bytes: the checksum and two sizes. With the next
  // entry at 20 the data ends at 20 - 12 = 8. At 5 there is no room for a descriptor, so the data
  // reaches up to the entry itself. With no entry following, the answer is -1.
  assert.deepEqual(
    [dataEnd(header(20), 0), dataEnd(header(5), 0), dataEnd(new Uint8Array(9), 0)],
    [8, 5, -1],
  );
});

const paragraph = (text: string) => `<w:p><w:r>${text}</w:r></w:p>`;
const picture = '<w:drawing><a:blip xmlns:a="a" r:embed="rId1"/></w:drawing>';
/**
 * As 4001 is prime, the 4000 numbers all differ, and they jump about: 0, 3918, 3835 and so on.
 * Text like this shrinks far less than one repeated paragraph would, so that half of the file
 * still holds a long piece of it.
 */
const texts = Array.from({ length: 4000 }, (_, index) =>
  paragraph(`<w:t>${(index * 7919) % 4001}</w:t>`),
).join('');
const website = '<w:hyperlink r:id="rId2"><w:r><w:t>site</w:t></w:r></w:hyperlink>';
/**
 * A picture and a link stand before the long text and a second picture after it. A cut in the
 * middle of the file thus leaves the first references in the text while what they lead to is gone.
 */
const letter = wordFile(paragraph(picture) + paragraph(website) + texts + paragraph(picture), {
  'word/_rels/document.xml.rels': relationships({
    rId1: ['image', 'media/image1.png'],
    rId2: ['hyperlink', 'https://example.com', true],
  }),
  'word/media/image1.png': new Uint8Array(3000),
});
const textOf = (file: Uint8Array, part: string) => strFromU8(unzipSync(file)[part]!);

test('a Word document cut short keeps its text up to there, and names nothing that is gone', () => {
  // Without its last byte the zip has no whole end record, yet its entries are untouched. So
  // nothing may be told as lost, and the text has to be the same byte for byte.
  const end = rescueDocument('docx', letter.slice(0, -1));
  assert.deepEqual(end?.removed, []);
  const parts = unzipSync(letter);
  assert.deepEqual(unzipSync(end!.bytes)['word/document.xml'], parts['word/document.xml']);

  const half = rescueDocument('docx', letter.slice(0, letter.length / 2))!;
  const text = textOf(half.bytes, 'word/document.xml');
  // The picture leaves an empty run behind, as its drawing goes with the image. The link loses its
  // `r:id` but keeps its words, and the elements open at the cut are closed again.
  assert.match(
    text,
    /<w:body><w:p><w:r><\/w:r><\/w:p><w:p><w:r><w:hyperlink><w:r><w:t>site<.*<\/w:body><\/w:document>$/,
  );
  assert.ok(text.length > 10_000 && text.length < parts['word/document.xml']!.length);
  assert.match(half.removed.join(), /Some of the text may be missing or wrong.*Pictures or other objects/);
  // No paragraph, table or content control can be read from so short a piece, so there is no
  // document to give back.
  assert.equal(rescueDocument('docx', letter.slice(0, 300)), undefined);
});

test('one wrong bit costs a repaired document nothing, wherever it lies', () => {
  const part = 'word/document.xml';
  const text = textOf(letter, part);
  const { length } = readZipDirectory(letter).find(({ name }) => name === part)!.data;
  for (let count = 0; count < 24; count++) {
    // Each round starts from a fresh copy; otherwise the wrong bits would add up, and the repair
    // is for a single one.
    const damaged = letter.slice();
    const { data } = readZipDirectory(damaged).find(({ name }) => name === part)!;
    // The rounds spread over the packed data, from its first byte to 23/24 of its length, and take
    // the eight bits of a byte in turn. The flip has to reach `damaged`, so `data` must be a view
    // of it: with a copy the file would stay whole and the test would prove nothing.
    data[Math.floor((length * count) / 24)]! ^= 1 << (count % 8);
    const { bytes, removed } = rescueDocument('docx', damaged)!;
    assert.deepEqual([textOf(bytes, part) === text, removed], [true, []], `bit ${count}`);
  }
});

test('tables, cells and notes in which a text ends are whole', () => {
  const p = '<w:p/>';
  const line = (type: string, id: number) =>
    `<w:footnote w:type="${type}" w:id="${id}"><w:p><w:r><w:${type}/></w:r></w:p></w:footnote>`;
  // A table without rows goes, and so does a row without cells. A table that then ends the body
  // gets a paragraph after it, and a cell or note without one gets its own. Of the two separator
  // notes the sample has one, so the other is added at the end, with the id -1.
  const cases: [text: string, whole: string][] = [
    ['<w:body><w:tbl><w:tblPr/></w:tbl></w:body>', '<w:body></w:body>'],
    [
      `<w:body><w:tbl><w:tr><w:tc>${p}</w:tc></w:tr><w:tr><w:trPr/></w:tr></w:tbl></w:body>`,
      `<w:body><w:tbl><w:tr><w:tc>${p}</w:tc></w:tr></w:tbl>${p}</w:body>`,
    ],
    [`<w:tc><w:tcPr/></w:tc>`, `<w:tc><w:tcPr/>${p}</w:tc>`],
    [
      `<w:footnotes>${line('separator', 0)}<w:footnote w:id="2"></w:footnote></w:footnotes>`,
      `<w:footnotes>${line('separator', 0)}<w:footnote w:id="2">${p}</w:footnote>${line('continuationSeparator', -1)}</w:footnotes>`,
    ],
  ];
  for (const [text, whole] of cases) {
    const tree = parseLossless(text);
    // The tree is changed in place, which is why the same `tree` is written out afterwards.
    completeEnd(tree);
    assert.equal(serialize(tree), whole);
  }
});

test('an object stays when only its link is lost, and a link within the document is none', () => {
  const linked = (id: string) =>
    `<w:drawing><a:hlinkClick xmlns:a="a" r:id="${id}"/><a:blip xmlns:a="a" r:embed="rId1"/></w:drawing>`;
  // `#Start` is a place within the document and needs no part, so its link stays. `gone.xml` is a
  // part the file doesn't have, so that link goes, but the drawing around it still has its picture
  // and must stay.
  const file = wordFile(paragraph(linked('rId2')) + paragraph(linked('rId3')), {
    'word/_rels/document.xml.rels': relationships({
      rId1: ['image', 'media/image1.png'],
      rId2: ['hyperlink', '#Start'],
      rId3: ['hyperlink', 'gone.xml'],
    }),
    'word/media/image1.png': new Uint8Array(30),
  });
  // A zip's end record is 22 bytes long when it has no comment. Cutting it off breaks the file but
  // no entry, so that what changes comes from the rescue of links and not from lost bytes.
  const { bytes } = rescueDocument('docx', file.slice(0, -22))!;
  const text = textOf(bytes, 'word/document.xml');
  assert.match(text, /<w:drawing><a:hlinkClick [^>]*r:id="rId2"\/><a:blip.*<w:drawing><a:blip/);
});

test('an object loses only what a lost picture was in', () => {
  const blip = (id: string) => `<a:blip r:embed="${id}"/>`;
  const pic = (id: string) => `<pic:pic><pic:blipFill>${blip(id)}</pic:blipFill></pic:pic>`;
  const older = (id: string) => `<v:shape><v:imagedata r:id="${id}"/></v:shape>`;
  const words = (text: string) => `<w:txbxContent><w:p>${text}</w:p></w:txbxContent>`;
  const drawing = (text: string) => `<w:drawing>${text}</w:drawing>`;
  const group = (text: string) => drawing(`<wpg:wgp><wpg:grpSpPr/>${text}</wpg:wgp>`);
  const embedded = (picture: string, id: string) =>
    `<w:object><v:shape><v:imagedata${picture}/></v:shape><o:OLEObject r:id="${id}"/></w:object>`;
  // What is lost takes along just the wrapping that would be left with nothing to show. A group
  // stays while one picture is left in it, a shape's fill becomes `noFill`, and words in a text
  // box survive the drawing beside them. A `v:shapetype` alone shows nothing, so it goes too. An
  // embedded object can do without its preview picture, but not without the object itself.
  const cases: [text: string, left: string][] = [
    [group(pic('lost') + pic('kept')), group(pic('kept'))],
    [group(`<wpg:grpSp>${pic('lost')}</wpg:grpSp>`), ''],
    [
      drawing(`<wps:spPr><a:blipFill dpi="0">${blip('lost')}</a:blipFill></wps:spPr>${words('a')}`),
      drawing(`<wps:spPr><a:noFill></a:noFill></wps:spPr>${words('a')}`),
    ],
    [drawing(words(`b${drawing(pic('lost'))}`)), drawing(words('b'))],
    [
      `<w:pict><v:group>${older('lost')}${older('kept')}</v:group></w:pict>`,
      `<w:pict><v:group>${older('kept')}</v:group></w:pict>`,
    ],
    [`<w:pict><v:shapetype/>${older('lost')}</w:pict>`, ''],
    [embedded(' r:id="lost"', 'kept'), embedded('', 'kept')],
    [embedded(' r:id="kept"', 'lost'), ''],
  ];
  // Both ids have a relationship, but `image2.png` is not in the file: the loss is in the target,
  // not in the list of links.
  const file = wordFile(cases.map(([text]) => paragraph(text)).join(''), {
    'word/_rels/document.xml.rels': relationships({
      kept: ['image', 'media/image1.png'],
      lost: ['image', 'media/image2.png'],
    }),
    'word/media/image1.png': new Uint8Array(30),
  });
  const { bytes } = rescueDocument('docx', file.slice(0, -22))!;
  const text = textOf(bytes, 'word/document.xml');
  // Text boxes hold paragraphs of their own. The lookahead therefore accepts an end only before
  // the next sample, the section's properties or the end of the body, so that the matches line up
  // with `cases` one to one.
  const left = Array.from(
    text.matchAll(/<w:p><w:r>(.*?)<\/w:r><\/w:p>(?=<w:p><w:r>|<w:sectPr|<\/w:body>)/g),
    ([, each]) => each,
  );
  assert.deepEqual(
    left,
    cases.map(([, each]) => each),
  );
});

test('without their list, parts have the types that their names and contents tell', () => {
  const shapes = '<c:userShapes xmlns:c="c"/>';
  const parts = new Map([
    ['xl/workbook.xml', ''],
    ['xl/vbaProject.bin', ''],
    ['xl/embeddings/oleObject1.bin', ''],
    ['xl/drawings/drawing1.xml', '<xdr:wsDr/>'],
    ['xl/drawings/drawing2.xml', shapes],
    ['xl/printerSettings/printerSettings1.bin', ''],
  ]);
  // Names alone can't tell the two drawings apart. The last argument answers for a name whether
  // its content is shapes on a chart, as `isChartDrawing` does in a real rescue.
  const { text, unknown, hasMacros } = contentTypesFor(
    [...parts.keys()],
    undefined,
    name => parts.get(name) === shapes,
  );
  // Takes the last piece of each type, such as `chartshapes+xml`, from the entries that name a
  // part.
  const types = Array.from(
    text.matchAll(/PartName="[^"]*" ContentType="[^"]*?([^."/+]+(?:\+xml)?)"/g),
    ([, type]) => type,
  );
  assert.deepEqual(types, [
    'main+xml',
    'vbaProject',
    'oleObject',
    'drawing+xml',
    'chartshapes+xml',
    'printerSettings',
  ]);
  // The type of a workbook ends in `main+xml` with macros or without, so the macros need this
  // check of their own.
  assert.deepEqual([unknown, hasMacros], [[], true]);
});

test('losses are told in plain words, each kind once', () => {
  const embedded = (count: number) =>
    Array.from({ length: count }, (_, index) => `word/embeddings/oleObject${index}.bin`);
  const gone = new Set([...embedded(9), 'word/media/a.png', 'word/header1.xml', 'word/theme/theme1.xml']);
  // Nine objects make one mention, in the order in which the kinds first turn up. The main text
  // and the theme have sentences of their own instead of a place in the lists, and damaged
  // settings are not mentioned.
  assert.deepEqual(
    toldLosses(gone, new Set(['word/document.xml', 'word/comments.xml', 'word/settings.xml'])),
    [
      'Some of the text may be missing or wrong: compare it with an earlier copy.',
      'Damaged, and perhaps incomplete or wrong: comments.',
      'Missing: embedded objects, pictures, films or sounds, headers.',
      'Styles or designs are missing, so that it may look different.',
    ],
  );
});

test('a cut presentation has no link to a lost picture in its older drawings, and no half of a property', () => {
  const drawing = 'ppt/drawings/vmlDrawing1.vml';
  const master = 'ppt/slideMasters/slideMaster1.xml';
  // The master has its `clrMap`, so it counts as worth keeping instead of being replaced by a
  // plain one. Closing the open tags leaves an empty `a:lnSpc`, which has to be taken out, as
  // other programs refuse it.
  const cut = packageOf({
    ...unzipSync(slideFile(['<a/>'])),
    [drawing]: '<xml><v:shape><v:imagedata o:relid="rId1" o:title=""/></v:sha',
    [relationshipsPart(drawing)]: relationships({ rId1: ['image', '../media/image1.wmf'] }),
    [master]: '<p:sldMaster><p:clrMap bg1="lt1"/><a:lvl1pPr><a:lnSpc><a:spcP',
  }).slice(0, -22);
  const { bytes } = rescueDocument('pptx', cut)!;
  assert.match(textOf(bytes, drawing), /<v:imagedata o:title=""\/>/);
  assert.doesNotMatch(textOf(bytes, relationshipsPart(drawing)), /image1/);
  assert.match(textOf(bytes, master), /<a:lvl1pPr><\/a:lvl1pPr>|<a:lvl1pPr\/>/);
});

test('layouts whose master is lost, or ends before it lists them, get a plain one', () => {
  const parts = unzipSync(slideFile(['<a/>']));
  const layout = 'ppt/slideLayouts/slideLayout1.xml';
  const master = 'ppt/slideMasters/slideMaster1.xml';
  const links = { rId1: ['slideMaster', '../slideMasters/slideMaster1.xml'] } as const;
  const rest = Object.entries(parts).filter(([name]) => !name.startsWith('ppt/slideMasters/'));
  // This master ends before its colors, so it is dropped together with its links. Were the links
  // to stay, `replaceLostMasters` would take the master for a whole one and pass it over.
  const half = {
    [master]: '<p:sldMaster><p:cSld><p:txBody>',
    [relationshipsPart(master)]: relationships({}),
  };
  for (const left of [{}, half]) {
    const cut = packageOf({
      ...Object.fromEntries(rest),
      ...left,
      [layout]: '<p:sldLayout/>',
      [relationshipsPart(layout)]: relationships(links),
    }).slice(0, -22);
    const { bytes, removed } = rescueDocument('pptx', cut)!;
    assert.deepEqual(removed, ['Styles or designs are missing, so that it may look different.']);
    // The layout's own link still tells the name of the master, so the plain one is stored under
    // that name and lists the layout as its first link.
    assert.match(textOf(bytes, master), /<p:clrMap .*<p:sldLayoutId id="\d+" r:id="rId1"/);
  }
});

test('a master that lost its links gets its layouts back', () => {
  const master = 'ppt/slideMasters/slideMaster1.xml';
  const { [relationshipsPart(master)]: _, ...parts } = unzipSync(slideFile(['<a/>']));
  const listed = '<p:sldLayoutIdLst><p:sldLayoutId id="9" r:id="rId8"/></p:sldLayoutIdLst>';
  // The text is well formed, so the lack of a `clrMap` doesn't matter and the master is kept. Its
  // old `rId1` meant a picture, but in the new links `rId1` is the layout. The reference must be
  // dropped before the list is written anew, or the picture would point to a layout.
  const cut = packageOf({
    ...parts,
    [master]: `<p:sldMaster><a:blip r:embed="rId1"/>${listed}</p:sldMaster>`,
    'ppt/slideLayouts/slideLayout1.xml': '<p:sldLayout/>',
    'ppt/slideLayouts/_rels/slideLayout1.xml.rels': relationships({
      rId1: ['slideMaster', '../slideMasters/slideMaster1.xml'],
    }),
  }).slice(0, -22);
  const { bytes } = rescueDocument('pptx', cut)!;
  assert.match(
    textOf(bytes, master),
    /<a:blip\/><p:sldLayoutIdLst><p:sldLayoutId id="\d+" r:id="rId1"\/><\/p:sldLayoutIdLst>/,
  );
  // The layouts come first in the new links, then the theme that has the same number as the
  // master.
  assert.match(textOf(bytes, relationshipsPart(master)), /slideLayout1.*theme1/);
});

test('a layout that lost its links goes back to the master that lists it', () => {
  const parts = unzipSync(slideFile(['<a/>']));
  const master = 'ppt/slideMasters/slideMaster1.xml';
  // The layout has no links, so on its own it belongs to no master. `leadToMasters` has to read
  // the master's links first and write the way back, as the grouping by master comes after it.
  const cut = packageOf({
    ...parts,
    [master]:
      '<p:sldMaster><p:sldLayoutIdLst><p:sldLayoutId id="9" r:id="rId1"/></p:sldLayoutIdLst></p:sldMaster>',
    [relationshipsPart(master)]: relationships({ rId1: ['slideLayout', '../slideLayouts/slideLayout1.xml'] }),
    'ppt/slideLayouts/slideLayout1.xml': '<p:sldLayout/>',
  }).slice(0, -22);
  const { bytes } = rescueDocument('pptx', cut)!;
  assert.match(
    textOf(bytes, 'ppt/slideLayouts/_rels/slideLayout1.xml.rels'),
    /\/slideMaster" Target="..\/slideMasters\/slideMaster1.xml"/,
  );
});

test('slides come back in the order of their numbers where the list of them is lost', () => {
  const parts = unzipSync(slideFile(['<a/>', '<b/>']));
  // The slides themselves stay, but their order, the links to them and the types of the parts have
  // to be made up from names alone.
  for (const part of ['ppt/presentation.xml', 'ppt/_rels/presentation.xml.rels', '[Content_Types].xml'])
    delete parts[part];
  const { bytes, removed } = rescueDocument('pptx', packageOf(parts).slice(0, -22))!;
  assert.deepEqual(removed, ['Slides may be missing or stand in another order.']);
  // Ids of slides start at 256, so the second slide gets 257. The names `slide1` and `slide2` have
  // to match the ids in the links checked next.
  assert.match(textOf(bytes, 'ppt/presentation.xml'), /r:id="slide1"\/><p:sldId id="257" r:id="slide2"/);
  assert.match(
    textOf(bytes, 'ppt/_rels/presentation.xml.rels'),
    /Id="slide2"[^>]*Target="slides\/slide2.xml"/,
  );
  assert.match(
    textOf(bytes, '[Content_Types].xml'),
    /slide2.xml" ContentType="[^"]*presentationml.slide\+xml/,
  );
});
