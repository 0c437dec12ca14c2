/*
 * Runs the command that changes a table style against a stored file and reads the outcome from the
 * model again. The same table stands in the body and in a header, so a change to the one style has
 * to show in both. Its style has no look of its own and takes bold header letters from a base
 * style, which the command has to overrule.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import type { WordTable } from '#docx/model/table.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { contentTypes, relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';

/**
 * The look switches on the header row and the row bands but no column bands. With two rows, the
 * first is the header and the second is the first band.
 */
const table =
  '<w:tbl><w:tblPr><w:tblStyle w:val="Own"/><w:tblLook w:firstRow="1" w:noHBand="0" w:noVBand="1"/></w:tblPr><w:tblGrid><w:gridCol w:w="900"/></w:tblGrid>' +
  `${'<w:tr><w:tc><w:p><w:r><w:t>a</w:t></w:r></w:p></w:tc></w:tr>'.repeat(2)}</w:tbl><w:p/>`;
const style = (id: string, inside: string) =>
  `<w:style w:type="table" w:styleId="${id}"><w:name w:val="${id}"/>${inside}</w:style>`;
/**
 * `Own` only points to `Base`, so the first change has to create its `firstRow` part, and bold can
 * come from nowhere else.
 */
const styles = [
  style('Base', '<w:tblStylePr w:type="firstRow"><w:rPr><w:b/></w:rPr></w:tblStylePr>'),
  style('Own', '<w:basedOn w:val="Base"/>'),
];
const file = wordFile(`${table}<w:sectPr><w:headerReference w:type="default" r:id="rId2"/></w:sectPr>`, {
  '[Content_Types].xml': contentTypes({
    'word/document.xml': 'wordprocessingml.document.main',
    'word/styles.xml': 'wordprocessingml.styles',
    'word/header1.xml': 'wordprocessingml.header',
  }),
  'word/_rels/document.xml.rels': relationships({
    rId1: ['styles', 'styles.xml'],
    rId2: ['header', 'header1.xml'],
  }),
  'word/styles.xml': `<w:styles ${wordNamespaces}>${styles.join('')}</w:styles>`,
  'word/header1.xml': `<w:hdr ${wordNamespaces}>${table}</w:hdr>`,
});

test('a part of a table style changes in all tables, and says no to what its base style switches on', () => {
  const session = new WordEditorSession(parseDocx(file));
  // One text per row, made of the fill and whether the letters are bold. It asks the session for
  // its document on each call, so it sees what the records changed.
  const shown = () => {
    const { model } = session.document;
    const tables = [model.blocks[0], model.sections![0]!.headers.default!.blocks![0]] as WordTable[];
    return tables.map(({ rows }) =>
      rows.map(({ cells: [cell] }) => `${cell!.fill} ${cell!.paragraphs[0]!.runs[0]!.font.bold === true}`),
    );
  };
  const plain = 'undefined false';
  assert.deepEqual(shown(), [
    ['undefined true', plain],
    ['undefined true', plain],
  ]);
  const change = { op: 'change_table_style', style: 'Own' } as const;
  // Leaving out bold in `Own` would let that of `Base` through, so switching it off has to be
  // written down as an explicit no.
  runRecord(session, { ...change, part: 'firstRow', bold: false, fill: '#70AD47' });
  runRecord(session, { ...change, part: 'band1Horz', fill: '#DDEBF7' });
  assert.deepEqual(shown(), [
    ['#70ad47 false', '#ddebf7 false'],
    ['#70ad47 false', '#ddebf7 false'],
  ]);
  const { package: pkg } = session.document;
  // Neither style said how many rows a band has, so changing `band1Horz` must add the size as
  // well.
  assert.match(new TextDecoder().decode(pkg.bytes('word/styles.xml')), /<w:tblStyleRowBandSize w:val="1"\/>/);
});
