/*
 * Runs finishedDeck on small decks made in memory and reads the resulting bytes back to see what
 * was stored. The decks come from slideFile, then pass through editDeck or buildDeck, which leave
 * the work on fonts and pictures undone. Where a test hands over an earlier file as second
 * argument, it checks that what was there before is left alone or not mentioned.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { buildDeck } from '#pptx/generate/build-deck.ts';
import { editDeck } from '#pptx/generate/edit-deck.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile, withPart } from '#test-support/office-file.ts';
import { finishedDeck } from './finished-deck.ts';

/**
 * The operation targets the second slide, index 1; a caller spreads the result and sets slideIndex
 * anew for another one. Values in `more` come last, so they override the size, type and font size
 * given here.
 */
const box = (shapeId: string, left: number, top: number, textContent: string, more = {}) => ({
  type: 'shape.insert',
  slideIndex: 1,
  shapeId,
  shape: { shapeType: 'TEXT_BOX', left, top, width: 200, height: 60, textContent, fontSizePt: 18, ...more },
});

test('text that shrinks to fit its shape is stored with its scale, on slides that changed', async () => {
  // 32 characters eight times make 256, far too many at 18 pt for a box of 200 by 60, so fitting
  // has to shrink them.
  const long = 'A sentence that goes on and on. '.repeat(8);
  const autoSize = 'TEXT_TO_FIT_SHAPE';
  const first = await editDeck(slideFile(['', '']), [box('a', 20, 20, long, { autoSize })], 'Test');
  // Finds the shapes by their text and lists them in slide order. A shape without a stored scale
  // counts as 1.
  const scales = (file: Uint8Array) =>
    parsePptx(file).slides.flatMap(({ shapes }) =>
      shapes.filter(shape => shape.textContent === long).map(shape => shape.autoFitFontScale ?? 1),
    );
  assert.deepEqual(scales(first), [1]);
  assert.ok(scales((await finishedDeck(first)).bytes)[0]! < 0.8);
  // This builds on `first` as it was before finishing, so the text on the second slide still has
  // no scale. With `first` as the earlier file, the new text on slide 0 shrinks and the other one
  // stays at 1.
  const second = await editDeck(first, [{ ...box('b', 20, 20, long, { autoSize }), slideIndex: 0 }], 'Test');
  const [changed, other] = scales((await finishedDeck(second, first)).bytes);
  assert.ok(changed! < 0.8);
  assert.equal(other, 1);
});

test('the box of an equation is as large as the equation, around the middle of what was asked for', async () => {
  const asked = { left: 60, top: 200, width: 400, height: 200 };
  const insert = { type: 'text.insertEquation', slideIndex: 0, shapeId: 'e', box: asked, text: 'x=a/b' };
  const { bytes } = await finishedDeck(await editDeck(slideFile(['']), [insert], 'Test'));
  const { left, top, width, height } = parsePptx(bytes).slides[0]!.shapes[0]!;
  assert.ok(width < 100 && height < 60, `${width} × ${height}`);
  // The middle that was asked for is 60 + 400 / 2 = 260 and 200 + 200 / 2 = 300. Rounding allows
  // for the fractions that a measured size brings.
  assert.deepEqual([left + width / 2, top + height / 2].map(Math.round), [260, 300]);
});

test('drawings lie beside a picture of themselves, wherever a script put them', async () => {
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"><rect width="40" height="20"/></svg>';
  const { bytes } = await buildDeck(
    slideFile(['']),
    deck => {
      // The drawing comes in two ways: as a file, for which readFile answers with the same SVG
      // whatever the path, and as markup inside an HTML slide.
      deck.addSlide().addImage({ path: 'logo.svg', x: 1, y: 1, w: 2, h: 1 });
      deck.addHtmlSlide(
        `<!DOCTYPE html><div class="slide-container" style="width:1280px;height:720px">${svg}</div>`,
      );
    },
    { by: 'Test', readFile: () => new TextEncoder().encode(svg) },
  );
  const builder = PptxBuilder.fromBuffer((await finishedDeck(bytes)).bytes);
  for (const slide of builder.getSlidePartPaths()) {
    // Takes the relationship id of the picture first, then that of the drawing nested behind it.
    // Without such a pair both stay undefined, and the matches below fail on an empty text.
    const [, picture, drawing] =
      /<a:blip [^>]*r:embed="(\w+)".*<asvg:svgBlip [^>]*r:embed="(\w+)"/s.exec(builder.getPartXml(slide)!) ??
      [];
    const links = builder.getPartXml(slide.replace('slides/', 'slides/_rels/').concat('.rels'))!;
    const target = (id = '-') =>
      links.match(/<Relationship [^>]*>/g)?.find(link => link.includes(`Id="${id}"`));
    assert.match(target(picture) ?? '', /\.png"/);
    assert.match(target(drawing) ?? '', /\.svg"/);
  }
});

test('who builds on slides that call out hears of it, and nobody of what was there before', async () => {
  const link = `${'http://schemas.openxmlformats.org/officeDocument/2006/relationships'}/image`;
  // The added relationship is external, so its target is an address and not a part of the package.
  const template = withPart(slideFile(['']), 'ppt/slides/_rels/slide1.xml.rels', text =>
    text.replace(
      '</Relationships>',
      `<Relationship Id="rId99" Type="${link}" Target="https://elsewhere.example/a.png" TargetMode="External"/></Relationships>`,
    ),
  );
  assert.match((await finishedDeck(template)).notes.join(), /calls up .*https:\/\/elsewhere\.example/);
  // As its own earlier file, the template makes the address a known one, and the note is left out.
  assert.deepEqual((await finishedDeck(template, template)).notes, []);
});
