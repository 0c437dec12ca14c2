/*
 * Builds a deck of one slide from handwritten markup, parses it once and shares it between both
 * tests. The first checks the tree that deckStructure makes, its figures and the language. The
 * second draws the same slide and looks up, by address, which node of that tree each painted text
 * belongs to.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PdfStructureNode } from '#painting/pdf/tags/structure.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { deckLanguage, deckStructure } from './deck-structure.ts';
import { SlideStage, sceneOf } from './slide-stage.ts';

/**
 * Without a bullet the paragraph properties stay empty. The language on each run is what
 * deckLanguage counts later.
 */
const p = (text: string, bullet = '') =>
  `<a:p><a:pPr>${bullet && `<a:buChar char="${bullet}"/>`}</a:pPr><a:r><a:rPr lang="de-DE"/><a:t>${text}</a:t></a:r></a:p>`;
/**
 * In EMU, 12700 to the point: a box of 400 by 200 points. The table's two columns of 200 points
 * fill its width.
 */
const place = '<a:off x="0" y="0"/><a:ext cx="5080000" cy="2540000"/>';
/**
 * Empty content leaves out the text body altogether, which makes a shape without text.
 */
const shape = (id: number, kind: string, content: string, descr = '') =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="" descr="${descr}"/><p:cNvSpPr/><p:nvPr>${kind}</p:nvPr></p:nvSpPr><p:spPr><a:xfrm>${place}</a:xfrm><a:prstGeom prst="rect"/><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill></p:spPr>${content && `<p:txBody><a:bodyPr/>${content}</p:txBody>`}</p:sp>`;
const cell = (text: string, more = '') =>
  `<a:tc ${more}><a:txBody><a:bodyPr/>${text && p(text)}</a:txBody><a:tcPr/></a:tc>`;
/**
 * The heading cell spans both columns, so the cell after it is marked as merged and must not turn
 * up in the tree.
 */
const table = `<p:graphicFrame><p:nvGraphicFramePr><p:cNvPr id="9" name=""/><p:cNvGraphicFramePr/><p:nvPr/></p:nvGraphicFramePr><p:xfrm>${place}</p:xfrm><a:graphic><a:graphicData uri=""><a:tbl><a:tblPr firstRow="1"/><a:tblGrid><a:gridCol w="2540000"/><a:gridCol w="2540000"/></a:tblGrid><a:tr h="9525">${cell('Kopf', 'gridSpan="2"')}${cell('', 'hMerge="1"')}</a:tr><a:tr h="9525">${cell('a')}${cell('b')}</a:tr></a:tbl></a:graphicData></a:graphic></p:graphicFrame>`;

/**
 * Shape 4 has a description but no text and becomes a Figure; shape 5 has neither and leaves no
 * trace.
 */
const deck = parsePptx(
  slideFile([
    shape(2, '<p:ph type="title"/>', p('Titel')) +
      shape(3, '', p('Text') + p('eins', '•') + p('zwei', '•') + p('Ende')) +
      shape(4, '', '', 'Ein rotes Feld') +
      shape(5, '', '') +
      table,
  ]),
);

test('slides are read aloud as titles, paragraphs, lists, tables and described pictures', () => {
  // Writes a node as its type with its children in brackets, so a whole tree compares as one
  // string.
  const outline = ({ type, children = [] }: PdfStructureNode): string =>
    children.length ? `${type}(${children.map(outline).join(' ')})` : type;
  const { children, figures } = deckStructure(deck);
  assert.deepEqual(children.map(outline), [
    'Sect(H1 Div(P L(LI(Lbl LBody(P)) LI(Lbl LBody(P))) P) Figure Table(TR(TH) TR(TD TD)))',
  ]);
  assert.deepEqual(Object.values(figures ?? {}), [{ alt: 'Ein rotes Feld' }]);
  assert.equal(deckLanguage(deck), 'de-DE');
});

test('every painted text belongs to a part of its own of what is read', () => {
  const stage = new SlideStage({ measure: simpleMeasurer, pictureUri: () => undefined });
  const known = new Map<string, string>();
  // Nodes that only group others, such as L, LI and LBody, carry no address and are passed over,
  // but their children are still visited.
  const note = ({ type, address, children = [] }: PdfStructureNode) => {
    if (address) known.set(address, type);
    children.forEach(note);
  };
  deckStructure(deck).children.forEach(note);
  // A painted text may have a longer address than its node, so the last step is cut off until a
  // known address is left.
  const partOf = (address: string): string =>
    known.get(address) ?? partOf(address.slice(0, address.lastIndexOf('/')));
  const { primitives } = sceneOf(stage.draw(deck, deck.slides[0]!));
  const read = primitives.flatMap(item =>
    item.kind === 'text' ? [`${partOf(item.source!.address!)} ${item.text}`] : [],
  );
  // Bullets are painted as texts of their own. They resolve to Lbl and the words beside them to P,
  // which works only because the two nodes have different addresses.
  assert.deepEqual(read, [
    'H1 Titel',
    'P Text',
    'Lbl •',
    'P eins',
    'Lbl •',
    'P zwei',
    'P Ende',
    'TH Kopf',
    'TD a',
    'TD b',
  ]);
});
