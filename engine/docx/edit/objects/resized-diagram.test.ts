/*
 * Runs a resize through a whole editing session on a small file with one diagram in the line, then
 * undoes it. What is compared is the diagram's stored drawing part, not the frame in the text.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { WordEditorSession } from '#docx/edit/session/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import {
  diagramDrawing,
  diagramGraphic,
  diagramLinks,
  diagramParts,
  diagramSize,
  drawnPlaces,
} from '#test-support/diagram-file.ts';
import { relationships, wordFile } from '#test-support/office-file.ts';
import { resizeDrawing } from './size-and-turn.ts';

test('a diagram that gets another size fills its frame, and undo brings the old drawing back', () => {
  const frame = `<wp:inline xmlns:wp="wp"><wp:extent cx="${diagramSize}" cy="${diagramSize}"/><wp:docPr id="7" name="D"/>${diagramGraphic}</wp:inline>`;
  const file = wordFile(`<w:p><w:r><w:drawing>${frame}</w:drawing></w:r></w:p>`, {
    'word/_rels/document.xml.rels': relationships(diagramLinks('')),
    ...diagramParts('word'),
  });
  const session = new WordEditorSession(parseDocx(file));
  // Reads the part afresh at each call, so the same function shows it before, after and undone.
  const places = () =>
    drawnPlaces(new TextDecoder().decode(session.document.package.partPeek(`word/${diagramDrawing}`)));
  const before = places();
  const id = session.document.model.images[0]!.source.objectId!;
  session.run('Resize', resizeDrawing({ paragraph: 0, id }, { width: 288, height: 72 }));
  // Read as left, top, width and height, the shapes span 400 by 100, the same 4 to 1 as 288 by 72.
  assert.deepEqual(places(), ['0 0 200 100', '20 5 160 90', '200 0 200 100', '220 5 160 90']);
  session.undo();
  assert.deepEqual(places(), before);
});
