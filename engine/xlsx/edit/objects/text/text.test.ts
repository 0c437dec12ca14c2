/*
 * Checks how text gets into shapes and out again, at two levels. The first two tests run typeText
 * on a bare parsed body and compare both the text read back and the markup left behind. The others
 * build a small workbook in memory, change it through the editor's commands, and read the result
 * with shapeText, objectLetters or the raw bytes of the drawing part. The helpers that read are
 * functions because an edit or an undo gives the editor another book, so each check has to start
 * from editor.book again.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { textContent, walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { decodeXmlEntities } from '#core/xml/entities.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { equationHtml } from '#math/edit/carried-math.ts';
import { textOfBody, typeText } from '#shapes/text/type-text.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { objectLetters } from '#xlsx/drawings/object-letters.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { insertObject } from '#xlsx/edit/objects/new-object.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { deleteSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import {
  formatLetters,
  linkShapeText,
  pasteIntoShape,
  shapeText,
  typeIntoShape,
  writeShapeEquation,
} from './text-commands.ts';

const bold = '<a:r><a:rPr b="1"/><a:t>Net &amp; </a:t></a:r>';
const plain = '<a:r><a:rPr/><a:t>gross</a:t></a:r>';
/**
 * Reads as "Net & gross\n7\ngross": the first line break is the end of a paragraph, the second the
 * a:br after the field. The cases below have to tell these two apart.
 */
const body = `<xdr:txBody><a:bodyPr/><a:p><a:pPr algn="ctr"/>${bold}${plain}</a:p><a:p><a:fld id="{1}" type="slidenum"><a:rPr/><a:t>7</a:t></a:fld><a:br/>${plain}</a:p></xdr:txBody>`;

test('typing changes the runs that it touches, and keeps all others', () => {
  // Each case pairs the whole new text with markup that must come out of it. "new " typed between
  // the two runs joins the bold one before it; a line added after the first paragraph takes over
  // its centering; without the a:br, the field still holds just 7 and "gross" keeps its own run;
  // an empty text leaves one paragraph with its properties.
  for (const [wanted, markup] of [
    ['Net & new gross\n7\ngross', bold.replace('Net &amp; ', 'Net &amp; new ')],
    ['Net & gross!\n7\ngross', plain.replace('gross', 'gross!')],
    ['Net & gross\nmore\n7\ngross', '<a:p><a:pPr algn="ctr"/><a:r><a:rPr/><a:t>more</a:t></a:r></a:p>'],
    ['Net & gross\n7gross', '<a:t>7</a:t></a:fld><a:r><a:rPr/><a:t>gross</a:t></a:r></a:p>'],
    ['Net\ngross', bold.replace('Net &amp; ', 'Net')],
    ['', '<a:p><a:pPr algn="ctr"/></a:p>'],
  ] as const) {
    // Parsed anew for each case, since typeText changes the node in place.
    const node = parseElement(body);
    typeText(node, wanted);
    assert.equal(textOfBody(node), wanted);
    assert.ok(serialize(node).includes(markup), `${wanted}: ${serialize(node)}`);
  }
});

test('equations stay in their places while text beside them is typed', () => {
  const equation = (name: string) => `<a14:m><m:oMath><m:r><m:t>${name}</m:t></m:r></m:oMath></a14:m>`;
  const markup = `<xdr:txBody><a:bodyPr/><a:p>${equation('one')}${plain}${equation('two')}<a:endParaRPr/></a:p></xdr:txBody>`;
  for (const [wanted, left] of [
    ['\ufffcgross\ufffc!', ['one', 'two']],
    ['a\ufffcnet\n\ufffcb', ['one', 'two']],
    ['gross\ufffc', ['two']],
    ['x\ufffcgross and net', ['one']],
    ['', []],
  ] as const) {
    const node = parseElement(markup);
    typeText(node, wanted);
    assert.equal(textOfBody(node), wanted);
    assert.deepEqual(
      walk(node, 'oMath').map(each => textContent(each)),
      left,
      wanted,
    );
  }
});

test('an equation stands in the drawing for older programs, too, as long as it is there', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  const geometry = printedGeometry(sheetGeometry(editor.book.sheets[0]!, 7));
  const formula = (text: string) => `<m:oMath xmlns:m="urn:m"><m:r><m:t>${text}</m:t></m:r></m:oMath>`;
  const box = { x: 10, y: 10, width: 40, height: 20 };
  const id = insertObject(
    editor,
    1,
    'New',
    { kind: 'equation', label: 'Box', markup: formula('a'), box },
    geometry,
  );
  const drawing = () => new TextDecoder().decode(editor.book.package.partPeek('xl/drawings/drawing1.xml'));
  const shown = () => shapeText(editor.book, editor.book.sheets[0]!, id)!;
  assert.match(shown().equation!, /<m:oMath .*<m:t>a</);
  writeShapeEquation(editor, 1, id, formula('x+1'));
  assert.match(drawing(), /<mc:Choice [^>]*Requires="a14">.*<m:t>x\+1<.*<mc:Fallback>.*<a:t>x\+1<\/a:t>/);
  // One "oMath>" splits the text in two. The opening tag carries a namespace and so doesn't match,
  // which leaves the closing tag of a single equation: the fallback has it as plain text only.
  assert.equal(drawing().split('oMath>').length, 2);
  // The new text has no U+FFFC, so the equation goes. refreshOlderCopy then finds none in the
  // shape and puts the bare shape back where the pair of copies stood.
  typeIntoShape(editor, 1, id, 'words');
  assert.doesNotMatch(drawing(), /oMath|Alternate/);
  assert.equal(shown().equation, undefined);
});

test('an equation from elsewhere stands in the text of a shape, at its place', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  const geometry = printedGeometry(sheetGeometry(editor.book.sheets[0]!, 7));
  const box = { x: 10, y: 10, width: 40, height: 20 };
  const id = insertObject(editor, 1, 'New', { kind: 'textBox', label: 'Box', box }, geometry);
  typeIntoShape(editor, 1, id, 'Area old now');
  const copied = equationHtml(parseXmlText('<m:oMath><m:r><m:t>x+1</m:t></m:r></m:oMath>'));
  // The copied HTML holds the markup escaped within an attribute, so it is decoded before it can
  // be pasted as XML.
  const markup = decodeXmlEntities(/data-equation="([^"]*)"/.exec(copied)![1]!);
  // Characters 5 to 8 are "old". The equation that replaces them takes one character, and the next
  // paste, with an empty stretch at 5, puts x in front of x+1 and replaces nothing.
  pasteIntoShape(editor, 1, id, { from: 5, to: 8 }, markup);
  pasteIntoShape(editor, 1, id, { from: 5, to: 5 }, markup.replace('+1', ''));
  const drawing = new TextDecoder().decode(editor.book.package.partPeek('xl/drawings/drawing1.xml'));
  assert.match(drawing, /<a:t>Area <\/a:t>.*<a14:m><m:oMath .*𝑥<.*<a14:m>.*𝑥\+1<.*<a:t> now<.*<mc:Fallback>/);
  assert.equal(shapeText(editor.book, editor.book.sheets[0]!, id)!.text, 'Area \ufffc\ufffc now');
});

test('a linked text says what its cell says, until somebody types another one', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' })));
  runRecord(editor, { op: 'insert_shape', sheet: 'One', at: 'B2:C4', preset: 'rect' });
  const id = '2';
  const shown = () => shapeText(editor.book, editor.book.sheets[0]!, id)!;
  setInput(editor, 2, 1, 1, '=1/4');
  linkShapeText(editor, 1, id, '=Two!A1');
  // The link is stored without the equals sign and with an absolute reference, whatever form was
  // typed.
  assert.deepEqual([shown().text, shown().link], ['0.25', 'Two!$A$1']);
  setInput(editor, 2, 1, 1, 'done & sent');
  assert.equal(shown().text, 'done & sent');
  // A single undo takes back the cell's input and the shape's text together, so both belong to one
  // step.
  editor.undo();
  assert.equal(shown().text, '0.25');
  deleteSheet(editor, 2);
  assert.equal(shown().text, '#REF!');
  assert.throws(() => linkShapeText(editor, 1, id, '=Gone!A1'), /valid/);
  // Typing unlinks the shape first; otherwise the next refresh would put the cell's text over
  // "own".
  typeIntoShape(editor, 1, id, 'own');
  assert.deepEqual([shown().text, shown().link], ['own', '']);
});

test('all text of an object gets another look, the text of a cell and what is typed later too', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  setInput(editor, 1, 1, 1, 'from a cell');
  for (const at of ['B2:C4', 'E2:F4']) runRecord(editor, { op: 'insert_shape', at, preset: 'rect' });
  linkShapeText(editor, 1, '2', '=A1');
  const letters = (...ids: readonly string[]) =>
    objectLetters(editor.book, editor.book.sheets[0]!, new Set(ids))!;
  const step = editor.book;
  formatLetters(editor, 1, 'Bold', ['2', '3'], {
    look: { bold: true, color: '#FF0000', fontSize: 12 },
    align: 'center',
  });
  const { look, align } = letters('2', '3');
  assert.deepEqual([look.bold, look.color, look.fontSize, align], [true, '#ff0000', 12, 'center']);
  formatLetters(editor, 1, 'Size', ['3'], { grows: 1 });
  // One step up from 12 is 14. Shape 2 stays at 12, so the two together have no common size and
  // give undefined.
  assert.deepEqual([letters('3').look.fontSize, letters('2', '3').look.fontSize], [14, undefined]);
  setInput(editor, 1, 1, 1, 'changed');
  typeIntoShape(editor, 1, '3', 'typed');
  // The changed cell replaces the whole body of shape 2, but writeLinkedText copies the look of
  // its first run. Shape 3 was empty when it was formatted, and what is typed later is bold too.
  assert.equal(letters('2', '3').look.bold, true);
  // Four undos for four edits: two of letters, one input and one typed text. The strict comparison
  // asks for the very same book object, not an equal one.
  for (let steps = 0; steps < 4; steps++) editor.undo();
  assert.equal(editor.book, step);
});

test('letters from the middle of one paragraph to that of the next get another look alone', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  const geometry = printedGeometry(sheetGeometry(editor.book.sheets[0], 7));
  const box = { x: 0, y: 0, width: 90, height: 40 };
  const id = insertObject(editor, 1, 'Insert', { kind: 'textBox', label: 'Text', box }, geometry);
  typeIntoShape(editor, 1, id, 'Net and\ngross');
  // The end is exclusive: 4 to 10 covers "and", the line break at 7, and "gr".
  const within = { from: 4, to: 10 };
  formatLetters(editor, 1, 'Bold', [id], { look: { bold: true }, within });
  const letters = () => objectLetters(editor.book, editor.book.sheets[0], new Set([id]), within)!;
  assert.equal(letters().look.bold, true);
  assert.deepEqual(
    letters().runs?.map(({ text, look }) => (look.bold ? text.toUpperCase() : text)),
    ['Net ', 'AND', '\n', 'GR', 'oss'],
  );
  // An empty stretch still means the paragraph in which it lies; 8 is the start of "gross".
  formatLetters(editor, 1, 'Right', [id], { align: 'right', within: { from: 8, to: 8 } });
  const alignAt = (at: number) =>
    objectLetters(editor.book, editor.book.sheets[0], new Set([id]), { from: at, to: at })?.align;
  // 7 is the end of the first paragraph, before its break, and 13 the end of the text, so both
  // edges of each paragraph are tried.
  assert.deepEqual([0, 7, 8, 13].map(alignAt), ['left', 'left', 'right', 'right']);
});
