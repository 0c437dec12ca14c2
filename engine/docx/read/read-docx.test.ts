// Small documents, each for one thing that the reader must get right.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { cellContent } from '#docx/model/table.ts';
import { pictureUri } from '#painting/pictures/named-pictures.ts';
import {
  contentTypes,
  type Parts,
  relationships,
  themeXml,
  wordNamespaces as w,
  wordFile,
} from '#test-support/office-file.ts';
import { parseDocx, parseDocxAsync } from './open-document.ts';

/**
 * Builds small Word packages in memory from strings of markup, reads them and compares the
 * resulting model with what is expected. The helpers wrap runs, paragraphs and fields in markup,
 * pack them with their parts and relationships, and flatten blocks into short strings that a
 * failed comparison shows plainly. Markup counts in twips (20 to a point), half-points for fonts
 * and eighths of a point for borders, while the model counts in points, so most expected numbers
 * are conversions. Each test makes its own documents.
 */
const kinds: Record<string, string> = {
  styles: 'wordprocessingml.styles',
  numbering: 'wordprocessingml.numbering',
  settings: 'wordprocessingml.settings',
  header: 'wordprocessingml.header',
  footnotes: 'wordprocessingml.footnotes',
  endnotes: 'wordprocessingml.endnotes',
  comments: 'wordprocessingml.comments',
  theme: 'theme',
};

/** A document with further parts, each named by its kind and related under that name. */
function documentWith(body: string, parts: Record<string, string> = {}, more: Parts = {}): Uint8Array {
  // One key does four jobs: it picks the content type and gives the relationship's id, its type
  // and the file name. A key that `kinds` lacks would leave the content type undefined.
  const names = Object.keys(parts);
  const types = names.map(name => [`word/${name}.xml`, kinds[name]!] as const);
  const links = names.map(name => [name, [name, `${name}.xml`]] as const);
  // `more` is spread last, so an entry of the same name replaces the one that is made here.
  return wordFile(body, {
    '[Content_Types].xml': contentTypes({
      'word/document.xml': 'wordprocessingml.document.main',
      ...Object.fromEntries(types),
    }),
    'word/_rels/document.xml.rels': relationships(Object.fromEntries(links)),
    ...Object.fromEntries(names.map(name => [`word/${name}.xml`, parts[name]!])),
    ...more,
  });
}

const read = (body: string, parts?: Record<string, string>, more?: Parts) =>
  parseDocx(documentWith(body, parts, more));
/**
 * The assertion narrows the type and stops a test at the block that isn't a paragraph, not at a
 * later property.
 */
const paragraphOf = (model: WordDocumentModel, at = 0): WordParagraph => {
  const block = model.blocks[at];
  assert(block?.kind === 'paragraph');
  return block;
};
const run = (text: string, props = '') => `<w:r><w:rPr>${props}</w:rPr><w:t>${text}</w:t></w:r>`;
const p = (content: string, props = '') => `<w:p><w:pPr>${props}</w:pPr>${content}</w:p>`;

/** The text as it is drawn: objects by what they show, tables in brackets. */
function shown(block: WordBlock): string {
  if (block.kind === 'table') {
    return block.rows
      .map(row => `[${row.cells.map(cell => cellContent(cell).map(shown).join('/')).join('|')}]`)
      .join('');
  }
  // The order decides what is shown: a run's display text goes before its stored text, and breaks
  // and equations get names in braces. Other objects keep the U+FFFC that stands for them, as the
  // checkbox below does.
  return block.runs
    .map(each => each.display ?? (each.break ? `{${each.break}}` : each.math ? '{math}' : each.text))
    .join('');
}

/**
 * A complete field, with a stored result between `separate` and `end`.
 */
const field = (code: string, result: string) =>
  `<w:r><w:fldChar w:fldCharType="begin"/></w:r><w:r><w:instrText>${code}</w:instrText></w:r><w:r><w:fldChar w:fldCharType="separate"/></w:r>${result}<w:r><w:fldChar w:fldCharType="end"/></w:r>`;

/**
 * No `separate` and no stored result, so whatever is shown has to come from the instruction
 * itself.
 */
const bareField = (code: string) =>
  `<w:r><w:fldChar w:fldCharType="begin"/></w:r><w:r><w:instrText>${code}</w:instrText></w:r><w:r><w:fldChar w:fldCharType="end"/></w:r>`;

test('text is read as it is shown', () => {
  // Each case pairs a body with the text of each of its blocks. In the nested field, the code
  // closes its own instruction and run, puts in a whole PAGE field and opens a new run, so that
  // the closing tags of `field` fit again; only `yes`, the outer result, may show. The emoji is
  // stored as a choice and a fallback and must appear once. Deleted text stays in the runs, hence
  // the `e` in `abcde`. The result 1 of the dropdown counts from 0 and picks `Yes`.
  const cases: Record<string, readonly [string, readonly string[]]> = {
    'breaks, tabs and hyphens': [
      p('<w:r><w:t>a</w:t><w:tab/><w:t>b</w:t><w:br/><w:softHyphen/><w:noBreakHyphen/><w:cr/></w:r>'),
      ['a\tb\n\u00ad\u2011\n'],
    ],
    'pretty-printed markup': [
      '\n  <w:p>\n    <w:r>\n <w:t>one\ntwo</w:t>\n </w:r>\n </w:p>\n <!-- x --> <w:p/>\n',
      ['one two', ''],
    ],
    'a page break': [p('<w:r><w:t>a</w:t><w:br w:type="page"/><w:t>b</w:t></w:r>'), ['a{page}b']],
    'an emoji that is stored in two forms': [
      `<w:p xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006" xmlns:w16se="http://schemas.microsoft.com/office/word/2015/wordml/symex">${run('a')}<w:r><mc:AlternateContent><mc:Choice Requires="w16se"><w16se:symEx w16se:font="Segoe UI Emoji" w16se:char="1F60A"/></mc:Choice><mc:Fallback><w:t>😊</w:t></mc:Fallback></mc:AlternateContent><w:t>b</w:t></w:r></w:p>`,
      ['a😊b'],
    ],
    'fields that draw their instruction': [
      p(`${run('a')}${bareField('eq \\f(1,2)')}${bareField('MACROBUTTON NoMacro [Your name]')}`),
      ['a{math}[Your name]'],
    ],
    'links, tags, controls and tracked changes': [
      p(
        `<w:hyperlink w:anchor="x">${run('a')}</w:hyperlink><w:smartTag>${run('b')}</w:smartTag><w:sdt><w:sdtContent>${run('c')}</w:sdtContent></w:sdt><w:ins w:id="1" w:author="A">${run('d')}</w:ins><w:del w:id="2" w:author="A"><w:r><w:delText>e</w:delText></w:r></w:del>`,
      ),
      ['abcde'],
    ],
    'a field with a field in its code': [
      p(field(`IF ${'</w:instrText></w:r>'}${field('PAGE', run('3'))}<w:r><w:instrText>= 3`, run('yes'))),
      ['yes'],
    ],
    'a field over several paragraphs': [
      `<w:p><w:r><w:fldChar w:fldCharType="begin"/></w:r><w:r><w:instrText>TOC</w:instrText></w:r><w:r><w:fldChar w:fldCharType="separate"/></w:r>${run('one')}</w:p>${p(run('two'))}<w:p>${run('three')}<w:r><w:fldChar w:fldCharType="end"/></w:r></w:p>`,
      ['one', 'two', 'three'],
    ],
    'blocks in controls and in tracked changes': [
      `<w:sdt><w:sdtContent>${p(run('a'))}<w:tbl><w:tr><w:tc>${p(run('b'))}</w:tc></w:tr></w:tbl></w:sdtContent></w:sdt><w:ins w:id="1" w:author="A">${p(run('c'))}</w:ins><w:customXml>${p(run('d'))}</w:customXml>`,
      ['a', '[b]', 'c', 'd'],
    ],
    'rows and cells in controls': [
      `<w:tbl><w:sdt><w:sdtContent><w:tr><w:sdt><w:sdtContent><w:tc>${p(run('a'))}</w:tc></w:sdtContent></w:sdt><w:tc>${p(run('b'))}</w:tc></w:tr></w:sdtContent></w:sdt></w:tbl>`,
      ['[a|b]'],
    ],
    'equations among text and blocks': [
      `<w:p>${run('x')}<m:oMath xmlns:m="m"><m:r><m:t>1</m:t></m:r></m:oMath></w:p><m:oMathPara xmlns:m="m"><m:oMath/><m:oMath/></m:oMathPara>`,
      ['x{math}', '{math}\n{math}'],
    ],
    'a checkbox and a list of an older form': [
      p(
        `<w:r><w:fldChar w:fldCharType="begin"><w:ffData><w:checkBox><w:sizeAuto/></w:checkBox></w:ffData></w:fldChar></w:r><w:r><w:instrText>FORMCHECKBOX</w:instrText></w:r><w:r><w:fldChar w:fldCharType="end"/></w:r><w:r><w:fldChar w:fldCharType="begin"><w:ffData><w:ddList><w:result w:val="1"/><w:listEntry w:val="No"/><w:listEntry w:val="Yes"/></w:ddList></w:ffData></w:fldChar></w:r><w:r><w:instrText>FORMDROPDOWN</w:instrText></w:r><w:r><w:fldChar w:fldCharType="end"/></w:r>`,
      ),
      ['\ufffcYes'],
    ],
  };
  for (const [name, [body, expected]] of Object.entries(cases)) {
    // The case's name is the message, since all cases share this one assertion.
    assert.deepEqual(read(body).blocks.map(shown), expected, name);
  }
});

/**
 * The style `Loop` is based on itself, so following its chain has to end by itself. `Title` has
 * both a plain color and a theme color, and its bold meets the bold of `Strong` in the test below.
 * The defaults give 22 half-points, which is 11 points, and 160 twips after a paragraph, which is
 * 8.
 */
const styles = `<w:styles ${w}>
  <w:docDefaults><w:rPrDefault><w:rPr><w:rFonts w:asciiTheme="minorHAnsi" w:eastAsia="SimSun" w:cs="Arial"/><w:sz w:val="22"/><w:lang w:val="de-DE" w:eastAsia="ja-JP"/></w:rPr></w:rPrDefault><w:pPrDefault><w:pPr><w:spacing w:after="160"/></w:pPr></w:pPrDefault></w:docDefaults>
  <w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:name w:val="Normal"/></w:style>
  <w:style w:type="paragraph" w:styleId="Loop"><w:basedOn w:val="Loop"/><w:rPr><w:i/></w:rPr></w:style>
  <w:style w:type="paragraph" w:styleId="Title"><w:name w:val="heading 1"/><w:basedOn w:val="Normal"/><w:pPr><w:keepNext/><w:jc w:val="both"/><w:tabs><w:tab w:val="right" w:leader="dot" w:pos="2000"/><w:tab w:val="left" w:pos="1000"/></w:tabs></w:pPr><w:rPr><w:b/><w:color w:val="112233" w:themeColor="accent1" w:themeShade="80"/></w:rPr></w:style>
  <w:style w:type="character" w:styleId="Strong"><w:rPr><w:b/><w:caps/></w:rPr></w:style>
  <w:style w:type="table" w:styleId="Grid"><w:pPr><w:spacing w:after="0"/></w:pPr><w:tblPr><w:tblStyleRowBandSize w:val="1"/><w:tblBorders><w:insideH w:val="single" w:sz="8" w:color="FF0000"/></w:tblBorders><w:tblCellMar><w:left w:w="100"/></w:tblCellMar></w:tblPr><w:tblStylePr w:type="firstRow"><w:rPr><w:b/></w:rPr><w:trPr><w:tblHeader/></w:trPr><w:tcPr><w:shd w:val="clear" w:fill="000000"/></w:tcPr></w:tblStylePr><w:tblStylePr w:type="band1Horz"><w:tcPr><w:shd w:val="clear" w:fill="EEEEEE"/></w:tcPr></w:tblStylePr></w:style>
</w:styles>`;

test('styles, theme and direct formatting make fonts and paragraphs', () => {
  // Three paragraphs: the first mixes style and direct formatting, the second mixes scripts, and
  // the third names a style that doesn't exist and stands on a dark ground.
  const model = read(
    p(
      `${run('a')}${run('b', '<w:rStyle w:val="Strong"/>')}${run('c', '<w:b w:val="0"/>')}`,
      '<w:pStyle w:val="Title"/><w:ind w:left="720" w:hanging="360"/><w:tabs><w:tab w:val="clear" w:pos="1000"/></w:tabs>',
    ) +
      p(
        `${run('ab漢字c')}${run('שלום x', '<w:szCs w:val="40"/>')}${run('ไทย 12', '<w:szCs w:val="32"/><w:cs/>')}`,
        '<w:pStyle w:val="Loop"/>',
      ) +
      p(
        run('x'),
        '<w:pStyle w:val="Unknown"/><w:ind w:firstLineChars="200"/><w:shd w:val="clear" w:fill="000080"/>',
      ),
    { styles, theme: themeXml },
  );
  const [title, loop, dark] = [0, 1, 2].map(at => paragraphOf(model, at));
  // Bold is a toggle among styles: `Title` sets it for `a`, and `Strong` on top of it turns it off
  // for `b` while its capitals stay. For `c` the direct setting switches it off.
  assert.deepEqual(
    title?.runs.map(each => [each.font.family, each.font.size, each.font.bold, each.caps]),
    [
      ['Calibri', 11, true, undefined],
      ['Calibri', 11, false, true],
      ['Calibri', 11, false, undefined],
    ],
    'two styles that make bold cancel out',
  );
  // The theme color with its shade wins over the plain `112233` beside it.
  assert.equal(title?.runs[0]?.font.color, '#1f3864');
  const { left, firstLine, after, keepNext, align, justify, tabs } = title!.style;
  // 720 twips make 36 points, a hanging indent of 360 makes -18, and 160 after the paragraph comes
  // down from the defaults as 8. The value `both` is kept as left alignment plus `justify`.
  assert.deepEqual([left, firstLine, after, keepNext, align, justify], [36, -18, 8, true, 'left', true]);
  // The paragraph clears the style's stop at 1000 twips, so only the one at 2000, or 100 points,
  // is left.
  assert.deepEqual(tabs, [{ position: 100, alignment: 'right', leader: 'dot' }]);
  // One run is cut where the script changes. Chinese characters take the East Asian font and
  // language, Hebrew takes the complex script font and `szCs`, 40 half-points or 20 points, while
  // the `x` behind it stays at 11. In the Thai run `w:cs` puts the digits under the complex script
  // too, so it stays in one piece at 16.
  assert.deepEqual(
    loop?.runs.map(each => [each.text, each.font.family, each.font.size, each.language]),
    [
      ['ab', 'Calibri', 11, 'de-DE'],
      ['漢字', 'SimSun', 11, 'ja-JP'],
      ['c', 'Calibri', 11, 'de-DE'],
      ['שלום ', 'Arial', 20, 'de-DE'],
      ['x', 'Calibri', 11, 'de-DE'],
      ['ไทย 12', 'Arial', 16, 'de-DE'],
    ],
  );
  // An unknown style id falls back to the default paragraph style.
  assert.equal(dark?.style.styleId, 'Normal');
  // 200 hundredths of a character are 2 characters, at 11 points each.
  assert.equal(dark?.style.firstLine, 22, 'two characters');
  assert.equal(dark?.runs[0]?.font.color, '#ffffff', 'automatic text stands out from its ground');
});

/**
 * Each level is indented 400 twips more than the one above: level 0 by 20 points, level 1 by 40.
 */
const level = (at: number, format: string, text: string, more = '') =>
  `<w:lvl w:ilvl="${at}"><w:start w:val="1"/><w:numFmt w:val="${format}"/>${more}<w:lvlText w:val="${text}"/><w:pPr><w:ind w:left="${(at + 1) * 400}" w:hanging="400"/></w:pPr></w:lvl>`;
/**
 * Lists 1 and 2 share one definition, but list 2 starts over at 9. The other definitions each hold
 * one oddity: a space as suffix, a start at the largest 32-bit integer, a custom format that sits
 * in an alternate choice, and a level with no start.
 */
const numbering = `<w:numbering ${w}>
  <w:abstractNum w:abstractNumId="0">${level(0, 'upperRoman', '%1.')}${level(1, 'lowerLetter', '(%2)')}${level(2, 'decimal', '%1.%2.%3', '<w:isLgl/>')}${level(3, 'bullet', '•')}</w:abstractNum>
  <w:abstractNum w:abstractNumId="1">${level(0, 'decimal', 'Part %1:', '<w:pStyle w:val="Title"/><w:suff w:val="space"/>')}</w:abstractNum>
  <w:abstractNum w:abstractNumId="2"><w:lvl w:ilvl="0"><w:start w:val="2147483647"/><w:numFmt w:val="upperLetter"/><w:lvlText w:val="%1"/></w:lvl></w:abstractNum>
  <w:abstractNum w:abstractNumId="3"><w:lvl w:ilvl="0"><w:start w:val="9"/><mc:AlternateContent xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006"><mc:Choice Requires="w14"><w:numFmt w:val="custom" w:format="001, 002, 003, ..."/></mc:Choice><mc:Fallback><w:numFmt w:val="decimal"/></mc:Fallback></mc:AlternateContent><w:lvlText w:val="R-%1"/></w:lvl></w:abstractNum>
  <w:abstractNum w:abstractNumId="4"><w:lvl w:ilvl="0"><w:numFmt w:val="decimal"/><w:lvlText w:val="%1"/></w:lvl></w:abstractNum>
  <w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>
  <w:num w:numId="2"><w:abstractNumId w:val="0"/><w:lvlOverride w:ilvl="0"><w:startOverride w:val="9"/></w:lvlOverride></w:num>
  <w:num w:numId="3"><w:abstractNumId w:val="1"/></w:num>
  <w:num w:numId="4"><w:abstractNumId w:val="2"/></w:num>
  <w:num w:numId="5"><w:abstractNumId w:val="3"/></w:num>
  <w:num w:numId="6"><w:abstractNumId w:val="4"/></w:num>
</w:numbering>`;

test('lists are numbered as they are read', () => {
  const item = (numId: number, at: number) =>
    p(run('x'), `<w:numPr><w:ilvl w:val="${at}"/><w:numId w:val="${numId}"/></w:numPr>`);
  // List 1 goes on with `III.` after list 2 has counted `IX.` and `X.`, so the two keep separate
  // counts. `(a)` comes back after `II.` because a higher level restarts the lower ones. `1.2.1`
  // shows Roman and letter levels as decimals, which `isLgl` asks for. A value too large for
  // letters is written as a number, the pattern `001` pads 9 to `009`, and a level without a start
  // begins at 0.
  const sequence: [numId: number, level: number, label: string][] = [
    [1, 0, 'I.\t'],
    [1, 1, '(a)\t'],
    [1, 1, '(b)\t'],
    [1, 2, '1.2.1\t'],
    [1, 0, 'II.\t'],
    [1, 1, '(a)\t'],
    [2, 0, 'IX.\t'],
    [2, 0, 'X.\t'],
    [1, 0, 'III.\t'],
    [1, 3, '•\t'],
    [3, 0, 'Part 1: '],
    [4, 0, '2147483647\t'],
    [5, 0, 'R-009\t'],
    [5, 0, 'R-010\t'],
    [6, 0, '0\t'],
  ];
  // All items go into one document, because the counts run on from paragraph to paragraph.
  const model = read(sequence.map(([numId, at]) => item(numId, at)).join(''), { numbering, styles });
  const paragraphs = model.blocks.map((_, at) => paragraphOf(model, at));
  assert.deepEqual(
    paragraphs.map(each => each.runs[0]?.text),
    sequence.map(each => each[2]),
  );
  // `full` puts the labels of the levels above in front, and `ownNumber` drops the parentheses
  // around the letter.
  assert.deepEqual(paragraphs[1]?.listNumbers, {
    own: '(a)',
    full: 'I.(a)',
    ownNumber: 'a',
    fullNumber: 'I.(a)',
  });
  // Level 1 is indented by 800 twips, and the paragraph has no indent of its own.
  assert.equal(paragraphs[1]?.style.left, 40);
  // The label is run 0, so the text is run 1, and it still starts at offset 0.
  assert.equal(paragraphs[1]?.runs[1]?.source.offset, 0, 'labels take no offsets');
  // The list id `0` means no list, even where a numbering part is there.
  const out = read(p(run('x'), '<w:numPr><w:numId w:val="0"/></w:numPr>'), { numbering });
  assert.equal(paragraphOf(out).listMarker, undefined);
});

test('tables take their looks from styles, rows and cells', () => {
  const cell = (text: string, props = '') => `<w:tc><w:tcPr>${props}</w:tcPr>${p(run(text))}</w:tc>`;
  // The rows differ on purpose: the first gets its look from the table style, the second has
  // exceptions, an exact height and a cell over two columns, the third has vertical merges and the
  // fourth the older horizontal merge.
  const model = read(
    `<w:tbl><w:tblPr><w:tblStyle w:val="Grid"/><w:tblLook w:firstRow="1"/></w:tblPr><w:tblGrid><w:gridCol w:w="2000"/><w:gridCol w:w="1000"/></w:tblGrid>
      <w:tr>${cell('a')}${cell('b', '<w:tcMar><w:start w:w="0"/><w:left w:w="60"/><w:top w:w="999999"/></w:tcMar>')}</w:tr>
      <w:tr><w:tblPrEx><w:tblCellSpacing w:type="nil"/><w:jc w:val="right"/></w:tblPrEx><w:trPr><w:trHeight w:val="400" w:hRule="exact"/></w:trPr>${cell('c', '<w:gridSpan w:val="2"/><w:tcBorders><w:top w:val="nil"/></w:tcBorders>')}</w:tr>
      <w:tr>${cell('d', '<w:vMerge w:val="restart"/>')}${cell('e', '<w:vMerge/>')}</w:tr>
      <w:tr>${cell('f', '<w:tcW w:w="2000"/><w:hMerge w:val="restart"/>')}${cell('', '<w:tcW w:w="1000"/><w:hMerge/>')}</w:tr></w:tbl>`,
    { styles },
  );
  const [table] = model.blocks;
  assert(table?.kind === 'table');
  assert.deepEqual(table.columns, [100, 50]);
  // A size of 8 eighths makes a width of 1 point.
  assert.deepEqual(table.borders, { insideH: { color: '#FF0000', width: 1, style: 'single' } });
  const [first, second, third] = table.rows;
  // The header flag comes from the style's `firstRow`, so the second row has none; its exact
  // height of 400 twips is 20 points.
  assert.deepEqual([first?.header, second?.header, second?.exactHeight], [true, undefined, 20]);
  const [a, b] = first!.cells;
  assert.deepEqual([a?.fill, a?.paragraphs[0]?.runs[0]?.font.bold], ['#000000', true]);
  // No color is set anywhere for this run, so on the black fill of the first row it turns white.
  assert.equal(a?.paragraphs[0]?.runs[0]?.font.color, '#ffffff');
  // The style sheet's defaults put 8 points after a paragraph, but the table style's 0 wins over
  // them.
  assert.equal(a?.paragraphs[0]?.style.after, 0, 'the table style comes before the paragraph style');
  // `start` and `left` name the same side here, and the 0 of `start` wins over both `left` and the
  // 100 twips from the style. A top margin of 999999 is out of range and becomes 0.
  assert.deepEqual(b?.margins, { top: 0, right: 0, bottom: 0, left: 0 });
  assert.deepEqual(second?.exceptions, { cellSpacing: 0, spacedCells: false, alignment: 'end' });
  // `null` records a border that the cell takes away by `nil`.
  assert.deepEqual([second?.cells[0]?.span, second?.cells[0]?.borders.top], [2, null]);
  // A `vMerge` without a value means `continue`.
  assert.deepEqual(
    third?.cells.map(each => each.verticalMerge),
    ['restart', 'continue'],
  );
  // The two cells become one that spans 2 columns; 2000 and 1000 twips add up to 150 points.
  assert.deepEqual(
    table.rows[3]?.cells.map(({ span, width }) => [span, width]),
    [[2, 150]],
  );
});

test('sections get pages that can be laid out', () => {
  const sect = (content: string) => `<w:sectPr>${content}</w:sectPr>`;
  // The first section's properties sit in its last paragraph, those of the last section at the end
  // of the body. Both hold values that no page could use, and reading must still give usable ones.
  const model = read(
    p(
      run('a'),
      sect(
        '<w:pgSz w:w="2000"/><w:pgMar w:left="x"/><w:cols w:num="20"/><w:headerReference r:id="header" w:type="default"/>',
      ),
    ) +
      p(run('b')) +
      sect(
        '<w:type w:val="continuous"/><w:pgSz w:w="12240" w:h="15840"/><w:pgMar w:top="-1440" w:gutter="90000"/><w:cols w:num="3" w:space="5000"/>',
      ),
    { header: `<w:hdr ${w}>${p(field('PAGE \\* roman', run('1')))}</w:hdr>` },
  );
  const [first, second] = model.sections!;
  // `endBlock` is exclusive: the first section ends at 1, where the second starts.
  assert.deepEqual([first?.startBlock, first?.endBlock, second?.startBlock, second?.endBlock], [0, 1, 1, 2]);
  // A width of 2000 twips would be 100 points, but 612 is expected; the left margin that isn't a
  // number becomes 72 points, and 20 columns are cut to 12.
  assert.deepEqual([first?.page.width, first?.page.left, first?.columns?.count], [612, 72, 12]);
  // A negative top margin is kept, as -72. The gutter is dropped, and so is the gap: two gaps of
  // 250 points make 500, more than the text area holds.
  assert.deepEqual([second?.page.top, second?.gutter, second?.columns?.gap], [-72, undefined, 0]);
  assert.equal(second?.breakType, 'continuous');
  // Strict equality compares objects by identity, so both sections have to share one header
  // object, not two that look alike.
  assert.equal(second?.headers.default, first?.headers.default, 'a header holds on until another is named');
  const number = first?.headers.default?.paragraphs[0]?.runs[0];
  assert.deepEqual(
    [number?.pageField, number?.pageFieldPrimary, number?.pageFieldFormat],
    ['PAGE', true, 'lowerRoman'],
  );
  // The whole list is compared, so an added, missing or reordered message fails the test. The cut
  // from 20 columns to 12 gives no message.
  assert.deepEqual(
    model.diagnostics.map(each => each.message),
    [
      'Out-of-range section left="x" uses 1440',
      "Side margins wider than the page use Word's 1-inch margins",
      'Out-of-range section gutter="90000" uses 0',
      'Column space wider than the text area uses none',
    ],
  );
});

test('notes, comments and references find their targets', () => {
  const reference = (id: number, more = '') => `<w:r><w:footnoteReference w:id="${id}"${more}/></w:r>`;
  const note = (id: number, content: string) => `<w:footnote w:id="${id}">${p(content)}</w:footnote>`;
  // The first paragraph refers to notes 3, 2 and 5, while the part holds them in the order 2, 3,
  // 9, 5, so labels and part order can't be mixed up unnoticed.
  const model = read(
    p(reference(3) + reference(2, ' w:customMarkFollows="1"') + run('*') + reference(5)) +
      p(
        `<w:commentRangeStart w:id="7"/>${run('a')}<w:commentRangeEnd w:id="7"/><w:bookmarkStart w:id="1" w:name="here"/>${field('REF here \\h', run('b'))}${field('REF gone', run('c'))}${field('ASK room &quot;Which?&quot;', '')}${field('REF room', run('d'))}`,
      ),
    {
      footnotes: `<w:footnotes ${w}><w:footnote w:id="0" w:type="separator">${p('<w:r><w:t>-</w:t><w:separator/></w:r>')}</w:footnote>${note(2, run('own'))}${note(3, `<w:r><w:footnoteRef/></w:r>${run(' first')}`)}${note(9, run('unused'))}${note(5, run('x'))}</w:footnotes>`,
      comments: `<w:comments ${w}><w:comment w:id="7" w:author="Ann" w:initials="A">${p(run('Why?'))}</w:comment></w:comments>`,
      settings: `<w:settings ${w}><w:footnotePr><w:numFmt w:val="chicago"/></w:footnotePr></w:settings>`,
    },
  );
  // The Chicago format counts `*`, then `†`. Note 2 brings its own mark, so it takes no place in
  // the count: its reference is a zero-width space, and the `*` after it is plain text.
  assert.equal(shown(model.blocks[0]!), '*\u200b*†');
  // Notes keep the order of their part, and the separator with id 0 isn't among them. Note 2 has
  // its own mark and note 9 no reference, so both have an empty label, hence the two spaces. In
  // note 3 the second `*` is the mark drawn inside the note.
  assert.deepEqual(
    model.notes.map(each => `${each.id} ${each.label} ${each.paragraphs.map(shown).join()}`),
    ['2  own', '3 * * first', '9  unused', '5 † x'],
  );
  // The rule stands in the separator's first paragraph, behind the text `-`.
  assert.deepEqual(model.noteSeparators?.footnote?.separator?.rule, { paragraph: 0, textBefore: '-' });
  assert.deepEqual([model.comments[0]?.author, shown(model.comments[0]!.paragraphs[0]!)], ['Ann', 'Why?']);
  // The ASK field may leave runs of its own between `c` and `d`, so `d` is taken from the end.
  const [a, b, c, ...others] = paragraphOf(model, 1).runs;
  const d = others.at(-1);
  // The comment's range ends before `b`, so only `a` carries it. The switch `\h` makes `b` a link
  // to its bookmark.
  assert.deepEqual([a?.comments, b?.comments, b?.hyperlink], [['7'], undefined, { anchor: 'here' }]);
  // Only `gone` is missing. Nothing in the markup marks `room` as a bookmark, but the ASK field
  // before it defines that name.
  assert.deepEqual(
    [b, c, d].map(each => each?.missingReferencePrimary),
    [undefined, true, undefined],
  );
  assert.equal(d?.text, 'd');
});

test('tracked changes stay on what they changed', () => {
  // The same change is put on the paragraph mark, a run, a format change and a table row, so one
  // expected `mark` serves for the mark and the row.
  const change = 'w:id="4" w:author="Ann" w:date="2024-01-02T03:04:05Z"';
  const mark = { type: 'insertion', id: '4', author: 'Ann', date: '2024-01-02T03:04:05Z' };
  const model = read(
    `<w:p><w:pPr><w:rPr><w:ins ${change}/></w:rPr></w:pPr><w:ins ${change}>${run('a')}<w:del w:id="5" w:author="Bob">${run('b')}</w:del></w:ins>${run('c', `<w:b/><w:rPrChange ${change}><w:rPr/></w:rPrChange>`)}</w:p>` +
      `<w:tbl><w:tr><w:trPr><w:ins ${change}/></w:trPr><w:tc><w:p/></w:tc></w:tr></w:tbl>`,
  );
  const paragraph = paragraphOf(model);
  assert.deepEqual(paragraph.markRevision, mark);
  // `b` is deleted within an insertion, and the inner change is the one that counts. `c` stands
  // outside both.
  assert.deepEqual(
    paragraph.runs.map(each => each.revision?.type),
    ['insertion', 'deletion', undefined],
  );
  // `font` is the look before the change, which had no bold. Comparing with `true` accepts both
  // false and a missing value. What remains holds the author and the date, but no id.
  const { font, ...signed } = paragraph.runs[2]!.formatChange!;
  assert.deepEqual([signed, font.bold === true], [{ author: 'Ann', date: mark.date }, false]);
  const table = model.blocks[1];
  assert(table?.kind === 'table');
  assert.deepEqual(table.rows[0]?.revision, mark);
});

test('the model of an embedded document, page or text stands in its place', () => {
  // The embedded document brings its own numbering and its own footnote, which the host lacks.
  const inner = documentWith(
    p(run('inner'), '<w:numPr><w:numId w:val="1"/></w:numPr>') +
      p('<w:r><w:footnoteReference w:id="1"/></w:r>'),
    {
      numbering,
      footnotes: `<w:footnotes ${w}><w:footnote w:id="1">${p(run('inside'))}</w:footnote></w:footnotes>`,
    },
  );
  // The page claims to be UTF-16 although its bytes are UTF-8; following that claim would garble
  // all of it. Many tags are never closed, so the parser has to end paragraphs, cells and items by
  // itself.
  const html =
    '<html><head><meta charset=utf-16><style>x</style></head><body><h1>T&uuml;r</h1><p>a <b>b</b><br>c<table><tr><td>1<td colspan=2>2</table><ol start=4><li>x<ul><li>y</ul><li>z</ol></body>';
  // There is no `e`, yet the body asks for it below: that is the case of a chunk without a
  // relationship.
  const links = {
    a: ['aFChunk', 'a.docx'],
    b: ['aFChunk', 'b.html'],
    c: ['aFChunk', 'c.bin'],
    d: ['aFChunk', 'd.docx'],
    f: ['aFChunk', 'f.rtf'],
  };
  const rtf =
    '{\\rtf1\\ansi{\\fonttbl{\\f0 Arial;}}\\f0\\qc Sums in {\\b bold}\\par\\pard\\trowd\\cellx2000\\cellx4000\\intbl a\\cell b\\cell\\row\\pard end\\par}';
  const chunk = (id: string) => `<w:altChunk r:id="${id}"/>`;
  // `c.bin` is of no known kind, and `d.docx` is cut off after 100 bytes. Neither may stop the
  // rest from being read.
  const model = parseDocx(
    wordFile(p(run('host')) + ['a', 'b', 'c', 'd', 'e', 'f'].map(chunk).join(''), {
      'word/_rels/document.xml.rels': relationships(links as never),
      'word/a.docx': inner,
      'word/b.html': new TextEncoder().encode(html),
      'word/c.bin': new Uint8Array(4),
      'word/d.docx': inner.slice(0, 100),
      'word/f.rtf': rtf,
    }),
  );
  // Each chunk's blocks stand where the chunk was. Content that can't be read leaves a placeholder
  // with its file name, or without one where no relationship names a file. The list that starts at
  // 4 goes on with 5 after the nested bullet.
  assert.deepEqual(model.blocks.map(shown), [
    'host',
    'I.\tinner',
    '1',
    'Tür',
    'a b\nc',
    '[1|2]',
    '4.\tx',
    '•\ty',
    '5.\tz',
    '[Embedded content: c.bin]',
    '[Embedded content: d.docx]',
    '[Embedded content]',
    'Sums in bold',
    '[a|b]',
    'end',
  ]);
  // Blocks 6 to 8 are the items of the page's lists; each level of nesting adds 18 points.
  const items = model.blocks.slice(6, 9).map(block => block.kind === 'paragraph' && block.style.left);
  assert.deepEqual(items, [18, 36, 18]);
  // The part's name joins the embedded file and the part within it by `#`.
  assert.deepEqual(
    model.notes.map(each => [each.embedded, each.label, each.part]),
    [[true, '1', 'word/a.docx#word/footnotes.xml']],
  );
  // One message for each of the three placeholders.
  assert.equal(model.diagnostics.length, 3);
});

test('pictures of an embedded page, archive and rich text are shown', () => {
  // The same picture is used throughout: as a data address, as base64 in the archive and as hex in
  // the rich text.
  const png =
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==';
  const page = (src: string) => `<p>before <img width=40 height="20" alt="A &amp; B" src="${src}"> behind`;
  const part = (headers: string, body: string) => `--X\r\n${headers}\r\n\r\n${body}\r\n`;
  // The page asks for `a/b.png` while this part is stored under a full file address that ends so;
  // the two have to be matched although they aren't equal.
  const image = `Content-Type: image/png\r\nContent-Transfer-Encoding: base64\r\nContent-Location: file:///C:/a/b.png`;
  const archive = `MIME-Version: 1.0\r\nContent-Type: multipart/related; boundary="X"\r\n\r\n${part('Content-Type: text/html', page('a/b.png'))}${part(image, png)}--X--`;
  const hex = Buffer.from(png, 'base64').toString('hex');
  const files = {
    'a.html': page(`data:image/png;base64,${png}`),
    'b.mht': archive,
    'c.rtf': `{\\rtf1 before {\\pict\\pngblip\\picwgoal600\\pichgoal300 ${hex}} behind\\par}`,
    'd.html': page('https://example.com/x.png'),
  };
  // The relationship's id is the first letter of the file's name.
  const links = Object.fromEntries(Object.keys(files).map(name => [name[0]!, ['aFChunk', name] as const]));
  const model = parseDocx(
    wordFile(
      Object.keys(links)
        .map(id => `<w:altChunk r:id="${id}"/>`)
        .join(''),
      {
        'word/_rels/document.xml.rels': relationships(links),
        ...Object.fromEntries(Object.entries(files).map(([name, text]) => [`word/${name}`, text])),
      },
    ),
  );
  const shown = model.images.map(({ width, height, dataUri }) => [width, height, pictureUri(dataUri)]);
  // 40 by 20 pixels at 96 to the inch are 30 by 15 points, and so are goals of 600 by 300 twips.
  // There are three pictures for four files, because the one with a web address isn't shown and
  // gives the message checked below.
  assert.deepEqual(shown, Array(3).fill([30, 15, `data:image/png;base64,${png}`]));
  assert.match(model.diagnostics.map(({ message }) => message).join(), /d\.html: its pictures are not shown/);
});

test('opening goes in steps and stops when it is cancelled', async () => {
  const bytes = documentWith(Array.from({ length: 50 }, (_, at) => p(run(`${at}`))).join(''));
  let turns = 0;
  const stages: string[] = [];
  // A budget of 0 ms leaves no time between pauses, so the count of turns doesn't depend on how
  // fast the machine is.
  const model = await parseDocxAsync(bytes, {
    budgetMs: 0,
    stage: name => stages.push(name),
    yield: async () => void turns++,
    mainLexical: tree => stages.push(tree.name),
  });
  assert.equal(model.blocks.length, 50);
  assert(turns >= 50);
  // The tree's name falls between the two stages, so the main part is handed over before its
  // parsing into blocks is announced.
  assert.deepEqual(stages, ['Reading document structure', '#document', 'Parsing document']);

  const stop = new AbortController();
  // The reader takes an opened package as well as raw bytes.
  const pkg = new OfficePackage(bytes);
  let after = 0;
  const cancelled = parseDocxAsync(pkg, {
    budgetMs: 0,
    signal: stop.signal,
    // The first pause cancels. The check stands before `abort()`, so that first call doesn't count
    // itself; only a further pause after the cancellation would raise `after`.
    yield: async () => {
      if (stop.signal.aborted) after++;
      stop.abort();
    },
  });
  await assert.rejects(cancelled, { name: 'AbortError' });
  assert.equal(after, 0);
});

test('comments whose text never ends, as damage leaves them, do not pile up behind each other', () => {
  // 5000 ranges begin and none ends, so without a limit each run, in this paragraph and in those
  // after it, would carry all 5000 ids.
  const starts = Array.from({ length: 5000 }, (_, id) => `<w:commentRangeStart w:id="${id}"/>`);
  const model = read(p(starts.join('') + run('a')) + p(run('b')));
  const [first, second] = [0, 1].map(at => paragraphOf(model, at).runs[0]!.comments!);
  // The newest range has to survive the limit.
  assert.equal(first!.at(-1), '4999');
  // The second paragraph is checked as well, because open ranges reach past the end of the first.
  assert.ok(first!.length < 200 && second!.length < 200);
});
