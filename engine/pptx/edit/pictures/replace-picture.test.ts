/*
 * Runs picture.replace on a small deck with one slide and looks at the stored markup and parts
 * afterwards. The first case starts from a recolored, cropped picture with an extension and checks
 * what the new blip keeps and whether the old media part goes. The second gives an SVG together
 * with a PNG and checks that both are stored and linked.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { slideFile } from '#test-support/office-file.ts';

const type = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';

test('another picture takes the look of the one before it, but not its crop and its other versions', () => {
  const picture =
    '<p:pic><p:nvPicPr><p:cNvPr id="2" name="P"/><p:cNvPicPr/><p:nvPr/></p:nvPicPr><p:blipFill><a:blip r:embed="rId9"><a:grayscl/><a:extLst><a:ext uri="{1}"/></a:extLst></a:blip><a:srcRect l="10000"/><a:stretch/></p:blipFill><p:spPr/></p:pic>';
  // The slide's link to old.png is the one use of that file, which lets the last check expect it
  // gone.
  const links = `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"><Relationship Id="rId1" Type="${type}/slideLayout" Target="../slideLayouts/slideLayout1.xml"/><Relationship Id="rId9" Type="${type}/image" Target="../media/old.png"/></Relationships>`;
  const builder = PptxBuilder.fromBuffer(
    slideFile([picture], { 'ppt/media/old.png': 'x', 'ppt/slides/_rels/slide1.xml.rels': links }),
  );
  // The eight bytes that open every PNG file are enough here.
  const imageData = btoa('\x89PNG\r\n\x1a\n');
  runBatch(builder, [{ type: 'picture.replace', slideIndex: 0, shapeId: '2', imageData }]);
  const text = getPartXml(builder.parts, '/ppt/slides/slide1.xml')!;
  // The lookahead demands another relationship than rId9. Since the pattern runs without a gap, it
  // also fails when an a:extLst or an a:srcRect is left.
  assert.match(
    text,
    /<p:blipFill><a:blip r:embed="(?!rId9)\w+"><a:grayscl\/><\/a:blip><a:stretch\/><\/p:blipFill>/,
  );
  assert.equal(builder.parts.has('/ppt/media/old.png'), false);
});

test('a drawing comes with the pixels that other programs show', () => {
  const picture =
    '<p:pic><p:nvPicPr><p:cNvPr id="2" name="P"/><p:cNvPicPr/><p:nvPr/></p:nvPicPr><p:blipFill><a:blip/><a:stretch/></p:blipFill><p:spPr/></p:pic>';
  const builder = PptxBuilder.fromBuffer(slideFile([picture]));
  const [imageData, imageFallbackData] = [
    btoa('<svg xmlns="http://www.w3.org/2000/svg"/>'),
    btoa('\x89PNG\r\n\x1a\n'),
  ];
  runBatch(builder, [{ type: 'picture.replace', slideIndex: 0, shapeId: '2', imageData, imageFallbackData }]);
  const text = getPartXml(builder.parts, '/ppt/slides/slide1.xml')!;
  // The PNG is the ordinary picture of the blip, and the SVG hangs in its extension.
  assert.match(text, /<a:blip r:embed="\w+">.*<asvg:svgBlip/);
  // One part of each kind, so neither picture is stored twice.
  assert.deepEqual(
    [...builder.parts.keys()]
      .filter(part => part.includes('/media/'))
      .map(part => part.split('.').at(-1))
      .sort(),
    ['png', 'svg'],
  );
});
