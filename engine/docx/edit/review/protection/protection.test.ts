/*
 * Checks that a protected document refuses edits, except in places it leaves open or when they are
 * tracked, and that its password lifts the protection. Most sessions start from a small file whose
 * settings part already carries an enforced protection; the last test protects a document itself
 * and opens the saved bytes again. Refusal shows as an error that mentions "protected", so a
 * command that fails for another reason doesn't pass. Sessions keep their selection between runs,
 * so select has to come before the edit it is meant for.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { caretAt, ordered } from '#docx/edit/document/positions.ts';
import { formatText } from '#docx/edit/format/format-text.ts';
import { bold } from '#docx/edit/format/run-changes.ts';
import { resolveAll } from '#docx/edit/review/resolving/accept-reject.ts';
import { trackChanges } from '#docx/edit/review/track-setting.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { newParagraph } from '#docx/edit/typing/new-paragraph.ts';
import { replaceAll } from '#docx/edit/typing/replace-all.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { isClosed, isFreeText } from './open-places.ts';
import { asksPassword, protectDocument } from './protect.ts';
import type { Protection } from './protection.ts';

const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };
const run = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;

/**
 * The settings carry no hash, so enforcement alone locks these documents. Protection is looked up
 * through the relationship to the settings part; without that entry the document would count as
 * unprotected.
 */
function protectedSession(mode: Protection, body: string): WordEditorSession {
  const settings = `<w:settings ${wordNamespaces}><w:documentProtection w:edit="${mode}" w:enforcement="1"/></w:settings>`;
  const file = wordFile(body, {
    'word/settings.xml': settings,
    'word/_rels/document.xml.rels': relationships({ rId1: ['settings', 'settings.xml'] }),
  });
  return new WordEditorSession(parseDocx(file));
}

const type = replaceSelection('a');

test('a protected document refuses edits, or has them tracked', () => {
  for (const mode of ['readOnly', 'comments', 'forms'] as const) {
    const session = protectedSession(mode, `<w:p>${run('text')}</w:p>`);
    for (const command of [type, newParagraph, replaceAll([{ paragraph: 0, start: 0, end: 2 }], '')])
      assert.throws(() => session.run('Edit', command, { track }), /protected/);
    // Edits that run in several stories at once take another way into the session, which has to
    // refuse them too.
    assert.throws(
      () => session.runInStories('Replace', [{ story: session.document.story, command: type }]),
      /protected/,
    );
  }
  const tracked = protectedSession('trackedChanges', `<w:p>${run('text')}</w:p>`);
  // The same command fails without track and succeeds with it. Resolving changes stays forbidden
  // even when track is given, and so does switching the tracking off.
  assert.throws(() => tracked.run('Typing', type), /protected/);
  assert.ok(tracked.run('Typing', type, { track }));
  assert.throws(() => tracked.run('Accept', resolveAll('accept'), { track }), /protected/);
  assert.throws(() => tracked.run('Track Changes', trackChanges(false)), /protected/);
});

test('in a protected document, what was left open can be edited and nothing beside it', () => {
  const range = `<w:permStart w:id="1" w:edGrp="everyone"/>${run('open')}<w:permEnd w:id="1"/>`;
  const control = `<w:sdt><w:sdtPr><w:text/></w:sdtPr><w:sdtContent>${run('open')}</w:sdtContent></w:sdt>`;
  const free =
    '<w:p><w:pPr><w:sectPr><w:formProt w:val="0"/></w:sectPr></w:pPr><w:r><w:t>----open</w:t></w:r></w:p>';
  // Mode, open part, caret, command, and whether it is allowed. The line reads ----open----, so
  // the open part spans offsets 4 to 8. Both of its ends count as inside, while 3 and 9 are
  // refused. A control is open under forms only.
  const cases: readonly (readonly [Protection, string, number, WordCommand, boolean])[] = [
    ['readOnly', range, 4, type, true],
    ['readOnly', range, 8, type, true],
    ['readOnly', range, 6, newParagraph, true],
    ['readOnly', range, 6, formatText(bold(true)), true],
    ['readOnly', range, 3, type, false],
    ['readOnly', range, 9, type, false],
    ['forms', control, 6, type, true],
    ['forms', control, 2, type, false],
    ['readOnly', control, 6, type, false],
    ['comments', control, 6, type, false],
  ];
  for (const [mode, open, at, command, isAllowed] of cases) {
    const session = protectedSession(mode, `<w:p>${run('----')}${open}${run('----')}</w:p>`);
    session.select(caretAt(0, at));
    assert.equal(isClosed(session.document.model), mode !== 'forms' && open !== range, `${mode} ${at}`);
    const edit = () => session.run('Edit', command);
    if (isAllowed) assert.ok(edit(), `${mode} ${at}`);
    else assert.throws(edit, /protected/, `${mode} ${at}`);
  }
  // The first section switches form protection off for itself, the last one doesn't, so paragraph
  // 0 is free and paragraph 1 is locked.
  const form = protectedSession('forms', `${free}<w:p/><w:sectPr/>`);
  const isFree = (session = form) => isFreeText(session.document, ordered(session.selection));
  assert.ok(isFree());
  assert.ok(form.run('Typing', type));
  form.select(caretAt(1, 0));
  assert.ok(!isFree());
  // A control for plain text can be filled in but isn't free text; without w:text the same control
  // is.
  for (const each of [control, control.replace('<w:text/>', '')]) {
    const session = protectedSession('forms', `<w:p>${each}</w:p>`);
    session.select(caretAt(0, 2));
    assert.equal(isFree(session), each !== control);
  }
  assert.throws(() => form.run('Typing', type), /protected/);
});

test('a protection is lifted by its password alone, not by taking steps back', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  session.run('Typing', type);
  session.run('Restrict Editing', protectDocument('readOnly', 'open sesame'));
  // Even the typing from before the protection can't be undone now, or undo would lead back past
  // the lock.
  assert.equal(session.undo(), false);
  // Opening the saved bytes anew proves that hash and salt survive being written and read. The
  // wrong password differs in one capital only.
  const stored = new WordEditorSession(parseDocx(session.document.package.toBytesView()));
  assert.throws(() => stored.run('Typing', type), /protected/);
  assert.ok(asksPassword(stored.document.model));
  assert.throws(() => runRecord(stored, { op: 'unprotect', password: 'Open sesame' }), /incorrect/);
  assert.ok(runRecord(stored, { op: 'unprotect', password: 'open sesame' }));
  assert.ok(stored.run('Typing', type));
});
