/*
 * Puts diagrams into small workbooks made in memory and checks what the package holds after each
 * command. One test copies a diagram, edits a copy and deletes the source, to show that the three
 * share nothing. The other changes the body font of the theme back and forth and compares text
 * sizes. Both decode the parts whose names contain `diagrams/drawing`, so they judge the stored
 * markup itself.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { objectList } from '#xlsx/drawings/object-list.ts';
import { copiedObjects, packObjects, pasteObjects, unpackObjects } from '#xlsx/edit/objects/copy-objects.ts';
import { insertObject } from '#xlsx/edit/objects/new-object.ts';
import { deleteObjects } from '#xlsx/edit/objects/object-commands.ts';
import { changeTheme } from '#xlsx/edit/workbook/change-theme.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { editDiagram, factsOfDiagram } from './edit-diagram.ts';

test('a copied diagram has a drawing of its own, and all its parts go with it', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' })));
  const geometry = printedGeometry(sheetGeometry(editor.book.sheets[0]!, 7));
  const diagram = { layoutId: 'urn:kestro:diagrams:process', items: [{ level: 0, text: 'Plan' }] };
  const box = { x: 10, y: 10, width: 300, height: 200 };
  const id = insertObject(editor, 1, '', { kind: 'diagram', label: 'D', box, diagram }, geometry);
  const copied = copiedObjects(
    editor,
    1,
    objectList(editor.book, editor.sheet(1), { geometry, pointsPerUnit: 1 }),
  );
  const paste = (sheet: number, objects = copied) =>
    pasteObjects(editor, sheet, '', objects, { x: 9, y: 9 }, geometry)[0]!;
  // One copy is pasted directly beside its source, the other goes through packing and unpacking
  // onto the second sheet, so both routes are covered.
  const [beside, elsewhere] = [paste(1), paste(2, unpackObjects(packObjects(copied)))];
  const itemsOf = (sheet: number, object: string) =>
    factsOfDiagram(editor.book, editor.sheet(sheet), object)!.items;
  // The item's id is read from the pasted copy, because that is the diagram the edit is meant for.
  const edited = { do: 'text', item: itemsOf(1, beside)[0]!.id, text: 'Build' } as const;
  editDiagram(editor, 1, { id: beside, box }, edited);
  // Gives the first word of each diagram drawing. With one item per diagram, the length of the
  // list is also the number of drawings.
  const drawn = () => {
    const { package: source } = editor.book;
    const names = source.partNames().filter(name => name.includes('diagrams/drawing'));
    return names.map(name => /<a:t>(\w+)/.exec(new TextDecoder().decode(source.bytes(name)))![1]);
  };
  // If the copy beside shared its data with the source, the first entry would read 'Build' as
  // well.
  assert.deepEqual(
    [itemsOf(1, id), itemsOf(1, beside), itemsOf(2, elsewhere)].map(([item]) => item!.text),
    ['Plan', 'Build', 'Plan'],
  );
  // Sorted, so that the order of the part names doesn't matter.
  assert.deepEqual(drawn().toSorted(), ['Build', 'Plan', 'Plan']);
  // Deleting the source must take its own drawing along and leave both copies theirs.
  deleteObjects(editor, 1, [id]);
  assert.deepEqual(drawn().toSorted(), ['Build', 'Plan']);
});

test('texts of a diagram stay alike in a theme with wider letters', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  const geometry = printedGeometry(sheetGeometry(editor.book.sheets[0]!, 7));
  // The lengths differ widely, so sizes fitted to each text alone would hardly come out equal.
  const items = ['Start', 'Workshops', 'Implementation of the platform'].map(text => ({ level: 0, text }));
  const diagram = { layoutId: 'urn:kestro:diagrams:process', items };
  const box = { x: 10, y: 10, width: 600, height: 300 };
  insertObject(editor, 1, '', { kind: 'diagram', label: 'D', box, diagram }, geometry);
  // Changes the theme first and then gathers the distinct sizes, so a list of one means that all
  // texts are alike. Each call starts from the theme that the last one left.
  const sizes = (body: string) => {
    editor.transact('Theme', () => changeTheme(editor, { fonts: { body } }));
    const { package: source } = editor.book;
    const drawing = source.partNames().find(name => name.includes('diagrams/drawing'))!;
    const texts = new TextDecoder().decode(source.bytes(drawing)).matchAll(/<a:rPr[^>]* sz="(\d+)"/g);
    return [...new Set([...texts].map(([, size]) => Number(size)))];
  };
  const [narrow, wide, again] = ['Calibri', 'Verdana', 'Calibri'].map(sizes);
  assert.equal(wide!.length, 1);
  assert.ok(wide![0]! < narrow![0]!);
  // Going back to the first font must restore its sizes; shrinking that piled up from change to
  // change would show here.
  assert.deepEqual(again, narrow);
});
