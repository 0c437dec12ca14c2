/*
 * Follows slide text from copying to pasting and checks which parts of its look survive. Lines are
 * first cut down to what they state themselves, then given their pictures or a record of their
 * source look, and at last merged into an open shape at a range. The picture tests write through a
 * batch edit into a built presentation and parse it again, so they see what a whole round trip
 * leaves. The others work on plain objects cast to a shape that holds nothing but text lines.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SlideTextLine } from '#drawing/model/text.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { mediaKeyOf } from '#pptx/reading/pictures/picture-store.ts';
import { slideFile } from '#test-support/office-file.ts';
import { joinedToList, pastedLines } from './pasted-lines.ts';
import { lineToPaste, statedLines, withPictures, withSourceLooks } from './stated-look.ts';

const png = 'data:image/png;base64,iVBORw0KGgo=';

test('copied text brings the pictures of its bullets and letters, whatever their names lead to elsewhere', async () => {
  const key = mediaKeyOf('/ppt/media/star.png');
  // The same picture serves as bullet and as letter fill. The fill is marked as the run's own, as
  // `statedLines` would otherwise drop it before `withPictures` could load it.
  const line: SlideTextLine = {
    text: 'one',
    level: 0,
    bulletImageData: key,
    bulletImageRId: 'rId1',
    runs: [{ text: 'one', own: { fill: true }, textPictureFill: { rId: 'rId1', imageData: key } }],
  };
  // The loader knows one key only, so a lookup by any other name, such as the relationship id,
  // would lose the picture.
  const copied = await withPictures(statedLines([line]), async name => (name === key ? png : undefined));
  const shape =
    '<p:sp><p:nvSpPr><p:cNvPr id="2" name="T"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:lstStyle/><a:p/></p:txBody></p:sp>';
  const builder = PptxBuilder.fromBuffer(slideFile([shape]));
  runBatch(builder, [{ type: 'shape.textLines', slideIndex: 0, shapeId: '2', lines: copied }]);
  const [pasted] = parsePptx(builder.parts).slides[0]!.shapes[0]!.textLines!;
  // 'rId1' has a meaning only among the relationships of the slide it came from, so it must not
  // survive the paste.
  assert.notEqual(pasted!.bulletImageRId, 'rId1');
  // Comparing ends accepts both a whole data URL and its bare base64 part.
  assert.ok(png.endsWith(pasted!.bulletImageData!));
  assert.ok(png.endsWith(pasted!.runs[0]!.textPictureFill!.imageData!));
});

test('a drawing becomes a bullet without another picture that stands for it', () => {
  const svg = `data:image/svg+xml;base64,${btoa('<svg xmlns="http://www.w3.org/2000/svg"/>')}`;
  const shape =
    '<p:sp><p:nvSpPr><p:cNvPr id="2" name="T"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:lstStyle/><a:p/></p:txBody></p:sp>';
  const builder = PptxBuilder.fromBuffer(slideFile([shape]));
  // The look goes straight into the edit, without `withPictures`, so the content type is still
  // there to tell that this is a drawing.
  const look = { bulletImageData: svg, bulletImageContentType: 'image/svg+xml' };
  const lines = [{ text: 'one', level: 0, runs: [{ text: 'one' }], ...look }];
  runBatch(builder, [{ type: 'shape.textLines', slideIndex: 0, shapeId: '2', lines }]);
  const [line] = parsePptx(builder.parts).slides[0]!.shapes[0]!.textLines!;
  assert.ok(svg.endsWith(line!.bulletImageData!));
});

test('copied text fits where it is pasted, or looks as it did', () => {
  // Without `own`, the run states nothing itself: colour, font and bold all count as taken from
  // its shape.
  const run = { text: 'one', color: 'theme:accent1', fontName: 'Georgia', themeFontKind: 'major' } as const;
  const line: SlideTextLine = { text: 'one', level: 0, align: 'center', runs: [{ ...run, bold: true }] };
  const [copied] = withSourceLooks([line], { accent1: '#00ff00' });
  // Alignment goes as well, since the paragraph does not state it either. Strict equality also
  // rejects keys that are left behind with the value undefined.
  assert.deepEqual(lineToPaste(copied!, false), { text: 'one', level: 0, runs: [{ text: 'one' }] });
  // With the look kept, the theme colour is looked up in the source's colours, so accent1 becomes
  // #00ff00, and the font keeps its name but no longer its tie to the theme.
  assert.deepEqual(lineToPaste(copied!, true), {
    ...{ text: 'one', level: 0, align: 'center' },
    runs: [{ text: 'one', color: '#00ff00', fontName: 'Georgia', bold: true }],
  });
  const title: SlideTextLine = {
    text: 'Title',
    level: 0,
    runs: [{ text: 'Title', fontName: 'Calibri', themeFontKind: 'major', themeFontResolved: 'Calibri' }],
  };
  const shape = { textLines: [title] } as unknown as SlideShape;
  // Offsets 0 to 5 cover the whole of "Title", so the pasted run takes the place of one that
  // follows the theme's major font. If that tie passed to the new run, Georgia would be marked as
  // a theme font.
  const range = { anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 0, offset: 5 } };
  const [pasted] = pastedLines({ shape, lines: [title], range }, [lineToPaste(copied!, true)]);
  assert.deepEqual([pasted!.runs[0]!.fontName, pasted!.runs[0]!.themeFontKind], ['Georgia', undefined]);
});

test('plain words stay plain behind bold ones, and are bold in the place of these', () => {
  const run = {
    text: 'Bold',
    bold: true,
    baseline: 30,
    fontSize: 12,
    own: { bold: true, fontSize: true },
  } as const;
  const lines = [{ text: 'Bold', level: 0, runs: [run] }];
  const shape = { textLines: lines } as unknown as SlideShape;
  // From 4 to 4 is a caret behind "Bold", where bold and the raised baseline are not taken on;
  // from 0 to 4 replaces the word, and both are. The size of 12 is expected either way.
  for (const [from, bold, baseline] of [
    [4, undefined, undefined],
    [0, true, 30],
  ] as const) {
    const range = { anchor: { paragraph: 0, offset: from }, focus: { paragraph: 0, offset: 4 } };
    const [pasted] = pastedLines({ shape, lines, range }, [
      { text: 'one', level: 0, runs: [{ text: 'one' }] },
    ]);
    const [seen] = pasted!.runs;
    assert.deepEqual([seen!.bold, seen!.baseline, seen!.fontSize], [bold, baseline, 12]);
  }
});

test('a paragraph without its bullet has none where it is pasted into a list', () => {
  const lines = [{ text: 'Item', level: 0, bulletChar: '•', runs: [{ text: 'Item' }] }];
  const shape = { textLines: lines } as unknown as SlideShape;
  const caret = { paragraph: 0, offset: 4 };
  // Both lines lack a bullet character. The first states that as its own choice, so it stays
  // without one; the second states nothing and takes the bullet of the list around it.
  const bullets = [{ bullet: true } as const, {}].map(own => {
    const line = { text: 'one', level: 0, runs: [{ text: 'one' }], own };
    return pastedLines({ shape, lines, range: { anchor: caret, focus: caret } }, [line])[0]!.bulletChar;
  });
  assert.deepEqual(bullets, [undefined, '•']);
});

test('pasted items take the bullets of a list, and keep their numbers where nothing stands yet', () => {
  const numbered = { text: 'Budget', level: 0, runs: [], bulletNumberingFormat: 'arabicPeriod' };
  const range = { anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 0, offset: 0 } };
  // The target paragraph has a bullet in both cases, and only its text differs: beside "Roads" the
  // pasted item takes the bullet, while in the empty paragraph it keeps its number.
  for (const [there, char, number] of [
    ['Roads', '•', undefined],
    ['', undefined, 'arabicPeriod'],
  ]) {
    const lines = [{ text: there!, level: 0, runs: [], bulletChar: '•' }];
    const open = { shape: { textLines: lines } as unknown as SlideShape, lines, range };
    // `joinedToList` has to see the same open text as `pastedLines`, since what stands there
    // decides between bullet and number.
    const [pasted] = pastedLines(open, joinedToList(open, [numbered]));
    assert.deepEqual([pasted!.bulletChar, pasted!.bulletNumberingFormat], [char, number], there);
  }
});
