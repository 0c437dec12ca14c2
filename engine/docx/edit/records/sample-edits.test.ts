// Every edit of the table on real documents that have something for it.
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { test } from 'node:test';
import { hasLocalName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { packageForSave } from '#docx/edit/save/package-for-save.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import '#test-support/documents/chart-workbooks.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import { sampleFiles } from '#test-support/samples.ts';
import { UserFacingError } from '#types/errors.ts';
import { type Case, editCases, type Op } from './edit-cases.ts';
import type { WordEditRecord } from './edit-kinds.ts';

/** An edit on another document: what it names is sought there. Nothing where there is none, such as a table. */
function aimed(document: WordEditingDocument, { edit, after = [] }: Case<Op>): object | undefined {
  // Of the cases that need earlier edits, only those with an inserted table among them go on,
  // since a document may have a table of its own to stand in for it.
  const needsTable = after.some(({ op }) => op === 'insert_table');
  if (after.length > 0 && !needsTable) return undefined;
  // The first paragraph with a word character that lies in a table cell exactly when the case
  // needs one. If there is none, the index is -1, no word is found below, and the case is left
  // out.
  const paragraph = document.paragraphs.findIndex(
    ({ text }, index) =>
      /\w/.test(text) && document.pathOf(index).some(node => hasLocalName(node, 'tc')) === needsTable,
  );
  const word = /\w+/.exec(document.paragraphs[paragraph]?.text ?? '')?.[0];
  if (word === undefined) return undefined;
  // These two fit only the case's own text: a piece to find in it, or a last paragraph that could
  // come before the one chosen here.
  const { through: _, within: __, ...fields } = edit as Record<string, unknown>;
  return {
    ...fields,
    ...('paragraph' in fields && { paragraph }),
    ...('find' in fields && { find: word }),
    ...('after' in fields && { after: paragraph }),
  };
}

/**
 * Blocks other than paragraphs count by kind alone, so the text inside a table is not compared.
 */
const textOf = ({ blocks }: WordDocumentModel) =>
  blocks.map(block => (block.kind === 'paragraph' ? block.runs.map(run => run.text).join('') : block.kind));

function editThroughout(model: WordDocumentModel, name: string): void {
  // The history has no limit because the last loop must get back to the very first document.
  const session = new WordEditorSession(model, { history: { steps: Number.POSITIVE_INFINITY } });
  const first = session.document;
  const done: string[] = [];
  for (const [op, given] of Object.entries(editCases)) {
    if (/protect$|^track_/.test(op)) continue;
    for (const each of [given].flat() as readonly Case<Op>[]) {
      const edit = aimed(session.document, each);
      if (!edit) continue;
      const before = session.document;
      try {
        // An edit that reports no change must not reach the undo below, which would take back an
        // earlier edit instead.
        if (!runRecord(session, { op, ...edit } as WordEditRecord)) continue;
      } catch (error) {
        // Refusing an edit with a message for the user is fine; any other error fails the test.
        assert.ok(error instanceof UserFacingError, `${name}, ${op}: ${(error as Error).stack}`);
        continue;
      }
      done.push(op);
      session.undo();
      // Compares identity, not content: undo has to return the same document object.
      assert.equal(session.document, before, `${name}, ${op}, undone`);
      // Done again so that later edits meet the results of earlier ones.
      session.redo();
    }
  }
  const edited = session.document.model;
  const saved = packageForSave(edited.package, edited.part, model.package).toBytesView();
  assert.deepEqual(textOf(parseDocx(saved)), textOf(edited), `${name} after ${done.join()}`);
  while (session.undo());
  assert.equal(session.document, first, name);
}

test('real documents take every edit that they have something for', () => {
  for (const file of sampleFiles('docx')) {
    let model: WordDocumentModel;
    try {
      model = parseDocx(readFileSync(file));
    } catch {
      continue;
    }
    editThroughout(model, basename(file));
  }
});
