/*
 * Checks how documents find, read and readdress the files they link to. Most tests write files
 * into one shared folder, queue the buttons that dialogs will get, and compare the answers to a
 * page's questions. Three others hand bytes straight to `filedDocument` or `movedDocument` and
 * read the changed parts back. Files, open documents and given consent last from test to test, so
 * the order of the tests matters and dialogs are counted from an earlier number.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { linkedFileAddress } from '#core/linked-files/linked-file.ts';
import { filedDocument, movedDocument } from '#core/linked-files/moved-document.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { IPC } from '#shared/channels.ts';
import { documentsRoom } from '#test-support/documents-room.ts';
import { waitFor } from '#test-support/eventually.ts';
import { relationships, sheetFile, wordFile } from '#test-support/office-file.ts';

const here = documentsRoom();
after(() => here.remove());
const { page, folder } = here;
/**
 * A name may lead into a subfolder, which has to exist already. An existing file is overwritten.
 */
const file = (name: string, bytes: Uint8Array | string) => {
  const path = join(folder, name);
  writeFileSync(path, bytes);
  return path;
};
const opened = async (path: string) => {
  await here.documents.openGiven([path], 1);
  const answer = await page.ask(IPC.openDocument, { path });
  assert.ok('document' in answer);
  return answer.document.docId;
};
/**
 * The value in A1 makes workbooks differ in their bytes, so a test can tell which content came
 * back.
 */
const workbook = (value: number) =>
  sheetFile({ One: `<sheetData><row r="1"><c r="A1"><v>${value}</v></c></row></sheetData>` });
/**
 * Most questions below come from this document, so relative addresses count from the room's
 * folder.
 */
const docId = await opened(file('report.xlsx', workbook(0)));
const read = (target: string) => page.ask(IPC.readLinkedFile, { docId, target });

test('what an address names is known without asking anybody, and without reaching another machine', async () => {
  file('data.xlsx', workbook(1));
  // Keys are the targets, values the expected states; both lists come out in the same order. The
  // sheet and cell after the file name don't keep `data.xlsx` from being found, and the document's
  // own file counts as open.
  const states = {
    'data.xlsx!One!R1C1': 'there',
    'gone.xlsx': 'missing',
    'file://nas/share/data.xlsx': 'unchecked',
    'C:\\data.xlsx': 'nowhere',
    'https://example.org/data.xlsx': 'nowhere',
    [`file://${folder}/report.xlsx`]: 'open',
  };
  const targets = Object.keys(states);
  assert.deepEqual(await page.ask(IPC.linkedFileStates, { docId, targets }), Object.values(states));
  // Holds for the whole room so far, since no earlier test has queued or caused a question.
  assert.deepEqual(here.dialogs.asked, []);
});

test('pictures that letters name are read once the person agrees to all of them together', async () => {
  for (const name of ['Ann.png', 'Ben.png', 'list.csv']) file(name, 'x');
  // Answers keep the places of the targets: a name given twice is answered twice, while a missing
  // file, one that is no picture and a web address each give null.
  const targets = ['Ann.png', 'gone.png', 'Ben.png', 'Ann.png', 'list.csv', 'https://example.org/a.png'];
  const names = async () =>
    (await page.ask(IPC.namedPictures, { docId, targets })).map(each => each?.name ?? null);
  const before = here.dialogs.asked.length;
  here.dialogs.buttons.push('Cancel');
  assert.deepEqual(await names(), [null, null, null, null, null, null]);
  here.dialogs.buttons.push('Open');
  const all = ['Ann.png', null, 'Ben.png', 'Ann.png', null, null];
  assert.deepEqual([await names(), await names()], [all, all]);
  // Three calls, two questions: the refusal isn't remembered, so the second call asks again, but
  // the third relies on the consent given to the second.
  assert.equal(here.dialogs.asked.length, before + 2);
});

test('a file is read once the person agrees; whatever can’t be read is named', async () => {
  file('agreed.xlsx', workbook(1));
  here.dialogs.buttons.push('Cancel');
  // Refusing gives null, not an error, so a page can tell a choice from a failure.
  assert.equal(await read('agreed.xlsx'), null);
  here.dialogs.buttons.push('Open');
  const content = await read('agreed.xlsx');
  assert.ok(content && 'bytes' in content);
  assert.deepEqual([content.address, content.bytes], ['agreed.xlsx', workbook(1)]);

  // Counted after the consent above, so that a question about any of the three targets below would
  // show.
  const asked = here.dialogs.asked.length;
  // Gives null or false where there is no error; as text neither matches the patterns, so an
  // unexpected success fails the test.
  const refused = async (target: string) => {
    const answer = await read(target);
    return answer && 'error' in answer && answer.error;
  };
  assert.match(String(await refused('gone.xlsx')), /gone\.xlsx isn’t there/);
  assert.match(String(await refused('C:\\far.xlsx')), /“far\.xlsx” names no file/);
  // A folder counts as missing even though its name looks like a workbook's.
  mkdirSync(join(folder, 'folder.xlsx'));
  assert.match(String(await refused('folder.xlsx')), /isn’t there/);
  assert.equal(here.dialogs.asked.length, asked, 'nobody is asked about what isn’t there');
  // These files exist, so consent is asked for first and each needs its own button; what is wrong
  // shows once the content is looked at.
  for (const [name, bytes, words] of [
    ['locked.xlsx', new Uint8Array([0xd0, 0xcf, 0x11, 0xe0]), /password/],
    ['broken.xlsx', 'PK and nothing else', /“broken\.xlsx” is damaged/],
    ['notes.txt', 'text', /no Excel workbook/],
  ] as const) {
    file(name, bytes);
    here.dialogs.buttons.push('Open');
    assert.match(String(await refused(name)), words);
  }
});

test('the first save of a document names the workbooks beside it so that both can be copied together', () => {
  const links = 'word/_rels/document.xml.rels';
  const code = (path: string) =>
    `<w:p><w:r><w:instrText>LINK Excel.Sheet.12 "${path}" "A!R1C1"</w:instrText></w:r></w:p>`;
  // One workbook lies beside the letter in `/home/ann`, the other a folder above it.
  const written = ['/home/ann/data.xlsx', '/home/data.xlsx'];
  const targets = written.map(
    (path, at) => [`rId${at}`, ['oleObject', `file://${path}!A!R1C1`, true]] as const,
  );
  const file = wordFile(written.map(code).join(''), { [links]: relationships(Object.fromEntries(targets)) });
  const filed = new OfficePackage(filedDocument(file, '/home/ann/letter.docx'));
  const found = (part: string, pattern: RegExp) =>
    [...new TextDecoder().decode(filed.bytes(part)).matchAll(pattern)].map(each => each[1]);
  // The neighbour's target becomes relative, so it still fits when both files are copied
  // elsewhere. The other keeps its full address.
  assert.deepEqual(found(links, /Target="([^"]*)"/g), ['data.xlsx!A!R1C1', 'file:///home/data.xlsx!A!R1C1']);
  // Field codes keep the full path; `/./` marks where the part relative to the letter's folder
  // begins.
  assert.deepEqual(found('word/document.xml', /Sheet.12 "([^"]*)"/g), [
    '/home/ann/./data.xlsx',
    '/home/data.xlsx',
  ]);
});

test('saved into another folder, the links of a document lead to the same files', () => {
  const links = 'word/_rels/document.xml.rels';
  // Moves a document from `/home/ann` to `/home/ann/sent` and gives back its link targets as
  // stored there.
  const movedLinks = (targets: readonly string[], extra = {}) => {
    const stored = targets.map((target, at) => [`rId${at}`, ['hyperlink', target, true]] as const);
    const file = wordFile('<w:p/>', { [links]: relationships(Object.fromEntries(stored)), ...extra });
    const saved = new OfficePackage(
      movedDocument(file, '/home/ann/letter.docx', '/home/ann/sent/letter.docx'),
    );
    return [...new TextDecoder().decode(saved.bytes(links)).matchAll(/Target="([^"]*)"/g)].map(
      each => each[1],
    );
  };
  // Stored targets and what they become. `plan.docx` now lies outside the document's folder and
  // gets a full address; `sent/list%201.xlsx` lies beside it and loses `sent/`, keeping its escape
  // and its fragment. Web and mail addresses stay, even the one without a scheme that looks like a
  // relative path.
  const cases = {
    'plan.docx': 'file:///home/ann/plan.docx',
    'sent/list%201.xlsx#Sheet1!A1': 'list%201.xlsx#Sheet1!A1',
    'www.example.com/plan.docx': 'www.example.com/plan.docx',
    'https://example.com/': 'https://example.com/',
    'mailto:ann@example.com': 'mailto:ann@example.com',
  };
  assert.deepEqual(movedLinks(Object.keys(cases)), Object.values(cases));
  // With a base of its own, a relative target doesn't depend on where the document lies, so the
  // move must leave it alone.
  const based = { 'docProps/app.xml': '<Properties><HyperlinkBase>/shared/</HyperlinkBase></Properties>' };
  assert.deepEqual(movedLinks(['plan.docx'], based), ['plan.docx'], 'they count from a folder of their own');
});

test('a workbook saved into another folder notes that one', () => {
  const noted = (folder: string) =>
    `<workbook xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006"><mc:AlternateContent><mc:Choice Requires="x15"><x15ac:absPath url="${folder}" xmlns:x15ac="http://schemas.microsoft.com/office/spreadsheetml/2010/11/ac"/></mc:Choice></mc:AlternateContent><sheets/></workbook>`;
  // The noted folder is a Windows path that has nothing to do with the old place given to the
  // move; it is replaced all the same.
  const book = sheetFile({}, { 'xl/workbook.xml': noted('C:\\Users\\Ann\\') });
  const moved = new OfficePackage(movedDocument(book, '/home/ann/a.xlsx', '/home/ann/R&D/a.xlsx'));
  // The new folder ends in a slash, and its `&` is escaped for XML. The rest of the part has to
  // stay exactly as it was.
  assert.equal(new TextDecoder().decode(moved.bytes('xl/workbook.xml')), noted('/home/ann/R&amp;D/'));
});

test('saved into another folder, a document goes on taking its content from the same files', async () => {
  const rels = 'xl/externalLinks/_rels/externalLink1.xml.rels';
  const links = relationships({ rId1: ['externalLinkPath', 'data.xlsx', true] });
  const bytes = sheetFile({ One: '<sheetData/>' }, { [rels]: links });
  const moved = await opened(file('moved.xlsx', bytes));
  mkdirSync(join(folder, 'away'));
  const [home, away] = [join(folder, 'moved.xlsx'), join(folder, 'away', 'moved.xlsx')];
  // Saves the same bytes each time and returns the link target found in the file. Without `saveAs`
  // the path must be where the document already lies, as no dialog is answered.
  const savedAddress = async (path: string, saveAs: boolean) => {
    if (saveAs) here.dialogs.saved.push(path);
    // The editor still has the address with which it opened the document.
    await page.ask(IPC.saveBytes, { docId: moved, editGeneration: 1, bytes, saveAs });
    const saved = new OfficePackage(readFileSync(path));
    return /Target="([^"]*)"/.exec(new TextDecoder().decode(saved.bytes(rels)))?.[1];
  };
  const whole = linkedFileAddress(join(folder, 'data.xlsx'), null);
  assert.equal(await savedAddress(away, true), whole);
  // A plain save after the move must still count `data.xlsx` from the first folder; counted from
  // `away` it would name a file that isn't there.
  assert.equal(await savedAddress(away, false), whole);
  const asked = { docId: moved, targets: ['data.xlsx'] };
  // The first test wrote this file into the room's folder.
  assert.deepEqual(await page.ask(IPC.linkedFileStates, asked), ['there']);
  assert.deepEqual(await page.ask(IPC.savedAddresses, asked), [whole], 'the pane names its folder');
  // Lies beside the document's new place. A typed name is looked for there, but the answer is
  // relative to the folder where the document was opened, which the editor still counts from.
  file('away/near.xlsx', workbook(5));
  here.dialogs.buttons.push('Open');
  const near = await page.ask(IPC.readLinkedFile, { docId: moved, target: 'near.xlsx', isTyped: true });
  assert.equal(
    near && 'address' in near && near.address,
    'away/near.xlsx',
    'seen from where the editor began',
  );
  // Back in the first folder, the workbook is a neighbour again and the short address returns.
  assert.equal(await savedAddress(home, true), 'data.xlsx');
});

test('an open workbook counts with what isn’t saved yet', async () => {
  const source = await opened(file('open.xlsx', workbook(1)));
  // Nothing is unsaved yet, so the bytes equal those on disk.
  assert.deepEqual((await read('open.xlsx')) as object, {
    address: 'open.xlsx',
    name: 'open.xlsx',
    bytes: workbook(1),
  });
  await page.ask(IPC.edited, { docId: source, editGeneration: 1, unsaved: true });
  const letter = { docId, target: 'open.xlsx' };
  here.dialogs.buttons.push('Open');
  // Both questions start before the loop runs. Each causes a request for a copy, and they are
  // answered in the same order, so `at` pairs a request with its reading.
  for (const [at, reading] of [read('open.xlsx'), page.ask(IPC.readMailMergeSource, letter)].entries()) {
    await waitFor(() => page.events(IPC.copyAsked).length > at, 'the window is asked for a copy');
    const { requestId } = page.events(IPC.copyAsked)[at]!;
    // The copy differs from the file, which still holds 1, so the result shows that unsaved
    // content was used.
    page.tell(IPC.copyGiven, { requestId, copy: { docId: source, bytes: workbook(2) } as never });
    const content = await reading;
    assert.ok(content && 'bytes' in content);
    assert.deepEqual(content.bytes, workbook(2));
  }
});

test('a typed name means the open workbook, wherever it lies', async () => {
  mkdirSync(join(folder, 'far'), { recursive: true });
  const path = file('far/Sales.xlsx', workbook(7));
  await opened(path);
  // Gives the address of what was read, or undefined after a refusal or an error.
  const typed = async (target: string) => {
    const content = await page.ask(IPC.readLinkedFile, { docId, target, isTyped: true });
    return content && 'address' in content ? content.address : undefined;
  };
  // Nothing of that name lies beside the document yet, so the open workbook in `far` is found, in
  // spite of the different case.
  assert.equal(await typed('sales.xlsx'), 'far/Sales.xlsx');
  // Now two open workbooks share the name, one of them in the document's own folder.
  await opened(file('Sales.xlsx', workbook(8)));
  assert.equal(await typed('Sales.xlsx'), 'Sales.xlsx', 'the one beside the document comes first');
});
