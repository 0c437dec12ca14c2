/*
 * Sends whole pages through `convertOld` and checks the docx that comes out. `converted` encodes
 * the text, converts it, unzips the result and hands back the main document's XML with the kind,
 * the notice and the files. The first test takes a bare page and checks its looks, lists, table
 * and paper; the second takes an archive with a picture inside. Most checks are patterns over the
 * markup, so they also depend on the order in which elements and attributes are written.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { strFromU8, unzipSync } from 'fflate';
import { convertOld } from '#legacy/convert-old.ts';
import { blankDocumentBytes } from '#main/documents/blanks/blank-document.ts';

const dot =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==';

function converted(text: string, name = 'Page.doc') {
  const blank = () => blankDocumentBytes('docx', { languageTag: 'en-US' });
  const { kind, bytes, notice } = convertOld({ bytes: new TextEncoder().encode(text), name, blank });
  const files = unzipSync(bytes);
  return { kind, notice, files, xml: strFromU8(files['word/document.xml']!) };
}

test('a page named like a document keeps its looks, lists, links, tables and paper', () => {
  const { xml, notice } = converted(`<html><head><style><!-- /* all */
    @page {mso-x:1} @page One {size:595.3pt 841.9pt; margin:2cm}
    p.note {color:#c00000; text-align:center; margin:0 0 8pt} td.head {background:#eeeeee; border:1px solid #336699}
    --></style></head><body>
    <p class=note>Look at <b>this</b> <a href="https://example.org/">page</a></p>
    <ol><li>One<li>Two</ol>
    <p style='mso-list:l0 level2 lfo1'><span style='mso-list:Ignore'>a.<span>&nbsp;</span></span>Deep</p>
    <table><tr><td class=head width=100>A<td width=300>B</table><br style='page-break-before:always'><p>End</p><pre>
a  b
 c</pre>
    <img src="https://example.org/far.png"></body></html>`);
  const texts = xml.split('</w:p>').map(each => each.replace(/<[^>]*>/g, '').trim());
  // Tags are taken out, so the line break in the `pre` leaves no trace here and is checked
  // separately below. "Deep" stands without its "a.", as the marker is skipped.
  assert.deepEqual(texts.filter(Boolean), [
    'Look at this page',
    'One',
    'Two',
    'Deep',
    'A',
    'B',
    'End',
    'a  b c',
  ]);
  assert.match(xml, />a {2}b<\/w:t><w:br\/><w:t[^>]*> c</);
  const first = /<w:p>.*?<\/w:p>/s.exec(xml)![0];
  assert.match(first, /<w:jc w:val="center"\/>/);
  assert.match(first, /<w:color w:val="C00000"\/>/i);
  assert.match(first, /<w:hyperlink /);
  // One, Two and Deep; the last comes from `mso-list`, and its "level2" is written as level 1.
  assert.equal(xml.match(/<w:numPr>/g)?.length, 3);
  assert.match(xml, /<w:numPr><w:ilvl w:val="1"\/>/);
  assert.match(xml, /<w:tcBorders>.*336699.*<w:shd [^>]*w:fill="EEEEEE"/s);
  assert.match(xml, /<w:br w:type="page"\/>/);
  assert.match(xml, /<w:pgSz w:w="11906" w:h="16838"/);
  assert.match(notice!, /Not converted: 1 picture\./);
});

test('an archive brings its pictures along, and one that Word wrote is a document under any name', () => {
  const part = (type: string, location: string, more: string, body: string) =>
    `--x\r\nContent-Type: ${type}\r\nContent-Location: ${location}\r\n${more}\r\n\r\n${body}\r\n`;
  const page =
    '<html xmlns:w="urn:schemas-microsoft-com:office:word"><body><table><tr><td><img width=40 src="a/dot.png"></table>';
  const { kind, notice, files, xml } = converted(
    `MIME-Version: 1.0\r\nContent-Type: multipart/related; boundary="x"\r\n\r\n${part('text/html', 'file:///p.htm', 'X-A: b', page)}${part('image/png', 'file:///a/dot.png', 'Content-Transfer-Encoding: base64', dot)}--x--`,
    'Page.mht',
  );
  assert.deepEqual([kind, notice], ['docx', undefined]);
  assert(Object.keys(files).some(name => /^word\/media\/.*\.png$/.test(name)));
  // 40 pixels are 30 points of 12700 units each. The height isn't told and follows from the
  // picture's own ratio.
  assert.match(xml, /<wp:extent cx="381000" cy="381000"\/>/);
});
