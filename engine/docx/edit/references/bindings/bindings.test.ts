/*
 * Checks that content controls bound to XML in the package show the stored value, and that typing
 * in one writes the value back and updates the others bound to it. Most tests build a small file
 * in memory, open it in an editor session, edit it through commands or records, and then compare
 * paragraph text with the stored data, either in the session's package or in the saved one. Steps
 * within a test build on each other, so the offsets in a selection count on the text that earlier
 * edits left. The last test calls the display function directly.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { readDocumentProperties } from '#core/document-properties/package-properties.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { copiedDocument } from '#docx/edit/clipboard/copied-document.ts';
import { pasteDocument } from '#docx/edit/clipboard/paste-document.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { packageForSave } from '#docx/edit/save/package-for-save.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { typeText } from '#docx/edit/typing/type-text.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { bindingDisplay } from './binding-display.ts';

const store = '{0A1B2C3D-0000-0000-0000-000000000001}';
/**
 * The control names the store in lower case while the store's own properties have it in upper
 * case, so the two must be matched without regard to case.
 */
const bound = (path: string, kind: string, content: string) =>
  `<w:sdt><w:sdtPr><w:dataBinding w:prefixMappings="xmlns:n='urn:x'" w:xpath="/n:data[1]/n:${path}[1]" w:storeItemID="${store.toLowerCase()}"/>${kind}</w:sdtPr><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
const r = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;

test('bound controls show their data, and take typed text back to it', () => {
  const list = '<w:dropDownList><w:listItem w:displayText="Large" w:value="L"/></w:dropDownList>';
  const date = '<w:date w:fullDate="2001-01-01T00:00:00Z"><w:dateFormat w:val="M/d/yyyy"/></w:date>';
  // This control wraps a whole table cell, where the others wrap runs or a paragraph.
  const cell = bound('name', '<w:text/>', `<w:tc><w:tcPr/><w:p>${r('old')}</w:p></w:tc>`);
  const body = `<w:tbl><w:tr>${cell}</w:tr></w:tbl><w:p>${r('size ')}${bound('size', list, r('?'))}${bound('none', '<w:text/>', r('kept'))}</w:p>${bound('year', date, `<w:p>${r('1/1/2001')}</w:p>`)}`;
  const read = parseDocx(
    wordFile(body, {
      'customXml/item1.xml':
        '<data xmlns="urn:x"><name>Ann &amp; Bob</name><size>L</size><year>2001</year></data>',
      'customXml/itemProps1.xml': `<p xmlns:ds="urn:ds" ds:itemID="${store}"/>`,
      'customXml/_rels/item1.xml.rels': relationships({ rId1: ['customXmlProps', 'itemProps1.xml'] }),
    }),
  );
  const session = new WordEditorSession(read);
  // The name and the list item come from the store, with "L" shown as "Large". The other two keep
  // their content: one path leads to no element, and "2001" is not a full date that could be
  // formatted.
  assert.deepEqual(
    session.document.paragraphs.map(({ text }) => text),
    ['Ann & Bob', 'size Largekept', '1/1/2001'],
  );
  session.select({ anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 0, offset: 3 } });
  session.run('Typing', replaceSelection('<Eve>'));
  // After the first edit the text is "<Eve> & Bob": five characters and three more put "Bob" at 8
  // to 11.
  const bob = { anchor: { paragraph: 0, offset: 8 }, focus: { paragraph: 0, offset: 11 } };
  session.run('Typing', replaceSelection('Tom'), { on: bob, track: { author: 'Ann', date: '' } });
  const { package: edited, part } = session.document.model;
  const saved = packageForSave(edited, part, read.package);
  const data = new TextDecoder().decode(saved.bytes('customXml/item1.xml'));
  // The tracked deletion of "Bob" is gone from the stored value, though the paragraph still holds
  // it. The size stays "L" because the control's "Large" already stands for that value.
  assert.match(data, /<name>&lt;Eve&gt; &amp; Tom<\/name><size>L<\/size><year>2001</);
  // On opening, the stored "<Eve> & Tom" does not replace the content, so both the deleted and the
  // inserted text are still there.
  assert.equal(
    new WordEditorSession(parseDocx(saved.toBytesView())).document.paragraphs[0]!.text,
    '<Eve> & BobTom',
  );
});

test('all controls of one value show what was typed last, in the text and in headers', () => {
  const core = (title: string) =>
    `<cp:coreProperties xmlns:cp="http://schemas.openxmlformats.org/package/2006/metadata/core-properties" xmlns:dc="http://purl.org/dc/elements/1.1/"><dc:title>${title}</dc:title></cp:coreProperties>`;
  // The prefixes a and b differ from dc and cp in the part itself, so the path can be followed
  // only by namespace.
  const title = `<w:sdt><w:sdtPr><w:dataBinding w:prefixMappings="xmlns:a='http://purl.org/dc/elements/1.1/' xmlns:b='http://schemas.openxmlformats.org/package/2006/metadata/core-properties'" w:xpath="/b:coreProperties[1]/a:title[1]" w:storeItemID="{6C3C8BC8-F283-45AE-878A-BAB7291924A1}"/><w:text/></w:sdtPr><w:sdtContent>${r('Old')}</w:sdtContent></w:sdt>`;
  // The header has the title twice, as a bound control and as a field, and both must follow each
  // edit.
  const header = `<w:hdr ${wordNamespaces}><w:p>${title}</w:p><w:p><w:fldSimple w:instr=" TITLE ">${r('Old')}</w:fldSimple></w:p></w:hdr>`;
  const file = wordFile(
    `<w:p>${title}${r(', ')}${title}</w:p><w:sectPr><w:headerReference w:type="default" r:id="rId1"/></w:sectPr>`,
    {
      '_rels/.rels': relationships({
        rId1: ['officeDocument', 'word/document.xml'],
        rId2: ['core-properties', 'docProps/core.xml'],
      }),
      'docProps/core.xml': core('Old'),
      'word/_rels/document.xml.rels': relationships({ rId1: ['header', 'header1.xml'] }),
      'word/header1.xml': header,
    },
  );
  const session = new WordEditorSession(parseDocx(file));
  // Reads the session's document anew at each call. It takes the last body paragraph because the
  // cover page puts others before it.
  const shown = () => {
    const { model, paragraphs } = session.document;
    const { paragraphs: above } = model.sections![0]!.headers.default!;
    const [said, field] = above.map(({ runs }) => runs.map(({ text }) => text).join(''));
    assert.equal(field, said);
    return [said, paragraphs.at(-1)!.text, readDocumentProperties(model.package).core.title];
  };
  // The second control, letter by letter: the first one grows before the caret.
  session.select({ anchor: { paragraph: 0, offset: 5 }, focus: { paragraph: 0, offset: 8 } });
  // "M" replaces "Old" in both controls, which leaves "M, M" with the caret at 4. After "a" the
  // text is "Ma, Ma" and the caret belongs at 6, not 5, as the first control has grown too.
  for (const letter of 'Maria') session.run('Typing', typeText(letter));
  assert.deepEqual(shown(), ['Maria', 'Maria, Maria', 'Maria']);
  session.run('Typing', typeText('Tom'), {
    on: { anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 0, offset: 5 } },
  });
  assert.deepEqual(shown(), ['Tom', 'Tom, Tom', 'Tom']);
  const other = new WordEditorSession(parseDocx(wordFile(`<w:p>${title.replace('Old', 'Other')}.</w:p>`)));
  const all = { anchor: caretAt(0, 0).anchor, focus: { paragraph: 0, offset: 5 } };
  // The copy takes in the control with its binding, not just the word "Other".
  const pasted = pasteDocument(new OfficePackage(copiedDocument(other.document, all)));
  session.run('Paste', pasted, { on: caretAt(0, 4) });
  // The pasted control shows the title of the document it lands in, so "Other" becomes "Tom" and
  // the title itself stays.
  assert.deepEqual(shown(), ['Tom', 'Tom,Tom Tom', 'Tom']);
  session.undo();
  runRecord(session, { op: 'set_cover_page', design: 'plain' });
  assert.equal(session.document.paragraphs[0]!.text, 'Tom');
  runRecord(session, { op: 'set_properties', core: { title: 'Eve' } });
  // The first value is the cover page's paragraph, which is bound to the title as well.
  assert.deepEqual([session.document.paragraphs[0]!.text, ...shown()], ['Eve', 'Eve', 'Eve, Eve', 'Eve']);
  // Two steps back: the properties first, then the cover page.
  session.undo();
  session.undo();
  assert.deepEqual(shown(), ['Tom', 'Tom, Tom', 'Tom']);
});

test('a property that nobody has given takes what is typed into its control', () => {
  const extended = 'http://schemas.openxmlformats.org/officeDocument/2006/extended-properties';
  // The properties part has no such element, so the controls start with their own "Oak".
  const company = `<w:sdt><w:sdtPr><w:dataBinding w:prefixMappings="xmlns:a='${extended}'" w:xpath="/a:Properties[1]/a:Company[1]" w:storeItemID="{6668398D-A668-4E3E-A5EB-62B293D839F1}"/><w:text/></w:sdtPr><w:sdtContent>${r('Oak')}</w:sdtContent></w:sdt>`;
  const file = wordFile(`<w:p>${company}${r(', ')}${company}</w:p>`, {
    '_rels/.rels': relationships({
      rId1: ['officeDocument', 'word/document.xml'],
      rId2: ['extended-properties', 'docProps/app.xml'],
    }),
    'docProps/app.xml': `<Properties xmlns="${extended}"><Pages>1</Pages><AppVersion>12.0000</AppVersion></Properties>`,
  });
  const session = new WordEditorSession(parseDocx(file));
  assert.equal(session.document.paragraphs[0]!.text, 'Oak, Oak');
  session.select({ anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 0, offset: 3 } });
  session.run('Typing', typeText('Elm'));
  assert.equal(session.document.paragraphs[0]!.text, 'Elm, Elm');
  // Typing has to create the missing element, not just fill one that exists.
  assert.equal(readDocumentProperties(session.document.package).summary.company, 'Elm');
});

test('only what holds nothing but text is shown and written, by its namespace and its name', () => {
  // The first a is in another namespace, b mixes an element with text, and c is empty.
  const data = `<data xmlns="urn:x" q='old'><a xmlns="urn:other">other</a><a>own</a><b><c/>kept</b></data>`;
  const paths = ['a[1]', 'b[1]', '@q', 'missing', 'b[1]/c[1]', 'a[last()]'];
  const control = (path: string) =>
    `<w:sdt><w:sdtPr><w:dataBinding w:prefixMappings="xmlns:n='urn:x'" w:xpath="/n:data[1]/${path.replace(/^(?=\w)/, 'n:').replace('/c', '/n:c')}" w:storeItemID="${store}"/><w:text/></w:sdtPr><w:sdtContent><w:p>${r('??')}</w:p></w:sdtContent></w:sdt>`;
  const read = parseDocx(
    wordFile(paths.map(control).join(''), {
      'customXml/item1.xml': data,
      'customXml/itemProps1.xml': `<p xmlns:ds="urn:ds" ds:itemID="${store}"/>`,
      'customXml/_rels/item1.xml.rels': relationships({ rId1: ['customXmlProps', 'itemProps1.xml'] }),
    }),
  );
  const session = new WordEditorSession(read);
  const texts = session.document.paragraphs.map(({ text }) => text);
  // "own" is a[1] because the index counts only elements of the right namespace. The element c can
  // be a target, but its empty value leaves the control's content in place. The paths to b, to the
  // missing element and with last() give no target at all.
  assert.deepEqual(texts, ['own', '??', 'old', '??', '??', '??']);
  // Types into all six controls, including those without a target, whose text must not reach the
  // store.
  for (const paragraph of texts.keys()) {
    session.select(caretAt(paragraph, 1));
    session.run('Typing', replaceSelection("'"));
  }
  const { package: edited, part } = session.document.model;
  const saved = new TextDecoder().decode(
    packageForSave(edited, part, read.package).bytes('customXml/item1.xml'),
  );
  // The attribute is in single quotation marks, so an apostrophe in it must be escaped, while
  // element text can hold it as it is. The empty c opens to take the control's whole text, "?'?".
  const written = data
    .replace("q='old'", "q='o&apos;ld'")
    .replace('own', "o'wn")
    .replace('<c/>', "<c>?'?</c>");
  // Compares the whole part, so whatever was not a target must be the same to the character.
  assert.equal(saved, written);
});

test('each kind of control has its own way to show a value', () => {
  const box = { kind: 'checkbox', glyphs: ['x', 'o'] } as const;
  const date = { kind: 'date', dateFormat: 'd MMMM yyyy HH:mm', locale: 'en-US' } as const;
  const shown = [
    bindingDisplay(box, ' TRUE '),
    bindingDisplay(box, 'yes'),
    bindingDisplay(date, '2024-03-05T07:08'),
    bindingDisplay(date, '05/03/2024'),
    bindingDisplay({ kind: 'text' }, ''),
  ];
  // A checkbox value is trimmed and read in any case, and "yes" does not count as checked. Missing
  // seconds count as zero. A date that doesn't start with its year, or an empty value, gives
  // nothing, so that the control keeps its content.
  assert.deepEqual(shown, ['x', 'o', '5 March 2024 07:08', undefined, undefined]);
});
