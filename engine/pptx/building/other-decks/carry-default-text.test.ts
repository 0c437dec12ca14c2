/*
 * Checks what becomes of text that takes its looks from a deck's defaultTextStyle once its slide
 * is imported into a deck with other defaults. Two decks are built with opposing defaults, slides
 * pass from one to the other through importSlides, and looks reads the result as comparable rows.
 * With the source design all looks must survive; with the design of the receiving deck, only some
 * of them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { slideFile } from '#test-support/office-file.ts';
import { importSlides } from './import-slides.ts';

/**
 * `list` takes the text box's own list style and `style` the shape's style element; left empty,
 * the text depends on the deck's defaults.
 */
const shape = (id: number, list = '', style = '') =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="S"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/>${style}<p:txBody><a:bodyPr/>${list}<a:p><a:r><a:t>new</a:t></a:r></a:p></p:txBody></p:sp>`;
/**
 * Sets the alignment alone, so that size and color still have to come from the defaults.
 */
const own = '<a:lstStyle><a:lvl1pPr algn="r"/></a:lstStyle>';
const style =
  '<p:style><a:lnRef idx="0"/><a:fillRef idx="0"/><a:effectRef idx="0"/><a:fontRef idx="minor"><a:srgbClr val="00FF00"/></a:fontRef></p:style>';
const cell = '<a:tc><a:txBody><a:bodyPr/><a:p><a:r><a:t>cell</a:t></a:r></a:p></a:txBody><a:tcPr/></a:tc>';
const table = `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="5" name="T"/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr><p:xfrm/><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/table"><a:tbl><a:tblPr/><a:tblGrid><a:gridCol w="952500"/></a:tblGrid><a:tr h="95250">${cell}</a:tr></a:tbl></a:graphicData></a:graphic></p:graphicFrame>`;

/** A deck that says how its plain text looks. */
function deckWith(slides: readonly string[], level: string): PptxBuilder {
  const builder = PptxBuilder.fromBuffer(slideFile(slides));
  // Any defaults that the file already has are taken out first, so that the given level is the
  // only one.
  const text = builder.getPresentationXml().replace(/<p:defaultTextStyle.*<\/p:defaultTextStyle>/, '');
  const defaults = `<p:defaultTextStyle>${level}</p:defaultTextStyle>`;
  builder.setPresentationXml(text.replace('</p:presentation>', `${defaults}</p:presentation>`));
  return builder;
}

const yellow = '<a:solidFill><a:srgbClr val="FFFF00"/></a:solidFill>';
const there = `<a:lvl1pPr algn="ctr"><a:defRPr sz="2400">${yellow}</a:defRPr></a:lvl1pPr>`;
/**
 * Differs from `there` in each value, and also sets a margin (95250 EMU, or 7.5 pt) and bold,
 * which `there` leaves open. Values that leak in from the receiving deck therefore show up too.
 */
const here = '<a:lvl1pPr marL="95250"><a:defRPr sz="1200" b="1"/></a:lvl1pPr>';
const slide = shape(2) + shape(3, own) + shape(4, '', style) + table;

function looks(builder: PptxBuilder, index: number): unknown[] {
  // The deck is written out and read again, so the rows show what a saved file holds.
  return parsePptx(writePackage(builder.parts)).slides[index]!.shapes.map(each => {
    const cells = each.tableData?.rowData[0]?.cells;
    const [line] = cells?.[0]?.paragraphs ?? each.textLines ?? [];
    const { fontSize, color, bold = false } = line!.runs[0]!;
    // A table's style may say whether its text is bold.
    return [line!.align ?? 'left', line!.marginLeftPt ?? 0, fontSize, color, !cells && bold];
  });
}

test('text outside placeholders looks in another deck as it did', () => {
  const source = deckWith([slide], there);
  const before = looks(source, 0);
  const builder = deckWith([shape(2)], here);
  // The second round imports an equal deck once more, which must look the same and, as checked
  // below, must not bring another master.
  for (const index of [1, 2]) {
    const other = deckWith([slide], there);
    importSlides(builder, other, other.getSlidePartPaths(), { design: 'source' });
    assert.deepEqual(looks(builder, index), before);
  }
  assert.equal(builder.getSlideMasterCatalog().length, 1);
  // Makes sure that the source defaults really were read, as otherwise two equally plain results
  // would pass. The stored size of 2400 is in hundredths of a point.
  assert.deepEqual(before[0], ['center', 0, 24, '#ffff00', false]);
});

test('in another design it keeps its size and place alone, as a copied shape does', () => {
  const source = deckWith([slide], there);
  const sourcePackage = Buffer.from(writePackage(source.parts)).toString('base64');
  const builder = deckWith([''], here);
  // The clone is put on an empty slide, so it is the first shape there and can be compared with
  // the imported one.
  runBatch(builder, [{ type: 'shape.clone', slideIndex: 0, sourceShapeId: '2', sourcePackage }]);
  importSlides(builder, source, source.getSlidePartPaths(), { design: {} });
  const [copied, [box, listed]] = [looks(builder, 0), looks(builder, 1)] as [unknown[][], unknown[][]];
  assert.deepEqual(copied[0], box);
  // Alignment, margin and size: the margin is 0 although the receiving deck's defaults say 7.5 pt,
  // and the second shape keeps the right alignment of its own list style.
  assert.deepEqual(
    [box!.slice(0, 3), listed!.slice(0, 3)],
    [
      ['center', 0, 24],
      ['right', 0, 24],
    ],
  );
  assert.notEqual(box![3], '#ffff00');
});
