/*
 * Sends small hand-built slides through the converters between slides, worksheets and Word
 * documents, and checks the markup or the parsed shapes that come out. The helpers at the top
 * write slide markup as strings, and the tests vary it with `replace`. What passes between the
 * converters is the packed form, which `unpackObjects` opens for a look at its boxes and its
 * drawing. Some tests read a part's raw text, because the spelling of the markup is what other
 * programs depend on, while others parse the slide again and look at its shapes.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { first } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { sheetFile, slideFile, withPart } from '#test-support/office-file.ts';
import { copiedObjects, packObjects, pasteObjects, unpackObjects } from '#xlsx/edit/objects/copy-objects.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { objectsInDocument } from './objects-in-document.ts';
import { objectsOfDocument } from './objects-of-document.ts';
import { objectsOfSlide } from './objects-of-slide.ts';
import { objectsOnSlide } from './objects-on-slide.ts';

/**
 * `kind` goes into both the outer and the inner element name, so 'GrpSp' gives `p:nvGrpSpPr`
 * around `p:cNvGrpSpPr`. `more` lands inside `p:cNvPr`, the place for a click link.
 */
const identity = (id: number, kind: string, more = '') =>
  `<p:nv${kind}Pr><p:cNvPr id="${id}" name="Object ${id}">${more}</p:cNvPr><p:cNv${kind}Pr/><p:nvPr/></p:nv${kind}Pr>`;
/**
 * At 12700 EMU to the point this is 100 by 20 points, 1 point from the top. `turn` is pasted in as
 * raw attribute text, so it has to bring its own leading space.
 */
const place = (x: number, turn = '') =>
  `<a:xfrm${turn}><a:off x="${x}" y="12700"/><a:ext cx="1270000" cy="254000"/></a:xfrm>`;
/**
 * The text spells out a tag name, once bare and once escaped, so that a change of prefixes that
 * reaches into text as well as markup shows up. The link jumps to the next slide, which means
 * nothing on a worksheet.
 */
const shape = (id: number, x: number, turn?: string) =>
  `<p:sp>${identity(id, 'Sp', '<a:hlinkClick r:id="" action="ppaction://hlinkshowjump?jump=nextslide"/>')}<p:spPr>${place(x, turn)}<a:prstGeom prst="star5"><a:avLst/></a:prstGeom></p:spPr><p:txBody><a:bodyPr/><a:p><a:r><a:t>p:sp &lt;p:sp&gt;</a:t></a:r></a:p></p:txBody></p:sp>`;
/**
 * The group and its member 6 have the same frame, so the group adds a level of nesting without
 * moving anything.
 */
const group = `<p:grpSp>${identity(5, 'GrpSp')}<p:grpSpPr>${place(0)}</p:grpSpPr>${shape(6, 0)}</p:grpSp>`;
const table = `<p:graphicFrame>${identity(7, 'GraphicFrame')}</p:graphicFrame>`;

test('shapes go from slides to worksheets and back with their text, turn and members', () => {
  // Size, alignment and fill are all given here, but the worksheet is expected to take over the
  // size alone.
  const usual =
    '<p:defaultTextStyle><a:lvl1pPr algn="ctr"><a:defRPr sz="1800"><a:solidFill/></a:defRPr></a:lvl1pPr></p:defaultTextStyle>';
  const made = slideFile([shape(3, 127_000) + shape(4, 2_540_000, ' rot="5400000"') + group + table]);
  // `$&` puts the matched closing tag back behind the inserted style.
  const file = withPart(made, 'ppt/presentation.xml', text =>
    text.replace('</p:presentation>', `${usual}$&`),
  );
  // One object that can't go makes the whole result undefined, although shape 3 could go by
  // itself.
  assert.equal(objectsOfSlide(file, [3, 7]), undefined);
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  const geometry = printedGeometry(sheetGeometry(editor.book.sheets[0]!, 7));
  // On the slide, shape 4 is 100 by 20 points at (200, 1), so its centre is (250, 11). After a
  // quarter turn it covers 20 by 100 around the same centre, which starts at x = 250 - 10 = 240
  // and y = 11 - 50 = -39.
  const taken = unpackObjects(objectsOfSlide(file, [3, 4, 5])!);
  // The turned one covers what it covers on the slide.
  assert.deepEqual(taken.boxes.get('4'), { x: 240, y: -39, width: 20, height: 100 });
  // The sheet begins without a drawing, so what is read next was made by this paste.
  const ids = pasteObjects(editor, 1, 'Paste', taken, { x: 0, y: 50 }, geometry);
  const drawing = new TextDecoder().decode(editor.book.package.partPeek('xl/drawings/drawing1.xml'));
  assert.match(drawing, /<a:lstStyle><a:lvl1pPr><a:defRPr sz="1800"\/><\/a:lvl1pPr>/);
  // The text of the shapes can't trip this check, since its angle brackets are escaped and `<p:`
  // therefore matches real elements alone.
  assert.doesNotMatch(drawing, /<p:|nvPr\/>|hlinkClick/);
  // Shapes 3 and 4 and the group's member 6 bring the text once apiece. A lower count means that
  // text was lost or rewritten.
  assert.equal(drawing.match(/p:sp &lt;p:sp&gt;/g)?.length, 3);

  // The boxes are made up from the new ids, spaced 100 points apart for consecutive ids, because
  // this half of the test is about markup and not about places.
  const boxes = ids.map(id => ({ id, box: { x: Number(id) * 100, y: 0, width: 100, height: 20 } }));
  const back = objectsOnSlide(file, packObjects(copiedObjects(editor, 1, boxes)))!;
  // The group counts once here; its member gets no entry of its own.
  assert.equal(back.ids.length, 3);
  const slide = new TextDecoder().decode(new OfficePackage(back.file).bytes('ppt/slides/slide1.xml'));
  // `file` has a table on its slide, so the absence of `graphicFrame` also shows that the slide's
  // former objects are not in the result. The five `p:nvPr` expected below are those of shapes 3
  // and 4, the group, its member and the slide's own root.
  assert.doesNotMatch(slide, /<xdr:|macro=|graphicFrame/);
  // With that of the slide itself.
  assert.equal(slide.match(/<p:nvPr\/>/g)?.length, 5);
  // Text that says nothing of its size is as small as on worksheets.
  assert.doesNotMatch(slide, /sz="1100"/);
  // This source has no default text style, unlike `file`, so nothing states a size for its text.
  // The size must then be written on the run itself, or the 18 points of `file` would apply; 1100
  // is 11 points in hundredths.
  const small = objectsOnSlide(file, objectsOfSlide(slideFile([shape(3, 0)]), [3])!)!;
  assert.match(
    new TextDecoder().decode(new OfficePackage(small.file).bytes('ppt/slides/slide1.xml')),
    /<a:rPr sz="1100"/,
  );
});

test('shapes go to Word documents and back with the look of their text', () => {
  // Drawings count sizes in hundredths of a point and Word in half points, so 1400 is 14 points
  // and has to arrive as 28.
  const look = '<a:rPr sz="1400" b="1" u="sng"><a:solidFill><a:schemeClr val="tx1"/></a:solidFill></a:rPr>';
  // A string pattern replaces the first match alone, which is enough for a shape with one run. The
  // paragraph properties have to stand before the run, and the look inside it.
  const rich = shape(3, 0)
    .replace('<a:r>', `<a:pPr algn="r"/><a:r>${look}`)
    .replace('<a:bodyPr/>', '<a:bodyPr wrap="square"><a:spAutoFit/></a:bodyPr>');
  const packed = objectsOfSlide(slideFile([rich + group]), [3, 5])!;
  const file = objectsInDocument(packed)!;
  const document = new TextDecoder().decode(new OfficePackage(file).bytes('word/document.xml'));
  assert.match(
    document,
    /<w:jc w:val="right"\/><w:rPr><w:sz w:val="28"\/><\/w:rPr><\/w:pPr><w:r><w:rPr><w:b\/><w:color w:val="auto" w:themeColor="text1"\/><w:sz w:val="28"\/><w:u w:val="single"\/>/,
  );
  assert.match(document, /<wpg:wgp>.*<wps:wsp>/);
  assert.match(document, /<wps:bodyPr wrap="square"><a:spAutoFit\/><\/wps:bodyPr>/);
  const back = unpackObjects(objectsOfDocument(file)!);
  // One star is shape 3 and the other is the member of the group, so a lost member would leave
  // one.
  assert.equal(document.match(/prst="star5"/g)?.length, 2);
  assert.deepEqual(
    [...back.boxes.values()].map(({ width, height }) => [width, height]),
    [
      [100, 20],
      [100, 20],
    ],
  );
  // Any visible text beside the drawings makes the document ordinary text, which is not to be
  // taken as objects.
  const withText = withPart(file, 'word/document.xml', xml =>
    xml.replace('<w:p>', '<w:p><w:r><w:t>more</w:t></w:r>'),
  );
  assert.equal(objectsOfDocument(withText), undefined);
});

test('a picture that is turned gets its room in the line of a document', () => {
  const picture = (turn: string) =>
    `<p:pic>${identity(3, 'Pic')}<p:blipFill/><p:spPr>${place(0, turn)}</p:spPr></p:pic>`;
  // The picture goes alone, which is what puts it in the line of text as `wp:inline`; with a
  // second object it would float and this pattern would find nothing.
  const room = (turn: string) => {
    const file = objectsInDocument(objectsOfSlide(slideFile([picture(turn)]), [3])!)!;
    const document = new TextDecoder().decode(new OfficePackage(file).bytes('word/document.xml'));
    return /<wp:inline .*<wp:effectExtent (.*?)\/>/.exec(document)?.[1];
  };
  assert.equal(room(''), 'l="0" t="0" r="0" b="0"');
  // Turned upright, 100 by 20 points reaches 40 points beyond the frame above and below, and 40 ×
  // 12700 is 508000. Sideways it gets narrower, so no room is added there.
  assert.equal(room(' rot="5400000"'), 'l="0" t="508000" r="0" b="508000"');
});

test('a photo keeps its proportions on its way to documents and back', () => {
  // The lock is put on the picture's own properties, where slides keep it.
  const locked = identity(3, 'Pic').replace(
    '<p:cNvPicPr/>',
    '<p:cNvPicPr><a:picLocks noChangeAspect="1"/></p:cNvPicPr>',
  );
  const slide = slideFile([`<p:pic>${locked}<p:blipFill/><p:spPr>${place(0)}</p:spPr></p:pic>`]);
  const document = objectsInDocument(objectsOfSlide(slide, [3])!)!;
  // Other programs say it of the frame alone.
  const usual = withPart(document, 'word/document.xml', xml => xml.replace(/<a:picLocks[^>]*>/, ''));
  // With the picture's own lock removed, the one on the document's frame is all that is left to
  // bring the proportions back.
  const back = objectsOnSlide(slide, objectsOfDocument(usual)!)!;
  assert.equal(parsePptx(back.file).slides[0]!.shapes[0]!.locks?.aspect, true);
});

test('connectors stay attached to what comes along, wherever a group goes', () => {
  const end = (name: string, id: number) => `<a:${name} id="${id}" idx="1"/>`;
  // Attributes and ends are filled in from the ids, so a line can also name a shape that doesn't
  // exist.
  const line = (id: number, from: number, to: number) =>
    `<p:cxnSp><p:nvCxnSpPr><p:cNvPr id="${id}" name="Line"/><p:cNvCxnSpPr>${end('stCxn', from)}${end('endCxn', to)}</p:cNvCxnSpPr><p:nvPr/></p:nvCxnSpPr><p:spPr>${place(0)}<a:prstGeom prst="line"><a:avLst/></a:prstGeom></p:spPr></p:cxnSp>`;
  const joined = `<p:grpSp>${identity(20, 'GrpSp')}<p:grpSpPr>${place(0)}</p:grpSpPr>${shape(30, 0)}${shape(40, 0)}${line(50, 30, 40)}</p:grpSp>`;
  const file = slideFile([joined + shape(60, 0) + line(70, 60, 99)]);
  const packed = objectsOfSlide(file, [20, 60, 70])!;
  // The same objects take two roads to a slide, one direct and one through a document.
  const roads = [packed, objectsOfDocument(objectsInDocument(packed)!)!];
  for (const [at, road] of roads.entries()) {
    const { shapes } = parsePptx(objectsOnSlide(file, road)!.file).slides[0]!;
    // The parsed list is flat, with members behind their group: the group, its two stars, its
    // line, then shape 60 and the outer line.
    const [, one, two, inner, , outer] = shapes;
    // Ids are given anew on the way, so the ends are compared with the ids the shapes have now and
    // not with 30 and 40.
    assert.deepEqual([inner!.connectorStart?.shapeId, inner!.connectorEnd?.shapeId], [one!.id, two!.id]);
    // Word attaches lines within groups only.
    const isLeft = at === 0 ? shapes[4]!.id : undefined;
    assert.deepEqual([outer!.connectorStart?.shapeId, outer!.connectorEnd?.shapeId], [isLeft, undefined]);
  }
});

test('letters keep their look, links and numbers on their way to documents and back', () => {
  const link = '<a:hlinkClick r:id="rIdLink"/>';
  // Where a third entry is given, Word's own form is checked too. Units differ: a spacing of 300
  // hundredths of a point is 3 points, or 60 twentieths in Word, and an opacity of 40000 is
  // written there as a transparency of 60000.
  const kept: readonly (readonly [attributes: string, content?: string, inWord?: RegExp])[] = [
    ['b="1" i="1"'],
    ['baseline="30000"', '', /vertAlign w:val="superscript"/],
    ['baseline="-25000"'],
    ['u="wavy" strike="dblStrike" cap="small"'],
    ['spc="300"', '', /<w:spacing w:val="60"/],
    ['', '<a:solidFill><a:schemeClr val="accent2"><a:lumMod val="75000"/></a:schemeClr></a:solidFill>'],
    [
      '',
      '<a:ln w="12700"><a:solidFill><a:srgbClr val="112233"><a:alpha val="40000"/></a:srgbClr></a:solidFill></a:ln>',
      /<w14:textOutline w14:w="12700">.*<w14:alpha w14:val="60000"/,
    ],
    ['', '<a:highlight><a:srgbClr val="FFFF00"/></a:highlight>'],
    ['', '<a:latin typeface="Georgia"/>'],
    ['', link, /<w:hyperlink r:id="[^"]+"><w:r>/],
  ];
  // One run is made per entry in the same order, which lets the looks be matched to the entries by
  // position later.
  const runs = kept.map(
    ([attributes, content = '']) => `<a:r><a:rPr ${attributes}>${content}</a:rPr><a:t>x</a:t></a:r>`,
  );
  const numbered = `<a:pPr marL="342900" indent="-342900"><a:lnSpc><a:spcPct val="90000"/></a:lnSpc><a:spcBef><a:spcPts val="1000"/></a:spcBef><a:buAutoNum type="romanLcPeriod"/></a:pPr>${runs.join('')}`;
  const rich = shape(3, 0).replace(/<a:r>.*<\/a:r>/, numbered);
  // The link needs its relationship in the slide's part, under the id the run names; it is
  // external, so no part has to exist for it.
  const slide = withPart(slideFile([rich]), 'ppt/slides/_rels/slide1.xml.rels', text =>
    text.replace(
      '</Relationships>',
      '<Relationship Id="rIdLink" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/hyperlink" Target="https://example.com" TargetMode="External"/>$&',
    ),
  );
  const file = objectsInDocument(objectsOfSlide(slide, [3])!)!;
  const document = new TextDecoder().decode(new OfficePackage(file).bytes('word/document.xml'));
  const back = unpackObjects(objectsOfDocument(file)!);
  const drawing = serialize(first(new StagedParts(back.source).read(back.drawing!))!);
  const looks = drawing.match(/<a:rPr .*?<\/a:rPr>/g)!;
  for (const [at, [attributes, content = '', inWord = /./]] of kept.entries()) {
    // An empty attribute string splits into one empty part, which any look includes, so such
    // entries test their content alone. The relationship id is cut off before comparing because it
    // may differ after the journey.
    for (const part of [...attributes.split(' '), content.replace(/ r:id=.*/, '')])
      assert.ok(looks[at]!.includes(part), `${part}: ${looks[at]}`);
    assert.match(document, inWord);
  }
  // Indents, both spacings and the kind of number belong to the paragraph and are checked once, in
  // the order they stand.
  const paragraph =
    /marL="342900" indent="-342900".*<a:spcPct val="90000"\/>.*<a:spcBef><a:spcPts val="1000"\/>.*buAutoNum type="romanLcPeriod"/;
  assert.match(drawing, paragraph);
});

test('a formula in a text box stays one from slide to worksheet, back, and through a document', () => {
  const math = 'xmlns:m="http://schemas.openxmlformats.org/officeDocument/2006/math"';
  // The size is stated on the letters as drawings do it, in hundredths of a point.
  const run = (text: string) => `<m:r><a:rPr sz="2000"/><m:t>${text}</m:t></m:r>`;
  const power = `<m:sSup><m:e>${run('x')}</m:e><m:sup>${run('2')}</m:sup></m:sSup>`;
  const formula = `<a14:m><m:oMath ${math}>${power}</m:oMath></a14:m>`;
  const box = shape(3, 0).replace('<a:p>', `<a:p>${formula}`);
  // The fallback has the plain text without the formula. If `x^2` turns up in a fallback later, it
  // was written anew and not carried over.
  const both = `<mc:AlternateContent xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006"><mc:Choice xmlns:a14="http://schemas.microsoft.com/office/drawing/2010/main" Requires="a14">${box}</mc:Choice><mc:Fallback>${shape(3, 0)}</mc:Fallback></mc:AlternateContent>`;
  const file = slideFile([both]);
  const packed = objectsOfSlide(file, [3])!;
  const back = objectsOnSlide(file, packed)!;
  const document = objectsInDocument(packed)!;
  const again = unpackObjects(objectsOfDocument(document)!);
  const drawing = (taken: ReturnType<typeof unpackObjects>) =>
    serialize(first(new StagedParts(taken.source).read(taken.drawing!))!);
  const text = (bytes: Uint8Array, part: string) =>
    new TextDecoder().decode(new OfficePackage(bytes).bytes(part));
  // The Word document is the odd one out, since it keeps the formula among the runs and needs no
  // `a14` wrapping.
  for (const [markup, isDrawn] of [
    [drawing(unpackObjects(packed)), true],
    [text(back.file, 'ppt/slides/slide1.xml'), true],
    [text(document, 'word/document.xml'), false],
    [drawing(again), true],
  ] as const) {
    assert.match(markup, /<m:sSup>.*<m:e>.*<m:sup>/);
    // Programs that know no formulas read it on one line; the others refuse it anywhere else.
    assert.equal(/Requires="a14".*<a14:m.*<mc:Fallback>.*x\^2/s.test(markup), isDrawn, markup);
    assert.doesNotMatch(markup, /<m:rPr sz/);
  }
});

test('lists in shapes stay lists on their way to documents and back', () => {
  // `$&` is the replaced `<a:r>`, so the first item gets its run back, and the open run at the end
  // takes over the shape's own text as the second item.
  const items =
    '<a:pPr><a:buChar char="•"/></a:pPr>$&<a:t>one</a:t></a:r></a:p><a:p><a:pPr lvl="1"><a:buAutoNum type="arabicPeriod"/></a:pPr><a:r>';
  const file = objectsInDocument(objectsOfSlide(slideFile([shape(3, 0).replace('<a:r>', items)]), [3])!)!;
  const pkg = new OfficePackage(file);
  const document = new TextDecoder().decode(pkg.bytes('word/document.xml'));
  // The digits come in pairs of level and list: the bullet is level 0 of list 1, the numbered item
  // level 1 of list 2.
  assert.deepEqual(document.match(/(?<=<w:(?:ilvl|numId) w:val=")\d/g), ['0', '1', '1', '2']);
  const back = unpackObjects(objectsOfDocument(file)!);
  const drawing = serialize(first(new StagedParts(back.source).read(back.drawing!))!);
  assert.match(drawing, /buChar char="•".*one.* lvl="1".*buAutoNum type="arabicPeriod"/);
});

test('lists in shapes go on counting from where they began, and begin anew behind other text', () => {
  // These stand for five paragraphs: two numbered from 3, a plain one for `undefined`, and two
  // numbered without a stated start.
  const marks = ['startAt="3"', 'startAt="3"', undefined, '', ''];
  const items = marks.map(from => {
    const mark = from === undefined ? '' : `<a:buAutoNum type="arabicPeriod"${from && ` ${from}`}/>`;
    return `<a:p><a:pPr>${mark}</a:pPr><a:r><a:t>text</a:t></a:r></a:p>`;
  });
  const listed = shape(3, 0).replace(/<a:p>.*<\/a:p>/, items.join(''));
  const file = objectsInDocument(objectsOfSlide(slideFile([listed]), [3])!)!;
  const numbering = new TextDecoder().decode(new OfficePackage(file).bytes('word/numbering.xml'));
  // Two starts for four numbered paragraphs mean two lists: the first pair shares one that starts
  // at 3, and the pair behind the plain paragraph has another that starts at 1.
  assert.deepEqual(numbering.match(/(?<=<w:startOverride w:val=")\d/g), ['3', '1']);
  const back = unpackObjects(objectsOfDocument(file)!);
  const drawing = serialize(first(new StagedParts(back.source).read(back.drawing!))!);
  // The start comes back on both items of the first list, while a list from 1 goes without the
  // attribute.
  assert.deepEqual(
    drawing.match(/<a:buAutoNum[^>]*>/g)?.map(mark => /startAt="\d"/.exec(mark)?.[0]),
    ['startAt="3"', 'startAt="3"', undefined, undefined],
  );
});

test('a diagram goes from slide to document and worksheet and back, with its items and its saved drawing', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const box = { left: 10, top: 10, width: 300, height: 200 };
  const layoutId = 'urn:kestro:diagrams:process';
  const items = [{ level: 0, text: 'Plan it' }];
  runBatch(builder, [{ type: 'smartart.insert', slideIndex: 0, frameId: '7', box, layoutId, items }]);
  const file = writePackage(builder.parts);
  const document = objectsInDocument(objectsOfSlide(file, [7])!)!;
  const packed = objectsOfDocument(document)!;
  // The diagram is alone, so it stood in the line of the document, and its distance of 10 points
  // from the slide's corner is gone. Its size stays.
  assert.deepEqual([...unpackObjects(packed).boxes.values()], [{ x: 0, y: 0, width: 300, height: 200 }]);
  const back = objectsOnSlide(slideFile(['']), packed)!;
  // The item's text has to be in exactly two parts of every package: the diagram's data and its
  // saved drawing. A third name means a copy left behind, a missing one a part that was lost.
  for (const each of [document, packed, back.file]) {
    const pkg = new OfficePackage(each);
    const withText = pkg
      .partNames()
      .filter(name => new TextDecoder().decode(pkg.bytes(name)).includes('Plan it'));
    // Folder, number and extension are cut off, so `data1.xml` becomes `data`, whatever number the
    // part got.
    assert.deepEqual(withText.map(name => name.replace(/^.*\/|\d*\.xml$/g, '')).sort(), ['data', 'drawing']);
  }
  // The saved drawing gives the frame its one member, which follows it in the flat list.
  const [frame, ...members] = parsePptx(back.file).slides[0]!.shapes;
  assert.deepEqual([frame!.diagram!.items![0]!.text, frame!.width, members.length], ['Plan it', 300, 1]);
});
