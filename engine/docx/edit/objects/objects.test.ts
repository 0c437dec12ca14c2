/*
 * Checks how pictures, shapes, text boxes, worksheets, charts and embedded files are put into a
 * Word document and changed there. A test opens a small file in an editor session, runs commands
 * on it, and compares the model, the text or the written markup with worked-out values. Much of
 * this goes through one helper that inserts an object, undoes and redoes the steps given to it,
 * and reads the result from the saved package instead of from memory. Places are looked up again
 * before each such step, because a step may move the object or give it another id.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { setChartWorkbooks } from '#charts/create/chart-workbook.ts';
import { serialize } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { documentOf } from '#docx/edit/clipboard/copied-document.ts';
import { documentHtml } from '#docx/edit/clipboard/other-programs/document-html.ts';
import { pasteDocument } from '#docx/edit/clipboard/paste-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { formatParagraphs } from '#docx/edit/format/format-paragraphs.ts';
import { exactLines } from '#docx/edit/format/paragraph-changes.ts';
import { hasChanges, listedChanges } from '#docx/edit/review/listed-changes.ts';
import { resolveSelected } from '#docx/edit/review/resolving/accept-reject.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { deleteSelection } from '#docx/edit/typing/delete-text.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { DrawingImage, DrawingTextBox } from '#docx/model/drawing.ts';
import { floatingObjectsOf } from '#docx/model/floating-objects.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { applyMarkupView, withoutRemovedText } from '#docx/views/markup-view.ts';
import { usualTheme } from '#drawing/theme/usual-theme.ts';
import { pictureUri } from '#painting/pictures/named-pictures.ts';
import { relationships, wordFile } from '#test-support/office-file.ts';
import { embeddedWorkbooks } from '#xlsx/embedded/chart-workbook.ts';
import { altTextOf, isDecorative, setAltText, setDecorative } from './alt-text.ts';
import { insertChart } from './charts/chart-commands.ts';
import { insertDiagram } from './diagrams/diagram-commands.ts';
import { embeddedObjectAt } from './embedded/embedded-objects.ts';
import { embeddedFile, fileIn } from './embedded/packaged-file.ts';
import { insertWorksheet, replaceWorksheet } from './embedded/worksheets.ts';
import { type DrawingPlace, drawingPlace } from './find-drawing.ts';
import { formatObjects } from './format/format-objects.ts';
import { cropPicture } from './pictures/crop-picture.ts';
import { insertPicture, insertPictures, replacePicture } from './pictures/new-picture.ts';
import { anchorLayout, changeAnchor } from './place/anchor-layout.ts';
import { copyDrawing } from './place/copy-drawing.ts';
import { hideDrawing, showAllDrawings } from './place/hide-drawing.ts';
import { alignDrawing, moveDrawing } from './place/move-drawing.ts';
import { deleteDrawing, drawingsAlone, relocateDrawing } from './place/relocate-drawing.ts';
import { stackDrawing } from './place/stack.ts';
import { wrapText } from './place/wrap-text.ts';
import { setDefaultLook } from './shapes/new-look.ts';
import { insertShape } from './shapes/new-shape.ts';
import { makeRoomForText } from './shapes/shape-text.ts';
import { breakTextLink, linkTextBoxes } from './shapes/text-chains.ts';
import { resizeDrawing, turnDrawing } from './size-and-turn.ts';

// Runs while the module loads, so the workbooks are in place before the first test inserts a
// chart.
setChartWorkbooks(embeddedWorkbooks);

/**
 * atob gives a string with one character for each byte, so the character codes are the bytes of
 * the picture.
 */
const pixel = Uint8Array.from(
  atob('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='),
  each => each.charCodeAt(0),
);
/**
 * The sizes expected below follow from this width and height: put in as it is, the picture
 * measures 200 by 100.
 */
const photo = { bytes: pixel, type: 'image/png', width: 200, height: 100 };
/**
 * Two paragraphs of four and two letters. Offsets in the tests count from here, so other text
 * would shift nearly every expected string.
 */
const body = '<w:p><w:r><w:t>abcd</w:t></w:r></w:p><w:p><w:r><w:t>ef</w:t></w:r></w:p>';

/**
 * Opens the body, puts the caret between b and c, and runs the first command there. The functions
 * it returns share this one session, so the steps of a test build on one another.
 */
function opened(first: WordCommand) {
  const session = new WordEditorSession(parseDocx(wordFile(body)));
  // Kept for its identity: back() expects undo to end at this very object, not at an equal one.
  const untouched = session.document;
  session.select(caretAt(0, 2));
  session.run('Insert', first);
  // Saves the package and parses it again, so that assertions see what was written to the file. An
  // image comes before a text box. With neither left, the result is undefined in spite of the
  // cast, which the test of tracked deletions relies on.
  const drawn = () => {
    const again = parseDocx(session.document.package.toBytesView());
    return (again.images[0] ?? again.textBoxes[0]) as DrawingImage & DrawingTextBox;
  };
  // Finds the object in the saved copy, then looks up its paragraph's address in the live
  // document. It needs an object to be there, and fails on the destructuring when none is left.
  const place = (): DrawingPlace => {
    const { anchorParagraph, source } = drawn();
    return { paragraph: session.document.indexOf(anchorParagraph.address)!, id: source.objectId! };
  };
  // Runs a step, takes it back and does it again. The strict equal compares identity, so undo has
  // to restore the same document object. What it returns is the state after redo, read from the
  // saved bytes.
  const run = (command: (place: DrawingPlace) => WordCommand) => {
    const before = session.document;
    session.run('Step', command(place()));
    session.undo();
    assert.equal(session.document, before);
    session.redo();
    return drawn();
  };
  // An object in the line takes one character, U+FFFC, shown here as a star. A floating one takes
  // none, so "abcd|ef" can also mean that the picture floats.
  const texts = () => session.document.paragraphs.map(({ text }) => text.replaceAll('\uFFFC', '*')).join('|');
  // Undoes until nothing is left to undo, the insertion from opened() included.
  const back = () => {
    while (session.undo());
    assert.equal(session.document, untouched);
  };
  return { session, run, drawn, place, texts, back };
}

test('a picture is sized, turned, cropped, replaced, described and moved', () => {
  const { run, drawn, place, texts, session, back } = opened(insertPicture(photo));
  // The picture stands at offset 2, where the caret was, and takes up one character there.
  assert.equal(texts(), 'ab*cd|ef');
  assert.deepEqual([drawn().width, drawn().height, drawn().inline], [200, 100, true]);
  assert.equal(run(at => resizeDrawing(at, { width: 80, height: 40 })).width, 80);
  // A turn to the left comes back as its equal between 0 and 360: -90 is read as 270.
  assert.equal(run(at => turnDrawing(at, { rotation: -90 })).rotation, 270);
  assert.equal(run(at => turnDrawing(at, { rotation: 0, flipH: true })).flipH, true);
  // A quarter goes from the left and another from the right, so half of the width of 80 stays,
  // which is 40. The height of 40 isn't touched: cropping cuts and doesn't stretch.
  const cropped = run(at => cropPicture(at, { left: 0.25, top: 0, right: 0.25, bottom: 0 }));
  assert.deepEqual([cropped.width, cropped.height, cropped.crop?.left], [40, 40, 0.25]);
  // Other programs get what is seen of it.
  assert.match(
    documentHtml(session.document.model, {
      inLine: () => 'data:image/png;base64,AA==',
      beside: () => [],
    }),
    /base64,AA=="/,
  );
  // The new picture is twice as wide for its height as the old one. The width in the document
  // stays 40, so the height halves from 40 to 20.
  const wide = run(at => replacePicture(at, { ...photo, width: 400 }));
  assert.deepEqual([wide.width, wide.height], [40, 20]);
  // The angle brackets have to be escaped in the markup. Otherwise the package that run() parses
  // again would be broken.
  run(at => setAltText(at, 'A <dot>'));
  assert.equal(altTextOf(session.document, place()), 'A <dot>');
  run(at => relocateDrawing(at, { paragraph: 1, offset: 1 }));
  assert.equal(texts(), 'abcd|e*f');
  // The offset counts the picture itself: in "e*f" offset 3 is the end, and the picture lands
  // behind the f although only two letters are left without it.
  run(at => relocateDrawing(at, { paragraph: 1, offset: 3 }));
  assert.equal(texts(), 'abcd|ef*');
  session.run('Delete', deleteDrawing(place()));
  assert.equal(texts(), 'abcd|ef');
  back();
});

test('an embedded object is sized, moved in its line and deleted, with what it holds', () => {
  const names = 'xmlns:v="urn:schemas-microsoft-com:vml" xmlns:o="urn:schemas-microsoft-com:office:office"';
  // The frame and its picture are a v:shape, while the o:OLEObject beside it names the embedded
  // content. Both have to travel together when the object moves.
  const object = `<w:object ${names} w:dxaOrig="1000" w:dyaOrig="500"><v:shape id="_x0000_i1025" style="width:50pt;height:25pt"><v:imagedata r:id="rId5"/></v:shape><o:OLEObject Type="Embed" ProgID="Package" ShapeID="_x0000_i1025" r:id="rId6"/></w:object>`;
  const file = wordFile(`<w:p><w:r><w:t>ab</w:t></w:r><w:r>${object}</w:r><w:r><w:t>cd</w:t></w:r></w:p>`, {
    'word/_rels/document.xml.rels': relationships({ rId5: ['image', 'media/image1.png'] }),
    'word/media/image1.png': pixel,
  });
  const session = new WordEditorSession(parseDocx(file));
  const shown = () => session.document.model.images[0];
  const place = () => drawingPlace(session.document, 0, shown()!.source.objectId!)!;
  const text = () => session.document.paragraphs[0]!.text.replace('\uFFFC', '*');
  session.run('Size', resizeDrawing(place(), { width: 80, height: 40 }));
  assert.deepEqual([shown()?.width, shown()?.height], [80, 40]);
  // From offset 2 to offset 1, within the same paragraph, so the b ends up behind the object.
  session.run('Move', relocateDrawing(place(), { paragraph: 0, offset: 1 }));
  assert.equal(text(), 'a*bcd');
  // Moving only the picture would pass the check of the text but lose the object, so the saved
  // markup is searched for it too.
  assert.match(
    new TextDecoder().decode(session.document.package.bytes('word/document.xml')),
    /<o:OLEObject /,
  );
  session.run('Delete', deleteDrawing(place()));
  assert.deepEqual([text(), shown()], ['abcd', undefined]);
});

test('worksheets in the text are told apart, and keep their scale when they get other cells', () => {
  const sheet = { workbook: new Uint8Array([1]), picture: pixel, width: 100, height: 20 };
  const session = new WordEditorSession(parseDocx(wordFile(body)));
  session.run('Insert', insertWorksheet(sheet));
  // A copy without any shift, which gives a second object with the same size and content as the
  // first.
  session.run('Copy', copyDrawing({ paragraph: 0, id: '#object@0.1' }, { dx: 0, dy: 0, x: 0, y: 0 }));
  const places = () =>
    session.document.model.images.map(({ source }) => drawingPlace(session.document, 0, source.objectId!)!);
  // Doubles the copy alone, from 100 by 20 to 200 by 40. The scale of 2 is what the replacement
  // below has to keep.
  session.run('Size', resizeDrawing(places()[1]!, { width: 200, height: 40 }));
  const named = embeddedObjectAt(session.document, places()[1]!)!;
  // The new cells are 150 by 20 at their own size. At the kept scale of 2 that makes 300 by 40,
  // while the first worksheet stays at 100 by 20.
  session.run('Edit', replaceWorksheet(named, { ...sheet, workbook: new Uint8Array([2]), width: 150 }));
  const { package: source, model } = session.document;
  assert.deepEqual(
    model.images.map(({ width, height }) => [width, height]),
    [
      [100, 20],
      [300, 40],
    ],
  );
  // The first byte tells the workbooks apart. If the copy shared its stored part with the
  // original, replacing one would change both and give 2 twice.
  const stored = places().map(place => source.bytes(embeddedObjectAt(session.document, place)!.content!)[0]);
  assert.deepEqual(stored, [1, 2]);
});

test('new shapes have the colors of the theme, or the look that a person chose for them', () => {
  // One color of the usual theme is swapped for another, so a fill of AA0000 can only come from
  // the theme of this document and not from a built-in default.
  const file = wordFile(body, {
    'word/_rels/document.xml.rels': relationships({ rId1: ['theme', 'theme/theme1.xml'] }),
    'word/theme/theme1.xml': usualTheme.replace('4472C4', 'AA0000'),
  });
  const session = new WordEditorSession(parseDocx(file));
  // Gives false for a shape without a solid fill, so such a shape can't pass for one of the
  // expected colors.
  const fills = () =>
    session.document.model.images.map(({ paint }) => paint?.fill?.type === 'solid' && paint.fill.color);
  const shape = insertShape({ preset: 'rect', width: 20, height: 20 });
  session.run('Shape', shape);
  assert.deepEqual(fills(), ['#AA0000']);
  const place = { paragraph: 0, id: '#drawing@0' };
  session.run('Fill', formatObjects([place], { fill: { type: 'solid', color: '#00BB00' }, marginLeftPt: 3 }));
  // Takes the look from the shape that was just formatted. The same insert command, run again
  // below, then has to give the new fill instead of the one from the theme.
  session.run('Default', setDefaultLook(place));
  session.run('Shape', shape);
  assert.deepEqual(fills(), ['#00bb00', '#00bb00']);
  // The margin belongs to the look as well: 3 points are 38100 units at 12700 to the point, found
  // once in the first shape and once in the second.
  assert.equal(serialize(session.document.body).match(/ lIns="38100"/g)?.length, 2);
});

test('charts and diagrams bring the colors that they name where a document has none', () => {
  for (const insert of [
    insertChart({ form: 'pie' }),
    insertDiagram({ layoutId: 'urn:kestro:diagrams:process' }),
  ]) {
    // A session for each insertion: in a shared one the theme brought by the chart would hide that
    // the diagram brought none.
    const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
    session.run('Insert', insert);
    assert.ok(session.document.package.related('word/document.xml', 'theme'));
  }
});

test('a pasted shape stands beside its original', () => {
  const { session, place } = opened(insertShape({ preset: 'rect', width: 20, height: 20, x: 40 }));
  // Builds a document that holds nothing but the shape, as a clipboard would hand it over, and
  // opens it as a package of its own.
  const copied = new OfficePackage(
    documentOf(session.document, [drawingsAlone(session.document, [place()])!]),
  );
  for (let pastes = 0; pastes < 2; pastes++) session.run('Paste', pasteDocument(copied));
  // Each paste moves 9 further right and down from the last one, 40 to 49 to 58, so that no copy
  // covers another. The texts are sorted because the order of the images doesn't matter here.
  assert.deepEqual(session.document.model.images.map(({ x, y }) => `${x} ${y}`).sort(), [
    '40 0',
    '49 9',
    '58 18',
  ]);
});

test('text goes on in an empty text box or shape, and ends where the link is broken', () => {
  const session = new WordEditorSession(parseDocx(wordFile(body)));
  const size = { width: 90, height: 20 };
  // Two text boxes and a rectangle, to show that a shape with a preset can go on with the text
  // just as a text box can.
  for (const shape of [size, size, { ...size, preset: 'rect' }]) session.run('Box', insertShape(shape));
  const place = (at: number) => ({ paragraph: 0, id: `#drawing@${at}` });
  const chains = () =>
    session.document.model.textBoxes.map(({ chain }) => chain && `${chain.id}.${chain.seq}`);
  // Linking the first to the second and then the second to the third makes one chain, numbered 0,
  // 1 and 2 under a single id.
  session.run('Link', linkTextBoxes(place(0), place(1)));
  session.run('Link', linkTextBoxes(place(1), place(2)));
  assert.deepEqual(chains(), ['1.0', '1.1', '1.2']);
  // The third box already belongs to the chain that the first one starts. Linking it back would
  // make the text run in a circle, so this is refused with an error meant for the user.
  assert.throws(() => session.run('Ring', linkTextBoxes(place(2), place(0))), { name: 'UserFacingError' });
  // Breaks behind the first box. It stands alone then and has no chain at all, while the other two
  // go on as a chain with a new id, counted from 0 again.
  session.run('Break', breakTextLink(place(0)));
  assert.deepEqual(chains(), [undefined, '2.0', '2.1']);
  // A chain of two falls apart into single boxes, so neither keeps an id or a number.
  session.run('Break', breakTextLink(place(1)));
  assert.deepEqual(chains(), [undefined, undefined, undefined]);
});

test('a file of any kind comes out of a document as it went in', () => {
  // Each case has the name that goes in, the name expected to come out, and the bytes. A path is
  // cut to its last part, and letters beyond ASCII survive. A real Word file comes back under a
  // general name, while a single byte called notes.docx keeps its own: the content decides, not
  // the extension.
  const cases: [string, string, Uint8Array][] = [
    ['C:\\docs\\Übersicht 報告.pdf', 'Übersicht 報告.pdf', new Uint8Array(9000).fill(7)],
    ['empty.txt', 'empty.txt', new Uint8Array()],
    ['notes.docx', 'notes.docx', new Uint8Array([1])],
    ['notes.docx', 'Microsoft_Word_Document1.docx', wordFile('')],
  ];
  for (const [name, wanted, bytes] of cases) {
    const content = embeddedFile({ name, bytes });
    assert.deepEqual(fileIn(`word/embeddings/${content.name}`, content.bytes), { name: wanted, bytes });
  }
});

test('a new picture fits between all margins of its page', () => {
  // The width is the tighter limit: 1000 shrinks to 468, a scale of 0.468, and 1296 becomes 606.5,
  // rounded to 607.
  const high = opened(insertPicture({ ...photo, width: 1000, height: 1296 })).drawn();
  assert.deepEqual([Math.round(high.width), Math.round(high.height)], [468, 607]);
  // Here the height limits: 1296 shrinks to 648, a scale of one half, so the width goes from 400
  // to 200 though it would have fitted.
  const higher = opened(insertPicture({ ...photo, width: 400, height: 1296 })).drawn();
  assert.deepEqual([Math.round(higher.width), Math.round(higher.height)], [200, 648]);
});

test('lines of an exact height make room for a picture that is higher, however it comes there', () => {
  // The line height is in twentieths of a point, so 240 means exactly 12 points.
  const exact = '<w:pPr><w:spacing w:line="240" w:lineRule="exact"/></w:pPr>';
  const text = `<w:p>${exact}<w:r><w:t>ab</w:t></w:r></w:p>`;
  // Each case has the picture's height, the line rule expected at the end, and the steps in
  // between. A picture of 12 fits the line of 12, so the rule stays exact. One of 100 would be cut
  // off, so the rule becomes atLeast. In the last case the lines are made exact again while the
  // picture floats, and bringing it back in line has to loosen them once more.
  const cases: readonly (readonly [
    height: number,
    rule: string,
    ...steps: ((at: DrawingPlace) => WordCommand)[],
  ])[] = [
    [100, 'atLeast'],
    [12, 'exact'],
    [100, 'atLeast', at => relocateDrawing(at, { paragraph: 1, offset: 1 })],
    [
      100,
      'atLeast',
      at => wrapText(at, 'square'),
      () => formatParagraphs(exactLines(12, true)),
      at => wrapText(at, 'inline'),
    ],
  ];
  for (const [height, rule, ...steps] of cases) {
    // The paragraph appears twice, so that a picture moved to the second one meets an exact line
    // height there too.
    const session = new WordEditorSession(parseDocx(wordFile(text + text)));
    session.run('Insert', insertPicture({ ...photo, width: 50, height }));
    const picture = () => session.document.model.images[0]!;
    // Follows the picture to whichever paragraph holds it now. The rule is checked there, not
    // where the picture was first put in.
    const holder = () => session.document.indexOf(picture().anchorParagraph.address)!;
    for (const step of steps)
      session.run('Step', step(drawingPlace(session.document, holder(), picture().source.objectId!)!));
    assert.equal(paragraphModel(session.document, holder())!.style.lineRule, rule, `${height}: ${steps}`);
  }
});

test('several pictures stand one behind the other, each with a number of its own', () => {
  const { session, texts, back } = opened(insertPictures([photo, photo, photo]));
  assert.equal(texts(), 'ab***cd|ef');
  // The caret ends up behind the last picture: offset 2 plus three characters.
  assert.deepEqual(session.selection, caretAt(0, 5));
  const { images } = session.document.model;
  // Objects with the same id couldn't be told apart by a place, so three pictures need three
  // different ids.
  assert.equal(new Set(images.map(({ source }) => source.objectId)).size, 3);
  // The same picture is stored once.
  assert.equal(session.document.package.partNames().filter(part => part.includes('/media/')).length, 1);
  back();
});

test('a copy of a shape in the older markup lies beside it', () => {
  const shape = '<v:rect style="position:absolute;margin-left:10pt;margin-top:20pt;width:50pt;height:30pt"/>';
  const file = wordFile(
    `<w:p xmlns:v="urn:schemas-microsoft-com:vml"><w:r><w:pict>${shape}</w:pict></w:r></w:p>`,
  );
  const session = new WordEditorSession(parseDocx(file));
  const place = drawingPlace(session.document, 0, session.document.model.images[0]!.source.objectId!)!;
  // The shift is added to the margins in the style: 10 and 20 points become 22 and 32, and the
  // original stays where it is.
  session.run('Duplicate', copyDrawing(place, { dx: 12, dy: 12, x: 0, y: 0 }));
  assert.deepEqual(
    session.document.model.images.map(({ x, y }) => [x, y]),
    [
      [10, 20],
      [22, 32],
    ],
  );
});

test('a drawing (SVG) shows as such unless it reaches for something outside itself', () => {
  // The declaration in front and the line break inside the tag make sure that a drawing is
  // recognized even when its text doesn't begin with a plain svg tag.
  const vector = (inside: string) =>
    new TextEncoder().encode(
      `<?xml version="1.0"?>\n<svg\n xmlns="http://www.w3.org/2000/svg">${inside}</svg>`,
    );
  // The part before the semicolon is the media type, which shows whether the drawing itself or the
  // ordinary picture beside it is used.
  const shown = (inside: string) =>
    pictureUri(opened(insertPicture({ ...photo, vector: vector(inside) })).drawn().dataUri).split(';')[0];
  assert.equal(shown('<circle r="9"/>'), 'data:application/x-kestro-emf+svg');
  // The link to an outside address rules the drawing out, so the PNG that came with it is shown
  // instead.
  assert.equal(shown('<image href="https://example.com/a.png"/>'), 'data:image/png');
});

test('a picture leaves the line and comes back', () => {
  const { run, texts, back, session, place } = opened(insertPicture(photo));
  // Makes a position in the first paragraph. Within the callbacks given to run(), the parameter of
  // the same name hides it and is the place of the picture.
  const at = (offset: number) => ({ paragraph: 0, offset });
  // Selects exactly the picture's character. When the picture starts to float, that character is
  // gone, and the selection has to shrink to a caret at offset 2.
  session.select({ anchor: at(2), focus: at(3) });
  const floating = run(at => wrapText(at, 'square', { x: 10, y: 20 }));
  // Whatever is typed next would replace a letter.
  assert.deepEqual(session.selection, { anchor: at(2), focus: at(2) });
  assert.deepEqual([floating.inline, floating.wrap, floating.x, floating.y], [false, 'square', 10, 20]);
  assert.equal(texts(), 'abcd|ef');
  const copied = documentOf(session.document, [drawingsAlone(session.document, [place()])!]);
  assert.equal(parseDocx(copied).images[0]?.wrap, 'square');
  // The picture already has an offset, so the distances are added to it: 10 + 5 and 20 - 5 both
  // give 15. The x and y of 0 aren't used.
  const moved = run(at => moveDrawing(at, { dx: 5, dy: -5, x: 0, y: 0 }));
  assert.deepEqual([moved.x, moved.y, moved.horizontalFrom], [15, 15, 'column']);
  assert.equal(run(at => alignDrawing(at, 'center')).horizontalAlign, 'center');
  // A centered picture has no horizontal offset to add to. The given x of 300, counted from the
  // page, is used instead, and the dx of 5 is left out.
  const placed = run(at => moveDrawing(at, { dx: 5, dy: 0, x: 300, y: 0 }));
  assert.deepEqual([placed.x, placed.horizontalFrom], [300, 'page']);
  assert.equal(run(at => wrapText(at, 'behind')).behindText, true);
  assert.equal(run(at => wrapText(at, 'tight')).wrap, 'tight');
  // The anchor stayed at offset 2 through the moves above, so the picture returns between b and c.
  assert.equal(run(at => wrapText(at, 'inline')).inline, true);
  assert.equal(texts(), 'ab*cd|ef');
  back();
});

test('a hidden picture comes back with all others', () => {
  const { run, session, place, back } = opened(insertPicture(photo));
  run(at => wrapText(at, 'square'));
  // Taken before hiding, to compare the count with afterwards. A hidden picture is missing from
  // the model, but it has to stay in the document, or there would be nothing to show again.
  const { images } = session.document.model;
  session.run('Hide', hideDrawing(place()));
  assert.equal(session.document.model.images.length, 0);
  session.run('Show', showAllDrawings);
  assert.equal(session.document.model.images.length, images.length);
  back();
});

test('shapes and text boxes are put in, filled and stacked', () => {
  const shape = opened(insertShape({ preset: 'ellipse', width: 100, height: 50, x: 30 }));
  // A shape floats from the start, so the text has no star in it.
  assert.deepEqual([shape.drawn().width, shape.drawn().x, shape.texts()], [100, 30, 'abcd|ef']);
  const filled = shape.run(at => formatObjects([at], { fill: { type: 'solid', color: '#ff0000' } }));
  assert.match(JSON.stringify(filled.paint?.fill), /ff0000/i);
  shape.run(at => stackDrawing(at, 'back'));
  const { wrapPolygon = [] } = shape.run(at => wrapText(at, 'tight'));
  // The points of the outline are shares of the frame, from 0 to 1. In these terms an ellipse of
  // any proportions is a circle of radius 0.5 around the middle, so each point has to lie 0.5 from
  // there, give or take 0.01.
  const reaches = wrapPolygon.map(([x, y]) => Math.hypot(x - 0.5, y - 0.5));
  assert.ok(reaches.length > 8 && reaches.every(reach => Math.abs(reach - 0.5) < 0.01));
  // Drops repeated points and sorts the rest, so it doesn't matter where the outline starts or
  // whether it ends on its first point.
  const corners = ({ wrapPolygon: points = [] }: { readonly wrapPolygon?: typeof wrapPolygon }) =>
    [...new Set(points.map(String))].sort();
  // Another form under a tight wrap needs another outline. With the ellipse's points left in
  // place, text would still flow around the old form.
  const triangle = shape.run(at => formatObjects([at], { autoShapeType: 'rtTriangle' }));
  assert.deepEqual(corners(triangle), ['0,0', '0,1', '1,1']);
  // Mirroring turns x into 1 - x: the corners 0,0 and 0,1 and 1,1 become 1,0 and 1,1 and 0,1.
  const mirrored = shape.run(at => turnDrawing(at, { flipH: true }));
  assert.deepEqual(corners(mirrored), ['0,1', '1,0', '1,1']);
  assert.deepEqual(corners(shape.run(at => wrapText(at, 'through'))), corners(mirrored));
  shape.back();
  // Without a preset the same command makes a text box, which the model lists apart from the
  // images.
  const box = opened(insertShape({ width: 100, height: 50 }));
  assert.equal(box.session.document.model.textBoxes.length, 1);
  box.session.run('Delete', deleteDrawing(box.place()));
  assert.equal(box.session.document.model.textBoxes.length, 0);
  box.back();
});

test('a shape gets room for text, readable on its fill, and a line doesn’t', () => {
  const roomIn = (preset: string) => {
    const { session, place } = opened(insertShape({ preset, width: 100, height: 50 }));
    session.run('Text', makeRoomForText(place()));
    // The second call finds the room already made, changes nothing, and says so with false.
    assert.equal(session.run('Text', makeRoomForText(place())), false);
    return serialize(session.document.body).match(/<wps:txbx.*?<\/wps:txbx><wps:bodyPr/g) ?? [];
  };
  const rooms = roomIn('ellipse');
  assert.equal(rooms.length, 1);
  // White letters on the default fill, centered, so that text typed there can be read at once.
  assert.match(rooms[0]!, /<w:jc w:val="center"\/><w:rPr><w:color w:val="FFFFFF"\/>/);
  assert.deepEqual(roomIn('line'), []);
});

test('a floating picture says how near text comes and what it may overlap', () => {
  const { run, session, place, back } = opened(insertPicture(photo));
  run(at => wrapText(at, 'square'));
  // Only the top distance is given. The others have to keep their values, as does layoutInCell,
  // which isn't mentioned: the layout read below still has 9, 0 and 9 for right, bottom and left.
  const wrapped = run(at =>
    changeAnchor(at, {
      lockAnchor: true,
      allowOverlap: false,
      sides: 'left',
      distance: { top: 7 },
      across: { from: 'page', at: 'outside' },
      down: { from: 'line', at: -3 },
    }),
  );
  assert.deepEqual([wrapped.wrapText, wrapped.wrapDistance?.top, wrapped.allowOverlap], ['left', 7, false]);
  assert.deepEqual(anchorLayout(session.document, place()), {
    lockAnchor: true,
    allowOverlap: false,
    layoutInCell: true,
    sides: 'left',
    distance: { top: 7, right: 9, bottom: 0, left: 9 },
    across: { from: 'page', at: 'outside' },
    down: { from: 'line', at: -3 },
  });
  run(at => setDecorative(at, true));
  assert.equal(isDecorative(session.document, place()), true);
  run(at => setDecorative(at, false));
  assert.equal(isDecorative(session.document, place()), false);
  back();
});

test('a shape in the older markup says the same, and takes the newer one for it', () => {
  const style = 'position:absolute;margin-left:20pt;margin-top:9pt;width:80pt;height:40pt';
  const body = `<w:p xmlns:v="urn:schemas-microsoft-com:vml"><w:r><w:pict><v:rect style="${style}"/></w:pict></w:r></w:p>`;
  const session = new WordEditorSession(parseDocx(wordFile(body)));
  const place = () => {
    const { model } = session.document;
    return drawingPlace(session.document, 0, model.images[0]!.source.objectId!)!;
  };
  // The margins of 20 and 9 points are read as offsets across and down, and overlap counts as
  // allowed although the markup doesn't mention it.
  const before = anchorLayout(session.document, place());
  assert.deepEqual([before?.across.at, before?.down.at, before?.allowOverlap], [20, 9, true]);
  session.run('Layout', changeAnchor(place(), { allowOverlap: false }));
  // Compares the whole layout, because rewriting the shape in the newer markup to change one
  // setting could easily lose another.
  assert.deepEqual(anchorLayout(session.document, place()), { ...before, allowOverlap: false });
});

test('text keeps clear of a turned outline, not of the corners of its frame', () => {
  const { session, place } = opened(insertShape({ preset: 'diamond', width: 200, height: 80 }));
  // Reads the room that the drawing claims beyond its frame, in the order left, top, right,
  // bottom, turned from 12700 units to the point into points.
  const room = () => {
    const [, ...sides] = /effectExtent l="(\d+)" t="(\d+)" r="(\d+)" b="(\d+)"/.exec(
      serialize(session.document.body),
    )!;
    return sides.map(side => Number(side) / 12700);
  };
  session.run('Line', formatObjects([place()], { outline: { widthPt: 1.5, color: '#000000' } }));
  session.run('Turn', turnDrawing(place(), { rotation: 45 }));
  // Turned by 45 degrees, the long tips lie 70.7 from the middle, both across and down. The frame
  // counts as 80 by 200 here, with its sides exchanged, so they stick out 30.7 left and right,
  // about 31.5 with half the line, which makes 32 in whole points. Above and below they stay
  // within 100. The corners of the frame would reach 99 and ask for about 59.
  assert.deepEqual(room(), [32, 0, 32, 0]);
  session.run('Turn', turnDrawing(place(), { rotation: 0 }));
  assert.deepEqual(room(), [0, 0, 0, 0]);
});

test('floating objects that are deleted with tracking stay until somebody agrees, unseen without markup', () => {
  const track = { author: 'Ann', date: '' };
  // Reaches from the start of the first paragraph to the start of the second, so it covers the
  // text, the paragraph's end and the shape anchored there.
  const whole = { anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 1, offset: 0 } };
  // Deletes the shape once by itself and once along with the text around it. Both ways have to
  // leave a single tracked deletion.
  for (const isAlone of [true, false]) {
    const { session, place, drawn } = opened(insertShape({ preset: 'rect', width: 50, height: 20 }));
    const remove = isAlone ? deleteDrawing(place()) : deleteSelection;
    session.run('Delete', remove, { track, ...(!isAlone && { on: whole }) });
    const floats = (doc: WordDocumentModel) => floatingObjectsOf(doc).length;
    const { model } = session.document;
    // The model still has the shape, since nobody has agreed yet, and only the view without
    // removed text leaves it out.
    assert.deepEqual([floats(model), floats(withoutRemovedText(model))], [1, 0]);
    assert.equal(floats(applyMarkupView(model, { view: 'original' })), 1);
    const [change, ...others] = listedChanges(session.document);
    assert.deepEqual([change!.kind, others.length], ['deletion', 0]);
    session.select(change!.selection);
    session.run('Reject', resolveSelected('reject'));
    assert.equal(drawn().revision, undefined);
    // Takes the rejection back, so that accepting starts from the same tracked deletion.
    session.undo();
    session.run('Accept', resolveSelected('accept'));
    assert.deepEqual([drawn(), hasChanges(session.document.model)], [undefined, false]);
  }
});

test('shapes in the older markup and newer ones lie in one stack, in front of the text and behind it', () => {
  for (const side of ['front', 'behind'] as const) {
    // The older shape says its place in the stack with a z-index in its style, the newer ones with
    // a height in their own markup. Sorting them together only works if both are read on one
    // scale.
    const style = 'position:absolute;height:40pt;z-index:251666432';
    const older = `<w:r><w:pict><v:rect style="${style};width:80pt"/></w:pict></w:r>`;
    const body = `<w:p xmlns:v="urn:schemas-microsoft-com:vml">${older}</w:p>`;
    const session = new WordEditorSession(parseDocx(wordFile(body)));
    for (const width of [50, 60])
      session.run('Insert', insertShape({ preset: 'ellipse', width, height: 50 }));
    // Sorted from the lowest to the highest, which is the order in which the expected widths are
    // written.
    const shapes = () =>
      floatingObjectsOf(session.document.model).toSorted(
        (one, other) => one.relativeHeight - other.relativeHeight,
      );
    // The widths 50, 60 and 80 serve as names, since ids may change when a shape is rewritten. So
    // no two shapes here may have the same width.
    const placeOf = (width: number) => {
      const { objectId } = shapes().find(each => each.width === width)!.source;
      return drawingPlace(session.document, 0, objectId!)!;
    };
    for (const width of [50, 60, 80]) session.run('Wrap', wrapText(placeOf(width), side));
    // Each step starts from the order that the one before it left, with 80 50 60 at the beginning.
    // Forward and backward pass one neighbor, front and back go all the way. In the last step 50
    // is already the lowest, so nothing changes.
    const steps = [
      [80, 'forward', '50 80 60'],
      [80, 'forward', '50 60 80'],
      [50, 'forward', '60 50 80'],
      [60, 'front', '50 80 60'],
      [60, 'backward', '50 60 80'],
      [80, 'back', '80 50 60'],
      [50, 'back', '50 80 60'],
      [50, 'backward', '50 80 60'],
    ] as const;
    for (const [width, to, upwards] of steps) {
      session.run('Order', stackDrawing(placeOf(width), to));
      const now = shapes().map(each => each.width);
      assert.equal(now.join(' '), upwards, `${side}: ${width} ${to}`);
    }
  }
});
