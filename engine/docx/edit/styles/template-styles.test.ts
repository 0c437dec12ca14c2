/*
 * Runs takeTemplateStyles on a document and a template that name the same styles under different
 * ids, then saves and reads the result again. The small builders below make style and numbering
 * markup, and `file` packs it into a whole document. The checks cover the look of the text, the
 * links from list levels to styles, the order of the stored styles, and a second run that must
 * change nothing.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { contentTypes, relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { takeTemplateStyles } from './template-styles.ts';

const style = (id: string, name: string, inside = '', attributes = '') =>
  `<w:style w:type="paragraph" w:styleId="${id}"${attributes}><w:name w:val="${name}"/>${inside}</w:style>`;
/**
 * Both files use numId 1 for different lists, so the template's number can't simply be copied.
 */
const listed = '<w:pPr><w:numPr><w:numId w:val="1"/></w:numPr></w:pPr>';
/**
 * The level and its style point at each other: pStyle names the style here, numId names the list
 * there.
 */
const list = (text: string, linked: string) =>
  `<w:numbering ${wordNamespaces}><w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:pStyle w:val="${linked}"/><w:lvlText w:val="${text}"/></w:lvl></w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`;
const file = (body: string, styles: readonly string[], numbering: string) =>
  wordFile(body, {
    '[Content_Types].xml': contentTypes({
      'word/document.xml': 'wordprocessingml.document.main',
      'word/styles.xml': 'wordprocessingml.styles',
      'word/numbering.xml': 'wordprocessingml.numbering',
    }),
    'word/_rels/document.xml.rels': relationships({
      rId1: ['styles', 'styles.xml'],
      rId2: ['numbering', 'numbering.xml'],
    }),
    'word/styles.xml': `<w:styles ${wordNamespaces}>${styles.join('')}</w:styles>`,
    'word/numbering.xml': numbering,
  });

test('the template’s styles win under the ids of the document, with their lists, and its own ones stay', () => {
  const paragraph = (id: string) =>
    `<w:p><w:pPr><w:pStyle w:val="${id}"/></w:pPr><w:r><w:t>a</w:t></w:r></w:p>`;
  // Own is based on the heading, so it must follow the heading's new look and list while keeping
  // its italics.
  const document = file(
    paragraph('berschrift1') + paragraph('berschrift1') + paragraph('Own'),
    [
      style('Standard', 'Normal', '', ' w:default="1"'),
      style('berschrift1', 'heading 1', `<w:basedOn w:val="Standard"/>${listed}`),
      style('Own', 'Own', '<w:basedOn w:val="berschrift1"/><w:rPr><w:i/></w:rPr>'),
    ],
    list('%1.', 'berschrift1'),
  );
  // Size 30 is in half-points, which is the 15 expected below.
  const template = new OfficePackage(
    file(
      '<w:p/>',
      [
        style('Normal', 'Normal', '<w:rPr><w:sz w:val="30"/></w:rPr>', ' w:default="1"'),
        style('Heading1', 'heading 1', `<w:basedOn w:val="Normal"/>${listed}<w:rPr><w:b/></w:rPr>`),
        style('New', 'New'),
      ],
      list('(%1)', 'Heading1'),
    ),
  );
  const session = new WordEditorSession(parseDocx(document));
  assert.ok(session.run('Update', takeTemplateStyles(template)));
  // Reading the saved bytes checks what was written, not just the trees in memory.
  const read = parseDocx(session.document.package.toBytesView());
  const [one, two, own] = read.blocks as readonly WordParagraph[];
  const looks = [one, two, own].map(each => {
    const { text, font } = each!.runs.at(-1)!;
    return `${each!.runs[0]!.text}${text} ${font.size} ${font.bold} ${font.italic}`;
  });
  // The first run is the list label. Own counts on as (3) because it inherits the heading's list.
  assert.deepEqual(looks, ['(1)\ta 15 true undefined', '(2)\ta 15 true undefined', '(3)\ta 15 true true']);
  const numbering = new TextDecoder().decode(session.document.package.bytes('word/numbering.xml'));
  // The document's old list was linked to this style too; only the link from the template's list
  // may remain.
  assert.equal(numbering.match(/w:pStyle w:val="berschrift1"/g)?.length, 1);
  const styles = new TextDecoder().decode(session.document.package.bytes('word/styles.xml'));
  // Replaced styles keep their place and id, and the new one goes to the end.
  assert.deepEqual(
    [...styles.matchAll(/styleId="(\w+)"/g)].map(([, id]) => id),
    ['Standard', 'berschrift1', 'Own', 'New'],
  );
  assert.equal(session.run('Update', takeTemplateStyles(template)), false);
});
