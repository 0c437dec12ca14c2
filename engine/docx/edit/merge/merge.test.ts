/*
 * Builds small Word documents from strings of XML, runs merge commands on them in an editor
 * session, and compares the paragraphs, the stored XML or the merge settings that come out. A
 * handful of helpers write runs, fields and paragraphs, and most tests merge them with one shared
 * list of three people, whose rows are counted from 0. A preview fills in the results of fields
 * and keeps the fields, so another record can follow; a merge writes the letters in the place of
 * the document, so it comes last in a session. Where it matters what is stored, the package is
 * read again from its bytes instead of asking the session.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { attribute } from '#core/lossless/attributes.ts';
import { first, textContent, walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import type { WordStory } from '#docx/model/section.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { missingColumns } from './letters/missing-columns.ts';
import { picturesForAll, picturesNamed, putNamedPictures } from './letters/named-pictures.ts';
import { mergeInto } from './merge-document.ts';
import { insertMergeRule } from './merge-rule.ts';
import {
  mergeSettings,
  withAddressColumns,
  withMergeKind,
  withMergeSettings,
  withPeople,
  withPreview,
} from './merge-settings.ts';
import { previewRecord } from './preview-record.ts';
import { questionsFor } from './questions.ts';
import { MergeCursor } from './recipients.ts';

/**
 * The text goes into the XML as it is, so callers write `&lt;` for a `<` themselves. Without
 * `xml:space` the spaces at the ends of texts such as ' to ' would not count.
 */
const t = (text: string) => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;
const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
/**
 * A piece of an instruction. A field's code may be spread over several of these, with other fields
 * between them.
 */
const code = (text: string) => `<w:r><w:instrText xml:space="preserve">${text}</w:instrText></w:r>`;
/**
 * The inner pieces stand before the `separate` mark, so they belong to the code and not to the
 * result. The stored result is 'x', which makes it easy to see in an expected text that a field
 * was left as it was.
 */
const field = (instruction: string, ...inner: string[]) =>
  mark('begin') + code(instruction) + inner.join('') + mark('separate') + t('x') + mark('end');
const p = (...content: string[]) => `<w:p>${content.join('')}</w:p>`;

/**
 * The gaps are on purpose. Ann has no company, and her last name holds a quote and a backslash,
 * which mean something in field codes; Ben has no date of birth and owes 0; the third has nothing
 * but a city, so that greetings and addresses must do without a name.
 */
const list = {
  name: 'People.csv',
  fields: ['First Name', 'Last Name', 'Company', 'Born', 'Owes', 'City'],
  rows: [
    ['Ann', 'O"Hara \\ & Co', '', '1980-03-05', '1234.5', 'Bonn'],
    ['Ben', 'Poe', 'Oak', '', '0', 'Rome'],
    ['', '', '', '', '', 'Oslo'],
  ],
};

/**
 * Five paragraphs: address, greeting, company, a line with a choice, a date and the record's
 * number, and a picture in a bookmark. The picture has an id, which copies of the letter can't
 * share.
 */
const letter =
  p(field('ADDRESSBLOCK')) +
  p(
    field(
      'GREETINGLINE \\f "&lt;&lt;_BEFORE_ Dear &gt;&gt;&lt;&lt;_FIRST0_&gt;&gt;&lt;&lt;_AFTER_ ,&gt;&gt;" \\e "Hello,"',
    ),
  ) +
  p(field('MERGEFIELD Company')) +
  p(
    field(
      'IF ',
      field('MERGEFIELD Owes'),
      code(' > 0 "You owe '),
      field('MERGEFIELD Owes \\# "#,##0.00"'),
      code('." "Thanks."'),
    ),
    t(' '),
    field('MERGEFIELD Born \\@ "d MMMM yyyy"'),
    t(' '),
    field('MERGEREC'),
  ) +
  '<w:p><w:bookmarkStart w:id="1" w:name="b"/><w:r><w:drawing><wp:inline xmlns:wp="x"><wp:docPr id="1" name="a"/></wp:inline></w:drawing></w:r><w:bookmarkEnd w:id="1"/></w:p><w:sectPr/>';

const texts = ({ document }: WordEditorSession) => document.paragraphs.map(({ text }) => text);

test('a letter is written to each on the list', () => {
  const session = new WordEditorSession(parseDocx(wordFile(letter)));
  // The second argument lists the rows to use, so [1] is Ben.
  session.run('', previewRecord(new MergeCursor(list, [1])));
  assert.equal(texts(session)[1], 'Dear Ben,');
  // Without a record the fields show their names again. That they can do so proves that the
  // preview kept them, and the merge below needs them.
  session.run('', previewRecord(undefined));
  assert.equal(texts(session)[2], '«Company»');
  session.run('', mergeInto(new MergeCursor(list)));
  // Ann and the third person get four paragraphs and Ben five, because a paragraph whose only
  // content is an empty field is dropped: just Ben has a company. The line with the choice stays
  // even where its date is empty, hence the two spaces: 0 > 0 is false, so Ben gets 'Thanks.', a
  // space, no date, a space and his number 2. Ann's 1234.5 is over 0 and comes out as 1,234.50.
  // Without any name, the greeting falls back to the text after `\e`.
  assert.deepEqual(texts(session), [
    'Ann O"Hara \\ & Co\nBonn',
    'Dear Ann,',
    'You owe 1,234.50. 5 March 1980 1',
    '\uFFFC',
    'Ben Poe\nOak\nRome',
    'Dear Ben,',
    'Oak',
    'Thanks.  2',
    '\uFFFC',
    'Oslo',
    'Hello,',
    'Thanks.  3',
    '\uFFFC',
  ]);
  // The one picture was written three times, and three different ids must have come of its id 1.
  const ids = walk(session.document.tree, 'docPr').map(each => attribute(each, 'id'));
  assert.equal(new Set(ids).size, 3);
  // Nobody is told that a name is misspelt.
  assert.ok(walk(session.document.tree, 'noProof').length > 0);
  assert.equal(parseDocx(session.document.package.toBytesView()).sections?.length, 3);
  // Three letters, but two starts: the first letter begins with page 1 anyway, and those behind it
  // have to be told to.
  const starts = walk(session.document.tree, 'pgNumType').map(each => attribute(each, 'start'));
  assert.deepEqual(starts, ['1', '1']);
});

test('each label shows the picture whose file the list names for it, as large as fits below its words', () => {
  const picture = field('INCLUDEPICTURE "', field('MERGEFIELD City'), code('.png" \\d'));
  // The row is exactly 2000 twentieths of a point high, which is 100 points, and the cell is 200
  // points wide. So it is the height that limits the picture, together with the word 'Photo' above
  // it.
  const row = `<w:tr><w:trPr><w:trHeight w:val="2000" w:hRule="exact"/></w:trPr><w:tc>${p(t('Photo'))}${p(picture)}</w:tc></w:tr>`;
  const file = wordFile(`<w:tbl><w:tblGrid><w:gridCol w:w="4000"/></w:tblGrid>${row}</w:tbl>${p()}`);
  const session = new WordEditorSession(parseDocx(file));
  session.run('', mergeInto(new MergeCursor(list, [0, 1])));
  // The merge fills in the file names but has no pictures yet. It leaves the fields in place, so
  // that the pictures can be put in by a second command.
  assert.deepEqual(picturesNamed(session.document), ['Bonn.png', 'Rome.png']);
  const found = { bytes: new Uint8Array([1]), type: 'image/png', width: 100, height: 200 };
  // Only one of the two pictures is found, to see that the other field stays as it is.
  session.run('', putNamedPictures(new Map([['Rome.png', found]])));
  const stored = serialize(session.document.tree);
  // Takes the sizes of pictures and the codes that are left, in the order of the document. Rome's
  // picture has replaced its field; with 12700 units to a point, it is 34 by 68 points. That keeps
  // the 1 to 2 of 100 by 200 and leaves 32 of the row's 100 points to the rest of the cell.
  assert.deepEqual(stored.match(/(?<=wp:extent )[^>/]*|INCLUDEPICTURE[^<]*/g), [
    'INCLUDEPICTURE "Bonn.png" \\d',
    'cx="431800" cy="863600"',
  ]);
});

test('a preview shows the picture of its record, and none when it ends', () => {
  const pictures = ['City', 'Company'].map(name =>
    field('INCLUDEPICTURE "', field(`MERGEFIELD ${name}`), code('"')),
  );
  // The name b.png doesn't depend on the list, so this field isn't asked about and keeps its 'x',
  // the last letter of each expected text.
  const file = wordFile(p(t('a'), ...pictures, field('INCLUDEPICTURE "b.png"')));
  const session = new WordEditorSession(parseDocx(file));
  // Nobody is asked for the picture of somebody who has none.
  assert.deepEqual(picturesForAll(session.document, { list, records: [1, 0] }), ['Rome', 'Oak', 'Bonn']);
  const found = (width: number) => ({ bytes: new Uint8Array([1]), type: 'image/png', width, height: 9 });
  // Oak is missing here, so Ben's letter shows the picture of his city but none for his company.
  const known = new Map([
    ['Bonn', found(100)],
    ['Rome', found(200)],
  ]);
  // Goes from a record with a picture to another one, to one whose picture isn't known, back to
  // the first, and then ends the preview. Going back proves that a field survives a record without
  // a picture.
  const seen = [0, 1, 2, 0, undefined].map(record => {
    const cursor = record === undefined ? undefined : new MergeCursor(list, [record]);
    session.run(
      '',
      previewRecord(cursor, name => known.get(name)),
    );
    const widths = walk(session.document.tree, 'extent').map(each => attribute(each, 'cx'));
    return [texts(session)[0], ...widths];
  });
  // Widths are in points and stored with 12700 units to each: 100 becomes 1270000, and 200 becomes
  // 2540000.
  const [bonn, none] = [['a\ufffcx', '1270000'], ['ax']];
  assert.deepEqual(seen, [bonn, ['a\ufffcx', '2540000'], none, bonn, none]);
});

test('nothing of a letter is left in the next one: sums, choices, links, pictures', () => {
  const owes = field('MERGEFIELD Owes');
  // Stands in the text by itself and also inside a choice, so a result kept from an earlier record
  // would show in two places.
  const twice = field('= ', owes, code(' * 2'));
  const row = (...cells: readonly string[]) =>
    `<w:tr>${cells.map(each => `<w:tc>${p(each)}</w:tc>`).join('')}</w:tr>`;
  const session = new WordEditorSession(
    parseDocx(
      wordFile(
        p(twice, t('|')) +
          p(field('IF ', twice, code(' > 2000 "much" "little"'))) +
          p(field('HYPERLINK "https://e.org/', field('MERGEFIELD City'), code('"'))) +
          p(field('INCLUDEPICTURE "', field('MERGEFIELD City'), code('.png"'))) +
          p(field('QUOTE "in ', field('MERGEFIELD City'), code('"'))) +
          `<w:tbl>${row(owes)}${row(t('1'))}${row(field('=SUM(ABOVE)'))}</w:tbl>` +
          p(field('PAGE')),
      ),
    ),
  );
  // Paragraph 7 is the sum below the two cells of the table. For Ann that is 1234.5 + 1 = 1235.5,
  // and twice what she owes is 2469.
  session.run('', previewRecord(new MergeCursor(list, [0])));
  assert.deepEqual([texts(session)[0], texts(session)[7]], ['2469|', '1235.5']);
  // The same session goes on to a person who owes nothing that is written. The product is empty
  // rather than 0, and the sum has just the 1 left; 2469 or 1235.5 would be left over from Ann.
  session.run('', previewRecord(new MergeCursor(list, [2])));
  assert.deepEqual([texts(session)[0], texts(session)[7]], ['|', '1']);
  session.run('', mergeInto(new MergeCursor(list, [0, 2])));
  // Each letter has nine paragraphs, three of them table cells. The link and the page number keep
  // their 'x', as the merge changes the link's code and not its words, and the place of the
  // picture is empty until the picture is put in.
  const [first, last] = [texts(session).slice(0, 9), texts(session).slice(9)];
  assert.deepEqual(first, ['2469|', 'much', 'x', '', 'in Bonn', '1234.5', '1', '1235.5', 'x']);
  assert.deepEqual(last, ['|', 'little', 'x', '', 'in Oslo', '', '1', '1', 'x']);
  // The addresses and file names are to be found in the codes alone. The pattern also asks for
  // their order: link and picture of Bonn, then link and picture of Oslo.
  const codes = walk(session.document.tree, 'instrText').map(textContent).join();
  assert.match(codes, /"https:\/\/e.org\/Bonn".*"Bonn.png".*"https:\/\/e.org\/Oslo".*"Oslo.png"/);
});

test('an address has every line, wherever it leads and however the block is stored', () => {
  const people = {
    name: 'a.csv',
    fields: ['First Name', 'Last Name', 'Address 1', 'Address 2', 'City', 'State', 'Postal Code', 'Country'],
    rows: [
      ['Ann', 'Poe', '1 Main St', 'Flat 2', 'Salem', 'OR', '97301', 'USA'],
      ['Eva', 'Weiß', 'Am Markt 3', '', 'Bonn', '', '53111', 'Germany'],
    ],
  };
  // The lines of the block as stored in the code. Words inside a pair of guillemets belong to the
  // group, so the comma before the state goes when the state is empty.
  const block = [
    '&lt;&lt;_FIRST0_&gt;&gt;&lt;&lt; _LAST0_&gt;&gt;',
    '&lt;&lt;_STREET1_&gt;&gt;',
    '&lt;&lt;_STREET2_&gt;&gt;',
    '&lt;&lt;_CITY_&gt;&gt;&lt;&lt;, _STATE_&gt;&gt;&lt;&lt; _POSTAL_&gt;&gt;',
  ];
  // Most programs write a line's end into its last group, so that both go together.
  const grouped = `${block.join('|').replaceAll('&gt;&gt;|', '|&gt;&gt;')}&lt;&lt;|_COUNTRY_&gt;&gt;`;
  // Turns both ways of storing the block into runs with a `w:cr` between the lines. In the second
  // way the split falls inside the groups: a line ends before the closing marks of its last group,
  // and the next one begins with them.
  const stored = [block, grouped.split('|')].map(lines => lines.map(code).join('<w:r><w:cr/></w:r>'));
  const patterns = stored.map(lines => field('ADDRESSBLOCK \\d \\f "', lines, code('"')));
  // The two stored patterns and a block without any pattern must give the same addresses. Eva's
  // empty second line leaves no gap, and her postal code stands before the city although the
  // patterns have it behind. The country is left out, even where the second pattern names it.
  for (const pattern of [...patterns, field('ADDRESSBLOCK \\d')]) {
    const session = new WordEditorSession(parseDocx(wordFile(p(pattern))));
    session.run('', mergeInto(new MergeCursor(people)));
    assert.deepEqual(texts(session), [
      'Ann Poe\n1 Main St\nFlat 2\nSalem, OR 97301',
      'Eva Weiß\nAm Markt 3\n53111 Bonn',
    ]);
  }
});

test('a line without text stays for the picture beside it', () => {
  const picture =
    '<w:r><w:drawing><wp:anchor xmlns:wp="x"><wp:docPr id="1" name="a"/></wp:anchor></w:drawing></w:r>';
  const session = new WordEditorSession(
    parseDocx(wordFile(p(picture, field('MERGEFIELD Company')) + p(field('MERGEFIELD Company')) + p(t('a')))),
  );
  session.run('', mergeInto(new MergeCursor(list, [0])));
  assert.deepEqual(texts(session), ['', 'a']);
  assert.equal(walk(session.document.tree, 'anchor').length, 1);
});

test('whoever puts in a field while a record shows goes on behind it', () => {
  const session = new WordEditorSession(parseDocx(wordFile(p(field('MERGEFIELD City'), t(' and so on')))));
  // Right behind the field's stored 'x'. When the four letters of 'Bonn' take its place, the caret
  // has to move to 4; at 1 it would stand inside the name, and typing would go on there.
  session.select(caretAt(0, 1));
  const { story } = session.document;
  session.runInStories('', [{ story, command: previewRecord(new MergeCursor(list)) }]);
  assert.deepEqual([texts(session)[0], session.selection.focus.offset], ['Bonn and so on', 4]);
});

test('labels take several records to a page, and rules leave some out', () => {
  const cell = (before: string) => p(before, field('MERGEFIELD City'));
  // The second paragraph moves on to the next record before it shows a city. The first sheet
  // therefore takes Bonn and Rome, and the second one Oslo and an empty place, which the filter
  // below leaves out.
  const session = new WordEditorSession(parseDocx(wordFile(`${cell('') + cell(field('NEXT'))}<w:sectPr/>`)));
  session.run('', mergeInto(new MergeCursor(list)));
  assert.deepEqual(texts(session).filter(Boolean), ['Bonn', 'Rome', 'Oslo']);
  const choosy = new WordEditorSession(
    parseDocx(
      wordFile(p(field('SKIPIF ', field('MERGEFIELD City'), code(' = "R*"')), field('MERGEFIELD City'))),
    ),
  );
  // The letters follow the order of the rows given here, and not that of the list. Rome matches
  // "R*" and is skipped, so Oslo and Bonn remain.
  choosy.run('', mergeInto(new MergeCursor(list, [2, 1, 0]), { isList: true }));
  assert.deepEqual(texts(choosy), ['Oslo', 'Bonn']);
});

test('labels are numbered one by one, and those behind the last record stay empty, whatever words stand in each', () => {
  // Each label has two paragraphs, and the second holds nothing but fixed words. Those must go as
  // well when no record is left for the label.
  const label = (before: string) =>
    `<w:tc><w:tcPr/>${p(before, t('Ticket '), field('MERGESEQ'), t(' to '), field('MERGEFIELD City'))}${p(t('Row A'))}</w:tc>`;
  const sheet = `<w:tbl><w:tblPr/><w:tr>${label('') + label(field('NEXT'))}</w:tr></w:tbl><w:p/><w:sectPr/>`;
  const session = new WordEditorSession(parseDocx(wordFile(sheet)));
  session.run('', mergeInto(new MergeCursor(list)));
  const [bonn, rome, oslo] = ['Bonn', 'Rome', 'Oslo'].map((city, at) => [
    `Ticket ${at + 1} to ${city}`,
    'Row A',
  ]);
  // The first sheet has two full labels and the paragraph behind the table. On the second, Oslo is
  // followed by a cell without a record, which keeps one empty paragraph, as a cell can't be
  // without any; the last '' is the paragraph behind the table again.
  assert.deepEqual(texts(session), [...bonn!, ...rome!, '', ...oslo!, '', '']);
});

test('fields of a text box are written, too', () => {
  const box = `<w:r><w:lastRenderedPageBreak/><w:pict><v:textbox><w:txbxContent>${p(field('MERGEFIELD City'))}</w:txbxContent></v:textbox></w:pict></w:r>`;
  const session = new WordEditorSession(parseDocx(wordFile(p(box, field('MERGEFIELD City')))));
  session.run('', mergeInto(new MergeCursor(list, [1])));
  // One Rome is in the box and one in the paragraph around it.
  assert.equal(serialize(session.document.body).match(/<w:t>Rome</g)?.length, 2);
});

test('a list of records in a table is one table', () => {
  // The body repeats a whole table and the empty paragraph behind it. In a list the rows come
  // together in one table, and the paragraph comes once at the end; between the records it would
  // keep the tables apart.
  const row = `<w:tbl><w:tblPr/><w:tr><w:tc>${p(field('MERGEFIELD City'))}</w:tc></w:tr></w:tbl>`;
  const session = new WordEditorSession(parseDocx(wordFile(`${row}<w:p/><w:sectPr/>`)));
  session.run('', mergeInto(new MergeCursor(list), { isList: true }));
  assert.deepEqual(texts(session), ['Bonn', 'Rome', 'Oslo', '']);
  assert.equal(walk(session.document.tree, 'tbl').length, 1);
});

test('each letter has notes of its own, which name its recipient', () => {
  const refer = (id: number) => `<w:r><w:footnoteReference w:id="${id}"/></w:r>`;
  const note = (id: number, text: string) => `<w:footnote w:id="${id}">${p(text)}</w:footnote>`;
  // The first note has a field and the second has not. Both are copied for each letter all the
  // same.
  const notes = note(1, field('MERGEFIELD City')) + note(2, t('all'));
  const file = wordFile(`${p(t('see'), refer(1), refer(2))}<w:sectPr/>`, {
    'word/_rels/document.xml.rels': relationships({ rId1: ['footnotes', 'footnotes.xml'] }),
    'word/footnotes.xml': `<w:footnotes ${wordNamespaces}>${notes}</w:footnotes>`,
  });
  const session = new WordEditorSession(parseDocx(file));
  session.run('', mergeInto(new MergeCursor(list)));
  const merged = parseDocx(session.document.package.toBytesView());
  // Looks up each reference among the notes of the stored file. If two notes shared an id, their
  // texts would be joined here, as in 'BonnRome', so this also checks that the ids differ.
  const shown = walk(session.document.tree, 'footnoteReference').map(mark => {
    const own = merged.notes.filter(each => each.id === attribute(mark, 'id'));
    return own.flatMap(each => each.paragraphs[0]!.runs.map(run => run.text)).join('');
  });
  assert.deepEqual(shown, ['Bonn', 'all', 'Rome', 'all', 'Oslo', 'all']);
});

test('headers name their own recipient, also where a later section brings them', () => {
  const refer = (side: string, id: string) => `<w:${side}Reference w:type="default" r:id="${id}"/>`;
  const story = (tag: string, content: string) => `<w:${tag} ${wordNamespaces}>${content}</w:${tag}>`;
  // The first section brings just a header and the second just a footer. The second has no header
  // of its own and goes on with that of the first.
  const file = wordFile(
    `<w:p><w:pPr><w:sectPr>${refer('header', 'rId1')}</w:sectPr></w:pPr></w:p>${p(t('more'))}<w:sectPr>${refer('footer', 'rId2')}</w:sectPr>`,
    {
      'word/_rels/document.xml.rels': relationships({
        rId1: ['header', 'header1.xml'],
        rId2: ['footer', 'footer1.xml'],
      }),
      'word/header1.xml': story('hdr', p(field('MERGEFIELD City'))),
      'word/footer1.xml': story('ftr', p(t('all'))),
    },
  );
  const session = new WordEditorSession(parseDocx(file));
  session.run('', mergeInto(new MergeCursor(list)));
  const { sections = [] } = parseDocx(session.document.package.toBytesView());
  const shown = (story: WordStory | undefined) => story?.paragraphs[0]?.runs.map(run => run.text).join('');
  // Two sections for each letter. A first section without a footer would take over 'all' from the
  // end of the letter before it, so from the second letter on it has an empty footer instead. The
  // very first section has nothing before it and needs none, hence `undefined`.
  assert.deepEqual(
    sections.map(({ headers, footers }) => [shown(headers.default), shown(footers.default)]),
    ['Bonn', 'Rome', 'Oslo'].flatMap((city, at) => [
      [city, at === 0 ? undefined : ''],
      [city, 'all'],
    ]),
  );
});

test('each letter begins a page, and its sections begin as they did', () => {
  const section = (type: string) => `<w:sectPr><w:type w:val="${type}"/></w:sectPr>`;
  // All types but the last go into paragraphs that end a section; the last one is that of the
  // body. The result has the types of all sections of two letters.
  const starts = (...types: readonly string[]) => {
    const before = types.slice(0, -1).map(type => `<w:p><w:pPr>${section(type)}</w:pPr></w:p>`);
    const file = wordFile(`${before.join('')}${p(t('end'))}${section(types.at(-1)!)}`);
    const session = new WordEditorSession(parseDocx(file));
    session.run('', mergeInto(new MergeCursor(list, [0, 1])));
    return walk(session.document.tree, 'sectPr').map(each => attribute(first(each, 'type'), 'val'));
  };
  // A continuous section would begin in the middle of the last letter's page. So the type is
  // dropped from the first section of a letter, which makes it begin a page; `oddPage` does that
  // already and stays. Later sections of the letter keep `continuous`.
  assert.deepEqual(starts('continuous'), [undefined, undefined]);
  assert.deepEqual(starts('oddPage'), ['oddPage', 'oddPage']);
  assert.deepEqual(starts('continuous', 'continuous'), [undefined, 'continuous', undefined, 'continuous']);
});

test('what letters ask is asked for each record or once, and stands in the text', () => {
  const session = new WordEditorSession(
    parseDocx(
      wordFile(
        p(
          field('ASK Gift "For whom?" \\d tea'),
          field('FILLIN ', field('MERGEFIELD City'), code(' \\o')),
          t(' '),
          field('REF Gift'),
        ),
      ),
    ),
  );
  // For record 1, Ben: the second prompt comes from a field and is his city. `\d` gives the usual
  // answer, and `\o` has the question asked once for all letters.
  const questions = questionsFor(session.document, list, 1);
  assert.deepEqual(
    questions?.map(({ prompt, usual, isAskedOnce }) => [prompt, usual, isAskedOnce]),
    [
      ['For whom?', 'tea', false],
      ['Rome', '', true],
    ],
  );
  // Answers are found by the code of their question. The first question gets none, so its usual
  // answer 'tea' is what the REF shows; the ASK itself writes nothing.
  const answers = new Map([[questions![1]!.code, 'by hand']]);
  session.run('', mergeInto(new MergeCursor(list, [1]), { answers: () => answers }));
  assert.deepEqual(texts(session), ['by hand tea']);
});

test('nobody is asked about letters that a rule leaves out, unless an answer decides it', () => {
  const asked = (...rule: string[]) => {
    const text = p(field('ASK Way "How?"'), ...rule, field('FILLIN "What?"'));
    const { document } = new WordEditorSession(parseDocx(wordFile(text)));
    // The number of questions for Ann and for Ben, or `undefined` for a letter that a rule leaves
    // out.
    return [0, 1].map(row => questionsFor(document, list, row)?.length);
  };
  assert.deepEqual(asked(field('SKIPIF ', field('MERGEFIELD City'), code(' = "Bonn"'))), [undefined, 2]);
  // Whether this letter is left out depends on the answer to 'Way', which isn't known yet. So both
  // questions are asked for both people.
  assert.deepEqual(asked(field('SKIPIF ', field('REF Way'), code(' = "x"'))), [2, 2]);
});

test('a document keeps who gets no letter, and reads what another program has kept of its list', () => {
  const session = new WordEditorSession(parseDocx(wordFile(p(t('a')))));
  // Has to run first: withPeople, withMergeKind and withAddressColumns do nothing in a document
  // that has no merge.
  session.run('', withMergeSettings({ kind: 'letters', source: '/lists/People.csv' }));
  session.run('', withPeople(['AAAB']));
  const again = parseDocx(session.document.package.toBytesView());
  const left = () => [...mergeSettings(again)!.leftOut];
  assert.deepEqual(left(), ['AAAB']);
  session.run('', withMergeKind('directory'));
  // The tags of those left out and the chosen columns are stored in the same element, so after
  // this the one tag must still be there.
  session.run('', withAddressColumns({ CITY: 'Born' }, list.fields));
  const { kind, columns, leftOut } = mergeSettings(parseDocx(session.document.package.toBytesView()))!;
  assert.deepEqual([kind, columns, leftOut.size], ['directory', { CITY: 'Born' }, 1]);
  session.run('', withPeople([]));
  // With nobody left out, the part with the tags is removed from the package, and not just
  // emptied.
  assert.ok(!session.document.package.partNames().some(name => /recipient/i.test(name)));
  const says = (name: string, val: string) => `<w:${name} w:val="${val}"/>`;
  const mapped = `<w:fieldMapData>${says('name', 'Ort der Geburt')}${says('mappedName', 'City')}</w:fieldMapData>`;
  const merge = `<w:mailMerge>${says('mainDocumentType', 'catalog') + says('query', 'SELECT * FROM x') + says('activeRecord', '3')}<w:odso>${says('table', 'Sheet2$') + mapped}</w:odso></w:mailMerge>`;
  const foreign = parseDocx(
    wordFile(p(t('a')), {
      'word/_rels/document.xml.rels': relationships({ rId1: ['settings', 'settings.xml'] }),
      'word/settings.xml': `<w:settings ${wordNamespaces}>${merge}</w:settings>`,
    }),
  );
  // The source is '' because no link to a list is stored. `isPreviewed` must not be there at all,
  // as this strict comparison tells a missing key from one that is `undefined`.
  assert.deepEqual(mergeSettings(foreign), {
    kind: 'directory',
    source: '',
    table: 'Sheet2$',
    query: 'SELECT * FROM x',
    shown: 3,
    columns: { CITY: 'Ort der Geburt' },
    leftOut: new Set(),
  });
  const mails = says('mainDocumentType', 'email') + says('mailSubject', 'Hello');
  const sent = new WordEditorSession(
    parseDocx(
      wordFile(p(t('a')), {
        'word/_rels/document.xml.rels': relationships({ rId1: ['settings', 'settings.xml'] }),
        'word/settings.xml': `<w:settings ${wordNamespaces}><w:mailMerge>${mails}</w:mailMerge></w:settings>`,
      }),
    ),
  );
  // To the merge, e-mails are letters, so giving the document another list must not turn it into
  // ordinary letters or lose the subject.
  sent.run('', withMergeSettings({ kind: 'letters', source: '/People.xlsx', table: 'Staff$' }));
  assert.equal(mergeSettings(sent.document.model)?.table, 'Staff$');
  const stored = new TextDecoder().decode(sent.document.package.bytes('word/settings.xml'));
  // Also checks the order of the elements: the kind that was kept, the type of the data, the
  // source, and then the subject.
  assert.match(stored, /"email"\/><w:dataType.*<w:dataSource .*<w:mailSubject w:val="Hello"\/>/);
});

test('a merged document says whether a record shows, and that it is labels or an envelope', () => {
  const letters = { kind: 'letters', source: '/a.csv' } as const;
  const named = new WordEditorSession(parseDocx(wordFile(p(t('a')))));
  // A list beside the document is noted by its name alone, and one in another folder by its full
  // address. The source reads back as the link has it, with %20 for the space. The second round
  // also replaces the link of the first.
  for (const [folder, address] of [
    ['/lists', 'My%20people.csv'],
    ['/letters', 'file:///lists/My%20people.csv'],
  ]) {
    const list = { kind: 'letters', source: '/lists/My people.csv' } as const;
    named.run('', withMergeSettings(list, `${folder}/Letter.docx`));
    assert.equal(mergeSettings(named.document.model)?.source, address);
  }
  // Runs the steps in the given order on a new, empty document, and reads the kind from the stored
  // settings.
  const typeOf = (...steps: readonly ((session: WordEditorSession) => unknown)[]) => {
    const session = new WordEditorSession(parseDocx(wordFile('<w:p/><w:sectPr/>')));
    for (const step of steps) step(session);
    const pkg = session.document.package;
    return /mainDocumentType w:val="(\w+)"/.exec(
      new TextDecoder().decode(pkg.bytes('word/settings.xml')),
    )?.[1];
  };
  const list = (session: WordEditorSession) => session.run('', withMergeSettings(letters));
  // Goes by way of the edit record, because noting the kind of sheet is joined to the inserting
  // there and isn't part of insertLabels.
  const labels = (session: WordEditorSession) =>
    runRecord(session, { op: 'insert_labels', sheet: 'letter6' });
  const envelope = (session: WordEditorSession) =>
    runRecord(session, { op: 'insert_envelope', to: 'Ann', from: '', size: 'dl' });
  // Both orders lead to the same kind by different ways. With the list first, the empty document
  // is told that it becomes labels or an envelope; with the sheet first, the kind is found from
  // the size of the page and, for labels, its margins.
  assert.deepEqual(
    [
      typeOf(list),
      typeOf(list, labels),
      typeOf(labels, list),
      typeOf(list, envelope),
      typeOf(envelope, list),
    ],
    ['formLetters', 'mailingLabels', 'mailingLabels', 'envelopes', 'envelopes'],
  );
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  const preview = () => {
    const { shown, isPreviewed } = mergeSettings(parseDocx(session.document.package.toBytesView()))!;
    return [shown, isPreviewed];
  };
  list(session);
  // Records are counted from 0 here and from 1 in the file, so 2 is stored as 3.
  session.run('', withPreview(2));
  assert.deepEqual(preview(), [3, true]);
  // Ends the preview but leaves the number of the record, so that it is still known which one
  // showed last.
  session.run('', withPreview(undefined));
  assert.deepEqual(preview(), [3, undefined]);
});

test('an address has the order of its country, and dates the language of their text', () => {
  const people = {
    name: 'People.csv',
    fields: ['City', 'State', 'ZIP', 'Country', 'Born'],
    rows: [
      ['Bonn', '', '53111', 'Deutschland', '1980-03-05'],
      ['Rome', 'NY', '13440', 'usa', ''],
    ],
  };
  // Puts the language on every run of the field. It works because the helpers write `<w:r>`
  // without attributes.
  const german = (runs: string) => runs.replaceAll('<w:r>', '<w:r><w:rPr><w:lang w:val="de-DE"/></w:rPr>');
  const session = new WordEditorSession(
    parseDocx(
      wordFile(
        p(field('ADDRESSBLOCK \\d')) +
          p(field('ADDRESSBLOCK \\l 1031')) +
          p(german(field('MERGEFIELD Born \\@ "d. MMMM"')), t('.')),
      ),
    ),
  );
  session.run('', mergeInto(new MergeCursor(people), { isList: true }));
  // With `\d` the order follows the country, which is understood as 'Deutschland' and as 'usa' in
  // small letters. The block with `\l` and no `\d` gives both people one order, with the postal
  // code first. The month is 'März' because the field's runs are German.
  assert.deepEqual(texts(session), [
    '53111 Bonn',
    '53111 Bonn',
    '5. März.',
    'Rome, NY 13440',
    '13440 Rome, NY',
    '.',
  ]);
});

test('a field’s picture is filled from what a list means, however it writes it', () => {
  // `values` goes beside `rows` and holds what a cell means, as a number or a date, with
  // `undefined` where just its text is known. Months of a Date count from 0, so this one is 1
  // March 2024.
  const people = {
    name: 'People.xlsx',
    fields: ['Owes', 'Since', 'Paid'],
    rows: [['1.234,5 Euro', '3/2024', '05.03.2026']],
    values: [[1234.5, new Date(2024, 2, 1), undefined]],
  };
  const fields = ['Owes \\# "0.00"', 'Since \\@ yyyy-MM-dd', 'Paid \\@ yyyy-MM-dd', 'Owes'];
  const german = (runs: string) => runs.replaceAll('<w:r>', '<w:r><w:rPr><w:lang w:val="de-DE"/></w:rPr>');
  const letter = fields.map(each => german(p(field(`MERGEFIELD ${each}`)))).join('');
  const session = new WordEditorSession(parseDocx(wordFile(letter)));
  session.run('', mergeInto(new MergeCursor(people), { isList: true }));
  // The first two results come from the values: '3/2024' alone names no day. The third has no
  // value, so its text is read in the order of the German runs, as 5 March. Without a picture, the
  // field shows the text of the list unchanged.
  assert.deepEqual(texts(session), ['1234.50', '2024-03-01', '2026-03-05', '1.234,5 Euro']);
});

test('a time in a text list is a time in the letter', () => {
  const written = (text: string) => {
    const people = { name: 'People.csv', fields: ['T'], rows: [[text]] };
    const letter = p(field('MERGEFIELD T \\@ "d MMM yyyy HH:mm"'));
    const session = new WordEditorSession(parseDocx(wordFile(letter)));
    session.run('', mergeInto(new MergeCursor(people), { isList: true }));
    return texts(session)[0];
  };
  // The third is read with the month first and its 2:05 PM becomes 14:05. A date without a time
  // counts as midnight. A text that can't be read as a whole stays as it is, instead of losing its
  // 'at two'.
  assert.deepEqual(
    ['2024-01-02 14:05', '2024-01-02T09:05:30', '1/2/2024 2:05 PM', '2024-01-02', '2024-01-02 at two'].map(
      written,
    ),
    ['2 Jan 2024 14:05', '2 Jan 2024 09:05', '2 Jan 2024 14:05', '2 Jan 2024 00:00', '2024-01-02 at two'],
  );
});

test('amounts are written in words where the text is English', () => {
  const people = {
    name: 'People.xlsx',
    fields: ['Pay', 'Days'],
    rows: [['€ 37,494.82', '30']],
    values: [[37494.82, undefined]],
  };
  const fields = [
    'Days \\* CardText',
    'Pay \\* DollarText \\* FirstCap',
    'Days \\* OrdText',
    'Pay \\* Upper',
  ];
  const written = (language: string) => {
    // Every run gets the language, since it decides whether there are words for a number.
    const look = `<w:r><w:rPr><w:lang w:val="${language}"/></w:rPr>`;
    const letter = fields.map(each => p(field(`MERGEFIELD ${each}`)).replaceAll('<w:r>', look)).join('');
    const session = new WordEditorSession(parseDocx(wordFile(letter)));
    session.run('', mergeInto(new MergeCursor(people), { isList: true }));
    return texts(session);
  };
  const amount = 'Thirty-seven thousand four hundred ninety-four and 82/100';
  assert.deepEqual(written('en-GB'), ['thirty', amount, 'thirtieth', '€ 37,494.82']);
  // In German text the number words are left out, and the list's own text stands there instead.
  // `Upper` changes nothing in either language, as the amount has no letters.
  assert.deepEqual(written('de-DE'), ['30', '€ 37,494.82', '30', '€ 37,494.82']);
});

test('a chosen text keeps its looks, its fields and its paragraphs', () => {
  const bold = '<w:r><w:rPr><w:b/></w:rPr><w:instrText>really</w:instrText></w:r>';
  const table = `<w:tbl><w:tr><w:tc>${p(code('in '), field('MERGEFIELD City'))}</w:tc></w:tr></w:tbl>`;
  // The field runs over four paragraphs and a table. Its first text begins in the first paragraph,
  // includes the table and ends behind `"it".`; the second goes from 'Thanks,' to 'bye.' in the
  // paragraph after. The `\"` are quotes in the text and don't end it.
  const letter =
    p(
      t('So: '),
      mark('begin'),
      code('IF '),
      field('MERGEFIELD Owes'),
      code(' > 0 "You '),
      bold,
      code(' owe'),
    ) +
    table +
    p(code('\\"it\\"." "Thanks,'), field('MERGEFIELD City')) +
    p(code('bye."'), mark('separate'), t('x')) +
    p(t('y'), mark('end'), t(' After'));
  const session = new WordEditorSession(parseDocx(wordFile(letter)));
  // Is the message of the check below, so a failure shows the body from before the preview.
  const stored = serialize(session.document.body);
  // A preview leaves a field that runs over several paragraphs alone: its 'x' still follows the
  // `separate` mark. The merge below does resolve it.
  session.run('', previewRecord(new MergeCursor(list)));
  assert.match(
    serialize(session.document.body),
    /"separate"\/><\/w:r><w:r><w:t xml:space="preserve">x/,
    stored,
  );
  session.run('', mergeInto(new MergeCursor(list, [0, 1]), { isList: true }));
  // Ann owes something and gets the first text with its table, Ben owes 0 and gets the second.
  // What stands before and behind the field joins the first and last paragraph of the chosen text.
  assert.deepEqual(texts(session), [
    'So: You really owe',
    'in Bonn',
    '"it". After',
    'So: Thanks,Rome',
    'bye. After',
  ]);
  assert.match(serialize(session.document.body), /<w:b\/><\/w:rPr><w:t>really/);
  assert.doesNotMatch(serialize(session.document.body), /fldChar|instrText|ended/);
});

test('styles give dates their language, and labels share no comment', () => {
  const style = (id: string, type: string, language: string) =>
    `<w:style w:type="${type}" w:styleId="${id}"><w:rPr><w:lang w:val="${language}"/></w:rPr></w:style>`;
  const styles = style('Fr', 'paragraph', 'fr-FR') + style('De', 'character', 'de-DE');
  const born = field('MERGEFIELD Born \\@ "d MMMM"');
  // The same field with a character style, whose language goes before that of the paragraph's
  // style.
  const styled = born.replaceAll('<w:r>', '<w:r><w:rPr><w:rStyle w:val="De"/></w:rPr>');
  const session = new WordEditorSession(
    parseDocx(
      wordFile(`<w:p><w:pPr><w:pStyle w:val="Fr"/></w:pPr>${born}${t(' ')}${styled}</w:p>`, {
        'word/_rels/document.xml.rels': relationships({ rId1: ['styles', 'styles.xml'] }),
        'word/styles.xml': `<w:styles ${wordNamespaces}>${styles}</w:styles>`,
      }),
    ),
  );
  session.run('', previewRecord(new MergeCursor(list)));
  assert.deepEqual(texts(session), ['5 mars 5 März']);
  const sheet = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  runRecord(sheet, { op: 'insert_labels', sheet: 'letter6', text: 'Ann' });
  runRecord(sheet, { op: 'add_comment', paragraph: 0, text: 'why' });
  // Repeats the first label, which now has a comment, on the others. The words are copied and the
  // comment is not, so one reference remains.
  runRecord(sheet, { op: 'update_labels', paragraph: 0 });
  assert.equal(walk(sheet.document.body, 'commentReference').length, 1);
});

test('a new rule shows the text for the first record, or what it is', () => {
  const city = 'IF { MERGEFIELD City } = "Bonn" "here" "there"';
  // SKIPIF chooses between no texts, so it shows its name, whichever record there is.
  for (const [code, record, shown] of [
    [city, 0, 'here'],
    [city, 1, 'there'],
    ['SKIPIF { MERGEFIELD City } = "Bonn"', 0, '«Skip Record If»'],
  ] as const) {
    const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
    session.run('', insertMergeRule(code, new MergeCursor(list, [record])));
    assert.deepEqual(texts(session), [shown]);
  }
});

test('tracked moves in letters are moves of each letter', () => {
  const by = (id: number) => `w:id="${id}" w:author="Ann"`;
  // The start and end of a range share an id, and the move inside takes the next one. The name
  // ties the place that a text left to the place it went to.
  const moved = (way: string, id: number, text: string) =>
    `<w:move${way}RangeStart ${by(id)} w:name="move1"/><w:move${way} ${by(id + 1)}><w:r>${text}</w:r></w:move${way}><w:move${way}RangeEnd w:id="${id}"/>`;
  const body = p(moved('From', 1, '<w:delText>a</w:delText>')) + p(moved('To', 3, '<w:t>a</w:t>'));
  const session = new WordEditorSession(parseDocx(wordFile(`${body}<w:sectPr/>`)));
  session.run('', mergeInto(new MergeCursor(list, [0, 1])));
  const { tree } = session.document;
  const idsOf = (name: string, key = 'id') => walk(tree, name).map(each => attribute(each, key));
  const ids = ['moveFrom', 'moveTo', 'moveFromRangeStart', 'moveToRangeStart'].flatMap(name => idsOf(name));
  // Four elements in each of two letters, so eight ids that all differ.
  assert.equal(new Set(ids).size, 8);
  // The ends must have followed their starts to the new ids. Likewise, each letter needs a name of
  // its own that is the same on both sides of its move.
  assert.deepEqual(idsOf('moveFromRangeEnd'), idsOf('moveFromRangeStart'));
  const names = idsOf('moveFromRangeStart', 'name');
  assert.equal(new Set(names).size, 2);
  assert.deepEqual(idsOf('moveToRangeStart', 'name'), names);
});

test('each letter counts its points, notes, captions and pages from the first one on; labels go on', () => {
  const point = (text: string, numPr = '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="2"/></w:numPr>') =>
    `<w:p><w:pPr>${numPr}</w:pPr>${text}</w:p>`;
  const refer = (kind: string) => `<w:r><w:${kind}Reference w:id="1"/></w:r>`;
  // The points get their numbers in three ways: directly from list 2, through the style H from
  // list 1, and directly from list 1 one level deeper. Both lists are built on the same abstract
  // one, so they count on together: 1., 2. and 2.1.
  const body =
    point(field('MERGEFIELD City')) +
    point(t('two'), '<w:pStyle w:val="H"/>') +
    point(t('three'), '<w:numPr><w:ilvl w:val="1"/><w:numId w:val="1"/></w:numPr>') +
    p(refer('footnote'), refer('endnote'), field('SEQ Figure'), field('SEQ Figure'), field('NUMPAGES'));
  const level = (at: number, text: string) =>
    `<w:lvl w:ilvl="${at}"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="${text}"/></w:lvl>`;
  const notes = (kind: string) =>
    `<w:${kind}s ${wordNamespaces}><w:${kind} w:id="1">${p(t('n'))}</w:${kind}></w:${kind}s>`;
  const parts = ['styles', 'numbering', 'footnotes', 'endnotes'];
  const merged = (letter: string) => {
    const file = wordFile(letter, {
      'word/_rels/document.xml.rels': relationships(
        Object.fromEntries(parts.map(kind => [kind, [kind, `${kind}.xml`]])),
      ),
      'word/styles.xml': `<w:styles ${wordNamespaces}><w:style w:type="paragraph" w:styleId="H"><w:name w:val="H"/><w:pPr><w:numPr><w:numId w:val="1"/></w:numPr><w:ind w:left="300"/></w:pPr></w:style></w:styles>`,
      'word/numbering.xml': `<w:numbering ${wordNamespaces}><w:abstractNum w:abstractNumId="0">${level(0, '%1.')}${level(1, '%1.%2')}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num><w:num w:numId="2"><w:abstractNumId w:val="0"/></w:num></w:numbering>`,
      'word/footnotes.xml': notes('footnote'),
      'word/endnotes.xml': notes('endnote'),
    });
    const session = new WordEditorSession(parseDocx(file));
    session.run('', mergeInto(new MergeCursor(list)));
    const model = parseDocx(session.document.package.toBytesView());
    // The first run of a point is its number. The indent beside it shows that the style's 300
    // twentieths, 15 points, outlast the new numbering.
    const points = model.blocks.flatMap(block =>
      block.kind === 'paragraph' && block.listItem
        ? [`${block.runs[0]!.text.trim()} ${block.style.left}`]
        : [],
    );
    const codes = walk(session.document.tree, 'instrText').map(each => textContent(each).trim());
    return { points, notes: model.notes.map(({ label }) => label), codes };
  };
  const letters = merged(`${body}<w:sectPr/>`);
  assert.deepEqual(letters.points, Array(3).fill(['1. 0', '2. 15', '2.1 0']).flat());
  assert.deepEqual(letters.notes.sort(), ['1', '1', '1', 'i', 'i', 'i']);
  // The codes of the last letter. Its first caption is set back to 1 and the second counts on from
  // there; the pages are those of its section, as the whole document now holds all letters.
  assert.deepEqual(letters.codes.slice(-3), ['SEQ Figure \\r 1', 'SEQ Figure', 'SECTIONPAGES']);
  const sheets = merged(`${p(field('NEXT'))}${body}<w:sectPr/>`);
  // With a NEXT in it the body is a sheet of labels. Point 3 is the first one of the second sheet,
  // and goes on with 3. after the 1., 2. and 2.1 of the first.
  assert.match(sheets.points[3]!, /^3\./);
});

test('columns that a list doesn’t have are named before letters are written', () => {
  const asked = field('IF ', field('MERGEFIELD Due'), code(' > 0 "x" "y"'));
  const { model } = new WordEditorSession(
    parseDocx(
      wordFile(p(field('MERGEFIELD "Last name"'), field('MERGEFIELD Town \\* Upper')) + p(asked, asked)),
    ),
  ).document;
  // 'Last name' is found despite its small n. Town is named without its switch, and Due once,
  // though it is used twice and inside other fields.
  assert.deepEqual(missingColumns(model, list), ['Town', 'Due']);
});
