/*
 * Checks that the addresses by which documents name linked files can be read, written and read
 * again without losing the file. Stored addresses first go through the reader and are resolved
 * against a document's path. Then paths are turned into addresses and back, with and without cells
 * behind them. The last test covers the other notation, a whole path with a "." folder as its
 * mark, both alone and inside a field's code. Everything works on strings, so none of the named
 * files has to exist.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { itemAddress, linkedFileAddress, linkedFilePath, readLinkedFile } from './linked-file.ts';
import { codeFromElsewhere, markedPath, readMarkedPath } from './path-beside.ts';

test('every form in which documents name a file leads to it', () => {
  // An undefined path means that the reader returns no link at all, as for a web page, a folder or
  // an empty address. In "100%.xlsx" the percent sign starts no valid escape, so the name is kept
  // as it stands.
  const cases: [target: string, path: string | undefined, item?: string][] = [
    ['C:\\Data\\Sales.xlsx!Sheet1!R1C1:R4C3', 'C:\\Data\\Sales.xlsx', 'Sheet1!R1C1:R4C3'],
    ['data.xlsx!Sheet1!R1C1:R4C3', '/docs/data.xlsx', 'Sheet1!R1C1:R4C3'],
    ['file:///C:/Data/Sales%20Q1.xlsx', 'C:/Data/Sales Q1.xlsx'],
    ['file:///home/ann/Book.xlsx', '/home/ann/Book.xlsx'],
    ['file://localhost/Users/me/Book.xlsx', '/Users/me/Book.xlsx'],
    ['file://nas/share/Book.xlsx', '//nas/share/Book.xlsx'],
    ['file:///\\\\nas\\share\\Book.xlsx', '\\\\nas\\share\\Book.xlsx'],
    ['\\\\nas\\share\\Book.xlsx', '\\\\nas\\share\\Book.xlsx'],
    ['Book%201.xlsx', '/docs/Book 1.xlsx'],
    ['../plans/100%.xlsx', '/plans/100%.xlsx'],
    ['https://example.com/Book.xlsx', undefined],
    ['reports/', undefined],
    ['', undefined],
  ];
  for (const [target, path, item] of cases) {
    const link = readLinkedFile(target);
    assert.equal(link && linkedFilePath(link, '/docs/letter.docx'), path, target);
    assert.equal(link?.item, item, target);
  }
});

test('a relative name goes by the document’s folder and its signs', () => {
  const beside = (target: string, document: string | null) =>
    linkedFilePath(readLinkedFile(target)!, document);
  // The first ".." leaves "Decks"; the other two change nothing, since the drive is never removed.
  // The document's path has only backslashes, so the result is joined with them.
  assert.equal(beside('..\\..\\..\\Book.xlsx', 'C:\\Decks\\deck.pptx'), 'C:\\Book.xlsx');
  assert.equal(beside('Data/Book.xlsx', '/Users/me/deck.pptx'), '/Users/me/Data/Book.xlsx');
  assert.equal(beside('Book.xlsx', null), undefined);
});

test('a written address leads back to the same file', () => {
  const document = '/docs/a b/letter.docx';
  // Signs with a meaning in addresses must survive the round trip: "parts/100% #1!.xlsx" is
  // written as "parts/100%25%20%231%21.xlsx". An unescaped "!" after a workbook's extension would
  // start an item.
  for (const path of [
    '/docs/a b/data.xlsx',
    '/docs/a b/parts/100% #1!.xlsx',
    '/elsewhere/Über uns?.xlsx',
    'C:/Data/Q1.xlsx',
    '//nas/share/Book.xlsx',
  ]) {
    const link = readLinkedFile(linkedFileAddress(path, document));
    assert.equal(link && linkedFilePath(link, document), path);
  }
  assert.equal(linkedFileAddress('/docs/a b/data.xlsx', document), 'data.xlsx');
  const cells = 'Sheet1!R1C1:R3C2';
  // The colon in the cells calls for "./" only where no slash comes before it, so
  // "parts/data.xlsx" goes without. Reading drops the "." again.
  for (const [path, address] of [
    ['/docs/a b/data.xlsx', `./data.xlsx!${cells}`],
    ['/docs/a b/parts/data.xlsx', `parts/data.xlsx!${cells}`],
    ['/elsewhere/data.xlsx', `file:///elsewhere/data.xlsx!${cells}`],
  ] as const) {
    const written = itemAddress(linkedFileAddress(path, document), cells);
    assert.equal(written, address);
    const link = readLinkedFile(written)!;
    assert.deepEqual([linkedFilePath(link, document), link.item], [path, cells]);
  }
});

test('a whole path tells what of it lies beside the document, until that leaves', () => {
  const cases: [path: string, document: string | null, written: string][] = [
    ['/q1/data.xlsx', '/q1/letter.docx', '/q1/./data.xlsx'],
    ['/q1/parts/data.xlsx', '/q1/letter.docx', '/q1/./parts/data.xlsx'],
    ['C:\\q1\\data.xlsx', 'C:\\q1\\letter.docx', 'C:\\q1\\.\\data.xlsx'],
    ['/q1/data.xlsx', '/q2/letter.docx', '/q1/data.xlsx'],
    ['/q1/data.xlsx', null, '/q1/data.xlsx'],
  ];
  for (const [path, document, written] of cases) {
    assert.equal(markedPath(path, document), written);
    // Reading has to give back the plain path in every case, also where no mark was written.
    assert.equal(readMarkedPath(written).path, path);
  }
  assert.equal(readMarkedPath('/q1/./parts/data.xlsx').beside, 'parts/data.xlsx');
  const code = (file: string) => ` LINK Excel.Sheet.12 "${file}" "One!R1C1" \\a `;
  assert.equal(codeFromElsewhere(code('/q1/./data.xlsx'), '/q1/letter.docx'), code('/q1/data.xlsx'));
  // Backslashes are doubled within the field's quotation marks. The folder comes from the
  // document's path and not from the code, so "q1" turns into "q2" here.
  assert.equal(
    codeFromElsewhere(code('C:\\\\q1\\\\.\\\\a.xlsx'), 'C:\\q2\\b.docx'),
    code('C:\\\\q2\\\\a.xlsx'),
  );
  // Without a mark the code stays as it is, even though the workbook lies in the document's
  // folder.
  assert.equal(codeFromElsewhere(code('/q1/data.xlsx'), '/q1/letter.docx'), code('/q1/data.xlsx'));
});
