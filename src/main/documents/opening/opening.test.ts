/*
 * Opens real files through the page's channel and checks what comes back. The usual path is
 * `open`: it writes bytes into the folder of one shared documents room, grants the path, asks as a
 * window would, and hands the answer to the test. What the answer doesn't show is then looked up
 * in the registry, in the page's events or in the file on disk. The room lives until all tests are
 * done, so documents stay registered from one test to the next, and opening a name again can meet
 * the document made before. Naming, error wording and memory limits are tested by direct calls,
 * without the page.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { OfficePackage } from '#core/package/office-package.ts';
import { wholeOf } from '#core/zip/pieced-file.ts';
import { Versions } from '#main/documents/versions/versions.ts';
import type { OpenAnswer } from '#shared/channels/documents/documents.ts';
import { IPC } from '#shared/channels.ts';
import { double, oldWorkbookFile, place, record } from '#test-support/documents/old-workbook.ts';
import { documentsRoom } from '#test-support/documents-room.ts';
import { eventually } from '#test-support/eventually.ts';
import { contentTypes, sheetFile, slideFile, wordFile } from '#test-support/office-file.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { damagedParts } from './damaged-parts.ts';
import { newDocument } from './new-document.ts';
import { openErrorMessage } from './open-error-message.ts';
import { checkWorkbookOpenMemory, followWorkbookMemory, xlsxOpenMemoryEstimate } from './workbook-memory.ts';

const { page, documents, folder, data, remove } = documentsRoom();
after(remove);

/**
 * `openGiven` records the grant and sends the page a request, but opens nothing itself. The `ask`
 * after it does the opening and brings the answer; without the grant first, the path would be one
 * that only the page had named.
 */
async function open(
  name: string,
  bytes: Uint8Array,
  more: { readonly repair?: boolean; readonly asText?: boolean } = {},
): Promise<OpenAnswer> {
  const path = join(folder, name);
  writeFileSync(path, bytes);
  await documents.openGiven([path], 1);
  return page.ask(IPC.openDocument, { path, ...more });
}

test('what doesn’t open says why and what to do next', async () => {
  // The media type is stored uncompressed because the check reads it straight from the bytes
  // behind the first entry's name.
  const openDocument = zipSync({
    mimetype: [strToU8('application/vnd.oasis.opendocument.text'), { level: 0 }],
  });
  const cases: [name: string, bytes: Uint8Array, error: RegExp][] = [
    ['deck.docx', slideFile(['']), /isn't a Word document but a PowerPoint presentation. Rename it to .pptx/],
    ['book.doc', sheetFile({ One: '' }), /isn't a Word document but an Excel workbook. Rename it to .xlsx/],
    ['parts.docx', zipSync({ 'word/document.xml': strToU8('<a/>') }), /damaged or incomplete/],
    ['open.docx', openDocument, /an OpenDocument file. Rename it to .odt/],
    [
      'old.xlsx',
      Uint8Array.of(0xd0, 0xcf, 0x11, 0xe0, 0xa1, 0xb1, 0x1a, 0xe1),
      /isn't an Excel 97-2003 workbook or it is damaged/,
    ],
    ['text.pptx', strToU8('hello'), /damaged or incomplete/],
    ['notes.txt', Uint8Array.of(72, 105, 0, 1, 2), /other data. Open it in the program/],
  ];
  for (const [name, bytes, error] of cases) {
    const answer = await open(name, bytes);
    // An answer without an error becomes the word 'opened', which none of the patterns match, so a
    // file that opens by mistake fails under its own name.
    assert.match('error' in answer ? answer.error : 'opened', error, name);
  }
  // This file was refused in the loop and is still on disk. Asking again must give an error again,
  // not a document left behind by the first attempt.
  const gone = await page.ask(IPC.openDocument, { path: join(folder, 'text.pptx') });
  assert.ok('error' in gone);
  // The same error is worded by its path: a Dropbox folder in it turns a plain timeout into advice
  // about online storage.
  const timeout = Object.assign(new Error('x'), { code: 'ETIMEDOUT' });
  assert.match(openErrorMessage(timeout, '/home/me/Dropbox/a.docx'), /stored online in Dropbox/);
  assert.match(openErrorMessage(timeout, '/home/me/a.docx'), /couldn't be read in time/);
  const lost = Object.assign(new Error(), { code: 'EHOSTDOWN', syscall: 'read' });
  assert.match(openErrorMessage(lost, '/mnt/a.docx'), /^a.docx couldn’t be read\. Check that its disk/);
});

test('a file without a byte, as file managers make for a new document, opens as an empty one', async () => {
  for (const kind of ['docx', 'xlsx', 'pptx']) {
    const answer = await open(`New.${kind}`, new Uint8Array());
    assert.ok('document' in answer, JSON.stringify(answer));
    const { docId, name, dirty, filePath } = answer.document;
    // Unlike a converted or repaired file, an empty one keeps its path and counts as unchanged, so
    // saving goes back into the same file.
    assert.deepEqual([name, dirty, filePath], [`New.${kind}`, false, join(folder, `New.${kind}`)]);
    assert.ok(documents.registry.get(docId)!.bytes.length > 0);
  }
});

test('a workbook opens wherever its package keeps it', async () => {
  // Moves the parts from `xl/` to `book/` and rewrites the references along with them:
  // "/xl/workbook.xml" becomes "/book/workbook.xml". The workbook can then be found by following
  // the package's relationships, not by its usual folder.
  const parts = Object.entries(unzipSync(sheetFile({ One: '<sheetData/>' }))).map(([name, bytes]) => [
    name.replace(/^xl\//, 'book/'),
    strToU8(strFromU8(bytes).replace(/(["/])xl\//g, '$1book/')),
  ]);
  const answer = await open('elsewhere.xlsx', zipSync(Object.fromEntries(parts)));
  assert.ok('document' in answer, JSON.stringify(answer));
  assert.equal(parseXlsx(answer.document.bytes as Uint8Array).sheets.length, 1);
});

test('what came along before or behind a file doesn’t keep it from being opened', async () => {
  const file = wordFile('<w:p><w:r><w:t>Hello</w:t></w:r></w:p>');
  // The end record of a zip is looked for in the last 65,557 bytes (22 + 65,535). With 100,000
  // zeros behind the file it lies outside that range, so the opening has to find the package's
  // true bounds, and the document's bytes must equal the file without its additions.
  const [before, behind] = [strToU8('\r\n'), new Uint8Array(100_000)];
  const answer = await open('downloaded.docx', Buffer.concat([before, file, behind]));
  assert.ok('document' in answer, JSON.stringify(answer));
  assert.deepEqual(answer.document.bytes, file);
  // One cut short isn't taken for the file that it holds.
  const cut = Buffer.concat([file.subarray(0, 200), file, behind]);
  assert.ok(!('document' in (await open('cut.docx', cut))));
});

test('a package under an older name opens once, as a new document with its very bytes', async () => {
  const bytes = sheetFile({ One: '<sheetData/>' });
  const [first, second] = [await open('Budget.xls', bytes), await open('Budget.xls', bytes)];
  assert.ok('document' in first && 'document' in second);
  const { document } = first;
  assert.deepEqual([document.name, document.filePath, document.dirty], ['Budget.xlsx', null, true]);
  assert.deepEqual(document.bytes, bytes);
  // The second request must find the untitled document made by the first, although that has no
  // file path of its own.
  assert.equal(second.document.docId, document.docId);
});

test('an old file opens for what it holds, and a template as a new document each time', async () => {
  const number = record(0x203, place(0, 0), double(4));
  const bytes = oldWorkbookFile({ sheets: { Budget: [number] } });
  const answers = [
    await open('Plan.xls', bytes),
    await open('Plan.xls', bytes),
    await open('Wrong.doc', bytes),
    await open('Wrong.xlsx', bytes),
    await open('Form.xlt', bytes),
    await open('Form.xlt', bytes),
  ];
  const made = answers.map(answer => ('document' in answer ? answer.document : undefined));
  assert.deepEqual(
    made.map(document => [document?.name, document?.kind, document?.filePath, document?.dirty]),
    [
      ['Plan.xlsx', 'xlsx', null, true],
      ['Plan.xlsx', 'xlsx', null, true],
      ['Wrong.xlsx', 'xlsx', null, true],
      ['Wrong.xlsx', 'xlsx', null, true],
      ['Form1.xlsx', 'xlsx', null, false],
      ['Form1.xlsx', 'xlsx', null, false],
    ],
  );
  // Six answers make five documents: both requests for Plan.xls share one, the two files named
  // Wrong have one each, and Form.xlt makes a new one each time. Its two documents have the same
  // name, so the id alone tells them apart.
  assert.equal(new Set(made.map(document => document?.docId)).size, 5);
  assert.deepEqual(new Uint8Array(readFileSync(join(folder, 'Plan.xls'))), bytes);
});

test('a web page with tables opens as a workbook, any other one as its text', async () => {
  const table = strToU8('<table><tr><td>4</table>');
  // The path is the same as before, but `asText` skips the search for tables, and the workbook
  // already made from the page doesn't take the place of its text.
  const answers = [
    await open('Rates.html', table),
    await open('Rates.html', table, { asText: true }),
    await open('Story.html', strToU8('<p>Once')),
  ];
  assert.deepEqual(
    answers.map(answer => ('document' in answer ? answer.document.name : answer)),
    ['Rates.xlsx', 'Rates.html', 'Story.html'],
  );
});

test('a damaged document is offered for repair', async () => {
  const files: Readonly<Record<string, Uint8Array>> = {
    xlsx: sheetFile({ One: '<sheetData/>' }),
    docx: wordFile('<w:p/>'),
    pptx: slideFile(['']),
  };
  for (const [kind, file] of Object.entries(files)) {
    // The last 60 bytes hold the zip's 22-byte end record and 38 bytes of the directory's last
    // entry. The parts themselves stay whole, which gives the repair something to work with.
    const cut = file.slice(0, -60);
    const refused = await open(`Sales.${kind}`, cut);
    assert.ok('error' in refused && refused.repairable);
    const repaired = await open(`Sales.${kind}`, cut, { repair: true });
    assert.ok('document' in repaired);
    const { name, dirty, docId } = repaired.document;
    assert.deepEqual([name, dirty], [`Sales (Repaired).${kind}`, true]);
    // The repaired copy has a new name and unsaved changes, but remembers the damaged file's
    // folder as the place to save.
    assert.equal(documents.registry.get(docId)?.saveFolder, folder);
  }
});

test('a template makes a new document of its kind', async () => {
  const types = contentTypes({ 'word/document.xml': 'wordprocessingml.template.main' });
  const answer = await open('Letter.dotx', wordFile('<w:p/>', { '[Content_Types].xml': types }));
  assert.ok('document' in answer);
  assert.deepEqual([answer.document.name, answer.document.filePath], ['Document1.docx', null]);
  const made = new TextDecoder().decode(
    new OfficePackage(answer.document.bytes!).bytes('[Content_Types].xml'),
  );
  // The main part's content type has to change along with the name, or the new .docx would still
  // declare itself a template.
  assert.match(made, /wordprocessingml\.document\.main\+xml/);
});

test('new documents get names that files can have', async () => {
  const nameOf = async (name: string) =>
    (await newDocument('docx', 4, () => new Uint8Array(), { name, bytes: wordFile('') })).name;
  // Dots and spaces alone leave no usable name, so the number passed in makes one.
  assert.equal(await nameOf('... '), 'Document4.docx');
  assert.equal(await nameOf('C:\\old\\Plan.v2.doc'), 'Plan.v2.docx');
  // 120 characters of the name are kept, and ".docx" adds 5.
  assert.equal((await nameOf('x'.repeat(200))).length, 125);
});

test('a workbook that doesn’t fit opens in stages or not at all', () => {
  const row = '<row r="1"><c r="A1"><v>1</v></c></row>'.repeat(60_000);
  const workbook = sheetFile({ One: `<sheetData>${row}</sheetData>` });
  const estimate = xlsxOpenMemoryEstimate(workbook, { xmlScale: 12, residentBytes: 1 << 20 });
  // Budgets are whole megabytes, so rounding up gives the smallest one that holds the estimate:
  // 10.2 would need 11, and 10 would be too little. The checks below try both sides of each limit.
  const wholeMb = Math.ceil(estimate.estimatedBytes / (1 << 20));
  const boundedMb = Math.ceil(estimate.bounded! / (1 << 20));
  // False means that the workbook opens whole, true that it opens in stages; too small a budget
  // throws. The budget set here outlasts the call, and the last check leaves an unlimited one.
  const fits = (budgetMb: number) => {
    followWorkbookMemory(() => ({ budgetMb, xmlScale: 12, residentCellsMb: 1 }));
    return checkWorkbookOpenMemory(workbook, 'Big.xlsx');
  };
  assert.equal(fits(wholeMb), false);
  assert.equal(fits(wholeMb - 1), true);
  assert.equal(fits(boundedMb), true);
  assert.throws(() => fits(boundedMb - 1), /Big.xlsx is too large to open/);
  assert.equal(fits(Number.POSITIVE_INFINITY), false);
});

test('a document whose text was damaged in the file opens, its window hears of it, and a save mends it', async () => {
  const sound = wordFile(`<w:p><w:r><w:t>${'All is well. '.repeat(50)}</w:t></w:r></w:p>`);
  // The first place where the part's name occurs is its local header, as the directory comes last;
  // `at` reaches from there into the compressed data. XOR with 4 flips one bit, with 21 three (16
  // + 4 + 1). The copy keeps `sound` intact for the other cases.
  const withWrongBits = (file: Uint8Array, part: string, wrong: number, at = 80) => {
    const damaged = file.slice();
    damaged[Buffer.from(damaged).indexOf(part) + at]! ^= wrong;
    return damaged;
  };
  const damaged = withWrongBits(sound, 'word/document.xml', 21, 190);
  // A single one is no loss.
  const mended = withWrongBits(sound, 'word/document.xml', 4);
  const mendedDeck = withWrongBits(slideFile(['<p:sp/>'.repeat(9)]), 'ppt/slides/slide1.xml', 4);
  const told = () => page.events(IPC.documentEvent).filter(({ event }) => event === 'damaged');
  const opened: string[] = [];
  // With an earlier version kept for this path, an empty file counts as one that lost its content;
  // `new.docx` is just as empty but has none, and must pass as new.
  await new Versions(join(data, 'versions')).keepContent(join(folder, 'emptied.docx'), sound);
  for (const [name, bytes] of Object.entries({
    'sound.docx': sound,
    'new.docx': new Uint8Array(),
    'mended.docx': mended,
    'mended.pptx': mendedDeck,
    'damaged.docx': damaged,
    'emptied.docx': new Uint8Array(),
  })) {
    const answer = await open(name, bytes);
    assert.ok('document' in answer, name);
    const { docId, revision } = answer.document;
    opened.push(docId);
    page.tell(IPC.modelReady, { docId, revision });
  }
  const ids = () => told().map(event => ('docId' in event ? event.docId : ''));
  // The events arrive after the answers and in no set order, hence the waiting and sorting. The
  // two damaged files must stay last in the list above, because `slice(-2)` picks them by
  // position.
  await eventually(() => ids().sort(), opened.slice(-2).sort());

  const read = documents.registry.all().find(({ name }) => name === 'mended.docx')!;
  // Compares the unpacked parts, since the zip around them may differ.
  assert.deepEqual(unzipSync(wholeOf(read.bytes)), unzipSync(sound));

  // The page sends back the damaged bytes themselves, so a sound file on disk shows that the save
  // did the mending.
  const saved = await page.ask(IPC.saveBytes, { docId: opened.at(-2)!, editGeneration: 1, bytes: damaged });
  assert.ok('document' in saved);
  assert.deepEqual(await damagedParts(new Uint8Array(readFileSync(join(folder, 'damaged.docx')))), []);
});
