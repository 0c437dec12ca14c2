import assert from 'node:assert/strict';
import { test } from 'node:test';
import { serialize } from '#core/lossless/node.ts';
import { insertCoverPage, removeCoverPage } from '#docx/edit/blocks/cover-page.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import { wholeStory } from '#docx/edit/records/record-place.ts';
import { insertReference, referenceTargets } from '#docx/edit/references/captions/cross-reference.ts';
import { applyStyle } from '#docx/edit/styles/apply-style.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { mathNamespace } from '#math/edit/carried-math.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { insertContentsBlock } from './contents-block.ts';
import { contentsTables, setTableCode } from './find-contents.ts';
import { styleChoices, styleSwitches } from './listed-styles.ts';
import { refreshPages } from './refresh-pages.ts';
import { leaderOf, setLeader } from './table-leader.ts';
import { insertContents, insertTable, updateContents } from './update-contents.ts';

const t = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
/**
 * The blanks are preserved because a field code may be split over several runs, and its parts are
 * read as one text.
 */
const code = (text: string) => `<w:r><w:instrText xml:space="preserve">${text}</w:instrText></w:r>`;
const p = (...content: string[]) => `<w:p>${content.join('')}</w:p>`;
/**
 * The text is put in as markup without escaping, so it must hold no ampersand or angle bracket.
 */
const heading = (level: number, text: string) =>
  p(`<w:pPr><w:pStyle w:val="Heading${level}"/></w:pPr>`, t(text));

const open = (body: string) => new WordEditorSession(parseDocx(wordFile(body)));
/**
 * Paragraphs are parted by bars, so two bars in a row mean an empty paragraph, often the one in
 * which a field ends.
 */
const lines = ({ document }: WordEditorSession) => document.paragraphs.map(({ text }) => text).join('|');
/**
 * A heading's page is its paragraph index, counted from 0, in the document as it stands when the
 * update asks. An expected 'One\t2' therefore says that the heading was the third paragraph before
 * the new entries pushed it down.
 */
const pageOf = (paragraph: number) => String(paragraph);

test('a table of contents lists the headings that its field asks for', () => {
  // The hard form of a field: its code is split within the word TOC, its old result spans two
  // paragraphs, and other text shares the first and the last of them. That text has to survive as
  // paragraphs of its own around the entries.
  const table = (switches: string) =>
    p(t('before'), mark('begin'), code('TO'), code(`C ${switches}`), mark('separate'), t('old')) +
    p(t('older'), mark('end'), t('behind'));
  const text =
    heading(1, 'One') +
    heading(2, 'Two') +
    p('<w:pPr><w:outlineLvl w:val="0"/></w:pPr>', t('Three')) +
    p('<w:pPr><w:pStyle w:val="Title"/></w:pPr>', t('Four')) +
    heading(4, ' ');
  // The table takes paragraphs 0 and 1, so One is 2, Two 3, Three 4 and Four 5. The bare \n drops
  // the page numbers of all entries, while \n 2-3 drops them for levels 2 and 3. Three is listed
  // through its outline level, where 0 in the markup means level 1. The blank level 4 heading gets
  // no entry, though "2-9" covers it.
  const cases: [string, string][] = [
    ['\\o "1-3" \\h', 'One\t2|Two\t3'],
    ['\\o "2-9" \\n', 'Two'],
    ['\\o "1-3" \\n 2-3', 'One\t2|Two'],
    ['\\o "1-1" \\u', 'One\t2|Three\t4'],
    ['\\t "Title,1"', 'Four\t5'],
    ['\\o "7-8"', 'No headings were found.'],
  ];
  for (const [switches, wanted] of cases) {
    const session = open(table(switches) + text);
    const before = session.document;
    session.run('Update', updateContents(pageOf));
    assert.equal(lines(session), `before|${wanted}|behind|One|Two|Three|Four| `, switches);
    // A second update from within the first entry may change page numbers, since the headings have
    // moved: in the first case One goes from 2 to 4. The number of paragraphs must stay, or each
    // update would leave something behind.
    const again = session.document;
    session.select(caretAt(1, 0));
    session.run('Update', updateContents(pageOf));
    assert.equal(lines(session).split('|').length, again.paragraphs.length);
    // Undoes until nothing is left to undo. The strict comparison that follows then asks for the
    // very same document object, not just an equal one.
    while (session.undo());
    assert.equal(session.document, before);
  }
});

test('a heading in whose paragraph the table ends is listed, and stays', () => {
  const style = '<w:pPr><w:pStyle w:val="Heading1"/></w:pPr>';
  const table = p(mark('begin'), code('TOC \\o "1-3"'), mark('separate'), t('old'));
  const session = open(table + p(style, mark('end'), t('One')) + heading(1, 'Two'));
  // The second round starts from what the first one wrote, where the end mark again shares the
  // paragraph of the heading. Were that paragraph treated as old result, the heading One would
  // vanish.
  for (let time = 0; time < 2; time++) {
    session.run('Update', updateContents(pageOf));
    assert.match(lines(session), /^One\t\d\|Two\t\d\|One\|Two$/);
  }
});

test('numbered entries keep their text behind the number, and each its page at the right', () => {
  // The slice cuts the pattern to the level: level 0 keeps two characters, '%1', and level 1 all
  // five, '%1.%2'. The headings are thus numbered 1 and 1.1.
  const levels = [0, 1].map(
    level =>
      `<w:lvl w:ilvl="${level}"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="${'%1.%2'.slice(0, 2 + 3 * level)}"/></w:lvl>`,
  );
  const parts = {
    'word/numbering.xml': `<w:numbering ${wordNamespaces}><w:abstractNum w:abstractNumId="1">${levels.join('')}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="1"/></w:num></w:numbering>`,
    'word/_rels/document.xml.rels': relationships({ rId1: ['numbering', 'numbering.xml'] }),
  };
  // List levels count from 0 in the markup and heading levels from 1, hence the subtraction.
  const numbered = (level: number, text: string) =>
    heading(level, text).replace(
      '</w:pPr>',
      `<w:numPr><w:ilvl w:val="${level - 1}"/><w:numId w:val="1"/></w:numPr></w:pPr>`,
    );
  const body = heading(1, 'Preface') + numbered(1, 'One') + numbered(2, 'Two');
  const session = new WordEditorSession(parseDocx(wordFile(body, parts)));
  session.run('', insertContents);
  // Sums up each of the first three paragraphs as its count of tab characters and its tab stops,
  // such as '2 left440 right…'. The pattern asks for a w:val, which the stops have and the tab
  // characters in the runs don't.
  const stops = () =>
    session.document.paragraphs.slice(0, 3).map(({ node, text }) => {
      const tabs = serialize(node).match(/<w:tab w:val="[^>]*>/g) ?? [];
      return `${text.split('\t').length - 1} ${tabs.join('').replace(/<w:tab w:val="(\w+)"[^>]*w:pos="(\d+)"\/>/g, '$1$2 ')}`;
    });
  // The position of the right stop is read from the entry without a number, and the other two must
  // share it. Preface has one tab, before its page. The numbered ones have a second tab behind the
  // number, with a left stop that is further out for 1.1 than for 1. Two rounds show that stops
  // don't pile up.
  for (let update = 0; update < 2; update++) {
    session.select(caretAt(0, 0));
    session.run('Update', updateContents(pageOf));
    const [right = ''] = /right\d+ /.exec(stops()[0]!) ?? [];
    assert.deepEqual(stops(), [`1 ${right}`, `2 left440 ${right}`, `2 left660 ${right}`]);
  }
});

test('numbers that grow keep their texts in line, and those with a blank behind them stay beside it', () => {
  // Gives the text of the entry followed by the positions of all its tab stops, for a level with
  // the given suffix element. The suffix stands before w:lvlText because the schema fixes the
  // order of a level's children.
  const shown = (suffix: string) => {
    const level = `<w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/>${suffix}<w:lvlText w:val="Chapter %1"/></w:lvl>`;
    const session = new WordEditorSession(
      parseDocx(
        wordFile(
          // The table was made when the headings had short numbers.
          `<w:p><w:pPr><w:pStyle w:val="TOC1"/><w:tabs><w:tab w:val="left" w:pos="440"/><w:tab w:val="right" w:pos="9000"/></w:tabs></w:pPr>${mark('begin')}${code('TOC \\o')}${mark('separate')}${t('1')}<w:r><w:tab/></w:r>${t('One')}<w:r><w:tab/></w:r>${t('1')}${mark('end')}</w:p>${heading(1, 'One').replace('</w:pPr>', '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr></w:pPr>')}`,
          {
            'word/numbering.xml': `<w:numbering ${wordNamespaces}><w:abstractNum w:abstractNumId="1">${level}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="1"/></w:num></w:numbering>`,
            'word/_rels/document.xml.rels': relationships({ rId1: ['numbering', 'numbering.xml'] }),
          },
        ),
      ),
    );
    session.run('Update', updateContents(pageOf));
    const [entry] = session.document.paragraphs;
    return [entry!.text, ...serialize(entry!.node).matchAll(/w:pos="(\d+)"/g)].map(each =>
      typeof each === 'string' ? each : each[1],
    );
  };
  // The stops at 440 and 9000 that the old entry carried are replaced: 'Chapter 1' is too long for
  // 440, so its text now starts at 1100.
  assert.deepEqual(shown(''), ['Chapter 1\tOne\t1', '1100', '9360']);
  // With a space as suffix the number is followed by a blank instead of a tab, so the entry has
  // one tab and needs no left stop.
  assert.deepEqual(shown('<w:suff w:val="space"/>'), ['Chapter 1 One\t1', '9360']);
});

test('what was selected stays selected while the tables in it grow', () => {
  const table = p(mark('begin'), code('TOC \\o'), mark('separate'), t('old')) + p(mark('end'));
  const session = open(p(t('first')) + table + heading(1, 'One') + heading(1, 'Two') + heading(1, 'Last'));
  // The selection runs from within 'first' to the end of 'Last'. The table grows from two
  // paragraphs to four, three entries and the one with the end mark, so the focus moves from
  // paragraph 5 to 7 and keeps its offset.
  session.select({ anchor: caretAt(0, 1).anchor, focus: caretAt(5, 4).anchor });
  session.run('Update', updateContents(pageOf));
  assert.deepEqual(session.selection, { anchor: caretAt(0, 1).anchor, focus: caretAt(7, 4).anchor });
});

test('a table takes another code in its place', () => {
  const table =
    p(mark('begin'), code('TO'), code('C \\o "1-3"'), mark('separate'), t('old')) + p(mark('end'));
  const session = open(heading(1, 'One') + heading(2, 'Two') + table);
  // The old code is split over two runs, so the new one has to replace both. With "2-2" the level
  // 1 heading drops out, and Two is listed with its index 1.
  session.run('', setTableCode(contentsTables(session.document)[0]!, 'TOC \\o "2-2"'));
  session.run('Update', updateContents(pageOf));
  assert.equal(lines(session), 'One|Two|Two\t1|');
});

test('a table in a text box lists the headings of the text', () => {
  const table = p(mark('begin'), code('TOC \\o \\h'), mark('separate'), t('old')) + p(mark('end'));
  const box = `<w:r><w:pict><v:textbox><w:txbxContent>${table}</w:txbxContent></v:textbox></w:pict></w:r>`;
  const session = open(p(box) + heading(1, 'One') + heading(2, 'Two'));
  // From here on the session's document is the story in the box, so paragraph texts are those of
  // the box alone, while the headings to list stand in the body around it.
  session.openStory({ part: 'word/document.xml', address: 'body/0/r/0/txbx/0' });
  session.run('Update', updateContents(pageOf));
  session.run(
    'Update',
    refreshPages(() => '9'),
  );
  assert.equal(lines(session), 'One\t9|Two\t9|');
  // The tree still covers the whole part, which shows that the bookmark was set at the heading in
  // the body, outside the story being edited.
  assert.match(serialize(session.document.tree), /<w:bookmarkStart[^>]* w:name="_Toc\d+"\/><w:r><w:t>One/);
  session.run('Refer', insertReference(referenceTargets(session.document)[0]!, 'text'));
  // The back reference requires that the name in the REF field is the one of a bookmark further
  // on. The field comes first because the box sits in the first paragraph.
  assert.match(serialize(session.document.tree), /REF (_Ref\d+).*w:name="\1"/);
});

test('the switches of a table say which styles it lists', () => {
  const style = (id: string, name: string, more = '') =>
    `<w:style w:type="paragraph" w:styleId="${id}"><w:name w:val="${name}"/>${more}</w:style>`;
  const model = parseDocx(
    wordFile(p(), {
      'word/_rels/document.xml.rels': relationships({ rId1: ['styles', 'styles.xml'] }),
      'word/styles.xml': `<w:styles ${wordNamespaces}>${style('berschrift2', 'heading 2') + style('Lead', 'lead')}</w:styles>`,
    }),
  );
  const choices = styleChoices(stylesOf(model));
  // A heading style is recognized by its name, not its id, so 'berschrift2' counts as level 2.
  // Heading 3 is offered although the styles part doesn't define it.
  assert.deepEqual(choices.slice(1, 3), [
    { id: 'berschrift2', name: 'Heading 2', level: 2 },
    { id: 'Heading3', name: 'Heading 3', level: 3 },
  ]);
  // Each case maps style ids to chosen levels, with a depth of 2 for the headings. Nothing chosen
  // gives the plain range, and Lead at level 3 adds a \t switch. Level 0 takes a style out:
  // without Heading 2 the range "1-2" no longer holds, so the remaining styles are all named with
  // their levels.
  const cases: readonly [ReadonlyMap<string, number>, readonly string[]][] = [
    [new Map(), ['\\o "1-2"']],
    [new Map([['Lead', 3]]), ['\\o "1-2"', '\\t "Lead,3"']],
    [
      new Map([
        ['berschrift2', 0],
        ['Lead', 2],
      ]),
      ['\\t "Heading 1,1,Lead,2"'],
    ],
  ];
  for (const [chosen, wanted] of cases) assert.deepEqual(styleSwitches(choices, 2, chosen), wanted);
});

test('words of a heading that look other than the rest do so in its entry; deleted ones are left out', () => {
  const styled = (look: string, text: string) =>
    `<w:r><w:rPr>${look}</w:rPr><w:t xml:space="preserve">${text}</w:t></w:r>`;
  const style = '<w:pPr><w:pStyle w:val="Heading1"/></w:pPr>';
  const gone = '<w:del w:id="1" w:author="A"><w:r><w:delText>old </w:delText></w:r></w:del>';
  // Bold is on every piece of the heading, so entryPieces drops it as the heading's own look.
  // Italics are on 'Origin' alone and stay, while the size goes because it isn't among the kept
  // properties. The blank before 'On' is cut, the two behind it become one, and the one after
  // 'Oaks' is trimmed.
  const session = open(
    p(mark('begin'), code('TOC \\o "1-3"'), mark('separate'), mark('end')) +
      p(
        style,
        styled('<w:b/>', ' On  the '),
        gone,
        styled('<w:b/><w:i/><w:sz w:val="40"/>', 'Origin'),
        styled('<w:b/>', ' of Oaks '),
      ),
  );
  session.run('Update', updateContents(pageOf));
  const [entry] = session.document.paragraphs;
  assert.equal(entry!.text, 'On the Origin of Oaks\t1');
  assert.match(
    serialize(entry!.node),
    /the <\/w:t><\/w:r><w:r><w:rPr><w:i\/><\/w:rPr><w:t>Origin<.*<w:r><w:t[^>]*> of/,
  );
});

test('a formula in a heading stands in its entry, as large as the entry', () => {
  const letters = (text: string) => `<m:r><w:rPr><w:sz w:val="40"/></w:rPr><m:t>${text}</m:t></m:r>`;
  // A tracked insertion inside the formula. The entry has to hold its content, +c, as settled text
  // without the w:ins around it.
  const added = `<w:ins w:id="7" w:author="A">${letters('+c')}</w:ins>`;
  const heat = '<w:r><w:t xml:space="preserve">Heat </w:t></w:r>';
  const formula = `<m:oMath xmlns:m="${mathNamespace}">${letters('a')}${added}</m:oMath>`;
  const session = open(
    p(mark('begin'), code('TOC \\o "1-3"'), mark('separate'), mark('end')) +
      p('<w:pPr><w:pStyle w:val="Heading1"/></w:pPr>', heat, formula, t('rises')),
  );
  session.run('Update', updateContents(pageOf));
  const [entry] = session.document.paragraphs;
  // The formula counts as one object character in the paragraph's text. The blank after 'Heat'
  // stays because something follows it.
  assert.equal(entry!.text, 'Heat \uFFFCrises\t1');
  assert.match(serialize(entry!.node), /<m:t>a<.*<m:t>\+c</);
  assert.doesNotMatch(serialize(entry!.node), /<w:(?:sz|ins) /);
});

test('other tables list captions, marked entries, or a part of the text', () => {
  const field = (instruction: string, ...result: string[]) =>
    p(mark('begin'), code(instruction), mark('separate'), ...result, mark('end'));
  // Without a result the field has no separator either, as for XE, TC and TA, which mark a place
  // and show nothing themselves.
  const inner = (instruction: string, result = '') =>
    mark('begin') + code(instruction) + (result && mark('separate') + t(result)) + mark('end');
  const text =
    p(
      t('Figure '),
      inner('SEQ Figure', '1'),
      t(': Oak'),
      inner('XE "Trees:Oak"'),
      inner('TC "Woods" \\l 2'),
    ) +
    p(
      '<w:bookmarkStart w:id="1" w:name="part"/>',
      t('Table '),
      inner('SEQ Table', '1'),
      '<w:bookmarkEnd w:id="1"/>',
    ) +
    p(
      '<w:pPr><w:pStyle w:val="Heading1"/></w:pPr>',
      t('Ash'),
      inner('XE "Trees:Ash" \\b'),
      inner('XE "Elm" \\t "See Oak"'),
    ) +
    p(
      inner('TA \\l "Roe v. Wade, 1973" \\s "Roe" \\c 1'),
      inner('XE "Trees:Oak"'),
      inner('TA \\s "Roe"'),
      inner('TA \\l "Law" \\c 2'),
    );
  // The table is paragraph 0, the captions are 1 and 2, the heading is 3 and the citations are 4.
  // \a leaves out label and number where \c keeps them. The bookmark 'part' covers just the Table
  // caption, so tables limited to it come out empty. \r runs subentries on in one line. Roe is
  // cited twice in paragraph 4 and gets that page once. '1:4' puts the number of the Table
  // sequence before the page.
  const cases: [string, string][] = [
    ['TOC \\h \\c "Figure"', 'Figure 1: Oak\t1'],
    ['TOC \\a "Figure" \\p " - "', 'Oak - 1'],
    ['TOC \\c "Map"', 'No captions were found.'],
    ['TOC \\f \\o "1-3"', 'Woods\t1|Ash\t3'],
    ['TOC \\o "1-3" \\b part', 'No headings were found.'],
    ['INDEX \\h "A" \\e "; "', 'E|Elm. See Oak|T|Trees|Ash; 3|Oak; 1, 4'],
    ['INDEX \\r', 'Elm. See Oak|Trees: Ash, 3; Oak, 1, 4'],
    ['TOA \\h', 'Cases|Roe v. Wade, 1973\t4|Statutes|Law\t4'],
    ['TOA \\c 2', 'Law\t4'],
    ['TOA \\c 2 \\s Table \\d :', 'Law\t1:4'],
    ['INDEX \\b part', 'No index entries found.'],
  ];
  for (const [instruction, wanted] of cases) {
    const session = open(field(instruction, t('old')) + text);
    session.run('Update', updateContents(pageOf));
    assert.ok(lines(session).startsWith(`${wanted}||Figure`), `${instruction}: ${lines(session)}`);
  }
});

test('a page that matters most is bold in an index, and nothing else of its entry', () => {
  const entry = (instruction: string) => p(mark('begin'), code(instruction), mark('end'));
  const session = open(`${p() + entry('XE "Oak"') + entry('XE "Oak" \\b')}<w:sectPr/>`);
  session.run('Insert', insertTable('INDEX'));
  session.run('Update', updateContents(pageOf));
  // The saved bytes are read again, so bold is judged as a reader of the file sees it. The marks
  // stood in paragraphs 1 and 2, and the inserted index moved them to 2 and 3.
  const runs = parseDocx(session.document.package.toBytesView()).blocks.flatMap(block =>
    block.kind === 'paragraph' ? block.runs.map(({ text, font }) => [text, font.bold === true]) : [],
  );
  assert.deepEqual(runs.slice(0, 2), [
    ['Oak, 2, ', false],
    ['3', true],
  ]);
});

test('tables that come together are written together', () => {
  const cited = (text: string, category: number) =>
    p(t(text), mark('begin'), code(`TA \\l "${text}" \\c ${category}`), mark('end'));
  const session = open(p() + cited('Roe', 1) + cited('Law', 2));
  session.run('Insert', insertTable('TOA \\h \\c 1', 'TOA \\h \\c 2'));
  session.run('Update', updateContents(pageOf));
  // Both pages come from one state of the document: Roe is 3 and Law 4, side by side. Had either
  // table been written before the other asked for its pages, the growth would show in the numbers.
  assert.equal(lines(session), 'Cases|Roe\t3||Statutes|Law\t4|||Roe|Law');
});

test('a table begins where another one ends, and leaves that whole', () => {
  const figure = (text: string) =>
    p(t('Figure '), mark('begin'), code('SEQ Figure'), mark('separate'), t('1'), mark('end'), t(text));
  // Paragraph 1 holds the end of the first table and the beginning of the second, so the two
  // tables share it.
  const body =
    p(mark('begin'), code('TOC \\o "1-3"'), mark('separate'), t('old')) +
    p(mark('end'), mark('begin'), code('TOC \\c "Figure"'), mark('separate'), t('fig')) +
    p(t('more')) +
    p(mark('end')) +
    heading(1, 'One') +
    figure(' Oak');
  const session = open(body);
  // The caret is in the old result of the second table. The first must keep its text 'old' and its
  // end mark, so the shared paragraph is split, and the tables then cover paragraphs 0 to 1 and 2
  // to 3.
  session.select(caretAt(2, 1));
  session.run('Update', updateContents(pageOf));
  assert.equal(lines(session), 'old||Figure 1 Oak\t5||One|Figure 1 Oak');
  assert.deepEqual(
    contentsTables(session.document).map(({ first, last }) => [first, last]),
    [
      [0, 1],
      [2, 3],
    ],
  );
  // A selection that reaches into both tables updates both.
  session.select({ anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 2, offset: 0 } });
  session.run('Update', updateContents(pageOf));
  assert.match(lines(session), /^One\t\d\|\|Figure 1 Oak\t\d\|\|One\|Figure 1 Oak$/);
});

test('a new table is followed by the numbers of the pages that it moved its headings to', () => {
  const session = open(p() + heading(1, 'One') + heading(1, 'Two'));
  session.run('Insert', insertContents);
  session.run('Update', updateContents(pageOf));
  // The update asked for pages while the headings were still paragraphs 2 and 3. The two entries
  // it wrote push them to 4 and 5, so the numbers are stale until refreshPages asks again.
  assert.equal(lines(session), 'One\t2|Two\t3|||One|Two');
  session.run('Refresh', refreshPages(pageOf));
  assert.equal(lines(session), 'One\t4|Two\t5|||One|Two');
  const { blocks } = parseDocx(session.document.package.toBytesView());
  assert.equal(blocks.length, 6);
});

test('a heading that begins with a page break is listed with the page behind the break', () => {
  const pageBreak = '<w:r><w:br w:type="page"/></w:r>';
  const broken = p('<w:pPr><w:pStyle w:val="Heading1"/></w:pPr>', pageBreak, t('Two'));
  const session = open(p() + heading(1, 'One') + broken);
  // Gives a page by the offset within the paragraph alone. The break takes offset 0, so 'Two' has
  // to be asked about at offset 1 and gets 2. Asking at the start of the paragraph would give 1,
  // the page that the break ends.
  const pageOfPlace = (_paragraph: number, offset = 0) => String(offset + 1);
  const pages = () => session.document.paragraphs.flatMap(({ text }) => text.match(/^\w+\t\d$/) ?? []);
  session.run('Insert', insertContents);
  session.run('Update', updateContents(pageOfPlace));
  assert.deepEqual(pages(), ['One\t1', 'Two\t2']);
  session.run('Refresh', refreshPages(pageOfPlace));
  assert.deepEqual(pages(), ['One\t1', 'Two\t2']);
});

test('an index in columns is a section between two others, also when it is updated', () => {
  const entry = (text: string) => p(t(text), mark('begin'), code(`XE "${text}"`), mark('end'));
  const session = open(`${entry('Oak') + p() + entry('Ash')}<w:sectPr><w:type w:val="oddPage"/></w:sectPr>`);
  session.select(caretAt(1, 0));
  session.run('Insert', insertTable('INDEX \\c 2 \\e "\t"'));
  // The second update works on an index that already has its sections, and must not wrap it in
  // more. Its numbers, 0 and 6, are the places where the marks finally stand.
  for (let times = 0; times < 2; times++) session.run('Update', updateContents(pageOf));
  assert.equal(lines(session), 'Oak||Ash\t6|Oak\t0|||Ash');
  const { sections = [] } = parseDocx(session.document.package.toBytesView());
  // A section's type says how that section itself begins. The oddPage of the document therefore
  // moves to the part before the index, and the part behind it becomes continuous, so that no new
  // page starts there.
  assert.deepEqual(
    sections.map(({ breakType, columns }) => [breakType, columns?.count ?? 1]),
    [
      ['oddPage', 1],
      ['continuous', 2],
      ['continuous', 1],
    ],
  );
});

test('a table that comes while changes are tracked has its entries, and goes whole when it is rejected', () => {
  const step = { track: { author: 'Ann', date: '2026-01-01T00:00:00Z' } };
  const session = open(p(t('a')) + heading(1, 'One') + heading(1, 'Two') + p(t('b')));
  const before = lines(session);
  session.select(caretAt(1, 0));
  session.run('Insert', insertContentsBlock('TOC \\o "1-3"'), step);
  // Updates are tracked too, so the entries they write belong to the same pending change as the
  // table. Otherwise, rejecting would leave entries without a table.
  session.run('Update', updateContents(pageOf), step);
  session.run('Update', updateContents(pageOf), step);
  assert.match(lines(session), /^a\|Contents\|One\t\d\|Two\t\d\|\|One\|Two\|b$/);
  for (const action of ['accept', 'reject'] as const) {
    const shown = lines(session);
    session.select(wholeStory(session.document));
    runRecord(session, { op: 'resolve_changes', action });
    assert.equal(lines(session), action === 'accept' ? shown : before);
    assert.equal(contentsTables(session.document).length, action === 'accept' ? 1 : 0);
    // Takes back the accepting, so that rejecting starts from the same tracked document.
    session.undo();
  }
});

test('wherever the caret stands, a table can come while changes are tracked', () => {
  const step = { track: { author: 'Ann' } };
  // In turn: an empty paragraph between others, the end of the last paragraph, the middle of a
  // word, and a document with a single empty paragraph.
  const places: readonly (readonly [body: string, paragraph: number, offset: number])[] = [
    [p(t('a')) + p() + p(t('b')), 1, 0],
    [p(t('a')) + p(t('last')), 1, 4],
    [p(t('ab')), 0, 1],
    [p(), 0, 0],
  ];
  for (const [body, paragraph, offset] of places)
    for (const insert of [insertTable('INDEX \\c 2'), insertContentsBlock('TOC \\o "1-3"')]) {
      const session = open(body);
      const before = lines(session);
      session.select(caretAt(paragraph, offset));
      session.run('Insert', insert, step);
      session.run('Update', updateContents(pageOf), step);
      assert.equal(contentsTables(session.document).length, 1);
      runRecord(session, { op: 'resolve_changes', action: 'reject', everywhere: true });
      // For the caret within 'ab' this also means that the two halves are one paragraph again.
      assert.equal(lines(session), before);
    }
});

test('several indexes in columns are updated together', () => {
  const session = open(p(t('a')) + p(t('b')) + p(t('c')));
  // Works from the back, so that the first index doesn't shift the paragraph for the second. One
  // index has been updated before the joint update and the other hasn't, which covers both states.
  for (const paragraph of [2, 1]) {
    session.select(caretAt(paragraph, 0));
    session.run('Index', insertTable('INDEX \\c 2'));
    if (paragraph === 2) session.run('Update', updateContents(pageOf));
  }
  session.select({ anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 5, offset: 0 } });
  session.run('Update', updateContents(pageOf));
  const { sections = [] } = parseDocx(session.document.package.toBytesView());
  // Two columns for each index, with a one-column section before, between and behind them.
  assert.deepEqual(
    sections.map(({ columns }) => columns?.count ?? 1),
    [1, 2, 1, 2, 1],
  );
});

test('a titled table stands in a control, and lets go of headings that it no longer lists', () => {
  const session = open(heading(1, 'One') + heading(1, 'Two') + p(t('text')));
  session.run('Insert', insertContentsBlock('TOC \\o "1-3" \\h'));
  const update = () => session.run('Update', updateContents(pageOf));
  update();
  assert.equal(lines(session), 'Contents|One\t2|Two\t3||One|Two|text');
  const marks = () => session.document.package.bytes('word/document.xml');
  // Counts the hidden bookmarks in the saved part, one for each listed heading.
  const count = () => new TextDecoder().decode(marks()).match(/w:name="_Toc/g)?.length;
  assert.equal(count(), 2);
  // Paragraph 5 is the heading Two itself, behind the title, two entries, an empty paragraph and
  // One. As Normal text it is no longer listed, and since nothing else leads to its bookmark,
  // dropEntryMarks removes it.
  session.select(caretAt(5, 0));
  session.run('Style', applyStyle('Normal'));
  session.select(caretAt(1, 0));
  update();
  assert.equal(lines(session), 'Contents|One\t4||One|Two|text');
  assert.equal(count(), 1);
});

test('a list of figures below the contents is one of its own, without page numbers where nobody wants them', () => {
  // The number comes from the short form of a field, a single w:fldSimple element, which has to be
  // read like the one made of marks.
  const caption = `<w:p>${t('Figure ')}<w:fldSimple w:instr=" SEQ Figure ">${t('1')}</w:fldSimple>${t(' Tree')}</w:p>`;
  const session = open(heading(1, 'One') + caption);
  session.run('Insert', insertContentsBlock('TOC \\o "1-3" \\h'));
  session.run('Update', updateContents(pageOf));
  assert.equal(lines(session), 'Contents|One\t2||One|Figure 1 Tree');
  // The empty paragraph right below the contents. The list inserted there must not become part of
  // that table, and updating it leaves the contents as they are: One keeps its 2 though it now
  // stands at 5.
  session.select(caretAt(2, 0));
  session.run('Insert', insertTable('TOC \\h \\z \\c "Figure" \\n'));
  session.run('Update', updateContents(pageOf));
  assert.equal(lines(session), 'Contents|One\t2||Figure 1 Tree||One|Figure 1 Tree');
});

test('one long number moves its own text alone', () => {
  const level = (id: number, text: string) =>
    `<w:abstractNum w:abstractNumId="${id}"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="${text}"/></w:lvl></w:abstractNum>`;
  const lists = [1, 2].map(id => `<w:num w:numId="${id}"><w:abstractNumId w:val="${id}"/></w:num>`);
  const parts = {
    'word/numbering.xml': `<w:numbering ${wordNamespaces}>${level(1, '%1')}${level(2, 'Appendix %1')}${lists.join('')}</w:numbering>`,
    'word/_rels/document.xml.rels': relationships({ rId1: ['numbering', 'numbering.xml'] }),
  };
  const numbered = (list: number, text: string) =>
    heading(1, text).replace(
      '</w:pPr>',
      `<w:numPr><w:ilvl w:val="0"/><w:numId w:val="${list}"/></w:numPr></w:pPr>`,
    );
  // All texts are alike, so the entries differ just in their numbers: 1, 2, 3 and 'Appendix 1'.
  // The last gets a stop at 1320, and the short ones stay at 440.
  const body = [1, 1, 1, 2].map(list => numbered(list, 'Title')).join('');
  const session = new WordEditorSession(parseDocx(wordFile(body, parts)));
  session.run('', insertContents);
  session.run('Update', updateContents(pageOf));
  const stops = session.document.paragraphs
    .slice(0, 4)
    .map(({ node }) => /w:val="left" w:pos="(\d+)"/.exec(serialize(node))?.[1]);
  assert.deepEqual(stops, ['440', '440', '440', '1320']);
});

test('what leads to the pages is chosen, and stays when the table is updated', () => {
  const session = open(heading(1, 'One') + heading(2, 'Two') + p(t('end')));
  session.select(caretAt(0, 0));
  session.run('Table', insertTable('TOC \\o "1-3"'));
  // The table is looked up anew each time, because every edit gives the session another document.
  const leader = () => leaderOf(session.document, contentsTables(session.document)[0]!);
  session.run('Table', updateContents(pageOf));
  assert.equal(leader(), 'dot');
  session.run('Table', setLeader('hyphen'));
  assert.equal(leader(), 'hyphen');
  session.run('Table', updateContents(pageOf));
  // One match for each of the two entries: the rewritten ones take over the chosen leader instead
  // of going back to dots.
  assert.deepEqual(serialize(session.document.body).match(/w:leader="\w+"/g), [
    'w:leader="hyphen"',
    'w:leader="hyphen"',
  ]);
});

test('with the caret on the cover page, a table of contents stands behind it', () => {
  const session = open(heading(1, 'One'));
  session.run('Cover', insertCoverPage('band'));
  session.run('Insert', insertContents);
  session.run('Update', updateContents(pageOf));
  // Removing the cover page shows where the table went: had it been put inside, it would go along
  // with it.
  session.run('Uncover', removeCoverPage);
  assert.match(lines(session), /^One\t\d+\|\|One$/);
});

test('headings that stand in or beside another table of the same update are listed as that leaves them', () => {
  // Leaves the field open on purpose. Each case adds the end mark where it needs it, in some with
  // a heading in the same paragraph.
  const field = (kind: string, ...inside: readonly string[]) =>
    mark('begin') + code(kind) + mark('separate') + inside.join('');
  const contents = p(field('TOC \\u', t('old'))) + p(mark('end'));
  const top = '<w:pPr><w:outlineLvl w:val="0"/></w:pPr>';
  // A name, the markup of an index, and the heading that may still be listed. Text that shares a
  // paragraph with the index but lies outside its field stays, while a heading within the old
  // result is replaced, so an entry for it would lead nowhere.
  const cases: [string, string, string][] = [
    ['behind its end', p(field('INDEX', t('a'))) + p(top, mark('end'), t('Kept')), 'Kept'],
    ['before it begins', p(top, t('Kept'), field('INDEX')) + p(mark('end')), 'Kept'],
    ['in its old text', p(field('INDEX')) + p(top, t('Lost')) + p(mark('end')), ''],
  ];
  for (const [name, index, wanted] of cases) {
    const session = open(contents + p(top, t('One')) + index + p());
    // The caret is in neither table, so the update takes both.
    session.select(caretAt(session.document.paragraphs.length - 1, 0));
    session.run(
      'Update',
      updateContents(() => '7'),
    );
    // Entries are told by their page, since the index itself has no marked words and writes other
    // lines.
    const listed = lines(session)
      .split('|')
      .filter(text => text.endsWith('\t7'));
    assert.deepEqual(listed, ['One\t7', ...(wanted ? [`${wanted}\t7`] : [])], name);
    const xml = serialize(session.document.tree);
    // Every page reference must lead to a bookmark that is still there once the index has been
    // rewritten.
    for (const [, target] of xml.matchAll(/PAGEREF (\w+)/g))
      assert.ok(xml.includes(`w:name="${target}"`), name);
  }
});
