/*
 * Checks the reading of table borders and looks, and of drop caps and text frames, on small pieces
 * of markup. Each piece is parsed from a string and given straight to the function under test, so
 * no document or reader state is needed. The tests share nothing and can run in any order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseXmlText } from '#core/xml/parse.ts';
import { parseDropCap, parseTextFrame } from '#docx/read/paragraphs/drop-cap.ts';
import { textFrameBox } from '#docx/read/paragraphs/text-frame.ts';
import { borderNode, resolveTableBorders } from './borders.ts';
import { tableLook } from './table-look.ts';

test('a border is drawn, none, or ruled out', () => {
  const border = (attributes: string) => borderNode(parseXmlText(`<top ${attributes}/>`));
  assert.equal(border('val="NIL"'), null);
  assert.deepEqual(border('val="None"'), { kind: 'none' });
  // `sz` counts eighths of a point, so 12 gives 1.5. The style name is matched without regard to
  // case.
  assert.deepEqual(border('val="Double" color="FF0000" sz="12"'), {
    style: 'double',
    color: '#FF0000',
    width: 1.5,
  });
  assert.deepEqual(border(''), { style: 'single', color: '#000000', width: 0.5, autoColor: true });
});

test("a table's borders go before its styles', edge by edge", () => {
  const borders = (content: string) => parseXmlText(`<tblPr><tblBorders>${content}</tblBorders></tblPr>`);
  const style = (content: string) => ({ ...parseXmlText('<style/>'), children: [borders(content)] });
  // The most basic style comes first, so the second one's dashed top replaces the single one.
  // `start` is found again as `left`.
  const chain = [style('<top val="single" sz="8"/><start val="dotted"/>'), style('<top val="dashed"/>')];
  const found = resolveTableBorders(borders('<insideH val="nil"/>'), chain);
  assert.deepEqual(Object.keys(found), ['top', 'left', 'insideH']);
  assert.deepEqual([found.top && 'style' in found.top && found.top.style, found.insideH], ['dashed', null]);
});

test('the look of a table comes from its flags, else from its bits', () => {
  const on = (text?: string) =>
    Object.entries(tableLook(text === undefined ? undefined : parseXmlText(`<tblLook ${text}/>`)))
      .filter(([, set]) => set)
      .map(([flag]) => flag);
  // The usual value is 04A0, which is 0x20 + 0x80 + 0x400.
  assert.deepEqual(on(), ['firstRow', 'firstColumn', 'noVBand']);
  // A single named flag is enough to have the bits ignored: `firstColumn` and `noVBand` are set in
  // 04A0 but don't show.
  assert.deepEqual(on('val="04A0" firstRow="1"'), ['firstRow']);
  assert.deepEqual(on('val="0060"'), ['firstRow', 'lastRow']);
  assert.deepEqual(on('val="zz"'), []);
});

test('drop caps and frames', () => {
  const frame = (attributes: string) => parseXmlText(`<pPr><framePr ${attributes}/></pPr>`);
  const styled = parseXmlText('<framePr dropCap="drop" lines="2.5" hSpace="-100"/>');
  assert.deepEqual(parseDropCap(undefined, styled), { mode: 'drop', lines: 3, hSpace: 0 });
  // The paragraph's own frame has no `dropCap`, and the style's isn't used in its place.
  assert.equal(parseDropCap(frame('w="100"'), styled), undefined);
  assert.deepEqual(parseDropCap(frame('dropCap="margin" lines="0"'), undefined)?.lines, 1);

  const low = frame('w="100" yAlign="bottom"');
  assert.deepEqual(parseTextFrame(low, undefined)?.vAnchor, 'margin');
  const inText = parseXmlText('<framePr w="100" vAnchor="text" y="20"/>');
  // For text frames, by contrast, the style's `vAnchor` fills the gap.
  assert.deepEqual(parseTextFrame(frame('w="100" y="40"'), inText)?.vAnchor, 'text');
  assert.equal(
    parseTextFrame(frame('wrap="auto" hAnchor="text" xAlign="left" yAlign="inline"'), inText),
    undefined,
  );

  const page = { width: 600, height: 800, top: 50, right: 50, bottom: 50, left: 100 };
  const box = (anchors: object, even = false) => {
    const place = { hAnchor: 'text', vAnchor: 'text', x: 0, y: 0, ...anchors };
    const { x, y } = textFrameBox(
      place,
      { width: 100, height: 40 },
      page,
      { left: 100, width: 200 },
      300,
      even,
    );
    return [x, y];
  };
  assert.deepEqual(box({ x: 5, y: 6 }), [105, 306]);
  // On an odd page outside is right: 600 - 50 - 100 = 450. Down the page it is the bottom edge:
  // 800 - 40 = 760.
  assert.deepEqual(
    box({ hAnchor: 'margin', xAlign: 'outside', vAnchor: 'page', yAlign: 'outside' }),
    [450, 760],
  );
  // On an even page outside is the left edge, 0. Centred between the margins: 50 + (700 - 40) / 2
  // = 380.
  assert.deepEqual(
    box({ hAnchor: 'page', xAlign: 'outside', vAnchor: 'margin', yAlign: 'center' }, true),
    [0, 380],
  );
});
