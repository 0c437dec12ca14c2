/*
 * Checks citations and bibliographies from the stored source to the text that a reader sees. Some
 * tests open a small document in memory, run commands on a session and compare the texts of its
 * paragraphs; others hand a source and a style straight to `sourceEntry` or `citationText`. A
 * change of style or source shows only once `updateCitations` has rewritten the citations and
 * `updateContents` the lists, so these run before the texts are read. The sources below are
 * shared, and tests vary them by spreading copies. Loops over the keys of `citationStyles` take in
 * new styles by themselves.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { copiedDocument } from '#docx/edit/clipboard/copied-document.ts';
import { pasteDocument } from '#docx/edit/clipboard/paste-document.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { insertBibliography } from '#docx/edit/references/contents/contents-block.ts';
import {
  areBibliographiesAsWritten,
  insertTable,
  updateContents,
} from '#docx/edit/references/contents/update-contents.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { citationStyle } from './citation-languages.ts';
import { type CitationStyleName, citationStyles } from './citation-styles.ts';
import { citationAt, insertCitation, retagCitations, setCitation, updateCitations } from './citations.ts';
import { citedTags, citingStories } from './cited-sources.ts';
import { citationText, sourceEntry } from './format-source.ts';
import { type BibliographySource, emptySource } from './source.ts';
import {
  documentSources,
  putSource,
  setCitationStyle,
  sourcesIn,
  withNewSource,
  withSource,
} from './source-list.ts';

/**
 * The title has an `&`, which XML must escape, and asterisks, which mean italics in a pattern:
 * both have to come out as they went in. Two authors, one with two given names, show the joining
 * word and the initials `A. M.`
 */
const book = {
  ...emptySource,
  tag: 'Roe08',
  title: 'Trees & *Stars*',
  author: 'Roe, Ann Mary; Poe, Ed',
  year: '2008',
  city: 'Bonn',
  publisher: 'Oak',
  country: 'DE',
};
/**
 * `corporate` keeps the name in one piece: `City of Bonn` must not be split into given and family
 * names or cut to initials.
 */
const article = {
  ...emptySource,
  tag: 'Art',
  type: 'JournalArticle',
  title: 'Rivers',
  author: 'City of Bonn',
  corporate: true,
  journal: 'Water',
  volume: '3',
  issue: '2',
  pages: '4-9',
  year: '2010',
};
/**
 * Types as the sources carry them, not `SourceShape`s: `Film` and `Misc` have no shape of that
 * name and must still find a pattern.
 */
const sourceTypes = ['Book', 'BookSection', 'JournalArticle', 'Patent', 'Film', 'InternetSite', 'Misc'];
const asked = { pages: '', prefix: '', suffix: '', omitAuthor: false, omitYear: false, omitTitle: false };

/**
 * Takes the session, not a document, so that each call reads what the last command left.
 */
const texts = ({ document }: WordEditorSession) => document.paragraphs.map(({ text }) => text);

test('sources are kept with the document, cited, and listed in its style', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p><w:r><w:t>As </w:t></w:r></w:p>')));
  session.run('', putSource(book));
  session.run('', putSource(article));
  session.select(caretAt(0, 3));
  session.run('', insertCitation({ ...asked, tags: ['Art'] }));
  // The caret is behind the first citation by now, so this one follows it with a space between.
  // The page goes to the first tag alone: `[2, p. 7], [1]`.
  session.run('', insertCitation({ ...asked, tags: ['Roe08', 'Art'], pages: '7' }));
  const { text } = session.document.paragraphs[0]!;
  // The last character of the paragraph belongs to the second citation, so both of its tags are
  // expected, in the order given.
  assert.deepEqual(citationAt(session.document, { paragraph: 0, offset: text.length - 1 })?.tags, [
    'Roe08',
    'Art',
  ]);
  // At the very start, so the entries come before the citing paragraph in each list of `wanted`.
  session.select(caretAt(0, 0));
  session.run('', insertTable('BIBLIOGRAPHY'));
  // APA and MLA sort by author, City before Roe. IEEE counts as cited, and `Art` comes first in
  // the text, so it is 1 and `Roe08` is 2.
  const wanted: Readonly<Partial<Record<CitationStyleName, readonly string[]>>> = {
    APA: [
      'City of Bonn. (2010). Rivers. Water, 3(2), 4-9.',
      'Roe, A. M., & Poe, E. (2008). Trees & *Stars*. Bonn: Oak.',
      'As (City of Bonn, 2010) (Roe & Poe, 2008, p. 7; City of Bonn, 2010)',
    ],
    IEEE: [
      '[1]\tCity of Bonn, "Rivers," Water, vol. 3, no. 2, pp. 4-9, 2010.',
      '[2]\tA. M. Roe and E. Poe, Trees & *Stars*, Bonn: Oak, 2008.',
      'As [1] [2, p. 7], [1]',
    ],
    MLA: [
      'City of Bonn. "Rivers." Water 3.2 (2010): 4-9. Print.',
      'Roe, Ann Mary and Ed Poe. Trees & *Stars*. Bonn: Oak, 2008. Print.',
      'As (City of Bonn) (Roe and Poe 7; City of Bonn)',
    ],
  };
  // The order counts: MLA comes last and stays set, and the checks after the loop expect it.
  for (const [style, lines] of Object.entries(wanted)) {
    session.run('', setCitationStyle(style as CitationStyleName));
    session.run('', updateCitations);
    session.run(
      '',
      updateContents(() => ''),
    );
    assert.deepEqual(texts(session).filter(Boolean), lines, style);
  }
  // The second argument is the tag of the source to replace. Its citations still say `Roe08` until
  // they are retagged, so the two commands go together. The space in the new tag must survive in a
  // field code, where spaces part the arguments.
  session.run('', putSource({ ...book, tag: 'Trees 2' }, 'Roe08'));
  session.run('', retagCitations('Roe08', 'Trees 2'));
  session.run('', updateCitations);
  assert.match(texts(session).join(), /\(Roe and Poe 7; City of Bonn\)/);
  assert.deepEqual(citedTags(session.document).toSorted(), ['Art', 'Trees 2']);
  session.run('', putSource(book, 'Trees 2'));
  session.run('', retagCitations('Trees 2', 'Roe08'));
  // Reads the saved bytes anew, so the sources and the style must be in the package itself. Having
  // been replaced twice, the book is still first and equal to the original.
  const again = parseDocx(session.document.package.toBytesView());
  assert.deepEqual(documentSources(again.package), { style: 'MLA', sources: [book, article] });
  // No style leaves signs of its patterns behind.
  for (const style of Object.keys(citationStyles) as CitationStyleName[]) {
    session.run('', setCitationStyle(style));
    session.run('', updateCitations);
    session.run(
      '',
      updateContents(() => ''),
    );
    // Looks for braces, carets, backslashes, doubled full stops and `undefined`. The asterisk
    // can't be among them, because the title of the book has some of its own.
    assert.doesNotMatch(texts(session).join('\n'), /[{}^\\]|\.\.|undefined/, style);
  }
});

test('numbers count sources over the text and its notes, and each source has its own pages', () => {
  // In the code, `\p` gives the pages of the source before it and `\m` adds another source. The
  // shown `old` must be gone after the update.
  const cite = (code: string) =>
    `<w:fldSimple w:instr='CITATION ${code}'><w:r><w:t>old</w:t></w:r></w:fldSimple>`;
  // The reference stands in the paragraph before the body's own citation, so the source in the
  // note is cited first and gets number 1.
  const refer = '<w:r><w:footnoteReference w:id="2"/></w:r>';
  const note = `<w:footnote w:id="2"><w:p>${cite('Art')}</w:p></w:footnote>`;
  const session = new WordEditorSession(
    parseDocx(
      wordFile(`<w:p>${refer}</w:p><w:p>${cite('Roe08 \\p 5 \\m Art \\p 7-9')}</w:p>`, {
        'word/_rels/document.xml.rels': relationships({ rId1: ['footnotes', 'footnotes.xml'] }),
        'word/footnotes.xml': `<w:footnotes ${wordNamespaces}>${note}</w:footnotes>`,
      }),
    ),
  );
  for (const source of [book, article]) session.run('', putSource(source));
  session.run('', setCitationStyle('IEEE'));
  const stories = citingStories(session.document.model);
  assert.deepEqual(
    stories.map(({ address }) => address),
    ['body', 'footnote/2'],
  );
  // The stories are updated in one run, since the numbers in each depend on what the other cites.
  session.runInStories(
    '',
    stories.map(story => ({ story, command: updateCitations })),
  );
  // `Roe08` is 2 although the body cites nothing before it: `Art` in the note was earlier. Page 5
  // takes `p.` and 7-9 takes `pp.`, each with its own source.
  assert.equal(texts(session)[1], '[2, p. 5], [1, pp. 7-9]');
  session.openStory(stories[1]!);
  assert.deepEqual(texts(session), ['[1]']);
});

test('whoever has cited something goes on behind it', () => {
  // Two spaces, with the caret put between them, so the citation has one on either side already
  // and needs no other.
  const session = new WordEditorSession(parseDocx(wordFile('<w:p><w:r><w:t>As  says</w:t></w:r></w:p>')));
  session.run('', putSource(book));
  session.select(caretAt(0, 3));
  session.run('', insertCitation({ ...asked, tags: ['Roe08'] }));
  session.run('', updateCitations);
  // The update changes the length of the citation, and the caret must still end up behind it.
  // Typed inside the field, ` now` would be lost at the next update.
  session.run('', replaceSelection(' now'));
  assert.deepEqual(texts(session), ['As (Roe & Poe, 2008) now says']);
  // Directly behind `As`, where no space is before the caret: the command has to add one.
  session.select(caretAt(0, 2));
  session.run('', insertCitation({ ...asked, tags: ['Roe08'] }));
  session.run('', updateCitations);
  assert.deepEqual(texts(session), ['As (Roe & Poe, 2008) (Roe & Poe, 2008) now says']);
});

test('a bibliography stands below its title, and is written anew in its place', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p><w:r><w:t>a</w:t></w:r></w:p>')));
  session.run('', putSource(book));
  session.run('', insertBibliography('BIBLIOGRAPHY'));
  // Twice, as the second update must replace what the first wrote and not add a second list.
  for (let times = 0; times < 2; times++)
    session.run(
      '',
      updateContents(() => ''),
    );
  assert.deepEqual(texts(session), [
    'Bibliography',
    'Roe, A. M., & Poe, E. (2008). Trees & *Stars*. Bonn: Oak.',
    '',
    'a',
  ]);
  assert.ok(areBibliographiesAsWritten(session.document));
  // One letter typed over an entry is enough for the list to count as changed by hand.
  session.select(caretAt(1, 3));
  session.run('', replaceSelection('x'));
  assert.ok(!areBibliographiesAsWritten(session.document));
});

test('a bibliography stands where the caret is: between what was before and what was behind', () => {
  // Paragraphs are joined with `|`, so `||` shows an empty one. Offset 1 splits `one` into `o` and
  // `ne`, while either end of a paragraph leaves no empty piece before the title. Nothing is
  // updated here, so no entries appear.
  const cases: readonly [paragraph: number, offset: number, gives: string][] = [
    [0, 0, 'Bibliography||one|two'],
    [0, 1, 'o|Bibliography||ne|two'],
    [0, 3, 'one|Bibliography||two'],
    [1, 3, 'one|two|Bibliography||'],
  ];
  for (const [paragraph, offset, gives] of cases) {
    const line = (text: string) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
    const session = new WordEditorSession(parseDocx(wordFile(line('one') + line('two'))));
    session.select(caretAt(paragraph, offset));
    session.run('', insertBibliography('BIBLIOGRAPHY'));
    assert.equal(texts(session).join('|'), gives);
  }
});

test('a list of sources in a file takes one more, and another edition of one', () => {
  // The inner call starts from no list at all and has to make one.
  const list = withSource(withSource(undefined, book), article);
  // The tag is the same, so the edition of 2009 takes the place of the old one: two sources, not
  // three.
  assert.deepEqual(
    sourcesIn(withSource(list, { ...book, year: '2009' })).map(({ year }) => year),
    ['2009', '2010'],
  );
  assert.deepEqual(sourcesIn('<a/>'), []);
  // `withNewSource` leaves the list alone when it already has the same source, but adds one that
  // differs, even though the tag is taken.
  const other = { ...book, title: 'Another one' };
  assert.deepEqual(
    sourcesIn(withNewSource(withNewSource(list, book), other)).map(({ title }) => title),
    [book.title, article.title, other.title],
  );
});

test('copied citations take their sources along, and a name that another book has changes', () => {
  const open = (text: string) =>
    new WordEditorSession(parseDocx(wordFile(`<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`)));
  const from = open('a');
  from.run('', putSource(book));
  from.select(caretAt(0, 1));
  from.run('', insertCitation({ ...asked, tags: ['Roe08'] }));
  const { length } = from.document.paragraphs[0]!.text;
  const copied = copiedDocument(from.document, {
    anchor: { paragraph: 0, offset: 0 },
    focus: { paragraph: 0, offset: length },
  });
  const to = open('b');
  to.run('', putSource({ ...article, tag: 'Roe08' }));
  // The first paste finds `Roe08` taken by Rivers and brings the book in as `Roe081`; the second
  // must find it there and not add it once more.
  for (let times = 0; times < 2; times++) to.run('', pasteDocument(new OfficePackage(copied)));
  const { sources } = documentSources(to.document.package);
  assert.deepEqual(
    sources.map(({ tag, title }) => [tag, title]),
    [
      ['Roe08', 'Rivers'],
      ['Roe081', book.title],
    ],
  );
  to.run('', updateCitations);
  // Both pasted citations must follow the book to its new tag; with the old one they would cite
  // Rivers.
  assert.equal(texts(to)[0], 'a (Roe & Poe, 2008)a (Roe & Poe, 2008)b');
});

test('what a source lacks leaves no signs behind, and what it has is in its entry', () => {
  const entry = (style: CitationStyleName, changed: Partial<BibliographySource>) =>
    sourceEntry({ ...emptySource, title: 'Saw', year: '1999', ...changed }, citationStyles[style], 1)
      .map(({ text }) => text)
      .join('');
  const two = { author: 'Smith, John A.; Jones, Mary' };
  // Without an author the title moves ahead of the year, and its full stop stays in italics, as
  // the pattern has it between the asterisks.
  const [lead] = sourceEntry({ ...emptySource, title: 'Saw', year: '1999' }, citationStyles.APA, 1);
  assert.deepEqual(lead, { text: 'Saw.', italic: true });
  const report = { ...emptySource, title: 'Saw', edition: '2nd', publisher: 'Oak' };
  const parts = sourceEntry(report, citationStyles.APA, 1);
  assert.deepEqual(
    parts.map(({ text, italic }) => [text, italic === true]),
    [
      ['Saw (2nd ed.).', true],
      [' (n.d.). Oak.', false],
    ],
  );
  // Tries each style with each type, with and without an author. The signs are those that a
  // dropped piece could leave, such as `,,` or `- :`. `1999.*1999` catches a year told twice,
  // which could happen in ISO690Date, whose pattern for books names it in two places.
  for (const style of Object.keys(citationStyles) as CitationStyleName[])
    for (const type of sourceTypes)
      for (const author of ['', 'Smith'])
        assert.doesNotMatch(
          entry(style, { type, author }),
          /[.:],|,,|- :|-\s*\.|::|[,.] [,.]|,$|\.\[|1999.*1999/,
          `${style}, ${type}`,
        );
  assert.match(entry('Chicago', two), /^Smith, John A\., and Mary Jones\. /);
  assert.match(entry('APA', { city: 'Osaka' }), /Osaka\.$/);
  // One day in four forms, by the `dates` of the style: `yearFirst` for APA, none for MLA,
  // `monthFirst` for Turabian and `numbers` for GB7714, which also pads it to `2021-05-03`.
  const day = { type: 'InternetSite', year: '2021', month: '5', day: '3' };
  assert.match(entry('APA', day), /2021, May 3/);
  assert.match(entry('MLA', day), /3 May 2021/);
  assert.match(entry('Turabian', day), /May 3, 2021/);
  assert.match(
    entry('GB7714', { ...day, accessed: '2021-06-07' }),
    /^Saw\[OL\]\. 2021\. 2021-05-03\. \[2021-06-07\]/,
  );
  assert.match(entry('Harvard', { ...day, url: 'x', accessed: '2021-06-07' }), /\[Accessed 7 June 2021\]/);
  // No pattern names an ISBN or DOI, so these must come behind the finished entry.
  const patent = { type: 'Patent', number: '123', country: 'US', isbn: '9-8', doi: '10.1/x' };
  assert.match(entry('APA', patent), /US Patent No\. 123\. ISBN 9-8\. doi:10\.1\/x$/);
  // Hides the `asked` of the whole file within this test. Each pair is a source and the texts that
  // its entry must have in all styles.
  const asked: readonly (readonly [Partial<BibliographySource>, readonly string[]])[] = [
    [patent, ['123', 'US']],
    [{ type: 'Film', medium: 'DVD' }, ['DVD']],
    [{ type: 'Art', medium: 'Oil', city: 'Delft' }, ['Oil', 'Delft']],
    [{ type: 'Interview', month: '5', day: '3' }, ['3']],
  ];
  for (const style of Object.keys(citationStyles) as CitationStyleName[])
    for (const [source, texts] of asked) {
      const written = entry(style, { author: 'Roe, Jane', ...source });
      for (const text of ['Roe', 'Saw', '1999', ...texts])
        assert.ok(written.includes(text), `${style}: ${written}`);
      // `Print`, `Book` and `[M]` come from the patterns for books, so none may appear for these
      // types.
      assert.doesNotMatch(written, /Print|Book|\[M\]/);
    }
});

test('editors lead where a book has no author, and volume, day and a single page are told', () => {
  const entry = (name: CitationStyleName, changed: Partial<BibliographySource>, language = 'en-US') =>
    sourceEntry({ ...emptySource, title: 'Saw', year: '2019', ...changed }, citationStyle(name, language), 1)
      .map(({ text }) => text)
      .join('');
  // Two editors give `(Eds.)` or `eds.`; the single one below gives the German `(Hrsg.)`. They
  // take the place of the authors, so initials and joining word follow the style as well.
  const edited = { editor: 'Poe, Edgar; Roe, Ann', volume: '2', edition: '3rd' };
  assert.equal(entry('APA', edited), 'Poe, E., & Roe, A. (Eds.). (2019). Saw (3rd ed.) (Vol. 2).');
  assert.equal(entry('MLA', edited), 'Poe, Edgar and Ann Roe, eds. Saw. 3rd. Vol. 2. 2019. Print.');
  assert.match(entry('Harvard', { editor: 'Poe, Edgar' }, 'de-DE'), /^Poe, E\. \(Hrsg\.\), 2019\. Saw/);
  const news = { type: 'ArticleInAPeriodical', author: 'Roe, Ann', periodicalTitle: 'Post', pages: '4' };
  const day = { ...news, month: '3', day: '5' };
  assert.match(entry('APA', day), /^Roe, A\. \(2019, March 5\)\. Saw\. Post/);
  // Chicago has the year behind the author already, so the day in the entry comes without it:
  // `March 5`, not `March 5, 2019`.
  assert.match(entry('Chicago', day), /^Roe, Ann\. 2019\. "Saw\." Post, March 5: 4/);
  assert.match(entry('MLA', day), /Post \(5 March 2019\): 4/);
  for (const style of Object.keys(citationStyles) as CitationStyleName[]) {
    // One page must not get the `pp.` that some patterns have before `{pages}`.
    assert.doesNotMatch(entry(style, news), /pp\. 4/);
    assert.match(entry(style, day), /March|-03-/, style);
    assert.match(entry(style, edited), /Poe.*[Vv]ol\. 2|[Vv]ol\. 2.*Poe/, style);
  }
});

test('a site without a page stands under its own name, and what has no title leaves no empty quotes', () => {
  // The name of the site would fit both `{title}` and `{container}`. The lookaheads below make
  // sure that it is told once.
  const site = { ...emptySource, type: 'InternetSite', internetSiteTitle: 'Ant Web', url: 'x' };
  const article = {
    ...emptySource,
    type: 'JournalArticle',
    author: 'Roe, Ann',
    journal: 'Ants',
    year: '2019',
  };
  for (const [name, style] of Object.entries(citationStyles)) {
    const written = (source: BibliographySource) =>
      sourceEntry(source, style, 1)
        .map(({ text }) => text)
        .join('');
    assert.match(written({ ...site, author: 'Roe, Ann' }), /Roe.*Ant Web(?!.*Ant Web)/, name);
    assert.match(written(site), /Ant Web(?!.*Ant Web)/, name);
    assert.doesNotMatch(written(site), /- -/, name);
    assert.match(written(article), /Roe.*Ants/, name);
    assert.doesNotMatch(written(article), /"[.,]?"|[.,] [.,]/, name);
  }
  assert.equal(
    citationText({ ...asked, tags: [''] }, [site], citationStyles.APA, () => 1),
    '(Ant Web, n.d.)',
  );
});

test('a German text cites in German, and a citation keeps the language that it has', () => {
  const german = (name: CitationStyleName, changed: Partial<BibliographySource>) =>
    sourceEntry({ ...book, title: 'Saw', ...changed }, citationStyle(name, 'de-DE'), 1)
      .map(({ text }) => text)
      .join('');
  // Traced through the German table, `Available at:` becomes `Verfügbar unter:`, `Accessed
  // {accessed}` becomes `Zugriff am {accessed}`, and the missing year is `o. J.`
  const page = { type: 'InternetSite', year: '', url: 'x', accessed: '2021-03-07' };
  assert.match(
    german('Harvard', page),
    /, o\. J\. Saw\. \[Online\] Verfügbar.*\[Zugriff am 7\. März 2021\]\.$/,
  );
  // In `"{title}."` the quotes become German ones and the full stop moves behind them.
  assert.match(german('MLA', { type: 'JournalArticle' }), /Mary und Ed Poe\. „Saw“\./);
  // The language is given only in the defaults of the styles, so the citation has to find it
  // there.
  const styles = `<w:styles ${wordNamespaces}><w:docDefaults><w:rPrDefault><w:rPr><w:lang w:val="de-DE"/></w:rPr></w:rPrDefault></w:docDefaults></w:styles>`;
  const session = new WordEditorSession(
    parseDocx(
      wordFile('<w:p/>', {
        'word/_rels/document.xml.rels': relationships({ rId1: ['styles', 'styles.xml'] }),
        'word/styles.xml': styles,
      }),
    ),
  );
  session.run('', putSource(book));
  session.run('', insertCitation({ ...asked, tags: ['Roe08'], pages: '7' }));
  session.run('', updateCitations);
  const place = { paragraph: 0, offset: 3 };
  const cited = citationAt(session.document, place)!;
  assert.deepEqual([texts(session)[0], cited.language], ['(Roe & Poe, 2008, S. 7)', '1031']);
  session.select(caretAt(0, 3));
  // The language of the citation wins over that of the text, so `S. 7` becomes `p. 7`. The volume
  // isn't shown, but must be kept in the field.
  session.run('', setCitation({ ...cited, language: '1033', volume: '2' }));
  session.run('', updateCitations);
  assert.deepEqual(
    [texts(session)[0], citationAt(session.document, place)?.volume],
    ['(Roe & Poe, 2008, p. 7)', '2'],
  );
});

test('works of one author and year are told apart by their titles', () => {
  const [one, other] = [book, { ...book, tag: 'B', title: 'Bees' }];
  // The last argument holds all sources to compare with: only there does the second work by Roe
  // and Poe from 2008 turn up. IEEE needs no title, as its number tells them apart.
  const cited = (style: CitationStyleName, omitTitle = false) =>
    citationText({ ...asked, tags: ['B'], omitTitle }, [other], citationStyles[style], () => 2, [one, other]);
  assert.equal(cited('APA'), '(Roe & Poe, Bees, 2008)');
  assert.equal(cited('APA', true), '(Roe & Poe, 2008)');
  assert.equal(cited('IEEE'), '[2]');
  assert.equal(cited('GB7714', true), '(Roe, Poe, 2008)');
});
