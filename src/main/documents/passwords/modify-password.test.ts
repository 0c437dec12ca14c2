/*
 * Checks the password to modify at two levels. Verifiers are first written into and read from
 * package bytes directly, for all three kinds; then documents on disk are opened, changed and
 * saved through the page's requests, as the running program would do it. The hashes for
 * presentations are computed here with Node's own SHA-512, so a mistake in the code under test
 * can't confirm itself. The tests share one room and its folder, so each writes under its own file
 * names, and the folder goes when all have run.
 */
import assert from 'node:assert/strict';
import { createHash } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { IPC } from '#shared/channels.ts';
import { documentsRoom } from '#test-support/documents-room.ts';
import { sheetFile, slideFile, withPart, wordFile } from '#test-support/office-file.ts';
import {
  isModifyPassword,
  modifyVerifier,
  newModifyVerifier,
  withModifyVerifier,
} from './modify-password.ts';

const room = documentsRoom();
after(() => room.remove());
const { page, documents, folder } = room;

const files = { docx: wordFile('<w:p/>'), xlsx: sheetFile({ One: '' }), pptx: slideFile(['']) } as const;

for (const [kind, plain] of Object.entries(files) as ['docx' | 'xlsx' | 'pptx', Uint8Array][]) {
  test(`a ${kind} file keeps a password to modify, and gives it up again`, async () => {
    const locked = withModifyVerifier(plain, kind, await newModifyVerifier(kind, 'pässword'));
    const stored = modifyVerifier(locked, kind)!;
    assert.ok(await isModifyPassword(stored, kind, 'pässword'));
    // The two passwords differ in one letter, ä against a, so a hash that dropped accents would
    // fail here.
    assert.ok(!(await isModifyPassword(stored, kind, 'password')));
    // With its attributes gone the element has nothing left to say and is removed as well.
    assert.equal(modifyVerifier(withModifyVerifier(locked, kind, undefined), kind), undefined);
  });
}

/** As the format says it: the salted password, then each hash with the number of its round. */
function verifierOf(password: string, rounds: number): string {
  const salt = Buffer.from('0123456789abcdef');
  const digest = (...parts: Uint8Array[]) => createHash('sha512').update(Buffer.concat(parts)).digest();
  let hash = digest(salt, Buffer.from(password, 'utf16le'));
  // Rounds count from 0, and each number follows the hash as four bytes, lowest first: round 1
  // adds 01 00 00 00. Another order or start gives a different hash.
  for (let round = 0; round < rounds; round++) {
    const counter = Buffer.alloc(4);
    counter.writeUInt32LE(round);
    hash = digest(hash, counter);
  }
  const [saltData, hashData] = [salt, hash].map(bytes => bytes.toString('base64'));
  return `<p:modifyVerifier cryptAlgorithmSid="14" spinCount="${rounds}" saltData="${saltData}" hashData="${hashData}"/>`;
}

const deckWith = (verifier: string) =>
  withPart(files.pptx, 'ppt/presentation.xml', text =>
    text.replace('</p:presentation>', `${verifier}</p:presentation>`),
  );

test('a verifier that can’t be checked asks for nothing', () => {
  // One round is enough, since only the attributes are judged here and no password is hashed
  // against them.
  const whole = verifierOf('a', 1);
  // Number 4 names a known digest, SHA-1, yet presentations accept 14 alone. 10000001 is one above
  // the most rounds allowed, while -1 and 1.5 aren't plain digits.
  const cases: [string, boolean][] = [
    [whole, true],
    [whole.replace('"14"', '"4"'), false],
    [whole.replace(/saltData="[^"]+"/, ''), false],
    ...['10000001', '-1', '1.5'].map((count): [string, boolean] => [
      whole.replace('spinCount="1"', `spinCount="${count}"`),
      false,
    ]),
  ];
  for (const [verifier, asks] of cases)
    assert.equal(modifyVerifier(deckWith(verifier), 'pptx') !== undefined, asks, verifier);
});

test('a workbook whose password can’t be checked asks for it, and opens for reading', async () => {
  const path = join(folder, 'Sums.xlsx');
  const sharing = (attributes: string) =>
    withPart(files.xlsx, 'xl/workbook.xml', text =>
      text.replace('<sheets>', `<fileSharing ${attributes}/><sheets>`),
    );
  // Workbooks count as protected once a hashValue is there, even where no check can be made of it,
  // so every password is refused.
  writeFileSync(path, sharing('algorithmName="WHIRLPOOL" hashValue="AAAA" saltValue="AAAA" spinCount="10"'));
  await documents.openGiven([path], 1);
  const open = (answer: { readonly modifyPassword?: string | null }) =>
    page.ask(IPC.openDocument, { path, ...answer });
  assert.ok('modifyPasswordNeeded' in (await open({})));
  assert.ok('modifyPasswordNeeded' in (await open({ modifyPassword: 'any' })));
  // Null declines to give a password, unlike a missing one, which brings the question back.
  const read = await open({ modifyPassword: null });
  assert.ok('document' in read && read.document.readOnly);
  // A mere recommendation holds no hash, so there is nothing to ask for.
  assert.equal(modifyVerifier(sharing('readOnlyRecommended="1"'), 'xlsx'), undefined);
});

test('a presentation opens for changes with its password, and for reading without', async () => {
  const path = join(folder, 'Plan.pptx');
  writeFileSync(path, deckWith(verifierOf('right', 1000)));
  await documents.openGiven([path], 1);
  const open = (answer: { readonly modifyPassword?: string | null }) =>
    page.ask(IPC.openDocument, { path, ...answer });
  assert.ok('modifyPasswordNeeded' in (await open({})));
  assert.ok('modifyPasswordNeeded' in (await open({ modifyPassword: 'wrong' })));
  const read = await open({ modifyPassword: null });
  assert.ok('document' in read && read.document.readOnly);
  const { docId } = read.document;
  // Whoever opened it just for reading must not be able to take the password away.
  await assert.rejects(page.ask(IPC.setModifyPassword, { docId, password: '' }), /open the document with it/);

  const copy = join(folder, 'Copy.pptx');
  // The answer to the save dialog has to wait in the queue before the save asks for it.
  room.dialogs.saved.push(copy);
  const saved = await page.ask(IPC.saveBytes, { docId, editGeneration: 0 });
  assert.ok('document' in saved && !saved.document.readOnly, 'a copy under another name is one’s own');
  assert.ok(modifyVerifier(new Uint8Array(readFileSync(copy)), 'pptx'), 'and keeps the password');

  const changed = await open({ modifyPassword: 'right' });
  assert.ok('document' in changed && !changed.document.readOnly);
  await page.ask(IPC.setModifyPassword, { docId: changed.document.docId, password: '' });
  // Removing the password changes the open document first; the file keeps its verifier until the
  // save below.
  assert.ok(documents.hasUnsaved());
  await page.ask(IPC.saveBytes, { docId: changed.document.docId, editGeneration: 0 });
  assert.equal(modifyVerifier(new Uint8Array(readFileSync(path)), 'pptx'), undefined);
});
