/*
 * Runs diagram commands through a whole editor session and then reads the stored parts, not the
 * screen. One test starts from a file that already has a diagram, the others insert one into an
 * empty paragraph. Together they check that the drawing kept beside the diagram's data follows a
 * new size or theme font, and that copies don't share their texts. A session replaces its document
 * as commands run, so the helpers read from `session.document` anew at each call.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { copyDrawing } from '#docx/edit/objects/place/copy-drawing.ts';
import { resizeDrawing } from '#docx/edit/objects/size-and-turn.ts';
import { changeTheme } from '#docx/edit/theme/change-theme.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { diagramFacts } from '#smartart/model/diagram-facts.ts';
import {
  diagramDrawing,
  diagramGraphic,
  diagramLinks,
  diagramParts,
  diagramSize,
  drawnPlaces,
} from '#test-support/documents/diagram-file.ts';
import { relationships, wordFile } from '#test-support/office-file.ts';
import { diagramDataOf, editDiagram, insertDiagram } from './diagram-commands.ts';

// The stored drawing has to be laid out again for the new size, not merely stretched with its
// frame.
test('a diagram that gets another size fills its frame, and undo brings the old drawing back', () => {
  // The frame starts as a square, so the wide size set below changes its proportions too.
  const frame = `<wp:inline xmlns:wp="wp"><wp:extent cx="${diagramSize}" cy="${diagramSize}"/><wp:docPr id="7" name="D"/>${diagramGraphic}</wp:inline>`;
  const file = wordFile(`<w:p><w:r><w:drawing>${frame}</w:drawing></w:r></w:p>`, {
    'word/_rels/document.xml.rels': relationships(diagramLinks('')),
    ...diagramParts('word'),
  });
  const session = new WordEditorSession(parseDocx(file));
  const places = () =>
    drawnPlaces(new TextDecoder().decode(session.document.package.partPeek(`word/${diagramDrawing}`)));
  const before = places();
  const id = session.document.model.images[0]!.source.objectId!;
  session.run('Resize', resizeDrawing({ paragraph: 0, id }, { width: 288, height: 72 }));
  // Left, top, width and height. The two halves of 200 by 100 make 400 by 100, which is four to
  // one, just like 288 by 72.
  assert.deepEqual(places(), ['0 0 200 100', '20 5 160 90', '200 0 200 100', '220 5 160 90']);
  session.undo();
  assert.deepEqual(places(), before);
});

test('copies of a diagram say what they said when one of them is changed', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  const items = [{ level: 0, text: 'Plan' }];
  session.run('', insertDiagram({ layoutId: 'urn:kestro:diagrams:process', items }));
  // Names a drawing by its position in the paragraph: 0 and 1 once the copy is there.
  const place = (at: number) => ({ paragraph: 0, id: `#drawing@${at}` });
  session.run('', copyDrawing(place(0), { x: 9, y: 9, dx: 9, dy: 9 }));
  const textsOf = (at: number) => {
    const data = diagramDataOf(session.document, place(at))!;
    return diagramFacts(session.document.package.xml(data))!.items;
  };
  // An edit names the item by its id in the data, so the id is read from the very drawing that is
  // changed.
  const { id } = textsOf(1)[0]!;
  session.run('', editDiagram(place(1), { do: 'text', item: id, text: 'Build' }));
  // Both are read again after the edit: only the drawing at 1 may say the new text.
  assert.deepEqual(
    [0, 1].map(at => textsOf(at).map(({ text }) => text)),
    [['Plan'], ['Build']],
  );
});

// The texts differ much in length on purpose, as the longest would be the first to need smaller
// letters.
test('texts of a diagram stay alike in a theme with wider letters', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/>')));
  const items = ['Start', 'Workshops', 'Implementation of the platform'].map(text => ({ level: 0, text }));
  session.run('', insertDiagram({ layoutId: 'urn:kestro:diagrams:process', items }));
  const sizes = (body: string) => {
    session.run('', changeTheme({ fonts: { body } }));
    const { package: source } = session.document;
    const drawing = source.partNames().find(name => name.includes('diagrams/drawing'))!;
    const texts = new TextDecoder().decode(source.partPeek(drawing)).matchAll(/<a:rPr[^>]* sz="(\d+)"/g);
    // The set keeps distinct sizes, so a single entry means that the texts are alike.
    return [...new Set([...texts].map(([, size]) => Number(size)))];
  };
  // The fonts are set one after the other in the same session. The second Calibri shows that sizes
  // made smaller for Verdana grow back.
  const [narrow, wide, again] = ['Calibri', 'Verdana', 'Calibri'].map(sizes);
  assert.equal(wide!.length, 1);
  assert.ok(wide![0]! < narrow![0]!);
  assert.deepEqual(again, narrow);
});
