/*
 * A session with one empty paragraph gets a diagram of three items through the insert command, and
 * the search then runs on the document which that edit left behind.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { insertDiagram } from '#docx/edit/objects/diagrams/diagram-commands.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { diagramLayouts } from '#smartart/gallery/layouts.ts';
import { wordFile } from '#test-support/office-file.ts';
import { findInDiagrams } from './diagram-texts.ts';

test('words in diagrams are found where the diagram stands', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  const items = ['Plan', 'Plan again', 'Build'].map(text => ({ text, level: 0 }));
  session.run('Insert', insertDiagram({ layoutId: diagramLayouts[0]!.id, items }));
  const found = findInDiagrams(session.document, /plan/gi);
  // Both hits run from 0 to 1, since an item has no place of its own: the whole diagram takes one
  // character of the paragraph.
  assert.deepEqual(
    found.map(({ start, end, groups }) => [start.offset, end.offset, ...groups]),
    [
      [0, 1, 'Plan'],
      [0, 1, 'Plan'],
    ],
  );
});
