/*
 * Checks typing over a link and painting formats against a hand-made view instead of a running
 * editor. The view's edit takes over the foreseen slide and the selection at once, so each change
 * starts from the result of the one before. TextTyping and FormatPainter are given that same view
 * object, and the tests read its slide back as short strings.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SlideTextRun } from '#drawing/model/text.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { FormatPainter } from './format-painter.ts';
import { TextTyping } from './text-typing.ts';

/** A view whose only shape has this text, with a stretch of it selected. */
function typingIn(runs: readonly SlideTextRun[], from: number, to: number) {
  // Offsets count through all runs as one text: 'a ' and 'plan' give 'a plan', so 2 to 6 selects
  // 'plan'.
  const text = runs.map(run => run.text).join('');
  const shape = { id: 2, textEditable: true, textContent: text, textLines: [{ text, level: 0, runs }] };
  const at = (offset: number) => ({ paragraph: 0, offset });
  const view = {
    deck: {},
    slide: { index: 0, shapes: [shape] } as unknown as Slide,
    selection: { shapes: [2], text: { anchor: at(from), focus: at(to) } },
    session: { text: () => ({}) },
    equations: { editor: { isOpen: false } },
    withSlide: (slide: Slide) => slide,
    // A fresh deck object keeps TextTyping from reusing the text it placed for the state before.
    // The operations are ignored.
    edit(_: unknown, { foreseen, select }: { foreseen: Slide; select: never }) {
      view.deck = {};
      view.slide = foreseen;
      view.selection = select;
    },
  };
  return { view, typing: new TextTyping(view as never) };
}

test('who writes over a link goes on writing in it until the caret leaves', () => {
  const hyperlink = { kind: 'url', url: 'https://a.b' } as const;
  const { view, typing } = typingIn([{ text: 'a ' }, { text: 'plan', bold: true, hyperlink }], 2, 6);
  const links = () =>
    view.slide.shapes[0]!.textLines!.flatMap(({ runs }) =>
      runs.map(run => (run.hyperlink ? `[${run.text}]` : run.text)),
    ).join('');
  // The 'i' replaces the selected 'plan', and insert then holds that stretch's link for the
  // letters typed at the caret.
  for (const letter of 'idea') typing.insert(letter);
  assert.equal(links(), 'a [idea]');
  // Without this the chosen look would still hold the link when '!' is written.
  typing.forgetLook();
  typing.insert('!');
  assert.equal(links(), 'a [idea]!');
});

test('the brush takes how letters look and not where they lead, and leaves nothing of how others looked', () => {
  const hyperlink = { kind: 'url', url: 'https://a.b' } as const;
  const runs = [{ text: 'plan', bold: true, hyperlink }, { text: ' b ' }, { text: 'c', italic: true }];
  const { view, typing } = typingIn(runs, 0, 4);
  const tools = {
    typing,
    equations: { editor: { isOpen: false }, format: () => false },
    ...{ repeatBy() {}, tellFrameSoon() {}, focusSlide() {} },
  };
  // The tools are added to the view itself, not to a copy, so the painter's edits show up in
  // view.slide.
  const painter = new FormatPainter(Object.assign(view, tools) as never);
  const select = (from: number, to: number) => {
    const [anchor, focus] = [from, to].map(offset => ({ paragraph: 0, offset }));
    view.selection = { shapes: [2], text: { anchor: anchor!, focus: focus! } };
  };
  const looks = () =>
    view.slide.shapes[0]!.textLines![0]!.runs.map(({ text, bold, italic, hyperlink: link }) =>
      [text, bold && 'bold', italic && 'italic', link && 'link'].filter(Boolean).join(' '),
    );
  // Node has no global addEventListener, so one that does nothing stands in before the painter is
  // first used.
  const events = Object.assign(globalThis, { addEventListener() {} });
  painter.toggle();
  select(7, 8);
  // The brush took bold from 'plan', so 'c' turns bold and loses its italic, but gets no link.
  painter.finish();
  assert.deepEqual(looks(), ['plan bold link', ' b ', 'c bold']);
  select(4, 7);
  painter.toggle();
  select(0, 4);
  // Now the brush holds the plain look of ' b ': 'plan' loses its bold and keeps its own link.
  painter.finish();
  assert.deepEqual(looks(), ['plan link', ' b ', 'c bold']);
  Object.assign(events, { addEventListener: undefined });
});
