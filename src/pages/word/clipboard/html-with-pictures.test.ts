import assert from 'node:assert/strict';
import { test } from 'node:test';
import { wordFile } from '#test-support/office-file.ts';
import { installedChromium } from '#test-support/open-page.ts';
import { pageWith } from '#test-support/page-with.ts';

const drawing = 'http://schemas.openxmlformats.org/drawingml/2006';
const wps = 'http://schemas.microsoft.com/office/word/2010/wordprocessingShape';
const floating = `<w:r><w:drawing><wp:anchor xmlns:wp="${drawing}/wordprocessingDrawing" xmlns:a="${drawing}/main" xmlns:wps="${wps}" simplePos="0" relativeHeight="2" behindDoc="0" locked="0" layoutInCell="1" allowOverlap="1"><wp:simplePos x="0" y="0"/><wp:positionH relativeFrom="page"><wp:posOffset>1270000</wp:posOffset></wp:positionH><wp:positionV relativeFrom="page"><wp:posOffset>2540000</wp:posOffset></wp:positionV><wp:extent cx="1270000" cy="635000"/><wp:wrapNone/><wp:docPr id="2" name="Box"/><wp:cNvGraphicFramePr/><a:graphic><a:graphicData uri="${wps}"><wps:wsp><wps:cNvSpPr/><wps:spPr><a:xfrm><a:off x="0" y="0"/><a:ext cx="1270000" cy="635000"/></a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom><a:solidFill><a:srgbClr val="4472C4"/></a:solidFill></wps:spPr><wps:bodyPr/></wps:wsp></a:graphicData></a:graphic></wp:anchor></w:drawing></w:r>`;

test('a shape that floats beside copied text comes along as a picture behind its paragraph', {
  skip: !installedChromium(),
}, async () => {
  const text = (says: string) => `<w:r><w:t>${says}</w:t></w:r>`;
  const copied = wordFile(`<w:p>${floating}${text('Bring chairs')}</w:p><w:p>${text('Bye')}</w:p>`);
  await pageWith('#pages/word/clipboard/html-with-pictures.ts', async page => {
    const html = await page.evaluate(
      bytes =>
        (window as never as typeof import('./html-with-pictures.ts')).htmlWithPictures(new Uint8Array(bytes)),
      [...copied],
    );
    const order =
      /Bring chairs.*<img src="data:image\/png;base64,[^"]+" width="(\d+)" height="(\d+)">.*Bye/.exec(html);
    assert.deepEqual(order?.slice(1).map(Number), [133, 67], html);
  });
});
