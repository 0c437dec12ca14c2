/*
 * Builds a presentation, a text document and a workbook in memory, each with one picture that is
 * stored twice, as a red PNG and as a green SVG, and checks that the green one gets painted. All
 * three share the markup of the picture and its relationships, so the ids rId8 and rId9 have to
 * agree between them. Each file goes through its entry in `engines` to a scene, then through
 * `renderScene` to pixels, and only the colours of those pixels decide.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import sharp from 'sharp';
import { renderScene } from '#main/canvas/render-scene.ts';
import { contentTypes, relationships, sheetFile, slideFile, wordFile } from '#test-support/office-file.ts';
import { engines } from './engines.ts';

const green =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"><path fill="#00FF00" d="M0 0H9V9H0Z"/></svg>';
const main = 'xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"';
const links = 'xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"';
/**
 * In EMUs, 12700 to a point: 1270000 make a square of 100 points.
 */
const size = '<a:ext cx="1270000" cy="1270000"/>';

/**
 * The blip itself names the PNG, rId8, and its extension names the SVG, rId9. Each format wraps
 * this in a namespace of its own, hence the prefix; `a` has to be declared by what stands around
 * it.
 */
const picture = (prefix: string) =>
  `<${prefix}:blipFill><a:blip ${links} r:embed="rId8"><a:extLst><a:ext uri="{96DAC541-7B7A-43D3-8B79-37D633B846F1}"><asvg:svgBlip xmlns:asvg="http://schemas.microsoft.com/office/drawing/2016/SVG/main" r:embed="rId9"/></a:ext></a:extLst></a:blip><a:stretch><a:fillRect/></a:stretch></${prefix}:blipFill><${prefix}:spPr><a:xfrm><a:off x="0" y="0"/>${size}</a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom></${prefix}:spPr>`;
/**
 * Targets are relative to the part that holds the picture. Slides and drawings lie one folder
 * deeper than the media, but word/document.xml lies right beside them, so the Word file strips the
 * `../` again.
 */
const media = (own: Record<string, readonly [string, string]> = {}) =>
  relationships({ ...own, rId8: ['image', '../media/a.png'], rId9: ['image', '../media/a.svg'] });

test('a picture that is stored as a drawing, too, shows the drawing in every document', async () => {
  const create = { width: 4, height: 4, channels: 3, background: 'red' } as const;
  const red = new Uint8Array(await sharp({ create }).png().toBuffer());
  const inFolder = (folder: string) => ({ [`${folder}/media/a.png`]: red, [`${folder}/media/a.svg`]: green });
  // A string pattern replaces only its first match, so the SVG type is declared once, ahead of the
  // overrides.
  const types = (main: Record<string, string>) =>
    contentTypes(main).replace(
      '<Override',
      '<Default Extension="svg" ContentType="image/svg+xml"/><Override',
    );
  const files = {
    pptx: slideFile(
      [
        `<p:pic><p:nvPicPr><p:cNvPr id="2" name="A"/><p:cNvPicPr/><p:nvPr/></p:nvPicPr>${picture('p')}</p:pic>`,
      ],
      {
        ...inFolder('ppt'),
        'ppt/slides/_rels/slide1.xml.rels': media(),
      },
    ),
    docx: wordFile(
      `<w:p><w:r><w:drawing><wp:inline xmlns:wp="http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing" ${main}><wp:extent cx="1270000" cy="1270000"/><wp:docPr id="2" name="A"/><a:graphic><a:graphicData uri="http://schemas.openxmlformats.org/drawingml/2006/picture"><pic:pic xmlns:pic="http://schemas.openxmlformats.org/drawingml/2006/picture"><pic:nvPicPr><pic:cNvPr id="2" name="A"/><pic:cNvPicPr/></pic:nvPicPr>${picture('pic')}</pic:pic></a:graphicData></a:graphic></wp:inline></w:drawing></w:r></w:p><w:sectPr><w:pgSz w:w="6000" w:h="6000"/><w:pgMar w:top="0" w:left="0" w:right="0" w:bottom="0" w:header="0" w:footer="0"/></w:sectPr>`,
      {
        ...inFolder('word'),
        '[Content_Types].xml': types({ 'word/document.xml': 'wordprocessingml.document.main' }),
        'word/_rels/document.xml.rels': media().replaceAll('../media', 'media'),
      },
    ),
    xlsx: sheetFile(
      { One: '<sheetData/><drawing r:id="rId1"/>' },
      {
        ...inFolder('xl'),
        'xl/worksheets/_rels/sheet1.xml.rels': relationships({
          rId1: ['drawing', '../drawings/drawing1.xml'],
        }),
        'xl/drawings/_rels/drawing1.xml.rels': media(),
        'xl/drawings/drawing1.xml': `<xdr:wsDr xmlns:xdr="http://schemas.openxmlformats.org/drawingml/2006/spreadsheetDrawing" ${main}><xdr:absoluteAnchor><xdr:pos x="0" y="0"/>${size.replace('a:', 'xdr:')}<xdr:pic><xdr:nvPicPr><xdr:cNvPr id="2" name="A"/><xdr:cNvPicPr/></xdr:nvPicPr>${picture('xdr')}</xdr:pic><xdr:clientData/></xdr:absoluteAnchor></xdr:wsDr>`,
      },
    ),
  };
  for (const [kind, bytes] of Object.entries(files)) {
    // The key is the file extension that picks the engine, and it also names the format when the
    // assertion fails.
    const [scene] = await (await engines[kind]!())(bytes, 1);
    const drawn = await renderScene(scene!, 1, '#ffffff');
    const { data, info } = await sharp(drawn).removeAlpha().raw().toBuffer({ resolveWithObject: true });
    const colors = new Set<string>();
    // A Set compares arrays by identity, so each pixel becomes a text such as `0,255,0` to count
    // once.
    for (let at = 0; at < data.length; at += info.channels) colors.add([...data.subarray(at, at + 3)].join());
    // Green alone isn't enough: a PNG painted beside the drawing would pass, too. Blended shades
    // at the edges match neither text and don't matter.
    assert.ok(colors.has('0,255,0') && !colors.has('255,0,0'), kind);
  }
});
