/*
 * Checks which ending a saved file gets and which choices share a remembered folder. The first
 * test plays the page with a list of scripted answers, one for each time the chooser is shown, and
 * looks at the path that comes out. The second compares the keys that purposeOf makes, without
 * touching the disk.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import type { ChooserAnswer } from '#shared/dialogs.ts';
import { chooseFiles, purposeOf } from './file-choice.ts';

const choice = {
  mode: 'save',
  title: 'Save',
  button: 'Save',
  several: false,
  filters: ['docx', 'dotx'].map(extension => ({ name: extension, extensions: [extension] })),
} as const;

test('whoever chooses a kind of file gets it, whatever ending is typed', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'choice-'));
  // Each answer is given the name that the chooser shows at that moment. If the chooser asks more
  // often than there are answers, the call throws, so the test fails instead of looping.
  const choose = async (...answers: ((shown: string) => ChooserAnswer)[]) => {
    const page = {
      choose: async ({ name }: { readonly name: string }) => answers.shift()!(name),
      message: async () => 0,
    };
    return (await chooseFiles(page, choice, { folder, name: 'Report.docx' }))?.[0];
  };
  // Going to the same folder changes nothing but the kind, from docx at 0 to dotx at 1.
  const template: ChooserAnswer = { go: folder, filter: 1 };
  assert.equal(
    await choose(
      () => template,
      name => ({ chosen: [name], filter: 1 }),
    ),
    join(folder, 'Report.dotx'),
  );
  assert.equal(
    await choose(
      () => template,
      () => ({ chosen: ['Letter.docx'], filter: 1 }),
    ),
    join(folder, 'Letter.dotx'),
  );
  // The kind stays at 0, where it began, so nobody chose one and the typed ending stands.
  assert.equal(await choose(() => ({ chosen: ['Letter.dotx'], filter: 0 })), join(folder, 'Letter.dotx'));
  rmSync(folder, { recursive: true });
});

test('documents are opened and saved in one folder, and templates and pictures have their own', () => {
  const purpose = (mode: 'open' | 'save', ...extensions: string[]) =>
    purposeOf({ mode, filters: [{ name: 'x', extensions }] });
  assert.equal(purpose('open', 'docx', 'odt'), purpose('save', 'pdf'));
  // One docx among templates is enough for a document, and saving without any filter counts as one
  // too.
  assert.equal(purpose('save', 'docx', 'dotx'), purpose('save'));
  for (const other of [purpose('save', 'dotx'), purpose('open', 'png')])
    assert.notEqual(other, purpose('save', 'docx'));
});
