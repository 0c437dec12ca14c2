/*
 * Lays out short texts with a measurer that makes each letter 5 points wide at size 10, so that
 * every expected place can be counted in letters. Clicks and moves yield a place, and the place is
 * then led back through the layout to the line and the caret drawn for it. That round trip matters
 * where one offset can be drawn in two spots: at a soft line break and where writing directions
 * meet.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { layOutTextBody } from '#text/body/lay-out-body.ts';
import { caretAt as drawnCaret, lineOf, placeAt } from '#text/places/text-places.ts';
import { contextOf, paragraph } from '#text/text-lines.cases.ts';
import { caretAim, lineEdge, lineMove } from './moves.ts';
import { caretAt, settled } from './text-range.ts';

test('a click beside a line, End and the arrows down lead to its own end, however it broke', () => {
  // Ten letters are as wide as the shape.
  const cases: [string, readonly string[]][] = [
    ['one two three', ['one two', 'three']],
    ['longerthanaline', ['longerthan', 'aline']],
    ['四四四四四四四四四四四', ['四四四四四四四四四四', '四']],
    ['one\vtwo', ['one', 'two']],
  ];
  for (const [text, ends] of cases) {
    const textLines = [paragraph(text, { fontSize: 10 })];
    const body = { textLines, marginLeftPt: 0, marginRightPt: 0, marginTopPt: 0 };
    const layout = layOutTextBody(body, { x: 0, y: 0, width: 50, height: 60 }, contextOf(simpleMeasurer));
    assert.equal(layout.lines.length, ends.length, text);
    let [from, behind] = [0, ''];
    for (const [index, placed] of layout.lines.entries()) {
      const { y, line } = placed;
      const start = { paragraph: 0, offset: line.start };
      const above = layout.lines[index - 1];
      // The shape is 50 wide, so 70 lies behind every line. The move down starts on the first line
      // and therefore checks the second, the last one in these cases.
      const places = [
        placeAt(layout, [70, y + line.height / 2], simpleMeasurer)!,
        lineEdge(layout, start, 'end'),
        ...(above ? [lineMove(layout, { paragraph: 0, offset: 0 }, 1, 70, simpleMeasurer)] : []),
      ];
      for (const place of places) {
        const { focus } = settled(textLines, caretAt(place));
        // The slice begins where the line before ended, so it still holds the space or break
        // between them: " three" is trimmed to "three".
        assert.equal(text.slice(from, focus.offset).trimStart(), ends[index]);
        // In "longerthanaline" offset 10 ends the first line and also begins the second; the caret
        // has to stay on the first, at 50 and not at 0.
        assert.equal(lineOf(layout, focus), placed);
        assert.equal(drawnCaret(layout, focus, simpleMeasurer)?.top[0], ends[index]!.length * 5);
        behind = text.slice(0, focus.offset);
      }
      from = behind.length;
    }
  }
});

test('in columns, a click means the one at the pointer, and the arrows go on as far from its edge', () => {
  const texts = ['one', 'two', 'three', 'four', 'five'];
  const textLines = texts.map(text => paragraph(text, { fontSize: 10 }));
  const columns = { textColumnCount: 2, textColumnGapPt: 10 };
  const body = {
    textLines,
    ...columns,
    marginLeftPt: 0,
    marginRightPt: 0,
    marginTopPt: 0,
    marginBottomPt: 0,
  };
  const layout = layOutTextBody(body, { x: 0, y: 0, width: 110, height: 36 }, contextOf(simpleMeasurer));
  const at = (x: number, y: number) => placeAt(layout, [x, y], simpleMeasurer)!.paragraph;
  // Two columns of 50 with a gap of 10 put the second one at 60. The click at 45 is far behind
  // "one" but still in the first column, and those at 34 fall to the last paragraph.
  assert.deepEqual([at(5, 30), at(45, 5), at(62, 5), at(62, 34), at(105, 34)], [2, 0, 3, 4, 4]);
  const place = { paragraph: 2, offset: 2 };
  // Two letters in, the aim is 10 from the column's edge, which means 70 in the second column.
  const next = lineMove(layout, place, 1, caretAim(layout, place, simpleMeasurer), simpleMeasurer);
  assert.deepEqual(next, { paragraph: 3, offset: 2 });
});

test('a click beside a letter sets the caret there, whatever direction the text beside it has', () => {
  // Shown as "one םולש two םלוע".
  const textLines = [paragraph('one שלום two עולם', { fontSize: 10 })];
  const body = { textLines, marginLeftPt: 0, marginRightPt: 0, marginTopPt: 0 };
  const layout = layOutTextBody(body, { x: 0, y: 0, width: 200, height: 60 }, contextOf(simpleMeasurer));
  const letter = 5;
  // All three numbers count letters. The first Hebrew word takes offsets 4 to 8 but runs
  // leftwards, so its left edge at 4 is offset 8 and its right edge at 8 is offset 4.
  const cases = [
    { click: 3.8, offset: 4, caret: 4 },
    { click: 4.2, offset: 8, caret: 4 },
    { click: 7.8, offset: 4, caret: 8 },
    { click: 8.2, offset: 8, caret: 8 },
    { click: 13.2, offset: 17, caret: 13 },
    { click: 16.8, offset: 13, caret: 17 },
    { click: 30, offset: 17, caret: 17 },
  ];
  const found = cases.map(({ click }) => {
    const place = placeAt(layout, [click * letter, 5], simpleMeasurer)!;
    // Takes the whole place, as the offset alone can't tell the side: 8 is drawn at 4 after one
    // click and at 8 after another.
    const { top } = drawnCaret(layout, place, simpleMeasurer)!;
    return { click, offset: place.offset, caret: top[0] / letter };
  });
  assert.deepEqual(found, cases);
});
